#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A field with a list that drops down from it. The user chooses with the mouse, the arrow keys, the wheel,
/// or by typing the beginning of a text.
///
/// The parent hears MSG_SELECTED with the row's index in p1, after MSG_VALUECHANGED where the field can be
/// typed into. In lists whose rows can be renamed, MSG_TEXTCHANGING carries the new text, a char16_t*, in p1.
class ComboObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> Editable{51};
    /// The numbers that may be added by typing.
    static constexpr TagKey<double> Minimum{127}, Maximum{128};
    static constexpr TagKey<int> Selected{130};
    static constexpr TagKey<bool> Numeric{193};
    static constexpr TagKey<double> MaxDropHeight{10001};
    /// Where the list needs more room than the field.
    static constexpr TagKey<double> DropWidth{10006};
    /// Typing changes the text of the row that is selected.
    static constexpr TagKey<bool> RenamesRows{10002};
    /// The text need not be one of the list's.
    static constexpr TagKey<bool> FreeText{10004};
    /// Typing may add a text that is not in the list.
    static constexpr TagKey<bool> AddsTyped{10005};

    ComboObject();
    ~ComboObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;
    void Hide() override;
    void Disable() override;

    ListViewRow* AddItem(const WString& text, int position = -1) { return list_->AddItem(text, position); }
    ListViewRow* AddItem(const WString& text, intptr_t id, int position);
    /// Of a row that does something instead of naming a choice: the wheel passes it over.
    static constexpr intptr_t ActionId = -1;
    void DeleteAllRows();

    // These tell nobody. False when there is no such row.
    bool SelectIndex(int index);
    bool SelectText(const WString& text);
    bool SelectItemId(intptr_t id);
    /// -1 when the text is none of the list's.
    int GetSelectedIndex() const { return selected_; }
    const WString& GetEditText() const { return field_->GetText(); }
    /// Shows a text that is none of the list's.
    void SetEditText(const WString& text);
    /// Changes the text of the selected row, or the free text.
    bool SetSelectedItemText(const WString& text, bool alsoField = true);

    void OpenDrop();
    void CloseDrop();
    bool IsOpen() const { return open_; }
    ListViewObject& GetList() { return *list_; }
    /// Hears MSG_LOCAL before the list opens: the time to fill it.
    void SetOpenListener(GObject* listener) { openListener_ = listener; }

private:
    class Field;

    std::vector<GObject*> OwnParts() const override;
    bool IsTypedInto() const { return editable_ || renames_; }
    bool IsMouseOnList() const { return open_ && list_->IsMouseOver(); }
    void PlaceDrop();
    /// The row that the typed text means, or -1.
    int MatchText() const;
    int AddTypedText();
    void FindTypedRow();
    int RowAbove() const;
    void TextTyped();
    void EditingEnded(bool aborted);

    bool HandleKey(int message, int key, char16_t typed);
    bool MoveSelection(int key);
    void GoToLetter(char16_t letter);
    void Accept();
    void TakeBack();
    void PickFromList();
    void Pulled(bool released);
    void TurnWheel();
    void Choose(int index);
    void ShowMarkup(const WString& text);
    void ShowChosenText();
    void Remember();
    void Confirm();
    void Tell(int message, MessParam p1 = 0);

    GuiPtr<TextObject> field_;
    GuiPtr<ButtonObject> button_;
    GuiPtr<ListViewObject> list_;
    GuiRef<> openListener_;

    int selected_ = 0;
    /// What the field showed before the user began to change it. The parent knows it.
    struct Known {
        int row = 0; ///< -1 for a text that is none of the list's
        WString text;
    } known_;
    WString typed_;         ///< the field's text when it was last looked at
    bool changing_ = false; ///< the combo itself changes the field
    bool open_ = false;
    PressCapture pull_{[this](bool released) { Pulled(released); }}; ///< the press that opened the list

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
