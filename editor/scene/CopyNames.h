#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class Actor;
class Editor;
class ScriptCache;

/// Scripts by name, in the form in which they are stored.
using ScriptTexts = std::map<WString, WString>;

/// Returns all scripts of an actor or a scene. `owner` is the name of the scene, e.g. "Lake", or of the scene
/// and the actor, e.g. "Lake"."Balloon". It includes the quotes.
ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner);

/// Gives new names to copied actors. If a copied actor refers to another one by its name, the reference gets
/// the new name, too. The same applies to the names of their scripts.
class CopyNames {
public:
    /// `scripts` are the scripts of the original actors in `scene`.
    CopyNames(const WString& scene, const WString& newScene, const ScriptTexts& scripts)
        : scene_(scene), newScene_(newScene), scripts_(scripts) {}
    /// Tells the new name of an actor. Must be called for all copied actors before RenameCopiedActor() is
    /// called, because the actors may refer to each other.
    void AddActor(const WString& name, const WString& newName);

    /// Changes the name of a copied actor and its references to other copied actors.
    void RenameCopiedActor(Actor& copy) const;
    /// Copies the scripts of the original actors under their new names. Scripts that already have these names
    /// are replaced.
    void CopyRenamedScripts(Editor& editor) const;

private:
    const WString scene_, newScene_;
    const ScriptTexts& scripts_;
    std::map<WString, WString> actors_;
    /// New names of scripts, by their old names.
    std::map<WString, WString> events_;
};

} // namespace ambrel
