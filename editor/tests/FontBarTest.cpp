/*
 * Drives the font bar of the editor with simulated clicks, keys and GUI messages, then checks the
 * letters, boxes, paths and undo steps that result. The fixture starts the editor with a new
 * scene, and its helpers put an actor into it, select it and open the font page, so a test begins
 * with the bar showing that actor. Tests find the gadgets by tool tip or by position, act on them,
 * and read the outcome from the text's document, the actor's path or the gadgets themselves.
 * Styles apply to selected letters while a text is edited and to the whole text otherwise, so many
 * tests depend on entering editing first. The default look of new texts and the bitmap cache are
 * static and outlive a test, so the fixture resets both.
 */
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/StateBar.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/menus/MenuButtonObject.h"

namespace ambrel {
namespace {

namespace key = platform::key;
using testing::ElementsAre;

class FontBarTest : public EditorTest {
protected:
    FontBarTest() {
        Start();
        EditNewScene(u"Scene");
    }
    // The order matters: the app goes first, as its objects may still use the cached pictures. The
    // default look is static, so without the first line a test that changes letters would pass its
    // look on to the next one.
    ~FontBarTest() override {
        TextActor::DefaultTextMarkup = startLook_;
        app.reset();
        VeltroGUI::remAllLoadBitmaps(); // the test deletes the files of these pictures
    }

    FontBar& bar() { return *editor().bars->font; }
    // Adds an actor straight to the chapter, gives it its edit hooks, selects it and only then
    // opens the font page, so that the bar has an actor to show. The result is the actor itself,
    // already selected.
    template <class T = Actor>
    T& Add(ActorTypeCode kind, const WString& content) {
        // The cast is not checked, so T has to be the class that belongs to `kind`.
        auto& actor = static_cast<T&>(*editor().currentChapter->AddActor(kind, content));
        editor().selection->SetupEditHooks(actor);
        Select(actor);
        editor().bars->OpenPage(Page::Font);
        Pass();
        return actor;
    }
    void Select(Actor& actor) {
        editor().selection->EditActor(&actor);
        Pass();
    }
    TextObject& AddText(const WString& content) {
        return *Add<TextActor>(ActorTypeCode::Text, content).GetTextObject();
    }

    // Finds a direct child by the start of its tool tip, with format codes removed, so a tip may
    // go on after the given words. The first match wins. A missing gadget throws its name instead
    // of returning null. The cast to T is not checked.
    template <class T = GObject>
    static T& Gadget(const GObject& parent, const WString& toolTip) {
        for (GObject* child : parent.GetChildren())
            if (child->GetToolTip() && StripFormatCodes(*child->GetToolTip()).StartsWith(toolTip.View()))
                return static_cast<T&>(*child);
        throw std::runtime_error(toolTip.ToUtf8());
    }
    // Finds the child with this number among those that are a T, counting from 0. Other children
    // do not count, because `number--` is reached only after the cast succeeds. With number 1, the
    // first T compares 1 with 0 and lowers it, and the second T is returned.
    template <class T>
    static T& Gadget(const GObject& parent, size_t number) {
        for (GObject* child : parent.GetChildren())
            if (auto* gadget = dynamic_cast<T*>(child); gadget && number-- == 0) return *gadget;
        throw std::runtime_error("no such gadget");
    }
    // The first combo box of the bar. The tests read the font's name from it and open its list of
    // fonts.
    ComboObject& PictureOptionsForStates() { return Gadget<ComboObject>(bar(), 0); }
    ComboObject& Sizes() { return Gadget<ComboObject>(bar(), 1); }
    bool IsTicked(const char* style) { return Gadget<CheckBoxObject>(bar(), style).GetCheckState(); }
    /// Returns the window of a style with this title. Null if it is hidden.
    static GObject* OpenWindow(const char* title) {
        // Style windows are children of the screen and not of the bar, so they are searched for
        // there.
        for (GObject* object : vscreen.GetScreen()->GetChildren())
            if (object->GetType() == ObjectType::Window && object->GetText() == title && object->IsVisible())
                return object;
        return nullptr;
    }
    void TypeText(std::u16string_view text) {
        for (const char16_t character : text) TypeCharacter(character);
    }
    // Sets the colour and sends the two messages by hand to the button's parent, first that the
    // colour is changing and then that it has changed. `number` counts only the colour buttons of
    // `parent`.
    void PickColour(const GObject& parent, size_t number, const Colour& colour) {
        auto& button = Gadget<ColourButtonObject>(parent, number);
        button.SetColour(colour);
        SendGUIMessage(button.GetParent(), &button, MSG_COLOURCHANGING);
        SendGUIMessage(button.GetParent(), &button, MSG_COLOURCHANGED);
    }

