#pragma once

#include "engine/host/WString.h"
#include "platform/Dialogs.h"

#include <vector>

namespace ambrel {

/// What a file requester asks for.
struct FileRequest {
    enum Kind { Open, Save, Folder };
    struct Filter {
        WString name;
        WString pattern; ///< "*.png"; several with semicolons between
    };

    WString title{};
    /// Where to begin; a folder ends in a backslash. Empty: for each presentation first in its folder, then
    /// where the user was the last time.
    WString folder{};
    /// Where to begin instead until the user was anywhere.
    WString firstFolder{};
    WString name{};
    Kind kind = Open;
    std::vector<Filter> filters{};
    /// Under this name the last path is remembered.
    WString requester{};
    bool multiple = false;
};

/// One for each kind of file that pictures can be saved as.
std::vector<FileRequest::Filter> PictureSaveFilters();

/// Lets the user choose a file or folder, and answers its stored name; empty when he cancels. With several
/// files chosen it answers the folder of the first, and SelectedFiles holds all of them with their folders,
/// which differ where the desktop lists what was found or used lately.
WString FileRequester(const FileRequest& request);

/// Asks where the desktop has no file chooser. The controls hang theirs in here.
extern platform::FileAnswer (*askForFile)(const platform::FileQuestion& question);

extern std::vector<WString>& SelectedFiles;
/// While it is set, keys belong to the requester.
extern bool& SystemRequesterOpen;

} // namespace ambrel
