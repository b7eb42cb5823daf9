#pragma once

namespace AngelScript {

class asIScriptContext;
class asIScriptEngine;
class asIScriptFunction;
class asIScriptModule;

}

namespace Nexel::AngelScriptEngine {

class IASScript;
class CASEngine;
class CASCommand;
class CASRuntime;

}

namespace Nexel::AppEngineAngelScript {

class CASProxyBase;
class CASProxyBlock;
class CASConstCaptureParamProxy;
class CASCaptureParamProxy;
class CASConstCaptureStringProxy;
class CASCaptureStringProxy;
class CASConstCaptureCurveProxy;
class CASCaptureCurveProxy;
class CASConstCaptureSurfaceProxy;
class CASCaptureSurfaceProxy;
class CASConstActionProxy;
class CASCollectionProxy;
class CASEventProviderProxy;

class CObjectNameNode;
class CObjectPublication;
class CASAppScriptEngine;
class CASAppScriptEngineFactory;

}