    /// Returns a text that shows for each letter whether it has the style.
    static std::string Having(const TextObject& text, bool TextStyle::*style) {
        std::string marks;
        // Lines follow one another without a separator, so the marks of a second line begin right
        // after those of the first.
        for (const TextLine& line : text.GetDocument().lines)
            for (const TextGlyph& glyph : line.glyphs) marks += (*glyph.style).*style ? 'x' : '.';
        return marks;
    }
    // Looks for a pixel of exactly this colour, so it suits pictures with plain areas. The lock
    // has to be held for as long as pixels are read.
    static bool Shows(Bitmap& bitmap, const Colour& colour) {
        const BitmapLock lock(bitmap);
        for (int y = 0; y < bitmap.GetHeight(); ++y)
            for (int x = 0; x < bitmap.GetWidth(); ++x)
                if (bitmap.GetPixelColour(x, y) == colour) return true;
        return false;
    }
    // Looks only at the first line of the text, and `number` has to be a letter within it.
    static const TextStyle& Letter(const TextObject& text, int number = 0) {
        return *text.GetDocument().lines[0].glyphs[number].style;
    }
    /// Starts editing the text and selects letters.
    void SelectLetters(TextObject& text, int first, int count) {
        text.EnterEditFocus();
        // Home gives a known start, wherever the caret was. For "Hello" with first 1 and count 3,
        // one Right goes behind the H and three more with Shift select "ell".
        Type(key::Home);
        for (int i = 0; i < first; ++i) Type(key::Right);
        desktop.SetKeyDown(key::Shift, true);
        for (int i = 0; i < count; ++i) Type(key::Right);
        // Shift has to be released, or the keys that a test types next would go on changing the
        // selection.
        desktop.SetKeyDown(key::Shift, false);
    }

private:
    // Initialised before the constructor's body runs, so it holds the look from before this test
    // adds or changes a text.
    const WString startLook_ = TextActor::DefaultTextMarkup;
};

TEST_F(FontBarTest, SelectedLettersChangeAndComeBack) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    SelectLetters(text, 1, 3);
    Click(Gadget(bar(), "Bold"));
    EXPECT_EQ(Having(text, &TextStyle::bold), ".xxx.");
    EXPECT_TRUE(text.IsEditing() && text.GetEditor().HasSelection());
    Photograph("font-selection");
    Click(Gadget(bar(), "Italic"));
    // Each click was a step of its own, so this takes back Italic and leaves Bold.
    editor().undo->Undo();
    EXPECT_EQ(Having(text, &TextStyle::bold), ".xxx.");
    EXPECT_EQ(Having(text, &TextStyle::italic), ".....");
    EXPECT_TRUE(text.GetEditor().HasSelection()) << "the same letters can be given another look";
    editor().undo->Undo();
    EXPECT_EQ(Having(text, &TextStyle::bold), ".....");
    // The bar is updated by undo too, not only by clicks on it.
    EXPECT_FALSE(IsTicked("Bold"));
    editor().undo->Redo();
    EXPECT_EQ(Having(text, &TextStyle::bold), ".xxx.");
}

TEST_F(FontBarTest, TheBarFollowsTheCaret) {
    // The markup gives each letter its look: "a" is Arial 30, and "b" is bold Courier 20 in red,
    // as |C is followed by the colour in hexadecimal digits.
    TextObject& text = AddText("|F'Arial'30:a|B|F'Courier'20:|CFF0000b");
    EXPECT_EQ(PictureOptionsForStates().GetEditText(), "Arial");
    text.EnterEditFocus();
    Type(key::Home);
    EXPECT_FALSE(IsTicked("Bold"));
    // The caret now stands between the two letters, and the bar shows the look of the one to its
    // right.
    Type(key::Right);
    EXPECT_TRUE(IsTicked("Bold"));
    EXPECT_EQ(PictureOptionsForStates().GetEditText(), "Courier");
    EXPECT_EQ(Sizes().GetEditText(), "20");
    EXPECT_EQ(Gadget<ColourButtonObject>(bar(), 0).GetColour(), Colour(255, 0, 0));
    editor().selection->ActorObjectClicked(text.GetDisplayingHost());
    // A point 3 units from the left edge and halfway down lies at the beginning of "a", so a click
    // there takes the caret away from the bold letter.
    const Vector3 corner = text.GetDisplayingHost()->LocalToGlobal(3, text.GetHeight() / 2);
    Click({int(corner.x), int(corner.y)});
    EXPECT_TRUE(text.IsEditing());
    EXPECT_FALSE(IsTicked("Bold")) << "the mouse moves the caret, too";
}

TEST_F(FontBarTest, WithoutASelectionTheNextLettersChange) {
    TextObject& text = AddText("|F'Arial'30:a");
    text.EnterEditFocus();
    Type(key::End);
    Click(Gadget(bar(), "Underline"));
    // The letter that is already there keeps its look. The bar only remembers the style for what
    // is typed at the caret, so "a" stays plain and "bc" is underlined.
    EXPECT_EQ(Having(text, &TextStyle::underline), ".");
    EXPECT_TRUE(IsTicked("Underline"));
    TypeText(u"bc");
    EXPECT_EQ(Having(text, &TextStyle::underline), ".xx");
}

TEST_F(FontBarTest, ATextThatIsNotEditedChangesAsAWhole) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    const double width = text.GetDisplayingHost()->GetWidth();
    Sizes().SelectText("60");
    // Choosing a row from code is followed by the message that the bar gets when a user chooses
    // one; this is what changes the text.
    SendGUIMessage(&bar(), &Sizes(), MSG_SELECTED);
    EXPECT_EQ(Letter(text).font->Size(), 60);
    // Twice the size gives about twice the width. The tolerance is there because the widths of
    // letters need not double exactly.
    EXPECT_NEAR(text.GetDisplayingHost()->GetWidth(), 2 * width, 6) << "the box grows with it";
    EXPECT_FALSE(text.IsEditing());
    editor().undo->Undo();
    EXPECT_EQ(Letter(text).font->Size(), 30);
    EXPECT_NEAR(text.GetDisplayingHost()->GetWidth(), width, 1);
    EXPECT_FALSE(text.IsEditing());
    EXPECT_EQ(Sizes().GetEditText(), "30");
}

TEST_F(FontBarTest, ASizeIsTypedWhileTheTextWaits) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    const struct {
        std::u16string_view typed;
        int size;
    } cases[] = {{u"42", 42}, {u"2000", 1024}, {u"", 72}, {u"x", 72}};
    for (const auto& each : cases) {
        SelectLetters(text, 0, 2);
        // The click lands inside the field near its left end. What is typed then replaces the old
        // size: "42" gives 42 and not a number that still contains the 30.
        Click({int(Sizes().ScreenX()) + 10, int(Sizes().ScreenY()) + 10});
        // Typing an empty string would press no key and leave the old size in the field, so Delete
        // clears it.
        each.typed.empty() ? Type(key::Delete) : TypeText(each.typed);
        TypeCharacter(key::Enter);
        EXPECT_EQ(Letter(text, 1).font->Size(), each.size);
        // Only the first two letters are selected, so the third shows that the size did not spread
        // to the rest.
        EXPECT_EQ(Letter(text, 2).font->Size(), 30);
        EXPECT_EQ(Sizes().GetEditText(), WString(each.size));
        // Enter hands the keyboard back to the text, so one can go on typing there.
        EXPECT_EQ(GetKeyboardFocus(), &text);
    }
    // A click on the scene ends editing of the field and of the text.
    Click({int(Sizes().ScreenX()) + 10, int(Sizes().ScreenY()) + 10});
    Click({780, 580});
    EXPECT_FALSE(text.IsEditing());
}

