#include "editor/publish/WebSlides.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/Editions.h"
#include "editor/publish/MissingFiles.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/display/text/Utf16.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/PublishedFolder.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <set>

namespace ambrel {

namespace {

/// Names of the first page of a web site. The page is written under both names, because most web servers show
/// "index.html" if a visitor enters only the address of the folder.
constexpr const char* IndexPages[] = {"Index.htm", "index.html"};
constexpr char Generator[] = R"(<meta name="GENERATOR" content="Ambrel Media)";

enum Arrow { Right, Left, Up, ArrowCount };
constexpr const char* Arrows[ArrowCount] = {"WebArrowRight", "WebArrowLeft", "WebArrowUp"};

/// Returns the text in the form for a web page, with special characters encoded.
std::string OnPage(const WString& text) {
    std::string page;
    for (size_t i = 0; i < text.Length();) {
        const char32_t character = NextCharacter(text.View(), i);
        const bool isPlain =
            character >= ' ' && character < 127 && !std::strchr("&<>\"'", static_cast<int>(character));
        page +=
            isPlain ? std::string(1, static_cast<char>(character)) : "&#" + std::to_string(character) + ";";
    }
    return page;
}

/// Returns a file name in the form for a link, with special characters encoded.
std::string Link(const WString& name) {
    std::string link;
    for (const char byte : name.ToUtf8()) {
        const bool isPlain = std::isalnum(static_cast<unsigned char>(byte)) || std::strchr("-_.~", byte);
        link += isPlain ? std::string(1, byte) : Format("%%%02X", static_cast<uint8_t>(byte)).ToUtf8();
    }
    return link;
}

std::string Unlinked(std::string_view link) {
    std::string name;
    for (size_t i = 0; i < link.size(); ++i) {
        unsigned code = 0;
        const bool isCode =
            link[i] == '%' && std::sscanf(std::string(link.substr(i + 1, 2)).c_str(), "%2x", &code) == 1;
        name += isCode ? static_cast<char>(code) : link[i];
        if (isCode) i += 2;
    }
    return name;
}

/// Creates names for the files of a web site. A name must not belong to an existing file that is not part of
/// the site. Upper and lower case count as the same, because some systems ignore the difference.
class SiteNames {
public:
    explicit SiteNames(const PublishedFolder& folder) : folder_(folder) {
        for (const char* index : IndexPages) given_.insert(PublishedFolder::Key(index));
    }

