#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A text field with a drop-down list. The user chooses a row with the mouse, the arrow keys or the mouse
/// wheel, or by typing the beginning of its text.
///
/// When the user has chosen a row, the parent receives MSG_SELECTED with the index of the row in p1. If the
/// user can type into the field, MSG_VALUECHANGED is sent first, except after a step of the mouse wheel. If
/// rows can be renamed, the parent receives MSG_TEXTCHANGING with the new text (char16_t*) in p1.
class ComboObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> Editable{51};
    /// Limits for typed numbers. With the option AddsTyped, a number is only added to the list if it is
    /// greater than Minimum and less than Maximum.
    static constexpr TagKey<double> Minimum{127}, Maximum{128};
    static constexpr TagKey<int> Selected{130};
    static constexpr TagKey<bool> Numeric{193};
    static constexpr TagKey<double> MaxDropHeight{10001};
    /// Width of the drop-down list if it must be wider than the field.
    static constexpr TagKey<double> DropWidth{10006};
    /// If true, typing in the field renames the selected row.
    static constexpr TagKey<bool> RenamesRows{10002};
    /// If true, the user can type a text that is not in the list.
    static constexpr TagKey<bool> FreeText{10004};
    /// If true, a typed text is added to the list as a new row if it is not there yet.
    static constexpr TagKey<bool> AddsTyped{10005};

    ComboObject();
    ~ComboObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;
    /// Returns null while the list is open, because the tool tip would cover it.
    const WString* GetToolTip() const override { return IsOpen() ? nullptr : WindowBaseObject::GetToolTip(); }
    void Hide() override;
    void Disable() override;

    ListViewRow* AddItem(const WString& text, int position = -1) { return list_->AddItem(text, position); }
    ListViewRow* AddItem(const WString& text, intptr_t id, int position);
    /// Id of a row that performs an action instead of selecting a value. The mouse wheel stops before this
    /// row.
    static constexpr intptr_t ActionId = -1;
    void DeleteAllRows();

    // These functions select a row without sending messages. They return false if there is no such row. With
    // the option FreeText, SelectText() accepts any text.
    bool SelectIndex(int index);
    bool SelectText(const WString& text);
    bool SelectItemId(intptr_t id);
    /// Returns the index of the selected row, or -1 if the text in the field is not in the list.
    int GetSelectedIndex() const { return selected_; }
    const WString& GetEditText() const { return field_->GetText(); }
    /// Shows this text in the field and selects no row of the list.
    void SetEditText(const WString& text);
    /// Changes the text of the selected row and, if `alsoField` is true, the text in the field. Does nothing
    /// if no row is selected.
    void SetSelectedItemText(const WString& text, bool alsoField = true);

    void OpenDropDownList();
    void CloseDropDownList();
    bool IsOpen() const { return open_ && list_->IsVisible(); }
    ListViewObject& GetList() { return *list_; }
    /// Sets an object that receives the message MSG_LOCAL before the list opens, so that it can fill the
    /// list.
    void SetListOpenListener(GObject* listener) { openListener_ = listener; }

private:
    class Field;

    std::vector<GObject*> GetControlParts() const override;
    bool CanTypeText() const { return editable_ || renames_; }
    bool IsMouseOnList() const { return IsOpen() && list_->IsMouseOver(); }
    void PositionDropDownList();
    void SetListVisible(bool visible);
    /// True if the typed text is the beginning of a row.
    bool IsTextInList() const;
    /// Returns the index of the row that matches the typed text, or -1.
    int FindRowForTypedText() const;
    int AddTypedText();
    void SelectTypedRow();
    int FirstRowAboveTypedNumber() const;
    void TextTyped();
    void EditingEnded(bool aborted);

    bool HandleKey(int message, int key, char16_t typed);
    bool MoveSelection(int key);
    void SelectRowByTyping(char16_t letter);
    void ConfirmTypedText();
    void RestorePreviousSelection();
    void PickFromList();
    void SelectRowOnRelease(bool released);
    void HandleMouseWheel();
    void SelectAndShowRow(int index);
    void ShowMarkup(const WString& text);
    void ShowChosenText();
    void Remember();
    void ReportChangedSelection();
    void Tell(int message, MessParam p1 = 0);

    GuiPtr<TextObject> field_;
    GuiPtr<ButtonObject> button_;
    GuiPtr<ListViewObject> list_;
    GuiRef<> openListener_;

    int selected_ = 0;
    /// The selection that was last reported to the parent. It is restored if the user cancels.
    struct Known {
        /// Index of the selected row, or -1 if the text is not in the list.
        int row = 0;
        WString text;
    } known_;
    /// Text in the field when it was last checked for changes.
    WString typed_;
    /// Letters typed without a pause while the user cannot type into the field, and the time of the last one.
    WString letters_;
    int64_t lastLetter_ = 0;
    /// True while the program changes the text in the field, not the user.
    bool changing_ = false;
    /// True until the user has chosen a row or cancelled. Meanwhile, the list is hidden if it does not
    /// contain the typed text, so that it does not cover other controls.
    bool open_ = false;
    /// Lets the user open the list and choose a row with a single press: press the button, drag to the row,
    /// and release.
    PressCapture pull_{[this](bool released) { SelectRowOnRelease(released); }};

    bool editable_ = true;
    bool renames_ = false;
    bool freeText_ = false;
    bool addsTyped_ = false;
    bool numeric_ = false;
    double minimum_ = 0;
    double maximum_ = 9999999999.0;
    double maxDropHeight_ = 0;
    double dropWidth_ = 0;
};

} // namespace ambrel
