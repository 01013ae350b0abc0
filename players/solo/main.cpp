// SoloRunner plays the presentation that publishing has put at the end of its own file.

#include "engine/host/Files.h"
#include "engine/host/Notifier.h"
#include "engine/host/StartOptions.h"
#include "platform/Paths.h"
#include "players/common/PlayerApp.h"

namespace ambrel {
namespace {

class SoloPlayer : public PlayerApp {
public:
    SoloPlayer() : PlayerApp(SoloPlayerProfile) {}

protected:
    /// A presentation that is named takes the place of its own.
    bool Begin() override {
        const WString& named = Options().fileToOpen;
        ownFile_ = !FileExists(named);
        return playRequested_ = LoadFile(ownFile_ ? WString(platform::ProgramFile()) : named);
    }

    void TellLoadFailure(const WString& name, const WString& reason) override {
        const WString& named = Options().fileToOpen;
        if (!ownFile_)
            PlayerApp::TellLoadFailure(name, reason);
        else if (!named.IsEmpty()) // as on a disc that has lost its presentation
            PlayerApp::TellLoadFailure(named, "There is no such file.");
        else
            Notifier::Current().Tell("Exe error", reason);
    }

private:
    bool ownFile_ = false;
};

} // namespace
} // namespace ambrel

void AddProgramResources();
void TrackAllocations();

int main(int count, char** arguments) {
    TrackAllocations();
    AddProgramResources();
    return ambrel::SoloPlayer().Run(count, arguments);
}
