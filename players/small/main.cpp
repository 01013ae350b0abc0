// AmbrelPlay plays the presentation named on its command line and ends with it.

#include "engine/host/StartOptions.h"
#include "players/common/PlayerApp.h"

namespace {

class SmallPlayer : public ambrel::PlayerApp {
public:
    SmallPlayer() : PlayerApp(ambrel::SmallPlayerProfile) {}

protected:
    bool HasWork() const override { return !ambrel::Options().fileToOpen.IsEmpty(); }
    bool Begin() override { return playRequested_ = LoadFile(ambrel::Options().fileToOpen); }
};

} // namespace

void AddProgramResources();
void TrackAllocations();

int main(int count, char** arguments) {
    TrackAllocations();
    AddProgramResources();
    return SmallPlayer().Run(count, arguments);
}
