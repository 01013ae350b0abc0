#include "editor/Editor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/CanvasChange.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/Desk.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/KeptAnswers.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

void Remember(const char* name, const WString& value) {
    if (MakeRegistryRoot(MakerKey)) SetRegistryValue(name, value);
}
void Remember(const char* name, bool value) {
    Remember(name, WString(value ? "true" : "false"));
}

// --- Window for the preferences ---

constexpr char TempFolder[] = "TempFolder";
WString TempFolderSetting() {
    WString folder;
    if (OpenRegistryRoot(0, MakerKey)) GetRegistryValue(TempFolder, folder);
    return folder;
}

/// Returns the resolutions that the user can choose for the full screen. The current resolution is always in
/// the list. `present` receives its index.
std::vector<platform::Size> ScreenSizes(const EditorPrefs& prefs, int& present) {
    std::vector<platform::Size> sizes{{0, 0},      {640, 480},   {800, 600},  {1024, 768},
                                      {1280, 800}, {1280, 1024}, {1920, 1080}};
    const auto isPresent = [&prefs](const platform::Size& size) {
        return size.width == prefs.screenWidth && size.height == prefs.screenHeight;
    };
    if (std::ranges::none_of(sizes, isPresent)) sizes.push_back({prefs.screenWidth, prefs.screenHeight});
    present = static_cast<int>(std::ranges::find_if(sizes, isPresent) - sizes.begin());
    return sizes;
}

} // namespace

void HandlePreferencesWindow(Editor& editor) {
    EditorPrefs prefs = editor.prefs;
    FormWindow form("Preferences", "Ok", 420);

    form.AddPage("General");
    form.AddSwitch("Show the choices for a new presentation", prefs.showCreateWin);
    form.AddSwitch("Open the last presentation at the start", prefs.loadLastFile);
    form.AddSwitch("Save automatically", prefs.autoSave);
    form.AddNumber("Minutes between saves", prefs.autoSaveTime, 1, 120);
    form.AddNumber("Recent files", prefs.numberRecentFiles, 0, 32);
    form.AddNumber("Undo memory (KB)", prefs.undoLimit, 0, 1048576);
    int tips = guiSettings.toolTipLevel;
    form.AddChoice("Tool tips", {"None", "Short", "Long"}, tips);
    const WString oldTempFolder = TempFolderSetting();
    WString tempFolder = oldTempFolder;
    form.AddFile("Temporary files", tempFolder, [] {
        return FileRequester(
            {.title = "Select Folder", .kind = FileRequest::Folder, .requester = "TempFolder"});
    });
    form.SetLastToolTip(
        "The folder for temporary files.\nIf it does not exist, the system's own folder is used.");
    bool asksAgain = false;
    form.AddSwitch("Ask all questions again", asksAgain);
    form.SetLastToolTip(
        "Shows all questions and notes again for which\nyou have ticked 'Don't Show this Again'");

    form.AddPage("Editing");
    form.AddSwitch("Snap to grid", prefs.useGrid);
    form.AddSwitch("Show grid", prefs.showGrid);
    form.AddSwitch("Show the edge of the canvas", prefs.showBounds);
    form.AddNumber("Grid across", prefs.gridX, 1, 500);
    form.AddNumber("Grid down", prefs.gridY, 1, 500);
    form.AddSwitch("Scroll on edges", prefs.scrollOnBounds);
    form.AddNumber("Scroll speed", prefs.scrollSpeed, 1, 50);

    form.AddPage("Paths");
    form.AddSwitch("Hide end points", prefs.hideEndPoints);
    form.AddSwitch("Shadows", prefs.usePathShadow);
    Colour path(prefs.pathRed, prefs.pathGreen, prefs.pathBlue);
    Colour highlight(prefs.pathHighRed, prefs.pathHighGreen, prefs.pathHighBlue);
    form.AddColour("Paths", path);
    form.AddColour("Segment under the mouse", highlight);

    form.AddPage("Screen");
    form.AddSwitch("Work in a window", prefs.windowed);
    int size = 0;
    const std::vector<platform::Size> sizes = ScreenSizes(prefs, size);
    std::vector<WString> sizeNames;
    for (const platform::Size& one : sizes)
        sizeNames.push_back(one.width > 0 ? WString(one.width) + " x " + WString(one.height)
                                          : WString("As large as the monitor"));
    form.AddChoice("Full screen", sizeNames, size);
    form.AddSwitch("Shadows below windows", prefs.drawGUIShadows);
    form.AddSwitch("Pattern around the canvas", prefs.drawGUITextures);
    constexpr int Faintest = 60, Opaque = 255;
    form.AddSwitch("Translucent menus", prefs.alphaMenus, "Opacity", prefs.menuAlphaValue, Faintest, Opaque);
    form.AddSwitch("Translucent windows", prefs.alphaRequesters, "Opacity", prefs.requesterAlphaValue,
                   Faintest, Opaque);
    form.AddSwitch("Translucent scroll bars", prefs.alphaSliders, "Opacity", prefs.sliderAlphaValue, Faintest,
                   Opaque);

    form.AddPage("Media");
    form.AddSwitch("No 3D", prefs.disable3D);
    form.AddSwitch("No textures on models", prefs.disable3DTextures);
    form.AddSwitch("No films", prefs.disableMedia);
    form.SetLastToolTip("Only affects this editor. Published presentations\nshow their films");
    form.AddSwitch("No sound", prefs.disableSound);
    form.AddNote("These take effect at the next start.");
    form.SetUpdateFunction([&] {
        form.Enable(prefs.menuAlphaValue, prefs.alphaMenus);
        form.Enable(prefs.requesterAlphaValue, prefs.alphaRequesters);
        form.Enable(prefs.sliderAlphaValue, prefs.alphaSliders);
    });
    if (!form.Run()) return;

    prefs.pathRed = path.Red(), prefs.pathGreen = path.Green(), prefs.pathBlue = path.Blue();
    prefs.pathHighRed = highlight.Red(), prefs.pathHighGreen = highlight.Green();
    prefs.pathHighBlue = highlight.Blue();
    prefs.screenWidth = sizes[size].width;
    prefs.screenHeight = sizes[size].height;
    if (asksAgain) DeleteSavedAnswers();
    guiSettings.toolTipLevel = tips;
    Remember("ToolTipLevel", WString(tips));
    if (tempFolder != oldTempFolder) Remember(TempFolder, tempFolder);
    editor.UsePreferences(prefs);
}

