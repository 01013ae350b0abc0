#include "editor/menus/ObjectBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarLook.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBarTips.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/shell/Desk.h"
#include "editor/shell/FeatureFlags.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

namespace bank = picture::ActorBank;

/// Id of the menu entry that inserts a window. The ids of all other entries are MenuCommands.
constexpr int AddWindow = 3016;

struct InsertionRow {
    MenuCommand command;
    const char* caption;
    PictureCell picture;
    const char* toolTip;
    /// Kinds of files that this actor can show, as bits of `filegroup`.
    uint8_t files = 0;
};
constexpr InsertionRow InsertionRows[] = {
    {MenuCommand::AddImage, "Image", bank::Image, insertiontip::Image, filegroup::Picture},
    {MenuCommand::AddSound, "Sound", bank::Sound, insertiontip::Sound},
    {MenuCommand::AddMedia, "Media", bank::Media, insertiontip::Media,
     filegroup::Media & ~filegroup::PlayedPicture},
    {MenuCommand::AddText, "Text", bank::Text, insertiontip::Text},
    {MenuCommand::Add3D, "3d", bank::Model, insertiontip::Model, filegroup::Model},
    {MenuCommand::AddButton, "Button", bank::Button, insertiontip::Button},
};

WString ToolTipOf(const InsertionRow& row) {
    return row.files ? row.toolTip + FileFormatsText(row.files) : WString(row.toolTip);
}

void Offer(ChoiceButtonObject& button, int id, const PictureCell& picture, const char* toolTip) {
    button.AddChoice({.kind = MenuEntry::Image,
                      .id = id,
                      .icon = {LoadSkinBank("ActorBank.png"), picture},
                      .toolTip = toolTip});
    button.SetCaptionFixed(true);
    // The button does not open its menu itself. It only reports clicks: the left button inserts an actor, the
    // right one opens the menu.
    button.SetReportsClicksOnly(true);
}

constexpr Colour Black(0, 0, 0), White(255, 255, 255);

/// Returns the background colour of a text. Black means that it has none.
Colour BackgroundOf(const TextActor& text) {
    return text.GetTextObject()->GetFormattingAtCaret().backColour;
}

/// Returns how much light a colour gives, from 0 for black to 1 for white.
double LuminanceOf(const Colour& colour) {
    const auto light = [](int channel) { return std::pow(channel / 255.0, 2.2); };
    return 0.21 * light(colour.Red()) + 0.72 * light(colour.Green()) + 0.07 * light(colour.Blue());
}

/// Returns the average luminance of the background of this text.
double LuminanceBehind(Editor& editor, const TextActor& text) {
    constexpr int across = 24, down = 6;
    if (const Colour own = BackgroundOf(text); own != Black) return LuminanceOf(own);
    const PresentationProperties& properties = editor.presentation->properties;
    const int width = properties.canvasWidth, height = properties.canvasHeight;
    Bitmap scene;
    if (!scene.Create({.width = width, .height = height})) return 0;
    // Letters cover only a small part of their place, so leave out texts without a background.
    std::vector<GObject*> letters;
    for (Actor* actor : editor.currentChapter->Actors()) {
        GObject* object = actor->FirstObject();
        if (actor->TypeCode() == ActorTypeCode::Text && object && !object->TestFlags(FLAG_SUPPRESSED) &&
            BackgroundOf(static_cast<const TextActor&>(*actor)) == Black)
            letters.push_back(object);
    }
    for (GObject* object : letters) object->SetFlags(FLAG_SUPPRESSED);
    PaintCanvas(editor, scene);
    for (GObject* object : letters) object->ClearFlags(FLAG_SUPPRESSED);
    const BitmapLock lock(scene);
    const Rect& place = text.FirstObject()->GetPlacement();
    double sum = 0;
    for (int i = 0; i < across * down; ++i) {
        const double x = place.x + place.width * (i % across + 0.5) / across;
        const double y = place.y + place.height * (i / across + 0.5) / down;
        sum += LuminanceOf(scene.GetPixelColour(std::clamp(static_cast<int>(x), 0, width - 1),
                                                std::clamp(static_cast<int>(y), 0, height - 1)));
    }
    return sum / (across * down);
}

/// Returns the colour for a new text, whose style is copied from the last one. Keeps the colour of the last
/// text if it is readable here. Otherwise, returns white or black.
Colour ReadableColour(Editor& editor, const TextActor& text, const TextStyle& style) {
    if (style.outline) return style.textColour; // the outline makes letters readable everywhere
    const double background = LuminanceBehind(editor, text);
    const auto isReadable = [background](const Colour& colour) {
        constexpr double leastContrast = 2.5;
        constexpr double reflection = 0.05; // light that even the black parts of a screen reflect
        const auto [dark, light] = std::minmax({LuminanceOf(colour), background});
        return (light + reflection) / (dark + reflection) >= leastContrast;
    };
    // Do not keep black where white is readable, because white is then even easier to read.
    if (style.textColour != Black && isReadable(style.textColour)) return style.textColour;
    return isReadable(White) ? White : Black;
}

} // namespace

