// AmbrelMedia, the editor for presentations

#include "editor/shell/EditorApp.h"

void AddProgramResources();

int main(int count, char** arguments) {
    AddProgramResources();
    return ambrel::EditorApp().Run(count, arguments);
}
