#pragma once

// Declares the types of this folder, for headers that only name them.

namespace Nexel::Core {

class ICommand;
template <class A>
class TIArgCommand;
template <class R>
class TIReturnCommand;
template <class R, class A>
class TIArgReturnCommand;

class INotify;
class IEventProvider;
class IValueChangedEventProvider;
class CEventProvider;
template <class A>
class TIArgEventProvider;
template <class A>
class TArgEventProvider;

class CCharString;
class CCharStringTokenizer;
template <class T, class Growth>
class TNCDynamicVector;
template <class T, class Growth, class Copier>
class TDynamicVector;
template <class T>
class TSimpleVector;
template <class T>
class Array;
template <class T>
class TCircularBuffer;

struct C2DPoint;
struct C2DVector;
struct C2DSize;
struct C2DRectangle;
struct C2DFloatPoint;
struct C2DSegment;
struct C2DCircle;

class IMessageLog;
class CRandomGenerator;

}

namespace Nexel::CoreUtilities {

class CCallbackHelper;
class CMemMessageLog;

}

namespace Nexel::System {

class CMTEventProvider;
class CCodeModule;
class CDirectoryWalker;
class CFilePath;

}
