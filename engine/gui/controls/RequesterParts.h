#pragma once

#include "engine/gui/base/FX.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/controls/RequesterClass.h"

namespace ambrel {

/// Parts that message boxes and similar dialog windows share.

/// Returns the look (colours, frame and background) of a message box, with a shadow: `given` if it has a
/// background picture, otherwise the standard look.
FX ChooseRequesterLook(const FX* given);
TagList PictureTags(const RequesterPicture& picture);
/// Returns the picture of the figure at the right edge of a message box with this width.
RequesterPicture RequesterFigurePicture(int requesterWidth);
/// Returns the picture and size for check boxes and radio buttons in message boxes.
TagList SmallBoxTags();
/// Like SmallBoxTags, but also with the pictures for the tick of a check box.
TagList SmallCheckBoxTags();

/// Returns false if a character must not answer a message box, because it belongs to a text that the user was
/// typing when the box opened. `marks` is the second parameter of the key message. `openedAt` is in
/// milliseconds of the current clock.
bool IsAnswerToBox(char16_t character, MessParam marks, int64_t openedAt);

/// Must exist while the program waits for the user to answer a message box. Shows the normal mouse pointer
/// meanwhile.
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
