#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A window with a frame, a title and other controls. The user can move, resize and close it. After a click
/// on the close button, the window receives MSG_RELEASED from the object with the id CloseButtonId.
class WindowObject : public WindowBaseObject {
public:
    static constexpr int CloseButtonId = 5001;

    // Options for creating a window, in addition to those of all objects
    static constexpr TagKey<bool> NoCloseButton{131}, CloseButton{133};
    static constexpr TagKey<bool> FrontOnPress{9001}, TitleStripDrag{9002};

    WindowObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Moves this window in front of all windows that are not always on top.
    void MoveWindowToFront();

protected:
    bool FinishCreation() override;

private:
    void SetWindowFramePictures();
    void AddCloseButton();
    void AddDragBar();

    GuiPtr<> closeButton_;
    GuiPtr<> dragBar_;
    bool hasCloseButton_ = false;
    bool frontOnPress_ = false;
    bool titleStripDrag_ = false;
};

} // namespace ambrel
