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

/// A text on the screen: a label, an input field or a text in a scene. Contains the text as a document and an
/// editor for it, and handles the mouse, the keyboard, the clipboard and the text cursor (caret).
///
/// GetText() returns the text without markup, GetFormattedString() with it.
class TextObject : public WindowBaseObject, public HostedText {
public:
    // Options for Create(), in addition to the common ones. tag::UseSourceKey makes the background
    // transparent. tag::Boxed(true) removes the frame of an editable text.
    static constexpr TagKey<bool> Editable{51}, Multiline{55}, DoubleClickEdits{56}, AutoSizes{57};
    /// Character that is shown instead of each typed character.
    static constexpr TagKey<char16_t> PasswordCharacter{52};
    static constexpr TagKey<bool> UseLookColour{58}, NoScrolling{180}, Numeric{193};
    /// The control that displays the text. The text object itself is then not drawn.
    static constexpr TagKey<GObject*> Host{201};
    static constexpr TagKey<bool> SelectAllOnEdit{100001}, PlainText{100002}, TabMovesFocus{100003},
        NoHoverState{100004};
    static constexpr TagKey<int> MaxCharacters{100005};

    TextObject();
    ~TextObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    // --- Content of the text ---

    /// Replaces the text and ends editing. Does nothing if the same text is set again.
    void SetText(const WString& markup) override;
    /// Replaces the text that the user is editing. Editing continues, with the caret at the end of the text.
    void SetTextString(const WString& markup);
    WString GetFormattedString() const;
    /// Returns the formatting of the first character as markup. Another text gets the same formatting if this
    /// markup is put before it.
    WString GetFirstStyleMarkup() const;
    const TextDocument& GetDocument() const { return document_; }

    void SetPrecision(int digits);
    /// Shows a number with the decimal places set by SetPrecision(). The decimal separator is always a point.
    void SetDisplayedNumber(double value);
    double GetNumber() const;
    /// True if the text contains a digit.
    bool HasNumber() const;

    void SetEditable(bool editable) { editable_ = editable; }
    bool IsEditable() const { return editable_; }
    bool IsMultiline() const { return editor_.rules.multiline; }
    void SetMultiline(bool multiline) { editor_.rules.multiline = multiline; }
    void SetNumeric(bool numeric) { editor_.rules.numeric = numeric; }
    /// Sets how many characters can be typed or pasted. 0 means no limit.
    void SetMaxCharacters(int count) { editor_.rules.maxCharacters = count; }

    // --- Formatting, for the tool bars that change it ---

    /// Sets the formatting of the next typed character.
    void SetGlyphInfo(const GlyphInfo& info);
    /// Returns the formatting at the caret, or that of the first character if the text is not being edited.
    GlyphInfo GetFormattingAtCaret() const;
    /// Applies the attributes marked in `info.changed` to the selected characters, and the alignment to their
    /// lines. If nothing is selected, only the alignment of the caret's line changes. If this line is empty,
    /// its formatting changes, too. If the text is not being edited, all of it changes.
    void SetRangeAttributes(const GlyphInfo& info);
    /// Marks the selection with a moving outline instead of a coloured background, so that the colours of the
    /// text stay visible.
    void SetSelectionAnimated(bool animated);

    /// How the text and the image that displays it fit together. BoxToText: the image grows with the text.
    /// TextToBox: the text is stretched to the size of the image. WordWrap: the text keeps its width, and
    /// lines are broken between words.
    enum class Fit { BoxToText, TextToBox, WordWrap };
    /// Sets how the text and its image fit together. If the lines of the text were broken automatically
    /// before, these line breaks become permanent.
    void SetTextFitMode(Fit fit);
    Fit GetTextFitMode() const { return fit_; }
    /// Sets the width at which lines are broken. Wraps the text again if the width changes.
    void SetBoxWidth(int width);
    /// Wraps the text again with the fonts of this computer. Needed if the text was wrapped on a computer
    /// with other fonts.
    void RewrapText();
    int GetBoxWidth() const { return boxWidth_; }
    /// Multiplies the font sizes and the width of the text box by `factor`. The line breaks stay the same.
    void ScaleLetters(double factor);

