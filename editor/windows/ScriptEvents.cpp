#include "editor/windows/ScriptEvents.h"

#include "engine/presentation/playing/PlaySession.h"

namespace ambrel {

namespace {

constexpr const char* MousePoints[] = {"Enter",         "Exit",        "Button 1 Down", "Button 1 Up",
                                       "Button 2 Down", "Button 2 Up", "Button 3 Down", "Button 3 Up",
                                       "Wheel Up",      "Wheel Down"};
constexpr const char* MediaPoints[] = {"Finished"};
constexpr const char* TextPoints[] = {"Changed"};

struct EventRow {
    const char* name;
    std::span<const char* const> points;
};
constexpr EventRow ActorEvents[] = {{"Birth", {}},          {"Death", {}},          {"Control Point", {}},
                                    {"Mouse", MousePoints}, {"Media", MediaPoints}, {"Text", TextPoints}};
constexpr EventRow SceneEvents[] = {{"Birth", {}}, {"Death", {}}};

/// Splits a name such as "a"."b" into its parts. Returns nothing if it has another form.
std::vector<WString> PartsOf(const WString& name) {
    std::vector<WString> parts;
    size_t at = 0;
    while (at < name.Length() && name[at] == u'"') {
        const size_t close = name.Find(u'"', at + 1);
        if (close == WString::npos) return {};
        parts.push_back(name.Substring(at + 1, close - at - 1));
        at = close + 1;
        if (at == name.Length()) return parts;
        if (name[at++] != u'.') return {};
    }
    return {};
}

} // namespace

std::vector<WString> ScriptEventNames(bool ofActor) {
    const std::span<const EventRow> rows = ofActor ? std::span<const EventRow>(ActorEvents) : SceneEvents;
    std::vector<WString> names;
    for (const EventRow& row : rows) names.emplace_back(row.name);
    return names;
}

std::vector<WString> ScriptEventVariants(const WString& event, int pathPoints) {
    std::vector<WString> names;
    if (event == u"Control Point")
        for (int i = 1; i <= pathPoints; ++i) names.emplace_back(i);
    for (const EventRow& row : ActorEvents)
        if (event == row.name) names.insert(names.end(), row.points.begin(), row.points.end());
    return names;
}

WString NameOfScript(const ScriptEvent& event) {
    WString name;
    for (const WString& part : {event.scene, event.actor, event.event, event.point}) {
        if (part.IsEmpty()) continue;
        name << (name.IsEmpty() ? u"" : u".") << ScriptName({part});
    }
    return name;
}

ScriptEvent EventOfScript(const WString& name) {
    const std::vector<WString> parts = PartsOf(name);
    switch (parts.size()) {
    case 2: return {parts[0], {}, parts[1], {}};
    case 3: return {parts[0], parts[1], parts[2], {}};
    case 4: return {parts[0], parts[1], parts[2], parts[3]};
    default: return {{}, {}, name, {}};
    }
}

} // namespace ambrel
