#include "graphics/BitmapSurface.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "graphics/DIBIterators.h"
#include "graphics/NativeBitmap.h"

namespace Nexel::Graphics {

namespace {

/// The pixels that may be written, borders included.
template <class T>
struct TBounds {
    T left;
    T right;
    T top;
    T bottom;
};

/// first + distance x part / whole, where the product may need more than 64 bits.
std::int64_t MoveAlong(std::int64_t first, std::int64_t distance, std::int64_t part, std::int64_t whole) {
    return first + static_cast<std::int64_t>(static_cast<__int128>(distance) * part / whole);
}
double MoveAlong(double first, double distance, double part, double whole) {
    return first + distance * part / whole;
}

/// Cuts a segment to the bounds by the method of Cohen and Sutherland; false when nothing of it lies inside.
template <class T>
bool ClipSegment(T& x0, T& y0, T& x1, T& y1, const TBounds<T>& bounds) {
    enum { kBelow = 1, kAbove = 2, kRight = 4, kLeft = 8 };
    const auto getCode = [&](T x, T y) {
        return (y > bounds.bottom ? kBelow : y < bounds.top ? kAbove : 0) | (x > bounds.right ? kRight : x < bounds.left ? kLeft : 0);
    };
    int code0 = getCode(x0, y0);
    int code1 = getCode(x1, y1);
    // Each end needs two moves at most; a rounding error must not make more of them.
    for (int moves = 0; (code0 | code1) != 0; ++moves) {
        if ((code0 & code1) != 0 || moves == 8)
            return false;
        const int code = code0 != 0 ? code0 : code1;
        T x, y;
        if (code & (kBelow | kAbove)) {
            y = code & kBelow ? bounds.bottom : bounds.top;
            x = MoveAlong(x0, x1 - x0, y - y0, y1 - y0);
        } else {
            x = code & kRight ? bounds.right : bounds.left;
            y = MoveAlong(y0, y1 - y0, x - x0, x1 - x0);
        }
        if (code == code0) {
            x0 = x;
            y0 = y;
            code0 = getCode(x, y);
        } else {
            x1 = x;
            y1 = y;
            code1 = getCode(x, y);
        }
    }
    return true;
}

/// Anything a caller may come up with, as a finite number.
double Limit(float coordinate) {
    constexpr float kLargest = 3.4028235e38f;
    return coordinate < kLargest ? std::max(coordinate, -kLargest) : kLargest;
}

}

/// Writes lines and points into the pixels of one format; everything else goes through the platform.
template <class CIterator>
class TDIBSurface : public CBitmapSurface {
public:
    explicit TDIBSurface(Quartz::Ref<Quartz::Context> context)
        : CBitmapSurface(std::move(context)),
          m_pixels(static_cast<std::uint8_t*>(GetBitmapContextData(GetNativeContext()))),
          m_size(GetBitmapContextSize(GetNativeContext())),
          m_bytesPerRow(GetNativeContext()->GetBytesPerRow()) {}

    void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) override {
        if (Prepare())
            DrawExactLine(from, to);
    }
    void DrawPolyline(const Core::C2DPoint* points, int count) override {
        if (Prepare())
            for (int i = 0; i + 1 < count; ++i)
                DrawExactLine(points[i], points[i + 1]);
    }
    void DrawPoint(const Core::C2DPoint& point) override { DrawPoints(&point, 1); }
    void DrawPoints(const Core::C2DPoint* points, int count) override {
        if (Prepare())
            for (int i = 0; i < count; ++i)
                DrawExactPoint(points[i]);
    }

    void DrawLine(const Core::C2DFloatPoint& from, const Core::C2DFloatPoint& to) override {
        if (Prepare())
            DrawSmoothLine(from, to);
    }
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override {
        if (Prepare())
            for (int i = 0; i + 1 < count; ++i)
                DrawSmoothLine(points[i], points[i + 1]);
    }
    void DrawPoint(const Core::C2DFloatPoint& point) override { DrawPoints(&point, 1); }
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override {
        if (Prepare())
            for (int i = 0; i < count; ++i)
                DrawSmoothPoint(points[i]);
    }

