#pragma once

namespace ambrel {

/// Adds the script module "ed". The help lists its functions, but they do nothing yet.
void AddEditorScriptModule();

} // namespace ambrel
