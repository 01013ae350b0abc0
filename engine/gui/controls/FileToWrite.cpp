#include "engine/gui/controls/FileToWrite.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"

namespace ambrel {

bool MayReplaceFile(const WString& name) {
    constexpr int yes = 0, no = 1;
    return !FileExists(name) || RequesterClass().Requester(MarkupOfPlainText(ShownPath(name)) +
                                                               "\nalready exists. Do you want to replace it?",
                                                           no, "Yes||No", "Warning") == yes;
}

WString FileToWrite(FileRequest request) {
    request.kind = FileRequest::Save;
    const WString name = FileRequester(request);
    return !name.IsEmpty() && MayReplaceFile(name) ? name : WString();
}

} // namespace ambrel
