#include "editor/bars/font/TextureWindow.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/scene/FileFilters.h"
#include "engine/actors/Actor.h"
#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

namespace {

constexpr char NoFile[] = "Enter Filename here";
constexpr char NoActor[] = "(no actor)";
constexpr uint32_t AllAttributes =
    GI_TEXTURE_FLAG | GI_TEXTURE | GI_TEXTURE_NAME | GI_TEXTURE_X | GI_TEXTURE_Y;

GuiPtr<RadioObject> MakeRadio(GObject* window, double x, double y, const char* text, RadioObject* other) {
    namespace bank = picture::ControlBank;
    Bank* pictures = guiSettings.controlBank;
    return NewObject<RadioObject>(
        window, SmallBoxTags().Add(
                    {tag::X(x), tag::Y(y), tag::Text(text), RadioObject::NextInGroup(other),
                     RadioObject::SelectedNormal(pictures, bank::Checked),
                     RadioObject::SelectedHighlighted(pictures, bank::Checked.State(STATE_HIGHLIGHTED)),
                     RadioObject::SelectedPressed(pictures, bank::Checked.State(STATE_SELECTED))}));
}

} // namespace

bool TextureWindow::Init(const StyleWindowRow& row, double z, Listener listener) {
    if (!StyleWindow::Init(row, z, std::move(listener))) return false;
    constexpr double left = 10, right = 116, button = 19;
    constexpr double besideTick = 5; // width in pixels of the empty margin in the picture of the check mark
    constexpr double fileLine = 48, actorLine = 86, firstRadio = 116, radioStep = 20;
    const double inner = row.place.width - 2 * left;
    const auto tellAll = [this] { Tell(AllAttributes); };
    file_ = MakeTextField(this, 0, left, fileLine, inner - button - 3);
    captions_.push_back(MakeCaption(this, left, fileLine, "From File:", file_.get()));
    controls_.On(file_, {.changed = [this] { ApplyTextureFile(file_->GetText()); }});
    browse_ = MakePictureButton(this, {.x = left + inner - button,
                                       .y = fileLine,
                                       .picture = picture::ToolbarIconsBank::Browse,
                                       .toolTip = "Select image file"});
    controls_.On(browse_, {.released = [this] { QueueDeferredCall([this] { Browse(); }); }});
    captions_.push_back(MakeCaption(this, left, actorLine, "From Actor:"));
    actors_ = NewObject<ComboObject>(this, {tag::X(left), tag::Y(actorLine), tag::Width(100),
                                            tag::Height(GadgetHeight), ComboObject::Editable(false),
                                            tag::Font(guiSettings.fontName, guiSettings.smallFontSize)});
    const auto takeActor = [this] {
        fromActor_->SetCheckState(true);
        Tell(AllAttributes);
    };
    controls_.On(actors_, {.opening = [this] { FillActorList(); }, .chosen = takeActor});
    fromActor_ = MakeCheckBox(this, {.x = right, .y = actorLine, .text = "From Actor"});
    controls_.On(fromActor_, {.released = tellAll});
    if (!file_ || !browse_ || !actors_ || !fromActor_) return false;
    double y = firstRadio;
    for (size_t i = 0; i < directions_.size(); ++i, y += radioStep) {
        Direction& direction = directions_[i];
        direction.stretch = MakeRadio(this, right, y, i == 0 ? "Stretch X" : "Stretch Y", nullptr);
        direction.tile =
            MakeRadio(this, left - besideTick, y, i == 0 ? "Tile X" : "Tile Y", direction.stretch.get());
        if (!direction.tile) return false;
        controls_.On(direction.stretch, {.released = tellAll});
        controls_.On(direction.tile, {.released = tellAll});
    }
    actors_->SetListOpenListener(this);
    ClearTextureFile();
    SelectActorInList({});
    return true;
}

void TextureWindow::ClearTextureFile() {
    picture_ = nullptr;
    file_->SetText(NoFile);
}

// --- Showing the texture of the selected letters ---

void TextureWindow::FillActorList() {
    const WString chosen = actors_->GetEditText();
    actors_->DeleteAllRows();
    actors_->AddItem(NoActor);
    if (const VisionChapter* scene = editor_.currentChapter)
        for (const Actor* actor : scene->Actors())
            if (actor->TypeCode() != ActorTypeCode::Text && IsVisibleOnCanvas(*actor))
                actors_->AddItem(PlainTextToMarkup(actor->Name()));
    if (!actors_->SelectText(chosen)) actors_->SelectIndex(0);
}

void TextureWindow::SelectActorInList(const WString& name) {
    const WString& shown = name.IsEmpty() ? WString(NoActor) : name;
    if (actors_->GetEditText() == shown) return;
    FillActorList();
    if (!actors_->SelectText(shown)) actors_->SelectIndex(0);
}

WString TextureWindow::ActorName() const {
    return fromActor_->GetCheckState() && actors_->GetSelectedIndex() > 0 ? actors_->GetEditText()
                                                                          : WString();
}

void TextureWindow::ShowValues(const TextStyle& style) {
    if (!style.texture) return;
    fromActor_->SetCheckState(!style.textureName.IsEmpty());
    SelectActorInList(style.textureName);
    if (style.textureBitmap) {
        picture_ = style.textureBitmap;
        file_->SetText(PlainTextToMarkup(FileNameForDisplay(picture_->GetFileName())));
    }
    const bool tiled[] = {style.textureX, style.textureY};
    for (size_t i = 0; i < directions_.size(); ++i)
        (tiled[i] ? directions_[i].tile : directions_[i].stretch)->Select();
}

bool TextureWindow::HasRequiredSettings() const {
    return picture_ || !ActorName().IsEmpty();
}

void TextureWindow::CopySettingsTo(TextStyle& style) const {
    style.textureName = ActorName();
    style.textureBitmap = style.textureName.IsEmpty() ? picture_ : nullptr;
    style.texture = HasRequiredSettings();
    style.textureX = directions_[0].tile->IsSelected();
    style.textureY = directions_[1].tile->IsSelected();
}

// --- Changing the texture ---

void TextureWindow::Browse() {
    const WString chosen = FileRequester(
        {.title = "Select image file", .filters = ImageFileFilters(), .requester = "EditorTextureFile"});
    if (chosen.IsEmpty()) return;
    if (IsImageExtension(chosen))
        ApplyTextureFile(chosen);
    else
        DoRequester("File Error", "This file is not a valid Texture File");
}

void TextureWindow::ApplyTextureFile(const WString& typed) {
    if (typed.IsEmpty() || typed == WString(NoFile)) return;
    const WString fileName = AbsolutePath(WithBackslashes(typed));
    if (picture_ && picture_->GetFileName() == fileName) return;
    // The file name is stored in the markup of the text, where a quote would end it. So names with quotes
    // cannot be used.
    const bool canBeStored = fileName.Find(u'"') == WString::npos;
    const std::shared_ptr<Bitmap> picture = canBeStored ? TextureSource::Load(fileName) : nullptr;
    if (!picture) {
        ClearTextureFile();
        RequesterClass().Requester(canBeStored ? "Failed to Load Texture from file"
                                               : "Letters cannot have a picture with \" in its name.\n"
                                                 "Give the file or its folder another name.",
                                   0, "&Continue", "File Error");
        return;
    }
    picture_ = picture;
    file_->SetText(PlainTextToMarkup(FileNameForDisplay(fileName)));
    fromActor_->SetCheckState(false);
    Tell(AllAttributes);
}

} // namespace ambrel
