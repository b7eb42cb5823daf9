#pragma once

#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <public.sdk/source/common/memorystream.h>

#include <algorithm>
#include <array>
#include <vector>

#include "core/CharString.h"
#include "hosting/vst3/VST3Object.h"

namespace Nexel::Audio::VST3Host {

/// What is not text becomes U+FFFD, where the SDK's conversion would throw. `length`: where the text ends at the latest.
Core::CCharString ToUTF8(const char16_t* text, int length);
inline Core::CCharString ToUTF8(const Vst::String128& text) {
    return ToUTF8(text, 128);
}
/// Cuts what is too long.
void ToUTF16(const char* text, Vst::String128 result);
/// A text of a fixed size that may lack its end.
template <std::size_t Size>
Core::CCharString ToText(const char (&text)[Size]) {
    Core::CCharString result;
    result.Append(text, static_cast<int>(std::find(text, text + Size, 0) - text));
    return result;
}

/// What a half of a plug-in says of itself, to be read from the start; none when it fails.
template <class Half>
IPtr<Steinberg::MemoryStream> GetState(Half& half) {
    const auto state = Make<Steinberg::MemoryStream>();
    if (half.getState(state) != kResultOk)
        return {};
    state->seek(0, Steinberg::IBStream::kIBSeekSet, nullptr);
    return state;
}

/// The events of a block. Never allocates after it was made.
class CEventList : public TVST3Object<Vst::IEventList> {
public:
    explicit CEventList(int capacity) { m_events.reserve(capacity); }

    void Clear() { m_events.clear(); }

    std::int32_t getEventCount() override { return static_cast<std::int32_t>(m_events.size()); }
    tresult getEvent(std::int32_t index, Vst::Event& event) override;
    tresult addEvent(Vst::Event& event) override;

private:
    std::vector<Vst::Event> m_events;
};

/// The parameter changes of a block. Never allocates after it was made.
class CParameterChanges : public TVST3Object<Vst::IParameterChanges> {
public:
    /// `capacity`: for how many parameters.
    explicit CParameterChanges(int capacity) : m_queues(capacity) {}

    void Clear() { m_count = 0; }

    std::int32_t getParameterCount() override { return m_count; }
    Vst::IParamValueQueue* getParameterData(std::int32_t index) override {
        return index >= 0 && index < m_count ? &m_queues[index] : nullptr;
    }
    Vst::IParamValueQueue* addParameterData(const Vst::ParamID& id, std::int32_t& index) override;

private:
    /// Lives and goes with the changes.
    class CQueue : public Vst::IParamValueQueue {
    public:
        void Start(Vst::ParamID id) {
            m_id = id;
            m_count = 0;
        }

        tresult queryInterface(const Steinberg::TUID id, void** object) override {
            const FUID wanted = FUID::fromTUID(id);
            *object = wanted == iid || wanted == FUnknown::iid ? this : nullptr;
            return *object ? kResultOk : Steinberg::kNoInterface;
        }
        std::uint32_t addRef() override { return 1; }
        std::uint32_t release() override { return 1; }
        Vst::ParamID getParameterId() override { return m_id; }
        std::int32_t getPointCount() override { return m_count; }
        tresult getPoint(std::int32_t index, std::int32_t& sampleOffset, double& value) override;
        tresult addPoint(std::int32_t sampleOffset, double value, std::int32_t& index) override;

    private:
        struct SPoint {
            std::int32_t sampleOffset;
            double value;
        };

        Vst::ParamID m_id = 0;
        std::int32_t m_count = 0;
        std::array<SPoint, 16> m_points;
    };

    std::vector<CQueue> m_queues;
    std::int32_t m_count = 0;
};

}
