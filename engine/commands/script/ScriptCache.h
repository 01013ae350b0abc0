#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class ScriptWorld;

/// The scripts of a presentation by name. Names of event scripts contain quotes, e.g. "MyScene"."Birth".
/// Scripts are stored with markup, as the script editor writes them.
class ScriptCache {
public:
    explicit ScriptCache(ScriptWorld& world) : world_(world) {}
    ScriptCache(const ScriptCache&) = delete;
    ScriptCache& operator=(const ScriptCache&) = delete;

    /// Runs a script. `value` receives its result. Returns false if there is no such script. If
    /// `skipsOutsideEffects` is true, commands that affect more than the presentation are ignored, e.g.
    /// sending mail or deleting files. `isNumber` is set to true if the result is a number, not a text that
    /// looks like one.
    bool RunScript(const WString& name, WString& value, bool skipsOutsideEffects = false,
                   bool* isNumber = nullptr);

    /// Returns null if there is no such script.
    const WString* Find(const WString& name) const;
    void Set(const WString& name, const WString& text) { scripts_[name] = text; }
    void Remove(const WString& name) { scripts_.erase(name); }
    void Clear() { scripts_.clear(); }
    // HasScriptsOf and RemoveScriptsOf apply to all scripts of a scene or an actor. `owner` is e.g. "Scene"
    // or "Scene"."Actor", including the quotes.
    bool HasScriptsOf(const WString& owner) const;
    void RemoveScriptsOf(const WString& owner);
    /// Renames a script, or all scripts of a scene or an actor. Returns the old and new names.
    std::map<WString, WString> Rename(const WString& oldName, const WString& newName);
    auto begin() const { return scripts_.begin(); }
    auto end() const { return scripts_.end(); }
    auto lower_bound(const WString& name) const { return scripts_.lower_bound(name); }

    /// Loads a script file. `name` receives a free name made from the file name. Returns false if the file
    /// cannot be read.
    bool LoadScriptFile(const WString& path, WString& name);

private:
    ScriptWorld& world_;
    std::map<WString, WString> scripts_;
};

/// Scripts begin with a header that starts with this word.
inline constexpr std::u16string_view ScriptMarker = u"ABFunction";

/// A script without its header, as the author sees it. Store() adds a header with the script's name.
struct ScriptText {
    WString body;
    /// Number of lines in the header.
    int headerLines = 0;

    static ScriptText Read(const WString& stored);
    static WString Store(const WString& name, const WString& body);
};

/// True if the script contains more than empty lines. Other scripts are not saved.
bool ScriptHasContent(const WString& text);

} // namespace ambrel
