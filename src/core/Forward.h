#pragma once

// Declares the types of this folder, for headers that only name them.

namespace Nexel::Core {

class CLife;
class CLifeWatch;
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

class ILock;
class CAutoLock;

class IDestroy;
class IVoid;
template <class I>
class TOwnership;
template <class I>
class TOwnershipWithClone;
template <class T>
class OwnedPtr;
template <class T>
class IRefCountItem;
template <class T>
class RefCountItemPtr;

template <class T>
class TIConstValue;
template <class T>
class TIValue;
template <class T>
class TIConstValueFactory;
template <class T>
class TIValueFactory;

class IConstEnable;
class IEnable;
class CEnable;
class IDirty;
class CDirty;

class IUpdate;
class IDisconnect;
template <class T>
class TIConnect;
class IRefreshTime;
class IConstBuffer;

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

class CCriticalSection;
class CLockableBool;
class CEvent;
class CWaitableEvent;
class CThread;
class CCommandThread;

class IClock;
class CPreciseCPUWatch;
class IThreadInvoker;
class ITimerProvider;
class CMessageLoop;
class CMessageLoopThread;
class CTimerSerializer;
class CTimerCommandAdapter;
class CTimerWithThreadSynchronization;
class CThreadedTimer;
class CThreadInvokerSerializer;

}

namespace Nexel::Containers {

class IConstCount;
class ICount;
template <class T>
class IConstVector;
template <class T>
class IVector;
template <class T>
class IConstValueVector;
template <class T>
class IValueVector;

template <class T>
class IConstIterator;
template <class T>
class IIterator;
template <class T>
class IConstValueIterator;

class IConstNamedAttributes;
class INamedAttributes;
class CNamedAttributes;

}

namespace Nexel::Runtime {

class IRTTypeInfo;
class IObjectFactory;
class CObjectsFactory;
class IDynamicObject;
class CDynamicObject;
class INamedObjectsFactory;
class IDynamicObjectsDictionary;

}

namespace Nexel::Serialization {

class IReadDataStream;
class IWriteDataStream;
class IReadWriteDataStream;
class ISerialize;
class IDeSerialize;
class ISerializable;
class ITypeSerializable;
class CDataBuffer;
class CMemDataObject;
class CXmlBaseDataObject;
class CXmlDataObject;

}

namespace Nexel::DataModel::Objects {

class IDynamicPropertyValue;

}
