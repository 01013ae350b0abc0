#pragma once

#include "editor/bars/PropertyBar.h"
#include "editor/bars/font/EditedLetters.h"
#include "editor/bars/font/PictureChoice.h"
#include "editor/bars/font/TextureWindow.h"

#include <array>
#include <functional>

namespace ambrel {

/// The look of letters, of texts and of button captions. It follows the caret.
class FontBar : public PropertyBar {
public:
    explicit FontBar(Editor& editor) : PropertyBar(editor), letters_(editor) {}
    ~FontBar() override;
    bool Init() override;
    void Fill() override;
    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void ClearTextureFilename();
    /// Hides the floating windows of the styles until the bar is shown anew.
    void HideWindows();

private:
    using Pace = EditedLetters::Pace;

    bool CanChange() const override { return IsVisible() && letters_.Exist(); }

    bool InitStyles(double x);
    bool InitLists();
    void ShowFace(const WString& name);
    /// Captions have no lines, no ground and no pictures.
    void ShowKind(bool isText);
    /// Windows that the author has opened, unless they have nothing to say about the letters.
    void ShowWindows();

    void SwitchStyle(size_t style, bool openWindow);
    void TakeSize();
    const TextFormat& Font() const { return *letters_.Look().style.font; }
    void TakeFont(uint32_t attribute, const WString& face, int size, int weight, int charset);
    void Change(uint32_t attributes, const std::function<void(GlyphInfo&)>& change, Pace pace = Pace::Single);

    EditedLetters letters_;
    GuiPtr<ComboObject> face_, size_;
    std::vector<GuiPtr<CheckBoxObject>> styles_;
    GuiPtr<ButtonObject> spacing_;
    GuiPtr<ColourButtonObject> textColour_, backColour_;
    PictureChoice justification_, anchor_, fit_;
    GuiPtr<ComboObject> weight_, charset_; ///< only with the extra font details
    std::vector<GuiPtr<StyleWindow>> windows_;
};

} // namespace ambrel
