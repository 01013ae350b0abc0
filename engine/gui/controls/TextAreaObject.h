#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A text with several lines. It has scroll bars if necessary. Of the options of TextObject, it supports only
/// Editable, PlainText, TabMovesFocus and MaxCharacters. Messages of the text are sent to the parent of this
/// object.
class TextAreaObject : public FrameObject {
public:
    ~TextAreaObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;

    /// Shows a text and scrolls to its beginning.
    void SetText(const WString& markup) override;
    TextObject& Field() { return *text_; }
    const TextObject& Field() const { return *text_; }

private:
    void LayoutTextAndScrollBars();
    void UpdateScrollBars();
    void ScrollTextByBar(double x, double y);

    TagList textTags_;
    GuiPtr<TextObject> text_;
    GuiPtr<ScrollBarObject> down_;
    GuiPtr<ScrollBarObject> along_;
    bool scrolledByBar_ = false;
    Controls controls_{*this};
};

} // namespace ambrel
