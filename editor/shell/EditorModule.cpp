#include "editor/shell/EditorModule.h"

#include "engine/commands/script/modules/ScriptModule.h"

namespace ambrel {

namespace {

void Accept(ABFunction&, WString&) {}

constexpr ScriptMethod Methods[] = {
    {"addScene", "(taglist)|d|d|d", "creates and adds the scene", Accept},
    {"remScene", "(id)|d|d", "deletes the scene", Accept},
    {"addActor", "(taglist)|d|d|d", "creates and adds the actor", Accept},
    {"remActor", "(id)|d|d", "deletes the actor", Accept},
};
constexpr ScriptModule Module{"ed", "Editor command Class (how to create presentations)",
                              "|B|C003000Editor Methods:|b", Methods};

} // namespace

void AddEditorScriptModule() {
    if (!FindScriptModule(Module.name)) AddScriptModule(Module);
}

} // namespace ambrel
