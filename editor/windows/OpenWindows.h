#pragma once

#include "editor/Editor.h"
#include "engine/gui/base/KeyFocus.h"

#include <algorithm>

namespace ambrel {

// Windows that stay open beside the work belong to Editor::windows.

/// The open window of that class, or null.
template <class T>
T* FindWindow(const Editor& editor) {
    for (const GuiPtr<>& window : editor.windows)
        if (auto* found = dynamic_cast<T*>(window.get())) return found;
    return nullptr;
}

/// Makes a window and opens it with its Init. Null when it cannot open.
template <class T>
T* OpenWindow(Editor& editor) {
    GuiPtr<T> window(new T(editor));
    if (!window->Init()) return nullptr;
    T* opened = window.get();
    editor.windows.push_back(std::move(window));
    SetActivePanel(opened);
    return opened;
}

/// May be called by the window itself.
inline void CloseWindow(Editor& editor, const GObject* window) {
    const auto found = std::ranges::find(editor.windows, window, &GuiPtr<>::get);
    if (found == editor.windows.end()) return;
    const GuiPtr<> closed = std::move(*found);
    editor.windows.erase(found);
}

} // namespace ambrel
