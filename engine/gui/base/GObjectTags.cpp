#include "engine/gui/base/GObject.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"

namespace ambrel {

namespace {

int lastId = 0;

/// An option that sets a part of an object's position or size, e.g. tag::Width. The next two numbers are the
/// options for its minimum and maximum, e.g. tag::MinWidth and tag::MaxWidth.
struct PlacementTag {
    int id;
    double Rect::*part;
};
constexpr PlacementTag PlacementTags[] = {
    {tag::Width.id, &Rect::width}, {tag::Height.id, &Rect::height}, {tag::Depth.id, &Rect::depth},
    {tag::X.id, &Rect::x},         {tag::Y.id, &Rect::y},           {tag::Z.id, &Rect::z},
};

struct FlagTag {
    int id;
    uint64_t flag;
};
constexpr FlagTag FlagTags[] = {
    {tag::Framed.id, FLAG_FRAMED},
    {tag::Boxed.id, FLAG_BOXED},
    {tag::Disabled.id, FLAG_DISABLED},
    {tag::Hidden.id, FLAG_CREATEHIDDEN},
    {tag::DragBar.id, FLAG_DRAGBAR},
    {tag::Resizable.id, FLAG_RESIZABLE},
    {tag::UnmappedPosition.id, FLAG_UNMAPPEDPOSITION},
    {tag::UnmappedSize.id, FLAG_UNMAPPEDSIZE},
    {tag::KeepInsideX.id, FLAG_KEEPINSIDEX},
    {tag::KeepInsideY.id, FLAG_KEEPINSIDEY},
    {tag::OwnTextOnly.id, FLAG_OWNTEXTONLY},
    {tag::Compact.id, FLAG_COMPACT},
    {tag::Plain.id, FLAG_PLAIN},
    {tag::Detached.id, FLAG_DETACHED},
    {tag::TakesKeys.id, FLAG_TAKESKEYS},
    {tag::Dead.id, FLAG_DEAD},
    {tag::Suppressed.id, FLAG_SUPPRESSED},
    {tag::Faceless.id, FLAG_FACELESS},
    {tag::HitThroughView.id, FLAG_HITTHROUGHVIEW},
};

} // namespace

void GObject::ApplyTags(const TagList& tags) {
    ApplyTagItems(tags);
    if (id_ == -1) id_ = ++lastId;
}

void GObject::ApplyTagItems(const TagList& tags) {
    for (const TagItem& item : tags) {
        if (!ApplyPlacementTag(item) && !ApplyLookTag(item)) ApplyTag(item);
        ParseTag(item);
        if (item.id != tag::Include.id) continue;
        if (const auto& shared = tag::Include.Of(item)) ApplyTagItems(*shared);
    }
}

bool GObject::ApplyPlacementTag(const TagItem& item) {
    for (const auto& [id, part] : PlacementTags) {
        if (item.id < id || item.id > id + 2) continue;
        const double value = TagKey<double>{item.id}.Of(item);
        if (item.id == id) {
            placement_.*part = requested_.*part = value;
        } else {
            auto& limit = item.id == id + 1 ? minLimit_ : maxLimit_;
            if (!limit) limit.emplace();
            (*limit).*part = value;
        }
        return true;
    }
    return false;
}

void GObject::ApplyTag(const TagItem& item) {
    for (const auto& [id, flag] : FlagTags) {
        if (id == item.id) ChangeFlags(TagKey<bool>{id}.Of(item), flag);
    }
    switch (item.id) {
    case tag::Disabled.id:
        if (tag::Disabled.Of(item)) SetState(STATE_DISABLED);
        break;
    case tag::Horizontal.id:
    case tag::Vertical.id: {
        const bool horizontal = TagKey<bool>{item.id}.Of(item) == (item.id == tag::Horizontal.id);
        ChangeFlags(horizontal, FLAG_HORIZONTAL);
        ChangeFlags(!horizontal, FLAG_VERTICAL);
        break;
    }
    case tag::Topmost.id:
        if (!tag::Topmost.Of(item)) break;
        SetFlags(FLAG_TOPMOST);
        placement_.z = requested_.z = depth::Topmost;
        break;
    case tag::Align.id:
        if (const AlignTo& rule = tag::Align.Of(item); rule.anchor)
            GetOrCreateAlignment().Attach(rule.edges, rule.anchor);
        break;
    case tag::TakeAlignment.id:
        if (GObject* from = tag::TakeAlignment.Of(item)) Alignment::MoveTo(*from, *this);
        break;
    case tag::Text.id: text_ = tag::Text.Of(item); break;
    case tag::ToolTip.id: SetToolTip(tag::ToolTip.Of(item)); break;
    case tag::Id.id: id_ = tag::Id.Of(item); break;
    case tag::Handler.id: AddMessHandler(tag::Handler.Of(item)); break;
    case tag::Delegate.id: delegate_ = tag::Delegate.Of(item); break;
    case tag::HotKey.id: AddHotKey(this, tag::HotKey.Of(item)); break;
    case tag::AlwaysRedraw.id: alwaysRedraw_ = tag::AlwaysRedraw.Of(item); break;
    default: break;
    }
}

bool GObject::ApplyLookTag(const TagItem& item) {
    const auto plain = [this]() -> FX& { return GetOrCreateLook(STATE_NORMAL, style::Plain); };
    switch (item.id) {
    case tag::ForeColour.id: plain().SetForeColour(tag::ForeColour.Of(item)); return true;
    case tag::BackColour.id: plain().SetBackColour(tag::BackColour.Of(item)); return true;
    case tag::FrameColour1.id:
    case tag::FrameColour2.id:
    case tag::FrameColour3.id:
    case tag::FrameColour4.id:
        plain().SetFrameColour(item.id - tag::FrameColour1.id + 1, TagKey<Colour>{item.id}.Of(item));
        return true;
    case tag::Alpha.id: plain().SetAlpha(tag::Alpha.Of(item)); return true;
    case tag::Look.id:
        if (const FX* look = tag::Look.Of(item)) plain().Merge(*look);
        return true;
    case tag::SourceKey.id:
        plain();
        for (const auto& look : looks_)
            if (look) look->SetSrcKey(tag::SourceKey.Of(item));
        return true;
    case tag::UseSourceKey.id: ChangeFXFlags(tag::UseSourceKey.Of(item), LOOK_SRCKEY); return true;
    case tag::Shadow.id:
        ChangeFXFlags(tag::Shadow.Of(item), LOOK_SHADOW);
        if (FX* look = FindFX(STATE_NORMAL)) look->SetShadowAlpha(0x80);
        return true;
    default: return false;
    }
}

} // namespace ambrel
