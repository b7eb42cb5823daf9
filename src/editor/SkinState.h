#pragma once

#include <set>
#include <vector>

#include "core/CharString.h"
#include "core/CriticalSection.h"
#include "core/IVector.h"
#include "core/ThreadInvokerSerializer.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "SkinEngine/elements/ISkinWindow.h"
#include "SkinEngine/model/ModelState.h"

namespace Nexel::AppEngine {

/// What is saved of a skin: the values of its state's objects. They outlive the skin, and the next one gets them.
///
/// A skin that gets its values back wakes up with them. Its links, scripts and glides bring up to date at once what the state doesn't
/// hold, and can't change the rest, nor the plug-in's own values (datamodel/ChangeCause.h). Only then does it follow what the host has
/// changed since, and ask what it wants to ask the user. A skin that starts for the first time may set the plug-in up.
///
/// Any thread may read and write documents: others than the skin's get what the values were after the last change.
class CSkinState : public virtual Serialization::ISerializable {
public:
    using Inputs = Containers::IVector<DataModel::ICaptureParam>;

    /// `invoker`: that of the model's thread. All must outlive this.
    CSkinState(const ISkinWindow& window, CSkinModel& model, System::CThreadInvokerSerializer& invoker)
        : m_window(window), m_model(model), m_invoker(invoker) {}

    /// The plug-in's, which are saved apart from the skin. May be null; not owned.
    void SetInputs(const Inputs* inputs) { m_inputs = inputs; }

    /// Before a skin is built, which only stands in for another one if that is given: it gets none of the saved values then, and its
    /// own aren't saved.
    void StandInFor(const Core::CCharString& missing);
    /// A skin has been built from this file, and starts: for the first time, or with what was saved.
    void Start(const Core::CCharString& path);
    /// The skin, which has started, is about to go.
    void Stop();

    /// Brings the saved values up to date, when there is a skin and the caller may look at it.
    void Capture() const;
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    /// Whether there are values that the skin has yet to get. Any thread.
    bool IsWaiting() const;

    // Any thread: around the restoring of the plug-in's whole state, which may tell nothing of the skin.
    void BeginUpdate();
    void EndUpdate();
    /// A skin stays switched off until then.
    bool IsUpdating() const;

    // Reading in steps, of which only the first may be done on any thread. What was read last is what counts: whoever saves gets it,
    // and so does the next skin, also when the second step never comes.
    void ReadState(const Serialization::IReadDataStream& stream);
    void ApplyState();
    /// Switches the model on, if `ApplyState` has found it switched off.
    void Wake();

private:
    struct SSaved {
        CModelState values;
        /// They are what a skin has left, although that may be none.
        bool isOfSkin = false;
        /// The plug-in's inputs that go with them.
        std::vector<double> inputs;
        /// They come from a document, and the skin has yet to get them.
        bool isWaiting = false;
        bool isIncremental = false;
    };

    SSaved GetSaved() const;
    /// For the skin: nothing waits afterwards.
    SSaved Take();
    /// As the skin has it. Null when the skin doesn't use it.
    DataModel::Objects::CConstCaptureParamTimerProxy* FindInput(std::size_t index) const;
    std::vector<double> GetInputs() const;
    /// For a document that is being written: whether the plug-in has been changed since a first skin could have set it up, so that
    /// none may do it any more. Remembers the inputs of a document of before the first skin.
    bool IsSetUp() const;

    const ISkinWindow& m_window;
    CSkinModel& m_model;
    System::CThreadInvokerSerializer& m_invoker;
    const Inputs* m_inputs = nullptr;
    /// The last skin that had the values.
    Core::CCharString m_path;
    mutable System::CCriticalSection m_lock;
    mutable SSaved m_saved;
    /// The plug-in's inputs in documents of before the first skin, and when that started. None when it has changed them.
    mutable std::set<std::vector<double>> m_untouched;
    int m_updates = 0;
    bool m_isStandIn = false;
};

}