    /// Returns a name for which no file with any of the given extensions exists.
    WString Give(const WString& wanted, std::initializer_list<const char*> endings) {
        WString name = wanted;
        const auto isTaken = [&](const char* ending) {
            return given_.contains(PublishedFolder::Key(name + ending)) || folder_.IsNameTaken(name + ending);
        };
        for (int number = 2; std::ranges::any_of(endings, isTaken); ++number)
            name = wanted + Format("_%d", number);
        for (const char* ending : endings) given_.insert(PublishedFolder::Key(name + ending));
        return name;
    }
    WString GiveToScene(const WString& title) {
        constexpr size_t Longest = 80;
        WString name = ToValidFileName(title);
        size_t end = 0;
        while (end < std::min(name.Length(), Longest - 1)) NextCharacter(name.View(), end);
        name = name.Substring(0, end);
        if (name.IsEmpty() || name.StartsWith(u".")) name = u"_" + name;
        return Give(name, {".htm", ".jpg", "Thumb.jpg"});
    }

private:
    const PublishedFolder& folder_;
    std::set<WString> given_;
};

/// Allows replacing the old files of a web site when it is published again. Older versions of the editor have
/// stored no list of these files, so this function finds them by reading the web pages.
void ClaimOldSite(const WString& place, PublishedFolder& folder) {
    for (const FolderEntry& entry : ListFolderEntries(place + "*.htm*", TreatAsEmpty)) {
        const auto file = OpenFileByName(place + entry.name, VeltroFile::Reading);
        if (!file) continue;
        const std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
        const std::string page(bytes.begin(), bytes.end());
        if (page.find(Generator) == page.npos) continue;
        folder.AllowReplacingFile(entry.name);
        constexpr std::string_view Source = "src=\"";
        for (size_t at = 0; (at = page.find(Source, at)) != page.npos;) {
            at += Source.size();
            folder.AllowReplacingFile(WString::FromUtf8(Unlinked(page.substr(at, page.find('"', at) - at))));
        }
    }
}

class Page {
public:
    explicit Page(const WString& name) : file_(name, VeltroFile::Writing) {}
    void Line(const std::string& text) {
        file_.WriteExact(text.data(), text.size());
        file_.WriteExact("\r\n", 2);
    }
    void Lines(std::initializer_list<const char*> lines) {
        for (const char* line : lines) Line(line);
    }
    void Close() { file_.Close(); }

private:
    DiskFile file_;
};

class SlideWriter {
public:
    SlideWriter(Editor& editor, const PublishedFolder& folder)
        : editor_(editor), folder_(folder.TemporaryBuildFolder()) {
        SiteNames names(folder);
        for (int arrow = 0; arrow < ArrowCount; ++arrow) arrows_[arrow] = names.Give(Arrows[arrow], {".jpg"});
        for (const auto& scene : editor.presentation->Scenes())
            names_.push_back(names.GiveToScene(scene->GetName()));
        WString title = GetPathFileName(editor.files->currentFileName);
        title.RemoveExtension();
        title_ = OnPage(title);
    }

    /// Writes the web site. Returns false if the user cancels. Throws veltroFileException.
    bool Write() {
        for (int arrow = 0; arrow < ArrowCount; ++arrow) {
            Bitmap picture;
            if (!picture.Load(ProgramFolders().runPath + "data\\" + Arrows[arrow] + ".png", true))
                throw veltroFileException("the arrows of web pages are missing");
            Save(picture, arrows_[arrow]);
        }
        LongWork progress("Creating Pages...", names_.size());
        for (size_t i = 0; i < names_.size(); ++i) {
            const VisionChapter& scene = *editor_.presentation->Scenes()[i];
            WritePictures(scene, names_[i]);
            WriteScenePage(scene, i);
            if (!progress.Step()) return false;
        }
        for (const char* index : IndexPages) WriteIndex(index);
        return true;
    }

private:
    void Save(const Bitmap& picture, const WString& name) const { picture.Write(folder_ + name + ".jpg"); }

    Vector3 ThumbnailSize() const {
        const PresentationProperties& canvas = editor_.presentation->properties;
        const Vector3 size = FitInside({double(canvas.canvasWidth), double(canvas.canvasHeight), 0},
                                       {SceneThumbnail::Width, SceneThumbnail::Height, 0});
        return {std::max(std::round(size.x), 1.0), std::max(std::round(size.y), 1.0), 0};
    }

    void WritePictures(const VisionChapter& scene, const WString& name) const {
        const PresentationProperties& canvas = editor_.presentation->properties;
        const Vector3 size = ThumbnailSize();
        Bitmap picture, small;
        if (!picture.Create({.width = canvas.canvasWidth, .height = canvas.canvasHeight}) ||
            !small.Create({.width = static_cast<int>(size.x), .height = static_cast<int>(size.y)}))
            throw veltroFileException("there is not enough memory for the pictures");
        PaintSceneWithContinuingActors(editor_, scene, picture);
        Save(picture, name);
        small.CopyConverted(picture, {}, {}, true);
        Save(small, name + "Thumb");
    }

