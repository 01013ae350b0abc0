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
    LetInputWait(); // the next key or click may be for something else
    QueueDeferredCall([&editor, command] {
        const MenuRow* row = FindRow(command);
        // A scene may have begun to play since.
        if (editor.playing->IsPlaying() || !row || !row->action) return;
        const bool saves = command == MenuCommand::Save || command == MenuCommand::SaveAs;
        if (!editor.titleBar->CanChoose(command)) {
            if (saves) editor.files->RefuseLocked(); // its key must not seem to have saved
            return;
        }
        if (ActOnText(command)) return;
        // One saves in the middle of a sentence and goes on typing.
        saves ? TakeTypedText() : EndTextEditing(editor);
        row->action(editor);
    });
}

} // namespace ambrel
