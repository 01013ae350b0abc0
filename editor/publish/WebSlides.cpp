#include "editor/publish/WebSlides.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/ScenePicture.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Format.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

constexpr const char* Arrows[] = {"WebArrowRight", "WebArrowLeft", "WebArrowUp"};

/// Any text on a page, whatever character set the browser assumes.
std::string OnPage(const WString& text) {
    std::string page;
    for (size_t i = 0; i < text.Length(); ++i) {
        uint32_t character = text[i];
        const uint32_t next = text[i + 1];
        const bool isPair = (character & 0xFC00) == 0xD800 && (next & 0xFC00) == 0xDC00;
        if (isPair) character = 0x10000 + ((character & 0x3FF) << 10 | (next & 0x3FF));
        i += isPair;
        const bool isPlain =
            character >= ' ' && character < 127 && !std::strchr("&<>\"'", static_cast<int>(character));
        page +=
            isPlain ? std::string(1, static_cast<char>(character)) : "&#" + std::to_string(character) + ";";
    }
    return page;
}

/// A file name in a link.
std::string Link(const WString& name) {
    std::string link;
    for (const char byte : name.ToUtf8()) {
        const bool isPlain = std::isalnum(static_cast<unsigned char>(byte)) || std::strchr("-_.~", byte);
        link += isPlain ? std::string(1, byte) : Format("%%%02X", static_cast<uint8_t>(byte)).ToUtf8();
    }
    return link;
}

/// The scenes' names as names of files: none twice, and nothing that leads elsewhere.
std::vector<WString> FileNamesOf(const Vision& presentation) {
    std::vector<WString> names;
    const auto isTaken = [&names](const WString& name) {
        return name.Lowered() == u"index" || std::ranges::any_of(names, [&](const WString& other) {
                   return other.Lowered() == name.Lowered();
               });
    };
    for (const auto& scene : presentation.Scenes()) {
        constexpr size_t Longest = 80;
        WString base = AsFileName(scene->GetName()).Substring(0, Longest);
        if (base.IsEmpty() || base.StartsWith(u".")) base = u"_" + base;
        WString name = base;
        for (int number = 2; isTaken(name); ++number) name = base + Format("_%d", number);
        names.push_back(name);
    }
    return names;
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
    SlideWriter(Editor& editor, const WString& folder)
        : editor_(editor), folder_(folder), names_(FileNamesOf(*editor.presentation)) {
        WString title = GetPathFileName(editor.files->currentFileName);
        title.RemoveExtension();
        title_ = OnPage(title);
    }

    /// False when the user has had enough. Throws veltroFileException.
    bool Write() {
        for (const char* arrow : Arrows) {
            Bitmap picture;
            if (!picture.Load(ProgramFolders().runPath + "data\\" + arrow + ".png", true))
                throw veltroFileException("the arrows of web pages are missing");
            Save(picture, arrow);
        }
        LongWork progress("Creating Pages...", names_.size());
        for (size_t i = 0; i < names_.size(); ++i) {
            VisionChapter& scene = *editor_.presentation->Scenes()[i];
            WritePictures(scene, names_[i]);
            WriteScenePage(scene, i);
            if (!progress.Step()) return false;
        }
        WriteIndex("Index.htm");
        WriteIndex("index.html"); // what most web servers show for the folder
        return true;
    }

private:
    void Save(const Bitmap& picture, const WString& name) const { picture.Write(folder_ + name + ".jpg"); }

    void WritePictures(VisionChapter& scene, const WString& name) const {
        const PresentationProperties& canvas = editor_.presentation->properties;
        Bitmap picture, small;
        if (!picture.Create({.width = canvas.canvasWidth, .height = canvas.canvasHeight}) ||
            !small.Create({.width = SceneThumbnail::Width, .height = SceneThumbnail::Height}))
            throw veltroFileException("there is no memory for the pictures");
        PaintScene(editor_, scene, picture);
        Save(picture, name);
        small.CopyConverted(picture, {}, {}, true);
        Save(small, name + "Thumb");
    }

    void WriteHead(Page& page, const std::string& title) const {
        page.Lines({"<html><head>",
                    R"(<meta http-equiv="Content-Type" content="text/html; charset=windows-1252">)",
                    R"(<meta name="GENERATOR" content="Ambrel Media 1.22">)"});
        page.Line("<title> BrockLabs AmbrelMedia - " + title + "</title>");
        page.Lines(
            {R"(<base target="_self">)", R"(<basefont face="Verdana,Arial" color="#000080" size="3">)"});
    }
    std::string TitleLine() const {
        return R"(<font size="5" face="Tahoma"><strong>)" + title_ + "</strong></font><br>";
    }

    void WriteScenePage(const VisionChapter& scene, size_t number) const {
        Page page(folder_ + names_[number] + ".htm");
        WriteHead(page, title_);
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
        const auto link = [this](size_t to, const char* arrow) {
            return "<a href=\"" + Link(names_[to] + ".htm") + "\"><img src=\"" + arrow +
                   ".jpg\" width=34 height=25></a>";
        };
        std::string line = R"(&nbsp;  <a href="Index.htm"><img src="WebArrowUp.jpg" width=25 height=25></a>)";
        if (number > 0) line += link(number - 1, "WebArrowLeft");
        if (number + 1 < names_.size()) line += link(number + 1, "WebArrowRight");
        return line;
    }

    void WriteIndex(const char* name) const {
        Page page(folder_ + name);
        WriteHead(page, "Index");
        page.Line("<center>");
        page.Line(TitleLine());
        page.Lines({"<br>", "<body>",
                    R"(<table width=100% border=0 cellpadding=2 cellspacing=0 BGCOLOR="#01254C">)",
                    R"(<body link="#01254C" alink="#01254C" vlink="#01254C">)", "<tr><td>",
                    R"(<font size="+2" color="#ffffff">)"});
        page.Line(names_.empty() ? "&nbsp;Index"
                                 : "&nbsp;Index   <a href=\"" + Link(names_[0] + ".htm") +
                                       "\"><img src=\"WebArrowRight.jpg\" width=34 height=25></a>");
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
        page.Line("<a href=\"" + Link(names_[number] + ".htm") + "\"><img src=\"" + Link(thumbnail) +
                  "\" width=120 height=90></a>");
        page.Lines({"</td></tr>", "<tr><td align=\"center\">"});
        page.Line(OnPage(editor_.presentation->Scenes()[number]->GetName()));
        page.Lines({"</td></tr>", "</table>", "</td>"});
        constexpr size_t CellsInRow = 5;
        if ((number + 1) % CellsInRow == 0) page.Lines({"</tr>", "<tr>"});
    }

    Editor& editor_;
    const WString folder_;
    const std::vector<WString> names_;
    std::string title_;
};

} // namespace

PublishResult CreateWebSlides(Editor& editor, WString folder) {
    const CallTrace trace("CreateWebSlides()", &editor);
    const WaitCursorGuard waiting;
    folder.AddBackslash();
    CreateFolderPath(folder);
    return SlideWriter(editor, folder).Write() ? PublishResult::Done : PublishResult::Cancelled;
}

} // namespace ambrel
