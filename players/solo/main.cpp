// SoloRunner plays the presentation at the end of its own program file, or on the same disc.

#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/Paths.h"
#include "players/common/PlayerApp.h"

#include <algorithm>
#include <string>
#include <vector>

namespace ambrel {
namespace {

class SoloPlayer : public PlayerApp {
public:
    SoloPlayer(int count, char** arguments)
        : PlayerApp(SoloPlayerProfile), words_(arguments + 1, arguments + std::max(count, 1)) {}

protected:
    /// Loads the presentation. If the command line names one, it is used instead of the one in the program
    /// file.
    bool Begin() override {
        const WString& named = Options().fileToOpen;
        const WString file =
            named.IsEmpty() && !ContainsPackage(platform::ProgramFile()) ? FindDiscPresentation() : named;
        ownFile_ = !FileExists(file);
        LogCommandLine();
        if (!ownFile_) LogPrintfLn("loading and playing (%s)", PathForDisplay(file));
        return playRequested_ = LoadFile(ownFile_ ? WString(platform::ProgramFile()) : file);
    }

    void ShowLoadFailure(const WString& name, const WString& reason) override {
        const WString& named = Options().fileToOpen;
        if (!ownFile_) PlayerApp::ShowLoadFailure(name, reason);
        // The command line names a presentation that does not exist.
        else if (!named.IsEmpty())
            PlayerApp::ShowLoadFailure(named, "There is no such file.");
        else
            Notifier::Current().Tell("Exe error", reason);
    }

private:
    void LogCommandLine() const {
        const std::string program = platform::NativePath(platform::ProgramFile());
        std::string line = program;
        for (const std::string& word : words_) line += ' ' + word;
        LogPrintfLn("command line is (%hs)", line);
        LogPrintfLn("exefile is %hs", program);
        for (const std::string& word : words_) LogPrintfLn("(%hs)", word);
    }

    /// The words of the command line, without the name of the program.
    const std::vector<std::string> words_;
    bool ownFile_ = false;
};

} // namespace
} // namespace ambrel

void AddProgramResources();
void TrackAllocations();

int main(int count, char** arguments) {
    TrackAllocations();
    AddProgramResources();
    return ambrel::SoloPlayer(count, arguments).Run(count, arguments);
}
