#include "editor/menus/MenuCommand.h"

#include "editor/Editor.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/CommandTable.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/shell/Playing.h"
#include "engine/gui/base/LastInput.h"
#include "engine/gui/base/MainLoop.h"

namespace ambrel {

void RunCommand(Editor& editor, MenuCommand command) {
    // The command runs later. Keys and clicks that follow must wait until then.
    DelayInputToNextPass();
    QueueDeferredCall([&editor, command] {
        const MenuRow* row = FindMenuRow(command);
        // Playing may have started since the command was chosen. Then, the command is ignored.
        if (editor.playing->IsPlaying() || !row || !row->action) return;
        const bool saves = command == MenuCommand::Save || command == MenuCommand::SaveAs;
        if (!editor.titleBar->IsEntryAvailable(command)) {
            // Published files cannot be saved. Tell the user that nothing was saved.
            if (saves) editor.files->RefuseSavingPublished();
            return;
        }
        if (ExecuteForText(command)) return;
        // Saving must not end text editing.
        saves ? ApplyTypedText() : EndTextEditing(editor);
        row->action(editor);
    });
}

} // namespace ambrel
