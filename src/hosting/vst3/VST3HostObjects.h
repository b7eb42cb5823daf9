#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "core/CharString.h"
#include "hosting/vst3/VST3Object.h"

namespace Nexel::Audio::VST3Host {

/// What is not text becomes U+FFFD. `length`: where the text ends at the latest.
Core::CCharString ToUTF8(const char16_t* text, int length);
inline Core::CCharString ToUTF8(const VST3::String128& text) {
    return ToUTF8(text, 128);
}
/// Cuts what is too long.
void ToUTF16(const char* text, VST3::String128& result);
/// A text of a fixed size that may lack its end.
template <std::size_t Size>
Core::CCharString ToText(const char (&text)[Size]) {
    Core::CCharString result;
    result.Append(text, static_cast<int>(std::find(text, text + Size, 0) - text));
    return result;
}

/// What a host calls itself.
class CVST3HostApplication : public TVST3Object<VST3::IHostApplication> {
public:
    VST3::tresult getName(VST3::String128 name) override;
    VST3::tresult createInstance(const VST3::FUID&, const VST3::FUID&, void** object) override {
        *object = nullptr;
        return VST3::kNotImplemented;
    }
};

/// Bytes in memory, as states are exchanged.
class CMemoryStream : public TVST3Object<VST3::IBStream> {
public:
    /// No plug-in's state is larger.
    static constexpr std::int64_t kMaxSize = 0x7fffffff;

    CMemoryStream() = default;
    CMemoryStream(const void* bytes, std::size_t size)
        : m_bytes(static_cast<const char*>(bytes), static_cast<const char*>(bytes) + size) {}

    const std::vector<char>& GetBytes() const { return m_bytes; }

    VST3::tresult read(void* buffer, std::int32_t size, std::int32_t* done) override;
    VST3::tresult write(const void* buffer, std::int32_t size, std::int32_t* done) override;
    VST3::tresult seek(std::int64_t position, std::int32_t mode, std::int64_t* result) override;
    VST3::tresult tell(std::int64_t* position) override;

private:
    std::vector<char> m_bytes;
    std::int64_t m_position = 0;
};

/// The events of a block. Never allocates after it was made.
class CEventList : public TVST3Object<VST3::IEventList> {
public:
    explicit CEventList(int capacity) { m_events.reserve(capacity); }

    void Clear() { m_events.clear(); }

    std::int32_t getEventCount() override { return static_cast<std::int32_t>(m_events.size()); }
    VST3::tresult getEvent(std::int32_t index, VST3::Event& event) override;
    VST3::tresult addEvent(VST3::Event& event) override;

private:
    std::vector<VST3::Event> m_events;
};

/// The parameter changes of a block. Never allocates after it was made.
class CParameterChanges : public TVST3Object<VST3::IParameterChanges> {
public:
    /// `capacity`: for how many parameters.
    explicit CParameterChanges(int capacity) : m_queues(capacity) {}

    void Clear() { m_count = 0; }

    std::int32_t getParameterCount() override { return m_count; }
    VST3::IParamValueQueue* getParameterData(std::int32_t index) override {
        return index >= 0 && index < m_count ? &m_queues[index] : nullptr;
    }
    VST3::IParamValueQueue* addParameterData(const VST3::ParamID& id, std::int32_t& index) override;

private:
    /// Lives and goes with the changes.
    class CQueue : public VST3::IParamValueQueue {
    public:
        void Start(VST3::ParamID id) {
            m_id = id;
            m_count = 0;
        }

        VST3::tresult queryInterface(const VST3::FUID&, void** object) override {
            *object = nullptr;
            return VST3::kNotImplemented;
        }
        std::uint32_t addRef() override { return 1; }
        std::uint32_t release() override { return 1; }
        VST3::ParamID getParameterId() override { return m_id; }
        std::int32_t getPointCount() override { return m_count; }
        VST3::tresult getPoint(std::int32_t index, std::int32_t& sampleOffset, double& value) override;
        VST3::tresult addPoint(std::int32_t sampleOffset, double value, std::int32_t& index) override;

    private:
        struct SPoint {
            std::int32_t sampleOffset;
            double value;
        };

        VST3::ParamID m_id = 0;
        std::int32_t m_count = 0;
        std::array<SPoint, 16> m_points;
    };

    std::vector<CQueue> m_queues;
    std::int32_t m_count = 0;
};

}
