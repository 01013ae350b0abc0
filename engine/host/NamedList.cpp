#include "engine/host/NamedList.h"

#include "engine/host/NameChanges.h"
#include "engine/host/UniqueName.h"

namespace ambrel {

namespace {
uint64_t nameChanges = 0;
}

uint64_t NameChangeCount() {
    return nameChanges;
}

void Named::SetName(WString name) {
    if (name == name_) return;
    if (table_) table_->RemoveNamedItem(*this);
    name_ = std::move(name);
    if (table_) table_->Enter(*this);
}

void NameTable::Add(Named& item) {
    item.table_ = this;
    Enter(item);
}

void NameTable::Remove(Named& item) {
    RemoveNamedItem(item);
    item.table_ = nullptr;
}

void NameTable::Enter(Named& item) {
    ++nameChanges;
    Entry& entry = entries_[item.name_];
    entry.first = entry.count++ == 0 ? &item : nullptr;
}

void NameTable::RemoveNamedItem(const Named& item) {
    ++nameChanges;
    const auto found = entries_.find(item.name_);
    found->second.first = nullptr;
    if (--found->second.count > 0) return;
    entries_.erase(found);
    skips_.clear();
}

WString NameTable::UnusedName(WString name) const {
    std::vector<WString> taken;
    while (entries_.contains(name)) {
        taken.push_back(name);
        if (const auto skip = skips_.find(name); skip != skips_.end()) name = skip->second;
        MakeUniqueName(name);
    }
    for (const WString& each : taken) skips_[each] = taken.back();
    return name;
}

} // namespace ambrel