bool ObjectBar::Init() {
    const FX look = ToolBarStyle(picture::ToolbarBank::TitleBar);
    constexpr double height = 47, buttonSize = 30, gap = 3;
    constexpr double width = 2 * gap + std::size(InsertionRows) * (buttonSize + gap);
    if (!Create(nullptr,
                {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height), tag::Z(depth::Bars),
                 tag::Align(align::Y(Edge::Far, Edge::Near), editor_.toolButtonsBar.get()), tag::Look(&look),
                 tag::Resizable(false), tag::DragBar(false), tag::Boxed(true), tag::Shadow(true)}))
        return false;
    double x = gap;
    for (const InsertionRow& row : InsertionRows) {
        buttons_.push_back(NewObject<ChoiceButtonObject>(
            this,
            TagList{tag::X(x), tag::Y(2), tag::Width(buttonSize), tag::Height(buttonSize),
                    tag::Id(static_cast<int>(row.command)), tag::ToolTip(ToolTipOf(row)), tag::Boxed(true)}
                .Add(tag::PictureOptionsForStates(LoadSkinBank("ActorBank.png"), row.picture))));
        controls_.On(buttons_.back(), ActionsOf(row.command));
        captions_.push_back(NewObject<LabelObject>(
            this, {tag::X(0), tag::Y(0), tag::Text(WString("|S0101000000") + row.caption),
                   tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                   LabelObject::Control(buttons_.back().get()),
                   tag::Align(align::X(Edge::Centre, Edge::Centre) | align::Y(Edge::Far, Edge::Near),
                              buttons_.back().get())}));
        if (!buttons_.back() || !captions_.back()) return false;
        if (row.command == MenuCommand::Add3D && !veltro3D) {
            buttons_.back()->SetToolTip(insertiontip::NoModel + FileFormatsText(filegroup::Model));
            buttons_.back()->Disable();
        }
        if (row.command == MenuCommand::AddImage)
            Offer(*buttons_.back(), static_cast<int>(MenuCommand::AddLastScene), bank::LastScene,
                  insertiontip::LastScene);
        if (row.command == MenuCommand::AddButton && IsFeatureEnabled(Feature::NewActors))
            Offer(*buttons_.back(), AddWindow, bank::Window, insertiontip::Window);
        x += buttonSize + gap;
    }
    editor_.desk->barList.push_back(this);
    Hide();
    return true;
}

ControlActions ObjectBar::ActionsOf(MenuCommand command) {
    // Inserts an actor. Ignores the second click of a double click, because it would insert a second actor at
    // the same position.
    const auto insert = [this, command] {
        if (!std::exchange(doubleClicked_, false)) QueueMenuCommand(editor_, command);
    };
    const auto insertOther = [this](int entry) {
        if (entry == AddWindow)
            QueueDeferredCall([this] { ControlButtonHit(ActorTypeCode::Window); });
        else
            QueueMenuCommand(editor_, static_cast<MenuCommand>(entry));
    };
    return {.released = insert,
            // Do nothing, because a right click only opens the menu. It must not insert an actor.
            .rightReleased = [] {},
            .doubleClicked = [this] { doubleClicked_ = true; },
            .menuUsed = insertOther};
}

// --- Inserting actors ---

Actor* ObjectBar::AddActor(ActorTypeCode kind, const WString& content) {
    const WaitCursorGuard wait;
    Actor* actor = editor_.actors->AddActor(kind, content);
    if (!actor) LogPrintfLn("failed to insert an actor of kind %d", static_cast<int>(kind));
    return actor;
}

void ObjectBar::ImageButtonHit() {
    if (WString file; editor_.actors->SelectImageFile(file)) AddActor(ActorTypeCode::Image, file);
}

void ObjectBar::SoundButtonHit() {
    const WString file = FileRequester(
        {.title = "Select Sound file", .filters = MusicFileFilters(), .requester = "EditorSoundFile"});
    if (file.IsEmpty()) return;
    if (SFXActor::IsSoundFile(file)) {
        AddActor(ActorTypeCode::Sound, file);
        return;
    }
    Actor* music = AddActor(ActorTypeCode::Media, file);
    if (!music) return;
    ToolsFor(music).loop(*music) = false;
    music->ApplySettings();
    editor_.selection->UpdateActorDisplay(*music);
    PostNotification(
        {"Sound actors can only play wav files.\nThis file was inserted as a Media actor.", "Ok", "Sound"});
}

void ObjectBar::MediaButtonHit() {
    if (WString file; editor_.actors->SelectMediaFile(file)) AddActor(ActorTypeCode::Media, file);
}

void ObjectBar::ThreedButtonHit() {
    if (WString file; editor_.actors->Select3DFile(file)) AddActor(ActorTypeCode::Threed, file);
}

void ObjectBar::TextButtonHit() {
    const auto* actor = static_cast<const TextActor*>(AddActor(ActorTypeCode::Text, "Text Actor"));
    // Select the default text, so that typing replaces it.
    if (TextObject* text = actor ? actor->GetTextObject() : nullptr) {
        GlyphInfo look = text->GetFormattingAtCaret();
        look.changed = GI_TEXT_COLOUR;
        look.style.textColour = ReadableColour(editor_, *actor, look.style);
        text->SetRangeAttributes(look);
        text->EnterEditFocus();
        text->SelectAll();
    }
}

void ObjectBar::LastSceneButtonHit() {
    AddActor(ActorTypeCode::LastScene, "Last Scene");
}

void ObjectBar::ControlButtonHit(ActorTypeCode kind) {
    if (!AddActor(kind, "New Control") || kind != ActorTypeCode::Button) return;
    editor_.bars->OpenPage(Page::States);
    editor_.bars->button->OfferCaptionText();
}

} // namespace ambrel
