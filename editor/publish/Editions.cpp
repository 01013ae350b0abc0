#include "editor/publish/Editions.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

constexpr char Editions[] = "Editions";
constexpr char Opened[] = "Opened Editions";
/// The published file names that are suggested the next time, by the file and by the identity of the
/// presentation.
constexpr char LastEditions[] = "Last Editions";
/// The presentation files that were published under these names, by the identity of the presentation.
constexpr char LastSources[] = "Sources of Last Editions";

WString KeyOf(const WString& presentation, PublishType type) {
    return presentation + " " + OutputFormatOf(type).name;
}

/// Returns the file of the open presentation, or an empty text if it was never saved.
WString FileOf(const Editor& editor) {
    return editor.files->HasFileName() ? editor.files->currentFileName : WString();
}

} // namespace

WString SourceOfPublishedFile(const WString& edition) {
    WString original;
    if (OpenRegistryRoot(0, MakerKey)) GetRegistrySectionValue(Editions, edition, original);
    return original;
}

void SetSourceOfPublishedFile(const WString& edition, const WString& original) {
    if (original == SourceOfPublishedFile(edition) || !MakeRegistryRoot(MakerKey)) return;
    SetRegistrySectionValue(Editions, edition, original);
    SetRegistrySectionValue(Opened, edition, {});
}

WString LastPublishedName(const Editor& editor, PublishType type) {
    if (!OpenRegistryRoot(0, MakerKey)) return {};
    const WString file = FileOf(editor), identity = editor.presentation->files.PresentationId();
    WString name, source;
    if (!file.IsEmpty()) GetRegistrySectionValue(LastEditions, KeyOf(file, type), name);
    if (name.IsEmpty() && !identity.IsEmpty()) {
        // The file may have been moved or renamed. But if the file that was published still exists, the open
        // one is a copy of it.
        GetRegistrySectionValue(LastSources, KeyOf(identity, type), source);
        if (!FileExists(source) || IsSameFile(source, file))
            GetRegistrySectionValue(LastEditions, KeyOf(identity, type), name);
    }
    return DirExists(GetPathFolder(RemoveTrailingSeparators(name))) ? name : WString();
}

void SetLastPublishedName(const Editor& editor, PublishType type, const WString& name) {
    if (!MakeRegistryRoot(MakerKey)) return;
    const WString file = FileOf(editor), identity = editor.presentation->files.PresentationId();
    for (const WString& owner : {file, identity})
        if (!owner.IsEmpty()) SetRegistrySectionValue(LastEditions, KeyOf(owner, type), name);
    if (!identity.IsEmpty()) SetRegistrySectionValue(LastSources, KeyOf(identity, type), file);
}

bool ConfirmOverwriting(const WString& question) {
    constexpr int Overwrite = 1;
    return Notifier::Current().Ask("Publish", question, {"Cancel", "Overwrite"}) == Overwrite;
}

void ShowSourceOfPublishedCopy(const WString& edition) {
    const WString original = SourceOfPublishedFile(edition);
    WString opened;
    if (original.IsEmpty()) return;
    if (GetRegistrySectionValue(Opened, edition, opened) && opened.ToBool()) return;
    SetRegistrySectionValue(Opened, edition, "true");
    PostNotification({.message = "This is a published copy, which the next Publish replaces.\nTo change the "
                                 "presentation, open the original:\n" +
                                 PlainTextToMarkup(PathForDisplay(original)),
                      .buttons = "Continue",
                      .title = "Info",
                      .width = 420});
}

} // namespace ambrel
