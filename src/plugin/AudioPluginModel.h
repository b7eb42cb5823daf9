#pragma once

#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "plugin/GUIConnections.h"
#include "plugin/IAudioPluginModel.h"

namespace Nexel::Audio::Plugin {

/// The models of one plug-in instance. This module has no reader for model files yet, so all three stay empty: the switch
/// reads as on, nothing is saved, and no model thread is needed.
class CAudioPluginModel : public virtual IAudioPluginModel, public virtual Serialization::ISerializable {
public:
    /// Null lets go of everything that the last connections gave.
    void Connect(const IPluginGUIConnections* connections) { m_connections.Assign(connections); }

    bool IsEnabled() const override { return true; }
    void SetEnabled(bool) override {}
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChangeEvent; }

    AppEngine::ISkinModel* GetPluginModel() const override { return nullptr; }
    AppEngine::ISkinModel* GetSharedModel() const override { return nullptr; }
    AppEngine::ISkinModel* GetGlobalModel() const override { return nullptr; }
    Core::IEventProvider& GetStateChangeEvent() const override { return m_stateChangeEvent; }
    Core::IEventProvider& GetModificationEvent() const override { return m_modificationEvent; }

    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }

private:
    CGUIConnections m_connections;
    mutable System::CMTEventProvider m_enableChangeEvent;
    mutable System::CMTEventProvider m_stateChangeEvent;
    mutable System::CMTEventProvider m_modificationEvent;
};

}
