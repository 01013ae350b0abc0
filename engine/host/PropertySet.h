#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// A named list of texts kept in the shared settings, such as the boxes that a window remembers.
class PropertySet {
public:
    explicit PropertySet(WString name = {}) : name(std::move(name)) {}

    struct Property {
        WString key;
        WString text1;
        WString text2;
        int number = 0;
        WString value;
    };

    WString name;
    std::vector<Property> properties;

    void AddProperty(const WString& key, const WString& text1, const WString& text2, int number,
                     const WString& value);
    /// Of the first property with this key; empty when there is none.
    const WString& GetValue(const WString& key) const;
    // False when the shared settings cannot be opened.
    bool Load();
    bool Save() const;
};

/// Reads a remembered rectangle; components that are not remembered stay as they are.
bool LoadWindowRect(const WString& a, const WString& b, Rect& rect);

} // namespace ambrel