    Quartz::Ref<Quartz::Context> DetachContext() override {
        m_pixels = nullptr;
        return CBitmapSurface::DetachContext();
    }

private:
    /// Takes over origin, clip area and colour; false when there is nothing to write into.
    bool Prepare() {
        if (!m_pixels)
            return false;
        m_origin = GetTranslation();
        Core::C2DRectangle clip = GetClipRectangle();
        clip += m_origin;
        clip = clip.Intersection({{0, 0}, m_size});
        m_bounds = {clip.position.x, clip.GetRight() - 1, clip.position.y, clip.GetBottom() - 1};
        m_pen = CIterator::ToPen(GetPenColor());
        return !clip.IsEmpty();
    }

    bool IsInside(std::int64_t x, std::int64_t y) const {
        return x >= m_bounds.left && x <= m_bounds.right && y >= m_bounds.top && y <= m_bounds.bottom;
    }
    std::uint8_t* GetRow(std::int64_t y) const { return m_pixels + static_cast<std::size_t>(y) * m_bytesPerRow; }

    void DrawExactPoint(const Core::C2DPoint& point) {
        const std::int64_t x = std::int64_t{point.x} + m_origin.dx;
        const std::int64_t y = std::int64_t{point.y} + m_origin.dy;
        if (IsInside(x, y))
            CIterator::Write(GetRow(y), static_cast<int>(x), m_pen);
    }

    void DrawExactLine(const Core::C2DPoint& from, const Core::C2DPoint& to) {
        std::int64_t x0 = std::int64_t{from.x} + m_origin.dx;
        std::int64_t y0 = std::int64_t{from.y} + m_origin.dy;
        std::int64_t x1 = std::int64_t{to.x} + m_origin.dx;
        std::int64_t y1 = std::int64_t{to.y} + m_origin.dy;
        if (!ClipSegment<std::int64_t>(x0, y0, x1, y1, {m_bounds.left, m_bounds.right, m_bounds.top, m_bounds.bottom}))
            return;
        const bool steep = std::abs(y1 - y0) > std::abs(x1 - x0);
        if (steep) {
            std::swap(x0, y0);
            std::swap(x1, y1);
        }
        if (x0 > x1) {
            std::swap(x0, x1);
            std::swap(y0, y1);
        }
        const std::int64_t length = x1 - x0;
        const std::int64_t rise = std::abs(y1 - y0);
        const int step = y0 < y1 ? 1 : -1;
        std::int64_t error = length / 2;
        for (std::int64_t x = x0, y = y0; x <= x1; ++x) {
            CIterator::Write(GetRow(steep ? x : y), static_cast<int>(steep ? y : x), m_pen);
            error -= rise;
            if (error < 0) {
                y += step;
                error += length;
            }
        }
    }

    void Blend(int x, int y, int weight) {
        if (weight != 0 && IsInside(x, y))
            CIterator::Blend(GetRow(y), x, m_pen, weight);
    }

    /// By the method of Wu: every step along the longer side shares its colour between the two nearest pixels.
    void DrawSmoothLine(const Core::C2DFloatPoint& from, const Core::C2DFloatPoint& to) {
        double x0 = Limit(from.x) + m_origin.dx;
        double y0 = Limit(from.y) + m_origin.dy;
        double x1 = Limit(to.x) + m_origin.dx;
        double y1 = Limit(to.y) + m_origin.dy;
        if (!ClipSegment<double>(x0, y0, x1, y1,
                                 {static_cast<double>(m_bounds.left), static_cast<double>(m_bounds.right),
                                  static_cast<double>(m_bounds.top), static_cast<double>(m_bounds.bottom)}))
            return;
        const bool steep = std::fabs(y1 - y0) > std::fabs(x1 - x0);
        if (steep) {
            std::swap(x0, y0);
            std::swap(x1, y1);
        }
        if (x0 > x1) {
            std::swap(x0, x1);
            std::swap(y0, y1);
        }
        const auto blend = [&](int along, int across, int weight) {
            if (steep)
                Blend(across, along, weight);
            else
                Blend(along, across, weight);
        };
        const float rise = static_cast<float>(y1 - y0);
        const float gradient = x1 == x0 ? 0.0f : rise / static_cast<float>(x1 - x0);

        const auto drawEnd = [&](float along, float across, bool first) {
            const int pixel = static_cast<int>(along + 0.5f);
            const float covered = along + 0.5f - static_cast<float>(pixel);
            const float gap = first ? 1.0f - covered : covered;
            const float minor = across + gradient * (static_cast<float>(pixel) - along);
            const float row = std::floor(minor);
            const float fraction = minor - row;
            blend(pixel, static_cast<int>(row), static_cast<int>((1.0f - fraction) * gap * 255.0f));
            blend(pixel, static_cast<int>(row) + 1, static_cast<int>(fraction * gap * 255.0f));
            return std::pair(pixel, minor);
        };
        const auto [firstPixel, firstMinor] = drawEnd(static_cast<float>(x0), static_cast<float>(y0), true);
        const int lastPixel = drawEnd(static_cast<float>(x1), static_cast<float>(y1), false).first;

        constexpr float kVisible = 1.0f / 255.0f;
        if (std::fabs(rise) < kVisible && std::fabs(firstMinor - std::round(firstMinor)) < kVisible) {
            const int row = static_cast<int>(std::round(firstMinor));
            for (int i = firstPixel + 1; i < lastPixel; ++i) {
                const auto [x, y] = steep ? std::pair(row, i) : std::pair(i, row);
                if (IsInside(x, y))
                    CIterator::Write(GetRow(y), x, m_pen);
            }
            return;
        }
        const float step = std::fabs(rise) < kVisible ? 0.0f : gradient;
        float minor = firstMinor + step;
        for (int i = firstPixel + 1; i < lastPixel; ++i, minor += step) {
            const float row = std::floor(minor);
            const int weight = static_cast<int>(255.0f * (minor - row));
            blend(i, static_cast<int>(row), 255 - weight);
            blend(i, static_cast<int>(row) + 1, weight);
        }
    }