// --- Window for the properties of the presentation ---

void HandlePropertiesWindow(Editor& editor) {
    PresentationProperties properties = editor.presentation->properties;
    properties.ClearContradictoryOptions();
    FormWindow form("Presentation Properties");
    form.AddPage("User");
    form.AddText("Name", properties.author);
    form.AddText("Company", properties.company);
    form.AddLongText("Comment", properties.comment);
    form.AddPage("Canvas");
    form.AddNumber("Canvas Width", properties.canvasWidth, SmallestCanvas, LargestCanvas);
    form.AddNumber("Canvas Height", properties.canvasHeight, SmallestCanvas, LargestCanvas);
    form.AddPage("RunTime");
    constexpr char OnlyKept[] = "Stored in the file, but has no effect\nwhile the presentation plays";
    const struct {
        const char* label;
        bool PresentationProperties::*value;
        const char* toolTip = "";
    } options[] = {{"Maintain Aspect Ratio", &PresentationProperties::maintainAspect, OnlyKept},
                   {"Use Screen Sizes", &PresentationProperties::useScreenSizes, OnlyKept},
                   {"Ignore Escape Key", &PresentationProperties::ignoreEscapeKey},
                   {"Ignore Cursor Keys", &PresentationProperties::ignoreCursorKeys},
                   {"Ignore Space Bar", &PresentationProperties::ignoreSpaceBar},
                   {"Force FullScreen", &PresentationProperties::forceFullScreen},
                   {"Force Windowed", &PresentationProperties::forceWindowed},
                   {"Hide Play Control", &PresentationProperties::hidePlayControl},
                   {"Center Play Window", &PresentationProperties::centrePlayWindow},
                   {"Hide Play Window Frame", &PresentationProperties::hidePlayWindowFrame}};
    for (const auto& option : options) {
        form.AddSwitch(option.label, properties.*option.value);
        form.SetLastToolTip(option.toolTip);
    }
    form.AddPage("Default");
    bool isDefault = false;
    form.AddSwitch("Use canvas and options for new presentations", isDefault);
    bool wasFullScreen = properties.forceFullScreen;
    // Window and full screen exclude each other. If the author selects one of these options, switch the other
    // one off.
    form.SetUpdateFunction([&] {
        bool& other = wasFullScreen ? properties.forceFullScreen : properties.forceWindowed;
        if (properties.forceFullScreen && properties.forceWindowed) {
            other = false;
            form.RefreshControl(other);
        }
        wasFullScreen = properties.forceFullScreen;
    });
    if (!form.Run()) return;

    ChangeProperties(editor, properties);
    if (isDefault) editor.presentation->properties.WritePresentationDefaults();
}

// --- Window for the properties of a scene ---