TEST_F(FontBarTest, AControlOfAnotherPageEndsEditing) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    // Gives a point 5 pixels inside the right edge and 5 below the top. In a spin box this is its
    // arrow, and on the page it is a place beside the gadgets.
    const auto rightEdge = [](const GObject& object) {
        return platform::Point{int(object.ScreenX() + object.GetWidth()) - 5, int(object.ScreenY()) + 5};
    };
    const GObject& page = *editor().bars->state;
    const struct {
        const char* name;
        // A function and not a point, since the place is worked out only after the page has been
        // opened.
        std::function<platform::Point()> place;
        bool ends;
    } clicks[] = {
        {"arrow beside a field", [&] { return rightEdge(Gadget<SpinObject>(page, 0)); }, true},
        {"check box", [&] { return MiddleOf(Gadget<CheckBoxObject>(page, 0)); }, true},
        {"page", [&] { return rightEdge(page); }, false},
        {"undo", [&] { return MiddleOf(*editor().toolButtonsBar->Button(ToolButtonsBar::Undo)); }, false},
    };
    for (const auto& each : clicks) {
        SCOPED_TRACE(each.name);
        // The click of the turn before may have ended editing, so each turn starts it again.
        // Opening the other page does not end it, as the last two cases show.
        text.EnterEditFocus();
        editor().bars->OpenPage(Page::Embellish);
        Pass();
        Click(each.place());
        EXPECT_EQ(text.IsEditing(), !each.ends);
    }
}

TEST_F(FontBarTest, ColoursBeingTriedAreOneStep) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    // Ten messages arrive here, two for each colour, but they become one undo step. A single Undo
    // leads from (5, 0, 0) back to white and not to (4, 0, 0).
    for (int i = 1; i <= 5; ++i) PickColour(bar(), 0, Colour(i, 0, 0));
    EXPECT_EQ(Letter(text).textColour, Colour(5, 0, 0));
    editor().undo->Undo();
    EXPECT_EQ(Letter(text).textColour, Colour(255, 255, 255));
    PickColour(bar(), 1, Colour(0, 0, 90));
    // The second colour button writes |c, unlike the |C of the letters' own colour. Blue 90 is 5A
    // in hexadecimal, which gives 00005A.
    EXPECT_TRUE(text.GetFormattedString().Find(u"|c00005A") != WString::npos);
}

TEST_F(FontBarTest, LinesAreJustifiedOneByOne) {
    TextObject& text = AddText("|F'Arial'30:long line\nab");
    text.EnterEditFocus();
    // Moves the caret to "ab". Without a selection, only the line with the caret is justified.
    Type(key::Down);
    GObject& justify = Gadget(bar(), "Justify");
    Click(justify);
    Click(justify);
    // Returns the lines as they are at the moment of the call, because each click can change them.
    const auto lines = [&] { return text.GetDocument().lines; };
    EXPECT_EQ(lines()[0].alignment, TextAlignment::Left);
    EXPECT_EQ(lines()[1].alignment, TextAlignment::Right);
    text.SelectAll();
    Click(Gadget(bar(), "Bold"));
    EXPECT_EQ(lines()[1].alignment, TextAlignment::Right) << "a style leaves the lines alone";
}

TEST_F(FontBarTest, StyleWindowsComeAndGoWithTheBar) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    EXPECT_FALSE(OpenWindow("Outline"));
    // For Outline it is the right button that opens the window, while an ordinary click does so
    // for Interspace.
    Click(Gadget(bar(), "Outline"), PointerButton::Right);
    Click(Gadget(bar(), "Interspace"));
    Photograph("font-windows");
    GObject* outline = OpenWindow("Outline");
    ASSERT_TRUE(outline && OpenWindow("Interspace"));
    // A higher Z is nearer to the front, so the window opened first has the lower one until it is
    // clicked.
    EXPECT_LT(outline->GetZ(), OpenWindow("Interspace")->GetZ()) << "the last one is in front";
    Click({static_cast<int>(outline->GetX()) + 30, static_cast<int>(outline->GetY()) + 10});
    EXPECT_GT(outline->GetZ(), OpenWindow("Interspace")->GetZ()) << "it was clicked";
    EXPECT_TRUE(Letter(text).outline);
    auto& width = Gadget<SpinObject>(*outline, 0);
    // No message has to be sent here: the spin box reports the new value itself. For letters of
    // size 30 the 9 is cut to 3, and the field has to show the cut value as well.
    width.SetValue(9, 1);
    EXPECT_EQ(Letter(text).outlineWidth, 3) << "more would fill letters of that size";
    EXPECT_EQ(width.GetValue(), 3);
    PickColour(*outline, 0, Colour(1, 2, 3));
    EXPECT_EQ(Letter(text).outlineColour, Colour(1, 2, 3));

    for (GObject* child : OpenWindow("Interspace")->GetChildren())
        if (child->GetId() == WindowObject::CloseButtonId) Click(*child);
    // Hiding the page hides the windows with it. Showing it again brings back Outline, which was
    // still open, but not Interspace, which was closed with its own button.
    editor().bars->TogglePage(Page::Font);
    EXPECT_FALSE(OpenWindow("Outline"));
    editor().bars->TogglePage(Page::Font);
    EXPECT_TRUE(OpenWindow("Outline"));
    EXPECT_FALSE(OpenWindow("Interspace"));

    // A right click does nothing if the style has no window.
    Click(Gadget(bar(), "Italic"), PointerButton::Right);
    EXPECT_FALSE(IsTicked("Italic") || Letter(text).italic);
}

