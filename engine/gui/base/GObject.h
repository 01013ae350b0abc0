#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/TagList.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

namespace ambrel {

struct BlitParams;
class Alignment;
class Bitmap;
class FX;
class ObjectTimer;

/// Kinds of objects. The numbers index the table of default gadget images.
enum class ObjectType : uint16_t {
    Default,
    Box,
    Circle,
    Frame,
    Arrow,
    Image,
    Line,
    Text,
    TextEdit,
    Media,
    Canvas,
    ThreeDee,
    Flood,
    Pixel,
    Ole,
    Doppleganger,
    Template,
    CTemplate,
    RenderMap,
    Screen,
    Window,
    Button,
    CheckBox,
    Radio,
    Slider,
    ScrollBar,
    ListView,
    TreeList,
    ToolBar,
    DragBar,
    ResizeBar,
    TabBar,
    Menu,
    ProgressBar,
    Colour,
    Gradient,
    Cursor,
    ComboBox,
    Label,
    Icon,
    PathView,
    View,
    SpinObject,
    TimeLine,
    Crop,
    Shadow,
    ToolTip,
    MWindow,
    OnScreenKb,
    StickyBar1,
    StickyBar2,
    StickyBar3,
    Browser,
    Properties,
};
const char* TypeName(ObjectType type);

enum ObjectState : int {
    STATE_CURRENT = -1, ///< for GetFX: whatever state the object is in
    STATE_NORMAL = 0,
    STATE_HIGHLIGHTED = 1,
    STATE_SELECTED = 2,
    STATE_DISABLED = 3,
};

/// Bits of an object's flag word. Classes keep their own options in the bits without a name here.
enum ObjectFlag : uint64_t {
    FLAG_DRAGBAR = 1ull << 0,
    FLAG_RESIZABLE = 1ull << 1,
    FLAG_TOPMOST = 1ull << 2,
    FLAG_HORIZONTAL = 1ull << 4,
    FLAG_VERTICAL = 1ull << 5,
    FLAG_OPTION204 = 1ull << 6,
    FLAG_SUPPRESSED = 1ull << 9, ///< not drawn and not invalidated, though not hidden
    FLAG_OWNWINDOW = 1ull << 10,
    FLAG_FRAMED = 1ull << 12,
    FLAG_UNMAPPEDSIZE = 1ull << 15, ///< the parent's zoom does not apply to the size
    FLAG_UNMAPPEDPOSITION = 1ull << 16,
    FLAG_DISABLED = 1ull << 20,
    FLAG_HIDDEN = 1ull << 21,
    FLAG_PURGED = 1ull << 22,
    FLAG_CREATEHIDDEN = 1ull << 24,
    FLAG_DETACHED = 1ull << 28, ///< never enters a parent's children
    FLAG_BOXED = 1ull << 29,
    FLAG_OPTION141 = 1ull << 30,
    FLAG_FACELESS = 1ull << 32, ///< an item of a menu, without a face of its own
    FLAG_PLAIN = 1ull << 33,
    FLAG_OWNTEXTONLY = 1ull << 36, ///< the text is not copied into the normal look
    FLAG_IGNOREOWNEROFFSET = 1ull << 37,
    FLAG_HITTHROUGHVIEW = 1ull << 40,
    FLAG_TAKESKEYS = 1ull << 43,
    FLAG_DEAD = 1ull << 46, ///< the mouse passes through
    FLAG_OPTION186 = 1ull << 48,
    FLAG_COMPACT = 1ull << 49,
    FLAG_WINDOWBASE = 1ull << 50,
    FLAG_OPTION192 = 1ull << 51,
    FLAG_KEEPINSIDEX = 1ull << 52,
    FLAG_KEEPINSIDEY = 1ull << 53,
    FLAG_PIXELHIT = 1ull << 54, ///< transparent pixels let the mouse through

