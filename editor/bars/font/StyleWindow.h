#pragma once

#include "editor/bars/BarGadgets.h"
#include "engine/display/text/TextStyle.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/WindowObject.h"

#include <functional>
#include <vector>

namespace ambrel {

/// A numeric setting of a text style, e.g. the width of an outline, and the labels of its control.
struct StyleNumber {
    const char* label;
    const char* toolTip;
    double minimum, maximum;
    uint32_t attribute;
    int (*get)(const TextStyle&);
    void (*set)(TextStyle&, int);
};

struct StyleColour {
    /// Flag of the colour in the attributes of a letter. 0 if the style has no colour.
    uint32_t attribute = 0;
    Colour TextStyle::*colour = nullptr;
    /// Colour that is shown initially.
    Colour start{};
};

/// Describes the contents of a StyleWindow.
struct StyleWindowRow {
    const char* title;
    Rect place;
    /// The member that switches the text style on, e.g. the shadow. Null if the style is always on.
    bool TextStyle::*on = nullptr;
    std::vector<StyleNumber> numbers{};
    StyleColour colour{};
};

/// A small window with the settings of one text style, e.g. the shadow. It is only visible while the font bar
/// is visible.
class StyleWindow : public WindowObject {
public:
    /// Function that is called with the attributes that the author has changed in the window.
    using Listener = std::function<void(const StyleWindow& window, uint32_t attributes)>;

    ~StyleWindow() override { Uninitialise(); }
    virtual bool Init(const StyleWindowRow& row, double z, Listener listener);
    void Open();
    void Close();
    bool IsOpen() const { return open_; }

    /// Shows the settings of a text. If the text does not use this style, the window keeps its settings.
    virtual void ShowValues(const TextStyle& style);
    /// Copies the settings in the window to a text style.
    virtual void CopySettingsTo(TextStyle& style) const;
    /// Returns false if a necessary setting is missing, e.g. a file name.
    virtual bool HasRequiredSettings() const { return true; }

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
