#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class ScriptWorld;

/// The scripts of a presentation. Each has a name. If a script runs when an event happens, its name is e.g.
/// "MyScene"."Birth". Scripts are stored with formatting codes, as in the script editor.
class ScriptCache {
public:
    explicit ScriptCache(ScriptWorld& world) : world_(world) {}
    ScriptCache(const ScriptCache&) = delete;
    ScriptCache& operator=(const ScriptCache&) = delete;

    /// Runs a script. `value` receives its result, and `isNumber` is true if the result is a number. Returns
    /// false if there is no such script. If `skipsOutsideEffects` is true, commands with effects outside of
    /// the presentation do nothing, e.g. sending mail or deleting files.
    bool RunScript(const WString& name, WString& value, bool skipsOutsideEffects = false,
                   bool* isNumber = nullptr);

    /// Returns null if there is no such script.
    const WString* Find(const WString& name) const;
    void Set(const WString& name, const WString& text) { scripts_[name] = text; }
    void Remove(const WString& name) { scripts_.erase(name); }
    void Clear() { scripts_.clear(); }
    // These functions affect all scripts that belong to a scene or an actor. `owner` is its name in quotes,
    // e.g. "Scene" or "Scene"."Actor".
    bool HasScriptsOf(const WString& owner) const;
    void RemoveScriptsOf(const WString& owner);
    /// Renames scripts. `names` contains pairs of old and new names. They may exchange names. If an old name
    /// is the name of a scene or an actor, renames all its scripts. Returns the pairs for the single scripts.
    std::map<WString, WString> Rename(const std::map<WString, WString>& names);
    auto begin() const { return scripts_.begin(); }
    auto end() const { return scripts_.end(); }
    auto lower_bound(const WString& name) const { return scripts_.lower_bound(name); }

    /// Adds a script from a file. `name` receives the name of the new script, which is made from the file
    /// name. Returns false if the file cannot be read.
    bool LoadScriptFile(const WString& path, WString& name);

private:
    ScriptWorld& world_;
    std::map<WString, WString> scripts_;
};

/// The first word of every stored script. It belongs to the header, which also contains the script's name.
inline constexpr std::u16string_view ScriptMarker = u"ABFunction";

/// A script as the author sees it, without its header. Store() adds the header again.
struct ScriptText {
    WString body;
    /// Number of lines in the header.
    int headerLines = 0;

    static ScriptText Read(const WString& stored);
    static WString Store(const WString& name, const WString& body);
};

/// True if the script contains any text. Empty scripts are not saved.
bool ScriptHasContent(const WString& text);

} // namespace ambrel
