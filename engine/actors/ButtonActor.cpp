#include "engine/actors/ButtonActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

std::unique_ptr<Actor> ButtonActor::Clone() const {
    std::unique_ptr<ButtonActor> copy(new ButtonActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

GObject* ButtonActor::MakeActorStepGObject(VisionStep& step) {
    TagList tags{
        tag::X(300),           tag::Y(300),           tag::Width(NewSize.x), tag::Height(NewSize.y),
        tag::Z(depth::Actors), tag::MinWidth(0),      tag::MinHeight(0),     tag::AlwaysRedraw(false),
        tag::DragBar(true),    tag::Dead(noMessaging)};
    auto object = NewObject<ButtonObject>(Host().View(), tags.Add(appearances_.Tags()));
    if (!object) return nullptr;
    AddObjectAtCanvasCentre(step, std::move(object), Host());
    RefreshAppearance();
    return step.GetObject();
}

void ButtonActor::SetStateAppearance(int state, const ButtonStateAppearance& appearance) {
    appearances_.Set(*this, state, appearance);
}

platform::Size ButtonActor::GetPictureSize() const {
    const WString& file = appearances_[STATE_NORMAL].imageFile;
    const auto picture = FileExists(file) ? VeltroGUI::loadBitmap(file) : nullptr;
    return picture ? VeltroGUI::pictureSizeInFile(*picture) : platform::Size{};
}

void ButtonActor::RefreshAppearance() {
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) appearances_.Show(*this, state);
}

bool ButtonActor::SetText(const WString& text) {
    ShowCaption(*this, appearances_.Formatted(text));
    return true;
}

std::function<void()> ButtonActor::SaveForRestore() {
    return [this] {
        RefreshAppearance();
        // Show the button in its normal state. If the mouse was over it when the last scene ended, it is
        // still highlighted.
        if (GObject* object = FirstObject()) object->SetState(STATE_NORMAL);
    };
}

bool ButtonActor::Talk(ABFunction& call, WString& value) {
    if (call.Method() != u"change") return Actor::Talk(call, value);
    WString text;
    if (call.ParseArgument(text)) SetText(text);
    return true;
}

std::vector<ActorFile> ButtonActor::GetFiles() const {
    std::vector<ActorFile> files;
    appearances_.AddButtonPictureFiles(files, GetPublishFolder());
    return files;
}

WString ButtonActor::GetReportText() const {
    return "Text : " + appearances_[STATE_NORMAL].text + "\n";
}

size_t ButtonActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + sourceName_.Length() * 2 + 80;
}

void ButtonActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(sourceName_);
    constexpr uint32_t states = STATE_DISABLED + 1;
    file.Write(states);
    for (uint32_t state = 0; state < states; ++state) appearances_[state].Write(file);
}

void ButtonActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    sourceName_ = file.ReadString();
    const uint32_t states = file.Read<uint32_t>();
    if (states > STATE_DISABLED + 1) throw veltroFileException("A button has more looks than states.");
    for (uint32_t state = 0; state < states; ++state) {
        ButtonStateAppearance appearance = appearances_[state];
        appearance.Read(file);
        appearances_.Set(*this, static_cast<int>(state), appearance);
    }
}

} // namespace ambrel
