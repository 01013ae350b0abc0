#include "engine/gui/graphic/TextObject.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/WrittenLines.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/graphic/CursorObject.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <charconv>

namespace ambrel {

namespace {

constexpr int FrameMargin = 3;
constexpr int LeastExtent = 10;
// Minimum size in pixels of a text object whose size depends on its text.
constexpr int LeastWidth = 3, LeastHeight = 8;
constexpr int MostDigits = 11;
/// Coordinate outside of the screen. Used for a text object if another object displays its text.
constexpr double OffScreen = -10000;

} // namespace

TextObject::TextObject() : document_(GetSharedStyle(ambrel::StartStyle())), editor_(document_) {
    SetFlags(FLAG_BOXED | FLAG_OWNTEXTONLY);
}

TextObject::~TextObject() {
    if (auto* image = dynamic_cast<ImageObject*>(GetDisplayingHost());
        image && image->GetHostedText() == this)
        image->SetHostedText(nullptr);
    Uninitialise();
}

void TextObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case tag::Width.id: widthGiven_ = true; break;
    case tag::Height.id: heightGiven_ = true; break;
    case tag::Boxed.id: framelessGiven_ = tag::Boxed.Of(item); break;
    case tag::UseSourceKey.id: transparent_ = tag::UseSourceKey.Of(item); break;
    case tag::BackColour.id: transparent_ = false; break;
    case Editable.id:
        editable_ = Editable.Of(item);
        if (editable_) ClearFlags(FLAG_BOXED);
        break;
    case PasswordCharacter.id:
        password_ = PasswordCharacter.Of(item) == 1 ? U'*' : PasswordCharacter.Of(item);
        break;
    case Multiline.id: editor_.rules.multiline = Multiline.Of(item); break;
    case DoubleClickEdits.id: doubleClickEdits_ = DoubleClickEdits.Of(item); break;
    case AutoSizes.id: autoSizes_ = AutoSizes.Of(item); break;
    case UseLookColour.id: useLookColour_ = UseLookColour.Of(item); break;
    case NoScrolling.id: noScrolling_ = NoScrolling.Of(item); break;
    case Numeric.id: editor_.rules.numeric = Numeric.Of(item); break;
    case Host.id:
        SetHost(Host.Of(item));
        SetFlags(FLAG_SUPPRESSED);
        transparent_ = false;
        break;
    case SelectAllOnEdit.id: selectAllOnEdit_ = SelectAllOnEdit.Of(item); break;
    case PlainText.id: plainText_ = PlainText.Of(item); break;
    case TabMovesFocus.id: tabMovesFocus_ = TabMovesFocus.Of(item); break;
    case NoHoverState.id: noHoverState_ = NoHoverState.Of(item); break;
    case MaxCharacters.id: editor_.rules.maxCharacters = std::max(0, MaxCharacters.Of(item)); break;
    }
}

bool TextObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Text, ObjectType::TextEdit);
    InitialiseLook();
    noScrolling_ |= autoSizes_;
    ChangeFlags(editable_, FLAG_TAKESKEYS);

    ReplaceText(GetText());
    if (editable_) editStartText_ = GetFormattedString();
    ResizeToText();
    if (framed_ && !CreateBitmap()) {
        LogError("failed to create bitmap for text object");
        return false;
    }
    if (!FinishCreation()) return false;
    editPosition_ = {DisplayingObject().GetX(), DisplayingObject().GetY(), 0};
    if (GetDisplayingHost()) SetPosition(OffScreen, OffScreen);
    return true;
}

void TextObject::InitialiseLook() {
    if (editable_ && !framelessGiven_) ClearFlags(FLAG_BOXED);
    framed_ = !TestFlags(FLAG_BOXED);
    if (framed_) {
        for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED, STATE_DISABLED})
            GetOrCreateLook(state, style::Text + state);
        for (const int state : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED})
            SetStateImages(state, FindTypeImages(state, static_cast<int>(ObjectType::Text)));
        transparent_ = false;
        ChangeFXFlags(false, LOOK_SRCKEY);
        margin_ = FrameMargin;
        return;
    }
    FX& normal = *FindFX(STATE_NORMAL);
    transparent_ |= normal.TestFXFlag(LOOK_SRCKEY);
    ChangeFXFlags(transparent_, LOOK_SRCKEY);
    if (transparent_) normal.SetSrcKey(normal.GetBackColour());
}

bool TextObject::CreateBitmap() {
    auto bitmap = std::make_shared<Bitmap>();
    const int width = std::max(1, RoundCoordinate(GetWidth()));
    const int height = std::max(1, RoundCoordinate(GetHeight()));
    if (!bitmap->Create({.width = width, .height = height})) return false;
    SetBitmap(std::move(bitmap));
    return true;
}

TextStyle TextObject::StartStyle() const {
    const FX* look = FindFX(STATE_NORMAL);
    if (!look) return ambrel::StartStyle();
    TextStyle style = ambrel::StartStyle(look->GetFontName(), look->GetFontSize());
    style.textColour = look->GetForeColour();
    return style;
}

