#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/MenuCommand.h"
#include "editor/publish/Templates.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/looks/StyleImages.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

namespace {

std::shared_ptr<const TagList> PictureButton(Bank* bank, const PictureCell& cell, double x, double y) {
    return std::make_shared<const TagList>(
        tag::PictureOptionsForStates(bank, cell).Add({tag::X(x), tag::Y(y)}));
}

std::shared_ptr<const TagList> PlainButton(double x, double y, double width) {
    constexpr double Height = 24;
    return std::make_shared<const TagList>(
        TagList{tag::X(x), tag::Y(y), tag::Width(width), tag::Height(Height)});
}

} // namespace

void CreatePresWindow(Editor& editor) {
    if (!editor.prefs.showCreateWin) return;
    Bank* const bank = LoadSkinBank("TemplateBank.png");
    if (!bank) return;
    constexpr int Width = 400, Height = 216, Margin = 14;
    const double pictureWidth = bank->GetItemWidth(0, 0), pictureHeight = bank->GetItemHeight(0, 0);
    const double gap = (Width - 3 * pictureWidth) / 4;
    const double pictureTop = 84, buttonTop = pictureTop + pictureHeight + Margin;
    const double buttonWidth = (Width - 5 * Margin) / 4.0;
    const auto picture = [&](int index, const PictureCell& cell) {
        return PictureButton(bank, cell, gap + index * (pictureWidth + gap), pictureTop);
    };
    const auto plain = [&](int index) {
        return PlainButton(Margin + index * (buttonWidth + Margin), buttonTop, buttonWidth);
    };
    enum { Blank, Background, Template, SlideShow, Open, Help, Close };
    using namespace ::ambrel::picture;
    const RequesterOptions options{
        .width = Width,
        .height = Height,
        .help =
            "Begins with an empty scene||Begins with a background picture||Begins with a finished layout||"
            "Begins with a scene for each of your pictures||Opens an existing presentation||"
            "Shows how to use the editor||Begins without a scene",
        .helpPlace = {15, 60, Width - 30, 20},
        .buttonTags = {{Blank, picture(0, TemplateBank::BlankScene)},
                       {Background, picture(1, TemplateBank::SceneWithBackground)},
                       {Template, picture(2, TemplateBank::SceneFromTemplate)},
                       {SlideShow, plain(0)},
                       {Open, plain(1)},
                       {Help, plain(2)},
                       {Close, plain(3)}},
        .optionButtonSize = {pictureWidth, pictureHeight, 0},
    };
    editor.asksHowToBegin = true;
    const int answer = RequesterClass().Requester("How do you want to begin?", Blank,
                                                  " || || ||&Slide Show...||&Open...||&Help...||&Close",
                                                  "New Presentation", options);
    editor.asksHowToBegin = false;
    switch (answer) {
    case Blank:
    case Background:
    case Template: editor.scenes->AddChapterButton(static_cast<NewScene>(answer)); break;
    case SlideShow: editor.scenes->AddSlideShow(); break;
    case Open: editor.files->LoadButtonHit(); break;
    case Help:
        if (!OfferHelp(editor)) QueueDeferredCall([&editor] { CreatePresWindow(editor); });
        break;
    default: break;
    }
}

HelpChoice RunHelpWindow() {
    constexpr int Choices = 3, Width = 480, Height = 130, ButtonWidth = 108;
    constexpr double gap = (Width - (Choices + 1) * ButtonWidth) / (Choices + 2.0);
    RequesterOptions options{.width = Width, .height = Height};
    for (int i = 0; i <= Choices; ++i)
        options.buttonTags[i] = PlainButton(gap + i * (ButtonWidth + gap), Height - 36, ButtonWidth);
    const int answer = RequesterClass().Requester(
        "What would you like to see?", 0, "&Manual||&Tutorial||&Contents||C&ancel", "Help Type", options);
    return answer >= 0 && answer < Choices ? static_cast<HelpChoice>(answer + 1) : HelpChoice::Cancel;
}

bool RunTemplateRequester(Editor&, WString& fileName) {
    const std::vector<WString> files = FindTemplates();
    if (files.empty()) {
        DoRequester("Templates",
                    "There are no templates yet.\nPublish a presentation as a Template to make one.");
        return false;
    }
    std::vector<WString> names;
    for (const WString& file : files) names.push_back(GetPathFileName(GetPathWithoutExtension(file)));
    std::vector<int> selected{0};
    FormWindow form("Select a Template", "Ok", 320);
    form.AddList(names, selected, false);
    if (!form.Run([&selected] { return !selected.empty(); })) return false;
    fileName = files[selected.front()];
    return true;
}

void ShowActorListWindow(Editor& editor) {
    if (!editor.currentChapter || editor.viewMode != ViewMode::Actors) return;
    const std::vector<Actor*> actors = editor.currentChapter->Actors();
    std::vector<WString> names;
    std::vector<int> selected; // no actor is selected in the list at first
    for (const Actor* actor : actors) names.push_back(actor->Name());
    FormWindow form("Select Actors", "Ok", 300);
    form.AddList(names, selected, true);
    if (!form.Run() || selected.empty()) return;

    const UndoHistory::SelectionStep step(*editor.undo);
    std::vector<EditActorInfo> records;
    for (const int index : selected) {
        EditActorInfo& record = records.emplace_back();
        record.actor = actors[index];
        record.SetEditPathEvent(actors[index]->GetEditedPathPoint());
    }
    editor.selection->Restore(std::move(records), 0);
    // Send key presses to the scene, so that they apply to the selected actors. After a click in the list of
    // actions, this list still has the keyboard focus.
    SetActivePanel(editor.view.get());
    SendGUIMessage(GetKeyboardFocus(), nullptr, MSG_CLEARFOCUSDOWN);
}

} // namespace ambrel
