#pragma once

namespace ambrel {

/// Adds the script module "ed". Its methods are listed in the help, but not implemented yet.
void AddEditorScriptModule();

} // namespace ambrel
