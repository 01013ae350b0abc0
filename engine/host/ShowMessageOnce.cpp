#include "engine/host/ShowMessageOnce.h"

#include "engine/host/BoxPatience.h"
#include "engine/host/Notifier.h"

#include <unordered_set>

namespace ambrel {

namespace {
std::unordered_set<WString> told;
} // namespace

void ShowMessageOnce(const WString& title, const WString& text) {
    if (!told.insert(title + u"\n" + text).second) return;
    const BoxInShow box;
    Notifier::Current().Tell(title, text);
}

void ForgetShownMessages() {
    told.clear();
}

} // namespace ambrel
