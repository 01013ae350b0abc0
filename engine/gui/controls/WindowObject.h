#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A framed panel with a title that holds other controls. It can be dragged, resized and closed: the close
/// button reports MSG_RELEASED with the id CloseButtonId.
class WindowObject : public WindowBaseObject {
public:
    static constexpr int CloseButtonId = 5001;

    // Creation options of this class, besides the common ones.
    static constexpr TagKey<bool> NoCloseButton{131}, CloseButton{133};
    static constexpr TagKey<bool> FrontOnPress{9001}, TitleStripDrag{9002};

    WindowObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Takes the place of the highest window that is not always on top; those above it move down by one.
    void MoveWindowToFront();

protected:
    bool Complete() override;

private:
    void SetFrame();
    void AddCloseButton();
    void AddDragBar();

    GuiPtr<> closeButton_;
    GuiPtr<> dragBar_;
    bool hasCloseButton_ = false;
    bool frontOnPress_ = false;
    bool titleStripDrag_ = false;
};

} // namespace ambrel
