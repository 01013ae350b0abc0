#include "editor/menus/MenuCommand.h"

#include "editor/Editor.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/CommandTable.h"
#include "editor/menus/TitleBar.h"
#include "engine/gui/base/MainLoop.h"

namespace ambrel {

void RunCommand(Editor& editor, MenuCommand command) {
    QueueDeferredCall([&editor, command] {
        const MenuRow* row = FindRow(command);
        if (!row || !row->action || !editor.titleBar->CanChoose(command)) return;
        EndTextEditing(editor);
        row->action(editor);
    });
}

} // namespace ambrel
