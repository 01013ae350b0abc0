#include "engine/gui/controls/requesters/RequesterParts.h"

#include "assets/Pictures.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"
#include "platform/Clock.h"
#include "platform/desktop/Events.h"

namespace ambrel {

namespace {
int waiting = 0;
} // namespace

FX ChooseRequesterLook(const FX* given) {
    FX look = given && given->GetBank() ? *given : FX(style::Window);
    if (!look.GetBank()) look.SetBank(guiSettings.menuBank, 0, 0);
    AddWindowShadow(look);
    return look;
}

TagList PictureTags(const RequesterPicture& picture) {
    const Rect& place = picture.place;
    int width = 0, height = 0;
    picture.bank->GetDimensions(picture.row, picture.column, width, height);
    return {tag::X(place.x > 0 ? place.x : 15),
            tag::Y(place.y > 0 ? place.y : 40),
            tag::Width(place.width > 0 ? place.width : width),
            tag::Height(place.height > 0 ? place.height : height),
            tag::Alpha(picture.alpha),
            tag::SourceKey(TransparentControlColour),
            ImageObject::Source(picture.bank, picture.row, picture.column),
            ImageObject::FrameCount(picture.frameCount),
            tag::UseSourceKey(picture.keyed),
            tag::Dead(true)};
}

RequesterPicture RequesterFigurePicture(int requesterWidth) {
    return {.bank = guiSettings.figureBank, .place = {requesterWidth - 75.0, 40, 62, 98}};
}

TagList SmallBoxTags() {
    Bank* bank = guiSettings.controlBank;
    TagList tags{tag::Width(23),
                 tag::Height(15),
                 tag::UseSourceKey(true),
                 tag::Boxed(true),
                 tag::SourceKey(TransparentControlColour),
                 tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    return bank ? tags.Add(tag::PictureOptionsForStates(bank, picture::ControlBank::Unchecked)) : tags;
}

TagList SmallCheckBoxTags() {
    TagList tags = SmallBoxTags();
    if (Bank* bank = guiSettings.controlBank)
        tags.Add(CheckBoxObject::TickImages(bank, picture::ControlBank::Checked));
    return tags;
}

bool IsAnswerToBox(char16_t character, MessParam marks, int64_t openedAt) {
    constexpr int64_t readingTime = 1000;
    return character == platform::key::Enter || !(marks & KeyIsText) ||
           platform::Clock::Current().CurrentMilliseconds() - openedAt >= readingTime;
}

AttentionGuard::AttentionGuard() {
    ++waiting;
    if (listener) listener(true);
}

AttentionGuard::~AttentionGuard() {
    --waiting;
    if (listener) listener(false);
}

int AttentionGuard::Count() {
    return waiting;
}

} // namespace ambrel
