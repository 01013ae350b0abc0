#include "editor/Editor.h"
#include "editor/shell/Help.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/HardwareReport.h"
#include "editor/windows/Windows.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "platform/desktop/Mail.h"

#include <filesystem>
#include <fstream>

namespace ambrel {

namespace {

constexpr char ReportFile[] = "c:\\BugReport.txt";

WString Settings() {
    WString text;
    for (const char* name :
         {"Search Path", "PluginPath", "3dPlugins", "Effects", "gfxLoaders", "Templates", "Textures"}) {
        if (WString value; GetRegistryValue(name, value)) text << name << " = " << value << "\n";
    }
    return text;
}

/// Returns the log of the previous run of the editor. If the editor has crashed, this log contains the error.
WString LogOfLastRun() {
    constexpr int Copies = 10;
    WString newest;
    std::filesystem::file_time_type latest = std::filesystem::file_time_type::min();
    for (int i = 0; i < Copies; ++i) {
        const WString copy = LogFile() + WString(i);
        std::error_code missing;
        const auto time = std::filesystem::last_write_time(NativePath(copy), missing);
        if (missing || time <= latest) continue;
        latest = time;
        newest = copy;
    }
    return ReadTextFileToString(newest).value_or(WString());
}

bool WriteReport(const WString& description, const WString& steps) {
    const WString log = ReadTextFileToString(LogFile()).value_or(WString());
    const struct {
        const char* title;
        WString text;
    } sections[] = {{"Description", description},
                    {"How to reproduce the problem", steps},
                    {"Settings", Settings()},
                    {"Hardware", InspectMachine(false)},
                    {"Log", log},
                    {"Log of the last run", LogOfLastRun()}};
    std::ofstream out(NativePath(ReportFile));
    out << WString(EditorProfile.versionText).ToUtf8() << "\n";
    for (const auto& [title, text] : sections) out << "\n[" << title << "]\n" << text.ToUtf8() << "\n";
    out.close();
    return bool(out);
}

} // namespace

void SendBug(HelpPages& pages) {
    WString summary, description, steps;
    FormWindow form("Submit a Bug Report", "Send...", 460);
    form.AddText("In a few words", summary);
    form.AddLongText("What went wrong?", description);
    form.AddLongText("What did you do before?", steps);
    form.AddNote("The program's log and a report about this computer are attached.");
    form.AddNote("You will see the message in your mail program before it is sent.");
    const auto isComplete = [&] {
        if (!summary.IsEmpty() || !description.IsEmpty()) return true;
        DoRequester("Bug Report", "Please say what went wrong.");
        return false;
    };
    if (!form.Run(isComplete)) return;

    const WaitCursorGuard busy;
    if (!WriteReport(description, steps))
        return DoRequester("Bug Report", "The report could not be written to\n" +
                                             PlainTextToMarkup(PathForDisplay(ReportFile)));
    const WString subject = WString(EditorProfile.versionText) + ": " + summary;
    const platform::Mail mail{.to = SupportAddress,
                              .subject = subject.ToUtf8(),
                              .body = (description + "\n\n" + steps).ToUtf8(),
                              .attachment = NativePath(ReportFile)};
    pages.CallIfProgramFails(platform::DesktopOpening(platform::MailProgramCommand(mail)), [] {
        PostNotification(
            {.message = "No mail program was found, so the report\nwas not sent. It was saved in\n" +
                        PlainTextToMarkup(PathForDisplay(ReportFile)) + "\n\nPlease send it to " +
                        SupportAddress + ".",
             .buttons = "Ok",
             .title = "Bug Report",
             .width = 450});
    });
}

} // namespace ambrel
