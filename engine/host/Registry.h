#pragma once

#include "engine/host/WString.h"

#include <functional>
#include <map>

namespace ambrel {

/// The settings that all programs share: texts under the maker's key, and in sections below it. Everything
/// but MakeRegistryRoot answers false while no key is open.

/// The key of everything that the suite remembers.
constexpr char MakerKey[] = "BrockLabs";

/// Root 0 is the current user's; there is no other. False while the key does not exist. Where nobody can read
/// it at this moment, it opens with nothing in it.
bool OpenRegistryRoot(int root, const WString& makerKey);
/// Makes the key where it is missing, and opens it.
bool MakeRegistryRoot(const WString& makerKey);

/// Makes the key with the places of plug-ins and preferences below the folder of the programs, as a first
/// start without an installer needs it.
bool FixRegistrySettings(const WString& folder);

/// False, with `out` untouched, for a missing value and for one of more than 259 characters.
bool GetRegistryValue(const WString& name, WString& out);
/// True also while nobody can read it.
bool MayHaveRegistryValue(const WString& name);
bool GetRegistrySectionValue(const WString& section, const WString& name, WString& out);
bool SetRegistryValue(const WString& name, const WString& value);
bool SetRegistrySectionValue(const WString& section, const WString& name, const WString& value);
bool DeleteRegistrySection(const WString& section);
/// All values of a section.
std::map<WString, WString> GetRegistrySection(const WString& section);
/// For what belongs together: `change` gets the section as it stands, with what other programs have written.
bool ChangeRegistrySection(const WString& section,
                           const std::function<void(std::map<WString, WString>& values)>& change);

} // namespace ambrel
