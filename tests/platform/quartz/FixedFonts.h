#pragma once

#include <string>
#include <vector>

#include "platform/quartz/Font.h"

/// Include this in any source of a test program that draws or measures text: its pictures are then the same on every machine.
inline const bool kFixedFonts = [] {
    std::vector<std::string> files;
    for (const char* name :
         {"DejaVuSans", "DejaVuSans-Bold", "DejaVuSansMono", "DejaVuSansMono-Bold", "DejaVuSerif", "DejaVuSerif-Bold"})
        files.push_back(std::string("/usr/share/fonts/truetype/dejavu/") + name + ".ttf");
    Quartz::SetFontFiles(files);
    return true;
}();