    FLAGS_INVISIBLE = FLAG_SUPPRESSED | FLAG_HIDDEN | FLAG_PURGED,
};

/// Placement components, as bits.
enum PlacementPart : uint32_t {
    PART_X = 0x01,
    PART_Y = 0x02,
    PART_Z = 0x04,
    PART_WIDTH = 0x08,
    PART_HEIGHT = 0x10,
    PART_DEPTH = 0x20,
    PART_ALL = 0x3F,
};

/// What a pair of numbers is that a view maps by its zoom and scroll offset.
enum class Mapping { Size = 0, Position = 1, InversePosition = -1 };

/// As what an object hears the second of two quick presses of the left mouse button.
enum class QuickPress { Press, DoubleClick, DoubleClickAndPress };

/// How an object's picture reaches its target.
enum class Transfer { Look, StretchNearest, StretchSmooth };

/// Whether windows, tool bars and menus cast shadows; a preference.
extern bool& WindowShadowOption;

/// The base of everything visible: screen, windows, controls, pictures, texts.
///
/// Objects form a tree under the screen; children lie in the order of their depth (z), the greatest on top.
/// An object with a bitmap of its own is a surface: its children draw into it, then it composes itself onto
/// the bitmap of its nearest ancestor that has one. A parent does not own its children.
class GObject {
public:
    GObject();
    virtual ~GObject();
    GObject(const GObject&) = delete;
    GObject& operator=(const GObject&) = delete;

    // --- Life: GObject.cpp ---

    /// Applies the options, enters the tree and shows the object. Without a parent it stands on the screen.
    ///
    /// A class's own Create is `Prepare(...)`, whatever it does itself, and `Complete()`.
    virtual bool Create(GObject* parent, const TagList& tags = {});
    /// Leaves the tree, the message layer, alignments and focus. May run more than once. Children stay alive
    /// without a parent. Destructors call it before the members go that the class's own functions use.
    void Uninitialise();
    /// Receives every creation option, in order, after the common ones have taken effect; at the end one item
    /// with id 0.
    virtual void ParseTag(const TagItem&) {}

    virtual bool RestoreSurfaces();
    virtual void DestroySurfaces();
    /// Frees the pictures of an object that is not needed now, or loads them again.
    virtual void SetPurgeState(bool purge);
    virtual bool Purged() const;
    virtual int CalcMemUsage() const;

    // --- The tree ---

    GObject* GetParent() const { return parent_.Get(); }
    virtual void SetParent(GObject* parent);
    /// The deepest first.
    const std::vector<GObject*>& GetChildren() const { return children_; }
    /// True when it was one.
    bool RemoveChild(GObject* child);
    /// Also follows delegates and hosts.
    bool IsDescendantOf(const GObject* other) const;
    /// The object that this one is displayed on, when that is not its parent.
    GObject* GetHost() const { return host_.Get(); }
    void SetHost(GObject* host) { host_ = host; }
    /// Every object between Create and Uninitialise, the oldest first.
    static const std::vector<GObject*>& All();
    void ReportChildren(bool recurse) const;

    // --- Attributes ---

    ObjectType GetType() const { return type_; }
    int GetId() const { return id_; }
    virtual void SetText(const WString& text) { text_ = text; }
    const WString& GetText() const { return text_; }
    void ClearText() { text_.Clear(); }
    virtual bool SetToolTip(const WString&) { return true; }
    /// Null where the object has no tool tip.
    virtual const WString* GetToolTip() const { return nullptr; }
    virtual bool IsEditing() const { return false; }
    /// On the screen, while the object is edited.
    virtual Rect CaretPlace() const { return {}; }

    bool TestFlags(uint64_t mask) const { return (flags_ & mask) != 0; }
    void SetFlags(uint64_t mask) { flags_ |= mask; }
    void ClearFlags(uint64_t mask) { flags_ &= ~mask; }
    void ChangeFlags(bool set, uint64_t mask) { set ? SetFlags(mask) : ClearFlags(mask); }
    uint64_t GetFlags() const { return flags_; }
    bool IsVisible() const { return !TestFlags(FLAG_HIDDEN); }

    int GetState() const { return state_; }
    void SetState(int state);
    virtual void Enable();
    virtual void Disable();
    /// Does nothing where it is so already.
    void SetEnabled(bool enabled);

    // --- Looks, one per state ---

    void SetFX(int state, const FX& look);
    /// The look of exactly that state, or null.
    FX* FindFX(int state) const;
    /// The look to draw with: that of the state or the next best, or null.
    FX* GetFX(int state = STATE_CURRENT) const;
    /// Makes a missing look from a default one.
    FX& NeedFX(int state, int styleNumber);
    void ChangeFXFlags(bool set, uint16_t mask);
    /// Called when somebody changed a look in place and the object must render itself anew.
    virtual void LookChanged() { Invalidate(); }

    // --- Messages: GObjectMessages.cpp ---

