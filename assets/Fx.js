// The default looks of all programs. The gui.js of a skin runs after this script and may change any entry of
// AB2FX.

// Kinds of objects
var DEFAULT = 0, BOX = 1, CIRCLE = 2, FRAME = 3, ARROW = 4, IMAGE = 5, LINE = 6, TEXT = 7, TEXTEDIT = 8,
    MEDIA = 9, CANVAS = 10, THREEDEE = 11, FLOOD = 12, PIXEL = 13, OLE = 14, DOPPLEGANGER = 15,
    TEMPLATE = 16, CTEMPLATE = 17, RENDERMAP = 18, SCREEN = 19, WINDOW = 20, BUTTON = 21, CHECKBOX = 22,
    RADIO = 23, SLIDER = 24, SCROLLBAR = 25, LISTVIEW = 26, TREELIST = 27, TOOLBAR = 28, DRAGBAR = 29,
    RESIZEBAR = 30, TABBAR = 31, MENU = 32, PROGRESSBAR = 33, COLOUR = 34, GRADIENT = 35, CURSOR = 36,
    COMBOBOX = 37, LABEL = 38, ICON = 39, PATHVIEW = 40, VIEW = 41, SPINOBJECT = 42, TIMELINE = 43,
    CROP = 44, SHADOW = 45, TOOLTIP = 46, MWINDOW = 47, ONSCREENKB = 48, STICKYBARTB = 49,
    STICKYBARFW = 50, STICKYBARSW = 51;

// States
var STATE_NORMAL = 0, STATE_HIGHLIGHTED = 1, STATE_SELECTED = 2, STATE_DISABLED = 3;

// Elements of a look
var SRCKEY = 1, DESTKEY = 2, ALPHA = 3, FCOL = 4, ACOL = 5, BCOL = 6, DCOL = 7, LCOL = 8, SCOL = 9,
    OCOL = 10, G1COL = 11, G2COL = 12, BANK = 13, ROW = 14, COLUMN = 15, FONTNAME = 16, FONTSIZE = 17,
    FXFLAGS = 18, FLAGS = 19, TYPE = 20, ANGLEX = 21, ANGLEY = 22, ANGLEZ = 23, ALPHAMAP = 24,
    ALPHAMAPPITCH = 25, ALPHAMAPSOURCE = 26, FXX = 27, FXY = 28;

// Frames: a type, and flags that can be added
var FRM_SOLID = 1, FRM_FLAT = 2, FRM_EMBOSSED = 3, FRM_RECESSED = 4, FRM_3DRAISED = 5, FRM_3DSUNK = 6,
    FRM_BEVELLED = 7, FRM_FANCY1 = 8, FRM_FANCY2 = 9, FRM_FANCY3 = 10, FRM_FANCY4 = 11,
    FRM_TABCTRL1 = 12, FRM_TABCTRL2 = 13, FRM_CUSTOM = 14;
var FRM_FILLED = 0x0100, FRM_PATTERN = 0x0200, FRM_IMAGE = 0x0400, FRM_OUTLINED = 0x0800,
    FRM_BACKGROUND = 0x1000, FRM_GRADIENT = 0x2000;

// AB2FX[object][state][element]. Colours are texts with red, green and blue.
var AB2FX = [];

(function () {
    var STATES = [STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED, STATE_DISABLED];
    var kinds = [WINDOW, MWINDOW, TOOLBAR, STICKYBARTB, STICKYBARFW, STICKYBARSW, PROGRESSBAR, LISTVIEW, BUTTON,
        CHECKBOX, RADIO, SLIDER, LABEL, MENU, TEXT];
    var i;

    function set(kind, states, element, value) {
        for (var s = 0; s < states.length; s++) AB2FX[kind][states[s]][element] = value;
    }
    function colours(kind, states, text, ground) {
        set(kind, states, FCOL, text);
        set(kind, states, BCOL, ground);
    }
    function font(kind, states, size) {
        set(kind, states, FONTNAME, "tahoma");
        set(kind, states, FONTSIZE, size);
    }

    for (i = 0; i < kinds.length; i++) AB2FX[kinds[i]] = [[], [], [], []];

    set(WINDOW, [STATE_NORMAL], TYPE, FRM_FANCY1 | FRM_OUTLINED | FRM_FILLED);
    set(WINDOW, [STATE_NORMAL], G1COL, "0,0,255");
    set(WINDOW, [STATE_NORMAL], G2COL, "47,91,156");
    font(WINDOW, [STATE_NORMAL], 10);

    var bars = [MWINDOW, TOOLBAR, STICKYBARTB, STICKYBARFW, STICKYBARSW, PROGRESSBAR];
    for (i = 0; i < bars.length; i++) set(bars[i], [STATE_NORMAL], TYPE, FRM_EMBOSSED | FRM_FILLED);

    set(LISTVIEW, [STATE_NORMAL, STATE_HIGHLIGHTED], TYPE, FRM_RECESSED | FRM_OUTLINED | FRM_FILLED);

    set(BUTTON, STATES, TYPE, FRM_FANCY1 | FRM_OUTLINED | FRM_FILLED);
    set(BUTTON, [STATE_SELECTED], TYPE, FRM_FANCY2 | FRM_OUTLINED | FRM_FILLED);
    colours(BUTTON, [STATE_NORMAL, STATE_DISABLED], "255,255,255", "47,91,156");
    colours(BUTTON, [STATE_HIGHLIGHTED], "255,255,0", "50,70,230");
    colours(BUTTON, [STATE_SELECTED], "210,210,0", "30,50,120");
    font(BUTTON, STATES, 8);

    set(SLIDER, STATES, TYPE, FRM_EMBOSSED | FRM_FILLED);

    font(LABEL, STATES, 9);

    font(MENU, STATES, 9);
    colours(MENU, [STATE_HIGHLIGHTED, STATE_SELECTED], "255,255,0", "50,70,230");
    set(MENU, [STATE_HIGHLIGHTED, STATE_SELECTED], ALPHA, 255);

    set(TEXT, STATES, TYPE, FRM_FANCY3 | FRM_FILLED);
    colours(TEXT, [STATE_NORMAL, STATE_DISABLED], "255,255,255", "47,91,156");
    colours(TEXT, [STATE_HIGHLIGHTED, STATE_SELECTED], "255,255,0", "31,48,176");
    font(TEXT, STATES, 8);
})();
