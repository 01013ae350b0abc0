#pragma once

#include "editor/Editor.h"
#include "engine/gui/base/input/KeyFocus.h"

#include <algorithm>

namespace ambrel {

// Functions for windows that stay open while the author edits. The windows belong to Editor::windows.

/// Returns the open window of this class, or null.
template <class T>
T* FindWindow(const Editor& editor) {
    for (const GuiPtr<>& window : editor.windows)
        if (auto* found = dynamic_cast<T*>(window.get())) return found;
    return nullptr;
}

/// Creates and opens a window. Returns null if the window cannot be created.
template <class T>
T* OpenWindow(Editor& editor) {
    GuiPtr<T> window(new T(editor));
    if (!window->Init()) return nullptr;
    T* opened = window.get();
    editor.windows.push_back(std::move(window));
    SetActivePanel(opened);
    return opened;
}

/// Closes a window. The window itself may also call this function.
inline void CloseWindow(Editor& editor, const GObject* window) {
    const auto found = std::ranges::find(editor.windows, window, &GuiPtr<>::get);
    if (found == editor.windows.end()) return;
    const GuiPtr<> closed = std::move(*found);
    editor.windows.erase(found);
}

} // namespace ambrel
