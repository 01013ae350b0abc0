#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class Actor;
class Editor;
class ScriptCache;

/// Scripts by their names, as they are stored.
using ScriptTexts = std::map<WString, WString>;

/// All scripts of an actor or a scene, which is named as in "Scene"."Actor" or "Scene".
ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner);

/// Copies of actors get names of their own. What they say to each other follows, and so do their scripts.
class CopyNames {
public:
    /// `scripts` are those of the originals, which stand in `scene`.
    CopyNames(const WString& scene, const WString& newScene, const ScriptTexts& scripts)
        : scene_(scene), newScene_(newScene), scripts_(scripts) {}
    /// Every copy is told before the first one is changed.
    void AddActor(const WString& name, const WString& newName);

    /// By which names it calls itself and others.
    void ChangeIn(Actor& copy) const;
    /// The copies get the scripts of the originals, and no others that a name may have left behind.
    void AddScripts(Editor& editor) const;

private:
    const WString scene_, newScene_;
    const ScriptTexts& scripts_;
    std::map<WString, WString> actors_;
    std::map<WString, WString> events_; ///< the names of their scripts
};

} // namespace ambrel
