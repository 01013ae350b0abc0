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

/// Kinds of objects. The numbers are indices in the table of default pictures for each kind.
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
    Count, ///< number of types
};
const char* ObjectTypeName(ObjectType type);

enum ObjectState : int {
    /// The object's current state, whatever it is. Valid for GetFX(), but not for SetState().
    STATE_CURRENT = -1,
    STATE_NORMAL = 0,
    STATE_HIGHLIGHTED = 1,
    STATE_SELECTED = 2,
    STATE_DISABLED = 3,
};

/// Flags of an object. Some of them are only used by derived classes.
enum ObjectFlag : uint64_t {
    FLAG_DRAGBAR = 1ull << 0,
    FLAG_RESIZABLE = 1ull << 1,
    FLAG_TOPMOST = 1ull << 2,
    FLAG_HORIZONTAL = 1ull << 4,
    FLAG_VERTICAL = 1ull << 5,
    /// The object is not drawn, but IsVisible() still returns true.
    FLAG_SUPPRESSED = 1ull << 9,
    FLAG_FRAMED = 1ull << 12,
    /// The zoom of the parent does not affect the size of this object.
    FLAG_UNMAPPEDSIZE = 1ull << 15,
    FLAG_UNMAPPEDPOSITION = 1ull << 16,
    FLAG_DISABLED = 1ull << 20,
    FLAG_HIDDEN = 1ull << 21,
    FLAG_PURGED = 1ull << 22,
    FLAG_CREATEHIDDEN = 1ull << 24,
    /// The object is not in its parent's list of children.
    FLAG_DETACHED = 1ull << 28,
    FLAG_BOXED = 1ull << 29,
    /// The object is drawn without a background picture, e.g. an item of a menu.
    FLAG_FACELESS = 1ull << 32,
    FLAG_PLAIN = 1ull << 33,
    /// The object's text is not copied into the look (FX) of the normal state.
    FLAG_OWNTEXTONLY = 1ull << 36,
    FLAG_HITTHROUGHVIEW = 1ull << 40,
    FLAG_TAKESKEYS = 1ull << 43,
    /// The object ignores the mouse. Clicks reach the objects behind it.
    FLAG_DEAD = 1ull << 46,
    FLAG_COMPACT = 1ull << 49,
    FLAG_WINDOWBASE = 1ull << 50,
    FLAG_KEEPINSIDEX = 1ull << 52,
    FLAG_KEEPINSIDEY = 1ull << 53,
    /// The object ignores the mouse at its transparent pixels.
    FLAG_PIXELHIT = 1ull << 54,

    FLAGS_INVISIBLE = FLAG_SUPPRESSED | FLAG_HIDDEN | FLAG_PURGED,
};

/// Bits for the parts of an object's position and size
enum PlacementPart : uint32_t {
    PART_X = 0x01,
    PART_Y = 0x02,
    PART_Z = 0x04,
    PART_WIDTH = 0x08,
    PART_HEIGHT = 0x10,
    PART_DEPTH = 0x20,
    PART_ALL = 0x3F,
};

/// Tells a view how to convert coordinates. Size applies only the zoom. Position also applies the scroll
/// position, and InversePosition applies it in the opposite direction.
enum class Mapping { Size = 0, Position = 1, InversePosition = -1 };

/// Which messages an object receives for the second of two quick clicks.
enum class QuickPress { Press, DoubleClick, DoubleClickAndPress };

/// True if windows, tool bars and menus have shadows. The user can change this in the preferences.
extern bool& WindowShadowOption;

/// Base class of everything visible: screen, windows, controls, pictures and texts.
///
/// Objects form a tree below the screen. Parents do not own their children. Children are sorted by depth (z);
/// the child with the highest depth is in front.
///
/// An object may have its own bitmap. Its children are then drawn into this bitmap. Afterwards, the bitmap is
/// drawn into the bitmap of a parent or another ancestor.
class GObject {
public:
    GObject();
    virtual ~GObject();
    GObject(const GObject&) = delete;
    GObject& operator=(const GObject&) = delete;

    // --- Creating and deleting objects: GObject.cpp ---

    /// Creates the object: applies the options, adds it to the tree of objects and shows it. If `parent` is
    /// null, the screen is the parent.
    ///
    /// Derived classes that override this function must call Prepare(), do their own work, and call
    /// FinishCreation().
    virtual bool Create(GObject* parent, const TagList& tags = {});
    /// Removes the object from the tree, and ends its timer, its alignments and all messages to it. Its
    /// children continue to exist without a parent. Can be called several times. Destructors of derived
    /// classes with parts must call it first, so that no messages arrive while the parts are being deleted.
    void Uninitialise();
    /// Called by Create() for each option in the given order, also for those that are common to all objects.
    virtual void ParseTag(const TagItem&) {}

