#pragma once

#include "engine/commands/data/CommandKinds.h"

#include <optional>
#include <vector>

namespace ambrel {

class Editor;

/// One gadget of a kind of command: what it is, where it stands and which value it shows. The tables of them
/// are all that the actions bar knows about the kinds.
struct GadgetRow {
    enum Kind : uint8_t {
        Text,
        Number,
        Check,
        Choices,       ///< from the row's own list
        Variables,     ///< all variables, and perhaps a row for none
        Actors,        ///< of the scene
        Scenes,        ///< of the presentation
        Scripts,       ///< of the presentation
        CommandLine,   ///< a document and what goes with it
        SoundFile,     ///< a button that shows the file and asks for another
        Browse,        ///< asks for a file
        PickVariable,  ///< takes a variable from the variable window
        EditVariables, ///< only opens that window
        FadeSettings,  ///< folds the cross-fade window
    };
    /// Gadgets stand in two lines of columns, or right of the one before.
    enum Place : uint8_t { Upper, Lower, Beside };
    struct Choice {
        const char* text;
        int64_t value;
    };

    Kind kind;
    Place place = Upper;
    int column = 0;
    const char* caption = "";
    CommandField field{};
    const char* toolTip = "";
    double width = 120;

    /// A text that takes numbers only, with a comma for their point, too.
    bool isNumber = false;

    // Number
    double minimum = 0;
    double maximum = 1;
    double step = 1;
    int decimals = 0;
    bool hasMenu = true;

    // Lists
    std::span<const Choice> choices{};
    /// The first entry of a list of variables, which stands for none. It empties the field.
    const char* none = nullptr;
    /// Built-in variables can be read, but not set.
    bool withBuiltIns = false;
    /// The variable gets a value. Where one is only read, a number will do as well.
    bool isTarget = false;

    /// Shown for an empty text, and read back as one.
    const char* emptyText = "";
    /// Must not become empty.
    bool keepsLast = false;
    /// Texts that a new value here makes empty.
    std::span<const CommandField> clears{};
    /// A text that is always equal to this one.
    std::optional<CommandField> mirror{};
    /// Lets the author choose a file; false when he gives up.
    bool (*ask)(Editor& editor, WString& name) = nullptr;
};

/// The gadgets for a kind of command, in the order in which they are made.
std::vector<const GadgetRow*> GadgetsOf(CommandCode code);

} // namespace ambrel
