#include "engine/actors/TextActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/commands/data/PlayState.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace ambrel {

namespace {

constexpr char16_t newText[] = u"Text Actor";
constexpr int textId = 1234567;

Vector3 SizeOf(const TextObject& text) {
    return {text.GetWidth(), text.GetHeight(), 0};
}

} // namespace

WString TextActor::DefaultTextMarkup = u"|F'Arial'60:|CFFFFFF|c000000";

TextActor::TextActor(SceneHost& host) : Actor(ActorTypeCode::Text, host) {
    sizeLocked = true;
}

std::unique_ptr<Actor> TextActor::Clone() const {
    std::unique_ptr<TextActor> copy(new TextActor(*this));
    copy->text_ = Markup();
    copy->CopyObject(*this);
    if (textObject_ && copy->textObject_) copy->textObject_->anchor = textObject_->anchor;
    return copy;
}

GObject* TextActor::MakeActorStepGObject(VisionStep& step) {
    text_ = Markup();
    if (text_.IsEmpty()) text_ = DefaultTextMarkup + newText;
    const WString shown = text_ == newText ? DefaultTextMarkup + newText : text_;
    const Colour black(0, 0, 0);
    GObject* view = Host().View();
    textObject_ = NewObject<TextObject>(
        view, {tag::X(20), tag::Y(200), tag::Z(depth::HiddenTexts), TextObject::Editable(true),
               tag::Boxed(true), TextObject::Multiline(true), tag::Text(shown), tag::UseSourceKey(true),
               TextObject::DoubleClickEdits(true), tag::BackColour(black), tag::SourceKey(black),
               TextObject::AutoSizes(true), tag::Suppressed(true), tag::Id(textId)});
    if (!textObject_) return nullptr;
    auto image =
        NewObject<ImageObject>(view, {tag::X(20), tag::Y(200), tag::Width(textObject_->GetWidth()),
                                      tag::Height(textObject_->GetHeight()), tag::Z(depth::Actors),
                                      tag::UseSourceKey(true), tag::BackColour(black), tag::SourceKey(black),
                                      tag::AlwaysRedraw(true), tag::Id(textId), tag::Dead(noMessaging)});
    if (!image) return nullptr;
    textObject_->SetDisplayOnImage(image.get());
    textObject_->Refresh();
    if (StepPath* path = step.GetPath()) {
        path->ReplaceSizeCodes({textObject_->GetWidth(), textObject_->GetHeight(), 0});
    }
    return GiveObject(step, std::move(image), Host());
}

bool TextActor::ChangeText(const WString& text) {
    if (!textObject_) return true;
    TextObject::EditedText changed{.markup = textObject_->GetFirstStyleMarkup() + text};
    if (textObject_->GetFit() == TextObject::Fit::WordWrap) {
        changed.fit = TextObject::Fit::WordWrap;
        changed.boxWidth = textObject_->GetBoxWidth();
    }
    ShowText(changed);
    return true;
}

void TextActor::ShowText(const TextObject::EditedText& text) {
    fittedSize_ = SizeOf(*textObject_);
    textObject_->SetEditedText(text);
    FollowText();
}

// Where viewers type, the edge from which they do stays in its place.
void TextActor::FollowText() {
    const Vector3 before = std::exchange(fittedSize_, SizeOf(*textObject_));
    StepPath* path = FirstPath();
    if (!path || before.x <= 0 || before.y <= 0) return;
    const Vector3 factor{fittedSize_.x / before.x, fittedSize_.y / before.y, 1};
    const std::optional<TextObject::Field>& field = textObject_->GetField();
    const double shift = field ? 0.5 * (1 - static_cast<int>(field->anchor)) : 0;
    const int last = path->GetLastPointIndex();
    for (int point = 0; point <= last; ++point) {
        const Vector3 size = path->GetSize(point);
        path->ScaleSizeRange(point, point, factor);
        uint32_t& keyed = path->GetPointEvent(point)->keyed;
        if (point > 0 && point < last - 1) keyed |= property::Size;
        if (!field) continue;
        Vector3 way = path->GetSize(point) - size;
        way *= shift;
        path->MovePointRange(point, point, way);
        keyed |= property::Size | property::Position;
    }
    path->EvaluateAll();
    FollowPath();
    textObject_->HostMoved(); // the caret stands on the picture, which has moved
}

