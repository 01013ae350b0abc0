#pragma once

namespace ambrel {

/// Adds the functions that scripts can call with the name "ed". The help describes them, but they do not
/// exist yet.
void AddEditorScriptModule();

} // namespace ambrel
