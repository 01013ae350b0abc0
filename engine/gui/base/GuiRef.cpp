#include "engine/gui/base/GuiRef.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <vector>

namespace ambrel {

namespace {

/// An entry in the table of objects to which GuiRefs exist. A GuiRef stores the index of an entry and its
/// generation. When the object is deleted, the entry's generation is increased. GuiRefs with an older
/// generation count as null.
struct Slot {
    GObject* object;
    uint32_t generation;
};

struct SlotTable {
    // The first entry is used by null references.
    std::vector<Slot> slots{{nullptr, 0}};
    std::vector<uint32_t> unused;
};

SlotTable& Table() {
    // This table is never destroyed, because objects in global variables may use it until the program ends.
    static auto& table = *new SlotTable;
    return table;
}

} // namespace

GuiRef<GObject>::GuiRef(const GObject* object) {
    if (!object) return;
    SlotTable& table = Table();
    if (!object->refSlot_) {
        if (table.unused.empty()) {
            table.unused.push_back(static_cast<uint32_t>(table.slots.size()));
            table.slots.push_back({nullptr, 0});
        }
        object->refSlot_ = table.unused.back();
        table.unused.pop_back();
        table.slots[object->refSlot_].object = const_cast<GObject*>(object);
    }
    slot_ = object->refSlot_;
    generation_ = table.slots[slot_].generation;
}

GObject* GuiRef<GObject>::Get() const {
    if (!slot_) return nullptr;
    const Slot& slot = Table().slots[slot_];
    return slot.generation == generation_ ? slot.object : nullptr;
}

void GObject::InvalidateReferencesToObject() {
    if (!refSlot_) return;
    SlotTable& table = Table();
    table.slots[refSlot_] = {nullptr, table.slots[refSlot_].generation + 1};
    table.unused.push_back(refSlot_);
    refSlot_ = 0;
}

void HideAndDeleteLater(GObject* object) {
    if (!object) return;
    object->Hide();
    if (object->HasTimer()) object->GetOrCreateTimer().Stop();
    // Remove the message handlers now, because they may use data that is destroyed before the object.
    object->RemoveAllMessHandlers();
    RemoveObjectFromMessaging(object);
    RemoveKeyHandler(object);
    RemoveKeyboardFocus(object);
    if (GOver == object) GOver = nullptr;
    QueueObjectForDeletion(object);
}

} // namespace ambrel
