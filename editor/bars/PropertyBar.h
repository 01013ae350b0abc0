#pragma once

#include "editor/bars/BarGadgets.h"
#include "editor/scene/EditActorInfo.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/menus/ToolBarObject.h"
#include "engine/path/PointEvent.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;
class Actor;

/// One page of properties of the current actor. When the author changes a value, the page changes the actor.
/// The editor calls ShowValues() when another actor or another control point of its path is selected.
class PropertyBar : public ToolBarObject {
public:
    explicit PropertyBar(Editor& editor) : editor_(editor) {}

    /// Creates the buttons, fields and other gadgets. Called once after Create.
    virtual bool Init() = 0;
    /// Shows the values of the current actor at the edited control point of its path. The bar was enabled
    /// before this call, so the function only needs to disable gadgets that do not apply.
    virtual void ShowValues() {}

    void Hide() override;
    /// Disables the bar and all its gadgets.
    void Disable() override;
    void Enable() override;

    // The following functions add a gadget to the bar. The given function is called when the author uses the
    // gadget.

    CheckBoxObject* AddCheckBox(const CheckBoxSpec& spec, std::function<void(bool on)> changed);
    SpinObject* AddSpin(const SpinSpec& spec, std::function<void(const SpinObject&)> changed);
    ButtonObject* AddButton(const ButtonSpec& spec, std::function<void()> pressed);
    /// Adds a label whose text never changes.
    void AddLabel(double x, double y, const WString& text, GObject* control = nullptr) {
        labels_.push_back(MakeLabel(this, x, y, text, control));
    }
    void AddCaption(double x, double y, const WString& text, GObject* control = nullptr) {
        labels_.push_back(MakeCaption(this, x, y, text, control));
    }

protected:
    /// True if the author can change the values on this page. By default, a control point of the path must be
    /// selected.
    virtual bool CanEditValues() const { return Current().EditedPointEvent() != nullptr; }
    /// Returns the current actor and its edited control point.
    EditActorInfo& Current() const;
    /// Returns the current actor if it is of class `Kind` and has an edited control point, otherwise null.
    template <class Kind>
    Kind* CurrentActor() const {
        return dynamic_cast<Kind*>(EditedActor());
    }
    /// Adds an undo step for settings that apply to the actor's whole path. Must be called before the
    /// settings change. If the author changes the gadget `running` continuously, e.g. drags a slider, all
    /// changes become one step.
    void StoreSettingsForUndo(const Actor& actor, const GObject* running = nullptr);
    /// Must be called after settings of the current actor have changed. Updates the actor on the canvas and
    /// marks the scene as modified.
    void UpdateAfterActorChange();

    /// Plays the actor so that the author can hear it. Playing stops when this page is hidden, or with
    /// StopActorPreview.
    void PlayActorPreview(Actor& actor);
    /// Stops the actor started by PlayActorPreview, unless it is `except`.
    void StopActorPreview(const Actor* except = nullptr);

    Editor& editor_;

private:
    Actor* EditedActor() const;

    std::vector<GuiPtr<>> gadgets_;
    std::vector<GuiPtr<TextObject>> labels_;
    uint64_t previewed_ = 0;

protected:
    /// Calls functions when the author uses the gadgets. Must be the last member. It is then destroyed first,
    /// so that no function uses a member that is already destroyed.
    Controls controls_{*this, [this] { return CanEditValues(); }};
};

} // namespace ambrel
