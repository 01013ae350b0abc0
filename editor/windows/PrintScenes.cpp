#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/scene/storyboard/ShortName.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/PdfWriter.h"
#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/screen/ScreenPrinting.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Printing.h"

#include <algorithm>
#include <new>
#include <numeric>
#include <span>
#include <utility>

namespace ambrel {

namespace {

struct Sheet {
    const char* name;
    int columns, rows;
};
constexpr Sheet Sheets[] = {{"One scene", 1, 1},
                            {"Two scenes", 1, 2},
                            {"Four scenes", 2, 2},
                            {"Six scenes", 2, 3},
                            {"Twelve scenes", 3, 4}};

/// Returns how many rows and columns of scenes are printed on a page. If the canvas is higher than wide,
/// swaps the two numbers.
Sheet SheetFor(const PresentationProperties& properties, int choice) {
    Sheet sheet = Sheets[choice];
    if (properties.canvasHeight > properties.canvasWidth) std::swap(sheet.columns, sheet.rows);
    return sheet;
}

/// Draws the name of a scene. If it is too wide, it is shortened.
void PaintName(Bitmap& page, int x, int y, int width, const WString& name, int fontSize) {
    WString text;
    ShowShortenedName(name, [&](const WString& shown) {
        text = u"|C000000" + PlainTextToMarkup(shown);
        int textWidth = 0, textHeight = 0;
        MeasureFormattedText(text, textWidth, textHeight, guiSettings.fontName, fontSize);
        return textWidth <= width;
    });
    page.Text(x, y, text, guiSettings.fontName, fontSize);
}

/// Draws a page with several scenes in their original size. The printer scales it to the paper.
bool PaintPage(Editor& editor, std::span<const int> scenes, const Sheet& sheet, bool names, Bitmap& page) {
    const Vision& presentation = *editor.presentation;
    const int width = presentation.properties.canvasWidth, height = presentation.properties.canvasHeight;
    const int gap = width / 20, fontSize = std::max(8, height / 32), label = names ? 2 * fontSize : 0;
    const int frame = std::max(1, width / 400);
    Bitmap canvas;
    if (!canvas.Create({.width = width, .height = height}) ||
        !page.Create({.width = sheet.columns * (width + gap) - gap,
                      .height = sheet.rows * (height + label + gap) - gap}))
        return false;
    const BitmapLock lock(page);
    page.FillRect({0, 0, double(page.GetWidth()), double(page.GetHeight())}, Colour(255, 255, 255));
    for (int i = 0; i < static_cast<int>(scenes.size()); ++i) {
        const VisionChapter& scene = *presentation.Scenes()[scenes[i]];
        PaintSceneWithContinuingActors(editor, scene, canvas);
        const int x = i % sheet.columns * (width + gap), y = i / sheet.columns * (height + label + gap);
        // Draw a gray frame over the edges of the scene. Otherwise, scenes with a white background would look
        // like one.
        page.FillRect({double(x), double(y), double(width), double(height)}, Colour(128, 128, 128));
        const Rect inside(frame, frame, width - 2 * frame, height - 2 * frame);
        page.Blit(canvas, inside, {x + inside.x, y + inside.y, inside.width, inside.height});
        if (names) PaintName(page, x, y + height + fontSize / 4, width, scene.GetName(), fontSize);
    }
    return true;
}

} // namespace

void CreatePrintScenesWindow(Editor& editor) {
    const std::vector<std::string> printers = FindPrinters();
    if (printers.empty())
        return DoRequester("Printer Error",
                           "Failed to Find a Printer.\n\nPlease Configure your printer and try again");
    std::vector<WString> printerNames, sheetNames, scenes;
    for (const std::string& name : printers) printerNames.push_back(WString::FromUtf8(name));
    for (const Sheet& sheet : Sheets) sheetNames.emplace_back(sheet.name);
    for (const auto& scene : editor.presentation->Scenes()) scenes.push_back(scene->GetName());
    std::vector<int> selected;
    int printer = 0, choice = 0;
    bool all = true, names = true;

    FormWindow form("Print Scenes", "Print", 360);
    form.AddSwitch("All scenes", all);
    form.AddList(scenes, selected, true);
    form.AddChoice("Printer", printerNames, printer);
    form.AddChoice("On a page", sheetNames, choice);
    form.AddSwitch("Print the names of the scenes", names);
    form.SetUpdateFunction([&] { form.Enable(selected, !all); });
    if (!form.Run([&] { return all || !selected.empty(); })) return;
    if (all) {
        selected.resize(scenes.size());
        std::iota(selected.begin(), selected.end(), 0);
    }

    const Sheet sheet = SheetFor(editor.presentation->properties, choice);
    const size_t perPage = static_cast<size_t>(sheet.columns * sheet.rows);
    platform::Size pageSize;
    const auto paintPages = [&](PdfWriter& document) {
        LongWork progress("Printing...", (selected.size() + perPage - 1) / perPage);
        for (std::span<const int> rest = selected; !rest.empty();) {
            const auto onPage = rest.first(std::min(perPage, rest.size()));
            rest = rest.subspan(onPage.size());
            Bitmap page;
            if (!PaintPage(editor, onPage, sheet, names, page)) throw std::bad_alloc();
            document.AddPage(page);
            pageSize = {page.GetWidth(), page.GetHeight()};
            // Handouts get the size of A4 paper, in points.
            if (perPage > 1)
                pageSize =
                    pageSize.width > pageSize.height ? platform::Size{842, 595} : platform::Size{595, 842};
            if (!progress.Step()) return false;
        }
        return true;
    };
    try {
        const TemporaryFolder folder;
        const WString file = folder.Path() + "\\scenes.pdf";
        PdfWriter document(file);
        if (!paintPages(document)) return;
        document.Close();
        const std::string title = TitleOfFile(editor.files->currentFileName).ToUtf8();
        if (platform::PrintFile(NativePath(file), printers[printer], title, pageSize)) return;
    } catch (const std::exception& error) {
        LogPrintfLn("The pages could not be made: %hs", error.what());
    }
    DoRequester("Printer Error", "The scenes could not be printed.");
}

} // namespace ambrel
