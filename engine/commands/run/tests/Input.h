#pragma once

#include "engine/commands/run/tests/Playing.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/ScopedValue.h"

namespace ambrel {

/// Plays a scene and sends it mouse and keyboard events, with the same message handlers as in the programs.
struct Input : Playing {
    static constexpr platform::Point Here{200, 100}, Beside{200, 300};
    const platform::Clock::Duration began = clock.Now();
    const ScopedValue<bool> attended{guiSettings.attended, true}; // message boxes wait for an answer
    fixture::Presentation show;
    fixture::SceneRecord scene{.name = u"Scene", .endRule = 1};

    Input() { ReceiveInput(); }

    /// Returns `actor` with its centre moved to `place`.
    static fixture::Actor At(platform::Point place, fixture::Actor actor) {
        for (fixture::Point& point : actor.path.points) point.x = place.x, point.y = place.y;
        return actor;
    }
    void Do(platform::Clock::Duration after, EventKind kind, platform::Point place) {
        desktop.ScriptAt(began + after, Event::Pointer(kind, place, platform::PointerButton::Left));
    }
    static fixture::Command AddOne(const fixture::Str& variable) {
        return fixture::Variable(1, variable, u"1");
    }
    void PlayScene(std::chrono::seconds length = std::chrono::seconds(3)) {
        desktop.ScriptAt(began + length, Event::Key(EventKind::KeyDown, platform::key::F12));
        scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
        show.width = 640, show.height = 480;
        show.scenes.push_back(scene);
        Playing::Play(show);
    }
    double Number(const fixture::Str& variable) { return Value(variable.c_str()).ToDouble(); }
};

} // namespace ambrel
