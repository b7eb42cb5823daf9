// drawimages FOLDER: draws the pictures of the factory skins.
//
// The skin engine finds a picture's states by its name: "undo.png" comes with "undo_hover.png", "undo_pushed.png" and
// "undo_disabled.png", a meter's lit face is "..._selected.png", and a frame has nine pieces, "..._top_left.png" and so on.

#include <cairo.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <numbers>
#include <stdexcept>
#include <string>

namespace {

// The texts and lines that go with these colours, and the sizes, are in Skins/include/theme.xml.

using Color = unsigned;
constexpr Color kWindow = 0x111418;
constexpr Color kWell = 0x13171c;
constexpr Color kPanel = 0x1e232a;
constexpr Color kRaised = 0x2c333d;
constexpr Color kTrack = 0x39424e;
constexpr Color kDisabled = 0x454e5a;
constexpr Color kLabel = 0x9aa6b5;
constexpr Color kBright = 0xe8edf3;
constexpr Color kAmber = 0xf2a94a;
constexpr Color kTeal = 0x4cc7b4;
constexpr Color kBlue = 0x74a9ee;
constexpr Color kRed = 0xf0695e;

constexpr int kKnobFrames = 81;
constexpr int kLargeKnob = 60;
constexpr int kSmallKnob = 42;
constexpr int kPlotSize = 253;
/// 60 of the plot's 72 dB.
constexpr int kThresholdTravel = 210;
constexpr int kMeterHeight = 200;
/// The last 6 of the gain scale's 30 dB.
constexpr int kBoostHeight = 40;

constexpr double kPi = std::numbers::pi;

std::filesystem::path g_folder;

void Write(const std::string& name, int width, int height, const std::function<void(cairo_t*)>& draw) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    cairo_t* c = cairo_create(surface);
    cairo_set_line_cap(c, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(c, CAIRO_LINE_JOIN_ROUND);
    draw(c);
    const std::string path = g_folder / (name + ".png");
    const cairo_status_t status = cairo_status(c) ? cairo_status(c) : cairo_surface_write_to_png(surface, path.c_str());
    cairo_destroy(c);
    cairo_surface_destroy(surface);
    if (status)
        throw std::runtime_error(path + ": " + cairo_status_to_string(status));
}

/// Frames from the top down, each drawn for its position from 0 to 1.
void WriteStrip(const std::string& name, int width, int height, int frames, const std::function<void(cairo_t*, double)>& draw) {
    Write(name, width, height * frames, [&](cairo_t* c) {
        for (int frame = 0; frame < frames; ++frame) {
            draw(c, double(frame) / std::max(frames - 1, 1));
            cairo_translate(c, 0, height);
        }
    });
}

Color Mix(Color from, Color to, double share) {
    Color mixed = 0;
    for (const int shift : {0, 8, 16})
        mixed |= Color((from >> shift & 255) * (1 - share) + (to >> shift & 255) * share + 0.5) << shift;
    return mixed;
}

void Use(cairo_t* c, Color color, double alpha = 1.0) {
    cairo_set_source_rgba(c, (color >> 16) / 255.0, (color >> 8 & 255) / 255.0, (color & 255) / 255.0, alpha);
}

void Fill(cairo_t* c, Color color, double alpha = 1.0) {
    Use(c, color, alpha);
    cairo_fill(c);
}

void Stroke(cairo_t* c, Color color, double width) {
    Use(c, color);
    cairo_set_line_width(c, width);
    cairo_stroke(c);
}

void Lines(cairo_t* c, std::initializer_list<std::pair<double, double>> points) {
    cairo_new_sub_path(c);
    for (const auto& [x, y] : points)
        cairo_line_to(c, x, y);
}

void Circle(cairo_t* c, double x, double y, double radius) {
    cairo_new_sub_path(c);
    cairo_arc(c, x, y, radius, 0, 2 * kPi);
}

void RoundedBox(cairo_t* c, double x, double y, double width, double height, double radius) {
    cairo_new_sub_path(c);
    cairo_arc(c, x + width - radius, y + radius, radius, -kPi / 2, 0);
    cairo_arc(c, x + width - radius, y + height - radius, radius, 0, kPi / 2);
    cairo_arc(c, x + radius, y + height - radius, radius, kPi / 2, kPi);
    cairo_arc(c, x + radius, y + radius, radius, kPi, 3 * kPi / 2);
    cairo_close_path(c);
}

/// The ring is lit from `origin`, the position at which the knob does nothing, to where it stands.
void WriteKnob(const std::string& name, int size, Color color, double origin) {
    const auto getAngle = [](double position) { return kPi * (0.75 + 1.5 * position); };
    const double ring = size / 15.0;
    const double radius = (size - ring) / 2 - 1;
    const double cap = radius - 1.6 * ring;
    WriteStrip(name, size, size, kKnobFrames, [&](cairo_t* c, double position) {
        cairo_save(c);
        cairo_translate(c, size / 2.0, size / 2.0 + 1);
        cairo_arc(c, 0, 0, radius, getAngle(0), getAngle(1));
        Stroke(c, kTrack, ring);
        cairo_arc(c, 0, 0, radius, getAngle(std::min(origin, position)), getAngle(std::max(origin, position)) + 1e-3);
        Stroke(c, color, ring);

        Circle(c, 0, 1.5, cap + 0.5);
        Fill(c, kWindow, 0.7);
        Circle(c, 0, 0, cap);
        Fill(c, Mix(kTrack, kLabel, 0.15));
        Circle(c, 0, 0.4, cap - 0.7);
        Fill(c, Mix(kRaised, kTrack, 0.4));

        cairo_rotate(c, getAngle(position));
        Lines(c, {{0.35 * cap, 0}, {cap - ring, 0}});
        Stroke(c, kBright, 0.65 * ring);
        cairo_restore(c);
    });
}

void WriteSwitch(const std::string& name, Color color) {
    for (const auto& [state, light] : {std::pair("", 0.0), std::pair("_hover", 0.12)})
        WriteStrip(name + state, 34, 20, 2, [&, light = light](cairo_t* c, double on) {
            RoundedBox(c, 1, 1, 32, 18, 9);
            Fill(c, Mix(on ? color : kTrack, kBright, light));
            Circle(c, 10 + 14 * on, 10, 6.5);
            Fill(c, on ? kPanel : kLabel);
        });
}

/// With two frames it is for a parameter that changes with every click and has no state to show.
void WriteButton(const std::string& name, int width, int height, int frames, const std::function<void(cairo_t*)>& icon) {
    const struct {
        const char* state;
        Color face;
        Color ink;
    } states[] = {{"", kRaised, Mix(kLabel, kBright, 0.5)},
                  {"_hover", kTrack, kBright},
                  {"_pushed", kWell, kBlue},
                  {"_disabled", kPanel, kDisabled}};
    for (const auto& [state, face, ink] : states)
        WriteStrip(name + state, width, height, frames, [&, face = face, ink = ink](cairo_t* c, double) {
            RoundedBox(c, 0, 0, width, height, 4);
            Fill(c, face);
            cairo_save(c);
            cairo_translate(c, width / 2.0, height / 2.0);
            icon(c);
            Stroke(c, ink, 1.6);
            cairo_restore(c);
        });
}

void WriteButtons() {
    const auto chevron = [](double direction) {
        return [=](cairo_t* c) { Lines(c, {{-2 * direction, -5}, {3 * direction, 0}, {-2 * direction, 5}}); };
    };
    const auto turn = [](double direction) {
        return [=](cairo_t* c) {
            cairo_scale(c, direction, 1);
            Lines(c, {{-3, -6}, {-6, -2.5}, {-3, 1}});
            Lines(c, {{-6, -2.5}});
            cairo_arc(c, 2, 1.5, 4, -kPi / 2, kPi / 2);
            cairo_line_to(c, -1, 5.5);
        };
    };
    const auto dropDown = [](int width) {
        return [=](cairo_t* c) { Lines(c, {{width / 2 - 15, -1.5}, {width / 2 - 11.5, 2}, {width / 2 - 8, -1.5}}); };
    };
    WriteButton("previous", 28, 26, 1, chevron(-1));
    WriteButton("next", 28, 26, 1, chevron(1));
    WriteButton("undo", 28, 26, 1, turn(1));
    WriteButton("redo", 28, 26, 1, turn(-1));
    WriteButton("menu", 28, 26, 1, [](cairo_t* c) {
        for (const double y : {-4.5, 0.5, 5.5})
            Lines(c, {{-6, y}, {6, y}});
    });
    WriteButton("presets", 256, 26, 1, dropDown(256));
    WriteButton("choice", 92, 20, 1, dropDown(92));
    WriteButton("clear", 24, 20, 2, [](cairo_t* c) {
        Lines(c, {{-3.5, -3.5}, {3.5, 3.5}});
        Lines(c, {{-3.5, 3.5}, {3.5, -3.5}});
    });
    WriteButton("button", 84, 26, 1, [](cairo_t*) {});
}

void WritePanel() {
    constexpr int kCorner = 6;
    constexpr int kMiddle = 64;
    const struct {
        const char* name;
        int begin;
        int size;
    } rows[] = {{"_top", 0, kCorner}, {"", kCorner, kMiddle}, {"_bottom", kCorner + kMiddle, kCorner}},
      columns[] = {{"_left", 0, kCorner}, {"", kCorner, kMiddle}, {"_right", kCorner + kMiddle, kCorner}};
    for (const auto& row : rows)
        for (const auto& column : columns) {
            const std::string piece = std::string(row.name) + column.name;
            Write("panel" + (piece.empty() ? "_center" : piece), column.size, row.size, [&](cairo_t* c) {
                RoundedBox(c, -column.begin, -row.begin, 2 * kCorner + kMiddle, 2 * kCorner + kMiddle, kCorner);
                Fill(c, kPanel);
            });
        }
}

void WritePlain(const std::string& name, int width, int height, Color color, double alpha = 1.0) {
    Write(name, width, height, [&](cairo_t* c) {
        Use(c, color, alpha);
        cairo_paint(c);
    });
}

/// A meter fills from the bottom. One that hangs from the top is lit where it is not filled.
void WriteMeters(const std::string& suffix, int width) {
    WritePlain("level" + suffix, width, kMeterHeight, kWell);
    Write("level" + suffix + "_selected", width, kMeterHeight, [&](cairo_t* c) {
        for (int y = 0; y < kMeterHeight; ++y) {
            const double decibels = -60.0 * y / kMeterHeight;
            cairo_rectangle(c, 0, y, width, 1);
            Fill(c, decibels > -6 ? Mix(kBright, kBlue, -decibels / 6) : Mix(kBlue, kWell, (-6 - decibels) / 120));
        }
    });
    WritePlain("peak" + suffix, width, 2, kBright);
    WritePlain("over" + suffix, width, 6, kRed);
    WritePlain("boost" + suffix, width, kBoostHeight, kWell);
    WritePlain("boost" + suffix + "_selected", width, kBoostHeight, kTeal);
    for (const auto& [name, color] : {std::pair("cut", kAmber), std::pair("limit", kRed)}) {
        WritePlain(name + suffix, width, kMeterHeight - kBoostHeight, color);
        WritePlain(name + suffix + "_selected", width, kMeterHeight - kBoostHeight, kWell);
    }
}

/// A dotted line across the plot, with a handle at its foot. The mouse finds only what is not wholly clear.
void WriteThreshold(const std::string& name, Color color) {
    for (const auto& [state, light] : {std::pair("", 0.0), std::pair("_hover", 0.5)})
        Write(name + state, 13, kPlotSize, [&, light = light](cairo_t* c) {
            for (int y = 0; y < kPlotSize; y += 4)
                cairo_rectangle(c, 6, y, 1, 2);
            Fill(c, color, 0.5 + light);
            Lines(c, {{6.5, kPlotSize - 15}, {13, kPlotSize - 8}, {13, kPlotSize}, {0, kPlotSize}, {0, kPlotSize - 8}});
            Fill(c, Mix(color, kBright, light));
        });
}

/// A transfer curve with its two bends.
void WriteLogo(const std::string& name, int size) {
    Write(name, size, size, [&](cairo_t* c) {
        cairo_scale(c, size / 26.0, size / 26.0);
        RoundedBox(c, 0, 0, 26, 26, 6);
        Fill(c, kRaised);
        cairo_move_to(c, 6, 21);
        cairo_curve_to(c, 7, 16, 8, 14.5, 10.5, 12);
        Stroke(c, kTeal, 2.2);
        cairo_move_to(c, 10.5, 12);
        cairo_curve_to(c, 13.5, 9, 15, 8, 21, 7);
        Stroke(c, kAmber, 2.2);
    });
}

void WriteAll() {
    for (const auto& [side, origin] : {std::pair<std::string, double>("left", 0.0), {"center", 0.5}, {"right", 1.0}}) {
        WriteKnob("knob_compressor_" + side, kLargeKnob, kAmber, origin);
        WriteKnob("knob_expander_" + side, kLargeKnob, kTeal, origin);
        WriteKnob("knob_plain_" + side, kSmallKnob, kBlue, origin);
    }
    WriteKnob("knob_limiter_left", kSmallKnob, kRed, 0.0);
    WriteSwitch("switch_plain", kBlue);
    WriteSwitch("switch_warning", kAmber);
    WriteSwitch("switch_limiter", kRed);
    WriteButtons();
    WritePanel();
    WritePlain("well", 64, 64, kWell);
    WriteMeters("_1", 22);
    WriteMeters("_2", 10);
    WritePlain("peak_track", 1, kMeterHeight, 0, 0.0);
    WriteThreshold("threshold_compressor", kAmber);
    WriteThreshold("threshold_expander", kTeal);
    WritePlain("threshold_track", kThresholdTravel, 1, 0, 0.0);
    WriteLogo("logo", 26);
    WriteLogo("logo_large", 72);
}

}

int main(int argc, char** argv) try {
    if (argc != 2)
        throw std::runtime_error("usage: drawimages FOLDER");
    g_folder = argv[1];
    std::filesystem::create_directories(g_folder);
    WriteAll();
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