    /// The class's reaction. Says through SetHandled whether it consumed the message.
    virtual void OnMess(GObject* /*sender*/, int /*message*/, MessParam /*p1*/, MessParam /*p2*/,
                        MessParam /*p3*/) {}
    /// OnMess, then every hook. A disabled object hears nothing.
    void SendMess(GObject* sender, int message, MessParam p1 = 0, MessParam p2 = 0, MessParam p3 = 0);
    void AddMessHandler(MessHandler handler, void* userValue = nullptr);
    void RemoveMessHandler(MessHandler handler);
    void RemoveAllMessHandlers() { hooks_.clear(); }
    struct Hook {
        MessHandler handler;
        void* userValue;
    };
    const std::vector<Hook>& MessHandlers() const { return hooks_; }
    /// Whoever does not ask for double clicks hears a press like any other.
    virtual QuickPress SecondPress() { return QuickPress::Press; }
    void SetHandled(bool handled) { handled_ = handled; }
    bool WasHandled() const { return handled_; }
    /// Who gets this object's messages.
    GObject* GetDelegate() const { return delegate_.Get(); }
    void SetDelegate(GObject* delegate) { delegate_ = delegate; }
    GObject* FinalDelegate();

    // --- Drawing: GObjectDraw.cpp ---

    virtual void Draw();
    virtual void DrawChildren();
    /// Composes a picture onto the target with the current look. No source is the object's own bitmap, an
    /// empty area the whole of it.
    virtual void Blit(Bitmap* source = nullptr, const Rect& area = {0, 0, 0, 0},
                      Transfer transfer = Transfer::Look);
    virtual void Show();
    /// Invalidates nothing: the parent's picture stays until something redraws it.
    virtual void Hide();
    /// Does nothing where it is so already.
    void SetVisible(bool visible);
    /// Marks the object and its ancestors for the next frame, up to the first one that is not drawn.
    virtual void Invalidate();
    void InvalidateTree();
    bool NeedsRedraw() const { return redraw_; }
    /// Brings content from outside up to date before a full redraw: a media frame, a slider's thumb.
    virtual void RefreshContent() {}
    /// The picture files that objects share were loaded again.
    virtual void ImagesReloaded();

    Bitmap* GetBitmap() const { return bitmap_.get(); }
    const std::shared_ptr<Bitmap>& ShareBitmap() const { return bitmap_; }
    void SetBitmap(std::shared_ptr<Bitmap> bitmap);
    /// The nearest ancestor with a bitmap, and that bitmap.
    GObject* GetSurfaceOwner() const { return surfaceOwner_.Get(); }
    Bitmap* GetTarget() const;
    /// Where the object lies on its target.
    const Vector3& GetScreenPosition() const { return screenPosition_; }
    /// The same with its size, as a view shows them.
    Rect ShownArea() const;

    /// The frame timer, made on first use; it calls TimerProc.
    ObjectTimer& Timer();
    bool HasTimer() const { return timer_ != nullptr; }
    virtual void TimerProc() {}

    // --- Placement: GObjectPlacement.cpp ---

    const Rect& GetPlacement() const { return placement_; }
    double GetX() const { return placement_.x; }
    double GetY() const { return placement_.y; }
    double GetZ() const { return placement_.z; }
    double GetWidth() const { return placement_.width; }
    double GetHeight() const { return placement_.height; }
    void SetLimits(const Rect& minimum, const Rect& maximum);
    const std::optional<Rect>& GetMinLimit() const { return minLimit_; }
    const std::optional<Rect>& GetMaxLimit() const { return maxLimit_; }

    /// The only way to change a placement. Unset components stay; the rest is made whole and limited.
    virtual void Resize(const Rect& placement);
    void SetPosition(double x, double y, double z = COORD_UNSET);
    /// Which components the last Resize changed, here and in visible children.
    uint32_t CollectChanged(uint32_t mask = PART_ALL) const;
    void UpdateSurfacePosition();
    double ScreenX() const;
    double ScreenY() const;
    double TopLevelDepth() const;
    Vector3 GlobalToLocal(double x, double y, Mapping mapping = Mapping::Position) const;
    Vector3 LocalToGlobal(double x, double y) const;

    /// The point is in the parent's coordinates.
    virtual bool ContainsPoint(double x, double y) const;
    /// The picture that is seen now and the part of it that fills the object; null when there is none.
    virtual Bitmap* SeenPicture(Rect& area) const;
    /// Whether the object accepts the mouse where it is now.
    virtual bool HitTest(int message, double x, double y);
    /// The topmost descendant under a point in this object's coordinates, or null.
    GObject* HitTestChildren(int message, double x, double y);
    /// A view that is in its zoom mode keeps the mouse from its children, except those with the option.
    virtual bool HasView() const { return false; }
    bool TestOptionBit() const { return TestFlags(FLAG_HITTHROUGHVIEW); }

