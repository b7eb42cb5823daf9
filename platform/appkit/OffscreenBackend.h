#pragma once

#include <deque>

#include "platform/appkit/Backend.h"

namespace AppKit {

/// Windows without a display: their pictures stay in memory, and input is what `Post` is given.
class OffscreenBackend final : public IBackend {
public:
    explicit OffscreenBackend(int screenWidth = 1280, int screenHeight = 800);

    void Post(RawInput input) { m_input.push_back(std::move(input)); }
    ECursorShape GetCursor() const { return m_cursor; }

    std::unique_ptr<IBackendWindow> CreateWindow(const WindowOptions& options) override;
    std::unique_ptr<IBackendWindow> AdoptWindow(unsigned long) override { return nullptr; }
    std::optional<RawInput> GetInput() override;
    bool HasMoreThanMoves() override;
    int GetDescriptor() const override { return -1; }
    Quartz::IntRectangle GetScreen() const override { return m_screen; }
    bool IsButtonDown() const override { return false; }
    void SetCursor(ECursorShape shape) override { m_cursor = shape; }
    void SetOrder(const std::vector<IBackendWindow*>&) override {}
    void Flush() override {}
    void Synchronize() override {}
    bool SetClipboard(const Clipboard&) override { return false; }
    std::optional<Clipboard> GetClipboard() override { return std::nullopt; }

private:
    Quartz::IntRectangle m_screen;
    std::deque<RawInput> m_input;
    ECursorShape m_cursor = ECursorShape::Arrow;
};

}
