#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/FunctionCommand.h"
#include "core/ICapture.h"
#include "core/IThreadInvoker.h"
#include "datamodel/ChangeCause.h"

namespace Nexel::Audio::PluginHost {

/// Sets a model object as the user would.
template <class Object>
void WriteWithGesture(Object& object, std::type_identity_t<typename Object::Value> value) {
    object.BeginCapture();
    object.SetValue(value);
    object.EndCapture();
}

/// What is changed while it lives is one step for undo. Nothing may wait for the user meanwhile.
class CUndoStep {
public:
    /// The bracket may be null.
    explicit CUndoStep(Core::ICapture* bracket) : m_bracket(bracket) {
        if (m_bracket)
            m_bracket->BeginCapture();
        DataModel::CChangeCause::BeginWrite();
    }
    ~CUndoStep() {
        if (m_bracket)
            m_bracket->EndCapture();
    }
    CUndoStep(const CUndoStep&) = delete;
    CUndoStep& operator=(const CUndoStep&) = delete;

private:
    Core::ICapture* m_bracket;
};

/// Detaches listeners at once, and deletes them when nothing can be running in them any more.
template <class Listener>
void DeleteLater(System::IThreadInvoker* invoker, std::vector<std::unique_ptr<Listener>>& listeners) {
    auto taken = std::make_shared<std::vector<std::unique_ptr<Listener>>>(std::move(listeners));
    listeners.clear();
    for (const auto& listener : *taken)
        listener->Detach();
    if (invoker && !taken->empty())
        invoker->InvokeAsync(new Core::CFunctionCommand([taken] {}), true);
}

}
