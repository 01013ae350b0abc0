#pragma once

#include "editor/bars/font/StyleWindow.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/RadioObject.h"

#include <array>

namespace ambrel {

class Editor;

/// Which picture fills the letters, from a file or of another actor, and whether it is repeated or stretched.
class TextureWindow : public StyleWindow {
public:
    explicit TextureWindow(Editor& editor) : editor_(editor) {}
    bool Init(const StyleWindowRow& row, double z, Listener listener) override;
    void ForgetFile();

    void Fill(const TextStyle& style) override;
    void Put(TextStyle& style) const override;
    bool IsComplete() const override;

private:
    /// Side by side on one line: repeated, or stretched.
    struct Direction {
        GuiPtr<RadioObject> stretch, tile;
    };
    void FillActors();
    void ShowActor(const WString& name);
    /// The name of the chosen actor while the letters are to show one.
    WString ActorName() const;
    void Browse();
    void TakeFile(const WString& typed);

    Editor& editor_;
    std::shared_ptr<Bitmap> picture_; ///< from the file
    std::vector<GuiPtr<TextObject>> captions_;
    GuiPtr<TextObject> file_;
    GuiPtr<ButtonObject> browse_;
    GuiPtr<ComboObject> actors_;
    GuiPtr<CheckBoxObject> fromActor_;
    std::array<Direction, 2> directions_; ///< across, down
};

} // namespace ambrel
