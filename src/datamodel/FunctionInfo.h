#pragma once

#include <array>
#include <memory>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "datamodel/IObjectInfo.h"
#include "datamodel/OptionalText.h"
#include "datamodel/ParamInfo.h"

namespace Nexel::DataModel::Objects {

/// What the descriptions of curves and surfaces have in common: texts that may be null, one parameter description for
/// each axis with the value axis last, and a default function.
template <class TFunction, class TConstantFunction, int AxesCount>
class TFunctionInfo : public virtual IConstObjectInfo {
public:
    const char* GetName() const override;
    const char* GetComment() const override;
    Core::IEventProvider& GetChangeEvent() const override;

    void SetName(const char* name);
    void SetComment(const char* comment);

    /// 0 is x. Its changes fire the change event.
    CParamInfo& GetWritableAxis(int index) { return m_axes[index]; }

protected:
    using Axes = std::array<const IConstParamInfo*, AxesCount>;

    TFunctionInfo(const char* name, const char* comment);
    TFunctionInfo(const char* name, const char* comment, const Axes& axes, const TFunction* defaultFunction);
    TFunctionInfo(const TFunctionInfo& other);
    ~TFunctionInfo();
    TFunctionInfo& operator=(const TFunctionInfo&) = delete;

    /// Takes everything and fires the change event once. `defaultFunction` may be the own one.
    void Assign(const char* name, const char* comment, const Axes& axes, const TFunction& defaultFunction);

    const CParamInfo& GetAxis(int index) const { return m_axes[index]; }
    void SetAxis(int index, const IConstParamInfo& info);
    const TFunction& GetDefaultFunction() const;

private:
    void FollowAxes(bool follow);
    void OnAxisChanged();

    std::array<CParamInfo, AxesCount> m_axes;
    COptionalText m_name;
    COptionalText m_comment;
    mutable Core::CEventProvider m_changeEvent;
    Core::TCommand<TFunctionInfo> m_axisListener;
    std::unique_ptr<TFunction> m_defaultFunction;
    /// Stands in for an absent default function, always at the default value of the value axis.
    std::unique_ptr<TConstantFunction> m_constantDefault;
};

}
