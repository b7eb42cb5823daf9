#pragma once

#include "gui/Forward.h"
#include "gui/IClipboard.h"
#include "platform/foundation/Object.h"

namespace Nexel::System {

/// A pasteboard of the platform, on which formats are types.
class CClipboard : public virtual IClipboard {
public:
    /// None: the one that all programs share.
    explicit CClipboard(GUI::NativeObject* pasteboard = nullptr);

    bool Clear() override;
    bool SetData(const void* data, std::size_t size, const char* format) override;
    bool HasFormat(const char* format) const override;
    int GetChangeCount() const override;
    Core::IConstBuffer* GetData(const char* format) const override;
    Containers::IConstValueIterator<const char*>* GetFormats() const override;

private:
    Foundation::Ref<> m_pasteboard;
};

}
