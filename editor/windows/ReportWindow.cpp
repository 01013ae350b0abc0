#include "editor/windows/ReportWindow.h"

#include "editor/menus/FileCommands.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/Windows.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

void OpenReportWindow(Editor& editor) {
    if (!FindWindow<ReportWindow>(editor)) OpenWindow<ReportWindow>(editor);
}

bool ReportWindow::Init() {
    constexpr double width = 640, height = 480, margin = 10, top = 34, buttonWidth = 84, buttonHeight = 24;
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr,
                {tag::Look(&look), tag::X((vscreen.GetScreenWidth() - width) / 2),
                 tag::Y((vscreen.GetScreenHeight() - height) / 2), tag::Width(width), tag::Height(height),
                 tag::MinWidth(340), tag::MinHeight(200), tag::Z(depth::ToolWindows),
                 tag::Text("Presentation Overview"), CloseButton(true), TitleStripDrag(true)}))
        return false;
    controls_.SetCloseButtonHandler([this] { CloseWindow(editor_, this); });
    report_ = NewObject<TextAreaObject>(this, {tag::X(margin), tag::Y(top), tag::Width(-2 * margin),
                                               tag::Height(-(top + buttonHeight + 2 * margin)),
                                               tag::Align(align::Width | align::Height, this),
                                               tag::Font(guiSettings.fontName, guiSettings.fontSize)});
    details_ = NewObject<CheckBoxObject>(
        this, SmallCheckBoxTags().Add({tag::X(margin), tag::Y(-margin - 4),
                                       tag::Align(align::Y(Edge::Far, Edge::Far), this),
                                       tag::Text(WString(CaptionStyle) + u"Authors, files and comments")}));
    controls_.On(details_, {.released = [this] { Write(); }});
    const auto button = [&](double x, const char* text) {
        return NewObject<ButtonObject>(
            this, {tag::X(x), tag::Y(-margin), tag::Width(buttonWidth), tag::Height(buttonHeight),
                   tag::Align(align::X(Edge::Far, Edge::Far) | align::Y(Edge::Far, Edge::Far), this),
                   tag::Text(text)});
    };
    renew_ = button(-(margin + buttonWidth + 8), "Renew");
    controls_.On(renew_, {.released = [this] { Write(); }});
    save_ = button(-margin, "Save...");
    controls_.On(save_, {.released = [this] {
                     QueueDeferredCall([window = GuiRef<ReportWindow>(this)] {
                         if (window) window->SaveReportAsText();
                     });
                 }});
    if (!report_ || !details_ || !renew_ || !save_) return false;
    details_->SetCheckState(true);
    Write();
    return true;
}

void ReportWindow::Write() {
    const Vision& presentation = *editor_.presentation;
    size_t actors = 0;
    for (const auto& scene : presentation.Scenes()) actors += scene->Actors().size();
    LongWork progress("Overview...", actors);
    text_ = presentation.CreateReport(details_->GetCheckState() != 0, [&] { return progress.Step(); });
    report_->SetText(text_);
}

void ReportWindow::SaveReportAsText() {
    const WString file = AskForSavePath({.title = "Save the report as",
                                         .name = "Report.txt",
                                         .kind = FileRequest::Save,
                                         .filters = {{"Text Files", "*.txt"}},
                                         .requester = "Report"});
    if (file.IsEmpty()) return;
    FileCommands::Write(file, [&] {
        DiskFile out(file, VeltroFile::Writing);
        const std::string text = StripFormatCodes(text_).ToUtf8();
        out.WriteExact(text.data(), text.size());
        out.Close();
    });
}

} // namespace ambrel
