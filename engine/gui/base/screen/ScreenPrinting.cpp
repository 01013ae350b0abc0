#include "engine/gui/base/screen/ScreenPrinting.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "platform/desktop/Printing.h"

namespace ambrel {

std::vector<std::string> FindPrinters() {
    const WaitCursorGuard busy;
    return platform::Printers();
}

std::string ChoosePrinter(const std::vector<std::string>& printers, bool ask) {
    if (printers.empty()) {
        LogPrintfLn("Failed to Find a Printer.");
        return {};
    }
    if (!ask) return printers.front();
    std::vector<WString> buttons;
    for (const std::string& printer : printers) buttons.push_back(WString::FromUtf8(printer));
    buttons.push_back(u"Cancel");
    const int chosen = Notifier::Current().AskWithTimeLimit(
        u"Print", u"Which printer should print the screen?", buttons, MessageTimeLimitWhilePlaying());
    return chosen >= 0 && chosen < static_cast<int>(printers.size()) ? printers[static_cast<size_t>(chosen)]
                                                                     : "";
}

bool PrintPicture(const Bitmap& picture, const std::string& printer, const WString& title) {
    WString file = MakeTempFileName() + u".png";
    const bool printed = picture.Save(file) && platform::PrintFile(NativePath(file), printer, title.ToUtf8(),
                                                                   {picture.GetWidth(), picture.GetHeight()});
    if (!printed) LogPrintfLn("error printing document");
    DeleteFileForced(file);
    return printed;
}

bool PrintMainScreen(const std::string& printer, const WString& title) {
    vscreen.Draw();
    const Bitmap* screen = vscreen.GetScreenBitmap();
    return screen && PrintPicture(*screen, printer, title);
}

} // namespace ambrel
