#include "engine/gui/controls/requesters/FileToWrite.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/Format.h"
#include "engine/host/files/Files.h"

namespace ambrel {

static bool AskToReplace(const WString& name, const WString& question) {
    constexpr int yes = 0, no = 1;
    return RequesterClass().Requester(PlainTextToMarkup(PathForDisplay(name)) + "\n" + question, no,
                                      "Yes||No", "Warning") == yes;
}

bool AskToReplaceFile(const WString& name) {
    return IsNameFree(name) || AskToReplace(name, "already exists. Do you want to replace it?");
}

bool AskToReplaceFiles(const std::vector<WString>& names) {
    if (names.size() < 2) return names.empty() || AskToReplaceFile(names.front());
    return AskToReplace(names.front(),
                        Format("and %d more of these files already exist.\nDo you want to replace "
                               "them?",
                               names.size() - 1));
}

WString AskForSavePath(FileRequest request) {
    request.kind = FileRequest::Save;
    const WString name = FileRequester(request);
    return !name.IsEmpty() && AskToReplaceFile(name) ? name : WString();
}

} // namespace ambrel
