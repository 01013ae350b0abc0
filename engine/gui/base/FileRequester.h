#pragma once

#include "engine/host/WString.h"
#include "platform/desktop/Dialogs.h"

#include <vector>

namespace ambrel {

/// Settings of a file dialog
struct FileRequest {
    enum Kind { Open, Save, Folder };
    struct Filter {
        WString name;
        /// Pattern for file names, e.g. "*.png". Several patterns are separated by semicolons.
        WString pattern;
    };

    WString title{};
    /// Folder that the dialog shows first, ending in a backslash. If it is empty, the dialog shows the folder
    /// of the presentation when it is first used with this presentation, and later the folder used last.
    WString folder{};
    /// Folder that the dialog shows when it is used for the first time, instead of the presentation's folder.
    WString firstFolder{};
    WString name{};
    Kind kind = Open;
    std::vector<Filter> filters{};
    /// Name under which the chosen file path is saved in the settings, so that the next dialog with this name
    /// starts there.
    WString requester{};
    bool multiple = false;
};

/// Returns one filter for a file dialog for each format in which pictures can be saved.
std::vector<FileRequest::Filter> PictureSaveFilters();

/// Shows a file dialog and returns the chosen file or folder. Returns an empty path if the user cancels.
///
/// If several files are chosen, returns the folder of the first file. SelectedFiles then contains the full
/// file paths of all files.
WString FileRequester(const FileRequest& request);

/// Function that shows the program's own file dialog. Used if the desktop has no file dialog.
extern platform::FileAnswer (*askForFile)(const platform::FileQuestion& question);

extern std::vector<WString>& SelectedFiles;

} // namespace ambrel
