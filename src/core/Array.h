#pragma once

#include "core/SimpleVector.h"

namespace Nexel::Core {

/// The growable array as the audio and MIDI layers and their serializers hand it around.
template <class T>
class Array : public TSimpleVector<T> {
public:
    using TSimpleVector<T>::TSimpleVector;
};

}
