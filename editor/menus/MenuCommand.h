#pragma once

namespace ambrel {

class Editor;

/// Whatever the author can tell the editor to do from the main menu, and also by tool buttons and keys. The
/// numbers are the ids of the menu entries and stay as they are: a new name goes to the end.
enum class MenuCommand {
    None = 0,

    // File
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
    RecentFilesEnd = 9999, ///< the separator below them, while there are any
    FirstRecentFile = 10000,

    // Edit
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

    // Layout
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

    // View
    SceneView, ///< the storyboard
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

    // Insert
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

    // Play
    Preview,
    Play,

    // Tools
    Report,
    ConvertImagesToAnim = 5108,
    ScriptEditor = 5110,
    PrintScenes,
    ReloadImages,
    ActorToImage = 5114, ///< to ActorToAnim: entries that come and go with the actor
    ActorFrameAsImage,
    SaveActorAsImage,
    ActorToFrames,
    ActorToAnim,
    DvEditor,

    // Help
    HelpContents,
    HelpManual = 5123,
    HelpTutorial,
    BugReport = 5128,
    HelpHotKeys = 5130,
    About,
    WebSite,
    Forum = 5134,

    ActorToolsLine, ///< above the entries of Tools that come and go with the actor
};

/// Does it at once, or as soon as no message is being handled any more.
void RunCommand(Editor& editor, MenuCommand command);

/// Offers the kinds of help. True when the tutorial begins and takes the screen.
bool OfferHelp(Editor& editor);

} // namespace ambrel
