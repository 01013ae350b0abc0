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
/// their scripts. All names change in one go: a new one may be the old one of another copy.
class CopyNames {
public:
    /// `scripts` are those of the originals.
    explicit CopyNames(const ScriptTexts& scripts) : scripts_(scripts) {}
    /// Every copy is told before the first one is renamed.
    void AddActor(const WString& scene, const WString& name, const WString& newScene, const WString& newName);
    void AddScene(const WString& name, const WString& newName);

    void Rename(Actor& copy, const WString& newName) const;
    void Rename(VisionChapter& copy, const WString& newName) const;
    /// The copies get the scripts of the originals, and no others that a name may have left behind.
    void AddScripts(Editor& editor) const;

private:
    struct Change {
        Names what;
        WString from;
        WString to;
    };
    void AddOwner(const WString& owner, const WString& newOwner);
    template <class Copy>
    void RenameWith(Copy& copy, const WString& newName) const;
    WString Renamed(const WString& body) const;

    const ScriptTexts& scripts_;
    std::vector<Change> names_;
    std::vector<std::pair<WString, WString>> calls_; ///< how they begin
    std::vector<std::pair<WString, WString>> owners_;
};

} // namespace ambrel
