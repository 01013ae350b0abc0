#pragma once

#include "engine/host/WString.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

namespace ambrel {

class NameTable;

/// Base class of objects stored in a NamedList. Renaming the object updates the list's index.
class Named {
public:
    const WString& Name() const { return name_; }
    void SetName(WString name);

protected:
    Named() = default;
    explicit Named(const WString& name) : name_(name) {}
    /// Copies the name. The new object does not belong to a list.
    Named(const Named& other) : name_(other.name_) {}
    Named& operator=(const Named&) = delete;
    ~Named() = default;

private:
    friend class NameTable;
    WString name_;
    NameTable* table_ = nullptr;
};

/// Finds the items of a NamedList by name. Several items may have the same name.
class NameTable {
public:
    void Add(Named& item);
    void Remove(Named& item);
    /// Returns the first item in the list with this name, or null if there is none. `search` is only called
    /// if several items have or had the name. It must return the first of them.
    template <class Search>
    Named* Find(const WString& name, Search&& search) const {
        const auto found = entries_.find(name);
        if (found == entries_.end()) return nullptr;
        const Entry& entry = found->second;
        if (!entry.first) entry.first = search();
        return entry.first;
    }
    WString UnusedName(WString name) const;

private:
    friend class Named;
    struct Entry {
        /// The first item in the list with this name. Null if several items have or had the name, until Find
        /// searches for the first one.
        mutable Named* first = nullptr;
        int count = 0;
    };
    void Enter(Named& item);
    void RemoveNamedItem(const Named& item);

    std::unordered_map<WString, Entry> entries_;
    /// Lets UnusedName skip names that are in use. For example, an entry with the key "name01" and the value
    /// "name50" means that all names from "name01" to "name50" are used.
    mutable std::unordered_map<WString, WString> skips_;
};

/// A list that owns its items. Items are found by name in constant time.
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

    /// Returns the first item with the name, or null.
    Item* Find(const WString& name) const {
        return static_cast<Item*>(names_->Find(name, [&]() -> Named* {
            return std::ranges::find(items_, name, [](const auto& item) { return item->Named::Name(); })
                ->get();
        }));
    }
    /// Returns -1 if the item is not in the list.
    int IndexOf(const Item* item) const {
        if (!item) return -1;
        const auto found = std::ranges::find(items_, item, [](const auto& own) { return own.get(); });
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }
    /// Returns the name if it is unused. Otherwise, returns the name with the next unused number.
    WString UnusedName(const WString& name) const { return names_->UnusedName(name); }

private:
    std::vector<std::unique_ptr<Item>> items_;
    std::unique_ptr<NameTable> names_ = std::make_unique<NameTable>();
};

} // namespace ambrel
