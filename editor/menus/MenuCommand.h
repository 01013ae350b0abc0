#pragma once

namespace ambrel {

class Editor;

/// Commands of the main menu, tool buttons and keys. The numbers are the ids of the menu entries and must not
/// change. Add new names at the end.
enum class MenuCommand {
    None = 0,

    // --- File menu ---
    New = 5000,
    Open,
    Import,
    Save,
    SaveAs,
    CopyAs,
    DumpScreen,
    CreateMovie,
    Email,
    Preferences,
    SuperUserPrefs,
    Publish,
    SaveScene,
    LoadScenes,
    Exit,
    ImportPowerPoint,
    PublishSingleFile,
    PublishMultiFile,
    PublishExeFile,
    PublishCdMenu = 5020,
    PublishWebSlides,
    PublishTemplate = 5024,
    DumpToFile,
    DumpToPrinter = 5027,
    PresentationMovie,
    SceneMovie,
    /// The separator below the recently used files in the File menu.
    RecentFilesEnd = 9999,
    FirstRecentFile = 10000,

    // --- Edit menu ---
    Undo = 5030,
    Redo,
    Cut,
    Delete,
    Copy,
    Paste,
    RotateActor = 5037,
    ShowPresentationProperties,
    ShowSceneProperties,
    ShowActorProperties,
    SelectAll,
    SelectNone,
    SelectFromList,

    // --- Layout menu ---
    Align,
    SpaceEvenly,
    MakeSameSize,
    Centre,
    Flip,
    AlignToCurrentLeft,
    AlignToCurrentRight,
    AlignToCurrentTop,
    AlignToCurrentBottom,
    AlignToCurrentTopLeft,
    AlignToCurrentBottomRight,
    AlignLeft,
    AlignRight,
    AlignTop,
    AlignBottom,
    SpaceAcross,
    SpaceDown,
    SameWidth,
    SameHeight,
    SameSize,
    CentreHorizontally,
    CentreVertically,
    CentreBoth,
    FlipHorizontally,
    FlipVertically,
    FlipBoth,

    // --- View menu ---
    /// Shows the storyboard, i.e. all scenes as thumbnails.
    SceneView,
    ShowScrollBars = 5073,
    ShowMediaTime,
    FullScreen,
    HideWindows,
    ActorView,
    ScrollOnEdges,
    ShowGrid,
    SnapToGrid,
    LockBounds,
    WindowToCanvas,
    ShowOnlySelected,
    ShowSelectedPaths,
    PathOptions,
    ShowPathShadow,
    ShowSegmentTimes,
    ShowSegmentTweens,
    ShowPathTicks,
    ShowEndPoints,

    // --- Insert menu ---
    AddScene,
    AddImage,
    AddLastScene,
    AddText,
    AddButton,
    Add3D,
    AddMedia,
    AddSound,
    AddBlankScene = 5101,
    AddSceneWithBackground,
    AddSceneFromTemplate,

    // --- Play menu ---
    Preview,
    Play,

    // --- Tools menu ---
    Report,
    ConvertImagesToAnim = 5108,
    ScriptEditor = 5110,
    PrintScenes,
    ReloadImages,
    /// The Tools menu shows the entries from here to ActorToAnim only if they can be used with the selected
    /// actor.
    ActorToImage = 5114,
    ActorFrameAsImage,
    SaveActorAsImage,
    ActorToFrames,
    ActorToAnim,
    DvEditor,

    // --- Help menu ---
    HelpContents,
    HelpManual = 5123,
    HelpTutorial,
    BugReport = 5128,
    HelpHotKeys = 5130,
    About,
    WebSite,
    Forum = 5134,

    /// The separator above the entries for the selected actor in the Tools menu.
    ActorToolsLine,
};

/// Executes a command in the next pass of the main loop. At that time, no message handler is running, so the
/// command may open windows.
void QueueMenuCommand(Editor& editor, MenuCommand command);

/// Asks the user which kind of help to open. Returns true if the user has started the tutorial.
bool OfferHelp(Editor& editor);

} // namespace ambrel
