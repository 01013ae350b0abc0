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

/// A window for the settings of a cross-fade, an effect that fades an actor in or out. It determines the
/// duration, the number of passes and the direction. A greyscale picture determines which pixels fade first.
/// Changes take effect immediately.
class CrossFadeWindow : public WindowObject {
public:
    struct Owner {
        /// Function that returns the edited command, or null if it is not an effect.
        std::function<Command*()> command;
        std::function<void()> changed;
        std::function<void()> closed;
    };

    CrossFadeWindow(Editor& editor, Owner owner) : editor_(editor), owner_(std::move(owner)) {}
    ~CrossFadeWindow() override;
    bool Init(double x, double y);
    /// Shows the settings of the command.
    void ShowValues();
    static void SetDefaults(Command& command);
    static void SetDirection(Command& command, bool fadesIn);

    void Hide() override;
    void TimerProc() override;

private:
    std::optional<Command> Settings() const;
    void Read(Command& command) const;
    void ApplyEffectSettings();
    void ChooseAlphaMap();
    void ShowAlphaMap(const WString& file);
    /// Plays the edited effect in the scene.
    void PlayEffectPreview();
    void StopEffectPreview();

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
