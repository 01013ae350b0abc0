#pragma once

#include "engine/gui/base/FX.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/controls/RequesterClass.h"

namespace ambrel {

/// What the kinds of requesters have in common.

/// The given look on the requesters' ground, unless it brings one of its own; or the usual one.
FX RequesterLook(const FX* given);
TagList PictureTags(const RequesterPicture& picture);
/// The figure at the right of a requester of that width.
RequesterPicture FigurePicture(int requesterWidth);
/// Face and size of check boxes and radio buttons on requesters.
TagList SmallBoxTags();
/// The same with the ticks of a check box.
TagList SmallCheckBoxTags();

/// False for a letter that belongs to a text: the user was typing when the box opened, and has not read it
/// yet. `marks` is the second parameter of the key message, `openedAt` is in milliseconds of the current
/// clock.
bool IsMeantForBox(char16_t character, MessParam marks, int64_t openedAt);

/// What the program shows while it waits for the user's answer, put back afterwards.
class AttentionGuard {
public:
    AttentionGuard();
    ~AttentionGuard();
    AttentionGuard(const AttentionGuard&) = delete;
    AttentionGuard& operator=(const AttentionGuard&) = delete;
    static int Count();
    /// Hears when a question begins and when it has its answer.
    static inline void (*listener)(bool begins) = nullptr;

private:
    AttentivePointer pointer_;
};

} // namespace ambrel
