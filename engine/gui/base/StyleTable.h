#pragma once

#include "engine/gui/base/StyleImages.h"

namespace ambrel {

/// The default looks by number (see GetDefaultStyle). Each kind has four in a row, one for each ObjectState:
/// style::Button + STATE_SELECTED.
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
inline constexpr int Plain = 113; ///< whatever is no control

} // namespace style

/// Reads the looks that the style scripts have set into the default looks, and builds the face of each kind
/// of object. `bars` holds the pictures of window titles and may be null. The scripts must have run.
void SetDefaultGUI(Bank* bars = nullptr);

/// The face of a kind of object in a state, or null.
const std::vector<StyleImage>* FindTypeImages(int state, int type);
void SetTypeImages(int state, int type, const std::vector<StyleImage>* images);

/// Runs the script that every program starts with, and that of the skin where one is in use.
bool RunStyleScripts();

} // namespace ambrel
