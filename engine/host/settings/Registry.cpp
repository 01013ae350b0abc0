#include "engine/host/settings/Registry.h"

#include "engine/host/log/Log.h"

#include "platform/SettingsStore.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int currentUser = 0;
/// Maximum length of a value that Get() returns. Longer ones count as missing, as in older programs of the
/// suite.
constexpr size_t longestValue = 259;

/// The key (group of settings) that was opened last. Empty until a key is opened.
WString root;

platform::SettingsStore Store() {
    return platform::SettingsStore(platform::NativePath(platform::ConfigFolder()) + "settings");
}

std::string SectionKey(const WString& section) {
    return (root + u"\\" + section).ToUtf8();
}

bool Get(const std::string& key, const WString& name, WString& out) {
    if (root.IsEmpty()) return false;
    const auto value = Store().Get(key, name.ToUtf8());
    if (!value) return false;
    WString text = WString::FromUtf8(*value);
    if (text.Length() > longestValue) return false;
    out = std::move(text);
    return true;
}

std::map<WString, WString> ValuesOf(const platform::SettingsStore::Section& texts) {
    std::map<WString, WString> values;
    for (const auto& [name, value] : texts) values[WString::FromUtf8(name)] = WString::FromUtf8(value);
    return values;
}

bool Set(const std::string& key, const WString& name, const WString& value) {
    return !root.IsEmpty() && Store().Set(key, name.ToUtf8(), value.ToUtf8());
}

} // namespace

bool OpenRegistryRoot(int user, const WString& makerKey) {
    if (user != currentUser || makerKey.IsEmpty() || !Store().MayContain(makerKey.ToUtf8())) return false;
    root = makerKey;
    return true;
}

bool MakeRegistryRoot(const WString& makerKey) {
    return OpenRegistryRoot(currentUser, makerKey) ||
           (Store().AddSection(makerKey.ToUtf8()) && OpenRegistryRoot(currentUser, makerKey));
}

bool FixRegistrySettings(const WString& folder) {
    const std::pair<const char*, WString> values[] = {
        {"3dPlugins", folder + "Plugins\\Ambrel3d"},
        {"Effects", folder + "Plugins\\Effects"},
        {"gfxLoaders", folder + "Plugins\\Filters"},
        {"PluginPath", folder + "Plugins\\"},
        {"Search Path", folder},
        {"Version", "2.01.0005"},
    };
    LogPrintfLn("Fixing the Registry Settings...");
    const bool fixed = MakeRegistryRoot(MakerKey) && std::ranges::all_of(values, [](const auto& value) {
                           return SetRegistryValue(value.first, value.second);
                       });
    LogPrintfLn(fixed ? "Registry Fixed." : "failed to fix the registry settings...");
    return fixed;
}

bool GetRegistryValue(const WString& name, WString& out) {
    return Get(root.ToUtf8(), name, out);
}

bool MayHaveRegistryValue(const WString& name) {
    return !root.IsEmpty() && Store().MayContain(root.ToUtf8(), name.ToUtf8());
}

bool GetRegistrySectionValue(const WString& section, const WString& name, WString& out) {
    return Get(SectionKey(section), name, out);
}

bool SetRegistryValue(const WString& name, const WString& value) {
    return Set(root.ToUtf8(), name, value);
}

bool SetRegistrySectionValue(const WString& section, const WString& name, const WString& value) {
    return Set(SectionKey(section), name, value);
}

bool DeleteRegistrySection(const WString& section) {
    return !root.IsEmpty() && Store().DeleteSection(SectionKey(section));
}

std::map<WString, WString> GetRegistrySection(const WString& section) {
    return root.IsEmpty() ? std::map<WString, WString>() : ValuesOf(Store().GetSection(SectionKey(section)));
}

bool ChangeRegistrySection(const WString& section,
                           const std::function<void(std::map<WString, WString>& values)>& change) {
    return !root.IsEmpty() && Store().ChangeSection(SectionKey(section), [&](auto& texts) {
        std::map<WString, WString> values = ValuesOf(texts);
        change(values);
        texts.clear();
        for (const auto& [name, value] : values) texts[name.ToUtf8()] = value.ToUtf8();
    });
}

} // namespace ambrel
