#pragma once

#include <atomic>
#include <memory>

#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "core/MessageLoopThread.h"
#include "core/SingletonInstance.h"
#include "plugin/GUIConnections.h"
#include "plugin/IAudioPluginModel.h"

namespace Nexel::AppEngine {
class CSkinModel;
}

namespace Nexel::Audio::Plugin {

/// The models of one plug-in instance, each from a file that may not exist. The model thread runs from the first one that
/// is loaded to the end of the last instance that loaded one.
class CAudioPluginModel : public virtual IAudioPluginModel, public virtual Serialization::ISerializable {
public:
    CAudioPluginModel();
    ~CAudioPluginModel() override;
    CAudioPluginModel(const CAudioPluginModel&) = delete;
    CAudioPluginModel& operator=(const CAudioPluginModel&) = delete;

    /// Loads the models whose files the connections name; the instance's own is loaded anew when there was one. Null unloads
    /// all, and must come before what the last connections gave goes away. A file with any error leaves its model out.
    /// Never called by two threads at once.
    void Connect(const IPluginGUIConnections* connections);

    /// The switch of the instance's own model; on when there is none.
    bool IsEnabled() const override;
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChange.event; }

    AppEngine::ISkinModel* GetPluginModel() const override;
    AppEngine::ISkinModel* GetSharedModel() const override;
    AppEngine::ISkinModel* GetGlobalModel() const override;
    Core::IEventProvider& GetStateChangeEvent() const override { return m_stateChange.event; }
    Core::IEventProvider& GetModificationEvent() const override { return m_modification.event; }

    /// See IPluginGUI.
    void EndGlides() const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    /// An event for any thread, and the command that fires it.
    struct SRelay {
        mutable System::CMTEventProvider event;
        Core::TConstCommand<Core::INotify> notify{&event, &Core::INotify::Notify};
    };
    using CModelPointer = std::shared_ptr<AppEngine::CSkinModel>;

    template <class Function>
    void RunOnModelThread(Function function) const;
    /// `function(model)` on the model thread, if there is one.
    template <class Function>
    void WithPluginModel(Function function) const;

    // On the model thread. Null unloads the model.
    void SetPluginModel(CModelPointer model);
    void SetSharedModel(CModelPointer model);
    void Listen(AppEngine::CSkinModel& model, bool listen);

    CGUIConnections m_connections;
    mutable Core::TSingletonInstance<System::CMessageLoopThread, System::CCriticalSection> m_modelThread;

    SRelay m_stateChange;
    SRelay m_modification;
    SRelay m_enableChange;

    // Changed on the model thread.
    CModelPointer m_pluginModel;
    CModelPointer m_sharedModel;
    CModelPointer m_globalModel;
    /// Tells other threads whether it is worth while to ask the model thread.
    std::atomic<bool> m_hasPluginModel{false};
};

}
