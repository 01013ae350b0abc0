#pragma once

#include "engine/commands/data/CommandKinds.h"

#include <vector>

namespace ambrel {

class Editor;

/// Describes a control for one value of a command: its kind, its position, and the field of the command that
/// it changes.
struct GadgetRow {
    enum Kind : uint8_t {
        Text,
        Number,
        Check,
        /// A list with the texts in the member `choices`.
        Choices,
        /// A list of all variables.
        Variables,
        /// A list of the scene's actors.
        Actors,
        /// A list of the presentation's scenes.
        Scenes,
        /// A list of the presentation's scripts.
        Scripts,
        /// A field for a document and its parameters.
        CommandLine,
        /// A button that shows the name of a sound file. It opens a file dialog.
        SoundFile,
        /// A button that opens a file dialog.
        Browse,
        /// A button that opens the variable window. The command then uses the variable that the author
        /// selects there.
        ChooseVariable,
        /// A button that opens the variable window, but does not change the command.
        EditVariables,
        /// A button that opens and closes the cross-fade window.
        FadeSettings,
    };
    /// Place of a control: in the upper or lower line, or to the right of the previous control.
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

    /// True if the text must be a number. A comma is accepted as decimal point.
    bool isNumber = false;

    // --- Options for fields with numbers ---
    double minimum = 0;
    double maximum = 1;
    double step = 1;
    /// 0 if the command stores a whole number (`int64_t`). Real numbers need at least 1.
    int decimals = 0;
    bool hasMenu = true;

    // --- Options for lists ---
    std::span<const Choice> choices{};
    /// First row in a list of variables, e.g. "(No Variable)". If the author chooses this row, the command
    /// uses no variable.
    const char* none = nullptr;
    /// True if the list includes built-in variables, which are read-only.
    bool withBuiltIns = false;
    /// True if the command stores its result in the chosen variable. False if it only reads the variable. The
    /// author can then enter a number instead.
    bool isTarget = false;

    /// Displayed if the field is empty.
    const char* emptyText = "";
    /// True if the command needs a value. If the author empties the field, the previous value is then
    /// restored.
    bool keepsLast = false;
    /// Other fields of the command that become empty when the author changes this field.
    std::span<const CommandField> clears{};
    /// Opens a file dialog for the field. Returns false if the author cancels.
    bool (*ask)(Editor& editor, WString& name) = nullptr;
};

/// Returns the controls for a kind of command, in the order in which they are created.
std::vector<const GadgetRow*> GadgetsOf(CommandCode code);

} // namespace ambrel
