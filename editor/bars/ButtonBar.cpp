#include "editor/bars/ButtonBar.h"

#include "editor/Editor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/ButtonActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

constexpr double Row = 22;
constexpr const char* StateNames[] = {"State (Normal)", "State (Highlight)", "State (Selected)"};
constexpr const char* StateLetters[] = {"|BN", "|BH", "|BS"};
constexpr const char* StateToolTips[] = {"Normal", "Highlight", "Selected"};

/// Gives new buttons the same appearance as the buttons of the editor.
void SetDefaultAppearances() {
    int state = 0;
    for (ButtonStateAppearance& appearance : ButtonAppearances::DefaultButtonAppearances()) {
        const FX look(style::Button + state++);
        appearance.highColour = look.GetFrameColour4();
        appearance.lowColour = look.GetFrameColour2();
        appearance.insideColour = look.GetBackColour();
        appearance.imageFile.Clear();
        appearance.text = "Button";
        appearance.format = "|F'Tahoma'12:|CFFFFFF|e00|g00|A";
    }
}

} // namespace

bool ButtonBar::Init() {
    stateText_ = MakeCaption(this, 7, Row, StateNames[STATE_NORMAL]);
    for (int state = 0; state < 3; ++state) {
        states_.push_back(NewObject<LatchButton>(
            this, {tag::X(7 + 26 * state), tag::Y(Row), tag::Width(20), tag::Height(GadgetHeight),
                   tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Compact(true),
                   tag::Text(StateLetters[state]), tag::ToolTip(StateToolTips[state])}));
        controls_.On(states_.back(), {.released = [this, state] { SetEditState(state); }});
    }

    image_ = MakeTextField(this, 0, 108, Row, 200);
    AddCaption(108, Row, "Image filename", image_.get());
    controls_.On(image_, {.changed = [this] { ApplyImageFile(WithBackslashes(image_->GetText())); }});
    browse_ = MakeTextButton(this, 310, Row, 20, "...", "Select button image file");
    controls_.On(browse_, {.released = [this] { ChooseImageFile(); }});
    useImage_ = MakeCheckBox(this, {.x = 342, .y = Row, .toolTip = "Show this image"});
    AddCaption(342, Row, "Use", useImage_.get());
    // Ticking the box lets the author choose a picture. Unticking it removes the picture, and the button is
    // then drawn with a frame.
    controls_.On(useImage_, {.released = [this] {
                     useImage_->GetCheckState() ? ChooseImageFile() : ChangeImage({});
                     ShowValues();
                 }});

    using Take = void (*)(ButtonStateAppearance&, const Colour&);
    const auto swatch = [this](double x, const char* caption, Take take) {
        AddCaption(x, Row, caption);
        auto made = MakeColourButton(this, x, Row, 32);
        const auto change = [this, take, button = made.get()] {
            Change(button, state_, state_,
                   [&](ButtonStateAppearance& appearance) { take(appearance, button->GetColour()); });
            ShowValues();
        };
        controls_.On(made, {.changing = change, .changed = change});
        return made;
    };
    light_ = swatch(378, "Light", [](ButtonStateAppearance& appearance, const Colour& colour) {
        appearance.highColour = colour;
    });
    dark_ = swatch(416, "Dark", [](ButtonStateAppearance& appearance, const Colour& colour) {
        appearance.lowColour = colour;
    });
    inside_ = swatch(454, "Inside", [](ButtonStateAppearance& appearance, const Colour& colour) {
        if (colour == appearance.insideColour) return;
        appearance.insideColour = colour;
        appearance.lowColour = colour.Scaled(0.5);
        appearance.highColour = colour.Scaled(1.5);
    });
    text_ = MakeTextField(this, 0, 500, Row, 170);
    AddCaption(500, Row, "Text", text_.get());
    // Called when the author has finished typing the caption. Until then, he can cancel typing, which
    // restores the old caption.
    const auto keepText = [this] {
        ApplyCaption();
        editor_.undo->EndDiscardableChanges(true);
    };
    controls_.On(text_, {.focused = [this] { editor_.undo->BeginDiscardableChanges(); },
                         .changing = [this] { ApplyCaption(); },
                         .changed = keepText,
                         .takenBack = [this] { editor_.undo->EndDiscardableChanges(false); }});
    SetDefaultAppearances();
    return true;
}

ButtonActor* ButtonBar::CurrentButton() const {
    return CurrentActor<ButtonActor>();
}

void ButtonBar::SetEditState(int state) {
    state_ = state;
    SetLabelText(*stateText_, StateNames[state]);
    ShowValues();
}

