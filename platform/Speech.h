#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// Reads texts aloud with speech-dispatcher, if it is installed. Changed settings apply to the next text.
class Speech {
public:
    int volume = 100; ///< 0 to 100
    int rate = 0;     ///< -10 to 10

    /// Speaks a text as soon as the previous texts have been spoken. Returns without waiting for the end.
    /// Returns false if there is no speech program. After Pause, only stores the text for Resume.
    bool SpeakText(const std::string& text);
    void Pause();
    /// After Pause, speaks the last text again from its beginning.
    void Resume();

    /// Returns the command line of the speech program.
    std::vector<std::string> SpeechCommandFor(const std::string& text) const;

private:
    std::string last_;
    bool paused_ = false;
};

} // namespace ambrel::platform