TEST_F(FontBarTest, APictureFillsLetters) {
    Bitmap picture;
    picture.Create({.width = 40, .height = 20});
    // One plain colour over the whole picture, so that Shows() can find exactly this colour in the
    // drawn letters later.
    picture.FillRect({0, 0, 40, 20}, Colour(200, 100, 0));
    WString file = folder + "picture.bmp";
    ASSERT_TRUE(picture.Save(file));
    // The image is added before the text because adding selects: the text has to be the current
    // actor when the bar is used.
    Actor& image = Add(ActorTypeCode::Image, file);
    TextObject& text = AddText("|F'Arial'60:Hello");

    Click(Gadget(bar(), "Texture"));
    GObject* window = OpenWindow("Texture");
    ASSERT_TRUE(window) << "there is nothing to fill them with yet";
    // Opening the window does not turn the style on. It stays off until a picture is chosen.
    EXPECT_FALSE(IsTicked("Texture"));
    // Labels are text objects as well, so this counts up to the first one that can be edited. If
    // there were none, Gadget() would throw and end the loop.
    size_t number = 0;
    while (!Gadget<TextObject>(*window, number).IsEditable()) ++number;
    auto& field = Gadget<TextObject>(*window, number);
    // The field gets a name without a folder, which is looked up in the current folder. The
    // letters then hold the full name, equal to `file`.
    SetCurrentFolder(folder);
    field.SetText("picture.bmp");
    SendGUIMessage(window, &field, MSG_TEXTCHANGED);
    EXPECT_TRUE(IsTicked("Texture"));
    ASSERT_TRUE(Letter(text).textureBitmap);
    EXPECT_EQ(Letter(text).textureBitmap->GetFileName(), file);
    Photograph("font-texture");

    // The file really exists, so a missing file cannot be the reason why the name is refused.
    std::filesystem::copy(native + "/picture.bmp", native + "/the \"old\" one.bmp");
    field.SetText("the \"old\" one.bmp");
    // This comes before the message to the window, since the dialog to be answered appears while
    // that message is handled.
    Answer(platform::key::Enter); // closes the message that this name cannot be used
    SendGUIMessage(window, &field, MSG_TEXTCHANGED);
    // After the refusal the letters keep the picture they had.
    EXPECT_EQ(Letter(text).textureBitmap->GetFileName(), file);

    auto& actors = Gadget<ComboObject>(*window, 0);
    actors.OpenDropDownList();
    EXPECT_EQ(actors.GetList().GetRowCount(), 2) << "texts have no pictures";
    actors.SelectText(image.Name());
    actors.CloseDropDownList();
    SendGUIMessage(window, &actors, MSG_SELECTED);
    EXPECT_EQ(Letter(text).textureName, image.Name());
    EXPECT_TRUE(Shows(*text.CopyPicture(), Colour(200, 100, 0)));

    PickColour(bar(), 0, Colour(9, 9, 9));
    EXPECT_FALSE(Letter(text).texture) << "it would hide the colour";
    EXPECT_FALSE(IsTicked("Texture"));

    // Captions of buttons cannot have textures.
    Add<ButtonActor>(ActorTypeCode::Button, "Button");
    // The window hides when a button is selected and returns for the next text without another
    // click, so the pointer to it can be used throughout.
    EXPECT_FALSE(window->IsVisible());
    AddText("Next");
    EXPECT_TRUE(window->IsVisible());
}

TEST_F(FontBarTest, ACaptionChangesAsAWhole) {
    auto& button = Add<ButtonActor>(ActorTypeCode::Button, "Button");
    // The words without format codes are kept, to show later that only the look has changed and
    // not the caption.
    const WString caption = StripFormatCodes(button.GetStateAppearance(0).text);
    const WString format = button.GetStateAppearance(0).format;
    EXPECT_EQ(PictureOptionsForStates().GetEditText(), "Tahoma");
    EXPECT_FALSE(Gadget(bar(), "Justify").IsVisible());
    Photograph("font-caption");
    Click(Gadget(bar(), "Bold"));
    Sizes().SelectText("24");
    SendGUIMessage(&bar(), &Sizes(), MSG_SELECTED);
    // The states are consecutive numbers, and the last one is included. A change on the bar has to
    // reach each of them.
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
        const ButtonStateAppearance& appearance = button.GetStateAppearance(state);
        // The defaults Arial and 11 differ from the expected Tahoma and 24, so a font or size
        // missing from the markup would be noticed.
        const GlyphInfo look = GetGlyphInfoFromText(appearance.format + appearance.text, "Arial", 11);
        EXPECT_TRUE(look.style.bold);
        EXPECT_EQ(look.style.font->Face(), "Tahoma");
        EXPECT_EQ(look.style.font->Size(), 24);
        EXPECT_EQ(StripFormatCodes(appearance.text), caption);
    }
    // The object on the screen has to carry the new size too, not only the actor's stored
    // appearance.
    EXPECT_TRUE(button.FirstObject()->FindFX(STATE_NORMAL)->GetText().Find(u"'24:") != WString::npos);
    // The size was the last step, so it returns to 12 while the letters stay bold. The next Undo
    // restores the format from before Bold.
    editor().undo->Undo();
    EXPECT_EQ(Sizes().GetEditText(), "12");
    EXPECT_TRUE(IsTicked("Bold"));
    editor().undo->Undo();
    EXPECT_EQ(button.GetStateAppearance(0).format, format);
    editor().undo->Redo();
    EXPECT_TRUE(IsTicked("Bold"));
}

TEST_F(FontBarTest, TheWeightOfBoldLettersFollowsTheirSizeUntilItIsChosen) {
    TextObject& text = AddText("|F'Arial'110:Title");
    const auto resize = [this](const char* size) {
        Sizes().SelectText(size);
        SendGUIMessage(&bar(), &Sizes(), MSG_SELECTED);
    };
    Click(Gadget(bar(), "Bold"), PointerButton::Right);
    auto& weight = Gadget<SpinObject>(*OpenWindow("Bold"), 0);
    // The weight is 1/24 of the size, rounded: 110 / 24 is about 4.6 and gives 5. For size 48 it
    // is exactly 2.
    EXPECT_EQ(weight.GetValue(), 5);
    Click(Gadget(bar(), "Bold"), PointerButton::Right);
    resize("48");
    EXPECT_EQ(weight.GetValue(), 2);
    // From here on the weight is chosen and no longer follows the size, so it is still 4 after the
    // change from 48 to 100.
    weight.SetValue(4, 1);
    resize("100");
    EXPECT_EQ(weight.GetValue(), 4);
    Click(Gadget(bar(), "Bold"), PointerButton::Right);
    EXPECT_EQ(Letter(text).BoldPixels(), 4);
    Click(Gadget(bar(), "Bold"));
    Click(Gadget(bar(), "Bold"));
    EXPECT_EQ(Letter(text).BoldPixels(), 4) << "this is also 1/24 of 100";
}

