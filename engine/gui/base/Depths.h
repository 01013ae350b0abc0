#pragma once

/// What lies above what: every depth (tag::Z) that the programs choose themselves, from back to front.
/// An object without one lies above the older ones beside it, beginning at 22.
namespace ambrel::depth {

// On the screen.
inline constexpr double Background = -100'000'000;
inline constexpr double Scene = 10;
inline constexpr double Splash = 99;
inline constexpr double Bars = 200'000'000; ///< no window above them comes to the front when pressed
inline constexpr double BarWindows = Bars + 1;
inline constexpr double CrossFade = Bars + 10;
inline constexpr double ToolWindows = 300'000'000; ///< open while the author works on the scene
inline constexpr double StoryboardScroller = 400'000'000;
inline constexpr double Topmost = 500'000'000; ///< tag::Topmost, in every parent
inline constexpr double Forms = 600'000'000;
inline constexpr double Requesters = 700'000'000;
inline constexpr double Questions = Requesters + 10; ///< and progress: a requester may wait below
inline constexpr double Menus = 800'000'000;
inline constexpr double TitleMenus = Menus + 100;
inline constexpr double NextTitleMenus = Menus + 400; ///< when the mouse goes on to another title
inline constexpr double ToolTips = 900'000'000;
inline constexpr double Keyboard = 999'999'990;
inline constexpr double Watermark = 999'999'999;
inline constexpr double Untouchable = 1'000'000'000; ///< from here on, nothing feels the mouse

// In the view of a scene.
inline constexpr double HiddenTexts = -1000;
inline constexpr double LastScene = 1;
inline constexpr double Actors = 10; ///< until their paths place them
inline constexpr double LockedActor = 99'999'985;
inline constexpr double SelectionFrames = 99'999'994;
inline constexpr double Paths = 99'999'995;
inline constexpr double MiniBar = Bars - 10;
inline constexpr double ViewScrollers = Topmost - 2;
inline constexpr double Drawing = 999'999'998;

// In a control.
inline constexpr double BehindGadgets = -900;
inline constexpr double Ruler = 10;
inline constexpr double ColumnTitles = 1001;
inline constexpr double TimeMarker = 1'000'000;

} // namespace ambrel::depth
