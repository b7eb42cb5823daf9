#pragma once

#include <atomic>
#include <limits>

#include "core/DynamicCollection.h"
#include "core/EventProvider.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"

namespace Nexel::Audio::PluginHost {

/// A parameter of a hosted plug-in. The value is in the plug-in, which may change it, and hold it for an edit, on any of its threads:
/// the events fire there. Listeners may come and go on others.
class CHostedParam
    : public Core::TCapture<DataModel::ICaptureParam,
                            DataModel::TConstCaptureObjectBase<DataModel::IConstCaptureParam, DataModel::Objects::CParamInfo,
                                                               System::CMTEventProvider, std::atomic<bool>>> {
public:
    using TConstCaptureBase::NotifyValueChanged;

    /// Takes note of the value that the next edit starts from. Not while somebody holds the parameter.
    void Remember() {
        if (!IsCaptured())
            m_remembered = GetValue();
    }
    void Forget() { m_remembered = kUnknown; }

    /// The user has taken hold of it in the plug-in's editor. Many plug-ins tell of that when they have the new value already: whoever
    /// hears of it now finds the remembered one.
    void BeginEdit() {
        const double before = m_remembered, edited = GetValue();
        const bool isLate = !TConstCaptureBase::IsCaptured() && before != kUnknown && before != edited;
        if (isLate)
            StoreValue(before);
        SetCaptured(true);
        if (isLate)
            StoreValue(edited);
    }

protected:
    /// Without any event.
    virtual void StoreValue(double value) = 0;

private:
    static constexpr double kUnknown = std::numeric_limits<double>::infinity();

    std::atomic<double> m_remembered{kUnknown};
};

/// The parameters of a plug-in. Their number never changes.
template <class Param>
class THostedParams
    : public CoreUtilities::TDynamicCollection<Param, DataModel::ICaptureParam, Containers::IVector<DataModel::ICaptureParam>,
                                               Core::TNCDynamicVector<Param>> {
public:
    using THostedParams::TDynamicCollection::TDynamicCollection;

    /// For all that nobody holds.
    void RememberValues() { ForEach(&CHostedParam::Remember); }
    void ForgetValues() { ForEach(&CHostedParam::Forget); }

private:
    void ForEach(void (CHostedParam::*call)()) {
        for (int i = 0; i < this->GetCount(); ++i)
            (this->GetItem(i).*call)();
    }
};

}
