#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Dialogs.h"

#include <optional>

namespace ambrel {

/// A file dialog, used if the desktop does not have one.
class FileWindow : public WindowObject {
public:
    static constexpr double Width = 510, Height = 400, TitleHeight = 26;

    /// If `alone` is true, the dialog fills a separate desktop window. The dialog then has no title bar of
    /// its own, because the desktop window already has a title bar.
    explicit FileWindow(platform::FileQuestion question, bool alone = false)
        : question_(std::move(question)), alone_(alone) {}
    ~FileWindow() override { Uninitialise(); }

    /// Shows the dialog and waits for the user's choice. If the user cancels, the answer contains no names.
    platform::FileAnswer Ask();
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    using Kind = platform::FileQuestion::Kind;

    bool Open();
    /// Creates the field for the file name, and the list of filters.
    void CreateFileNameField(double y);
    void ShowFolder(const WString& folder);
    void OpenFileOrFolder(int row);
    void AddFiles();
    std::vector<std::string> ChosenPatterns() const;
    /// Adds an extension to the typed file path if a file with this extension exists. Otherwise, returns the
    /// file path unchanged.
    WString AddMissingExtension(const WString& path) const;
    /// Copies the names of the files selected in the list to the name field.
    void ShowSelectedFileNames();
    void ConfirmSelection();
    void CancelDialog() { answer_ = platform::FileAnswer{}; }
    void AcceptTypedName(const WString& typed);
    /// Chooses the files whose names the user has typed, separated by commas. Returns false if one of the
    /// files does not exist.
    bool AcceptTypedFileList(const WString& typed);
    /// Selects all files after Ctrl+A, if the user may choose several files.
    bool SelectAll(MessParam character);

    const platform::FileQuestion question_;
    const bool alone_;
    /// Path of the folder that is shown. Ends in a backslash.
    WString folder_;
    /// Number of folders in the list. They come before the files.
    int folders_ = 0;
    std::optional<platform::FileAnswer> answer_;

    GuiPtr<TextObject> place_;
    GuiPtr<ButtonObject> up_;
    GuiPtr<ListViewObject> list_;
    GuiPtr<TextObject> nameLabel_;
    GuiPtr<TextObject> name_;
    GuiPtr<ComboObject> filter_;
    GuiPtr<ButtonObject> accept_;
    GuiPtr<ButtonObject> cancel_;
    Controls controls_{*this};
};

/// Shows the file dialog inside the program's window and returns the user's choice.
platform::FileAnswer AskForFile(const platform::FileQuestion& question);

} // namespace ambrel
