#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"

#include <functional>
#include <set>

namespace ambrel {

struct ListRequesterOptions {
    /// Options that all dialog windows with a question have. A ListRequester ignores `dontShowKey`,
    /// `timeLimit`, `mustFit` and `optionButtonSize`.
    RequesterOptions common{};
    bool draggable = true;
    bool showList = true;
    Rect listPlace{10, 46, 200, 204};

    /// Width of each button. 0: as wide as the space allows.
    int buttonWidth = 0;
    int buttonHeight = 23;
    /// Position and total width of the row of buttons. By default, it is at the lower edge of the dialog
    /// window.
    std::optional<int> buttonsX{};
    std::optional<int> buttonsY{};
    std::optional<int> buttonsWidth{};
    /// Indices of the buttons that are disabled while no row is selected.
    std::set<int> rowButtons{};

    /// Area for the help text of the row under the mouse. If unset, this text appears in the area for the
    /// help texts of buttons.
    std::optional<Rect> rowHelpPlace{};
    bool closesAfterAnswer = true;
    bool closesAfterListPress = false;
    /// True if no other window receives mouse input while this dialog window is open.
    bool captures = true;

    /// Called for every answer with the index of the button, AnswerEscape or AnswerRow.
    std::function<void(int answer)> answered{};
    /// Called when the dialog window has closed itself. The owner may then destroy the dialog window.
    std::function<void()> closed{};

    /// Additional controls, one after the other, each in the form: keyword x y depth width height 'text'. The
    /// keywords are "label", "group", "inputbox" and "checkbox". A check box has its initial state (0 or 1)
    /// after the height. After an input box or check box, this may follow: tooltip 'text'.
    WString layout{};
};

/// A dialog window that does not block the program while it is open. It contains a text, a list of rows,
/// buttons and other controls.
///
/// For every answer, it calls the function `answered` in its options and sends MSG_CUSTOM1 to its owner. In
/// this message, p1 is the index of the button, AnswerEscape, or AnswerRow after a click in the list. p2 is
/// the index of the selected row or -1. The owner also receives all messages of the other controls, and
/// MSG_CUSTOM5 when the dialog window has closed.
class ListRequester : public WindowObject {
public:
    static constexpr int AnswerRow = -1, AnswerEscape = -2;

    ~ListRequester() override { Uninitialise(); }

    /// Creates the dialog window, but does not show it yet. Add the rows, then call Show().
    bool Requester(GObject* owner, const WString& prompt, int defaultButton, const WString& buttons,
                   const WString& title, const ListRequesterOptions& options = {});
    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void AddRow(const WString& text, const WString& help = {});
    void AddRow(GuiPtr<> object, const WString& help = {});
    int SelectedRowIndex() const { return list_ ? list_->SelectedRowIndex() : -1; }
    ListViewObject* GetListView() const { return list_.get(); }
    /// Returns an additional control by its index in the layout, or null if there is none.
    GObject* GetGadget(size_t index) const {
        return index < gadgets_.size() ? gadgets_[index].get() : nullptr;
    }
    ButtonObject* GetButton(size_t index) const {
        return index < buttons_.size() ? buttons_[index].get() : nullptr;
    }

private:
    bool OpenWindow(const WString& title);
    void AddTexts(const WString& prompt);
    GuiPtr<TextObject> MakeText(const Rect& place, const WString& text);
    void AddList();
    void AddButtons();
    void CreateControlsFromLayout();
    GuiPtr<> CreateControl(const WString& keyword, class LayoutReader& reader);

    void UpdateToolTipText();
    void EnableButtonsForSelection();
    void Answer(int answer, bool closes, MessParam p3 = 0);
    void Character(char16_t character, MessParam p3);
    void CloseLater();
    void Close();

    ListRequesterOptions options_;
    GuiRef<> owner_;
    std::vector<ButtonLabel> labels_;
    int default_ = 0;
    std::vector<WString> help_;
    std::vector<WString> rowHelp_;

    GuiPtr<TextObject> prompt_;
    GuiPtr<TextObject> helpText_;
    GuiPtr<TextObject> rowHelpText_;
    GuiPtr<ListViewObject> list_;
    std::vector<GuiPtr<ButtonObject>> buttons_;
    std::vector<GuiPtr<ImageObject>> pictures_;
    std::vector<GuiPtr<>> gadgets_;
    int64_t openedAt_ = 0;
    bool active_ = false;
    bool closing_ = false;
    Controls controls_{*this, [this] { return active_ && !closing_; }};
};

} // namespace ambrel