// Letters may be filled with the picture of another actor.
void TextActor::VisitNames(const NameVisitor& visit) {
    Actor::VisitNames(visit);
    std::map<WString, WString> names; // each is visited once, however often the text has it
    const auto rename = [&](const WString& name) {
        const auto [present, isNew] = names.try_emplace(name, name);
        if (isNew) visit(Names::Actor, present->second);
        return present->second;
    };
    if (!textObject_) {
        text_ = RenameTextureActors(text_, rename);
        return;
    }
    TextObject::EditedText text = textObject_->GetEditedText();
    const WString markup = std::exchange(text.markup, RenameTextureActors(text.markup, rename));
    if (text.markup != markup) textObject_->SetEditedText(text);
}

/// The text goes with the image that shows it.
bool TextActor::SetNonGFXPurgeState(bool purge) {
    if (purge && textObject_ && !FirstObject()) {
        text_ = Markup();
        textObject_.reset();
    }
    return true;
}

void TextActor::PrepareObjects() {
    if (!textObject_) return;
    textObject_->SetEditable(false);
    textObject_->Refresh();
}

std::function<void()> TextActor::WayBack() {
    if (!textObject_) return {};
    drawnSize_ = SizeOf(*textObject_);
    return [this, authored = textObject_->GetEditedText(), editable = textObject_->IsEditable()] {
        if (textObject_->IsEditing()) textObject_->ExitEditFocus(true);
        textObject_->SetField({});
        if (textObject_->GetEditedText() != authored) textObject_->SetEditedText(authored);
        textObject_->SetEditable(editable);
        textObject_->SetMultiline(true);
        textObject_->SetNumeric(false);
        textObject_->SetMaxCharacters(0);
    };
}

// What was typed counts before the text disappears with its keyboard focus.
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

// It grows up to the canvas's edge, and is never smaller than its author drew it.
TextObject::Field TextActor::MakeField(uint32_t alignment) const {
    using enum TextObject::Anchor;
    const TextObject::Anchor anchor = alignment == 0 ? TopLeft : alignment == 1 ? BottomRight : Centre;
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

void TextActor::Edit(const TextInput& input) {
    if (!textObject_ || !FirstObject()) return;
    TextEdit& edit = Host().State().textEdit;
    const bool goesOn = edit.actor == this && textObject_->IsEditing();
    if (edit.actor && !goesOn) {
        edit.isTakenOver = true;
        edit.actor->GetTextObject()->ExitEditFocus(true);
    }
    textObject_->SetField(MakeField(input.alignment));
    textObject_->SetEditable(true);
    textObject_->SetMultiline(input.multiline);
    textObject_->SetNumeric(input.numeric);
    textObject_->SetMaxCharacters(input.maxCharacters);
    if (!goesOn) {
        textObject_->EnterEditFocus();
        textObject_->SelectAll();
        fittedSize_ = SizeOf(*textObject_);
        edit = {.actor = this, .before = textObject_->GetFormattedString()};
    }
    // Who has clicked here places the caret with the next click.
    const bool isClicked = std::ranges::any_of(Programs(), [this](const auto& event) {
        return KindOf(event.first) == EventKind::Mouse && &event.second == Host().State().program;
    });
    if (isClicked || !goesOn) textObject_->AwaitClick(!isClicked);
    edit.variableName = input.variableName;
}

bool TextActor::IsHit() const {
    return textObject_ && !textObject_->IsEditing() && textObject_->HitText();
}

void TextActor::SaveBitmap(const WString& fileName) {
    if (!textObject_) return WritePicture(nullptr, fileName);
    const auto picture = textObject_->CopyPicture();
    if (!picture) throw veltroFileException("The text is larger than a picture can be");
    WritePicture(picture.get(), fileName);
}

void TextActor::GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const {
    Actor::GetPathColours(a, b, c, d);
    if (textObject_ && textObject_->IsEditing()) a = Colour(140, 200, 140);
}

WString TextActor::GetReportText() const {
    return "Text : \"" + (textObject_ ? textObject_->GetFormattedString() : WString()) + "\"";
}

size_t TextActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + text_.Length() * 2 + 48;
}

std::vector<ActorFile> TextActor::GetFiles() const {
    std::set<WString> names;
    RenameTextures(Markup(), [&names](const WString& name) { return *names.insert(name).first; });
    std::vector<ActorFile> files;
    for (const WString& name : names) files.push_back({name, "Font"});
    return files;
}

WString TextActor::Markup() const {
    return textObject_ ? textObject_->GetFormattedString() : text_;
}

void TextActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(
        RenameTextures(Markup(), [&file](const WString& name) { return file.context.StoredName(name); }));
}

void TextActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    text_ = RenameTextures(file.ReadString(),
                           [&file](const WString& name) { return file.context.FullName(name); });
}

} // namespace ambrel
