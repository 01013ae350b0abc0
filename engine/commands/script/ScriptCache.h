#pragma once

#include "engine/host/WString.h"

#include <map>

namespace ambrel {

class ScriptWorld;

/// A presentation's scripts by name. Names of event scripts hold their quotes, as in "MyScene"."Birth"; the
/// texts hold GUI markup, as the script editor stores them.
class ScriptCache {
public:
    explicit ScriptCache(ScriptWorld& world) : world_(world) {}
    ScriptCache(const ScriptCache&) = delete;
    ScriptCache& operator=(const ScriptCache&) = delete;

    /// Runs the script of that name; `value` carries its result. False when there is none. One that stays
    /// inside does nothing beyond the presentation: it sends no mail, says nothing and deletes no file.
    /// `isNumber` hears whether the result is a number, and no text that reads like one.
    bool RunScript(const WString& name, WString& value, bool staysInside = false, bool* isNumber = nullptr);

    /// Null where there is no script of that name.
    const WString* Find(const WString& name) const;
    void Set(const WString& name, const WString& text) { scripts_[name] = text; }
    void Remove(const WString& name) { scripts_.erase(name); }
    void Clear() { scripts_.clear(); }
    // All of a scene or an actor, named as in "Scene" or "Scene"."Actor".
    bool HasScriptsOf(const WString& owner) const;
    void RemoveScriptsOf(const WString& owner);
    /// One script, or all of a scene or an actor, named as in "Scene" or "Scene"."Actor". Gives the old and
    /// the new name of each.
    std::map<WString, WString> Rename(const WString& oldName, const WString& newName);
    auto begin() const { return scripts_.begin(); }
    auto end() const { return scripts_.end(); }
    auto lower_bound(const WString& name) const { return scripts_.lower_bound(name); }

    /// Enters a script file under a free name made from its file name. False when it cannot be read.
    bool LoadScriptFile(const WString& path, WString& name);

private:
    ScriptWorld& world_;
    std::map<WString, WString> scripts_;
};

/// A script's header begins at the first letter of this word.
inline constexpr std::u16string_view ScriptMarker = u"ABFunction";

/// What an author writes of a script, and what is stored of it: with a header that names the script.
struct ScriptText {
    WString body;
    int headerLines = 0; ///< before the body

    static ScriptText Read(const WString& stored);
    static WString Store(const WString& name, const WString& body);
};

/// Whether a stored text is more than empty lines: only such texts are written to files.
bool ScriptHasContent(const WString& text);

} // namespace ambrel
