#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"

#include <functional>
#include <set>

namespace ambrel {

struct ListRequesterOptions {
    /// Its key for not asking again has no meaning here.
    RequesterOptions common{};
    bool draggable = true;
    bool showList = true;
    Rect listPlace{10, 46, 200, 204};

    /// 0 is as wide as there is room.
    int buttonWidth = 0;
    int buttonHeight = 23;
    /// By default along the lower edge.
    std::optional<int> buttonsX{};
    std::optional<int> buttonsY{};
    std::optional<int> buttonsWidth{};
    /// Buttons that need a selected row.
    std::set<int> rowButtons{};

    /// Rows explain themselves in a text of their own, where that is given, or in the buttons'.
    std::optional<Rect> rowHelpPlace{};
    bool closesAfterAnswer = true;
    bool closesAfterListPress = false;
    /// While it is open, nothing else takes the mouse.
    bool captures = true;

    /// What the answers do: the number of the button, AnswerEscape or AnswerRow.
    std::function<void(int answer)> answered{};
    /// The requester has closed itself; whoever created it may let it go.
    std::function<void()> closed{};

    /// More controls, one after the other: keyword x y depth width height 'text'. Keywords are "label",
    /// "group", "inputbox" and "checkbox", which has its first state after the height. An input box or check
    /// box may go on with: tooltip 'text'.
    WString layout{};
};

/// A requester that stays open beside other work: a text, a list of rows, buttons and more controls.
///
/// What answers do stands in the options. Its owner, if it has one, also hears MSG_CUSTOM1 for every answer:
/// p1 is the number of the button, AnswerEscape, or AnswerRow after a click in the list; p2 is the selected
/// row or -1. Messages of the layout's controls reach the owner unchanged. MSG_CUSTOM5 says that the
/// requester has closed.
class ListRequester : public WindowObject {
public:
    static constexpr int AnswerRow = -1, AnswerEscape = -2;

    ~ListRequester() override { Uninitialise(); }

    /// Builds the requester, hidden: add the rows, then Show it.
    bool Requester(GObject* owner, const WString& prompt, int defaultButton, const WString& buttons,
                   const WString& title, const ListRequesterOptions& options = {});
    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void AddRow(const WString& text, const WString& help = {});
    void AddRow(GuiPtr<> object, const WString& help = {});
    int SelectedRowIndex() const { return list_ ? list_->SelectedRowIndex() : -1; }
    ListViewObject* GetListView() const { return list_.get(); }
    /// The controls of the layout, in its order; null beyond the last.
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
    void ReadLayout();
    GuiPtr<> MakeGadget(const WString& keyword, class LayoutReader& reader);

    void ExplainWhatIsUnderMouse();
    void UpdateRowButtons();
    void Answer(int answer, bool closes, MessParam p3 = 0);
    void Character(char16_t character, MessParam p3);
    void CloseSoon();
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
