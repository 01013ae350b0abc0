#include "editor/windows/CrossFadeWindow.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "editor/bars/BarLook.h"
#include "editor/scene/Selection.h"
#include "engine/commands/data/Command.h"
#include "engine/commands/run/CrossFade.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/Format.h"
#include "engine/host/files/Folders.h"
#include "engine/presentation/VisionChapter.h"

#include <cmath>

namespace ambrel {

namespace {

using enum CommandField;

constexpr int64_t HardEdges = 1, FadesIn = 2;
constexpr int64_t EndlessPasses = -1;
constexpr int MapWidth = 128, MapHeight = 96;

/// Returns the text that describes the command in the list of actions.
WString CaptionOf(const Command& command) {
    WString map;
    command.Text(AlphaMapFile).GetFileName(map);
    const int64_t passes = command.Number(Loops);
    return Format(".CrossFade %s,%hs%s,%hs,%0.2f", map.IsEmpty() ? WString("Plain") : map,
                  command.Number(FadeFlags) & HardEdges ? "Simple," : "",
                  passes < 0 ? WString("Endless") : WString(passes),
                  command.Number(FadeFlags) & FadesIn ? "In" : "Out", command.Real(Time));
}

/// Converts the map of a transition to a grey picture that is shown to the author. The map determines when
/// each pixel fades.
std::shared_ptr<Bitmap> PictureOf(const std::shared_ptr<Bitmap>& map) {
    auto picture = std::make_shared<Bitmap>();
    if (!map || !picture->Create({.width = MapWidth, .height = MapHeight})) return picture;
    const BitmapLock readLock(*map), writeLock(*picture);
    if (!readLock || !writeLock) return picture;
    for (int y = 0; y < MapHeight; ++y) {
        for (int x = 0; x < MapWidth; ++x) {
            const uint8_t grey =
                *map->GetPixelAddress(x * map->GetWidth() / MapWidth, y * map->GetHeight() / MapHeight);
            picture->SetPixelColour(x, y, Colour(grey, grey, grey));
        }
    }
    return picture;
}

} // namespace

CrossFadeWindow::~CrossFadeWindow() {
    StopEffectPreview();
    Uninitialise();
}

bool CrossFadeWindow::Init(double x, double y) {
    constexpr double width = 356, height = 196, margin = 12;
    constexpr double first = 50, second = 92, third = 128, last = 160;
    constexpr double left = 156, right = 256, small = 88;
    constexpr double besideTick = 5; // width in pixels of the empty margin in the picture of the check mark
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height),
                          tag::Z(depth::CrossFade), tag::Text("Crossfade Effect"), tag::Hidden(true),
                          tag::Resizable(false), CloseButton(true)}))
        return false;
    controls_.SetCloseButtonHandler([this] { owner_.closed(); });
    const auto take = [this] { ApplyEffectSettings(); };
    const auto caption = [this](double captionX, double gadgetY, const char* text,
                                GObject* control = nullptr) {
        captions_.push_back(MakeCaption(this, captionX, gadgetY, text, control));
    };

    caption(margin, first, "Alpha Map");
    map_ = NewObject<ImageObject>(
        this, {tag::X(margin), tag::Y(first), tag::Width(MapWidth), tag::Height(MapHeight)});
    mapName_ = MakeLabel(this, margin, last, "");
    chooseMap_ = MakePictureButton(
        this,
        {.x = margin + MapWidth - 19,
         .y = last,
         .picture = picture::EffectBank::ChooseMap,
         .toolTip = "Choose a picture. Its brightness decides in which order the pixels change"},
        LoadSkinBank("EffectBank.png"));
    controls_.On(chooseMap_, {.released = [this] { QueueDeferredCall([this] { ChooseAlphaMap(); }); }});
    caption(left, first, "Direction");
    direction_ = NewObject<ComboObject>(this, {tag::X(left), tag::Y(first), tag::Width(small),
                                               tag::Height(GadgetHeight), ComboObject::Editable(false),
                                               tag::Font(guiSettings.fontName, guiSettings.smallFontSize)});
    if (!map_ || !chooseMap_ || !direction_) return false;
    direction_->AddItem("Fade Out");
    direction_->AddItem("Fade In");
    controls_.On(direction_, {.chosen = take});
    time_ = MakeSpin(this, {.x = right,
                            .y = first,
                            .width = small,
                            .minimum = 0.1,
                            .maximum = 1000,
                            .step = 0.1,
                            .decimals = 2,
                            .toolTip = "Duration of one pass"});
    caption(right, first, "Seconds", time_.get());
    controls_.On(time_, {.changed = take});
    passes_ = MakeSpin(this, {.x = left,
                              .y = second,
                              .width = small,
                              .minimum = 1,
                              .maximum = 1000,
                              .toolTip = "Every other pass runs backwards"});
    caption(left, second, "Passes", passes_.get());
    controls_.On(passes_, {.changed = take});
    forEver_ = MakeCheckBox(this, {.x = right - besideTick, .y = second, .text = "Endless"});
    controls_.On(forEver_, {.released = take});
    hardEdges_ = MakeCheckBox(this, {.x = left - besideTick, .y = third, .text = "Simple, with hard edges"});
    controls_.On(hardEdges_, {.released = take});
    preview_ = NewObject<ButtonObject>(this, {tag::X(width - margin - small), tag::Y(last), tag::Width(small),
                                              tag::Height(GadgetHeight), tag::Text("Preview"),
                                              tag::ToolTip("Play the effect on the actor in the scene")});
    controls_.On(preview_, {.released = [this] { PlayEffectPreview(); }});
    return time_ && passes_ && forEver_ && hardEdges_ && preview_;
}