TEST_F(FontBarTest, ANewButtonHasTheSizeAndLettersOfTheLastChangedOne) {
    // Unlike the fixture's Add(), this goes through the editor's own command for new actors, which
    // gives a button the remembered size and letters.
    const auto add = [this]() -> ButtonActor& {
        auto& button = static_cast<ButtonActor&>(*editor().actors->AddActor(ActorTypeCode::Button, {}));
        editor().bars->OpenPage(Page::Font);
        Pass();
        return button;
    };
    const auto expect = [](const ButtonActor& button, const Vector3& size, const char* letters) {
        // Point 1 of the path holds the size that the button has in the scene.
        EXPECT_EQ(button.FirstPath()->GetSize(1), size);
        EXPECT_NE(button.GetStateAppearance(STATE_NORMAL).format.Find(WString(letters).View()),
                  WString::npos);
    };
    ButtonActor& first = add();
    editor().values->EditActorSetW(300);
    editor().values->EditActorSetH(90);
    Click(Gadget(bar(), "Bold"));
    Sizes().SelectText("40");
    SendGUIMessage(&bar(), &Sizes(), MSG_SELECTED);
    expect(add(), {300, 90, 0}, "'40:|p00|L00");
    Select(first);
    editor().values->EditActorSetW(400);
    // The width of 400 set just before is still remembered when the button that had it is gone.
    editor().actors->EditActorDelete();
    expect(add(), {400, 90, 0}, "'40:|p00|L00");
    PresentationProperties& canvas = editor().presentation->properties;
    // The canvas becomes twice as wide and high, and the remembered values grow with it: 400 by 90
    // becomes 800 by 180, and letters of 40 become 80.
    canvas.canvasWidth = 1600;
    canvas.canvasHeight = 1200;
    expect(add(), {800, 180, 0}, "'80:|p00|L00");
    while (editor().undo->CanUndo()) editor().undo->Undo();
    // Undoing everything also forgets the remembered look, so a new button has its standard 80 by
    // 26 and letters of size 12.
    expect(add(), {80, 26, 0}, "'12:");
}

TEST_F(FontBarTest, FontsAreListedWhenTheListOpens) {
    TextObject& text = AddText("|F'No Such Font'30:Hello");
    EXPECT_EQ(PictureOptionsForStates().GetEditText(), "No Such Font");
    PictureOptionsForStates().OpenDropDownList();
    const int count = PictureOptionsForStates().GetList().GetRowCount();
    EXPECT_GT(count, 1);
    Photograph("font-list");
    PictureOptionsForStates().CloseDropDownList();
    PictureOptionsForStates().OpenDropDownList();
    // Opening the list a second time must not add the fonts again.
    EXPECT_EQ(PictureOptionsForStates().GetList().GetRowCount(), count);
    PictureOptionsForStates().CloseDropDownList();
    EXPECT_EQ(PictureOptionsForStates().GetEditText(), "No Such Font") << "looking at fonts changes none";
    // A font that is not installed keeps its name in the field and in the letters, even after the
    // list was open.
    EXPECT_EQ(Letter(text).font->Face(), "No Such Font");
}

TEST_F(FontBarTest, CopiedLettersAreTextElsewhereAndKeepTheirLooksHere) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    SelectLetters(text, 1, 3);
    Click(Gadget(bar(), "Bold"));
    text.CopyToClipboard();
    // Other programs get the plain letters without markup. Pasting them in the editor still brings
    // the bold look back, as the next check shows.
    EXPECT_EQ(desktop.clipboardText, "ell");
    Type(key::End);
    text.PasteFromClipboard();
    EXPECT_EQ(Having(text, &TextStyle::bold), ".xxx.xxx");
    Type(key::Home);
    desktop.clipboardText = "new";
    text.PasteFromClipboard();
    // The clipboard no longer holds what was copied here, so "new" arrives plain: three dots
    // before the former ".xxx.xxx".
    EXPECT_EQ(Having(text, &TextStyle::bold), "....xxx.xxx");
    // A bar that starts no format code stays a visible character, as in "a|b". But "|Bnew" is read
    // as markup and leaves three bold letters. This case has to be last, as the check after the
    // loop looks at its result.
    for (const auto& [copied, shown] : {std::pair("a|b", "a|b"), {"|b| > 1", "|b| > 1"}, {"|Bnew", "new"}}) {
        text.SelectAll();
        desktop.clipboardText = copied; // simulates text copied in another program
        text.PasteFromClipboard();
        EXPECT_EQ(text.GetText(), shown);
    }
    EXPECT_EQ(Having(text, &TextStyle::bold), "xxx");
}

TEST_F(FontBarTest, TheEditButtonsMeanTheSelectedLetters) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    const auto click = [this](ToolButtonsBar::Tool tool) { Click(*editor().toolButtonsBar->Button(tool)); };
    SelectLetters(text, 1, 3);
    // Gives the editor a turn to notice the selection before its buttons are used.
    Pass();
    click(ToolButtonsBar::Cut);
    EXPECT_EQ(text.GetText(), "Ho");
    EXPECT_EQ(desktop.clipboardText, "ell");
    click(ToolButtonsBar::Undo);
    EXPECT_EQ(text.GetText(), "Hello");
    EXPECT_TRUE(text.IsEditing());
    text.ExitEditFocus(true);
    Pass();
    // The text is still selected but not edited any more, so the same button now cuts the whole
    // actor.
    click(ToolButtonsBar::Cut);
    EXPECT_EQ(editor().currentChapter->GetActorCount(), 0) << "now they mean the actor";
}

TEST_F(FontBarTest, ATextStaysWhereItIsWhileOneTypes) {
    TextObject& text = AddText("|F'Arial'30:Hello");
    const StepPath& path = *editor().selection->CurrentActor()->FirstPath();
    const Vector3 size = path.GetSize(1);
    const double x = text.GetDisplayingHost()->GetX();
    // Returns the position of a text's edge. `part` is 0 for the left edge and 1 for the right one.
    const auto edge = [&](double part) { return path.GetPosition(1).x + path.GetSize(1).x * (part - 0.5); };
    EXPECT_EQ(text.anchor, TextObject::Anchor::TopLeft) << "as it is aligned";
    text.EnterEditFocus();
    for (const bool inBox : {false, true}) {
        text.SetTextFitMode(inBox ? TextObject::Fit::TextToBox : TextObject::Fit::BoxToText);
        for (const double part : {0.0, 0.5, 1.0}) {
            SCOPED_TRACE(testing::Message() << inBox << ' ' << part);
            // Parts 0, 0.5 and 1 become the menu entries 1, 2 and 3, for left, centred and right
            // alignment. The edge or middle that belongs to the alignment must not move while one
            // types.
            SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 1), MSG_SELECTED, 0, int(2 * part) + 1);
            const double stays = edge(part);
            for (int i = 0; i < 20; ++i) TypeText(u"i");
            EXPECT_NEAR(edge(part), stays, 1e-6);
            // A box that follows its text gets wider, while one that the text has to fit keeps its
            // width.
            EXPECT_EQ(text.GetDisplayingHost()->GetWidth() > size.x, !inBox);
            // Takes back exactly the 20 letters, so the box must have its first size and place
            // again before the next alignment is tried.
            for (int i = 0; i < 20; ++i) TypeCharacter(key::Backspace);
            EXPECT_NEAR(edge(part), stays, 1e-6);
            EXPECT_NEAR(path.GetSize(1).x, size.x, 1e-6);
            EXPECT_EQ(text.GetDisplayingHost()->GetX(), x);
        }
    }
    EXPECT_EQ(text.anchor, TextObject::Anchor::BottomRight);
    while (editor().undo->CanUndo()) editor().undo->Undo();
    // The anchor follows the alignment, so it has to come back with the undone steps too.
    EXPECT_EQ(text.anchor, TextObject::Anchor::TopLeft);
}

