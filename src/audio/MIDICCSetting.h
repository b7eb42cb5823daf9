#pragma once

#include "audio/IMIDICCSetting.h"
#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "math/ResponseCurves.h"

#include <atomic>

namespace Nexel::Audio::Plugin {

/// One parameter's setting as the saved state, presets and the default settings keep it. The editor's thread
/// changes it while the audio thread reads it.
class CMIDICCSetting : public virtual IMIDICCSetting, public virtual Serialization::ISerializable {
public:
    /// `automationEnabled` also holds for documents from before this was stored.
    explicit CMIDICCSetting(bool automationEnabled = false);
    /// Copies leave the listeners behind.
    CMIDICCSetting(const CMIDICCSetting& source);
    explicit CMIDICCSetting(const IMIDICCSetting& source);
    CMIDICCSetting& operator=(const CMIDICCSetting& source);

    /// Takes all values over without firing the change event; listeners stay.
    void Assign(const CMIDICCSetting& source);

    void SetMIDIEnabled(bool enabled) override;
    bool IsMIDIEnabled() const override;
    int GetType() const override;
    void SetType(int type) override;
    int GetChannel() const override;
    void SetChannel(int channel) override;
    int GetNumber() const override;
    void SetNumber(int number) override;
    void SetAutomationEnabled(bool enabled) override;
    bool IsAutomationEnabled() const override;
    int GetCurve() const override;
    void SetCurve(int curve) override;
    double GetMin() const override;
    void SetMin(double min) override;
    double GetMax() const override;
    void SetMax(double max) override;
    Core::IEventProvider& GetChangeEvent() const override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// Reads all stored versions. False when something was missing or unknown; the rest is taken all the same,
    /// and the change event fires once if anything came out different.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    struct SValues;

    template <class T>
    void SetField(std::atomic<T>& field, T value);
    static SValues GetValues(const IMIDICCSetting& setting);
    void SetValues(const SValues& values);

    std::atomic<int> m_channel{0};
    std::atomic<int> m_number{0};
    std::atomic<bool> m_midiEnabled{false};
    std::atomic<bool> m_automationEnabled;
    std::atomic<bool> m_automationDefault;
    std::atomic<double> m_min{0.0};
    std::atomic<double> m_max{0.0};
    std::atomic<int> m_curve{Math::kLinearCurve};
    std::atomic<int> m_type{CCType};
    mutable System::CMTEventProvider m_changeEvent;
};

/// The setting of an input parameter, which host automation drives unless switched off.
class CInputMIDICCSetting : public CMIDICCSetting {
public:
    CInputMIDICCSetting() : CMIDICCSetting(true) {}
};

}
