#pragma once

namespace Nexel::DataModel {

class IConstObjectInfo;
class IObjectInfo;
class CObjectInfo;
class CCaptureText;

template <class T>
class TIConstCaptureValue;
template <class T>
class TICaptureValue;
template <class T, class TInfo>
class TIConstCaptureObject;
template <class T, class TInfo>
class TICaptureObject;
template <class T, class TInfo>
class TIConstCaptureObjectWrapper;
template <class T, class TInfo>
class TICaptureObjectWrapper;
template <class T, class TInfo>
class TIConstCaptureObjectFactory;
template <class T, class TInfo>
class TICaptureObjectFactory;

class IReverse;
class IDisconnectAndPause;
template <class TConstSource, class TTarget>
class TBaseCaptureObjectLink;
template <class T, class TInfo>
class TCaptureObjectLink;
template <class T, class TInfo>
class TMultipleCaptureObjectLink;
template <class T, class TInfo>
class TConstCaptureObjectTimerProxy;
template <class T, class TInfo>
class TCaptureObjectTimerProxy;
template <class C>
class TConstCaptureValueMTProxy;
template <class W>
class TCaptureValueMTProxy;
template <class T>
class TConstCaptureValueWrapper;
template <class T>
class TCaptureValueWrapper;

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

class CCaptureParamLink;
class CCaptureParamTimeLink;
class CGlides;
class CCaptureParamToStringLink;
class CMultipleCaptureParamLink;
class CMultipleCaptureCurveLink;
class CMultipleCaptureStringLink;
class CCaptureParamAnimation;
class CCaptureParamConnection;
class CCurveFromParamOverTime;
class CCaptureSurfaceFromCurveOverTime;
class CCaptureCurveValueParam;
class CCaptureSurfaceValueParam;

}

namespace Controls {

class IParamViewerConfig;
class CParamViewerConfig;
class IParamViewer;
class CParamViewer;
class IParamControl;
class CParamControl;
class IParamTextViewer;
class CParamTextViewer;
class IParamTextControl;
class CParamTextControl;
class ICurveViewer;
class CCurveViewer;
class ISurfaceViewer;
class CSurfaceViewer;
class CStringViewer;
class CStringControl;

}

}

namespace Nexel::Serialization {

class CIncrementalMemDataObject;
class IHistoryManager;
class CIncrementalHistoryManager;

}
