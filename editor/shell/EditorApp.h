#pragma once

#include "editor/Editor.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Help.h"
#include "editor/shell/MovieRequests.h"
#include "editor/shell/ScreenMode.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// The editor program. In each pass of the main loop, it executes the editor's requests in a fixed order.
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
    /// At the start of the editor, opens the file from the command line or the last edited one, or shows the
    /// window for new presentations.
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
    /// True if unsaved work of a crashed editor was found at the start. The author is then asked whether to
    /// restore it, before another file is opened.
    bool crashFileFound_ = false;
    bool ready_ = false;
    bool exiting_ = false;
    /// True if the user has closed the editor while a presentation plays. The editor ends the presentation
    /// first, and then asks about unsaved work.
    bool endsPlaying_ = false;
};

} // namespace ambrel