    virtual bool RestoreSurfaces();
    virtual void DestroySurfaces();
    /// If `purge` is true, releases the object's pictures to save memory. Otherwise, loads them again.
    virtual void SetPurgeState(bool purge);
    virtual bool Purged() const;
    virtual int CalcMemUsage() const;

    // --- Parent and children ---

    GObject* GetParent() const { return parent_.Get(); }
    virtual void SetParent(GObject* parent);
    /// Returns the children of the object, sorted from back to front.
    const std::vector<GObject*>& GetChildren() const { return children_; }
    /// Removes a child. Returns false if the object was not a child.
    bool RemoveChild(GObject* child);
    /// Gives this object the place of `previous` in the order of drawing. Must be called when this object
    /// replaces `previous`. Otherwise, this object would be drawn in front of all older objects at the same
    /// depth.
    void TakeDrawingOrderOf(const GObject& previous);
    /// True if this object is below `other` in the tree of objects. Also true if `other` displays this object
    /// (see SetHost()) or receives its messages (see SetMessageReceiver()).
    bool IsDescendantOf(const GObject* other) const;
    /// Returns the object set with SetHost(), which displays this object. For example, an image can display a
    /// text. Null if there is none.
    GObject* GetDisplayingHost() const { return host_.Get(); }
    void SetHost(GObject* host) { host_ = host; }
    /// Returns all objects that exist, starting with the oldest. An object is in this list between Create()
    /// and Uninitialise().
    static const std::vector<GObject*>& All();
    void ReportChildren(bool recurse) const;

    // --- Type, text, flags and state ---

    ObjectType GetType() const { return type_; }
    int GetId() const { return id_; }
    virtual void SetText(const WString& text) { text_ = text; }
    const WString& GetText() const { return text_; }
    void ClearText() { text_.Clear(); }
    virtual bool SetToolTip(const WString&) { return true; }
    /// Returns the text of the tool tip, or null if objects of this class have none.
    virtual const WString* GetToolTip() const { return nullptr; }
    /// Returns the object whose tool tip describes this one. For a part of a control, e.g. the text field of
    /// a combo box, this is the control. Returns null if there is no tool tip.
    const GObject* FindToolTipOwner() const {
        for (const GObject* object : {this, static_cast<const GObject*>(GetParent())})
            if (const WString* tip = object ? object->GetToolTip() : nullptr; tip && !tip->IsEmpty())
                return object;
        return nullptr;
    }
    virtual bool IsEditing() const { return false; }
    /// Returns the position of the text cursor on the screen while the object is being edited.
    virtual Rect CaretRectangle() const { return {}; }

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
    /// Enables or disables the object. Does nothing if the object already has this state.
    void SetEnabled(bool enabled);

    // --- Looks: colours, font and frame for each state ---

    void SetFX(int state, const FX& look);
    /// Returns the look (colours, font and frame) for exactly this state, or null if there is none.
    FX* FindFX(int state) const;
    /// Returns the look (colours, font and frame) with which an object in this state is drawn. If this state
    /// has no look, returns the best substitute, or null.
    FX* GetFX(int state = STATE_CURRENT) const;
    /// Returns the look (colours, font and frame) for a state. If there is none, creates it as a copy of the
    /// default look with the number `styleNumber`.
    FX& GetOrCreateLook(int state, int styleNumber);
    void ChangeFXFlags(bool set, uint16_t mask);
    /// Draws the object again. Must be called after its colours, font or frame were changed directly.
    virtual void LookChanged() { Invalidate(); }

    // --- Messages: GObjectMessages.cpp ---

    /// Handles a message to this object. Must call SetHandled(true) if it is a key message that no other
    /// object is to receive.
    virtual void OnMess(GObject* /*sender*/, int /*message*/, MessParam /*p1*/, MessParam /*p2*/,
                        MessParam /*p3*/) {}
    /// Delivers a message to this object: calls OnMess() and then all message handlers that were added.
    /// Disabled objects receive no messages.
    void SendMess(GObject* sender, int message, MessParam p1 = 0, MessParam p2 = 0, MessParam p3 = 0);
    void AddMessHandler(MessHandler handler, void* userValue = nullptr);
    void RemoveMessHandler(MessHandler handler);
    void RemoveAllMessHandlers() { hooks_.clear(); }
    struct Hook {
        MessHandler handler;
        void* userValue;
    };
    const std::vector<Hook>& MessHandlers() const { return hooks_; }
    /// Returns which messages the object receives for a double click. By default, the second click is just
    /// another press.
    virtual QuickPress MessagesOnDoubleClick() { return QuickPress::Press; }
    void SetHandled(bool handled) { handled_ = handled; }
    bool WasHandled() const { return handled_; }
    /// Returns the object that receives all messages in place of this object, or null if there is none.
    GObject* GetMessageReceiver() const { return delegate_.Get(); }
    void SetMessageReceiver(GObject* delegate) { delegate_ = delegate; }
    GObject* FinalDelegate();

