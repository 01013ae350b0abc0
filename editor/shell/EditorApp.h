#pragma once

#include "editor/Editor.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Help.h"
#include "editor/shell/MovieRequests.h"
#include "editor/shell/ScreenMode.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// AmbrelMedia from its first to its last step. Each pass of the main loop serves the editor's requests, in
/// an order that does not depend on who left them.
class EditorApp : public ProgramApp {
public:
    EditorApp();
    ~EditorApp() override;

    Editor& TheEditor() { return editor_; }

    // Loading and playing

    void SceneRead(VisionChapter& scene) override;
    bool MakesSceneNamesUnique() const override { return true; }
    bool AsksPasswordFirst() const override { return true; }
    GObject* View() override;
    void CentreView() override;
    PlayMode Mode() const override;
    const VisionChapter* EditedScene() const override { return editor_.currentChapter; }

private:
    platform::Size PlanWindow() override { return FirstWindowSize(); }
    bool DisplayOpened() override;
    /// What the command line names, else the last one, else the author chooses.
    void ChooseFirstFile();

    // EditorPass.cpp: the requests
    bool Serve() override;
    bool ServeRequests();
    void LoadPresentation();
    void AskForCrashFile();
    void DeleteActors();
    /// Once for all that has changed since the last frame.
    void ShowChanges();
    void AskToExit();

    Editor editor_;
    AutoSave autoSave_{editor_};
    MovieRequests movies_{editor_};
    HelpPages help_;
    /// Left by a run that died. Nothing else opens before the author has decided about it.
    bool crashFileFound_ = false;
    bool ready_ = false;
    bool exiting_ = false;
    bool endsPlaying_ = false; ///< before the question about unsaved work
};

} // namespace ambrel
