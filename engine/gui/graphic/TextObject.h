#pragma once

#include "engine/display/text/TextEditor.h"
#include "engine/display/text/TextHistory.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/display/text/TextPicture.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/graphic/HostedText.h"

#include <functional>
#include <optional>

namespace ambrel {

class CursorObject;
class ImageObject;

/// Every text that stands in the GUI as an object of its own: labels, input fields, the texts of a scene.
///
/// It holds a document, an editor for it and what a window has to add: mouse, keys, clipboard and caret.
/// GetText() is the text without markup, GetFormattedString() the whole.
class TextObject : public WindowBaseObject, public HostedText {
public:
    // Creation options of this class, besides the common ones. tag::UseSourceKey makes the background
    // transparent, tag::Boxed(true) leaves out the frame that an editable text has.
    static constexpr TagKey<bool> Editable{51}, Multiline{55}, DoubleClickEdits{56}, AutoSizes{57};
    /// Shown in place of every character.
    static constexpr TagKey<char16_t> PasswordCharacter{52};
    static constexpr TagKey<bool> UseLookColour{58}, NoScrolling{180}, Numeric{193};
    /// The control that shows the text; the text itself is not drawn.
    static constexpr TagKey<GObject*> Host{201};
    static constexpr TagKey<bool> SelectAllOnEdit{100001}, PlainText{100002}, TabMovesFocus{100003},
        NoHoverState{100004};
    static constexpr TagKey<int> MaxCharacters{100005};

    TextObject();
    ~TextObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    // --- Content ---

    /// Replaces the text and ends editing; the same text again changes nothing.
    void SetText(const WString& markup) override;
    /// The same, except that editing goes on, with the caret at the start.
    void SetTextString(const WString& markup);
    WString GetFormattedString() const;
    /// The look of the first character as markup: put before another text it gives it the same look.
    WString GetFirstStyleMarkup() const;
    const TextDocument& GetDocument() const { return document_; }

    void SetPrecision(int digits);
    /// Shows a number with the set precision, whatever the locale.
    void SetStringNum(double value);
    double GetNumber() const;
    /// A text without a digit is none.
    bool HasNumber() const;

    void SetEditable(bool editable) { editable_ = editable; }
    bool IsEditable() const { return editable_; }
    void SetMultiline(bool multiline) { editor_.rules.multiline = multiline; }
    void SetNumeric(bool numeric) { editor_.rules.numeric = numeric; }
    /// Typing and pasting stop there; 0 lifts the limit.
    void SetMaxCharacters(int count) { editor_.rules.maxCharacters = count; }

    // --- Attributes of the selection, for the bars that edit them ---

    /// What the next typed character gets.
    void SetGlyphInfo(const GlyphInfo& info);
    /// Of the character at the caret, or of the first one.
    GlyphInfo GetGlyphInfo() const;
    /// Applies the changed attributes to the selection, and the alignment to its lines. Without a selection
    /// only the caret's line is aligned. A text that is not being edited changes as a whole.
    void SetRangeAttributes(const GlyphInfo& info);
    /// Shows the selection as a moving outline that leaves the colours alone.
    void SetSelectionAnimated(bool animated);

    /// What happens to the image that shows the text when an edit changes the text's size. With WordWrap the
    /// text keeps its width, and lines are broken between words.
    enum class Fit { BoxToText, TextToBox, WordWrap };
    /// Lines that were broken stay so when they are not wrapped any more.
    void SetFit(Fit fit);
    Fit GetFit() const { return fit_; }
    /// Wraps the text anew if the width changes.
    void SetBoxWidth(int width);
    /// Wraps the text with the present fonts. It may have been wrapped with others.
    void WrapAnew();
    int GetBoxWidth() const { return boxWidth_; }

    /// What stays in its place while an author's text grows. One that is wrapped always grows downwards.
    enum class Anchor { TopLeft, Centre, BottomRight };
    Anchor anchor = Anchor::Centre;
    /// The same as a place in the box: (0, 0) is its left upper corner, (1, 1) the right lower one.
    Vector3 AnchorPlace() const;

    /// How viewers type into a text of a scene, in the text's own pixels.
    struct Field {
        Anchor anchor = Anchor::TopLeft;      ///< of this text, while it grows
        double width = 0, height = 0;         ///< of the place that takes clicks, however little is typed
        double mostWidth = 0, mostHeight = 0; ///< of the text, which scrolls from there on
        friend bool operator==(const Field&, const Field&) = default;
    };
    /// Such a text has a history of its own.
    void SetField(const std::optional<Field>& field);
    const std::optional<Field>& GetField() const { return field_; }

