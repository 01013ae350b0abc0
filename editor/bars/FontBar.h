#pragma once

#include "editor/bars/PropertyBar.h"
#include "editor/bars/font/EditedLetters.h"
#include "editor/bars/font/PictureChoice.h"
#include "editor/bars/font/TextureWindow.h"

#include <array>
#include <functional>

namespace ambrel {

/// Controls for the font and style of texts and button captions. They show the style at the text cursor.
class FontBar : public PropertyBar {
public:
    explicit FontBar(Editor& editor) : PropertyBar(editor), letters_(editor) {}
    ~FontBar() override;
    bool Init() override;
    void ShowValues() override;
    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void ClearTextureFilename();
    /// Hides the style windows until the bar is shown or updated again.
    void HideWindows();

private:
    using Pace = EditedLetters::Pace;

    bool CanEditValues() const override { return IsVisible() && letters_.HasTextOrButton(); }

    bool MakeStyleButtons();
    bool MakeFontLists();
    void ShowFontName(const WString& name);
    /// Shows or hides the options for lines, background and textures. They only apply to texts, so they are
    /// hidden while the author edits the caption of a button.
    void ShowTextOnlyOptions(bool isText);
    /// Shows the style windows that the author has opened. Windows with styles that the edited text cannot
    /// have stay hidden.
    void ShowStyleWindows();

    void ToggleLetterStyle(size_t style, bool openWindow);
    void ApplyFontSize();
    const TextFormat& Font() const { return *letters_.Look().style.font; }
    void ApplyFont(uint32_t attribute, const WString& face, int size, int weight, int charset);
    void Change(uint32_t attributes, const std::function<void(GlyphInfo&)>& change, Pace pace = Pace::Single);

    EditedLetters letters_;
    GuiPtr<ComboObject> face_, size_;
    std::vector<GuiPtr<CheckBoxObject>> styles_;
    GuiPtr<ButtonObject> spacing_;
    GuiPtr<ColourButtonObject> textColour_, backColour_;
    PictureChoice justification_, anchor_, fit_;
    /// Lists for font weight and character set. They only exist if Feature::FontExtras is enabled.
    GuiPtr<ComboObject> weight_, charset_;
    std::vector<GuiPtr<StyleWindow>> windows_;
};

} // namespace ambrel
