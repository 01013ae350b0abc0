#include "platform/Speech.h"

#include "platform/Processes.h"

#include <algorithm>

namespace ambrel::platform {

std::vector<std::string> Speech::SpeechCommandFor(const std::string& text) const {
    // spd-say expects volume and rate from -100 to 100.
    return {"spd-say",
            "--priority",
            "message",
            "--application-name",
            "Ambrel",
            "--volume",
            std::to_string(std::clamp(volume, 0, 100) * 2 - 100),
            "--rate",
            std::to_string(std::clamp(rate, -10, 10) * 10),
            "--",
            text};
}

bool Speech::SpeakText(const std::string& text) {
    last_ = text;
    return paused_ || StartDesktopProgram(SpeechCommandFor(text));
}

void Speech::Pause() {
    if (!paused_) StartDesktopProgram({"spd-say", "--stop"});
    paused_ = true;
}

void Speech::Resume() {
    if (paused_) StartDesktopProgram(SpeechCommandFor(last_));
    paused_ = false;
}

} // namespace ambrel::platform
