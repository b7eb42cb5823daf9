#pragma once

#include "core/ICapture.h"
#include "core/IValue.h"

namespace Nexel::DataModel {

/// A value that can be watched, together with the edit gesture on it.
template <class T>
class TIConstCaptureValue : public virtual Core::TIConstValue<T>, public virtual Core::IConstCapture {};

template <class T>
class TICaptureValue : public virtual Core::TIValue<T>, public virtual TIConstCaptureValue<T>, public virtual Core::ICapture {};

}
