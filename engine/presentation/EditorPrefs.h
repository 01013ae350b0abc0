#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// What a user of the editor prefers. Most of it stands in the preference file, the folders in the settings
/// that all programs share.
struct EditorPrefs {
    int undoLimit = 16384; ///< kilobytes
    bool loadLastFile = false;
    int defaultCanvasWidth = 800;
    int defaultCanvasHeight = 600;
    bool defaultPlayFullScreen = false;
    bool defaultMaintainAspect = false;
    bool defaultUseScreenSizes = false;
    WString tempFolder;
    bool showCreateWin = true;
    bool autoSave = true;
    int autoSaveTime = 5; ///< minutes
    int numberRecentFiles = 4;

    int monitor = 0;
    int screenWidth = 800;
    int screenHeight = 600;
    int colourDepth = 16;
    bool doubleBuffered = true;
    bool windowed = true;
    bool safeMode = false;
    bool stretchToWindow = false;

    bool forceSoftware3D = false;
    bool disable3D = false;
    bool disable3DZBuffer = false;
    bool disable3DTextures = false;
    bool disableMedia = false;
    bool disableSound = false;
    bool noHardware = false;

    int gridX = 5;
    int gridY = 5;
    int pathRed = 255, pathGreen = 255, pathBlue = 255;
    int pathHighRed = 255, pathHighGreen = 255, pathHighBlue = 0;
    int scrollSpeed = 5;
    bool useGrid = true;
    bool showGrid = true;
    bool showBounds = true;
    bool scrollOnBounds = false;
    bool lockBounds = false;
    bool hideEndPoints = true;
    bool usePathShadow = false;

    WString pictureLoaders; ///< folders of plug-ins
    WString plugins3D;
    WString effects;

    bool alphaMouse = true;
    bool alphaSliders = true;
    bool alphaRequesters = true;
    bool alphaMenus = true;
    bool useSoftwareMouse = false;
    bool useHardwareMouse = true;
    bool useSoftwareMouseFullScreen = false;
    bool useHardwareMouseFullScreen = true;
    bool drawGUIShadows = true;
    bool drawGUITextures = true;
    int mouseAlphaValue = 127;
    int sliderAlphaValue = 127;
    int requesterAlphaValue = 0;
    int menuAlphaValue = 0;

    /// What is not stored takes the value that suits a first start, and the display's that of the open
    /// screen.
    void Read();
    void Write() const;

    friend bool operator==(const EditorPrefs&, const EditorPrefs&) = default;
};

} // namespace ambrel