bool HandleScenePropertiesWindow(Editor& editor, bool onCreation) {
    constexpr char ShowOnCreation[] = "ShowScenePropOnCreate";
    VisionChapter* scene = editor.currentChapter;
    WString wanted = "true";
    if (OpenRegistryRoot(0, MakerKey)) GetRegistryValue(ShowOnCreation, wanted);
    if (!scene || !guiSettings.attended || (onCreation && !wanted.ToBool())) return true;

    WString name = scene->GetName();
    SceneProperties properties = *scene;
    int endRule = static_cast<int>(properties.endRule);
    bool showOnCreation = wanted.ToBool();
    bool isDefault = false;
    FormWindow form("Scene Properties");
    form.AddText("Name", name);
    form.AddLongText("Comment", properties.comment);
    form.AddColour("Canvas Color", properties.backgroundColour);
    form.AddChoice("Go on to the next scene",
                   {"At the end", "Never by itself", "On a click", "On a key press"}, endRule);
    form.AddNote("After a click or key press, the scene still plays to its end.");
    form.AddNote("For a song, choose \"Stays on\" under Edit > Actor Properties.");
    std::vector<WString> effects = ScreenEffectNames();
    effects.insert(effects.begin(), "none");
    int effect = 0;
    // Find the index of the current effect in the list. The stored name may be followed by parameters in
    // parentheses.
    for (size_t i = 1; i < effects.size(); ++i)
        if (properties.backgroundEffect.StartsWith(effects[i].View())) effect = static_cast<int>(i);
    const int oldEffect = effect;
    if (IsFeatureEnabled(Feature::BackgroundEffects)) {
        form.AddChoice("Background Effect", effects, effect);
        form.SetLastToolTip("Fade and Displace are applied to everything that was shown before.\nTransparent "
                            "actors look less transparent in such a scene.");
    }
    form.AddSwitch("Set as Default", isDefault);
    form.AddSwitch("Show this window for each new scene", showOnCreation);
    if (!form.Run()) return false;

    Remember(ShowOnCreation, showOnCreation);
    properties.endRule = static_cast<EndRule>(endRule);
    if (effect != oldEffect || properties.backgroundEffect == u"Displace") {
        properties.backgroundEffect = effects[effect];
        if (properties.backgroundEffect == u"Displace") properties.backgroundEffect += u"(Water.png)";
    }
    if (isDefault) {
        const Colour& colour = properties.backgroundColour;
        Remember("DefaultBackColR", WString(int(colour.Red())));
        Remember("DefaultBackColG", WString(int(colour.Green())));
        Remember("DefaultBackColB", WString(int(colour.Blue())));
        Remember("DefaultSceneForward", WString(endRule));
        Remember("DefaultBackEffect", properties.backgroundEffect);
    }
    const UndoHistory::OneStep whole(*editor.undo);
    editor.scenes->Rename(*scene, name);
    editor.undo->Change("Undo Change Scene Properties",
                        [&] { static_cast<SceneProperties&>(*scene) = properties; });
    return true;
}

// --- Window for the properties of an actor ---

void HandleActorPropertiesWindow(Editor& editor) {
    Actor* actor = editor.selection->CurrentActor();
    if (!actor) return;
    WString name = actor->Name();
    ActorProperties properties = *actor;
    int persistence = static_cast<int>(properties.persistence);
    int count = static_cast<int>(properties.persistenceCount);
    std::vector<WString> scenes;
    int untilScene = 0;
    for (const auto& scene : editor.presentation->Scenes()) {
        if (scene->GetName() == actor->untilSceneName) untilScene = static_cast<int>(scenes.size());
        scenes.push_back(scene->GetName());
    }
    FormWindow form("Actor Properties");
    form.AddText("Name", name);
    form.AddLongText("Comment", properties.comment);
    form.AddChoice("Stays on",
                   {"In its scene only", "In all later scenes", "For some scenes", "Until a scene",
                    "Until its path ends"},
                   persistence);
    form.AddNumber("Number of later scenes", count, 0, 1000);
    form.AddChoice("Until", scenes, untilScene);
    form.AddSwitch("Clicks on transparent parts reach the actor behind", properties.seeThroughMessaging);
    form.AddSwitch("All clicks reach the actor behind", properties.noMessaging);
    form.AddSwitch("Position locked", properties.positionLocked);
    form.AddSwitch("Size locked", properties.sizeLocked);
    form.SetUpdateFunction([&] {
        const auto chosen = static_cast<Actor::Persistence>(persistence);
        form.Enable(count, chosen == Actor::Persistence::SceneCount);
        form.Enable(untilScene, chosen == Actor::Persistence::UntilScene);
    });
    if (!form.Run()) return;

    properties.persistence = static_cast<Actor::Persistence>(persistence);
    properties.persistenceCount = static_cast<uint32_t>(count);
    if (properties.persistence == Actor::Persistence::UntilScene)
        properties.untilSceneName = scenes[untilScene];
    const UndoHistory::OneStep whole(*editor.undo);
    editor.actors->Rename(*actor, name);
    editor.undo->Change("Undo Change Actor Properties",
                        [&] { static_cast<ActorProperties&>(*actor) = properties; });
}

} // namespace ambrel
