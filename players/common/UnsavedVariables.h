#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// Asks the user what to do if a presentation cannot save its variables, e.g. because the disk is full.
class UnsavedVariables {
public:
    /// Called when variables cannot be saved to `file`. Returns the file in which they must be saved instead.
    /// Returns `file` itself to try again, or an empty text to discard the variables. If the user does not
    /// answer within two minutes, returns a file in his documents folder.
    WString ChooseFile(const WString& file, const std::string& reason);

private:
    WString FileInDocuments(const WString& file);

    bool abandoned_ = false; ///< true if the user has not answered in time; he is then not asked again
    WString tried_;          ///< last file name in the documents folder that was returned
};

} // namespace ambrel
