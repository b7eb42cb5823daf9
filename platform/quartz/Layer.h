#pragma once

#include "platform/quartz/Context.h"

namespace Quartz {

/// A picture to draw into once and to put down often.
class Layer final : public Object {
public:
    /// None when a side is below 1 or too large.
    static Ref<Layer> Create(int width, int height);

    Size GetSize() const;
    Context& GetContext() const { return *m_context; }

private:
    explicit Layer(Ref<Context> context) : m_context(std::move(context)) {}

    Ref<Context> m_context;
};

}
