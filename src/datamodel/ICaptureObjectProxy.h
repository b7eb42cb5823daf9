#pragma once

#include "core/IRefreshTime.h"

namespace Nexel::DataModel {

/// Controls when a proxy copies the value of its source.
class IProxyValueUpdate {
public:
    /// Copies a pending value now.
    virtual void UpdateFromSource() = 0;

    /// While disabled no value is copied; one that is pending stays so.
    virtual void EnableUpdates(bool enable) = 0;

    virtual ~IProxyValueUpdate() = default;
};

// A proxy stands on one thread for a capture object of another. `C` is a read-only capture interface, `W` its writable form.

template <class C>
class TIConstCaptureObjectProxy : public virtual C, public virtual IProxyValueUpdate {};

template <class C, class W>
class TICaptureObjectProxy : public virtual TIConstCaptureObjectProxy<C>, public virtual W {};

/// A proxy that looks at its source periodically.
template <class C>
class TIConstCaptureObjectTimerProxy : public virtual TIConstCaptureObjectProxy<C>, public virtual Core::IRefreshTime {};

template <class C, class W>
class TICaptureObjectTimerProxy : public virtual TIConstCaptureObjectTimerProxy<C>, public virtual TICaptureObjectProxy<C, W> {};

}
