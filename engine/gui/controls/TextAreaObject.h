#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A text of many lines on a sheet, with scroll bars where it needs them. It takes the options of texts; with
/// TextObject::Editable the user writes on it. What the text tells its parent, the parent of this object
/// hears from this object.
class TextAreaObject : public FrameObject {
public:
    ~TextAreaObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;

    /// Shows a text from its beginning.
    void SetText(const WString& markup) override;
    TextObject& Field() { return *text_; }
    const TextObject& Field() const { return *text_; }

private:
    void Arrange();
    void ShowPlace();
    void ScrollByBar(double x, double y);

    TagList textTags_;
    GuiPtr<TextObject> text_;
    GuiPtr<ScrollBarObject> down_;
    GuiPtr<ScrollBarObject> along_;
    bool scrolledByBar_ = false;
    Controls controls_{*this};
};

} // namespace ambrel
