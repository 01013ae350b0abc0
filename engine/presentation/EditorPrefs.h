#pragma once

namespace ambrel {

/// The editor's preferences, stored in the preference file. The default values below are only used if a value
/// is missing in this file.
struct EditorPrefs {
    int undoLimit = 16384; ///< maximum memory for undo, in kilobytes
    bool loadLastFile = false;
    bool showCreateWin = true;
    bool autoSave = true;
    int autoSaveTime = 5; ///< minutes between automatic saves
    int numberRecentFiles = 4;

    // Options for the display. If the preference file does not contain the monitor, for example, Read() uses
    // the monitor on which the program is shown at this moment.
    int monitor = 0;
    /// Width and height of the full screen in pixels. 0 means the monitor's current size.
    int screenWidth = 0;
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
    bool usePathShadow = true;

    bool alphaMouse = true;
    bool alphaSliders = true;
    bool alphaRequesters = true;
    bool alphaMenus = true;
    bool useSoftwareMouse = false;
    bool useHardwareMouse = true;
    bool useSoftwareMouseFullScreen = false;
    bool useHardwareMouseFullScreen = true;
    bool drawGUIShadows = true;
    /// True if a pattern is drawn around the canvas.
    bool drawGUITextures = true;
    int mouseAlphaValue = 255;
    int sliderAlphaValue = 255;
    int requesterAlphaValue = 255;
    int menuAlphaValue = 255;

    void Read();
    void Write() const;

    friend bool operator==(const EditorPrefs&, const EditorPrefs&) = default;
};

} // namespace ambrel
