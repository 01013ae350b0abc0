#pragma once

#include "editor/bars/CropGadgets.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Base class of property pages that change the `settings` of one kind of actor. Each control is created with
/// a pointer to the member that it shows and changes. Each change is an undo step.
template <class Kind>
class SettingsBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    void ShowValues() override {
        const Kind* actor = CurrentActor<Kind>();
        if (!actor) return;
        for (const auto& show : shown_) show(actor->settings);
    }

protected:
    using Settings = decltype(Kind::settings);
    using PropertyBar::AddCheckBox;
    using PropertyBar::AddSpin;

    CheckBoxObject* AddCheckBox(const CheckBoxSpec& spec, bool Settings::*member) {
        CheckBoxObject* box = AddCheckBox(
            spec, [this, member](bool on) { Change([=](Settings& settings) { settings.*member = on; }); });
        shown_.push_back([=](const Settings& settings) { box->SetCheckState(settings.*member); });
        return box;
    }
    SpinObject* AddSpin(const SpinSpec& spec, uint32_t Settings::*member) {
        SpinObject* spin = AddSpin(spec, [this, member](const SpinObject& changed) {
            const auto value = static_cast<uint32_t>(changed.GetValue());
            Change([=](Settings& settings) { settings.*member = value; }, &changed);
        });
        shown_.push_back([=](const Settings& settings) { spin->ShowUnlimitedValue(settings.*member); });
        return spin;
    }

    /// Changes the settings. If the author uses the control `running` continuously, e.g. drags a slider, all
    /// changes become one undo step.
    template <class Setter>
    void Change(const Setter& set, const GObject* running = nullptr) {
        Kind* actor = CurrentActor<Kind>();
        if (!actor) return;
        StoreSettingsForUndo(*actor, running);
        set(actor->settings);
        actor->ApplySettings();
        UpdateAfterActorChange();
        ShowValues();
    }
    void ChangeCrop(const CropGadgets& crop) {
        Kind* actor = CurrentActor<Kind>();
        if (!actor) return;
        crop.Change(editor_, *actor, actor->settings.crop);
        UpdateAfterActorChange();
        ShowValues();
    }

private:
    std::vector<std::function<void(const Settings&)>> shown_;
};

} // namespace ambrel
