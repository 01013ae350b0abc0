#pragma once

#include "editor/bars/font/StyleWindow.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/RadioObject.h"

#include <array>

namespace ambrel {

class Editor;

/// A window for choosing the picture that fills the letters of a text. The picture can be a file or another
/// actor, and can be repeated or stretched.
class TextureWindow : public StyleWindow {
public:
    explicit TextureWindow(Editor& editor) : editor_(editor) {}
    bool Init(const StyleWindowRow& row, double z, Listener listener) override;
    void ClearTextureFile();

    void ShowValues(const TextStyle& style) override;
    void CopySettingsTo(TextStyle& style) const override;
    bool HasRequiredSettings() const override;

private:
    /// Two buttons for one direction: repeat the picture, or stretch it.
    struct Direction {
        GuiPtr<RadioObject> stretch, tile;
    };
    void FillActorList();
    void SelectActorInList(const WString& name);
    /// Returns the name of the actor whose picture is used, or an empty text if a file is used.
    WString ActorName() const;
    void Browse();
    void ApplyTextureFile(const WString& typed);

    Editor& editor_;
    /// The picture, if a file is used.
    std::shared_ptr<Bitmap> picture_;
    std::vector<GuiPtr<TextObject>> captions_;
    GuiPtr<TextObject> file_;
    GuiPtr<ButtonObject> browse_;
    GuiPtr<ComboObject> actors_;
    GuiPtr<CheckBoxObject> fromActor_;
    /// Buttons for the horizontal and the vertical direction.
    std::array<Direction, 2> directions_;
};

} // namespace ambrel
