#pragma once

#include "engine/gui/base/looks/StyleImages.h"

namespace ambrel {

/// Numbers of the default looks (colours, font and frame), for GetDefaultStyle(). Each kind of control has
/// four looks, one per ObjectState. For example, style::Button + STATE_SELECTED is a pressed button.
namespace style {

inline constexpr int Window = 1;
inline constexpr int Button = 5;
inline constexpr int CheckBox = 9;
inline constexpr int Radio = 13;
inline constexpr int Slider = 17;
inline constexpr int ScrollBar = 21;
inline constexpr int ListView = 25;
inline constexpr int ToolBar = 33;
inline constexpr int TabBar = 45;
inline constexpr int Menu = 49;
inline constexpr int ProgressBar = 53;
inline constexpr int ComboBox = 69;
inline constexpr int Label = 73;
inline constexpr int Text = 81;
inline constexpr int DockedStickyBar = 93;
inline constexpr int FloatingStickyBar = 97;
inline constexpr int WindowStickyBar = 101;
/// Number of the default look (colours, font and frame) for objects that are not controls.
inline constexpr int Plain = 113;

} // namespace style

/// Copies the values set by the style scripts into the default looks, and creates the backgrounds of all
/// kinds of controls. RunStyleScripts() must be called first. `bars` contains the pictures of title bars, or
/// is null if there are none.
void SetDefaultGUI(Bank* bars = nullptr);

/// Returns the elements from which the background of a control is drawn, for this kind of control and this
/// state. Null if there are none.
const std::vector<StyleImage>* FindTypeImages(int state, int type);
void SetTypeImages(int state, int type, const std::vector<StyleImage>* images);

/// Runs the scripts that set colours and fonts of the GUI: the built-in script, and that of the current skin.
bool RunStyleScripts();

} // namespace ambrel
