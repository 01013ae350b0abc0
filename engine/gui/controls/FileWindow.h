#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/Dialogs.h"

#include <optional>

namespace ambrel {

/// Lets the user choose files or a folder on desktops that have no file chooser of their own.
class FileWindow : public WindowObject {
public:
    static constexpr double Width = 510, Height = 400, TitleHeight = 26;

    /// `alone`: the screen is no larger than the part below the title, which the desktop shows instead.
    explicit FileWindow(platform::FileQuestion question, bool alone = false)
        : question_(std::move(question)), alone_(alone) {}
    ~FileWindow() override { Uninitialise(); }

    /// Waits for the user; without names when he gives up.
    platform::FileAnswer Ask();
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    using Kind = platform::FileQuestion::Kind;

    bool Open();
    /// Where the user names a file, and chooses which kinds he sees.
    void MakeNameLine(double y);
    void ShowFolder(const WString& folder);
    void OpenRow(int row);
    void AddFiles();
    std::vector<std::string> ChosenPatterns() const;
    /// The file that the user means, who need not type the ending.
    WString FileToOpen(const WString& path) const;
    /// Shows in the name field what is selected.
    void NameSelected();
    void Accept();
    void GiveUp() { answer_ = platform::FileAnswer{}; }
    void AcceptNamed(const WString& typed);
    /// Several names with commas between them, as NameSelected writes them; false unless all are there.
    bool AcceptList(const WString& typed);
    /// Ctrl + A, wherever the user is, when he may choose several.
    bool SelectAll(MessParam character);

    const platform::FileQuestion question_;
    const bool alone_;
    WString folder_;  ///< with a backslash at its end
    int folders_ = 0; ///< so many rows at the top are folders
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

/// Asks once, with a window of its own.
platform::FileAnswer AskForFile(const platform::FileQuestion& question);

} // namespace ambrel