TEST_F(FontBarTest, TextsOfTemplatesStayWhereTheyAreWhileOneTypes) {
    for (const auto& entry : std::filesystem::directory_iterator(AMBREL_SUITE "/Templates"))
        if (entry.path().extension() == ".vzn")
            editor().scenes->AddChapter("Page", NewScene::Template, StoredPath(entry.path().string()));
    // Types into each text of each scene and returns how many there were. It asks the editor for
    // the presentation at each call, so it works again after loading.
    const auto typeIntoEach = [this] {
        int texts = 0;
        for (const auto& scene : editor().presentation->Scenes()) {
            editor().scenes->EditChapter(&*scene);
            for (Actor* actor : scene->Actors()) {
                if (actor->TypeCode() != ActorTypeCode::Text) continue;
                SCOPED_TRACE(scene->GetName() + u": " + actor->Name());
                Select(*actor);
                // A copy, because typing changes the path itself. The reference taken afterwards
                // shows the new state.
                const StepPath before = *actor->FirstPath();
                static_cast<TextActor*>(actor)->GetTextObject()->EnterEditFocus();
                Type(key::End);
                TypeText(u" and whatever else there may be to say of it, with some more words");
                const StepPath& path = *actor->FirstPath();
                // The added words need more lines, so the box has to become higher. Without this
                // the checks of the corners would prove little.
                EXPECT_GT(path.GetSize(1).y, before.GetSize(1).y);
                for (int point = 0; point < path.PointCount(); ++point) {
                    const auto corner = [point](const StepPath& path) {
                        // Positions are middles, so half the size is taken off to get the top left
                        // corner. It has to stay in place at every point of the path, not just
                        // where the text rests.
                        return path.GetPosition(point) - path.GetSize(point) / 2;
                    };
                    EXPECT_NEAR(corner(path).x, corner(before).x, 1e-6);
                    EXPECT_NEAR(corner(path).y, corner(before).y, 1e-6);
                }
                ++texts;
            }
        }
        return texts;
    };
    const int texts = typeIntoEach();
    // Makes sure that the templates were found, as the loops would pass without checking anything
    // otherwise.
    EXPECT_GT(texts, 8);
    const WString file = folder + "pages.vzn";
    editor().presentation->Save(file);
    // Marked as unchanged, so that there is nothing to ask about when the saved file replaces the
    // presentation.
    editor().SetPresentationModified(false);
    ASSERT_EQ(editor().files->Load(file), FileCommands::LoadResult::Loaded);
    // The same texts must behave alike after saving and loading, now with the words typed the
    // first time in them.
    EXPECT_EQ(typeIntoEach(), texts);
}

TEST_F(FontBarTest, AWrappedTextKeepsTheWidthOfItsBox) {
    TextObject& text = AddText("|F'Arial'30:Hello you");
    const StepPath& path = *editor().selection->CurrentActor()->FirstPath();
    const GObject& box = *text.GetDisplayingHost();
    const double width = box.GetWidth(), height = box.GetHeight();
    const double top = path.GetPosition(1).y - path.GetSize(1).y / 2;
    text.EnterEditFocus();
    // Entry 3 of this menu button chooses word wrap. In the tests below, entry 1 fits the box to
    // the text and entry 2 fits the text to the box.
    SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 3);
    // Once a text is wrapped, a click on the button opens its menu and does not switch wrapping
    // off. The second click closes the menu again.
    Click(Gadget(bar(), "Word Wrap"));
    EXPECT_TRUE(MenuObject::OpenMenu());
    EXPECT_EQ(text.GetTextFitMode(), TextObject::Fit::WordWrap) << "only the menu leads away from it";
    Click(Gadget(bar(), "Word Wrap"));
    EXPECT_FALSE(MenuObject::OpenMenu());
    EXPECT_EQ(text.GetEditedText().markup.Find(u'\n'), WString::npos);
    Type(key::End);
    TypeText(u" and all the others");
    const auto lines = [&text] { return StripFormatCodes(text.GetEditedText().markup); };
    // The breaks made by wrapping are in the edited markup, behind the space where the line ends.
    // GetText() leaves them out and gives the words as one line.
    EXPECT_THAT(lines().ToUtf8(), testing::StartsWith("Hello you \nand all \n"));
    EXPECT_EQ(text.GetText(), u"Hello you and all the others");
    EXPECT_EQ(box.GetWidth(), width);
    // The words need three lines at the old width, hence more than two and a half times the
    // height.
    EXPECT_GT(box.GetHeight(), 2.5 * height);
    EXPECT_NEAR(path.GetPosition(1).y - path.GetSize(1).y / 2, top, 1e-6) << "it grows downwards";
    text.SelectAll();
    text.CopyToClipboard();
    // Copied text has no breaks from wrapping either: "you" and "and" are on different lines here
    // but joined by a space.
    EXPECT_THAT(desktop.GetClipboard().Text(), testing::HasSubstr("you and"));

    // Three times the width is enough for all the words on one line, so the breaks vanish and the
    // height returns to that of a single line.
    editor().values->EditActorSetW(3 * width);
    EXPECT_EQ(lines().Find(u'\n'), WString::npos);
    EXPECT_NEAR(path.GetSize(1).x, 3 * width, 1);
    EXPECT_NEAR(path.GetSize(1).y, height, 1);
    const TextObject::EditedText saved = text.GetEditedText();
    editor().undo->Undo();
    EXPECT_THAT(lines().ToUtf8(), testing::StartsWith("Hello you \nand all \n"));
    EXPECT_EQ(box.GetWidth(), width);
    editor().undo->Redo();
    EXPECT_EQ(text.GetEditedText(), saved);

    // Builds a fresh text object from the saved form and compares it with the edited one. Equal
    // widths mean that its letters need no stretching. It is also used for a text whose letters
    // have all been deleted.
    const auto expectTheSameWhenLoaded = [&text] {
        const TextObject::EditedText saved = text.GetEditedText();
        TextObject loaded;
        ASSERT_TRUE(loaded.Create(nullptr, {TextObject::AutoSizes(true), tag::Boxed(true)}));
        loaded.SetEditedText(saved);
        EXPECT_EQ(loaded.GetWidth(), text.GetWidth()) << "nothing is stretched in a player";
        EXPECT_EQ(loaded.GetText(), text.GetText());
        EXPECT_EQ(loaded.GetEditedText(), saved);
    };
    expectTheSameWhenLoaded();
    text.SelectAll();
    text.DeleteSelection();
    expectTheSameWhenLoaded();
    while (editor().undo->CanUndo()) editor().undo->Undo();
    EXPECT_EQ(text.GetText(), u"Hello you");
    EXPECT_EQ(text.GetTextFitMode(), TextObject::Fit::BoxToText);
}

