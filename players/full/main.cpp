#include "players/full/FullPlayer.h"

void AddProgramResources();

int main(int count, char** arguments) {
    AddProgramResources();
    return ambrel::FullPlayer().Run(count, arguments);
}
