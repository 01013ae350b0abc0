#include "editor/publish/Editions.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/host/Files.h"
#include "engine/host/Notifier.h"
#include "engine/host/Registry.h"

namespace ambrel {

namespace {

constexpr char Editions[] = "Editions";
constexpr char Opened[] = "Opened Editions";
constexpr char LastEditions[] = "Last Editions";

WString KeyOf(const WString& identity, PublishType type) {
    return identity + " " + OutputFormatOf(type).name;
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

WString LastPublishedName(const WString& identity, PublishType type) {
    WString name;
    if (!identity.IsEmpty() && OpenRegistryRoot(0, MakerKey))
        GetRegistrySectionValue(LastEditions, KeyOf(identity, type), name);
    return DirExists(GetPathFolder(RemoveTrailingSeparators(name))) ? name : WString();
}

void SetLastPublishedName(const WString& identity, PublishType type, const WString& name) {
    if (!identity.IsEmpty() && MakeRegistryRoot(MakerKey))
        SetRegistrySectionValue(LastEditions, KeyOf(identity, type), name);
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