void CrossFadeWindow::SetDefaults(Command& command) {
    command.Set(FadeFlags, FadesIn);
    command.Set(Loops, 1);
    command.Set(Time, 1.0);
    command.Set(Configured, 1);
    command.Set(CommandField::Caption, CaptionOf(command));
}

void CrossFadeWindow::SetDirection(Command& command, bool fadesIn) {
    const int64_t otherFlags = command.Number(FadeFlags) & ~FadesIn;
    command.Set(FadeFlags, fadesIn ? otherFlags | FadesIn : otherFlags);
    command.Set(CommandField::Caption, CaptionOf(command));
}

/// Returns the settings of the command. If the author has not changed any, returns the default settings.
std::optional<Command> CrossFadeWindow::Settings() const {
    const Command* command = owner_.command();
    if (!command) return {};
    Command settings = *command;
    if (!settings.Flag(Configured)) SetDefaults(settings);
    return settings;
}

void CrossFadeWindow::ShowValues() {
    const std::optional<Command> command = Settings();
    if (!command) return;
    const MessageBlock block;
    const int64_t flags = command->Number(FadeFlags);
    const int64_t passes = command->Number(Loops);
    direction_->SelectIndex(flags & FadesIn ? 1 : 0);
    time_->ShowUnlimitedValue(command->Real(Time));
    passes_->ShowUnlimitedValue(passes < 0 ? 1 : static_cast<double>(passes));
    passes_->SetEnabled(passes >= 0);
    forEver_->SetCheckState(passes < 0);
    hardEdges_->SetCheckState((flags & HardEdges) != 0);
    ShowAlphaMap(command->Text(AlphaMapFile));
}

void CrossFadeWindow::ShowAlphaMap(const WString& file) {
    map_->ShowBitmap(PictureOf(LoadAlphaMap(file)));
    WString name;
    file.GetFileName(name);
    SetLabelText(*mapName_, name.IsEmpty() ? WString("Plain") : PlainTextToMarkup(name.AbbreviatePath(14)));
}

void CrossFadeWindow::Read(Command& command) const {
    command.Set(FadeFlags, (direction_->GetSelectedIndex() == 1 ? FadesIn : 0) |
                               (hardEdges_->GetCheckState() ? HardEdges : 0));
    command.Set(Time, time_->GetValue());
    command.Set(Loops, forEver_->GetCheckState() ? EndlessPasses
                                                 : static_cast<int64_t>(std::llround(passes_->GetValue())));
    command.Set(Configured, 1);
    command.Set(CommandField::Caption, CaptionOf(command));
}

void CrossFadeWindow::ApplyEffectSettings() {
    Read(*owner_.command());
    passes_->SetEnabled(!forEver_->GetCheckState());
    owner_.changed();
}

void CrossFadeWindow::ChooseAlphaMap() {
    const WString file = FileRequester({.title = "Select Alpha Map",
                                        .firstFolder = ProgramFolders().runPath + "gfx\\alphas\\",
                                        .filters = {{"Image Files", "*.png;*.bmp;*.jpg"}},
                                        .requester = "EffectFile"});
    Command* command = owner_.command();
    if (file.IsEmpty() || !command) return;
    command->Set(AlphaMapFile, file);
    Read(*command);
    owner_.changed();
    ShowAlphaMap(file);
}

void CrossFadeWindow::Hide() {
    StopEffectPreview();
    WindowObject::Hide();
}

// --- Preview of the transition ---

void CrossFadeWindow::PlayEffectPreview() {
    StopEffectPreview();
    const std::optional<Command> command = Settings();
    const Actor* actor =
        command ? editor_.currentChapter->FindActorByName(command->Text(ActorName)) : nullptr;
    GObject* object = actor ? actor->FirstObject() : nullptr;
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    if (!look) return;
    const bool hardEdges = command->Number(FadeFlags) & HardEdges;
    look->SetAlphaMapBitmap(LoadAlphaMap(command->Text(AlphaMapFile)));
    look->SetFadeFlags(hardEdges ? FADE_NO_BACKDROP : 0);
    look->SetFadeEnabled(true);
    previewed_ = object;
    previewStart_ = static_cast<double>(FrameStartTime);
    constexpr int period = 16;
    GetOrCreateTimer().Start(period);
    TimerProc();
}

void CrossFadeWindow::StopEffectPreview() {
    if (HasTimer()) GetOrCreateTimer().Stop();
    GObject* object = previewed_.Get();
    previewed_ = nullptr;
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    if (!look) return;
    look->SetFadeEnabled(false);
    look->SetFadeFlags(0);
    look->SetAlphaMapBitmap(nullptr);
    object->Invalidate();
}

void CrossFadeWindow::TimerProc() {
    const std::optional<Command> command = Settings();
    GObject* object = previewed_.Get();
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    const double passes =
        command ? (static_cast<double>(FrameStartTime) - previewStart_) / (1000 * command->Real(Time)) : 0;
    // How many times the preview shows the transition. If the transition repeats forever, it is shown twice.
    const double wanted =
        command && command->Number(Loops) >= 0 ? static_cast<double>(command->Number(Loops)) : 2;
    if (!look || !command || !(passes < wanted)) return StopEffectPreview();
    const double part = passes - std::floor(passes);
    const bool backwards =
        (std::fmod(std::floor(passes), 2) != 0) != ((command->Number(FadeFlags) & FadesIn) != 0);
    look->SetFadePosition(backwards ? 1 - part : part);
    object->Invalidate();
}

} // namespace ambrel
