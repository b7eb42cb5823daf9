#pragma once

namespace Nexel::DataModel {

class IConstObjectInfo;
class IObjectInfo;
class CObjectInfo;
class CCaptureText;

template <class T> class TIConstCaptureValue;
template <class T> class TICaptureValue;
template <class T, class TInfo> class TIConstCaptureObject;
template <class T, class TInfo> class TICaptureObject;
template <class T, class TInfo> class TIConstCaptureObjectWrapper;
template <class T, class TInfo> class TICaptureObjectWrapper;
template <class T, class TInfo> class TIConstCaptureObjectFactory;
template <class T, class TInfo> class TICaptureObjectFactory;

namespace Objects {

class IParamPositionMapper;
class IParamValueToText;
class IDynamicPropertyValue;

class IConstParamInfo;
class IParamInfo;
class CParamInfo;
class IConstCurveInfo;
class CCurveInfo;
class IConstSurfaceInfo;
class CSurfaceInfo;
class IConstStringInfo;
class CStringInfo;
class IConstCustomPropertyInfo;
class CCustomPropertyInfo;

class IConstActionInfo;
class IConstAction;
class IAction;
class CAction;

class CCaptureParam;
class CMTCaptureParam;
class CConstCaptureParamTimerProxy;
class CCaptureParamTimerProxy;
class CConstCaptureCurve;
class CCaptureCurve;
class CConstCaptureSurface;
class CCaptureSurface;
class CConstCaptureString;
class CCaptureString;
class CConstCaptureCustomProperty;
class CCaptureCustomProperty;

}

}

namespace Nexel::Serialization {

class CIncrementalMemDataObject;
class IHistoryManager;
class CIncrementalHistoryManager;

}
