#include "platform/foundation/Geometry.h"

#include <algorithm>

namespace Foundation {

Rect Intersect(const Rect& a, const Rect& b) {
    const float left = std::max(a.origin.x, b.origin.x);
    const float bottom = std::max(a.origin.y, b.origin.y);
    const float width = std::min(a.GetRight(), b.GetRight()) - left;
    const float height = std::min(a.GetTop(), b.GetTop()) - bottom;
    return width > 0 && height > 0 ? Rect(left, bottom, width, height) : Rect();
}

Rect Unite(const Rect& a, const Rect& b) {
    if (a.IsEmpty())
        return b;
    if (b.IsEmpty())
        return a;
    const float left = std::min(a.origin.x, b.origin.x);
    const float bottom = std::min(a.origin.y, b.origin.y);
    return Rect(left, bottom, std::max(a.GetRight(), b.GetRight()) - left, std::max(a.GetTop(), b.GetTop()) - bottom);
}

}
