// Shows all controls of the GUI. "gallery --photograph FOLDER" saves a screenshot of each page instead and
// needs no display.

#include "platform/desktop/ScriptedDesktop.h"
#include "samples/gallery/Gallery.h"

#include <iostream>
#include <string_view>

void AddProgramResources();

int main(int count, char** arguments) {
    AddProgramResources();
    if (count == 3 && std::string_view(arguments[1]) == "--photograph") {
        ambrel::platform::ManualClock clock;
        const ambrel::platform::ClockInUse clockInUse(clock);
        ambrel::platform::ScriptedDesktop desktop;
        const ambrel::platform::DesktopInUse desktopInUse(desktop);
        std::cout << ambrel::Gallery().SavePagePictures(arguments[2]) << " pictures\n";
        return 0;
    }
    ambrel::Gallery().Run();
}
