#include "engine/actors/TextActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/commands/data/PlayState.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <utility>

namespace ambrel {

namespace {

constexpr char16_t newText[] = u"Text Actor";
constexpr int textId = 1234567;
constexpr Colour Black(0, 0, 0);
constexpr uint32_t BoxChunk = ChunkId("TBOX");

Vector3 SizeOf(const TextObject& text) {
    return {text.GetWidth(), text.GetHeight(), 0};
}

bool HasLetters(const TextObject& text) {
    return text.GetText().View().find_first_not_of(u' ') != WString::npos;
}

/// True if the text has a size that was not calculated from its letters. The program must then not adapt the
/// size to the letters.
bool HasSizeOfItsOwn(const TextObject& text, const Vector3& size) {
    constexpr double FontsDiffer = 0.1, Rounding = 0.05;
    if (text.GetTextFitMode() == TextObject::Fit::TextToBox || !HasLetters(text)) return true;
    // If width and height were scaled by the same factor, this was probably done to fit the text to another
    // canvas size. Such a size must be kept.
    const double wide = size.x / text.GetWidth(), high = size.y / text.GetHeight();
    return std::abs(high - 1) > FontsDiffer && std::abs(wide / high - 1) < Rounding;
}

/// True if the text looks the same when its font sizes are multiplied by `factor` as when its picture is
/// enlarged. This is not so e.g. for tabs, because their positions are given in pixels.
bool CanScaleLetters(const TextObject& text, double factor) {
    if (text.GetTextFitMode() == TextObject::Fit::TextToBox || !HasLetters(text)) return false;
    const auto scales = [factor](const TextGlyph& glyph) {
        const TextStyle& style = *glyph.style;
        return glyph.character != U'\t' && !style.textureX && !style.textureY &&
               style.font->Size() * factor <= FontList::LargestSize;
    };
    return std::ranges::all_of(text.GetDocument().lines, [&scales](const TextLine& line) {
        return std::ranges::all_of(line.glyphs, scales);
    });
}

} // namespace

WString TextActor::DefaultTextMarkup = u"|F'Arial'60:|CFFFFFF|c000000";

TextActor::TextActor(SceneHost& host) : Actor(ActorTypeCode::Text, host) {
    sizeLocked = true;
}

std::unique_ptr<Actor> TextActor::Clone() const {
    std::unique_ptr<TextActor> copy(new TextActor(*this));
    copy->text_ = Text();
    copy->CopyObjectsFrom(*this);
    return copy;
}

bool TextActor::CreateTextObject(StepPath* path) {
    text_ = Text();
    if (text_.markup.IsEmpty() || text_.markup == newText)
        text_ = {.markup = DefaultTextMarkup + newText, .anchor = TextObject::Anchor::Centre};
    textObject_ = NewObject<TextObject>(
        Host().View(), {tag::X(20), tag::Y(200), tag::Z(depth::HiddenTexts), TextObject::Editable(true),
                        tag::Boxed(true), TextObject::Multiline(true), tag::UseSourceKey(true),
                        TextObject::DoubleClickEdits(true), tag::BackColour(Black), tag::SourceKey(Black),
                        TextObject::AutoSizes(true), tag::Suppressed(true), tag::Id(textId)});
    if (!textObject_) return false;
    textObject_->SetEditedText(text_);
    if (path) {
        path->ReplaceOldSizeCodes(SizeOf(*textObject_));
        ScalePathToInstalledFonts(*path);
    }
    return true;
}

GObject* TextActor::MakeActorStepGObject(VisionStep& step) {
    if (!CreateTextObject(step.GetPath())) return nullptr;
    auto image = NewObject<ImageObject>(
        Host().View(),
        {tag::X(20), tag::Y(200), tag::Width(textObject_->GetWidth()), tag::Height(textObject_->GetHeight()),
         tag::Z(depth::Actors), tag::UseSourceKey(true), tag::BackColour(Black), tag::SourceKey(Black),
         tag::AlwaysRedraw(true), tag::Id(textId), tag::Dead(noMessaging)});
    if (!image) return nullptr;
    textObject_->SetDisplayOnImage(image.get());
    textObject_->Refresh();
    return AddObjectAtCanvasCentre(step, std::move(image), Host());
}

/// True if there is a control point at which the text lies between the left and right edges of the canvas,
/// but would reach beyond them if its size were multiplied by `factor`.
bool TextActor::GrowsBeyondCanvas(const StepPath& path, double factor) const {
    for (int point = 1; point < path.GetLastPointIndex(); ++point) {
        const double width = path.GetSize(point).x, growth = width * (factor - 1);
        const double left = path.GetPosition(point).x - width / 2, room = Host().CanvasWidth() - left;
        const double grownLeft = left - growth * textObject_->TextAnchorPosition().x;
        const bool wasInside = left >= 0 && width <= room;
        if (wasInside && (grownLeft < 0 || grownLeft + width + growth > Host().CanvasWidth())) return true;
    }
    return false;
}

/// The fonts of this computer may give the text another size than where it was saved. The actor's path stores
/// the size of the text. Changes it by the same factor, so that the letters are not stretched. Wrapped texts
/// keep their lines if there is enough room on the canvas.
void TextActor::ScalePathToInstalledFonts(StepPath& path) {
    const Vector3 written = std::exchange(size_, {});
    if (written.x <= 0 || written.y <= 0 || textObject_->GetTextFitMode() == TextObject::Fit::TextToBox)
        return;
    if (textObject_->GetTextFitMode() == TextObject::Fit::WordWrap &&
        GrowsBeyondCanvas(path, textObject_->GetWidth() / written.x))
        textObject_->RewrapText();
    path.ScaleSizes({textObject_->GetWidth() / written.x, textObject_->GetHeight() / written.y, 1},
                    textObject_->TextAnchorPosition());
}

void TextActor::FitPathToLetters() {
    // If the size stored in the path differs from the calculated size of the text by at most this number of
    // pixels, it is replaced with the calculated size. Otherwise, the letters would be scaled slightly, which
    // looks poor.
    constexpr double Near = 20;
    const auto fit = [](double& size, double text) {
        if (std::abs(size - text) <= Near + Tolerance) size = text;
    };
    StepPath& path = *FirstPath();
    for (int point = 0; point < path.PointCount(); ++point) {
        if (path.GetPointEvent(point)->keyed & property::Size)
            // Do not change a size that the author has chosen.
            continue;
        Vector3 size = path.GetSize(point);
        if (HasSizeOfItsOwn(*textObject_, size)) continue;
        fit(size.x, textObject_->GetWidth());
        fit(size.y, textObject_->GetHeight());
        path.SetSize(point, size);
    }
    path.EvaluateAll();
}

void TextActor::ScaleLetters(double factor) {
    // An empty text has no letters, only formatting codes for letters that are shown later. The object
    // created below would lose these codes.
    if (StripFormatCodes(GetText()).IsEmpty()) return;
    StepPath& path = *FirstPath();
    const bool isClosed = !textObject_;
    if (isClosed) {
        // The scene is not open, so there is no object that can measure the text. Create it meanwhile.
        if (!CreateTextObject(&path)) return;
        FitPathToLetters();
    }
    if (CanScaleLetters(*textObject_, factor)) {
        const Vector3 before = SizeOf(*textObject_);
        textObject_->ScaleLetters(factor);
        // Font sizes are whole numbers, so the text may not have grown exactly by the factor.
        path.ScaleSizes({textObject_->GetWidth() / (before.x * factor),
                         textObject_->GetHeight() / (before.y * factor), 1},
                        textObject_->TextAnchorPosition());
    }
    if (isClosed) SetNonGFXPurgeState(true);
}

std::function<void(TextActor&)> TextActor::SaveText() const {
    return [text = Text(), size = size_](TextActor& actor) {
        if (actor.textObject_) return actor.textObject_->SetEditedText(text);
        actor.text_ = text;
        actor.size_ = size;
    };
}

bool TextActor::ChangeText(const WString& text) {
    if (!textObject_) return true;
    TextObject::EditedText changed{.markup = textObject_->GetFirstStyleMarkup() + text,
                                   .fit = textObject_->GetTextFitMode(),
                                   .anchor = textObject_->anchor};
    if (changed.fit == TextObject::Fit::WordWrap) changed.boxWidth = textObject_->GetBoxWidth();
    ShowText(changed);
    return true;
}

void TextActor::ShowText(const TextObject::EditedText& text) {
    // An empty text is about a pixel wide. If an action or a script has resized the actor meanwhile, this
    // width says nothing about the new size, so use the size of the last words.
    const StepPath* path = FirstPath();
    const bool wasResized = path && path->GetSize(1) != sizeOnPath_;
    fittedSize_ = textObject_->GetText().IsEmpty() && wasResized ? filledSize_ : SizeOf(*textObject_);
    // Do not draw the same text again, because some authors set it many times per second.
    if (textObject_->IsEditing() || !textObject_->IsShowingMarkup(text.markup))
        textObject_->SetEditedText(text);
    AdaptPathToText();
}

// Must be called when the size of the text has changed. Changes the sizes on the actor's path by the same
// factor. While a viewer is typing, the text keeps one of its edges in place, e.g. the left one.
void TextActor::AdaptPathToText() {
    const Vector3 before = std::exchange(fittedSize_, SizeOf(*textObject_));
    if (!textObject_->GetText().IsEmpty()) filledSize_ = fittedSize_;
    StepPath* path = FirstPath();
    if (!path || before.x <= 0 || before.y <= 0 || IsStretchedToBox()) return;
    const Vector3 factor{fittedSize_.x / before.x, fittedSize_.y / before.y, 1};
    const std::optional<TextObject::Field>& field = textObject_->GetInputField();
    const double part = field ? static_cast<int>(field->anchor) * 0.5 : 0.5;
    const bool growsDown = !field && textObject_->GetTextFitMode() == TextObject::Fit::WordWrap;
    path->ScaleSizes(factor, {part, growsDown ? 0 : part, 0});
    sizeOnPath_ = path->GetSize(1);
    const int last = path->GetLastPointIndex();
    for (int point = 0; point <= last; ++point) {
        uint32_t& keyed = path->GetPointEvent(point)->keyed;
        if (field || (point > 0 && point < last - 1)) keyed |= property::Size;
        if (field) keyed |= property::Position;
    }
    path->EvaluateAll();
    GObject& picture = *FirstObject();
    const Rect place = picture.GetPlacement();
    MoveToPathPosition();
    // The author has locked the position, so move the picture back. Only its size changes.
    if (positionLocked) picture.SetPosition(place.x, place.y, COORD_UNSET);
    // Move the text cursor together with the picture.
    textObject_->HostObjectMoved();
}

// Visits all names in the text and the actions that refer to something else. The letters of the text may be
// filled with the picture of another actor, so the text can also contain the name of an actor.
void TextActor::VisitReferencedNames(const NameVisitor& visit) {
    Actor::VisitReferencedNames(visit);
    // The names found so far, with their new names. Each name is only visited once.
    std::map<WString, WString> names;
    const auto rename = [&](const WString& name) {
        const auto [present, isNew] = names.try_emplace(name, name);
        if (isNew) visit(Names::Actor, present->second);
        return present->second;
    };
    if (!textObject_) {
        text_.markup = RenameTextureActors(text_.markup, rename);
        return;
    }
    TextObject::EditedText text = textObject_->GetEditedText();
    const WString markup = std::exchange(text.markup, RenameTextureActors(text.markup, rename));
    if (text.markup != markup) textObject_->SetEditedText(text);
}

/// Deletes the text object if the actor has no object that displays it. The text itself stays in memory.
bool TextActor::SetNonGFXPurgeState(bool purge) {
    if (purge && textObject_ && !FirstObject()) {
        text_ = Text();
        size_ = SizeOf(*textObject_);
        textObject_.reset();
    }
    return true;
}

void TextActor::PrepareObjectsForDisplay() {
    if (!textObject_) return;
    textObject_->SetEditable(false);
    textObject_->Refresh();
}

std::function<void()> TextActor::SaveForRestore() {
    if (!textObject_) return {};
    drawnSize_ = SizeOf(*textObject_);
    drawnText_ = textObject_->GetText();
    filledSize_ = drawnText_.IsEmpty() ? Vector3() : drawnSize_;
    if (const StepPath* path = FirstPath()) sizeOnPath_ = path->GetSize(1);
    return [this, authored = textObject_->GetEditedText(), editable = textObject_->IsEditable()] {
        if (textObject_->IsEditing()) textObject_->ExitEditFocus(true);
        textObject_->SetInputField({});
        if (textObject_->GetEditedText() != authored) textObject_->SetEditedText(authored);
        textObject_->SetEditable(editable);
        textObject_->SetMultiline(true);
        textObject_->SetNumeric(false);
        textObject_->SetMaxCharacters(0);
    };
}

// Stores the text that a viewer is typing, because hiding the text object ends typing.
void TextActor::Hide() {
    if (textObject_ && textObject_->IsEditing()) textObject_->ExitEditFocus(true);
    Actor::Hide();
}

bool TextActor::Talk(ABFunction& call, WString& value) {
    if (call.Method() == u"change") {
        WString text;
        if (call.ParseArgument(text)) ChangeText(text);
        return true;
    }
    if (call.Method() == u"edit") {
        Edit({.multiline = false});
        return true;
    }
    return Actor::Talk(call, value);
}

// Called before a viewer types into the text. If the part of the text that stays in place (`anchor`) is
// outside of the canvas, moves the text onto the canvas, so that the viewer sees what he types. Does nothing
// if the text is moving.
void TextActor::MoveTextOntoCanvas(TextObject::Anchor anchor) {
    const StepPath* path = FirstPath();
    if (!path || (!pathEnded && !path->IsConstant(PathTriple::Position))) return;
    const double part = static_cast<int>(anchor) * 0.5;
    const auto missing = [part](double start, double size, double canvas) {
        const double edge = start + part * size, spare = canvas - size;
        if (edge >= 0 && edge <= canvas) return 0.0;
        return (spare < 0 ? spare * part : std::clamp(start, 0.0, spare)) - start;
    };
    GObject& shown = *FirstObject();
    const double x = missing(shown.GetX(), shown.GetWidth(), Host().CanvasWidth());
    const double y = missing(shown.GetY(), shown.GetHeight(), Host().CanvasHeight());
    if (x == 0 && y == 0) return;
    ChangePath(PathTriple::Position, {x, y, 0}, true);
    shown.SetPosition(shown.GetX() + x, shown.GetY() + y);
}

// Returns the limits for the size of the text while a viewer types. It may grow up to the edges of the
// canvas, but never becomes smaller than the author's text.
TextObject::Field TextActor::MakeInputField(TextObject::Anchor anchor) const {
    using enum TextObject::Anchor;
    constexpr double endless = std::numeric_limits<double>::max();
    if (IsStretchedToBox()) return {.anchor = anchor, .mostWidth = endless, .mostHeight = endless};
    const auto room = [anchor](double start, double size, double canvas) {
        const double towardsEnd = canvas - start, towardsStart = start + size;
        if (anchor == Centre) return 2 * std::min(towardsEnd, towardsStart) - size;
        return anchor == TopLeft ? towardsEnd : towardsStart;
    };
    const GObject& shown = *FirstObject();
    const double width = room(shown.GetX(), shown.GetWidth(), Host().CanvasWidth());
    const double height = room(shown.GetY(), shown.GetHeight(), Host().CanvasHeight());
    return {.anchor = anchor,
            .width = drawnSize_.x,
            .height = drawnSize_.y,
            .mostWidth = std::max(drawnSize_.x, width * textObject_->GetWidth() / shown.GetWidth()),
            .mostHeight = std::max(drawnSize_.y, height * textObject_->GetHeight() / shown.GetHeight())};
}

bool TextActor::ShowsStoredViewerInput(const WString& variableName) const {
    const Variable* variable = Host().State().variables.FindVariableByName(variableName);
    if (!variable || variable->GetValue() == variable->InitialValue()) return false;
    // The variable contains the typed text without line breaks before and after it.
    const WString shown = textObject_->GetText().Trimmed(u"\n");
    return shown != drawnText_.Trimmed(u"\n") &&
           shown == StripFormatCodes(variable->GetValue()).Trimmed(u"\n");
}

void TextActor::Edit(const TextInput& input) {
    if (!textObject_ || !FirstObject()) return;
    TextEdit& edit = Host().State().textEdit;
    const bool goesOn = edit.actor == this && textObject_->IsEditing();
    if (edit.actor && !goesOn) edit.actor->GetTextObject()->ExitEditFocus(true);
    using enum TextObject::Anchor;
    const TextObject::Anchor anchor = input.alignment == 0   ? TopLeft
                                      : input.alignment == 1 ? BottomRight
                                                             : Centre;
    MoveToPathPosition(); // The actor may have moved since it was last drawn.
    if (!goesOn && !IsStretchedToBox()) MoveTextOntoCanvas(anchor);
    textObject_->SetInputField(MakeInputField(anchor));
    textObject_->SetEditable(true);
    textObject_->SetMultiline(input.multiline);
    textObject_->SetNumeric(input.numeric);
    textObject_->SetMaxCharacters(input.maxCharacters);
    const Variable* variable = Host().State().variables.FindVariableByName(input.variableName);
    if (!goesOn) {
        textObject_->EnterEditFocus();
        textObject_->SelectAll();
        if (input.multiline && ShowsStoredViewerInput(input.variableName)) textObject_->ClearSelection();
        fittedSize_ = SizeOf(*textObject_);
        // The text is a proposal unless it is an answer that the viewer has given before.
        const bool isAnswered = !variable || variable->GetValue() != variable->InitialValue();
        textObject_->SetProposal(!isAnswered || textObject_->GetText() == drawnText_);
    }
    // True if this command runs because the viewer has clicked on the text. The next click then moves the
    // text cursor. Otherwise, it selects the whole text.
    const bool isClicked = std::ranges::any_of(Programs(), [this](const auto& event) {
        return KindOf(event.first) == EventKind::Mouse && &event.second == Host().State().program;
    });
    if (isClicked || !goesOn) textObject_->SetClickSelectsAll(!isClicked);
    // If another actor opens the open field again, e.g. to ask for the next number, select the old text.
    if (goesOn && !isClicked && !textObject_->IsTextTyped()) textObject_->BeginTyping();
    // If an action has changed the variable since the last click, the next click must store the text again.
    const bool isStored = variable && variable->GetValue() == edit.stored;
    if (!goesOn || edit.variableName != input.variableName || !isStored)
        edit = {.actor = this, .variableName = input.variableName};
}

std::function<void()> TextActor::SaveTextAndPlace() {
    return [this, text = textObject_->GetEditedText(), field = textObject_->GetInputField(),
            path = *FirstPath()] {
        if (!textObject_) return;
        textObject_->SetEditedText(text);
        textObject_->SetInputField(field);
        FirstPath()->CopyGeometryFrom(path);
        MoveToPathPosition();
    };
}

bool TextActor::IsHit() const {
    return textObject_ && !textObject_->IsEditing() && textObject_->IsMouseOnText();
}

void TextActor::SaveBitmap(const WString& fileName) {
    if (!textObject_) return WritePicture(nullptr, fileName);
    const auto picture = textObject_->CopyPicture();
    if (!picture) throw veltroFileException("The text is larger than a picture can be");
    SaveTransparentPicture(*picture, fileName);
}

void TextActor::GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const {
    Actor::GetPathColours(a, b, c, d);
    if (textObject_ && textObject_->IsEditing()) a = Colour(140, 200, 140);
}

WString TextActor::GetReportText() const {
    return "Text : \"" + (textObject_ ? textObject_->GetFormattedString() : WString()) + "\"";
}

size_t TextActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + text_.markup.Length() * 2 + 48;
}