TEST_F(FontBarTest, AWrappedTextHasItsOwnLettersAndStaysOnTheCanvas) {
    TextObject& text = AddText("|F'Arial'30:The quick brown fox jumps over the lazy dog");
    StepPath& path = *editor().selection->Current().GetStepPath();
    editor().selection->Current().actor->sizeLocked = false;
    const double width = text.GetWidth(), height = text.GetHeight();
    const struct {
        // The canvas is 800 wide. A box at 100 that is too wide is cut to 800 - 100 = 700, and one
        // at 500 to 300. One from -600 to 1400 covers the canvas and becomes 0 to 800. A narrow
        // box at -50 is left where it is.
        double left, boxWidth, wrappedWidth, wrappedLeft;
    } cases[] = {{100, width / 2, width / 2, 100},
                 {100, 3 * width, 700, 100},
                 {500, width, 300, 500},
                 {-600, 2000, 800, 0},
                 {-50, width / 2, width / 2, -50}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.boxWidth);
        // Leaves word wrap, so that each case wraps the text anew from its own box.
        text.SetTextFitMode(TextObject::Fit::BoxToText);
        path.ScalePathToSize(1, {c.boxWidth, 2 * height, COORD_UNSET});
        // The path is moved by its middle, so half the width is added to the wanted left edge.
        path.MovePathToPoint(1, {c.left + c.boxWidth / 2, 300, COORD_UNSET});
        SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 3);
        ASSERT_EQ(text.GetTextFitMode(), TextObject::Fit::WordWrap);
        EXPECT_NEAR(path.GetSize(1).x, c.wrappedWidth, 1);
        EXPECT_NEAR(path.GetSize(1).x, text.GetWidth(), 0.01) << "letters as wide as they are";
        // The box was stretched to twice the height before. Wrapping has to give it the text's own
        // measures, or the letters would be drawn distorted.
        EXPECT_NEAR(path.GetSize(1).y, text.GetHeight(), 0.01);
        EXPECT_NEAR(path.GetPosition(1).x - path.GetSize(1).x / 2, c.wrappedLeft, 1);
    }
}

TEST_F(FontBarTest, ATextIsSeenBesideTheCanvasOnlyWhileItIsEdited) {
    TextObject& text = AddText("|F'Arial'60:|CFFFFFFMMMMMMMMMM");
    StepPath& path = *editor().selection->Current().GetStepPath();
    // With its middle at 0, half of the text lies to the left of the canvas.
    path.MovePathToPoint(1, {0, 300, COORD_UNSET});
    editor().selection->EditActorUpdateLook(0);
    const auto isSeen = [&] {
        // Shifts the view by 300 so that the area left of the canvas is on the screen. Only the
        // first 280 pixels of the row through the text are searched, to stay beside the canvas.
        editor().view->SetOffset({-300, 0, 0});
        Pass();
        const platform::Snapshot picture = desktop.PictureOf(*desktop.MainWindow());
        const uint32_t* row = &picture.pixels[OnScreen(0, 300).y * picture.width];
        // The mask drops the highest byte, so only the colour has to be white, like the letters in
        // the markup.
        return std::any_of(row, row + 280, [](uint32_t pixel) { return (pixel & 0xFFFFFF) == 0xFFFFFF; });
    };
    text.ExitEditFocus(true);
    EXPECT_FALSE(isSeen());
    text.EnterEditFocus();
    EXPECT_TRUE(isSeen());
}

TEST_F(FontBarTest, AStillTextThatIsHigherThanTheCanvasBeginsAtItsTop) {
    WString words = "|F'Arial'60:";
    for (int i = 0; i < 200; ++i) words += u"words ";
    const TextObject& text = AddText(words);
    StepPath& path = *editor().selection->Current().GetStepPath();
    const auto top = [&path](int point) { return path.GetPosition(point).y - path.GetSize(point).y / 2; };
    for (const bool moves : {false, true}) {
        // Separates the turns, so that the Undo at the end of a turn is not joined with a step of
        // the turn before.
        editor().undo->EndCombinedUndoStep();
        path.MovePathToPoint(1, {400, -100, COORD_UNSET});
        // A second point at another height makes it a moving text.
        if (moves) path.SetPosition(2, {400, 300, COORD_UNSET});
        const double before = top(1);
        SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 3);
        ASSERT_GT(text.GetHeight(), 600);
        // A still text is put at the top edge, 0, so that its beginning can be read. A moving one
        // keeps its top where it was, since its way would change otherwise.
        EXPECT_NEAR(top(1), moves ? before : 0, 1e-6);
        editor().undo->Undo();
    }
}

