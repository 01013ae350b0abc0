#include "engine/gui/controls/requesters/KeptAnswers.h"

#include "engine/host/log/Log.h"
#include "engine/host/settings/Registry.h"

namespace ambrel {

namespace {

/// Section of the settings that contains the saved answers to messages. A value is the index of the chosen
/// button, "true" if the message must be shown again, or "false" if a message with a single button must not
/// be shown again.
constexpr char Section[] = "ShowRequesterAgain";

} // namespace

std::optional<int> LoadSavedAnswer(const WString& key, size_t buttonCount) {
    WString kept;
    if (key.IsEmpty() || !OpenRegistryRoot(0, MakerKey) || !GetRegistrySectionValue(Section, key, kept))
        return std::nullopt;
    if (buttonCount < 2) return kept.ToBool() ? std::nullopt : std::optional(0);
    const int answer = kept.ToInt();
    const bool isKnown = kept == WString(answer) && answer >= 0 && answer < static_cast<int>(buttonCount);
    return isKnown ? std::optional(answer) : std::nullopt;
}

void SaveAnswer(const WString& key, size_t buttonCount, std::optional<int> answer) {
    if (key.IsEmpty()) return;
    if (!MakeRegistryRoot(MakerKey)) return LogError("failed to establish HKEY_CURRENT_USER registry key");
    SetRegistrySectionValue(Section, key, !answer ? "true" : buttonCount < 2 ? "false" : WString(*answer));
}

void DeleteSavedAnswers() {
    if (OpenRegistryRoot(0, MakerKey)) DeleteRegistrySection(Section);
}

} // namespace ambrel
