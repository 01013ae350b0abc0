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

/// One creation option: the number of its key and a value of the key's type.
struct TagItem {
    int id = 0;
    std::any value;
};

/// An argument that may stand for a value of T: numbers become other numbers, but neither a pointer nor a
/// text becomes a bool.
template <class V, class T>
concept FitsTag = std::constructible_from<T, V> &&
    (!std::is_arithmetic_v<T> || std::is_arithmetic_v<std::remove_cvref_t<V>> ||
     (std::is_enum_v<std::remove_cvref_t<V>> && std::convertible_to<V, T>));

/// Names an option and fixes the type of its value. `tag::Width(92)` makes the item, `tag::Width.Of(item)`
/// reads it back.
///
/// Common options have numbers below 213; most classes number their own from 10001 on. Equal numbers of
/// different classes mean different things, so no class uses one of its bases'.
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
    /// For values of several parts: `tag::ForeColour(255, 0, 0)`, `tag::Align(edges, window)`.
    template <class... Parts>
    requires(sizeof...(Parts) > 1) TagItem operator()(Parts&&... parts) const {
        return {id, T{std::forward<Parts>(parts)...}};
    }

    const T& Of(const TagItem& item) const { return std::any_cast<const T&>(item.value); }
};

/// The options that an object is created with. They apply strictly in their order; the last one wins.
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

/// Where the edges of an object follow those of its anchor; see Alignment.h for the codes.
struct AlignTo {
    uint64_t edges = 0;
    GObject* anchor = nullptr;
};

struct TagFont {
    WString name;
    int size = 0;
};

/// The picture of a gadget: none, a file, or a cell of an image bank.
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

/// A picture whose brightness fills an object's background, and how it is repeated (1 to 5).
struct TagAlphaMap {
    WString fileName;
    int pitch = 0;
};

/// The ground of the gadgets' pictures, which is left out when they are drawn.
inline constexpr Colour GadgetKey(255, 0, 255);

/// The options that every object understands.
namespace tag {

// Placement in the parent, and its limits.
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

// What the object is and does.
inline constexpr TagKey<int> Id{165};
inline constexpr TagKey<WString> Text{45}, ToolTip{191};
inline constexpr TagKey<bool> Disabled{37}, Hidden{39}, Suppressed{202}, Dead{181}, Detached{166};
inline constexpr TagKey<bool> Horizontal{32}, Vertical{33};
inline constexpr TagKey<bool> OwnWindow{40}, DragBar{41}, Resizable{42};
inline constexpr TagKey<bool> KeepInsideX{61}, KeepInsideY{62};
inline constexpr TagKey<bool> TakesKeys{177}, HitThroughView{211};
inline constexpr TagKey<bool> AlwaysRedraw{212};
inline constexpr TagKey<MessHandler> Handler{164};
inline constexpr TagKey<GObject*> Delegate{185};
/// Pressed together with Alt.
inline constexpr TagKey<char16_t> HotKey{174};

// Choices that single classes read.
inline constexpr TagKey<bool> Framed{35}, Boxed{36}, Option141{141}, OwnTextOnly{149}, Compact{155},
    Plain{156};
inline constexpr TagKey<bool> IgnoreOwnerOffset{175}, Option186{186}, Option192{192}, Option204{204},
    Faceless{206};

// The look in the normal state.
inline constexpr TagKey<Colour> ForeColour{67}, BackColour{69};
inline constexpr TagKey<Colour> FrameColour1{71}, FrameColour2{72}, FrameColour3{73}, FrameColour4{74};
inline constexpr TagKey<int> Alpha{78};
inline constexpr TagKey<int> LookWord{139}, LookValue{140};
inline constexpr TagKey<double> OffsetX{16}, OffsetY{20}, OffsetZ{24};
inline constexpr TagKey<double> AngleX{27}, AngleY{29}, AngleZ{31};
/// Merged into the normal look; the caller keeps the record.
inline constexpr TagKey<const FX*> Look{167};

// The looks of all states that exist when the option is read.
inline constexpr TagKey<Colour> SourceKey{75}, DestKey{76};
inline constexpr TagKey<bool> UseSourceKey{38}, Shadow{205};

/// Continues in a shared list, then comes back.
inline constexpr TagKey<std::shared_ptr<const TagList>> Include{208};

} // namespace tag

} // namespace ambrel
