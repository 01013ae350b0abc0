#pragma once

namespace ambrel {

/// Gives scripts the module "ed", for building presentations. Its methods are announced; they change nothing
/// yet.
void AddEditorModule();

} // namespace ambrel
