#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <utility>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/FunctionCommand.h"
#include "core/IThreadInvoker.h"
#include "datamodel/CaptureFollower.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICaptureObjectProxy.h"
#include "datamodel/InfoOf.h"
#include "datamodel/UpdatePoster.h"

namespace Nexel::DataModel {

/// How a proxy keeps a value of its own, by kind. Functions and properties are cloned and never taken for equal.
template <class T>
struct TProxyValue;

template <>
struct TProxyValue<double> {
    using Stored = double;
    static constexpr bool isComparable = true;
    static double Store(double value) { return value; }
    static double Get(double stored) { return stored; }
    static bool IsSame(double a, double b) { return a == b || (a != a && b != b); }
};

/// An absent text is the empty one.
template <>
struct TProxyValue<const char*> {
    using Stored = Core::CCharString;
    static constexpr bool isComparable = true;
    static Stored Store(const char* text) { return Stored(text); }
    static const char* Get(const Stored& stored) { return stored.GetString(); }
    static bool IsSame(const Stored& a, const Stored& b) { return a == b; }
};

template <class Object>
struct TProxyValue<const Object&> {
    using Stored = std::unique_ptr<const Object>;
    static constexpr bool isComparable = false;
    static Stored Store(const Object& value) { return Stored(value.Clone()); }
    static const Object& Get(const Stored& stored) { return *stored; }
    static bool IsSame(const Stored&, const Stored&) { return false; }
};

/// Shows a capture object of one thread, the source's, on another, to which the proxy belongs. `C` is the read-only
/// interface of the source.
///
/// With an update invoker, that of the proxy's thread, the proxy fires its events there soon after the source has
/// changed, once for all changes that have come together. Without one it reads through: it looks at the source's news
/// when it is asked for the value or the gesture, and fires its events from within that call.
///
/// The proxy has a description of its own, which follows that of the source in the same way.
///
/// The proxy's thread waits for the source's: during construction and destruction, and for writes and gestures. The
/// source's thread never waits for the proxy's, and nothing else that runs there may. Source and invokers must outlive the
/// proxy, and the source's loop must go on running until the proxy has gone.
template <class C>
class TConstCaptureValueMTProxy : public virtual TIConstCaptureObjectProxy<C>, public TCaptureFollower<> {
public:
    using T = typename C::Value;

    TConstCaptureValueMTProxy(C& source, System::IThreadInvoker* updateInvoker, System::IThreadInvoker& sourceInvoker);
    ~TConstCaptureValueMTProxy() override;
    TConstCaptureValueMTProxy(const TConstCaptureValueMTProxy&) = delete;
    TConstCaptureValueMTProxy& operator=(const TConstCaptureValueMTProxy&) = delete;

    /// False when the source's thread could not be reached any more. Such a proxy has no value and is only good for
    /// being deleted.
    bool IsConnected() const { return m_connected; }

    T GetValue() const override;
    const typename C::Info& GetInfo() const override;
    bool IsCaptured() const override;

    void UpdateFromSource() override;
    /// What has changed meanwhile shows at the next change, or when `UpdateFromSource` is called.
    void EnableUpdates(bool enable) override;

protected:
    using Kind = TProxyValue<T>;
    using Stored = typename Kind::Stored;

    void ForwardCapture(Core::ICapture& source, bool captured);

    /// Shows another value without an event, and leaves the one shown before in `value`. Returns whether they differ.
    bool ExchangeValue(Stored& value);

    /// For the source's thread, as all that follows it.
    void OnSourceValueChanged();

    System::IThreadInvoker& m_sourceInvoker;

private:
    using CMember = Core::TCommand<TConstCaptureValueMTProxy>;
    using CInfo = TInfoOf<typename C::Info>;

    void Connect();
    void Disconnect();
    void OnSourceBeginCapture() { OnSourceCapture(true); }
    void OnSourceEndCapture() { OnSourceCapture(false); }
    void OnSourceCapture(bool captured);
    void OnSourceInfoChanged();
    void PostUpdate();

    // For the proxy's thread.
    void OnPosted();
    void UpdateInfo();
    void SyncCaptureState();

    C& m_source;
    System::IThreadInvoker* m_updateInvoker;
    CMember m_valueListener{this, &TConstCaptureValueMTProxy::OnSourceValueChanged};
    CMember m_beginListener{this, &TConstCaptureValueMTProxy::OnSourceBeginCapture};
    CMember m_endListener{this, &TConstCaptureValueMTProxy::OnSourceEndCapture};
    CMember m_infoListener{this, &TConstCaptureValueMTProxy::OnSourceInfoChanged};
    CMember m_update{this, &TConstCaptureValueMTProxy::OnPosted};
    CUpdatePoster m_poster{m_update};
    bool m_connected = false;

