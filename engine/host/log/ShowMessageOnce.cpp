#include "engine/host/log/ShowMessageOnce.h"

#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"

#include <unordered_set>

namespace ambrel {

namespace {
std::unordered_set<WString> told;
} // namespace

std::chrono::milliseconds MessageTimeLimitWhilePlaying() {
    return std::chrono::minutes(Host().IsEditor() ? 0 : 1);
}

void ShowMessageOnce(const WString& title, const WString& text) {
    if (!told.insert(title + u"\n" + text).second) return;
    Notifier::Current().AskWithTimeLimit(title, text, {}, MessageTimeLimitWhilePlaying());
}

void ForgetShownMessages() {
    told.clear();
}

} // namespace ambrel
