#pragma once

#include "editor/bars/CropGadgets.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// A page of what one kind of actor has for its whole path: its `settings`. A gadget that is made with a
/// member of them shows it and changes it, as a step that can be taken back.
template <class Kind>
class SettingsBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    void Fill() override {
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
        shown_.push_back([=](const Settings& settings) { spin->ShowAsItIs(settings.*member); });
        return spin;
    }

    /// What the gadget `running` changes on and on is one step.
    template <class Setter>
    void Change(const Setter& set, const GObject* running = nullptr) {
        Kind* actor = CurrentActor<Kind>();
        if (!actor) return;
        StoreSettings(*actor, running);
        set(actor->settings);
        actor->ApplySettings();
        ActorChanged();
        Fill();
    }
    void ChangeCrop(const CropGadgets& crop) {
        Kind* actor = CurrentActor<Kind>();
        if (!actor) return;
        crop.Change(editor_, *actor, actor->settings.crop);
        ActorChanged();
        Fill();
    }

private:
    std::vector<std::function<void(const Settings&)>> shown_;
};

} // namespace ambrel
