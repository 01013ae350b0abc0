#pragma once

#include "engine/host/WString.h"

#include <functional>
#include <map>

namespace ambrel {

/// The settings shared by all programs of the suite. They consist of texts, which can be grouped in sections.
/// OpenRegistryRoot or MakeRegistryRoot must be called first, otherwise all other functions return false.

/// Name of the key that contains all settings of the suite.
constexpr char MakerKey[] = "BrockLabs";

/// Opens the key `makerKey`, a group of settings. `root` must be 0, which means the current user. Returns
/// false if the key does not exist. If the settings cannot be read at the moment, they appear to be empty.
bool OpenRegistryRoot(int root, const WString& makerKey);
/// Opens the key and creates it if necessary.
bool MakeRegistryRoot(const WString& makerKey);

/// Creates the key and fills it with default settings. Needed if the program was not installed by an
/// installer. `folder` is the folder of the programs.
bool FixRegistrySettings(const WString& folder);

/// Returns false and leaves `out` unchanged if the value is missing or longer than 259 characters.
bool GetRegistryValue(const WString& name, WString& out);
/// True if the setting exists. Also true if the settings cannot be read at the moment, so that callers do not
/// replace an existing value by a default.
bool MayHaveRegistryValue(const WString& name);
bool GetRegistrySectionValue(const WString& section, const WString& name, WString& out);
bool SetRegistryValue(const WString& name, const WString& value);
bool SetRegistrySectionValue(const WString& section, const WString& name, const WString& value);
bool DeleteRegistrySection(const WString& section);
/// Returns all values of a section.
std::map<WString, WString> GetRegistrySection(const WString& section);
/// Updates a section atomically. `change` gets the current values, including those other programs have just
/// written.
bool ChangeRegistrySection(const WString& section,
                           const std::function<void(std::map<WString, WString>& values)>& change);

} // namespace ambrel