void ButtonBar::ShowValues() {
    const ButtonActor* actor = CurrentButton();
    if (!IsVisible() || !actor) return;
    for (int state = 0; state < 3; ++state) states_[state]->ShowAsPressed(state == state_);
    const ButtonStateAppearance& appearance = actor->GetStateAppearance(state_);
    text_->SetText(PlainTextToMarkup(StripFormatCodes(appearance.text)));
    image_->SetText(PlainTextToMarkup(FileNameForDisplay(appearance.imageFile)));
    useImage_->SetCheckState(!appearance.imageFile.IsEmpty());
    light_->SetColour(appearance.highColour);
    dark_->SetColour(appearance.lowColour);
    inside_->SetColour(appearance.insideColour);
}

bool ButtonBar::Change(const GObject* gadget, int first, int last,
                       const std::function<void(ButtonStateAppearance&)>& change) {
    ButtonActor* actor = CurrentButton();
    if (!actor) return false;
    bool differs = false;
    std::array<ButtonStateAppearance, 4> wanted;
    for (int state = first; state <= last; ++state) {
        wanted[state] = actor->GetStateAppearance(state);
        change(wanted[state]);
        differs |= wanted[state] != actor->GetStateAppearance(state);
    }
    // Do not create an undo step if the value has not changed. This happens when the author leaves a gadget,
    // because it then reports its last value again.
    if (!differs) return false;
    StoreSettingsForUndo(*actor, gadget);
    for (int state = first; state <= last; ++state) actor->SetStateAppearance(state, wanted[state]);
    UpdateAfterActorChange();
    UseAsModel(*actor);
    UpdateNewButtonDefaults();
    return true;
}

void ButtonBar::UpdateNewButtonDefaults() {
    const Actor* model = model_ ? FindActorBySerial(*editor_.presentation, model_) : nullptr;
    if (!model) return;
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
        ButtonStateAppearance& look = ButtonAppearances::DefaultButtonAppearances()[state];
        const WString text = look.text;
        look = static_cast<const ButtonActor*>(model)->GetStateAppearance(state);
        look.text = text;
    }
    // The button may grow or shrink along its path, so use its largest size.
    newSize_ = {};
    const StepPath& path = *model->FirstPath();
    for (int point = 1; point < path.GetLastPointIndex(); ++point) {
        const Vector3 size = path.GetSize(point);
        // With a depth, new buttons would be drawn behind other actors.
        if (size.x * size.y > newSize_.x * newSize_.y) newSize_ = {size.x, size.y, 0};
    }
    newSizeScale_ = NewActorScale(*editor_.presentation);
}

void ButtonBar::ResizeNewButton(ButtonActor& button) const {
    const double factor = NewActorScale(*editor_.presentation) / newSizeScale_;
    Vector3 size = newSize_;
    size *= factor;
    size.x = std::min(size.x, button.Host().CanvasWidth());
    size.y = std::min(size.y, button.Host().CanvasHeight());
    size.RoundToInt();
    StepPath& path = *button.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), size);
    button.insertedSize = size;
    if (factor != 1) button.ScaleLetters(factor);
}

void ButtonBar::ApplyCaption() {
    const WString text = PlainTextToMarkup(text_->GetText());
    Change(text_.get(), STATE_NORMAL, STATE_DISABLED,
           [&](ButtonStateAppearance& appearance) { appearance.text = text; });
}

void ButtonBar::ChangeImage(const WString& fileName) {
    ButtonActor* actor = CurrentButton();
    if (!actor) return;
    const UndoHistory::OneStep whole(*editor_.undo);
    const bool isNormal = state_ == STATE_NORMAL;
    const WString former = actor->GetStateAppearance(state_).imageFile;
    const bool isChanged =
        Change(nullptr, state_, isNormal ? STATE_SELECTED : state_, [&](ButtonStateAppearance& appearance) {
            if (fileName.IsEmpty() || appearance.imageFile.IsEmpty() || appearance.imageFile == former)
                appearance.imageFile = fileName;
        });
    if (!isChanged || !isNormal || fileName.IsEmpty()) return;
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, *actor);
    SceneActors::FitNewButtonToPicture(*actor);
}

void ButtonBar::ApplyImageFile(const WString& fileName) {
    if (!fileName.IsEmpty() && (!FileExists(fileName) || !VeltroGUI::loadBitmap(AbsolutePath(fileName)))) {
        PostNotification({.message = "This picture does not exist, or cannot be read:\n" +
                                     PlainTextToMarkup(FileNameForDisplay(fileName)),
                          .buttons = "Continue",
                          .title = "Button Image Error",
                          .width = 350,
                          .height = 150});
    } else if (!fileName.IsEmpty()) {
        ChangeImage(AbsolutePath(fileName));
    }
    ShowValues();
}

void ButtonBar::ChooseImageFile() {
    WString fileName;
    if (editor_.actors->SelectButtonImageFile(fileName)) ApplyImageFile(fileName);
}

} // namespace ambrel
