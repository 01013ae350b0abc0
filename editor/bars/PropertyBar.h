#pragma once

#include "editor/bars/BarGadgets.h"
#include "editor/scene/EditActorInfo.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ToolBarObject.h"
#include "engine/path/PointEvent.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;
class Actor;

/// One page of properties of the current actor. Changes go to the editor, which calls Fill when the actor or
/// its edited point is another; filling tells nobody.
class PropertyBar : public ToolBarObject {
public:
    explicit PropertyBar(Editor& editor) : editor_(editor) {}

    /// Makes the gadgets; called once after Create.
    virtual bool Init() = 0;
    /// Shows the values of the current actor at its edited point, whatever and wherever they are. The bar is
    /// enabled; it may disable single gadgets.
    virtual void Fill() {}

    void Hide() override;
    /// Also the gadgets.
    void Disable() override;
    void Enable() override;

    // Gadgets that the bar keeps, and what happens when the author changes them.

    CheckBoxObject* AddCheckBox(const CheckBoxSpec& spec, std::function<void(bool on)> changed);
    SpinObject* AddSpin(const SpinSpec& spec, std::function<void(const SpinObject&)> changed);
    ButtonObject* AddButton(const ButtonSpec& spec, std::function<void()> pressed);
    /// For texts that nothing changes.
    void AddLabel(double x, double y, const WString& text, GObject* control = nullptr) {
        labels_.push_back(MakeLabel(this, x, y, text, control));
    }
    void AddCaption(double x, double y, const WString& text, GObject* control = nullptr) {
        labels_.push_back(MakeCaption(this, x, y, text, control));
    }

protected:
    /// Whether the gadgets have something to change.
    virtual bool CanChange() const { return Current().EditPointEvent() != nullptr; }
    /// The current actor and its edited point.
    EditActorInfo& Current() const;
    /// The current actor when it is of that class and stands at an edited point, or null.
    template <class Kind>
    Kind* CurrentActor() const {
        return dynamic_cast<Kind*>(EditedActor());
    }
    /// Before the author changes what the actor has for its whole path. What a gadget changes on and on is
    /// one step.
    void StoreSettings(const Actor& actor, const GObject* running = nullptr);
    /// After a change of the actor itself: its object looks as it does at the edited point, and the scene
    /// wants to be saved.
    void ActorChanged();

    /// The actor plays, for the author to listen. That ends with the page, and with EndPreview.
    void BeginPreview(Actor& actor);
    /// `except` may go on.
    void EndPreview(const Actor* except = nullptr);

    Editor& editor_;

private:
    Actor* EditedActor() const;

    std::vector<GuiPtr<>> gadgets_;
    std::vector<GuiPtr<TextObject>> labels_;
    uint64_t previewed_ = 0;

protected:
    /// What gadgets of other kinds do. The last member, since none does anything while it goes.
    Controls controls_{*this, [this] { return CanChange(); }};
};

} // namespace ambrel
