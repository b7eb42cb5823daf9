#pragma once

/// Declares the types of this folder for headers that only name them.

namespace Nexel::Core {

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

namespace Nexel::System {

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