    /// The border pixels of the clip area stay as they are.
    void DrawSmoothPoint(const Core::C2DFloatPoint& point) {
        const float x = point.x + static_cast<float>(m_origin.dx);
        const float y = point.y + static_cast<float>(m_origin.dy);
        if (!(x >= static_cast<float>(m_bounds.left) && x < static_cast<float>(m_bounds.right) &&
              y >= static_cast<float>(m_bounds.top) && y < static_cast<float>(m_bounds.bottom)))
            return;
        const int left = static_cast<int>(x);
        const int top = static_cast<int>(y);
        const float dx = x - static_cast<float>(left);
        const float dy = y - static_cast<float>(top);
        const auto blend = [&](int px, int py, float share) {
            if (px > m_bounds.left && px < m_bounds.right && py > m_bounds.top && py < m_bounds.bottom)
                CIterator::Blend(GetRow(py), px, m_pen, static_cast<int>(share * 255.0f));
        };
        blend(left, top, dx * dy);
        blend(left + 1, top, (1.0f - dx) * dy);
        blend(left, top + 1, dx * (1.0f - dy));
        blend(left + 1, top + 1, (1.0f - dx) * (1.0f - dy));
    }

    std::uint8_t* m_pixels;
    Core::C2DSize m_size;
    std::size_t m_bytesPerRow;

    // Fresh for every operation.
    Core::C2DVector m_origin;
    TBounds<int> m_bounds{};
    typename CIterator::Pen m_pen{};
};

CBitmapSurface::CBitmapSurface(Quartz::Ref<Quartz::Context> context)
    : CDrawSurface(std::move(context)), m_bitmap(Quartz::Ref<Quartz::Context>(GetNativeContext())) {}

CBitmapSurface::~CBitmapSurface() {
    // The pixels were only lent to the adapter.
    m_bitmap.Detach();
}

Core::C2DVector CBitmapSurface::GetTranslation() const {
    if (!GetNativeContext())
        return {};
    const Quartz::Transform transform = GetNativeContext()->GetTransform();
    // Rounded down, so that an origin left of or above the bitmap is as exact as any other.
    return {static_cast<int>(std::floor(transform.tx + 0.5)),
            GetNativeContext()->GetHeight() - static_cast<int>(std::floor(transform.ty + 0.5))};
}

Quartz::Ref<Quartz::Context> CBitmapSurface::DetachContext() {
    m_bitmap.Detach();
    return CDrawSurface::DetachContext();
}

CBitmapSurface* CreateBitmapSurface(Quartz::Ref<Quartz::Context> context) {
    if (!AsBitmapContext(context.Get()))
        return nullptr;
    return WithIterator(
        context->GetBitsPerPixel(),
        [&](auto iterator) -> CBitmapSurface* { return new TDIBSurface<decltype(iterator)>(std::move(context)); },
        static_cast<CBitmapSurface*>(nullptr));
}

}
