#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// Reads texts aloud through speech-dispatcher, where that is installed. Settings hold for what is said
/// later.
class Speech {
public:
    int volume = 100; ///< 0 to 100
    int rate = 0;     ///< -10 to 10

    /// Returns at once; texts are said one after the other. False when nothing can speak.
    bool Say(const std::string& text);
    void Pause();
    /// Begins again with the text that was interrupted.
    void Resume();

    /// How the speaking program is called; the first argument is the program.
    std::vector<std::string> CommandFor(const std::string& text) const;

private:
    std::string last_;
    bool paused_ = false;
};

} // namespace ambrel::platform
