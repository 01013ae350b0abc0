#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// Chooses other files for the variables of presentations if saving them has failed, e.g. because the disk is
/// full.
class UnsavedVariables {
public:
    /// Called when the variables cannot be saved in `file`. Asks the user for another file. Returns `file`
    /// itself to try again, or an empty name to discard the variables. If nobody answers within two minutes,
    /// these and all later variables are saved in the documents folder.
    WString ChooseFile(const WString& file, const std::string& reason);

private:
    WString FileInDocuments(const WString& file);

    bool abandoned_ = false; ///< the user did not answer in time
    WString tried_;          ///< file in the documents folder that was tried last
};

} // namespace ambrel
