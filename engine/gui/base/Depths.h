#pragma once

/// Depths of objects. An object with a greater depth is in front of an object with a smaller depth. Objects
/// created without a depth get increasing depths, so that newer objects are in front of older ones.
namespace ambrel::depth {

// Depths of objects on the screen
inline constexpr double Background = -100'000'000;
inline constexpr double Scene = 10;
inline constexpr double Splash = 99;
/// Depth of tool bars. Ordinary windows stay behind the tool bars, even when they are clicked.
inline constexpr double Bars = 200'000'000;
inline constexpr double BarWindows = Bars + 1;
inline constexpr double CrossFade = Bars + 10;
/// Depth of windows that are shown while the author edits a scene.
inline constexpr double ToolWindows = 300'000'000;
inline constexpr double StoryboardScroller = 400'000'000;
/// Objects created with the option tag::Topmost get this depth.
inline constexpr double Topmost = 500'000'000;
inline constexpr double Forms = 600'000'000;
inline constexpr double Requesters = 700'000'000;
/// Depth of questions and progress bars. They are in front of dialog windows.
inline constexpr double Questions = Requesters + 10;
inline constexpr double Menus = 800'000'000;
inline constexpr double TitleMenus = Menus + 100;
/// Depth of the menu that opens when the user goes from one menu title to another.
inline constexpr double NextTitleMenus = Menus + 400;
inline constexpr double ToolTips = 900'000'000;
inline constexpr double Keyboard = 999'999'990;
inline constexpr double Watermark = 999'999'999;
/// Objects at this depth or above ignore the mouse.
inline constexpr double Untouchable = 1'000'000'000;

// Depths of objects in the view of a scene
inline constexpr double HiddenTexts = -1000;
inline constexpr double LastScene = 1;
/// Initial depth of actors, i.e. of the objects in a scene. Their animation can change it.
inline constexpr double Actors = 10;
inline constexpr double LockedActor = 99'999'985;
inline constexpr double SelectionFrames = 99'999'994;
inline constexpr double Paths = 99'999'995;
inline constexpr double MiniBar = Bars - 10;
inline constexpr double ViewScrollers = Topmost - 2;
inline constexpr double Drawing = 999'999'998;

// Depths of the parts of a control
inline constexpr double BehindGadgets = -900;
inline constexpr double Ruler = 10;
inline constexpr double ColumnTitles = 1001;
inline constexpr double TimeMarker = 1'000'000;

} // namespace ambrel::depth
