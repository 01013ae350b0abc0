#pragma once

#include "engine/display/ScaledPicture.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleImages.h"

#include <array>
#include <memory>
#include <optional>

namespace ambrel {

/// Options for the colours, font and pictures of a control in one state, e.g. while it is pressed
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

/// Sets the font for all states of the control.
inline constexpr TagKey<TagFont> Font{46};
inline constexpr TagKey<int> TextPlacement{154};
/// Sets the background picture for all states of the control.
inline constexpr TagKey<TagAlphaMap> AlphaMap{194};

inline constexpr StateTags OfNormal{{67}, {69},  {71},  {72},  {73},  {74}, {75},
                                    {78}, {123}, {144}, {150}, {168}, {195}};
inline constexpr StateTags OfHighlighted{{91}, {92},  {93},  {94},  {95},  {96}, {97},
                                         {99}, {124}, {145}, {151}, {169}, {196}};
inline constexpr StateTags OfSelected{{101}, {102}, {103}, {104}, {105}, {106}, {107},
                                      {109}, {125}, {146}, {152}, {170}, {197}};
inline constexpr StateTags OfDisabled{{111}, {112}, {113}, {114}, {115}, {116}, {117},
                                      {119}, {126}, {147}, {153}, {171}, {198}};

/// Returns options that give a control a different picture in each state. The three pictures are in the same
/// picture bank.
TagList PictureOptionsForStates(Bank* bank, const PictureCell& picture);

} // namespace tag

/// Position of a control's text. With TEXT_OUTSIDE, the text is next to the control instead of on it.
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

/// Base class of all controls. A control has colours and pictures for each state, a text, a tool tip and a
/// resize handle.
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
    /// Shows an item of a picture bank when the control is in this state. If the state has no pictures of its
    /// own, changes those of the state that is shown instead. Returns false if there are none.
    bool AddStateImage(int state, Bank* bank, int row, int column);
    /// Sets the colours of the control for all states. They are calculated from one colour.
    void SetColourScheme(const Colour& base);

    bool IsMouseOver() const;
    /// True while a mouse button is held down that was pressed over this control, even if the mouse has left
    /// the control.
    bool IsAnyButtonDown() const { return PressCapture::IsPressed(*this); }
    GObject* GetResizeObject() const { return resizeHandle_.get(); }

    /// Function that creates the resize handle of an object. It is registered at program start.
    using ResizeHandleMaker = GuiPtr<> (*)(WindowBaseObject& object, const TagList& tags);
    static void SetResizeHandleMaker(ResizeHandleMaker maker);

protected:
    /// Must be called at the beginning of Create(), instead of Prepare(), if the control can be pressed. The
    /// control gets different colours when the mouse is over it and when it is pressed. At its end, Create()
    /// must call FinishCreation().
    void PreparePressableControl(GObject* parent, const TagList& tags, int styleNumber, ObjectType type);
    /// Applies options that are common to all controls. Each ParseTag() must call it first.
    void ParseWindowBaseTag(const TagItem& item);
    bool FinishCreation() override;
    /// Called after the control was added to the tree of objects.
    virtual void PostCreate();
    void UpdateLook() override;
    void DrawLook() override;
    /// Returns the smaller objects of which the control consists, e.g. the arrows of a number field. They are
    /// enabled and disabled together with the control. Parts that do not exist are null.
    virtual std::vector<GObject*> GetControlParts() const { return {}; }

    /// Changes the control's state to `over` when the mouse enters the control, and to `away` when the mouse
    /// leaves. Returns false if `message` reports something else.
    bool UpdateHoverState(int message, int over, int away = STATE_NORMAL);
    void SetTextPlacement(int placement) { textPlacement_ = static_cast<uint16_t>(placement); }
    /// Enlarges the area in which IsMouseOver() returns true.
    void SetHoverMargin(int x, int y) {
        hoverMarginX_ = x;
        hoverMarginY_ = y;
    }

private:
    bool ParseStateTag(const TagItem& item, int state);
    bool ParseColourTag(const TagItem& item, int state);
    void SetAlphaMap(int state, const TagAlphaMap& map);
    /// Returns the background picture of the control in its current state. The picture is cached until its
    /// name changes.
    const Bitmap* Background();
    StyleImageList& GetOrCreateStateImages(int state);
    /// Returns the pictures with which a control in this state is drawn. If there are none for this state,
    /// returns the best substitute.
    StyleImageList* GetImagesForState(int state);
    /// Returns an element that fills the whole control with a picture.
    StyleImage ImageFillingControl(const ImageSource& source, int state) const;

    int hoverMarginX_ = 0;
    int hoverMarginY_ = 0;
    uint16_t textPlacement_ = TEXT_NONE;
    WString toolTip_;
    WString backgroundName_;
    std::shared_ptr<Bitmap> background_;
    ScaledPicture scaledBackground_;
    GuiPtr<> resizeHandle_;
    std::array<std::optional<StyleImageList>, 4> stateImages_;
};

} // namespace ambrel
