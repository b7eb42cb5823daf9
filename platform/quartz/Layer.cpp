#include "platform/quartz/Layer.h"

namespace Quartz {

Ref<Layer> Layer::Create(int width, int height) {
    Ref<Context> context = Context::CreateWindow(width, height);
    return context ? Ref<Layer>::Adopt(new Layer(std::move(context))) : nullptr;
}

Size Layer::GetSize() const {
    return {static_cast<double>(m_context->GetWidth()), static_cast<double>(m_context->GetHeight())};
}

}