    /// A text with its box, as it is kept. Its markup has a line for each that is seen, where
    /// GetFormattedString() has the paragraphs whole.
    struct EditedText {
        WString markup;
        Fit fit = Fit::BoxToText;
        std::optional<Anchor> anchor{}; ///< Unset: the edge by which the text is aligned.
        int boxWidth = 0;
        /// The lines that only go on in the next one. Until somebody edits the text they stay so, whatever
        /// fonts there are. Unset: what there is to know about the box stands in the markup, if anywhere.
        std::optional<std::vector<int>> wrappedLines{};
        friend bool operator==(const EditedText&, const EditedText&) = default;
    };
    EditedText GetEditedText() const;
    void SetEditedText(const EditedText& text);

    // --- Editing ---

    bool EnterEditFocus();
    /// The same with all of a line selected, also for the first click that follows.
    void BeginTyping();
    /// Whether the first click that follows selects all of a line.
    void AwaitClick(bool awaits) { untouched_ = awaits && !editor_.rules.multiline; }
    /// With `notify` the parent hears MSG_TEXTCHANGED; `aborted` tells it that the user took it back. A line
    /// shows again what it showed before.
    void ExitEditFocus(bool notify, bool aborted = false);
    /// What was typed into a field counts, as if the user had gone on elsewhere, and he goes on typing.
    void TakeTyped();
    bool IsEditing() const override { return editing_; }
    Rect CaretPlace() const override;
    const TextEditor& GetEditor() const { return editor_; }
    void SelectAll();
    void ClearSelection();
    void DeleteSelection();
    /// Each answers whether there was anything to do. A password never leaves its field.
    bool CopyToClipboard();
    bool CutToClipboard();
    bool PasteFromClipboard();
    /// Puts back an earlier text and place. Where letters change, and not only their looks, the user goes on
    /// editing. Unset coordinates mean where the last edit began.
    void Undo(const EditedText& earlier, double x, double y, double width, double height);

    // --- Placement ---

    /// The image shows the text in place of a picture; null ends that.
    void SetDisplayOnImage(ImageObject* image);
    /// The text on its background; null where it is larger than a bitmap can be.
    std::unique_ptr<Bitmap> CopyPicture();
    /// Takes the size that the text needs, where the options leave it free.
    void AutoSize();
    /// Draws the text anew.
    void Refresh();
    bool HitText() const;
    void ScrollToPos(double x, double y);
    double ScrollX() const { return scrollX_; } ///< At most 0.
    double ScrollY() const { return scrollY_; }
    /// What the text takes, however much of it is seen.
    int ContentWidth() const { return Layout().Width() + 2 * margin_; }
    int ContentHeight() const { return Layout().Height() + 2 * margin_; }
    void ScrollRelPos(double dx, double dy);
    bool ScrollLineUp();
    bool ScrollLineDown();
    /// Hears of moves of the caret and of the selection's end (MSG_TEXTCURSORMOVED), and of typed-over
    /// characters (MSG_TEXTLINECHANGED).
    void SetLineListener(GObject* listener) { lineListener_ = listener; }

    /// The context menu of editable texts. Programs that have one register it; it answers after acting.
    using ContextMenu = void (*)(TextObject& text);
    static void SetContextMenu(ContextMenu menu);

    void PaintOnto(Bitmap& bitmap) override;
    bool HasChanged() override;
    bool CoversMouse() override;
    void HostMoved() override;
    GObject& Object() override { return *this; }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress SecondPress() override { return editable_ ? QuickPress::DoubleClick : QuickPress::Press; }
    void Draw() override;
    void Show() override;
    void Hide() override;
    void Resize(const Rect& placement) override;
    void LookChanged() override;
    bool DrawOnTarget(GObject& shown) override;
    std::optional<Rect> ClickPlace() const override;
    void TimerProc() override;
    void SetPurgeState(bool purge) override;
    bool RestoreSurfaces() override;

private:
    // TextObject.cpp
    void ChooseLooks();
    bool CreateBitmap();
    TextStyle StartStyle() const;
    void Replace(const WString& markup, const std::vector<int>* wrappedLines = nullptr);
    void Replace(const EditedText& text);
    void Restart();
    WString MarkupOf(TextDocument document) const;
    bool IsShown(const WString& markup) const;
    /// The size that the text needs.
    Rect FittingSize() const;
    /// Of a text that had no size given.
    void FitToText();

