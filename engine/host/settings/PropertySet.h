#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// A named list of texts in the shared settings. For example, a window saves the states of its check boxes in
/// it.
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
    /// Returns the value of the first property with this key, or an empty text.
    const WString& GetValue(const WString& key) const;
    // Load and Save return false if the shared settings cannot be opened.
    bool Load();
    bool Save() const;
};

/// Reads the saved position and size of a window. Values that were not saved stay unchanged in `rect`.
bool LoadWindowRect(const WString& a, const WString& b, Rect& rect);

} // namespace ambrel
