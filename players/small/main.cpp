// AmbrelPlay plays one presentation and then ends. The presentation is named on the command line, or is on
// the same disc as the program.

#include "engine/host/log/Notifier.h"
#include "engine/host/settings/StartOptions.h"
#include "players/common/PlayerApp.h"

namespace {

class SmallPlayer : public ambrel::PlayerApp {
public:
    SmallPlayer() : PlayerApp(ambrel::SmallPlayerProfile) {}

protected:
    bool HasWork() const override {
        if (!File().IsEmpty()) return true;
        ambrel::Notifier::Current().Tell(
            "Ambrel Play", "There is no presentation in the folder of this program.\nStart the program from "
                           "its original disc or folder,\nor open a presentation with it.");
        return false;
    }
    bool Begin() override { return playRequested_ = LoadFile(File()); }

private:
    static ambrel::WString File() {
        const ambrel::WString& named = ambrel::Options().fileToOpen;
        return named.IsEmpty() ? FindDiscPresentation() : named;
    }
};

} // namespace

void AddProgramResources();
void TrackAllocations();

int main(int count, char** arguments) {
    TrackAllocations();
    AddProgramResources();
    return SmallPlayer().Run(count, arguments);
}
