#pragma once

#include <atomic>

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
};

/// The parameters of a plug-in. Their number never changes.
template <class Param>
using THostedParams = CoreUtilities::TDynamicCollection<Param, DataModel::ICaptureParam, Containers::IVector<DataModel::ICaptureParam>,
                                                        Core::TNCDynamicVector<Param>>;

}