    // TextObjectDraw.cpp
    const TextLayout& Layout() const;
    int OriginX() const { return margin_ + scrollX_; }
    /// A field of one line has its text in the middle.
    int OriginY() const;
    /// The text, or how its lines are broken, is not as it was.
    void Changed();
    /// Only its picture is not.
    void Repaint();
    void Render();
    void Paint(Bitmap& bitmap, int x, int y);
    void PaintWithBackground(Bitmap& bitmap, int x, int y);
    /// How far letters reach above and below a text that takes the size it needs.
    int Overhang() const;
    TextPicture::Options PictureOptions(const FX& look) const;
    TextPicture MakePicture(const TextPicture::Options& options);
    void PaintSelection(Bitmap& bitmap, int x, int y);
    void DrawFading(GObject& shown, Bitmap& target, const Rect& area, int alpha);
    /// The object that is seen in this one's place: the host, or itself.
    GObject& Shown() const;
    /// The mouse in the text's own pixels, however large the host shows it.
    Vector3 MousePoint() const;

    // TextObjectEdit.cpp
    /// What authors do to the texts of a scene is in the scene's history.
    bool HasHistory() const { return !GetHost() || field_; }
    bool Edit(int key, const std::function<bool()>& action, bool typing = false);
    void Edited(int key);
    void StepInHistory(bool back);
    void Notify(int message, MessParam p1 = 0, MessParam p2 = 0);
    void TellRoot(int message, MessParam p1 = 0, MessParam p2 = 0);
    void TellListener(int message);
    void FollowCaret();
    void ShowCaret();

    // TextObjectInput.cpp
    void MouseDown();
    void MouseMove();
    void DoubleClick();
    void LeaveOnClickElsewhere(const GObject* sender, int message);
    TextPosition PositionAtMouse() const;
    void KeyDown(int key);
    void Character(char16_t character);
    void Shortcut(char16_t character);
    void MoveCaret(TextEditor::Move move, int key);
    /// Shows again what the text was when the user began to type, and he goes on.
    void TakeBackTyped();

    TextDocument document_;
    TextEditor editor_;
    TextHistory history_; ///< See HasHistory.
    mutable std::optional<TextLayout> layout_;
    std::optional<TextPicture> picture_; ///< For showing the text faded, at another size or with a shadow.
    WString setText_;                    ///< The markup last set, until somebody edits it.
    WString editStartText_;
    Vector3 editPosition_;
    int precision_ = 0;
    Fit fit_ = Fit::BoxToText;
    std::optional<Field> field_;
    int boxWidth_ = 0; ///< The least one of a text that sizes itself; that of one that is wrapped.
    /// Where the paragraphs of a wrapped text were broken when it was written.
    std::optional<std::vector<TextPosition>> breaks_;
    bool resized_ = false; ///< An edit may have changed the size; AutoSize reports it.

    bool editable_ = false;
    bool framed_ = false;
    bool transparent_ = true;
    bool framelessGiven_ = false;
    bool widthGiven_ = false;
    bool heightGiven_ = false;
    bool autoSizes_ = false;
    bool noScrolling_ = false;
    bool useLookColour_ = false;
    bool doubleClickEdits_ = false;
    bool selectAllOnEdit_ = false;
    bool plainText_ = false;
    bool tabMovesFocus_ = false;
    bool noHoverState_ = false;
    char32_t password_ = 0;

    int margin_ = 0;
    int scrollX_ = 0; ///< At most 0.
    int scrollY_ = 0;
    PressCapture press_{[this](bool released) {
        if (released && editing_) Notify(MSG_RELEASED);
    }};
    bool editing_ = false;
    bool untouched_ = false; ///< since BeginTyping
    bool animatedSelection_ = false;
    int selectionPhase_ = 0;
    bool pressedOutside_ = false;
    char16_t highSurrogate_ = 0; ///< The first half of a character that arrives in two.
    bool stale_ = true;          ///< The bitmap does not show the present text.
    bool pictureChanged_ = true; ///< Since the host asked last.
    GuiPtr<CursorObject> caret_; ///< While editing.
    GuiRef<> lineListener_;
};

} // namespace ambrel
