#pragma once

#include "editor/Editor.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Help.h"
#include "editor/shell/MovieRequests.h"
#include "editor/shell/ScreenMode.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// The editor program. Menus, keys and windows store requests for slow tasks, e.g. for loading a
/// presentation. This class executes the requests in each pass of the main loop.
class EditorApp : public ProgramApp {
public:
    EditorApp();
    ~EditorApp() override;

    Editor& TheEditor() { return editor_; }

    // --- Loading and playing presentations ---

    void OnSceneRead(VisionChapter& scene) override;
    bool MakesSceneNamesUnique() const override { return true; }
    bool AsksPasswordFirst() const override { return true; }
    GObject* View() override;
    void ShowCentredCanvas() override;
    PlayMode Mode() const override;
    const VisionChapter* EditedScene() const override { return editor_.currentChapter; }

private:
    platform::Size InitialWindowSize() override { return EditorInitialWindowSize(); }
    bool CreateProgramControls() override;
    /// Called when the editor has started. Opens the file from the command line or the file that was edited
    /// last. If there is none, shows the window for new presentations.
    void OpenFirstPresentation();

    // --- Executing requests in each pass of the main loop: EditorPass.cpp ---
    bool DoPendingWork() override;
    bool ServeRequests();
    void LoadRequestedPresentation();
    void OfferCrashFile();
    void DeleteActors();
    /// Updates the display once after all changes in this pass of the main loop.
    void ShowChanges();
    void AskToExit();

    Editor editor_;
    AutoSave autoSave_{editor_};
    MovieRequests movies_{editor_};
    HelpPages help_;
    /// True if an editor has crashed and its unsaved work was found. The author is then asked whether to
    /// restore it.
    bool crashFileFound_ = false;
    bool ready_ = false;
    bool exiting_ = false;
    /// True if the author has closed the editor while a presentation plays. The presentation must end first.
    /// Then the author is asked whether to save his changes.
    bool endsPlaying_ = false;
};

} // namespace ambrel