    /// The part of the text that stays in place while the author types. A wrapped text always grows
    /// downwards.
    enum class Anchor { TopLeft, Centre, BottomRight };
    Anchor anchor = Anchor::Centre;
    /// Returns `anchor` as a position in the box of the text: (0, 0) is the upper left corner, (1, 1) the
    /// lower right one.
    Vector3 TextAnchorPosition() const;

    /// Settings for a text in a scene into which viewers type. Sizes are in pixels of the text.
    struct Field {
        Anchor anchor = Anchor::TopLeft; ///< part of the text that stays in place while it grows
        /// Minimum size of the area that accepts clicks, even if the text is shorter.
        double width = 0, height = 0;
        double mostWidth = 0, mostHeight = 0; ///< maximum size of the text; a larger text scrolls
        friend bool operator==(const Field&, const Field&) = default;
    };
    /// Lets viewers type into the text. It then has its own undo history.
    void SetInputField(const std::optional<Field>& field);
    const std::optional<Field>& GetInputField() const { return field_; }

    /// A text and its box, as they are stored in files and in the undo history. `markup` contains a line
    /// break wherever a line ends on the screen, even in the middle of a paragraph.
    struct EditedText {
        WString markup;
        Fit fit = Fit::BoxToText;
        /// Part of the text that stays in place while the author types. If unset, it depends on the alignment
        /// of the text.
        std::optional<Anchor> anchor{};
        int boxWidth = 0;
        /// Indices of lines that end because the text was wrapped. These line breaks stay the same with all
        /// fonts until the text is edited. Unset for texts from older files.
        std::optional<std::vector<int>> wrappedLines{};
        friend bool operator==(const EditedText&, const EditedText&) = default;
    };
    EditedText GetEditedText() const;
    void SetEditedText(const EditedText& text);
    /// True if `markup` is already displayed.
    bool IsShowingMarkup(const WString& markup) const;

    // --- Editing the text ---

    bool EnterEditFocus();
    /// Starts editing. In a field with a single line, this selects the whole text.
    void BeginTyping();
    /// Like BeginTyping(), but if the user first presses a key such as Delete or chooses a menu entry, this
    /// applies to the object to which the text belongs, e.g. a new button, and not to the text.
    void OfferTyping();
    bool IsTypingOffered() const { return isTypingOffered_; }
    /// Sets whether the next click selects the whole text. Has no effect on texts with several lines.
    void SetClickSelectsAll(bool awaits) { untouched_ = awaits && !editor_.rules.multiline; }
    /// Sets whether the text of an input field is a proposal. Each click selects all of a proposal until the
    /// viewer changes it. Has no effect on texts with several lines.
    void SetProposal(bool isProposal) { startsWithProposal_ = isProposal; }
    /// Ends editing. With `notify`, the parent receives MSG_TEXTCHANGED. `aborted` means that the user has
    /// cancelled the changes. A field with a single line then shows its previous text again.
    void ExitEditFocus(bool notify, bool aborted = false);
    /// Applies what was typed into a field, as if the user had left the field. The user can then continue
    /// typing.
    void ApplyFieldInput();
    /// Starts editing with the caret where it was when editing ended. Does not scroll the text.
    void ContinueEditing();
    bool IsEditing() const override { return editing_; }
    /// True if the user has typed since editing began, even if the text is the same as before. If the program
    /// replaces the text meanwhile, only later typing counts.
    bool IsTextTyped() const { return textTyped_; }
    Rect CaretRectangle() const override;
    const TextEditor& GetEditor() const { return editor_; }
    void SelectAll();
    void ClearSelection();
    void DeleteSelection();
    /// These functions return false if there is nothing to copy or paste. Passwords are never copied.
    bool CopyToClipboard();
    bool CutToClipboard();
    bool PasteFromClipboard();
    /// Restores an earlier text with its position and size. If the text is being edited, the caret moves to
    /// the place where the text changes. If `x` or `y` is COORD_UNSET, the object returns to the position
    /// that it had when the user last began to edit it.
    void Undo(const EditedText& earlier, double x, double y, double width, double height);