    /// Held by both threads for moments only, never while an event fires. Guards the source's news, and what the proxy
    /// shows against being changed while the source's thread compares with it.
    System::CCriticalSection m_lock;
    Stored m_shown{};
    /// The source's value, if that is not the one shown.
    std::optional<Stored> m_news;
    ECause m_newsCause = ECause::Foreign;
    std::atomic<bool> m_sourceCaptured{false};
    std::optional<CInfo> m_infoNews;

    CInfo m_info;

    /// Guards m_updatesEnabled. Held during the whole of an update, so that none runs on after EnableUpdates.
    System::CCriticalSection m_updateLock;
    bool m_updatesEnabled = true;
};

/// The same for a source that can be edited. `W` is its writable interface.
///
/// Writes and gestures are carried out on the source's thread before the call returns, also when the proxy's own state
/// does not change. The proxy fires at once; when the source has made something else of the value, that follows as a
/// second change. Curves, surfaces and properties fire only then, when they have come back from the source, and so does whatever
/// follows a restored state, which the source may hold, too.
template <class W>
class TCaptureValueMTProxy : public virtual TICaptureObjectProxy<TIConstCaptureObject<typename W::Value, typename W::Info>, W>,
                             public TConstCaptureValueMTProxy<TIConstCaptureObject<typename W::Value, typename W::Info>> {
    using CConstProxy = TConstCaptureValueMTProxy<TIConstCaptureObject<typename W::Value, typename W::Info>>;

public:
    using T = typename W::Value;

    TCaptureValueMTProxy(W& source, System::IThreadInvoker* updateInvoker, System::IThreadInvoker& sourceInvoker)
        : CConstProxy(source, updateInvoker, sourceInvoker), m_source(source) {}

    void SetValue(T value) override;
    void BeginCapture() override { this->ForwardCapture(m_source, true); }
    void EndCapture() override { this->ForwardCapture(m_source, false); }

private:
    void WriteToSource(T value);

    W& m_source;
};

// The names under which curves, surfaces and custom properties are shown.
template <class C>
using TConstObjectMTProxy = TConstCaptureValueMTProxy<C>;
template <class W>
using TObjectMTProxy = TCaptureValueMTProxy<W>;

template <class C>
TConstCaptureValueMTProxy<C>::TConstCaptureValueMTProxy(C& source, System::IThreadInvoker* updateInvoker,
                                                        System::IThreadInvoker& sourceInvoker)
    : m_sourceInvoker(sourceInvoker), m_source(source), m_updateInvoker(updateInvoker) {
    CMember connect(this, &TConstCaptureValueMTProxy::Connect);
    m_sourceInvoker.Invoke(&connect, false);
}

template <class C>
TConstCaptureValueMTProxy<C>::~TConstCaptureValueMTProxy() {
    if (!m_connected)
        return;
    CMember disconnect(this, &TConstCaptureValueMTProxy::Disconnect);
    m_sourceInvoker.Invoke(&disconnect, false);
    // The source's loop came to its end instead, so nothing runs there that could be in the way.
    if (m_connected)
        Disconnect();
}

template <class C>
void TConstCaptureValueMTProxy<C>::Connect() {
    m_source.GetBeginCaptureEvent().AddListener(m_beginListener);
    m_source.GetEndCaptureEvent().AddListener(m_endListener);
    m_source.GetValueChangedEvent().AddListener(m_valueListener);
    m_source.GetInfo().GetChangeEvent().AddListener(m_infoListener);
    m_info = CopyInfo(m_source.GetInfo());
    m_shown = Kind::Store(m_source.GetValue());
    m_sourceCaptured = m_source.IsCaptured();
    this->SetCaptured(m_sourceCaptured);
    m_connected = true;
}

template <class C>
void TConstCaptureValueMTProxy<C>::Disconnect() {
    m_source.GetBeginCaptureEvent().RemoveListener(&m_beginListener);
    m_source.GetEndCaptureEvent().RemoveListener(&m_endListener);
    m_source.GetValueChangedEvent().RemoveListener(&m_valueListener);
    m_source.GetInfo().GetChangeEvent().RemoveListener(&m_infoListener);
    m_connected = false;
}

template <class C>
void TConstCaptureValueMTProxy<C>::OnSourceValueChanged() {
    std::optional<Stored> news(Kind::Store(m_source.GetValue()));
    bool isNew;
    {
        Core::CAutoLock hold(m_lock);
        isNew = !Kind::IsSame(*news, m_shown);
        m_news.swap(news);
        m_newsCause = std::max(CChangeCause::Get(), ECause::Foreign);
        if (!isNew)
            m_news.reset();
    }
    if (isNew)
        PostUpdate();
}

template <class C>
void TConstCaptureValueMTProxy<C>::OnSourceCapture(bool captured) {
    bool isNew;
    {
        Core::CAutoLock hold(m_lock);
        m_sourceCaptured = captured;
        isNew = this->m_captured != captured;
    }
    if (isNew)
        PostUpdate();
}

template <class C>
void TConstCaptureValueMTProxy<C>::OnSourceInfoChanged() {
    std::optional<CInfo> news(CopyInfo(m_source.GetInfo()));
    {
        Core::CAutoLock hold(m_lock);
        m_infoNews.swap(news);
    }
    PostUpdate();
}

template <class C>
void TConstCaptureValueMTProxy<C>::PostUpdate() {
    if (m_updateInvoker)
        m_poster.PostTo(*m_updateInvoker);
}

template <class C>
void TConstCaptureValueMTProxy<C>::OnPosted() {
    const CChangeCause foreign(ECause::Foreign);
    UpdateInfo();
    // A gesture begins before the values that it brings and ends after them.
    if (m_sourceCaptured)
        SyncCaptureState();
    UpdateFromSource();
    SyncCaptureState();
}

template <class C>
void TConstCaptureValueMTProxy<C>::UpdateInfo() {
    std::optional<CInfo> news;
    {
        Core::CAutoLock hold(m_lock);
        m_infoNews.swap(news);
    }
    if (news)
        m_info = *news;
}

template <class C>
void TConstCaptureValueMTProxy<C>::SyncCaptureState() {
    bool changed, captured;
    {
        Core::CAutoLock hold(m_lock);
        captured = m_sourceCaptured;
        changed = this->SetCaptured(captured);
    }
    if (changed)
        this->NotifyCaptured(captured);
}

template <class C>
void TConstCaptureValueMTProxy<C>::UpdateFromSource() {
    Core::CAutoLock update(m_updateLock);
    if (!m_updatesEnabled)
        return;
    std::optional<Stored> replaced;
    ECause cause;
    {
        Core::CAutoLock hold(m_lock);
        if (!m_news)
            return;
        std::swap(m_shown, *m_news);
        m_news.swap(replaced);
        cause = m_newsCause;
    }
    const CChangeCause present(cause);
    this->NotifyValueChanged();
}

template <class C>
void TConstCaptureValueMTProxy<C>::EnableUpdates(bool enable) {
    Core::CAutoLock update(m_updateLock);
    m_updatesEnabled = enable;
}

template <class C>
auto TConstCaptureValueMTProxy<C>::GetValue() const -> T {
    // To read through is to catch up with the source, which only looks like a change.
    if (!m_updateInvoker)
        const_cast<TConstCaptureValueMTProxy*>(this)->UpdateFromSource();
    return Kind::Get(m_shown);
}

template <class C>
const typename C::Info& TConstCaptureValueMTProxy<C>::GetInfo() const {
    if (!m_updateInvoker)
        const_cast<TConstCaptureValueMTProxy*>(this)->UpdateInfo();
    return m_info;
}

template <class C>
bool TConstCaptureValueMTProxy<C>::IsCaptured() const {
    if (!m_updateInvoker)
        const_cast<TConstCaptureValueMTProxy*>(this)->SyncCaptureState();
    return this->m_captured;
}

template <class C>
void TConstCaptureValueMTProxy<C>::ForwardCapture(Core::ICapture& source, bool captured) {
    bool changed;
    {
        Core::CAutoLock hold(m_lock);
        changed = this->SetCaptured(captured);
    }
    Core::TCommand<Core::ICapture> forward(&source, captured ? &Core::ICapture::BeginCapture : &Core::ICapture::EndCapture);
    m_sourceInvoker.Invoke(&forward, false);
    if (changed)
        this->NotifyCaptured(captured);
}

template <class C>
bool TConstCaptureValueMTProxy<C>::ExchangeValue(Stored& value) {
    Core::CAutoLock hold(m_lock);
    std::swap(m_shown, value);
    return !Kind::IsSame(m_shown, value);
}

template <class W>
void TCaptureValueMTProxy<W>::SetValue(T value) {
    CChangeCause::BeginWrite();
    const bool isCatchingUp = CChangeCause::IsCatchingUp();
    // What was shown until now stays until the source has its copy, since `value` may be a part of it.
    auto stored = CConstProxy::Kind::Store(value);
    const bool changed = !isCatchingUp && this->ExchangeValue(stored);
    Core::CFunctionCommand write([this, &value, cause = CChangeCause::Get()] {
        const CChangeCause present(cause);
        WriteToSource(value);
    });
    this->m_sourceInvoker.Invoke(&write, false);
    if (isCatchingUp)
        this->UpdateFromSource();
    else if (changed && CConstProxy::Kind::isComparable)
        this->NotifyValueChanged();
}

template <class W>
void TCaptureValueMTProxy<W>::WriteToSource(T value) {
    m_source.SetValue(value);
    // A source that had this value already, or made that of it, fires nothing, and the proxy would go on showing what it
    // was given.
    if (CConstProxy::Kind::isComparable)
        this->OnSourceValueChanged();
}

}
