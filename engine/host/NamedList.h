#pragma once

#include "engine/host/WString.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

namespace ambrel {

class NameTable;

/// Something that stands in a list and is found there by its name. The list follows when it gets another one.
class Named {
public:
    const WString& Name() const { return name_; }
    void SetName(WString name);

protected:
    Named() = default;
    explicit Named(const WString& name) : name_(name) {}
    /// A copy stands in no list.
    Named(const Named& other) : name_(other.name_) {}
    Named& operator=(const Named&) = delete;
    ~Named() = default;

private:
    friend class NameTable;
    WString name_;
    NameTable* table_ = nullptr;
};

/// The names in a list, of which several may be equal.
class NameTable {
public:
    void Add(Named& item);
    void Remove(Named& item);
    /// Of several items with that name, `search` finds the first.
    template <class Search>
    Named* Find(const WString& name, Search&& search) const {
        const auto found = entries_.find(name);
        if (found == entries_.end()) return nullptr;
        const Entry& entry = found->second;
        if (!entry.first) entry.first = search();
        return entry.first;
    }
    WString FreeName(WString name) const;

private:
    friend class Named;
    struct Entry {
        mutable Named* first = nullptr; ///< null until somebody has looked for it
        int count = 0;
    };
    void Enter(Named& item);
    void Leave(const Named& item);

    std::unordered_map<WString, Entry> entries_;
    /// From a name in use to a later one: all numbered forms between them are in use, too.
    mutable std::unordered_map<WString, WString> skips_;
};

/// Owns its items, and finds them by their names at once, however many there are.
template <class Item>
class NamedList {
public:
    NamedList() = default;
    NamedList& operator=(NamedList&& other) {
        items_.clear();
        names_ = std::make_unique<NameTable>();
        items_.swap(other.items_);
        names_.swap(other.names_);
        return *this;
    }

    const std::vector<std::unique_ptr<Item>>& All() const { return items_; }
    int Count() const { return static_cast<int>(items_.size()); }

    Item& Insert(int index, std::unique_ptr<Item> item) {
        names_->Add(*item);
        return **items_.insert(items_.begin() + index, std::move(item));
    }
    Item& Append(std::unique_ptr<Item> item) { return Insert(Count(), std::move(item)); }
    std::unique_ptr<Item> Take(int index) {
        std::unique_ptr<Item> item = std::move(items_.at(index));
        items_.erase(items_.begin() + index);
        names_->Remove(*item);
        return item;
    }

    /// The first one of that name, or null.
    Item* Find(const WString& name) const {
        return static_cast<Item*>(names_->Find(name, [&]() -> Named* {
            return std::ranges::find(items_, name, [](const auto& item) { return item->Named::Name(); })
                ->get();
        }));
    }
    /// -1 for what does not stand here.
    int IndexOf(const Item* item) const {
        if (!item) return -1;
        const auto found = std::ranges::find(items_, item, [](const auto& own) { return own.get(); });
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }
    /// The name itself or, when it is in use, its next numbered form that is not.
    WString FreeName(const WString& name) const { return names_->FreeName(name); }

private:
    std::vector<std::unique_ptr<Item>> items_;
    std::unique_ptr<NameTable> names_ = std::make_unique<NameTable>();
};

} // namespace ambrel
