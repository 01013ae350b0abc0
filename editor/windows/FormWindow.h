#pragma once

#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/TabCtrlObject.h"
#include "engine/gui/controls/WindowObject.h"

#include <functional>
#include <optional>

namespace ambrel {

/// A window with labelled controls, which may have several pages. Each control shows a variable. The
/// variables get the new values when the user accepts. If there is an update function, they already change
/// while the window is open, and keep the new values even if the user cancels.
///
///     FormWindow form("Scene Properties");
///     form.AddText("Name", name);
///     form.AddSwitch("Show Grid", showGrid);
///     if (form.Run()) ...
class FormWindow : public WindowObject {
public:
    explicit FormWindow(WString title, WString acceptLabel = "Ok", int width = 380);
    ~FormWindow() override;

    /// Adds a page for the controls that are added afterwards.
    void AddPage(const WString& title);

    void AddSwitch(const WString& label, bool& value);
    /// Adds a field for a number. `value` is an int or a double.
    template <class Number>
    void AddNumber(const WString& label, Number& value, double minimum, double maximum);
    /// Adds a check box with a number next to it.
    void AddSwitch(const WString& label, bool& value, const WString& numberLabel, int& number, int minimum,
                   int maximum);
    void AddText(const WString& label, WString& value);
    /// Adds a text field with several lines.
    void AddLongText(const WString& label, WString& value);
    void AddPassword(const WString& label, WString& value);
    /// Adds a list of choices. `value` is the index of the selected one.
    void AddChoice(const WString& label, std::vector<WString> choices, int& value);
    void AddColour(const WString& label, Colour& value);
    /// Adds a field for a file name, with a button next to it. The button calls `browse`, which asks for a
    /// file and returns its name. If it returns an empty name, the field does not change.
    void AddFile(const WString& label, WString& value, std::function<WString()> browse);
    /// Adds a list with several rows. `selected` contains the indices of the selected rows. If `multiple` is
    /// false, the user can select only one.
    void AddList(std::vector<WString> rows, std::vector<int>& selected, bool multiple);
    void AddNote(const WString& text);
    /// Sets the tool tip of the control that was added last.
    void SetLastToolTip(const WString& toolTip) { lines_.back().toolTip = toolTip; }

    /// Sets a function that is called repeatedly while the window is open. Before each call, the variables
    /// get the current values of the controls. The function can call Enable() and RefreshControl() to change
    /// a control. To identify the control, it passes the control's variable.
    void SetUpdateFunction(std::function<void()> update) { follow_ = std::move(update); }
    template <class Value>
    void Enable(const Value& value, bool enabled) {
        EnableControlLine(&value, enabled);
    }
    void RefreshControl(const WString& file);
    void RefreshControl(const bool& on);

    /// Shows the window until the user accepts or cancels. Returns false if he cancels. When he accepts,
    /// `check` is called with the new values. If it returns false, the window stays open.
    bool Run(const std::function<bool()>& check = {});

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    struct Line {
        int page;
        WString label;
        const void* value;
        std::function<GuiPtr<>(GObject* parent, double x, double y, double width)> make;
        std::function<void(GObject& gadget)> store;
        std::function<WString()> browse{};
        /// Height of the control in lines of text. 0 if the next control is on the same line.
        int height = 1;
        WString toolTip{};
        // The following objects exist only while the window is open.
        GuiPtr<> gadget{};
        GuiPtr<> caption{};
        GuiPtr<ButtonObject> browseButton{};
    };

    template <class Gadget, class Make, class Store>
    void AddControlLine(const WString& label, const void* value, Make make, Store store);
    enum class TextKind { Plain, Hidden, File };
    void AddTextLine(const WString& label, WString& value, TextKind kind);
    void EnableControlLine(const void* value, bool enabled);
    void StoreFormValues();
    bool Open();
    void MakeControlsOfLine(Line& line, double y);
    void Browse(Line& line);
    ListViewObject* ShownList() const;

    const WString title_;
    const WString acceptLabel_;
    const int width_;
    std::vector<WString> pages_;
    std::vector<Line> lines_;
    std::function<void()> follow_;
    GuiPtr<TabCtrlObject> tabs_;
    GuiPtr<ButtonObject> accept_;
    GuiPtr<ButtonObject> cancel_;
    std::optional<bool> answer_;
    Controls controls_{*this};
};

} // namespace ambrel