    // --- Size, position and scrolling ---

    /// Displays the text on `image`, in place of a picture. Null ends this.
    void SetDisplayOnImage(ImageObject* image);
    /// Returns a picture of the text with its background, if it has one. Returns null if the text is larger
    /// than a bitmap can be.
    std::unique_ptr<Bitmap> CopyPicture();
    /// Resizes the object to its text if it was created with the option AutoSizes. Does not change a width or
    /// height that was given at creation.
    void AutoSize();
    /// Calculates the layout again and redraws the text immediately.
    void Refresh();
    bool IsMouseOnText() const;
    void ScrollToPos(double x, double y);
    double ScrollX() const { return scrollX_; } ///< horizontal offset of the scrolled text: 0 or negative
    double ScrollY() const { return scrollY_; }
    /// Width of the whole text with its margins, including parts that are scrolled out of view.
    int ContentWidth() const { return Layout().Width() + 2 * margin_; }
    int ContentHeight() const { return Layout().Height() + 2 * margin_; }
    bool ScrollLineUp();
    bool ScrollLineDown();
    /// Sets an object that is notified when the caret or the selection changes (MSG_TEXTCURSORMOVED), and
    /// when a typed character has overwritten another one (MSG_TEXTLINECHANGED).
    void SetCaretListener(GObject* listener) { lineListener_ = listener; }

    /// A function that shows the context menu of an editable text and executes the chosen command.
    using ContextMenu = void (*)(TextObject& text);
    static void SetContextMenu(ContextMenu menu);

    void DrawToBitmap(Bitmap& bitmap) override;
    bool HasTextChanged() override;
    bool IsTextUnderMouse() override;
    void HostObjectMoved() override;
    GObject& Object() override { return *this; }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress MessagesOnDoubleClick() override {
        return editable_ ? QuickPress::DoubleClick : QuickPress::Press;
    }
    void Draw() override;
    void Show() override;
    void Hide() override;
    void Resize(const Rect& placement) override;
    void LookChanged() override;
    bool DrawTextOnTarget(GObject& shown) override;
    std::optional<Rect> ClickableArea() const override;
    void TimerProc() override;
    void SetPurgeState(bool purge) override;
    bool RestoreSurfaces() override;

private:
    // Defined in TextObject.cpp
    void InitialiseLook();
    bool CreateBitmap();
    TextStyle StartStyle() const;
    void ReplaceText(const WString& markup, const std::vector<int>* wrappedLines = nullptr);
    void ReplaceText(const EditedText& text);
    void ResetAfterNewText();
    WString DocumentToMarkup(TextDocument document) const;
    /// Returns the size that the text needs.
    Rect SizeNeededForText() const;
    /// Resizes the object to its text. Does not change a width or height that was given at creation.
    void ResizeToText();

    // Defined in TextObjectDraw.cpp
    const TextLayout& Layout() const;
    int TextStartX() const { return margin_ + scrollX_; }
    /// Returns the vertical position at which the text is drawn. In a field with a single line, the text is
    /// centred.
    int TextStartY() const;
    /// Calculates the layout again and redraws the text. Must be called when the text or its line breaks have
    /// changed.
    void Changed();
    /// Redraws the text with the same layout. Must be called when only its appearance has changed, e.g. the
    /// colour.
    void Repaint();
    void Render();
    void Paint(Bitmap& bitmap, int x, int y);
    void PaintWithBackground(Bitmap& bitmap, int x, int y);
    /// Returns how far letters can extend above and below the object. 0 if the object does not adapt its size
    /// to the text.
    int TextOverhangHeight() const;
    TextPicture::Options TextPictureOptions(const FX& look) const;
    TextPicture MakePicture(const TextPicture::Options& options);
    void PaintSelection(Bitmap& bitmap, int x, int y);
    void DrawTextDuringFade(GObject& shown, Bitmap& target, const Rect& area, int alpha);
    /// Returns the object that displays the text: the host, or this object if it has no host.
    GObject& DisplayingObject() const;
    /// Returns the mouse position in pixels of the text, even if the host displays the text at another size.
    Vector3 MouseInTextPixels() const;

