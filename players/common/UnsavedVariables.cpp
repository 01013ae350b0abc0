#include "players/common/UnsavedVariables.h"

#include "engine/host/files/Files.h"
#include "platform/desktop/Desktop.h"
#include "platform/files/Paths.h"
#include "players/common/FileBox.h"

namespace ambrel {

WString UnsavedVariables::ChooseFile(const WString& file, const std::string& reason) {
    platform::Dialogs& dialogs = platform::Desktop::Current().GetDialogs();
    enum Button { TryAgain, Elsewhere, Discard };
    while (!abandoned_) {
        const int answer =
            dialogs.Ask({.title = "Save Variables",
                         .text = "The presentation could not save all its values to the file\n'" +
                                 PathForDisplay(file).ToUtf8() + "'\n" + reason +
                                 "\n\nIf you discard them, they are lost.",
                         .buttons = {"Try Again", "Save Elsewhere...", "Discard"},
                         .escapeButton = TryAgain,
                         .patience = std::chrono::minutes(2)});
        if (answer == TryAgain) return file;
        if (answer == Discard) return {};
        if (answer != Elsewhere) {
            abandoned_ = true;
            break;
        }
        const platform::FileQuestion question{.kind = platform::FileQuestion::Kind::Save,
                                              .title = "Save Variables",
                                              .folder = NativePath(platform::DocumentsFolder()),
                                              .name = GetPathFileName(file).ToUtf8(),
                                              .filters = {{"All Files", {"*.*"}}}};
        platform::FileAnswer chosen = dialogs.AskFile(question);
        if (!chosen.asked) chosen = ShowOwnFileDialog(question);
        if (!chosen.names.empty()) return StoredPath(chosen.names.front());
    }
    return FileInDocuments(file);
}

/// Returns a new file name in the user's documents folder. Returns an empty text if saving has already failed
/// there.
WString UnsavedVariables::FileInDocuments(const WString& file) {
    if (file == tried_) return {};
    WString folder = platform::DocumentsFolder();
    folder.AddBackslash();
    return tried_ = MakeFreeNumberedName(folder + GetPathFileName(file));
}

} // namespace ambrel
