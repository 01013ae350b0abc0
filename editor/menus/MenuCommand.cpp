#include "editor/menus/MenuCommand.h"

#include "editor/Editor.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/CommandTable.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/shell/Playing.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/LastInput.h"

namespace ambrel {

void QueueMenuCommand(Editor& editor, MenuCommand command) {
    DelayInputToNextPass();
    QueueDeferredCall([&editor, command] {
        const MenuRow* row = FindMenuRow(command);
        // If a presentation has started to play in the meantime, ignore the command.
        if (editor.playing->IsPlaying() || !row || !row->action) return;
        const bool saves = command == MenuCommand::Save || command == MenuCommand::SaveAs;
        if (!editor.titleBar->IsEntryAvailable(command)) {
            // Published files cannot be saved. Tell the user that nothing was saved.
            if (saves) editor.files->RefuseSavingPublished();
            return;
        }
        if (ExecuteForText(command)) return;
        // The author can go on typing after saving. All other commands end text editing.
        saves ? ApplyTypedText() : EndTextEditing(editor);
        row->action(editor);
    });
}

} // namespace ambrel
