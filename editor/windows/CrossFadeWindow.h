#pragma once

#include "engine/commands/data/Command.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/ImageObject.h"

#include <functional>
#include <optional>

namespace ambrel {

class Actor;
class Editor;

/// The settings of a cross-fade command: the grey picture that says in which order the pixels change, how
/// long a pass takes, how many there are, and in which direction. Each change goes to the command at once.
class CrossFadeWindow : public WindowObject {
public:
    struct Owner {
        /// The edited command, null when it is no effect.
        std::function<Command*()> command;
        std::function<void()> changed;
        std::function<void()> closed;
    };

    CrossFadeWindow(Editor& editor, Owner owner) : editor_(editor), owner_(std::move(owner)) {}
    ~CrossFadeWindow() override;
    bool Init(double x, double y);
    /// Shows the command's settings.
    void Fill();
    static void SetDefaults(Command& command);

    void Hide() override;
    void TimerProc() override;

private:
    std::optional<Command> Settings() const;
    void Read(Command& command) const;
    void TakeSettings();
    void ChooseMap();
    void ShowMap(const WString& file);
    /// Plays the effect on the actor as it stands in the scene.
    void StartPreview();
    void StopPreview();

    Editor& editor_;
    Owner owner_;
    std::vector<GuiPtr<TextObject>> captions_;
    GuiPtr<ImageObject> map_;
    GuiPtr<TextObject> mapName_;
    GuiPtr<ButtonObject> chooseMap_;
    GuiPtr<ComboObject> direction_;
    GuiPtr<SpinObject> time_;
    GuiPtr<SpinObject> passes_;
    GuiPtr<CheckBoxObject> forEver_;
    GuiPtr<CheckBoxObject> hardEdges_;
    GuiPtr<ButtonObject> preview_;

    Controls controls_{*this, [this] { return owner_.command() != nullptr; }};

    GuiRef<> previewed_;
    double previewStart_ = 0;
};

} // namespace ambrel
