#include "editor/menus/FileCommands.h"

#include <cstdlib>

namespace ambrel {

bool FileCommands::CheckLoseChanges() {
    return {};
}
void FileCommands::NewButtonHit() {}
void FileCommands::SaveButtonHit() {}
void FileCommands::SaveAsHit() {}
void FileCommands::CopyAs() {}
void FileCommands::SaveChapterHit() {}
void FileCommands::LoadChapterHit() {}
FileCommands::LoadResult FileCommands::Load(const WString&) {
    return {};
}
int FileCommands::Merge(const WString&) {
    return {};
}
void FileCommands::SetFilename(const WString&) {}
void FileCommands::AddRecentFile(const WString&, bool) {}
void FileCommands::ReadRecentFileList() {}
void FileCommands::SaveRecentFileList() const {}

} // namespace ambrel