std::vector<ActorFile> TextActor::GetFiles() const {
    std::set<WString> names;
    RenameTextures(GetText(), [&names](const WString& name) { return *names.insert(name).first; });
    std::vector<ActorFile> files;
    for (const WString& name : names) files.push_back({name, "Font"});
    return files;
}

void TextActor::WriteToFile(VeltroFile& file) {
    text_ = Text();
    Actor::WriteToFile(file);
    file.WriteString(RenameTextures(
        text_.markup, [&file](const WString& name) { return file.context.FileNameToStore(name); }));
}

void TextActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    text_.markup = RenameTextures(file.ReadString(),
                                  [&file](const WString& name) { return file.context.FullFileName(name); });
}

void TextActor::WriteAdditionalData(VeltroFile& file) const {
    // The lines are unknown if the text comes from an older file and was never displayed.
    if (!text_.wrappedLines) return;
    file.StartNewChunk(BoxChunk, ChunkHeader::Skippable);
    file.Write(text_.fit);
    file.Write(*text_.anchor);
    file.Write(text_.boxWidth);
    file.Write(textObject_ ? textObject_->GetWidth() : size_.x);
    file.Write(textObject_ ? textObject_->GetHeight() : size_.y);
    file.Write(static_cast<uint32_t>(text_.wrappedLines->size()));
    for (const int line : *text_.wrappedLines) file.Write(line);
    file.EndChunk();
}

void TextActor::ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId != BoxChunk) return;
    constexpr int widest = 100'000;
    TextObject::EditedText box;
    box.fit = contents.Read<TextObject::Fit>();
    box.anchor = contents.Read<TextObject::Anchor>();
    contents.Read(box.boxWidth);
    const auto width = contents.Read<double>(), height = contents.Read<double>();
    box.wrappedLines.emplace(contents.ReadCount(sizeof(int)));
    for (int& line : *box.wrappedLines) contents.Read(line);
    const auto isKnown = [](auto value, auto last) { return value >= decltype(value){} && value <= last; };
    // A newer version of the program may have saved values that this version does not know. In this case,
    // ignore the whole block of data.
    if (!isKnown(box.fit, TextObject::Fit::WordWrap) ||
        !isKnown(*box.anchor, TextObject::Anchor::BottomRight) || !isKnown(box.boxWidth, widest))
        return;
    text_ = std::move(box);
    if (isKnown(width, widest) && isKnown(height, widest)) size_ = {width, height, 0};
}

} // namespace ambrel
