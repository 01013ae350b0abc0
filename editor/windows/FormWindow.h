#pragma once

#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/TabCtrlObject.h"
#include "engine/gui/controls/WindowObject.h"

#include <functional>
#include <optional>

namespace ambrel {

/// A window of labelled gadgets, on pages if there is more than one. Each line is bound to a value, which
/// changes when the user accepts.
///
///     FormWindow form("Scene Properties");
///     form.AddText("Name", name);
///     form.AddSwitch("Show Grid", showGrid);
///     if (form.Run()) ...
class FormWindow : public WindowObject {
public:
    explicit FormWindow(WString title, WString acceptLabel = "Ok", int width = 380);
    ~FormWindow() override;

    /// The lines that follow stand on it.
    void AddPage(const WString& title);

    void AddSwitch(const WString& label, bool& value);
    /// An int or a double.
    template <class Number>
    void AddNumber(const WString& label, Number& value, double minimum, double maximum);
    /// A switch with its number beside it.
    void AddSwitch(const WString& label, bool& value, const WString& numberLabel, int& number, int minimum,
                   int maximum);
    void AddText(const WString& label, WString& value);
    /// Several lines of it.
    void AddLongText(const WString& label, WString& value);
    void AddPassword(const WString& label, WString& value);
    /// The value is the index of the choice.
    void AddChoice(const WString& label, std::vector<WString> choices, int& value);
    void AddColour(const WString& label, Colour& value);
    /// With a button that lets the user look for it; an empty answer changes nothing.
    void AddFile(const WString& label, WString& value, std::function<WString()> browse);
    /// The value holds the selected rows; at most one, unless `multiple` is set.
    void AddList(std::vector<WString> rows, std::vector<int>& selected, bool multiple);
    void AddNote(const WString& text);
    /// The tool tip of the last line.
    void Explain(const WString& toolTip) { lines_.back().toolTip = toolTip; }

    /// Called again and again while the window is open, with what is chosen so far already in the values: the
    /// place for Enable and ShowAgain, which name a line by its value.
    void Follow(std::function<void()> update) { follow_ = std::move(update); }
    template <class Value>
    void Enable(const Value& value, bool enabled) {
        EnableLine(&value, enabled);
    }
    void ShowAgain(const WString& file);
    void ShowAgain(const bool& on);

    /// False when the user gives up. The check sees the new values; the window stays until it agrees.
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
        int height = 1; ///< in lines; 0 for one that stands beside the next
        WString toolTip{};
        // While the window is open
        GuiPtr<> gadget{};
        GuiPtr<> caption{};
        GuiPtr<ButtonObject> browseButton{};
    };

    template <class Gadget, class Make, class Store>
    void AddLine(const WString& label, const void* value, Make make, Store store);
    enum class TextKind { Plain, Hidden, File };
    void AddTextLine(const WString& label, WString& value, TextKind kind);
    void EnableLine(const void* value, bool enabled);
    void TakeValues();
    bool Open();
    void BuildLine(Line& line, double y);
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
