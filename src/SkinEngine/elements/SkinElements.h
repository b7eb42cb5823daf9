#pragma once

#include <algorithm>
#include <limits>
#include <memory>
#include <span>
#include <utility>

#include "core/NamedAttributes.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/IAction.h"
#include "graphics/IImage.h"
#include "graphics/PushableWidgetState.h"
#include "math/ValueType.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/elements/SkinUIElementsHandler.h"
#include "SkinEngine/model/Join.h"

namespace Nexel::DataModel::Controls {
class CCurveViewer;
class CParamControl;
class CParamViewerConfig;
class CSurfaceViewer;
}

namespace Nexel::Graphics {
class CTextDrawer;
class IFont;
enum class EDrawMode;
}

namespace Nexel::GUI::Widgets {
class CTextEditBoxBase;
}

namespace Nexel::AppEngine {

using CAttributes = Containers::IConstNamedAttributes;

/// What an element of the SKIN section does.
struct SSkinElement {
    const char* name;
    /// The attributes, with ";" between them, whose values are names of model objects.
    const char* nameAttributes;
    bool (*begin)(CSkinUIElementsHandler& handler, const CAttributes& attributes);
    /// Null for an element that takes nothing back at its end.
    void (*end)(CSkinUIElementsHandler& handler);
    /// Makes further names used in the first pass.
    void (*require)(CSkinUIElementsHandler& handler, const CAttributes& attributes) = nullptr;
};

extern const std::span<const SSkinElement> kLayoutElements;
extern const std::span<const SSkinElement> kTextElements;
extern const std::span<const SSkinElement> kParamElements;
extern const std::span<const SSkinElement> kPadElements;
extern const std::span<const SSkinElement> kGraphElements;
extern const std::span<const SSkinElement> kMenuElements;
extern const std::span<const SSkinElement> kView3DElements;
extern const std::span<const SSkinElement> kCollectionElements;

/// The end of every element that has attached a widget.
void EndWidgetElement(CSkinUIElementsHandler& handler);

// Numbers. Whatever a skin says, they stay within what can be drawn and added up; `CheckLimits` tells when it has said more.

/// Of a side of a picture.
constexpr int kMaxPixels = 32767;
/// Of distances that don't add up, such as how far a long list is scrolled, and of real numbers.
constexpr int kMaxDistance = 1 << 20;
constexpr int kMaxFontSize = 4096;

/// Reports the sizes, distances and fonts of the element that has just begun which are beyond their limits.
bool CheckLimits(CSkinUIElementsHandler& handler, const CAttributes& attributes);

/// Sizes, margins and spacings, up to `kMaxPixels` in both directions.
int GetPixelsAttribute(const CAttributes& attributes, const char* name, int usual);
/// Positions, offsets and ranges, up to `kMaxDistance`.
int GetDistanceAttribute(const CAttributes& attributes, const char* name, int usual);
/// Whether it is given in per cent of the cell around the element.
bool IsShare(const CAttributes& attributes, const char* name);
/// 0.5 for "50%"; -1 for what is no share.
float GetShareAttribute(const CAttributes& attributes, const char* name);
/// Width and height in pixels: `usual` for each that is missing or a share.
Core::C2DSize GetSizeAttributes(const CAttributes& attributes, int usual = -1);
/// From `min` to `kMaxDistance`. What is no number, infinity and the like count as missing.
double GetRealAttribute(const CAttributes& attributes, const char* name, double usual, double min = -kMaxDistance);

/// The place of the value among the words, which have ";" between them; `usual` when it isn't there.
int GetKeywordAttribute(const CAttributes& attributes, const char* name, const char* words, int usual);
/// See EResetModifierKey.
int GetResetModifierAttribute(const CAttributes& attributes);
/// See IDrawSurface::SetPenStyle.
int GetPenStyleAttribute(const CAttributes& attributes, const char* name);

inline bool IsOn(const CAttributes& attributes, const char* name) {
    return Containers::AttributeEquals(attributes, name, "true");
}
inline bool IsOff(const CAttributes& attributes, const char* name) {
    return Containers::AttributeEquals(attributes, name, "false");
}

// Groups of attributes that many elements have.

void ApplyFontAttributes(Graphics::IFont& font, const CAttributes& attributes);
/// How a text lies in its area, in the current font and colour.
void ReadTextFormat(CSkinUIElementsHandler& handler, Graphics::CTextDrawer& drawer, const CAttributes& attributes);
/// The same, with the width and height of the text itself where the attributes give none. For the end, when the text is known.
CSkinUIElementsHandler::SWidgetSize ReadTextSize(Graphics::CTextDrawer& drawer, const CAttributes& attributes);

/// Colours, font and place of a box to type in.
bool AttachTextEditBox(CSkinUIElementsHandler& handler, std::unique_ptr<GUI::Widgets::CTextEditBoxBase> box,
                       const CAttributes& attributes);

/// What a widget of the given size needs; for a missing one, the cell is as large as what lies in it.
CSkinUIElementsHandler::SWidgetSize FollowContent(const Core::C2DSize& size);

/// An image of the skin, with the mask that tells where it can be hit, if any.
struct SSkinImage {
    std::unique_ptr<Graphics::ISharedImage> image;
    std::unique_ptr<Graphics::ISharedBitmap> mask;
    bool hasAlpha = false;

