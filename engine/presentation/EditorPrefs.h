#pragma once

namespace ambrel {

/// What a user of the editor prefers. It stands in the preference file; a key that the file lacks leaves its
/// member as it is here. The file that a first start writes begins with other values for some.
struct EditorPrefs {
    int undoLimit = 16384; ///< kilobytes
    bool loadLastFile = false;
    bool showCreateWin = true;
    bool autoSave = true;
    int autoSaveTime = 5; ///< minutes
    int numberRecentFiles = 4;

    // Those of the open screen when they are missing
    int monitor = 0;
    int screenWidth = 0; ///< 0 for the monitor's own size, whichever it is today
    int screenHeight = 0;
    int colourDepth = 16;
    bool windowed = true;
    bool safeMode = true;
    bool doubleBuffered = false;

    bool disable3D = false;
    bool disable3DTextures = false;
    bool disableMedia = false;
    bool disableSound = false;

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

    bool alphaMouse = true;
    bool alphaSliders = true;
    bool alphaRequesters = true;
    bool alphaMenus = true;
    bool useSoftwareMouse = false;
    bool useHardwareMouse = true;
    bool useSoftwareMouseFullScreen = false;
    bool useHardwareMouseFullScreen = true;
    bool drawGUIShadows = true;
    bool drawGUITextures = true; ///< around the canvas
    int mouseAlphaValue = 255;
    int sliderAlphaValue = 255;
    int requesterAlphaValue = 255;
    int menuAlphaValue = 255;

    void Read();
    void Write() const;

    friend bool operator==(const EditorPrefs&, const EditorPrefs&) = default;
};

} // namespace ambrel