    // --- Drawing: GObjectDraw.cpp ---

    virtual void Draw();
    virtual void DrawChildren();
    /// Draws a bitmap at the position of this object, with the colours and effects set for the object's
    /// current state. If `source` is null, the object's own bitmap is drawn. An empty `area` means an area of
    /// the object's size, in the upper left corner of the bitmap.
    virtual void Blit(Bitmap* source = nullptr, const Rect& area = {0, 0, 0, 0});
    virtual void Show();
    /// Hides the object. It disappears from the screen in the next frame.
    virtual void Hide();
    /// Shows or hides the object. Does nothing if the object already has this state.
    void SetVisible(bool visible);
    /// Requests that the object and its ancestors are drawn in the next frame. Stops at the first ancestor
    /// that is not visible.
    virtual void Invalidate();
    void InvalidateTree();
    bool NeedsRedraw() const { return redraw_; }
    /// Called before a full redraw, to update content that changes by itself, e.g. a film's frame.
    virtual void RefreshContent() {}
    /// Called after shared pictures were reloaded from their files.
    virtual void ImagesReloaded();

    Bitmap* GetBitmap() const { return bitmap_.get(); }
    const std::shared_ptr<Bitmap>& GetSharedBitmap() const { return bitmap_; }
    void SetBitmap(std::shared_ptr<Bitmap> bitmap);
    /// Returns the nearest ancestor that has a bitmap. GetTargetBitmap() returns this bitmap, into which the
    /// object is drawn.
    GObject* GetAncestorWithBitmap() const { return surfaceOwner_.Get(); }
    Bitmap* GetTargetBitmap() const;
    /// Returns the object's position in the bitmap into which it is drawn.
    const Vector3& GetScreenPosition() const { return screenPosition_; }
    /// Returns position and size in the bitmap into which the object is drawn, including the zoom of a view.
    Rect AreaInTargetBitmap() const;

    /// Returns the object's timer, which calls TimerProc(). It is created on first use.
    ObjectTimer& GetOrCreateTimer();
    bool HasTimer() const { return timer_ != nullptr; }
    virtual void TimerProc() {}

    // --- Position and size: GObjectPlacement.cpp ---

    const Rect& GetPlacement() const { return placement_; }
    double GetX() const { return placement_.x; }
    double GetY() const { return placement_.y; }
    double GetZ() const { return placement_.z; }
    double GetWidth() const { return placement_.width; }
    double GetHeight() const { return placement_.height; }
    void SetPlacementLimits(const Rect& minimum, const Rect& maximum);
    const std::optional<Rect>& GetMinimumPlacement() const { return minLimit_; }
    const std::optional<Rect>& GetMaximumPlacement() const { return maxLimit_; }

    /// Changes position and size. Components that are COORD_UNSET stay unchanged. The others are rounded and
    /// limited to the permitted range. All changes of position and size must use this function.
    virtual void Resize(const Rect& placement);
    void SetPosition(double x, double y, double z = COORD_UNSET);
    /// Changes the depth without rounding it.
    void SetDepth(double z);
    /// Returns which parts of position and size have changed in the last call of Resize(). Includes changes
    /// of visible children.
    uint32_t CollectChanged(uint32_t mask = PART_ALL) const;
    void UpdateSurfacePosition();
    double ScreenX() const;
    double ScreenY() const;
    double TopLevelDepth() const;
    Vector3 GlobalToLocal(double x, double y, Mapping mapping = Mapping::Position) const;
    Vector3 LocalToGlobal(double x, double y) const;

    /// True if the point is inside the object. `x` and `y` are relative to the parent.
    virtual bool ContainsPoint(double x, double y) const;
    /// Returns the object's bitmap or the frame of its film. Null if it has neither, e.g. because it draws a
    /// picture file directly. `area` receives the part of the bitmap or frame that fills the object.
    virtual Bitmap* GetShownPicture(Rect& area) const;
    /// True if the object reacts to the mouse at this position.
    virtual bool HitTest(int message, double x, double y);
    /// Searches the children, their children and so on for objects that react to the mouse at this point.
    /// Returns the frontmost one, or null. The point is relative to this object.
    GObject* HitTestChildren(int message, double x, double y);
    /// True if the object is a view in zoom mode. Its children then ignore the mouse, except those with
    /// FLAG_HITTHROUGHVIEW.
    virtual bool HasView() const { return false; }
    bool TestOptionBit() const { return TestFlags(FLAG_HITTHROUGHVIEW); }

