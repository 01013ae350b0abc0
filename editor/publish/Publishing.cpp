#include "editor/publish/Publishing.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/DiscLayout.h"
#include "editor/publish/Editions.h"
#include "editor/publish/Templates.h"
#include "editor/publish/WebSlides.h"
#include "editor/shell/Help.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/PublishedProgram.h"

#include <optional>

namespace ambrel {

namespace {

/// Returns false, and tells the author, if the presentation contains 3D models. Programs with a built-in
/// presentation cannot show them.
bool FitsIntoProgram(const Vision& presentation) {
    if (!HasThreedActors(presentation)) return true;
    PostNotification({.message = "Cannot Publish an ExeFile with 3D objects in it.\n"
                                 "Choose \"CD Menu\" instead, which can show them.",
                      .buttons = "Ok",
                      .title = "Publish Error"});
    return false;
}

bool HasFiles(const DiscLayout& disc) {
    if (disc.MissingFiles().empty()) return true;
    WString message = "Some or all of the CD Menu Files are missing";
    if (const WString address = WebSiteAddress(Site::Support); !address.IsEmpty())
        message += "\nYou can either re-install AB or\ndownload the files at " + address;
    DoRequester("Files Missing Error", message);
    return false;
}

/// Completes the file name chosen by the author. Returns false if the presentation cannot be published in
/// this way.
bool Prepare(const Editor& editor, PublishSettings& settings, std::optional<DiscLayout>& disc) {
    WString& name = settings.fileName;
    if (settings.type == PublishType::Template) {
        name = NewTemplateName();
        if (name.IsEmpty()) LogPrintfLn("could not get unique name for template");
        return !name.IsEmpty();
    }
    if (settings.type == PublishType::ExeFile) return FitsIntoProgram(*editor.presentation);
    if (settings.type == PublishType::CdMenu) {
        name.AddBackslash();
        name += "data\\menu.vzn";
        disc.emplace(*editor.presentation, settings);
        return HasFiles(*disc) && disc->ConfirmReplacingFiles();
    }
    return true;
}

PublishResult Pack(Editor& editor, PublishSettings& settings) {
    try {
        return CreatePackage(settings, *editor.presentation);
    } catch (const std::exception& error) {
        LogPrintfLn("there was an exception creating published file : %hs", error.what());
        return PublishResult::PackingFailed;
    }
}

/// Remembers that the published copy `name` was made from the open file. If the open file was itself
/// published as a single file or a program, nothing is remembered, and the new copy counts as an original.
void NoteEdition(const Editor& editor, const WString& name) {
    const FileCommands& files = *editor.files;
    SetSourceOfPublishedFile(name, files.HasFileName() && !editor.presentationLocked ? files.currentFileName
                                                                                     : WString());
}

void TellResult(const Editor& editor, const PublishSettings& settings, PublishResult result,
                std::optional<DiscLayout>& disc) {
    switch (result) {
    case PublishResult::UnusableName:
        LogPrintfLn("An invalid name was specified for the package (%s).", PathForDisplay(settings.fileName));
        DoRequester("Package Error", "An invalid name was specified for the package.");
        return;
    case PublishResult::PackingFailed:
        LogPrintfLn("Failed to publish the presentation.");
        DoRequester("Package Error", "Failed to Publish the Presentation.\nTry Freeing some memory.");
        return;
    case PublishResult::Cancelled:
    case PublishResult::Reported: return;
    case PublishResult::Done: break;
    }
    if (settings.type == PublishType::Template) {
        DoRequester("Note", "The template " + PlainTextToMarkup(TitleOfFile(settings.fileName)) +
                                " was saved in\n" +
                                PlainTextToMarkup(PathForDisplay(GetPathFolder(settings.fileName))) +
                                "\n\nRename its file there to give it another name.");
        return;
    }
    NoteEdition(editor, settings.fileName);
    if (disc) return disc->Write();
    WString text =
        "The presentation was published as\n" + PlainTextToMarkup(PathForDisplay(settings.fileName));
    if (settings.type == PublishType::MultiFile) text += "\n\nTo take it elsewhere, copy its whole folder.";
    if (settings.type == PublishType::SingleFile)
        text += "\n\nAmbrelPlay or AmbrelPlayer is needed to open it.\n" +
                WString(MayShowThreedModels(*editor.presentation) ? "A \"CD Menu\"" : "An \"Exe File\"") +
                " contains its own player for Linux.";
    if (settings.type == PublishType::ExeFile)
        text += "\n\nIt is " + WString(GetFileSize64(settings.fileName) / 1'000'000) +
                " MB in size, or about " + WString(EstimateCompressedSize(settings.fileName) / 1'000'000) +
                " MB when compressed as .tar.gz. Many mail programs accept at most 25 MB."
                "\n\nIt cannot be started from most memory sticks: copy it to the computer first. After "
                "such a copy or a download, it must be allowed to run: right click it, choose Properties "
                "and Permissions, and tick \"Executable as Program\".";
    DoRequester("Note", text);
}

} // namespace

void PublishPresentation(Editor& editor, PublishType type) {
    const CallTrace trace("PublishPresentation()", &editor);
    PublishSettings settings{.type = type};
    std::optional<DiscLayout> disc;
    if (!RunPublishWindow(editor, settings)) return;
    const WString chosen = settings.fileName;
    if (!Prepare(editor, settings, disc)) return;
    const PresentationFiles& files = editor.presentation->files;
    if (settings.type == PublishType::WebSlides) {
        try {
            if (CreateWebSlides(editor, settings.fileName) == PublishResult::Done) {
                SetLastPublishedName(editor, settings.type, chosen);
                settings.fileName.AddBackslash();
                DoRequester("Note", "Web Slides Saved Successfully.\nTo see them, open\n" +
                                        PlainTextToMarkup(PathForDisplay(settings.fileName + "index.html")));
            }
        } catch (const veltroFileException& error) {
            LogPrintfLn("web slides failed: %hs", error.what());
            DoRequester("Note", "There was an Error creating the Web Slides.",
                        PlainTextToMarkup(PathForDisplay(settings.fileName) + "\n" + error.what()));
        }
        return;
    }
    const WString identity = files.PresentationId();
    const PublishResult result = Pack(editor, settings);
    // Publishing gives the presentation an identity if it has none. Viewers' data, e.g. scores, are stored
    // under this identity. Mark the presentation as changed, so that the author saves it with its new
    // identity.
    if (files.PresentationId() != identity && !editor.presentationLocked)
        editor.SetPresentationModified(true);
    if (result == PublishResult::Done && settings.type != PublishType::Template)
        SetLastPublishedName(editor, settings.type, disc ? chosen : settings.fileName);
    TellResult(editor, settings, result, disc);
}

} // namespace ambrel
