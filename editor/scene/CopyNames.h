#pragma once

#include "engine/host/WString.h"

#include <map>
#include <vector>

namespace ambrel {

class Actor;
class Editor;
class ScriptCache;
class VisionChapter;
enum class Names : uint8_t;

/// Scripts by their names, as they are stored.
using ScriptTexts = std::map<WString, WString>;

/// All scripts of an actor or a scene, which is named as in "Scene"."Actor" or "Scene".
ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner);

/// Copies of actors, or of a scene, get names of their own. What they say to each other follows, and so do
/// their scripts.
class CopyNames {
public:
    /// `scripts` are those of the originals.
    explicit CopyNames(const ScriptTexts& scripts) : scripts_(scripts) {}
    /// Every copy is told before the first one is changed.
    void AddActor(const WString& scene, const WString& name, const WString& newScene, const WString& newName);
    void AddScene(const WString& name, const WString& newName);

    /// By which names it calls itself and others.
    void ChangeIn(Actor& copy) const;
    void ChangeIn(VisionChapter& copy) const;
    /// The copies get the scripts of the originals, and no others that a name may have left behind.
    void AddScripts(Editor& editor) const;

private:
    void AddOwner(const WString& owner, const WString& newOwner);
    void Change(Names what, WString& name) const;
    WString Renamed(const WString& body) const;

    const ScriptTexts& scripts_;
    std::map<std::pair<Names, WString>, WString> names_;
    std::map<WString, WString> calls_; ///< how they begin, with one name or two
    std::vector<std::pair<WString, WString>> owners_;
};

} // namespace ambrel
