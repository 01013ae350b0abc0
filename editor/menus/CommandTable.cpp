#include "editor/menus/CommandTable.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/ScreenCommands.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/ImagesToAnim.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Help.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Actor.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <unordered_map>

namespace ambrel {

namespace {

namespace pic = picture::MenuItemBank;
using enum MenuCommand;

constexpr PictureCell NoPicture{-1, 0};

template <PublishType type>
void Ask(Editor& e) {
    e.requests.publish = type;
}

// --- Conditions for enabling menu entries ---

bool HasScenes(const Editor& e) {
    return e.presentation->GetChapterCount() > 0;
}
bool IsUnlocked(const Editor& e) {
    return !e.presentationLocked;
}
bool HasOwnScenes(const Editor& e) {
    return IsUnlocked(e) && HasScenes(e);
}
bool IsInScene(const Editor& e) {
    return IsUnlocked(e) && e.viewMode == ViewMode::Actors;
}
bool CanInsertModel(const Editor& e) {
    return IsInScene(e) && veltro3D;
}
bool CanUndo(const Editor& e) {
    return IsUnlocked(e) && e.undo->CanUndo();
}
bool CanRedo(const Editor& e) {
    return IsUnlocked(e) && e.undo->CanRedo();
}
bool HasSelection(const Editor& e) {
    if (e.viewMode == ViewMode::Storyboard) return IsUnlocked(e) && e.storyboard->selectedThumb;
    return IsInScene(e) && e.selection->CurrentActor();
}
bool CanPaste(const Editor& e) {
    if (e.viewMode == ViewMode::Storyboard) return IsUnlocked(e) && e.clipboard->HasScenes();
    return IsInScene(e) && e.clipboard->HasActors();
}
bool HasCurrentScene(const Editor& e) {
    return IsUnlocked(e) && e.currentChapter;
}
bool HasActors(const Editor& e) {
    return IsInScene(e) && e.currentChapter && e.currentChapter->GetActorCount() > 0;
}
template <size_t count>
bool HasSelected(const Editor& e) {
    return IsInScene(e) && e.selection->CurrentActor() && e.selection->editActors.size() >= count;
}
bool CanSizeOthers(const Editor& e) {
    return HasSelected<2>(e) && std::ranges::any_of(e.selection->editActors, [&e](const auto& record) {
               return record.actor != e.selection->CurrentActor() && !record.actor->sizeLocked;
           });
}
bool CanMove(const Editor& e) {
    return HasSelected<1>(e) && std::ranges::any_of(e.selection->editActors, [](const auto& record) {
               return !record.actor->positionLocked;
           });
}
bool HasVisibleActor(const Editor& e) {
    return HasSelected<1>(e) && IsVisibleOnCanvas(*e.selection->CurrentActor());
}
bool IsOnModel(const Editor& e) {
    return IsInScene(e) && ToolsFor(e.selection->CurrentActor()).turns;
}
template <Site site>
bool HasAddress(const Editor&) {
    // Read the setting only once, because this function is called in every pass of the main loop.
    static const bool isGiven = !WebSiteAddress(site).IsEmpty();
    return isGiven;
}

// --- Entries of the menus ---

constexpr MenuRow File[] = {
    {New, "|UN|uew...", pic::NewSheet, [](Editor& e) { e.files->NewButtonHit(); }},
    {Open, "|UO|upen...", pic::Open, [](Editor& e) { e.files->LoadButtonHit(); }},
    {Import, "Import", pic::Open, nullptr, nullptr, Menu::Import},
    {Save, "|US|uave File", pic::Save, [](Editor& e) { e.files->SaveButtonHit(); }, HasOwnScenes},
    {SaveAs, "Save |UA|us...", pic::SaveAs, [](Editor& e) { e.files->SaveAsHit(); }, HasOwnScenes},
    {CopyAs, "|UC|uopy As...", pic::CopyAs, [](Editor& e) { e.files->CopyAs(); }, HasOwnScenes},
    {.needs = Feature::Mail},
    {.command = Email, .text = "|UE|umail...", .picture = pic::CopyAs, .needs = Feature::Mail},
    {},
    {SaveScene, "Sa|Uv|ue Scene...", pic::SaveScene, [](Editor& e) { e.files->SaveChapterHit(); },
     HasOwnScenes},
    {LoadScenes, "|UL|uoad Scene(s)...", pic::LoadScene, [](Editor& e) { e.files->LoadChapterHit(); },
     IsUnlocked},
    {},
    {DumpScreen, "|UD|uump Screen", pic::DumpScreen, nullptr, nullptr, Menu::DumpScreen},
    {},
    {CreateMovie, "Create |UM|uovie", pic::CreateMovie, nullptr, HasOwnScenes, Menu::CreateMovie},
    {},
    {Publish, "|UP|uublish", pic::Publish, nullptr, HasScenes, Menu::Publish},
    {},
    {Preferences, "Pre|Uf|uerences...", pic::Preferences, HandlePreferencesWindow},
    {SuperUserPrefs, "Super|UU|user Properties...", pic::Preferences, OpenSuperUserWindow},
    {},
    {Exit, "E|Ux|uit", pic::Exit, [](Editor& e) { e.requests.exit = true; }},
};

constexpr MenuRow ImportRows[] = {
    {ImportPowerPoint, "|UP|uowerPoint...", pic::ImportSlides, [](Editor& e) { e.files->ImportPPT(); }},
};

constexpr MenuRow PublishRows[] = {
    {PublishSingleFile, "|US|uingle File...", pic::PublishFile, Ask<PublishType::SingleFile>},
    {PublishMultiFile, "|UM|uulti File...", pic::PublishFolder, Ask<PublishType::MultiFile>},
    {PublishExeFile, "|UE|uxe File...", pic::PublishProgram, Ask<PublishType::ExeFile>},
    {PublishCdMenu, "|UC|uD Menu...", pic::DiscMenu, Ask<PublishType::CdMenu>},
    {PublishWebSlides, "We|Ub|u Slides...", pic::WebSlides, Ask<PublishType::WebSlides>},
    {PublishTemplate, "|UT|uemplate", pic::Template, Ask<PublishType::Template>},
};

constexpr MenuRow DumpRows[] = {
    {DumpToFile, "|UF|uile...", pic::DumpToFile, CopyScreenToFile},
    {DumpToPrinter, "|UP|urinter...", pic::Printer, CopyScreenToPrinter},
};

constexpr MenuRow MovieRows[] = {
    {PresentationMovie, "|UP|uresentation...", pic::MovieOfPresentation,
     [](Editor& e) { e.requests.presentationMovie = true; }},
    {SceneMovie, "|US|ucene...", pic::MovieOfScene, [](Editor& e) { e.requests.sceneMovie = true; }},
};

constexpr MenuRow Edit[] = {
    {Undo, "|UU|undo", pic::Undo, [](Editor& e) { e.undo->Undo(); }, CanUndo},
    {Redo, "|UR|uedo", pic::Redo, [](Editor& e) { e.undo->Redo(); }, CanRedo},
    {Cut, "Cu|Ut|u", pic::Cut, [](Editor& e) { e.clipboard->Cut(); }, HasSelection},
    {Delete, "|UD|uelete", pic::Delete, [](Editor& e) { e.clipboard->Delete(); }, HasSelection},
    {Copy, "|UC|uopy", pic::Copy, [](Editor& e) { e.clipboard->Copy(); }, HasSelection},
    {Paste, "|UP|uaste", pic::Paste, [](Editor& e) { e.clipboard->Paste(); }, CanPaste},
    {},
    {SelectAll, "Select |UA|ull", pic::SelectAll, [](Editor& e) { e.selection->SelectAllActors(); },
     HasActors},
    {SelectNone, "DeSelect all |Ub|uut Current", pic::SelectNone,
     [](Editor& e) { e.selection->SelectNoActors(); }, IsInScene},
    {SelectFromList, "Select from |UL|uist...", pic::SelectFromList, ShowActorListWindow, HasActors},
    {},
    {RotateActor, "R|Uo|utate Actor", NoPicture, [](Editor& e) { e.selection->SetRotateActorMode(true); },
     IsOnModel},
    {},
    {ShowPresentationProperties, "Pr|Ue|usentation Properties...", pic::PresentationProperties,
     HandlePropertiesWindow, IsUnlocked},
    {ShowSceneProperties, "|US|ucene Properties...", pic::SceneProperties,
     [](Editor& e) { HandleScenePropertiesWindow(e); }, HasCurrentScene},
    {ShowActorProperties, "Actor Propert|Ui|ues...", pic::ActorProperties, HandleActorPropertiesWindow,
     HasSelected<1>},
};

constexpr MenuRow View[] = {
    {SceneView, "|US|ucene View", pic::SceneView, [](Editor& e) { e.scenes->EnterEditChapterView(); },
     IsUnlocked},
    {ActorView, "|UA|uctor View", pic::ActorView, [](Editor& e) { e.scenes->EnterEditActorView(); },
     HasCurrentScene},
    {},
    {PathOptions, "Path |UO|uptions", pic::PathOptions, nullptr, nullptr, Menu::PathOptions},
    {},
    {HideWindows, "|UH|uide Windows", pic::HideWindows, HideFloatingWindows},
    {},
    {ScrollOnEdges, "Scroll on |UE|udges", NoPicture, ToggleMenuEntry<ScrollOnEdges>},
    {ShowScrollBars, "Show Scroll|UB|uars", NoPicture, ToggleMenuEntry<ShowScrollBars>},
    {ShowMediaTime, "Show |UM|uedia Time", NoPicture, ToggleMenuEntry<ShowMediaTime>},
    {},
    // The underlined letter O is already used by the entry "Path Options", so U is the shortcut letter of
    // this entry.
    {ShowGrid, "Sh|Uo|uw Grid", NoPicture, ToggleMenuEntry<ShowGrid>, nullptr, {}, {}, u'u'},
    {SnapToGrid, "SnapTo|UG|urid", NoPicture, ToggleMenuEntry<SnapToGrid>},
    {},
    {LockBounds, "|UL|uock Bounds to Front", NoPicture, ToggleMenuEntry<LockBounds>},
    {},
    {ShowOnlySelected, "Show Only Selected A|Uc|utors", NoPicture,
     [](Editor& e) { e.selection->ToggleShowOnlySelectedActors(); }},
    {ShowSelectedPaths, "Show |UP|uaths of Selected Actors", NoPicture,
     [](Editor& e) { e.selection->ToggleShowSelectedActorsPaths(); }},
    {},
    {WindowToCanvas, "Resize |UW|uindow to Canvas", pic::WindowToCanvas, ResizeWindowToCanvas},
    {FullScreen, "|UF|uullScreen", NoPicture, ToggleEditorFullScreen},
};

constexpr MenuRow PathOptionRows[] = {
    {ShowPathShadow, "Show Path |US|uhadow", NoPicture, ToggleMenuEntry<ShowPathShadow>},
    {ShowPathTicks, "Show Path |UT|uicks", NoPicture, ToggleMenuEntry<ShowPathTicks>},
    {ShowEndPoints, "Show |UE|und Points", NoPicture, ToggleMenuEntry<ShowEndPoints>},
    {ShowSegmentTimes, "Show Segment T|Ui|umes", NoPicture, ToggleMenuEntry<ShowSegmentTimes>},
    {ShowSegmentTweens, "Show Segment T|Uw|ueens", NoPicture, ToggleMenuEntry<ShowSegmentTweens>},
};

constexpr MenuRow Insert[] = {
    {AddScene, "S|Uc|uene", pic::Scene, [](Editor& e) { e.scenes->AddChapterButton(NewScene::Ask); },
     IsUnlocked, Menu::Scene},
    {},
    {AddImage, "|UI|umage Actor...", pic::Image, [](Editor& e) { e.objectBar->ImageButtonHit(); }, IsInScene},
    {AddLastScene, "|UL|uast Scene Actor", pic::LastScene,
     [](Editor& e) { e.objectBar->LastSceneButtonHit(); }, IsInScene},
    {AddSound, "|US|uound Actor...", pic::Sound, [](Editor& e) { e.objectBar->SoundButtonHit(); }, IsInScene},
    {AddMedia, "|UM|uedia Actor...", pic::Media, [](Editor& e) { e.objectBar->MediaButtonHit(); }, IsInScene},
    {AddText, "|UT|uext Actor", pic::Text, [](Editor& e) { e.objectBar->TextButtonHit(); }, IsInScene},
    {Add3D, "3|Ud|u Actor...", pic::Model, [](Editor& e) { e.objectBar->ThreedButtonHit(); }, CanInsertModel},
    {AddButton, "|UB|uutton Actor", pic::Button,
     [](Editor& e) { e.objectBar->ControlButtonHit(ActorTypeCode::Button); }, IsInScene},
};

constexpr MenuRow SceneRows[] = {
    {AddBlankScene, "|UB|ulank Scene", pic::BlankScene,
     [](Editor& e) { e.scenes->AddChapterButton(NewScene::Blank); }},
    {AddSceneWithBackground, "Scene with Back|Ug|uround", pic::SceneWithBackground,
     [](Editor& e) { e.scenes->AddChapterButton(NewScene::Background); }},
    {AddSceneFromTemplate, "Scene from |UT|uemplate", pic::SceneFromTemplate,
     [](Editor& e) { e.scenes->AddChapterButton(NewScene::Template); }},
};

constexpr MenuRow PlayRows[] = {
    {Preview, "Pre|Uv|uiew", pic::PreviewScene, PreviewScene, HasScenes},
    {Play, "|UP|ulay", pic::Play, PlayPresentation, HasScenes},
};

constexpr MenuRow Layout[] = {
    {Align, "|UA|ulign", pic::Align, nullptr, HasSelected<2>, Menu::Align},
    {SpaceEvenly, "|US|upace Evenly", pic::Space, nullptr, HasSelected<3>, Menu::SpaceEvenly},
    {MakeSameSize, "|UM|uake Same Size", pic::SameSize, nullptr, CanSizeOthers, Menu::MakeSameSize},
    {Centre, "|UC|uenter", pic::Centre, nullptr, CanMove, Menu::Centre},
    {Flip, "|UF|ulip", pic::Flip, nullptr, CanMove, Menu::Flip},
};

constexpr MenuRow AlignRows[] = {
    {AlignToCurrentLeft, "To |UC|uurrent Actor Left", pic::ToCurrentLeft,
     [](Editor& e) { e.layout->AlignToCurrentLeft(); }},
    {AlignToCurrentRight, "To C|Uu|urrent Actor Right", pic::ToCurrentRight,
     [](Editor& e) { e.layout->AlignToCurrentRight(); }},
    {AlignToCurrentTop, "To Curr|Ue|unt Actor Top", pic::ToCurrentTop,
     [](Editor& e) { e.layout->AlignToCurrentTop(); }},
    {AlignToCurrentBottom, "To Curre|Un|ut Actor Bottom", pic::ToCurrentBottom,
     [](Editor& e) { e.layout->AlignToCurrentBottom(); }},
    {AlignToCurrentTopLeft, "To Current |UA|uctor Top/Left", pic::ToCurrentTopLeft,
     [](Editor& e) { e.layout->AlignToCurrentTopLeft(); }},
    {AlignToCurrentBottomRight, "To Current Act|Uo|ur Bottom/Right", pic::ToCurrentBottomRight,
     [](Editor& e) { e.layout->AlignToCurrentBottomRight(); }},
    {},
    {AlignLeft, "|UL|ueft", pic::AlignLeft, [](Editor& e) { e.layout->AlignLeft(); }},
    {AlignRight, "|UR|uight", pic::AlignRight, [](Editor& e) { e.layout->AlignRight(); }},
    {AlignTop, "|UT|uop", pic::AlignTop, [](Editor& e) { e.layout->AlignTop(); }},
    {AlignBottom, "|UB|uottom", pic::AlignBottom, [](Editor& e) { e.layout->AlignBottom(); }},
};

constexpr MenuRow SpaceRows[] = {
    {SpaceAcross, "|UA|ucross", pic::SpaceAcross, [](Editor& e) { e.layout->SpaceEvenlyAcross(); }},
    {SpaceDown, "|UD|uown", pic::SpaceDown, [](Editor& e) { e.layout->SpaceEvenlyDown(); }},
};

constexpr MenuRow SizeRows[] = {
    {SameWidth, "|UW|uidth", pic::SameWidth, [](Editor& e) { e.layout->MakeSameWidth(); }},
    {SameHeight, "|UH|ueight", pic::SameHeight, [](Editor& e) { e.layout->MakeSameHeight(); }},
    {SameSize, "|UB|uoth", pic::SameWidthAndHeight, [](Editor& e) { e.layout->MakeSameSize(); }},
};

constexpr MenuRow CentreRows[] = {
    {CentreHorizontally, "|UH|uorizontally", pic::Across, [](Editor& e) { e.layout->CentreHorizontally(); }},
    {CentreVertically, "|UV|uertically", pic::Down, [](Editor& e) { e.layout->CentreVertically(); }},
    {CentreBoth, "|UB|uoth", pic::AcrossAndDown, [](Editor& e) { e.layout->CentreBoth(); }},
};

constexpr MenuRow FlipRows[] = {
    {FlipHorizontally, "|UH|uorizontally", pic::Across, [](Editor& e) { e.layout->FlipHorizontally(); }},
    {FlipVertically, "|UV|uertically", pic::Down, [](Editor& e) { e.layout->FlipVertically(); }},
    {FlipBoth, "|UB|uoth", pic::AcrossAndDown, [](Editor& e) { e.layout->FlipBoth(); }},
};

constexpr MenuRow Tools[] = {
    {Report, "|UR|ueport...", pic::Report, OpenReportWindow, HasOwnScenes},
    {PrintScenes, "|UP|urint Scenes...", pic::PrintScenes, CreatePrintScenesWindow, HasOwnScenes},
    {},
    {ReloadImages, "Reload |UI|umages", pic::ReloadImages,
     [](Editor& e) {
         ReloadPictures(e);
         e.storyboard->RepaintThumbnails();
     },
     IsInScene},
    {.needs = Feature::ScriptWindow},
    {ScriptEditor,
     "Script |UE|uditor...",
     pic::ScriptEditor,
     OpenScripts,
     IsInScene,
     {},
     Feature::ScriptWindow},
    {},
    {DvEditor, "DV Editor", pic::NewSheet, OpenDvEditor, nullptr, {}, Feature::DvCommands},
    {ConvertImagesToAnim, "Convert Images to Anim", pic::NewSheet, [](Editor&) { ConvertToAnimImages(); }},
};

/// Menu entries that depend on the kind of the current actor. They get their texts when an actor is selected.
constexpr MenuRow ActorToolRows[] = {
    {ActorToImage, nullptr, NoPicture, [](Editor& e) { e.conversions->ConvertActorToImageActor({}, false); },
     HasVisibleActor},
    {ActorFrameAsImage, nullptr, NoPicture,
     [](Editor& e) { e.conversions->ConvertActorToImageActor({}, true); }, HasVisibleActor},
    {SaveActorAsImage, nullptr, NoPicture, [](Editor& e) { e.conversions->SaveActorAsImage(); },
     HasVisibleActor},
    {ActorToFrames, nullptr, NoPicture, [](Editor& e) { e.conversions->SaveMediaFrames(); }, HasVisibleActor},
    {ActorToAnim, nullptr, NoPicture, [](Editor& e) { e.conversions->ConvertMediaToAnim(); },
     HasVisibleActor},
};

constexpr MenuRow Help[] = {
    {HelpContents, "|UC|uontents...", pic::Manual, RequestHelpPage<HelpTopic::Contents>},
    {HelpHotKeys, "|UH|uotKeys...", pic::HotKeys, RequestHelpPage<HelpTopic::HotKeys>},
    {},
    {WebSite, "BrockLabs on the |UW|ueb...", pic::WebSite, RequestWebPage<WebPage::Site>,
     HasAddress<Site::Home>},
    {Forum, "BrockLabs For|Uu|um...", pic::Forum, RequestWebPage<WebPage::Forum>, HasAddress<Site::Forum>},
    {},
    {BugReport, "|US|uubmit a Bug Report...", pic::Report, RequestWebPage<WebPage::BugReport>},
    {},
    {HelpManual, "|UM|uanual...", pic::Manual, RequestWebPage<WebPage::Manual>},
    {HelpTutorial, "|UT|uutorial", pic::Manual, PlayTutorial},
    {},
    {About, "|UA|ubout...", pic::About, ShowAboutPresentation},
};

constexpr std::span<const MenuRow> Menus[] = {
    File,      Edit,       View,        Insert,     PlayRows,  Layout,         Tools,
    Help,      ImportRows, PublishRows, DumpRows,   MovieRows, PathOptionRows, SceneRows,
    AlignRows, SpaceRows,  SizeRows,    CentreRows, FlipRows,
};
static_assert(std::size(Menus) == MenuCount);

} // namespace

std::span<const MenuRow> MenuRowsOf(Menu menu) {
    return Menus[static_cast<size_t>(menu)];
}

const MenuRow* FindMenuRow(MenuCommand command) {
    static const auto known = [] {
        std::unordered_map<MenuCommand, const MenuRow*> rows;
        const auto add = [&rows](const MenuRow& row) { rows.emplace(row.command, &row); };
        for (const auto& menu : Menus) std::ranges::for_each(menu, add);
        std::ranges::for_each(ActorToolRows, add);
        return rows;
    }();
    const auto row = known.find(command);
    return row == known.end() ? nullptr : row->second;
}

const MenuRow* FindSubmenuEntry(Menu menu) {
    for (const auto& rows : Menus) {
        const auto found = std::ranges::find(rows, std::optional(menu), &MenuRow::opens);
        if (found != rows.end()) return &*found;
    }
    return nullptr;
}

bool IsAvailable(const MenuRow& row, const Editor& editor) {
    if (!row.action && !row.opens) return false; // an entry without a function or submenu is never available
    if (const auto offered = IsAvailableForText(row.command)) return *offered;
    return !row.available || row.available(editor);
}

} // namespace ambrel