void TextObject::ReplaceText(const WString& markup, const std::vector<int>* wrappedLines) {
    const TextStyle start = StartStyle();
    const LineBreaks breaks = editable_ && !editor_.rules.multiline ? LineBreaks::Drop : LineBreaks::Keep;
    FX* look = FindFX(STATE_NORMAL);
    const Colour back = look ? look->GetBackColour() : Colour();
    document_ = ConvertTextToGlyphs(markup, start, breaks, back);
    breaks_.reset();
    if (wrappedLines) {
        RemoveLinePaddingSpaces(document_);
        if (fit_ == Fit::WordWrap) breaks_ = JoinWrappedLines(document_, *wrappedLines);
    } else if (autoSizes_) {
        MarkedBox box = ExtractTextBox(document_);
        if (box.breaks) fit_ = Fit::WordWrap;
        if (box.width > 0) boxWidth_ = box.width;
        breaks_ = std::move(box.breaks);
    }
    if (look && document_.backColour != back) look->SetBackColour(document_.backColour);
    setText_ = markup;
    GObject::SetText(document_.PlainText());
    editor_.Reset();
    history_.Clear();
    Changed();
}

void TextObject::ReplaceText(const EditedText& text) {
    fit_ = text.fit;
    boxWidth_ = text.boxWidth;
    ReplaceText(text.markup, text.wrappedLines ? &*text.wrappedLines : nullptr);
    anchor = text.anchor.value_or(static_cast<Anchor>(document_.lines[0].alignment));
}

Rect TextObject::SizeNeededForText() const {
    Rect size;
    size.width = std::max({Layout().Width() + 2 * margin_, boxWidth_, autoSizes_ ? LeastWidth : LeastExtent});
    size.height = std::max(Layout().Height() + 2 * margin_ + 1, autoSizes_ ? LeastHeight : LeastExtent);
    return size;
}

void TextObject::ResizeToText() {
    Rect size = SizeNeededForText();
    if (widthGiven_ && !IsUnset(GetWidth())) size.width = COORD_UNSET;
    if (heightGiven_ && !IsUnset(GetHeight())) size.height = COORD_UNSET;
    Resize(size);
}

bool TextObject::IsShowingMarkup(const WString& markup) const {
    // `setText_` is the text that was last set, but it is cleared when the user edits the text. So if it is
    // empty, also check whether the displayed text is empty.
    return markup == setText_ && (!markup.IsEmpty() || document_.IsEmpty());
}

void TextObject::SetText(const WString& markup) {
    if (IsShowingMarkup(markup)) return;
    if (editing_) {
        const MessageBlock quiet;
        ExitEditFocus(false);
    }
    scrollX_ = scrollY_ = 0;
    ReplaceText(markup);
    ResizeToText();
}

void TextObject::SetTextString(const WString& markup) {
    const WString text = plainText_ ? PlainTextToMarkup(StripFormatCodes(markup)) : markup;
    if (IsShowingMarkup(text)) return;
    ReplaceText(text);
    ResetAfterNewText();
}

void TextObject::ResetAfterNewText() {
    scrollX_ = scrollY_ = 0;
    ResizeToText();
    if (editable_) editStartText_ = GetFormattedString();
    textTyped_ = false;
    editPosition_ = {DisplayingObject().GetX(), DisplayingObject().GetY(), 0};
    if (!editing_) return;
    editor_.SetCaret(document_.End());
    ScrollToCaret();
}

WString TextObject::GetFormattedString() const {
    return DocumentToMarkup(document_);
}

TextObject::EditedText TextObject::GetEditedText() const {
    return {DocumentToMarkup(SplitLinesForSaving(document_, Layout(), boxWidth_)), fit_, anchor, boxWidth_,
            FindWrappedLines(Layout())};
}

void TextObject::SetEditedText(const EditedText& text) {
    ReplaceText(text);
    ResetAfterNewText();
    // Select a text that an action puts into an open input field, because the viewer usually replaces it.
    if (field_ && editing_) BeginTyping();
}

Vector3 TextObject::TextAnchorPosition() const {
    const double place = static_cast<int>(anchor) / 2.0;
    return {place, fit_ == Fit::WordWrap ? 0 : place, 0};
}

WString TextObject::DocumentToMarkup(TextDocument document) const {
    // If the author has deleted all letters, return the formatting for letters that are typed next.
    if (document.IsEmpty() && GetDisplayingHost()) return GetFirstStyleMarkup();
    if (const FX* look = FindFX(STATE_NORMAL)) document.backColour = look->GetBackColour();
    return ambrel::GetFormattedString(document);
}

WString TextObject::GetFirstStyleMarkup() const {
    GlyphInfo info;
    info.style = *document_.StyleAt({});
    info.alignment = document_.lines[0].alignment;
    if (const FX* look = FindFX(STATE_NORMAL)) info.backColour = look->GetBackColour();
    info.changed = GI_ALL | GI_ALIGNMENT;
    return GenerateFormatStrings(info);
}

void TextObject::SetPrecision(int digits) {
    precision_ = std::clamp(digits, 0, MostDigits);
}

void TextObject::SetDisplayedNumber(double value) {
    // This is large enough for all digits of any double.
    char digits[400];
    const auto [end, error] =
        std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, precision_);
    SetText(std::string(digits, end));
}

double TextObject::GetNumber() const {
    return GetText().ToDouble();
}

bool TextObject::HasNumber() const {
    return GetText().View().find_first_of(u"0123456789") != std::u16string_view::npos;
}

void TextObject::SetDisplayOnImage(ImageObject* image) {
    if (auto* previous = dynamic_cast<ImageObject*>(GetDisplayingHost());
        previous && previous->GetHostedText() == this)
        previous->SetHostedText(nullptr);
    SetHost(image);
    if (!image) return;
    image->SetHostedText(this);
    pictureChanged_ = true;
    SetPosition(OffScreen, OffScreen);
}

} // namespace ambrel
