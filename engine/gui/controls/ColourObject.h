#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <optional>

namespace ambrel {

/// The colour picker. The user can choose a colour with sliders, in a colour field, from lists of fixed and
/// own colours, or by clicking anywhere on the screen.
///
/// The target receives MSG_COLOURCHANGING for each colour that the user tries, and MSG_COLOURCHANGED when the
/// colour picker closes. GetColour() then returns the chosen colour. p1 is true if the user has cancelled.
class ColourObject : public WindowObject {
public:
    static constexpr int Width = 284, Height = 336;

    ColourObject();
    ~ColourObject() override;
    /// Creates the window of the colour picker, but does not show it. Its size is fixed.
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress MessagesOnDoubleClick() override;
    void Hide() override;

    void ShowColourControl(double x, double y);
    void HideColourControl();
    bool IsShown() const { return shown_; }
    void SetTarget(GObject* target) { target_ = target; }
    void SetCol(const Colour& colour);
    const Colour& GetColour() const { return colour_; }

protected:
    void UpdateLook() override;

private:
    enum Channel { Red, Green, Blue, Brightness, ChannelCount };
    static constexpr int CustomCount = 14;
    struct Column {
        GuiPtr<SliderObject> slider;
        GuiPtr<TextObject> label;
        GuiPtr<TextObject> value;
        std::shared_ptr<Bitmap> track;
    };

    void CreateChannelSlider(int channel);
    void CreateChannelModeButton(int channel);
    void CreateLabelsAndButtons();

    int ChannelValue(int channel) const;
    /// Returns the current colour with another value for red, green, blue or brightness.
    Colour WithChannelValue(int channel, int level) const;
    void UpdateColourControls();
    void DrawChannelTrack(int channel);
    void DrawColourField(Bitmap& bitmap) const;
    void DrawColourCells(Bitmap& bitmap) const;
    /// Returns the index of the colour cell under the mouse, or nothing if there is none. Fixed colours come
    /// before the user's own colours.
    std::optional<int> ColourCellAtMouse() const;
    bool IsMouseOnColourField() const;

    void Press();
    void Move();
    void PickColourFromField();
    void PickColourFromScreen();
    void SliderMoved(int channel);
    void ApplyTypedChannelValue(int channel);
    void Key(int message, int key);
    void SetAddingCustomColour(bool adding);
    void Close(bool cancelled);
    void Cancel();
    void Tell(int message, bool cancelled = false);

    Column columns_[ChannelCount];
    GuiPtr<RadioObject> modeButtons_[3];
    GuiPtr<ButtonObject> accept_;
    GuiPtr<ButtonObject> cancel_;
    GuiPtr<ButtonObject> add_;
    GuiPtr<TextObject> headings_[2];
    Controls controls_{*this};
    GuiRef<> target_;

    Colour colour_{255, 255, 255};
    /// Colour when the window was opened.
    Colour saved_;
    /// Colour when the user began to drag the brightness slider.
    Colour brightnessBase_;
    /// Colour that returns when the mouse moves back into the window: the previous one, or the last one that
    /// the user has clicked on the screen.
    Colour beforePicking_;
    /// Copy of the screen, made when the mouse left the window. Colours are read from this copy, because the
    /// screen may change while the user tries colours.
    std::unique_ptr<Bitmap> pickedScreen_;
    /// Red, green or blue: the colour field shows all colours with the current value of this channel.
    int fixedChannel_ = Red;
    bool shown_ = false;
    /// True if the user has clicked since the window was opened.
    bool pressed_ = false;
    PressCapture fieldPress_;
    /// True while the colour follows the pixel under the mouse, outside of the window.
    bool picking_ = false;
    /// True if the next click on one of the user's own colours replaces it with the current colour.
    bool adding_ = false;
};

} // namespace ambrel