    // What a view does to its children's coordinates.
    virtual void MapPoint(double& /*x*/, double& /*y*/, Mapping) const {}
    virtual void UnmapPoint(double& /*x*/, double& /*y*/, Mapping) const {}
    virtual void MapRect(Rect&, Mapping) const {}
    virtual void UnmapRect(Rect&, Mapping) const {}
    /// Unset components stay.
    virtual void SetScale(const Vector3&) {}
    virtual Vector3 GetScale() const { return {1, 1, 1}; }
    virtual void SetOffset(const Vector3&) {}
    virtual Vector3 GetOffset() const { return {}; }

    // --- Alignment: Alignment.h ---

    /// Replaces all alignment.
    void SetAlignment(double x, double y, double width, double height,
                      std::initializer_list<AlignTo> anchors);
    Alignment& NeedAlignment();

protected:
    /// First half of every Create: default look, parent, options, alignment.
    void Prepare(GObject* parent, const TagList& tags, int styleNumber, ObjectType type);
    /// Second half: enters the tree, takes a depth, applies the size, and shows the object.
    virtual bool Complete();

    /// Renders background, frame and state images into the object's bitmap.
    virtual void UpdateLook() {}
    /// Renders the look's text.
    virtual void DrawLook() {}
    /// Gives the object's bitmap the object's size.
    void SizeBitmap();
    void MarkRedraw(bool redraw) { redraw_ = redraw; }
    bool IsAlwaysRedrawn() const { return alwaysRedraw_; }

private:
    friend class Alignment;
    friend class GuiRef<GObject>;

    static bool IsOlder(const GObject* a, const GObject* b);
    static bool LiesBelow(const GObject* a, const GObject* b);
    void InsertChild(GObject* child);
    void DropRefs();
    /// Renders a running cross-fade; answers the bitmap to draw from, and its area.
    Bitmap* Fade(Bitmap& source, Rect& from);
    /// The map of a cross-fade, in the size that the object has now.
    const Bitmap* SizedMap(const std::shared_ptr<Bitmap>& map, int width, int height);
    void DrawShadow(Bitmap& target, Bitmap* source, const Rect& from, const Rect& area, uint32_t mode,
                    const BlitParams& params);
    void StoreParts(const Rect& placement);
    void StoreDepth(double z);
    Vector3 PositionInParent(Mapping mapping) const;
    /// In the parent's coordinates, as a view shows them.
    Rect MappedArea() const;
    void ApplyTags(const TagList& tags);
    void ApplyTagItems(const TagList& tags);
    void ApplyTag(const TagItem& item);
    bool ApplyPlacementTag(const TagItem& item);
    bool ApplyLookTag(const TagItem& item);

    // What the search under the mouse reads of every object lies close together.
    uint64_t flags_ = FLAG_VERTICAL | FLAG_HIDDEN;
    GuiRef<> parent_;
    Rect placement_;
    Rect requested_; ///< the placement as it was asked for; alignment adds it as an offset
    std::optional<Rect> minLimit_;
    std::optional<Rect> maxLimit_;
    uint32_t changed_ = 0;
    Vector3 screenPosition_;

    GuiRef<> surfaceOwner_;
    GuiRef<> delegate_;
    GuiRef<> host_;
    std::vector<GObject*> children_;
    double nextChildDepth_ = 20;
    uint64_t number_ = 0;          // counts up with every object made
    mutable uint32_t refSlot_ = 0; // this object's entry in the table of weak handles

    std::shared_ptr<Bitmap> bitmap_;
    std::unique_ptr<Bitmap> effectBitmap_;
    std::unique_ptr<Bitmap> sizedMap_;
    std::shared_ptr<const Bitmap> sizedFrom_;
    std::unique_ptr<Alignment> alignment_;
    std::unique_ptr<ObjectTimer> timer_;
    std::vector<Hook> hooks_;
    std::array<std::unique_ptr<FX>, 4> looks_;

    ObjectType type_ = ObjectType::Default;
    int id_ = -1;
    int state_ = STATE_NORMAL;
    bool handled_ = false;
    bool redraw_ = false;
    bool alwaysRedraw_ = false;
    bool created_ = false;
    WString text_;
};

/// Creates an object that the caller owns.
template <class T>
GuiPtr<T> NewObject(GObject* parent, const TagList& tags = {}) {
    GuiPtr<T> object(new T);
    if (!object->Create(parent, tags)) return nullptr;
    return object;
}

} // namespace ambrel