    /// Hands it to `set(image, mask)` or `setAlpha(image, mask, alpha)`. Does nothing when there is no image.
    template <class Set, class SetAlpha>
    void Use(Set set, SetAlpha setAlpha) const {
        if (!image)
            return;
        if (hasAlpha)
            setAlpha(*image, mask.get(), 255);
        else
            set(*image, mask.get());
    }
};

/// The file is found by the parts of the attribute's name, as CSkinParser says.
SSkinImage ReadImageAttribute(CSkinUIElementsHandler& handler, const CAttributes& attributes,
                              const std::vector<const char*>& nameParts);

/// By "stretch" and "repeat"; stretching wins.
Graphics::EDrawMode GetDrawModeAttribute(const CAttributes& attributes);

/// The images of one widget's states: {"image"} with "_hover" and so on. Calls `use(state, image)` for each.
template <class Use>
void ReadStateImages(CSkinUIElementsHandler& handler, const CAttributes& attributes, const std::vector<const char*>& nameParts,
                     std::initializer_list<DataModel::GUIWidgets::PushableWidget::EStateValue> states, Use use) {
    static constexpr const char* kSuffixes[] = {"_disabled", "", "_focus", "_hover", "_pushed"};
    std::vector<const char*> parts(nameParts.size() + 1);
    std::copy(nameParts.begin(), nameParts.end(), parts.begin());
    for (const auto state : states) {
        parts.back() = kSuffixes[state];
        use(state, ReadImageAttribute(handler, attributes, parts));
    }
}

/// Into a drawing with `SetImage(state, ...)` and `SetAlphaImage(state, ...)`, such as a button or a catalog.
template <class Target>
void ReadStateImagesInto(CSkinUIElementsHandler& handler, const CAttributes& attributes, const std::vector<const char*>& nameParts,
                         std::initializer_list<DataModel::GUIWidgets::PushableWidget::EStateValue> states, Target& target) {
    ReadStateImages(handler, attributes, nameParts, states, [&target](auto state, const SSkinImage& image) {
        image.Use([&](auto&&... arguments) { target.SetImage(state, arguments...); },
                  [&](auto&&... arguments) { target.SetAlphaImage(state, arguments...); });
    });
}

/// All five images of a button.
template <class TGraphics>
void ReadPushableImages(CSkinUIElementsHandler& handler, TGraphics& graphics, const CAttributes& attributes) {
    using namespace DataModel::GUIWidgets::PushableWidget;
    ReadStateImagesInto(handler, attributes, {"image"}, {Normal, Disabled, Hover, Focus, Pushed}, graphics);
    graphics.FitSizeToImages();
}

// How a parameter is laid out along an axis. `prefix` stands before the name of each attribute and of what is exposed.

bool ReadParamViewerAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewerConfig& config,
                               const CAttributes& attributes, const char* prefix = "");
/// The same for one that the user changes, which also counts as a gesture of the skin then.
bool ReadParamControlAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamControl& control,
                                const CAttributes& attributes, const char* prefix = "");
bool ReadPadAxesAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CCurveViewer& viewer, const CAttributes& attributes,
                           const char* prefix = "");
bool ReadXYZAxesAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CSurfaceViewer& viewer,
                           const CAttributes& attributes);

// Cells and their place in the one around them.

bool ApplyGroupCellAttributes(CSkinUIElementsHandler& handler, Layout::CGroupLayoutCell& cell, const CAttributes& attributes);
bool ApplyLayoutCellAttributes(CSkinUIElementsHandler& handler, Layout::IGroupLayoutCell& cell, const CAttributes& attributes);
/// The size of a cell that is as large as its content where the attributes say nothing.
void ApplyCellSize(Layout::IGroupLayoutCell& cell, const CAttributes& attributes);
/// `options`: those that the cell has been given by its parent; may be none.
bool ApplyLayoutOptions(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell, Layout::ILayoutOptions* options,
                        const CAttributes& attributes);
