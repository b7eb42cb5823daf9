#include "core/Geometry.h"

#include <algorithm>

namespace Nexel::Core {

namespace {

void NormalizeExtent(int& start, int& extent) {
    if (extent >= 0)
        return;
    start += extent;
    extent = -extent;
}

bool Covers(int coverStart, int coverEnd, int start, int end) {
    return coverStart <= start && coverEnd >= end;
}

/// Shortens an extent by what the other one covers at either end of it.
void CutEnds(int& start, int& extent, int otherStart, int otherEnd) {
    if (otherStart <= start) {
        const int covered = std::max(otherEnd - start, 0);
        start += covered;
        extent -= covered;
    } else if (otherEnd >= start + extent) {
        extent -= std::max(start + extent - otherStart, 0);
    }
}

}

void C2DRectangle::Normalize() {
    NormalizeExtent(position.x, size.width);
    NormalizeExtent(position.y, size.height);
}

C2DRectangle C2DRectangle::Intersection(const C2DRectangle& other) const {
    const int left = std::max(position.x, other.position.x);
    const int top = std::max(position.y, other.position.y);
    return {left, top, std::max(std::min(GetRight(), other.GetRight()) - left, 0),
            std::max(std::min(GetBottom(), other.GetBottom()) - top, 0)};
}

C2DRectangle& C2DRectangle::operator|=(const C2DRectangle& other) {
    const int left = std::min(position.x, other.position.x);
    const int top = std::min(position.y, other.position.y);
    *this = {left, top, std::max(std::max(GetRight(), other.GetRight()) - left, 0),
             std::max(std::max(GetBottom(), other.GetBottom()) - top, 0)};
    return *this;
}

void C2DRectangle::Exclude(const C2DRectangle& other) {
    if (Covers(other.position.x, other.GetRight(), position.x, GetRight()))
        CutEnds(position.y, size.height, other.position.y, other.GetBottom());
    else if (Covers(other.position.y, other.GetBottom(), position.y, GetBottom()))
        CutEnds(position.x, size.width, other.position.x, other.GetRight());
    size.width = std::max(size.width, 0);
    size.height = std::max(size.height, 0);
}

}
