#pragma once

#include "core/ICapture.h"
#include "core/IValue.h"

namespace Nexel::DataModel {

// The faces of capture objects that several threads use: whoever reads one gets a copy of the value of their own,
// so that it cannot change or go away under them.

template <class T>
class TIConstCaptureValueFactory : public virtual Core::TIConstValueFactory<T>, public virtual Core::IConstCapture {};

template <class T>
class TICaptureValueFactory : public virtual Core::TIValueFactory<T>,
                              public virtual TIConstCaptureValueFactory<T>,
                              public virtual Core::ICapture {};

template <class T, class TInfo>
class TIConstCaptureObjectFactory : public virtual TIConstCaptureValueFactory<T> {
public:
    /// Lives as long as the object.
    virtual const TInfo& GetInfo() const = 0;
};

template <class T, class TInfo>
class TICaptureObjectFactory : public virtual TIConstCaptureObjectFactory<T, TInfo>, public virtual TICaptureValueFactory<T> {};

}