struct SMargins {
    int h, v;
};
SMargins GetMarginAttributes(const CAttributes& attributes);

// What an element shows of itself to the model: settings become parameters named "id.setting", as far as something uses that name.

struct SSetting {
    const char* name;
    /// None: the whole name.
    const char* label;
    int valueType = DataModel::Objects::kInteger;
    double min = 0.0;
    double max = std::numeric_limits<int>::max();
    /// The words for the values from 0 on, with ";" between them; or a number format.
    const char* texts = nullptr;
};

/// The parameter's full name; empty when it need not exist.
Core::CCharString GetUsedSettingName(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name);
void DescribeSetting(DataModel::Objects::CParamInfo& info, const SSetting& setting, const char* fullName, double usual);

/// The change event for a setting that changes in the middle of a layout, when no item of a collection may come or go. None when the
/// setting isn't used.
Core::IEventProvider* GetLayoutEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name,
                                     Core::IEventProvider& source);

/// False only when the name is taken. `changeEvent`: when the source tells of changes.
template <class Source, class Getter, class Setter>
bool ExposeSetting(CSkinUIElementsHandler& handler, const CAttributes& attributes, const SSetting& setting, Source& source, Getter get,
                   Setter set, Core::IEventProvider* changeEvent = nullptr) {
    const Core::CCharString name = GetUsedSettingName(handler, attributes, setting.name);
    if (name.IsEmpty())
        return true;
    auto* param = new DataModel::TCaptureValueWrapper<double>(&source, get, set, changeEvent);
    DescribeSetting(param->GetWritableInfo(), setting, name.GetString(), param->GetValue());
    return handler.GetModel().AddParam(name.GetString(), param, &handler.GetModelFactory().GetUsedNames(), true);
}

template <class Source, class Getter>
bool ExposeConstSetting(CSkinUIElementsHandler& handler, const CAttributes& attributes, const SSetting& setting, Source& source,
                        Getter get, Core::IEventProvider* changeEvent = nullptr) {
    const Core::CCharString name = GetUsedSettingName(handler, attributes, setting.name);
    if (name.IsEmpty())
        return true;
    auto* param = new DataModel::TConstCaptureValueWrapper<double>(&source, get, changeEvent);
    DescribeSetting(param->GetWritableInfo(), setting, name.GetString(), param->GetValue());
    return handler.GetModel().AddConstParamLink(name.GetString(), param, &handler.GetModelFactory().GetUsedNames(), true);
}

/// A setter from a function of the source and a `T`.
template <class T, class Function>
struct TSetterFunction {
    using Argument = T;

    template <class Source>
    void operator()(Source* source, T value) const {
        function(*source, value);
    }

    Function function;
};

template <class T, class Function>
TSetterFunction<T, Function> MakeSetter(Function function) {
    return {function};
}

bool ExposePushedState(CSkinUIElementsHandler& handler, DataModel::GUIWidgets::CPushableWidgetState& state,
                       const CAttributes& attributes);

/// The action "id.suffix" of the element. Takes the command over, whose target must live as long as the model.
bool ExposeAction(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, const char* name,
                  Core::ICommand* command);
bool ExposeEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, Core::IEventProvider& event);

// Binds widgets to the model objects that attributes name. Targets must be kept by the skin's UI.

/// False when the attribute is missing: reported, and the skin counts as faulty.
bool HasObjectName(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* attributeName);

template <class I, class Target>
void ConnectAttribute(CSkinUIElementsHandler& handler, Target& target, const CAttributes& attributes, const char* attributeName,
                      I& placeholder) {
    if (HasObjectName(handler, attributes, attributeName))
        handler.ConnectLater<I>(attributes.GetAttribute(attributeName), placeholder,
                                [&target](I& object) { target.Connect(&object); });
}

void ConnectString(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::IConstCaptureString>& viewer,
                   const CAttributes& attributes);
void ConnectWritableString(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::ICaptureString>& control,
                           const CAttributes& attributes);
void ConnectConstParam(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::IConstCaptureParam>& viewer,
                       const CAttributes& attributes);
void ConnectParam(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::ICaptureParam>& control, const CAttributes& attributes,
                  const char* prefix = "");
void ConnectParamInfo(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewerConfig& config, const CAttributes& attributes,
                      const char* prefix = "");
void ConnectCurve(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::IConstCaptureCurve>& viewer,
                  const CAttributes& attributes, const char* prefix = "");
void ConnectSurface(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::IConstCaptureSurface>& viewer,
                    const CAttributes& attributes);
void ConnectAction(CSkinUIElementsHandler& handler, Core::TIConnect<DataModel::Objects::IConstAction>& control,
                   const CAttributes& attributes);

}
