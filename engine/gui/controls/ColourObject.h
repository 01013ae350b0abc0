#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <optional>

namespace ambrel {

/// The colour picker: a slice of all colours, a slider for each channel and for the brightness, fixed
/// colours, the user's own, and any pixel of the screen.
///
/// The target hears MSG_COLOURCHANGING with every colour that the user tries, and MSG_COLOURCHANGED when he
/// has decided; the picker then holds his choice. p1 tells that he has taken it back, and wants nothing
/// changed.
class ColourObject : public WindowObject {
public:
    static constexpr int Width = 284, Height = 336;

    ColourObject();
    ~ColourObject() override;
    /// Makes the window, hidden; it has its own size.
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress SecondPress() override;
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

    void MakeColumn(int channel);
    void MakeModeButton(int channel);
    void MakeTexts();

    int Level(int channel) const;
    /// The present colour with another level in one channel.
    Colour WithLevel(int channel, int level) const;
    void UpdateColourControls();
    void DrawTrack(int channel);
    void DrawField(Bitmap& bitmap) const;
    void DrawCells(Bitmap& bitmap) const;
    /// The number of the cell under the mouse: the fixed colours, then the user's own.
    std::optional<int> CellAtMouse() const;
    bool IsOnField() const;

    void Press();
    void Move();
    void PickFromField();
    void PickFromScreen();
    void SliderMoved(int channel);
    void ValueTyped(int channel);
    void Key(int message, int key);
    void SetAdding(bool adding);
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
    Colour saved_;          ///< when the window was shown
    Colour brightnessBase_; ///< when its slider was taken
    Colour beforePicking_;  ///< when the mouse left the window
    /// The screen at that moment: what the tried colour changes there must not change the choice.
    std::unique_ptr<Bitmap> pickedScreen_;
    int fixedChannel_ = Red; ///< all colours of the field have it in common
    bool shown_ = false;
    bool pressed_ = false; ///< since it was shown
    PressCapture fieldPress_;
    bool picking_ = false; ///< the colour follows the pixel under the mouse
    bool adding_ = false;  ///< the next of the user's own cells that he clicks takes the colour
};

} // namespace ambrel
