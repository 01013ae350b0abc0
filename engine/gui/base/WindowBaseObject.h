#pragma once

#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/gui/base/StyleImages.h"

#include <array>
#include <memory>
#include <optional>

namespace ambrel {

/// The creation options of one state's look.
struct StateTags {
    TagKey<Colour> ForeColour, BackColour, FrameColour1, FrameColour2, FrameColour3, FrameColour4, SourceKey;
    TagKey<int> Alpha;
    TagKey<ImageSource> Image;
    TagKey<TagFont> Font;
    TagKey<WString> Text;
    TagKey<const FX*> Look;
    TagKey<TagAlphaMap> AlphaMap;
};

namespace tag {

/// Sets the font in the looks of all states.
inline constexpr TagKey<TagFont> Font{46};
inline constexpr TagKey<int> TextPlacement{154};
/// Sets the background picture in the looks of all states.
inline constexpr TagKey<TagAlphaMap> AlphaMap{194};

inline constexpr StateTags OfNormal{{67}, {69},  {71},  {72},  {73},  {74}, {75},
                                    {78}, {123}, {144}, {150}, {168}, {195}};
inline constexpr StateTags OfHighlighted{{91}, {92},  {93},  {94},  {95},  {96}, {97},
                                         {99}, {124}, {145}, {151}, {169}, {196}};
inline constexpr StateTags OfSelected{{101}, {102}, {103}, {104}, {105}, {106}, {107},
                                      {109}, {125}, {146}, {152}, {170}, {197}};
inline constexpr StateTags OfDisabled{{111}, {112}, {113}, {114}, {115}, {116}, {117},
                                      {119}, {126}, {147}, {153}, {171}, {198}};

/// Gives a control the three states of a picture.
TagList Faces(Bank* bank, const PictureCell& picture);

} // namespace tag

/// Where a control's text stands. With TEXT_OUTSIDE it stands beside the control instead of on it.
enum TextPlacement : uint16_t {
    TEXT_NONE = 0,
    TEXT_LEFT = 1,
    TEXT_RIGHT = 2,
    TEXT_TOP = 4,
    TEXT_TOPLEFT = 5,
    TEXT_BOTTOM = 8,
    TEXT_CENTRE = 16,
    TEXT_OUTSIDE = 0x1000,
};

/// The base of every window-like control: a face and a look for each state, a text placed on it, a tool tip,
/// and a resize handle.
class WindowBaseObject : public GObject {
public:
    ~WindowBaseObject() override;

    void ParseTag(const TagItem& item) override = 0;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override = 0;

    void Draw() override;
    void Enable() override;
    void Disable() override;
    void ImagesReloaded() override;
    bool SetToolTip(const WString& text) override;
    const WString* GetToolTip() const override { return &toolTip_; }

    void SetStateImages(int state, const std::vector<StyleImage>* typeImages);
    StyleImageList* FindStateImages(int state);
    /// Makes a bank cell the face of the state; false where the state has no face.
    bool AddStateImage(int state, Bank* bank, int row, int column);
    /// Derives the colours of all looks from one.
    void SetColourScheme(const Colour& base);

    bool IsMouseOver() const;
    /// Whether it is pressed, wherever the mouse is.
    bool IsAnyButtonDown() const { return PressCapture::IsPressed(*this); }
    GObject* GetResizeObject() const { return resizeHandle_.get(); }

    /// Makes the handle of a resizable object. The controls register theirs at start-up.
    using ResizeHandleMaker = GuiPtr<> (*)(WindowBaseObject& object, const TagList& tags);
    static void SetResizeHandleMaker(ResizeHandleMaker maker);

protected:
    /// Prepare for what the user presses: it has looks of its own under the mouse and while it is pressed.
    void PreparePressable(GObject* parent, const TagList& tags, int styleNumber, ObjectType type);
    /// Every class's ParseTag calls this first.
    void ParseWindowBaseTag(const TagItem& item);
    bool Complete() override;
    /// Runs when the object has entered the tree.
    virtual void PostCreate();
    void UpdateLook() override;
    void DrawLook() override;
    /// What the object consists of; enabled and disabled with it. Parts that are not there may be null.
    virtual std::vector<GObject*> OwnParts() const { return {}; }

    /// Shows that the mouse comes or leaves; false for all other messages. Where a window of the desktop
    /// comes in between, the object hears of the leaving only as a listener.
    bool ShowHover(int message, int over, int away = STATE_NORMAL);
    void SetTextPlacement(int placement) { textPlacement_ = static_cast<uint16_t>(placement); }
    /// Widens the object for IsMouseOver.
    void SetHoverMargin(int x, int y) {
        hoverMarginX_ = x;
        hoverMarginY_ = y;
    }

private:
    bool ParseStateTag(const TagItem& item, int state);
    bool ParseColourTag(const TagItem& item, int state);
    void SetAlphaMap(int state, const TagAlphaMap& map);
    /// The picture that the present look names for the background. It stays at hand as long as the name does.
    const Bitmap* Background();
    StyleImageList& NeedStateImages(int state);
    /// The face for a state, or the next best.
    StyleImageList* ImagesToDraw(int state);
    /// A picture as large as the object.
    StyleImage FillingPicture(const ImageSource& source, int state) const;

    int hoverMarginX_ = 0;
    int hoverMarginY_ = 0;
    uint16_t textPlacement_ = TEXT_NONE;
    WString toolTip_;
    WString backgroundName_;
    std::shared_ptr<Bitmap> background_;
    GuiPtr<> resizeHandle_;
    std::array<std::optional<StyleImageList>, 4> stateImages_;
};

} // namespace ambrel
