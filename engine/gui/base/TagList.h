#pragma once

#include "engine/display/PictureCell.h"
#include "engine/gui/base/Messages.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <any>
#include <concepts>
#include <initializer_list>
#include <memory>
#include <vector>

namespace ambrel {

class Bank;
class FX;
class GObject;
class TagList;

/// An option for creating an object. Consists of the option's number and its value.
struct TagItem {
    int id = 0;
    std::any value;
};

/// True if a value of type V can be used for an option of type T. The types of numbers may differ. Pointers
/// and texts cannot be used for bool.
template <class V, class T>
concept FitsTag = std::constructible_from<T, V> &&
    (!std::is_arithmetic_v<T> || std::is_arithmetic_v<std::remove_cvref_t<V>> ||
     (std::is_enum_v<std::remove_cvref_t<V>> && std::convertible_to<V, T>));

/// Defines an option for creating objects, and the type of its value. For example, `tag::Width(92)` creates
/// an option, and `tag::Width.Of(item)` returns its value.
///
/// Give new options of a class numbers from 10001 on that none of its base classes uses.
template <class T>
struct TagKey {
    int id;

    template <FitsTag<T> V>
    TagItem operator()(V&& value) const {
        if constexpr (std::is_arithmetic_v<T>)
            return {id, static_cast<T>(value)};
        else
            return {id, T(std::forward<V>(value))};
    }
    /// Creates an option whose value has several members, e.g. `tag::ForeColour(255, 0, 0)`.
    template <class... Parts>
    requires(sizeof...(Parts) > 1) TagItem operator()(Parts&&... parts) const {
        return {id, T{std::forward<Parts>(parts)...}};
    }

    const T& Of(const TagItem& item) const { return std::any_cast<const T&>(item.value); }
};

/// List of options for creating an object. They are applied in order, so if an option occurs twice, the last
/// one counts.
class TagList {
public:
    TagList() = default;
    TagList(std::initializer_list<TagItem> items) : items_(items) {}

    TagList& Add(TagItem item) {
        items_.push_back(std::move(item));
        return *this;
    }
    TagList& Add(const TagList& more) {
        items_.insert(items_.end(), more.items_.begin(), more.items_.end());
        return *this;
    }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    bool IsEmpty() const { return items_.empty(); }

private:
    std::vector<TagItem> items_;
};

/// Option that aligns edges of the new object with edges of another object, its anchor. See Alignment.h.
struct AlignTo {
    uint64_t edges = 0;
    GObject* anchor = nullptr;
};

struct TagFont {
    WString name;
    int size = 0;
};

/// Where the picture of a control comes from: a file, or one item of a picture bank. If neither is set, there
/// is no picture.
struct ImageSource {
    WString fileName;
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;

    ImageSource() = default;
    ImageSource(WString fileName) : fileName(std::move(fileName)) {}
    ImageSource(Bank* bank, int row, int column) : bank(bank), row(row), column(column) {}
    ImageSource(Bank* bank, const PictureCell& cell) : ImageSource(bank, cell.row, cell.column) {}
};

/// A picture that is drawn as background of an object. `pitch` (1 to 5) determines whether it is repeated or
/// stretched.
struct TagAlphaMap {
    WString fileName;
    int pitch = 0;
};

/// Background colour in the picture files of controls. Pixels of this colour are transparent.
inline constexpr Colour TransparentControlColour(255, 0, 255);

/// Options for creating objects that all objects support.
namespace tag {

// Options for position and size in the parent, and their limits
inline constexpr TagKey<double> Width{1}, MinWidth{2}, MaxWidth{3};
inline constexpr TagKey<double> Height{5}, MinHeight{6}, MaxHeight{7};
inline constexpr TagKey<double> Depth{9}, MinDepth{10}, MaxDepth{11};
inline constexpr TagKey<double> X{13}, MinX{14}, MaxX{15};
inline constexpr TagKey<double> Y{17}, MinY{18}, MaxY{19};
inline constexpr TagKey<double> Z{21}, MinZ{22}, MaxZ{23};
inline constexpr TagKey<bool> Topmost{34};
inline constexpr TagKey<bool> UnmappedPosition{43}, UnmappedSize{44};
inline constexpr TagKey<AlignTo> Align{59};
inline constexpr TagKey<GObject*> TakeAlignment{60};

// Options for type and behaviour
inline constexpr TagKey<int> Id{165};
inline constexpr TagKey<WString> Text{45}, ToolTip{191};
inline constexpr TagKey<bool> Disabled{37}, Hidden{39}, Suppressed{202}, Dead{181}, Detached{166};
inline constexpr TagKey<bool> Horizontal{32}, Vertical{33};
inline constexpr TagKey<bool> DragBar{41}, Resizable{42};
inline constexpr TagKey<bool> KeepInsideX{61}, KeepInsideY{62};
inline constexpr TagKey<bool> TakesKeys{177}, HitThroughView{211};
inline constexpr TagKey<bool> AlwaysRedraw{212};
inline constexpr TagKey<MessHandler> Handler{164};
inline constexpr TagKey<GObject*> Delegate{185};
/// Letter of the key that activates the object when pressed together with Alt.
inline constexpr TagKey<char16_t> HotKey{174};

// Options that only some classes of objects use
inline constexpr TagKey<bool> Framed{35}, Boxed{36}, OwnTextOnly{149}, Compact{155}, Plain{156};
inline constexpr TagKey<bool> Faceless{206};

// Colours and other visual attributes in the normal state
inline constexpr TagKey<Colour> ForeColour{67}, BackColour{69};
inline constexpr TagKey<Colour> FrameColour1{71}, FrameColour2{72}, FrameColour3{73}, FrameColour4{74};
inline constexpr TagKey<int> Alpha{78};
/// Visual attributes that are added to those of the normal state. The caller keeps ownership of the FX
/// object.
inline constexpr TagKey<const FX*> Look{167};

// Visual attributes that are set for all states of the object
inline constexpr TagKey<Colour> SourceKey{75};
inline constexpr TagKey<bool> UseSourceKey{38}, Shadow{205};

/// Applies all options in a list that several objects share.
inline constexpr TagKey<std::shared_ptr<const TagList>> Include{208};

} // namespace tag

} // namespace ambrel