    // Converts coordinates between a view and its contents, depending on the view's zoom and scroll position
    virtual void MapPoint(double& /*x*/, double& /*y*/, Mapping) const {}
    virtual void UnmapPoint(double& /*x*/, double& /*y*/, Mapping) const {}
    virtual void MapRect(Rect&, Mapping) const {}
    virtual void UnmapRect(Rect&, Mapping) const {}
    /// Sets the zoom or scale in each direction. Components that are COORD_UNSET stay unchanged.
    virtual void SetScale(const Vector3&) {}
    virtual Vector3 GetScale() const { return {1, 1, 1}; }
    virtual void SetOffset(const Vector3&) {}
    virtual Vector3 GetOffset() const { return {}; }

    // --- Alignment with other objects: Alignment.h ---

    /// Aligns this object with other objects. Replaces all its existing alignments.
    void SetAlignment(double x, double y, double width, double height,
                      std::initializer_list<AlignTo> anchors);
    Alignment& GetOrCreateAlignment();

protected:
    /// Must be called at the beginning of Create(). Sets the default look (colours, font and frame), the
    /// parent, the options and the alignment. At its end, Create() must call FinishCreation().
    void Prepare(GObject* parent, const TagList& tags, int styleNumber, ObjectType type);
    /// Must be called at the end of Create(). Adds the object to the tree, sets its depth and size, and shows
    /// it.
    virtual bool FinishCreation();

    /// Draws background, frame and pictures of the object.
    virtual void UpdateLook() {}
    /// Draws the text of the object.
    virtual void DrawLook() {}
    /// Changes the size of the object's bitmap to that of the object.
    void SizeBitmap();
    void SetNeedsRedraw(bool redraw) { redraw_ = redraw; }
    bool IsAlwaysRedrawn() const { return alwaysRedraw_; }
    /// Returns position and size relative to the parent, including the zoom of a view.
    Rect ZoomedAreaInParent() const;

private:
    friend class Alignment;
    friend class GuiRef<GObject>;

    static bool WasCreatedBefore(const GObject* a, const GObject* b);
    static bool IsDrawnBefore(const GObject* a, const GObject* b);
    void InsertChild(GObject* child);
    void InvalidateReferencesToObject();
    /// Draws the current step of a cross fade. Returns the bitmap that must be displayed. `from` receives the
    /// area of this bitmap that must be displayed.
    Bitmap* DrawFadeStep(Bitmap& source, Rect& from);
    /// Returns the grey picture that controls a cross fade, scaled to this size.
    const Bitmap* ScaledFadeMap(const std::shared_ptr<Bitmap>& map, int width, int height);
    void DrawShadow(Bitmap& target, Bitmap* source, const Rect& from, const Rect& area, uint32_t mode,
                    const BlitParams& params);
    void StoreChangedPlacement(const Rect& placement);
    Vector3 PositionInParent(Mapping mapping) const;
    void ApplyTags(const TagList& tags);
    void ApplyTagItems(const TagList& tags);
    void ApplyTag(const TagItem& item);
    bool ApplyPlacementTag(const TagItem& item);
    bool ApplyLookTag(const TagItem& item);

    // The first members are used to find the object under the mouse. They are next to each other in memory,
    // which makes the search faster.
    uint64_t flags_ = FLAG_VERTICAL | FLAG_HIDDEN;
    GuiRef<> parent_;
    Rect placement_;
    /// Position and size as requested by the caller. If the object is aligned with another object, these
    /// values are added to the calculated position and size.
    Rect requested_;
    std::optional<Rect> minLimit_;
    std::optional<Rect> maxLimit_;
    uint32_t changed_ = 0;
    Vector3 screenPosition_;

    GuiRef<> surfaceOwner_;
    GuiRef<> delegate_;
    GuiRef<> host_;
    std::vector<GObject*> children_;
    double nextChildDepth_ = 20;
    // Serial number of the object. Newer objects have higher numbers.
    uint64_t number_ = 0;
    // Decides which of two objects at the same depth is drawn first. Usually equal to `number_`.
    uint64_t drawingOrder_ = 0;
    // Index of this object in the table that GuiRef uses for weak references.
    mutable uint32_t refSlot_ = 0;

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

/// Creates an object of class T, which the caller owns. Returns null if that fails.
template <class T>
GuiPtr<T> NewObject(GObject* parent, const TagList& tags = {}) {
    GuiPtr<T> object(new T);
    if (!object->Create(parent, tags)) return nullptr;
    return object;
}

} // namespace ambrel
