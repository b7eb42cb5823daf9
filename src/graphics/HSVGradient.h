#pragma once

#include "graphics/RGBColor.h"

namespace Nexel::Graphics {

/// The colours between two colours, by way of the hues between them: from red to blue through yellow and green.
/// Black to white at first.
class CHSVGradient {
public:
    struct SUnitColor {
        double red = 0.0;
        double green = 0.0;
        double blue = 0.0;
    };

    void SetStartColor(const CRGBColor& color) { m_start = RGBToHSV(color); }
    void SetEndColor(const CRGBColor& color) { m_end = RGBToHSV(color); }

    /// `x` from 0 to 1. A position outside, whose hue may leave the colour circle, leaves the colour as it is then.
    void GetColor(double x, CRGBColor& color) const;
    /// Components from 0 to 1.
    void GetColor(double x, SUnitColor& color) const;

    struct SHSV {
        /// 0 red, 1 yellow, 2 green, 3 cyan, 4 blue, 5 magenta; below 6.
        double hue = 0.0;
        double saturation = 0.0;
        /// 0 to 255.
        double value = 0.0;
    };
    static SHSV RGBToHSV(const CRGBColor& color);
    /// Leaves the colour as it is when the hue is not one of the circle.
    static void HSVToRGB(const SHSV& hsv, CRGBColor& color);
    /// The same in the unit of the value.
    static void HSVToRGB(const SHSV& hsv, SUnitColor& color);

private:
    SHSV m_start;
    SHSV m_end{0.0, 0.0, 255.0};
};

}
