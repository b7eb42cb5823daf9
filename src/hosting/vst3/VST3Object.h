#pragma once

#include <pluginterfaces/base/funknown.h>
#include <pluginterfaces/vst/vsttypes.h>

#include <atomic>
#include <cstdint>
#include <utility>

namespace Nexel::Audio::VST3Host {

namespace Vst = Steinberg::Vst;
using Steinberg::FUID;
using Steinberg::IPtr;
using Steinberg::kInvalidArgument;
using Steinberg::kResultOk;
using Steinberg::tresult;

/// An object of ours that plug-ins hold by these interfaces. It has one reference at first, its creator's, and may be released on any
/// thread; the last one deletes it. Interfaces that it doesn't have are refused.
template <class First, class... Further>
class TVST3Object : public First, public Further... {
public:
    TVST3Object() = default;
    TVST3Object(const TVST3Object&) = delete;
    TVST3Object& operator=(const TVST3Object&) = delete;
    virtual ~TVST3Object() = default;

    tresult queryInterface(const Steinberg::TUID id, void** object) override {
        const FUID wanted = FUID::fromTUID(id);
        *object = nullptr;
        if (wanted == Steinberg::FUnknown::iid)
            *object = static_cast<First*>(this);
        else
            (Offer<First>(wanted, object), (Offer<Further>(wanted, object), ...));
        if (!*object)
            return Steinberg::kNoInterface;
        addRef();
        return kResultOk;
    }
    std::uint32_t addRef() override { return ++m_references; }
    std::uint32_t release() override {
        const std::uint32_t left = --m_references;
        if (left == 0)
            delete this;
        return left;
    }

private:
    template <class I>
    void Offer(const FUID& id, void** object) {
        if (id == I::iid)
            *object = static_cast<I*>(this);
    }

    std::atomic<std::uint32_t> m_references{1};
};

template <class T, class... Arguments>
IPtr<T> Make(Arguments&&... arguments) {
    return Steinberg::owned(new T(std::forward<Arguments>(arguments)...));
}

/// None when there is no object, or it lacks the interface.
template <class I>
IPtr<I> Query(Steinberg::FUnknown* object) {
    return Steinberg::FUnknownPtr<I>(object);
}

}
