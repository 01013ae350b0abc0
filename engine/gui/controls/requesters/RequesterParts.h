#pragma once

#include "engine/gui/base/TagList.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/requesters/RequesterClass.h"

namespace ambrel {

/// Parts that message boxes and similar dialog windows share.

/// Returns the colours, frame and background of a message box, including a shadow. Uses `given` if it
/// contains a background picture, otherwise the default look.
FX ChooseRequesterLook(const FX* given);
TagList PictureTags(const RequesterPicture& picture);
/// Returns the picture of the figure at the right edge of a message box with this width.
RequesterPicture RequesterFigurePicture(int requesterWidth);
/// Returns the picture and size for check boxes and radio buttons in message boxes.
TagList SmallBoxTags();
/// Returns the pictures and size for check boxes in message boxes, including the pictures for the tick.
TagList SmallCheckBoxTags();

/// True if a typed character counts as an answer to a message box. False if it belongs to a text that the
/// user was typing when the box opened.
///
/// `marks` is the second parameter of the key message. `openedAt` is the time when the box opened, in
/// milliseconds of the current clock.
bool IsAnswerToBox(char16_t character, MessParam marks, int64_t openedAt);

/// While an object of this class exists, the mouse pointer has its normal shape, even if the program was busy
/// before. Used while a message box waits for an answer.
class AttentionGuard {
public:
    AttentionGuard();
    ~AttentionGuard();
    AttentionGuard(const AttentionGuard&) = delete;
    AttentionGuard& operator=(const AttentionGuard&) = delete;
    static int Count();
    /// Called with true when the program begins to wait for an answer, and with false when it has the answer.
    static inline void (*listener)(bool begins) = nullptr;

private:
    NormalPointer pointer_;
};

} // namespace ambrel
