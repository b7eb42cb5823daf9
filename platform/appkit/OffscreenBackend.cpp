#include "platform/appkit/OffscreenBackend.h"

#include <algorithm>

#include "platform/quartz/Context.h"

namespace AppKit {

namespace {

class OffscreenWindow final : public IBackendWindow {
public:
    explicit OffscreenWindow(const Quartz::IntRectangle& frame) : m_frame(frame) {}
    void Place(const Quartz::IntRectangle& frame) override { m_frame = frame; }
    Quartz::IntRectangle GetFrame() const override { return m_frame; }
    void SetOwner(IBackendWindow*) override {}
    void Embed(IBackendWindow&) override {}
    void Show(bool) override {}
    void SetTitle(const std::string&) override {}
    void SetAlpha(float) override {}
    void TakeKeyboard() override {}
    void TakeAllInput() override {}
    void Present(Quartz::Context&, const Quartz::Region&) override {}
    unsigned long GetNumber() const override { return 0; }
    unsigned long GetOwnerNumber() const override { return 0; }
    void SendKey(const RawInput&) override {}

private:
    Quartz::IntRectangle m_frame;
};

}

OffscreenBackend::OffscreenBackend(int screenWidth, int screenHeight) : m_screen{0, 0, screenWidth, screenHeight} {}

std::unique_ptr<IBackendWindow> OffscreenBackend::CreateWindow(const WindowOptions& options) {
    return std::make_unique<OffscreenWindow>(options.frame);
}

std::optional<RawInput> OffscreenBackend::GetInput() {
    if (m_input.empty())
        return std::nullopt;
    RawInput input = std::move(m_input.front());
    m_input.pop_front();
    return input;
}

bool OffscreenBackend::HasMoreThanMoves() {
    return std::any_of(m_input.begin(), m_input.end(), [](const RawInput& input) { return input.type != EInput::PointerMoved; });
}

}
