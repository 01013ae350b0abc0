#include "editor/scene/UndoItems.h"
#include "engine/actors/Actor.h"

// Until the steps have bodies.
namespace ambrel {
PropertyUndoItem::PropertyUndoItem(Editor& editor, const VisionChapter&, WString, WString)
    : UndoItem(""), editor_(editor) {}
PropertyUndoItem::PropertyUndoItem(Editor& editor, const Actor&, Property, WString, WString)
    : UndoItem(""), editor_(editor) {}
bool PropertyUndoItem::Change(const WString&, const WString&) { return false; }
} // namespace ambrel