TEST_F(FontBarTest, AFlyingTextKeepsItsWayWhenItIsWrapped) {
    const TextObject& text = AddText("|F'Arial'30:The quick brown fox jumps over the lazy dog");
    StepPath& path = *editor().selection->Current().GetStepPath();
    const double width = text.GetWidth(), height = text.GetHeight();
    // The point before the path's final one. It has to be at least 2, so that it differs from
    // point 1 and there is a way between them.
    const int last = path.GetLastPointIndex() - 1;
    ASSERT_GE(last, 2);
    path.ScalePathToSize(1, {width / 2, height, COORD_UNSET});
    // Both points become keys for the position, so each holds its own place when the other is set.
    for (const int point : {1, last}) path.Key(point, PathTriple::Position);
    path.SetPosition(last, path.GetPosition(1) + Vector3{100, 0, 0});
    SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 3);
    ASSERT_GT(path.GetSize(1).y, 1.5 * height);
    // Wrapping makes the box higher and so moves its middle. Both points have to move alike: they
    // stay 100 apart and at the same height.
    EXPECT_NEAR(path.GetPosition(last).x - path.GetPosition(1).x, 100, 0.01);
    EXPECT_NEAR(path.GetPosition(last).y, path.GetPosition(1).y, 0.01);
}

TEST_F(FontBarTest, AFlyingTextThatFitsItsBoxIsSizedAllAlongItsWay) {
    const TextObject& text = AddText("|F'Arial'30:Hello");
    SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 2);
    ASSERT_EQ(text.GetTextFitMode(), TextObject::Fit::TextToBox);
    StepPath& path = *editor().selection->Current().GetStepPath();
    const int last = path.GetLastPointIndex() - 1;
    for (const int point : {1, last}) {
        path.Key(point, PathTriple::Position);
        path.Key(point, PathTriple::Size);
    }
    path.SetPosition(1, path.GetPosition(last) - Vector3{300, 0, 0});
    Rect place = editor().values->ActorRect(0);
    const double left = place.x, width = place.width, start = path.GetPosition(1).x;
    // Only the width changes, so the left edge has to stay. The middle then moves from left +
    // width / 2 to left + width, which is the half width checked below.
    place.width *= 2;
    editor().values->SetActorRect(0, place);
    EXPECT_NEAR(editor().values->ActorRect(0).x, left, 0.01);
    // The new width applies to both keyed sizes, or the text would shrink or grow on its way.
    for (const int point : {1, last}) EXPECT_NEAR(path.GetSize(point).x, 2 * width, 0.01) << point;
    EXPECT_NEAR(path.GetPosition(1).x, start + width / 2, 0.01);

    SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, 1);
    for (const int point : {1, last}) EXPECT_NEAR(path.GetSize(point).x, width, 0.01) << "their own shape";
    EXPECT_NEAR(editor().values->ActorRect(0).x, left, 0.01);
    EXPECT_NEAR(text.GetDisplayingHost()->GetWidth(), width, 1);
    editor().undo->Undo();
    EXPECT_NEAR(path.GetSize(1).x, 2 * width, 0.01);
}

TEST_F(FontBarTest, LinesAreBrokenAnewWhenATextIsWrappedAgain) {
    TextObject& text = AddText("|F'Arial'30:The quick brown fox jumps over the lazy dog\nAnd the end");
    const auto choose = [this](int fit) {
        SendGUIMessage(&bar(), &Gadget<MenuButtonObject>(bar(), 2), MSG_SELECTED, 0, fit);
    };
    const WString whole = text.GetText();
    editor().values->EditActorSetW(text.GetWidth() / 3);
    choose(3);
    choose(1);
    // Leaving word wrap turns the breaks into lines of the text itself, so its content differs
    // from before.
    EXPECT_NE(text.GetText(), whole) << "lines stay as they were seen";
    choose(3);
    // Wrapping again removes those breaks but keeps the one before "And", which was there from the
    // start.
    EXPECT_EQ(text.GetText(), whole);
    editor().values->EditActorSetW(2000);
    // At this width no line has to be broken, so the list of wrapped lines exists but is empty.
    EXPECT_THAT(*text.GetEditedText().wrappedLines, testing::IsEmpty());
}

TEST_F(FontBarTest, TheCaretGoesWhereItsTextGoes) {
    AddText("|F'Arial'30:Hello").EnterEditFocus();
    // The caret is an object of its own, found by its type in the list of all objects.
    const auto caret = std::ranges::find(GObject::All(), ObjectType::Cursor, &GObject::GetType);
    ASSERT_NE(caret, GObject::All().end());
    const double x = (*caret)->GetX();
    // Moves the actor by 50 while its text is being edited, and the caret has to follow by the
    // same distance.
    editor().values->EditActorSetX(editor().selection->CurrentActor()->FirstPath()->GetPosition(1).x + 50);
    EXPECT_NEAR((*caret)->GetX(), x + 50, 1);
}

TEST_F(FontBarTest, TypingIsTakenBackAndMadeAgainWithTheKeys) {
    TextObject& text = AddText("|F'Arial'30:ends");
    text.EnterEditFocus();
    Type(key::Right);
    TypeText(u"a");
    Type(key::Home);
    TypeCharacter(key::Backspace); // there is nothing to delete, so there must be no undo step
    const auto press = [&](char16_t character) {
        desktop.SetKeyDown(key::Control, true);
        TypeCharacter(character);
        desktop.SetKeyDown(key::Control, false);
    };
    press(u'z');
    EXPECT_EQ(text.GetText(), "ends");
    // The caret had been moved to the start with Home, but undo puts it back to column 1, where
    // the letter was typed. Redo leaves it behind the letter, at column 2.
    EXPECT_EQ(text.GetEditor().Caret().column, 1) << "where the letter was";
    press(u'y');
    EXPECT_EQ(text.GetText(), "eands");
    EXPECT_EQ(text.GetEditor().Caret().column, 2);
}

TEST_F(FontBarTest, NewTextsBeginWithTheLastLook) {
    AddText("|F'Arial'30:Hello");
    Click(Gadget(bar(), "Italic"));
    // A copy, as the default itself changes again with Undo and Redo.
    const WString italic = TextActor::DefaultTextMarkup;
    editor().undo->Undo();
    EXPECT_NE(TextActor::DefaultTextMarkup, italic) << "unless it was taken back";
    editor().undo->Redo();
    // The new text has no markup of its own, so its italic letters can only come from the default
    // look.
    EXPECT_TRUE(Letter(AddText("Text Actor")).italic);
}

} // namespace
} // namespace ambrel
