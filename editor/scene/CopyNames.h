#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class Actor;
class Editor;
class ScriptCache;

/// Texts of scripts. The key is the name of the script.
using ScriptTexts = std::map<WString, WString>;

/// Returns all scripts of a scene or an actor. `owner` is its name with the quotes, e.g. "Lake" or
/// "Lake"."Balloon".
ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner);

/// Updates actions and scripts after actors were copied and got new names. If a copied actor refers to
/// another copied one, e.g. in its actions, it must use the new name.
class CopyNames {
public:
    /// `scripts` are the scripts of the original actors in `scene`.
    CopyNames(const WString& scene, const WString& newScene, const ScriptTexts& scripts)
        : scene_(scene), newScene_(newScene), scripts_(scripts) {}
    /// Must be called for every copied actor before RenameCopiedActor() is called for any of them, because
    /// the actors may refer to each other.
    void AddActor(const WString& name, const WString& newName);

    /// Replaces old names with new ones in the actions of a copied actor. Does not change the name of the
    /// actor itself.
    void RenameCopiedActor(Actor& copy) const;
    /// Adds copies of the original actors' scripts with the new names.
    void CopyRenamedScripts(Editor& editor) const;

private:
    const WString scene_, newScene_;
    const ScriptTexts& scripts_;
    std::map<WString, WString> actors_;
    /// Maps the old names of scripts to the new ones.
    std::map<WString, WString> events_;
};

} // namespace ambrel
