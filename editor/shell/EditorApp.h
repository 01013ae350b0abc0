#pragma once

#include "editor/Editor.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/presentation/PlaybackHost.h"
#include "players/common/PlugIns.h"

namespace ambrel {

/// AmbrelMedia from its first to its last step. Each pass of the main loop serves the editor's requests.
class EditorApp : public ClientHandler, public PlaybackHost {
public:
    EditorApp();
    ~EditorApp() override;

    int Run(int count, char** arguments);
    /// Opens the editor; false when it cannot go on, and the user knows why.
    bool Start();
    bool ClientPass() override;

    GObject* View() override;
    void CentreView() override;

    Editor& TheEditor() { return editor_; }

private:
    PlugIns plugIns_;
    Editor editor_;
};

} // namespace ambrel
