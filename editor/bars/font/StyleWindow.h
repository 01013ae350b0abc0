#pragma once

#include "editor/bars/BarGadgets.h"
#include "engine/display/text/TextStyle.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/WindowObject.h"

#include <functional>
#include <vector>

namespace ambrel {

/// One number of a style, and the gadget that shows it.
struct StyleNumber {
    const char* label;
    const char* toolTip;
    double minimum, maximum;
    uint32_t attribute;
    int (*get)(const TextStyle&);
    void (*set)(TextStyle&, int);
};

struct StyleColour {
    uint32_t attribute = 0; ///< 0 where the style has no colour of its own
    Colour TextStyle::*colour = nullptr;
    Colour start{}; ///< until the letters have one
};

/// What a StyleWindow is for.
struct StyleWindowRow {
    const char* title;
    Rect place;
    /// What switches the style on; null for what letters always have.
    bool TextStyle::*on = nullptr;
    std::vector<StyleNumber> numbers{};
    StyleColour colour{};
};

/// A small floating window with the details of one style. It comes and goes with the bar, until the author
/// closes it.
class StyleWindow : public WindowObject {
public:
    /// Hears which attributes the author has changed.
    using Listener = std::function<void(const StyleWindow& window, uint32_t attributes)>;

    ~StyleWindow() override { Uninitialise(); }
    virtual bool Init(const StyleWindowRow& row, double z, Listener listener);
    void Open();
    void Close();
    bool IsOpen() const { return open_; }

    /// Shows the letters' values. Where the style is off, the window keeps its own for the next time.
    virtual void Fill(const TextStyle& style);
    /// Gives a style the window's values.
    virtual void Put(TextStyle& style) const;
    /// False while a style needs more than what the window holds.
    virtual bool IsComplete() const { return true; }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

protected:
    void Tell(uint32_t attributes) const { listener_(*this, attributes); }

    Controls controls_{*this};

private:
    StyleWindowRow row_{};
    Listener listener_;
    std::vector<GuiPtr<TextObject>> labels_;
    std::vector<GuiPtr<SpinObject>> spins_;
    GuiPtr<ColourButtonObject> colour_;
    bool open_ = false;
};

} // namespace ambrel
