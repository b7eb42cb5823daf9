#pragma once

#include <atomic>

#include "platform/vst3/VST3Plugin.h"

namespace Nexel::Audio::VST3Host {

/// An object of ours that plug-ins hold by these interfaces. It has one reference at first, its creator's, and may be released on any
/// thread; the last one deletes it. Interfaces that it doesn't have are refused.
template <class First, class... Further>
class TVST3Object : public First, public Further... {
public:
    TVST3Object() = default;
    TVST3Object(const TVST3Object&) = delete;
    TVST3Object& operator=(const TVST3Object&) = delete;
    virtual ~TVST3Object() = default;

    VST3::tresult queryInterface(const VST3::FUID& id, void** object) override {
        *object = nullptr;
        if (id == VST3::FUnknown::iid)
            *object = static_cast<First*>(this);
        else
            (Offer<First>(id, object), (Offer<Further>(id, object), ...));
        if (!*object)
            return VST3::kNotImplemented;
        addRef();
        return VST3::kResultOk;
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
    void Offer(const VST3::FUID& id, void** object) {
        if (id == I::iid)
            *object = static_cast<I*>(this);
    }

    std::atomic<std::uint32_t> m_references{1};
};

}