    // Defined in TextObjectEdit.cpp

    /// True if the text has its own undo history. Texts that authors edit in a scene use the history of the
    /// scene instead.
    bool HasOwnUndoHistory() const { return !GetDisplayingHost() || field_; }
    bool Edit(int key, const std::function<bool()>& action, bool typing = false);
    void HandleTextEdited(int key);
    /// True if the text is a proposal that the viewer has not changed.
    bool IsProposal() const {
        return startsWithProposal_ && field_ && !editor_.rules.multiline && !IsTextTyped();
    }
    void UndoOrRedo(bool back);
    /// Restores the text from before the user began to type. The user can continue typing.
    void RestoreTextBeforeTyping();
    /// Removes the unfinished text of an input method, because its next text replaces it.
    void RemoveUnfinishedText();
    void NotifyParent(int message, MessParam p1 = 0, MessParam p2 = 0);
    void NotifyMainScreen(int message, MessParam p1 = 0, MessParam p2 = 0);
    void NotifyListener(int message);
    void ScrollToCaret();
    void ShowCaret();

    // Defined in TextObjectInput.cpp
    void MouseDown();
    void MouseMove();
    void DoubleClick();
    /// Ends editing after a click outside of the text. Has no effect on a text into which viewers type,
    /// because the presentation decides when it closes.
    void EndEditingByClick();
    void EndEditingOnOutsideClick(const GObject* sender, int message);
    TextPosition PositionAtMouse() const;
    void KeyDown(int key);
    void Character(char16_t character);
    void RunEditingShortcut(char16_t character);
    void MoveCaret(TextEditor::Move move, int key);

    TextDocument document_;
    TextEditor editor_;
    /// Undo history of this text. Not used for texts that authors edit in a scene, because the scene has its
    /// own history.
    TextHistory history_;
    mutable std::optional<TextLayout> layout_;
    /// Picture of the text. Used to draw the text faded, scaled or with a shadow.
    std::optional<TextPicture> picture_;
    WString setText_; ///< markup last set with SetText(); cleared when the text is edited
    WString editStartText_;
    Vector3 editPosition_;
    int precision_ = 0;
    Fit fit_ = Fit::BoxToText;
    std::optional<Field> field_;
    int boxWidth_ = 0; ///< minimum width of the box, or the width at which the text is wrapped
    /// Where the lines of a wrapped text were broken when it was saved.
    std::optional<std::vector<TextPosition>> breaks_;
    bool resized_ = false; ///< an edit may have changed the size; AutoSize() then reports the new size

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
    int scrollX_ = 0; ///< horizontal offset of the scrolled text: 0 or negative
    int scrollY_ = 0;
    PressCapture press_{[this](bool released) {
        if (released && editing_) NotifyParent(MSG_RELEASED);
    }};
    bool editing_ = false;
    bool untouched_ = false; ///< true if the next click selects the whole text
    bool isTypingOffered_ = false;
    bool startsWithProposal_ = false;
    bool textTyped_ = false;
    bool animatedSelection_ = false;
    int selectionPhase_ = 0;
    bool pressedOutside_ = false;
    char16_t highSurrogate_ = 0; ///< first half of a character that arrives in two parts
    bool stale_ = true;          ///< the bitmap does not show the current text
    bool pictureChanged_ = true; ///< the text has changed since the host last called HasTextChanged()
    GuiPtr<CursorObject> caret_; ///< null unless the text is being edited
    GuiRef<> lineListener_;
};

} // namespace ambrel