    /// `viewport` tells phones how to scale the page.
    void WriteHead(Page& page, const std::string& title, const std::string& viewport) const {
        page.Lines({"<html><head>",
                    R"(<meta http-equiv="Content-Type" content="text/html; charset=windows-1252">)"});
        page.Line(R"(<meta name="viewport" content=")" + viewport + R"(">)");
        page.Line(std::string(Generator) + R"( 1.22">)");
        page.Line("<title> BrockLabs AmbrelMedia - " + title + "</title>");
        page.Lines(
            {R"(<base target="_self">)", R"(<basefont face="Verdana,Arial" color="#000080" size="3">)"});
    }
    std::string TitleLine() const {
        return R"(<font size="5" face="Tahoma"><strong>)" + title_ + "</strong></font><br>";
    }

    void WriteScenePage(const VisionChapter& scene, size_t number) const {
        Page page(folder_ + names_[number] + ".htm");
        WriteHead(page, title_, "width=device-width, initial-scale=1");
        // The picture takes the rest of the window below the arrows and the title, but is never enlarged. For
        // this, it must be laid out directly in `body`, so `center` and `p` must not have boxes of their own.
        page.Lines(
            {"<style>",
             "body {display: flex; flex-direction: column; align-items: center; height: 100%; margin: 0; "
             "overflow-wrap: anywhere}",
             "center, p {display: contents}", "br {display: none}",
             "p img {min-height: 50%; max-width: 100%; object-fit: scale-down; object-position: top}",
             "</style>"});
        page.Lines({R"(<table width=100% border=0 cellpadding=2 cellspacing=0 BGCOLOR="#01254C">)",
                    R"(<body slink="#01254C" alink="#01254C" vlink="#01254C">)", "<tr><td>",
                    R"(<font size="+2" color="#ffffff">)"});
        page.Line(Navigation(number));
        page.Lines({"</font>", "</td><td valign=\"middle\" align=right>", "</td></tr>", "</table>", "<p>",
                    "<center>", "<table border=0 cellspacing=0 cellpadding=1>", "<tr valign=\"top\">",
                    "</tr>", "</table>"});
        const Colour& ground = scene.backgroundColour;
        const bool isDark = ground.Red() * 3 + ground.Green() * 6 + ground.Blue() < 1280;
        page.Line(Format(R"(</head><body bgcolor="#%02X%02X%02X"%hs>)", ground.Red(), ground.Green(),
                         ground.Blue(), isDark ? R"( text="#FFFFFF")" : "")
                      .ToUtf8());
        page.Line("<center>");
        page.Line(TitleLine());
        page.Lines({"<br>", "<body>"});
        const PresentationProperties& canvas = editor_.presentation->properties;
        page.Line(R"(<p><img border="0" src=")" + Link(names_[number] + ".jpg") + R"(" width=")" +
                  std::to_string(canvas.canvasWidth) + R"(" height=")" + std::to_string(canvas.canvasHeight) +
                  R"("><p>)");
        page.Lines({"</center>", "</body>"});
        page.Close();
    }

    std::string Navigation(size_t number) const {
        std::string line = "&nbsp;  " + ArrowTo("Index.htm", Up);
        if (number > 0) line += ArrowTo(names_[number - 1] + ".htm", Left);
        if (number + 1 < names_.size()) line += ArrowTo(names_[number + 1] + ".htm", Right);
        return line;
    }
    std::string ArrowTo(const WString& page, Arrow arrow) const {
        return "<a href=\"" + Link(page) + "\"><img src=\"" + Link(arrows_[arrow] + ".jpg") +
               (arrow == Up ? "\" width=25 height=25></a>" : "\" width=34 height=25></a>");
    }

    void WriteIndex(const char* name) const {
        Page page(folder_ + name);
        WriteHead(page, "Index", "width=640"); // the width of five columns
        page.Line("<center>");
        page.Line(TitleLine());
        page.Lines({"<br>", "<body>",
                    R"(<table width=100% border=0 cellpadding=2 cellspacing=0 BGCOLOR="#01254C">)",
                    R"(<body link="#01254C" alink="#01254C" vlink="#01254C">)", "<tr><td>",
                    R"(<font size="+2" color="#ffffff">)"});
        page.Line(names_.empty() ? "&nbsp;Index" : "&nbsp;Index   " + ArrowTo(names_[0] + ".htm", Right));
        page.Lines({"</font>", "</td><td valign=\"middle\" align=right>", "</td></tr>", "</table>", "<p>",
                    "<center>", "<table border=0 cellspacing=0 cellpadding=1>", "<tr valign=\"top\">",
                    R"(<body link="#ffffff" alink="#ffffff" vlink="#ffffff">)"});
        for (size_t i = 0; i < names_.size(); ++i) WriteCell(page, i);
        page.Lines({"<p>", "<center>", "<table border=0 cellspacing=0 cellpadding=1>", "<tr valign=\"top\">",
                    "<br>", "<br>",
                    R"(<table width=100% border=0 cellpadding=2 cellspacing=0 BGCOLOR="#01254C">)",
                    "<tr><td>", R"(<font size="+2" color="#ffffff">)", "&nbsp;", "</font>",
                    "</td><td valign=\"middle\" align=right>", "</td></tr>", "</tr>", "</table>", "</center>",
                    "</body>"});
        page.Close();
    }

    void WriteCell(Page& page, size_t number) const {
        const WString thumbnail = names_[number] + "Thumb.jpg";
        page.Line("<td>");
        page.Line("<a name=\"" + OnPage(thumbnail) + "\">");
        page.Lines({"<table width=122 border=0 cellpadding=0 cellspacing=0>",
                    R"(<tr><td align=center height=98 valign="top">)"});
        const Vector3 size = ThumbnailSize();
        page.Line("<a href=\"" + Link(names_[number] + ".htm") + "\"><img src=\"" + Link(thumbnail) +
                  "\" width=" + std::to_string(int(size.x)) + " height=" + std::to_string(int(size.y)) +
                  "></a>");
        page.Lines({"</td></tr>", R"(<tr><td align="center" style="overflow-wrap: anywhere">)"});
        page.Line(OnPage(editor_.presentation->Scenes()[number]->GetName()));
        page.Lines({"</td></tr>", "</table>", "</td>"});
        constexpr size_t CellsInRow = 5;
        if ((number + 1) % CellsInRow == 0) page.Lines({"</tr>", "<tr valign=\"top\">"});
    }

    Editor& editor_;
    const WString folder_;
    WString arrows_[ArrowCount];
    /// Names of the files for the scenes, without extension.
    std::vector<WString> names_;
    std::string title_;
};

} // namespace

bool IsFolderForWebSlides(const WString& folder) {
    return ListFolderEntries(folder + "*", TreatAsEmpty).empty() || FileExists(folder + IndexPages[0]);
}

PublishResult CreateWebSlides(Editor& editor, WString place) {
    const CallTrace trace("CreateWebSlides()", &editor);
    const WaitCursorGuard waiting;
    place.AddBackslash();
    const WString site = place + IndexPages[0];
    PublishedFolder folder(site);
    if (!folder.HasPublishedFileList()) ClaimOldSite(place, folder);
    const auto isTaken = [&folder](const char* index) { return folder.IsNameTaken(index); };
    const WString original = SourceOfPublishedFile(site);
    const bool isOthers = !original.IsEmpty() && original != editor.files->currentFileName;
    if (isOthers || std::ranges::any_of(IndexPages, isTaken)) {
        if (!ConfirmOverwriting("This folder already contains another index page."))
            return PublishResult::Cancelled;
        for (const char* index : IndexPages) folder.AllowReplacingFile(index);
    }
    if (!AskForMissingFiles(editor)) return PublishResult::Cancelled;
    if (!SlideWriter(editor, folder).Write()) return PublishResult::Cancelled;
    folder.MoveFilesIntoPlace();
    SetSourceOfPublishedFile(site, editor.files->currentFileName);
    return PublishResult::Done;
}

} // namespace ambrel
