#include "editor/import/CompoundDocumentReader.h"
#include "editor/import/ImportPowerPoint.h"
#include "editor/import/PictureReader.h"
#include "editor/import/PowerPointReader.h"
#include "editor/import/ShapeReader.h"
#include "editor/import/SlideShowWriter.h"
#include "editor/import/SlideText.h"
#include "editor/import/tests/SlideShowFile.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/TextActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/tests/TempFolder.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <gmock/gmock.h>

namespace ambrel {
namespace {

using namespace fixture;

Bytes Scheme(std::initializer_list<uint32_t> colours) {
    Bytes data;
    for (const uint32_t rgb : colours) data = data + Values<uint8_t>(rgb >> 16, rgb >> 8, rgb, 0);
    data.resize(32);
    return Record(record::ColourScheme, data, 1);
}

Bytes Properties(const std::vector<std::pair<uint16_t, uint32_t>>& properties) {
    Bytes data;
    for (const auto& [number, value] : properties) data = data + Value(number) + Value(value);
    return Record(record::PropertyTable, data, static_cast<uint16_t>(properties.size()));
}
const Bytes NoFill = Properties({{0x1BF, 0x100000}});

/// Creates a shape. Coordinates are in units of 1/576 inch.
Bytes Shape(int16_t left, int16_t top, int16_t right, int16_t bottom, const Bytes& look,
            const Bytes& more = {}) {
    return Record(record::Shape,
                  Record(record::ClientAnchor, Values<int16_t>(top, left, right, bottom)) + look + more);
}
Bytes Drawing(const Bytes& shapes, const Bytes& background = {}) {
    const Bytes group = Record(record::Shape, Record(record::GroupCoordinates, Values<int32_t>(0, 0, 0, 0)));
    return Record(record::Drawing,
                  Record(record::ArtDrawing, Record(record::ShapeGroup, group + shapes) + background));
}
Bytes SlideAtom(uint32_t master, uint16_t follows) {
    return Record(record::SlideAtom, Values<uint32_t>(0, 0, 0, master, 0) + Values<uint16_t>(follows, 0));
}
Bytes ListEntry(uint32_t part, uint32_t slide) {
    return Record(record::SlidePersist, Values<uint32_t>(part, 0, 0, slide, 0));
}

/// Creates the action for a click on a shape.
Bytes Click(uint32_t link, uint8_t action, uint8_t jump, uint8_t kind) {
    const Bytes atom = Values<uint32_t>(0, link) + Values<uint8_t>(action, 0, jump, 0, kind, 0, 0, 0);
    return Record(record::ClientData,
                  Record(record::InteractiveInfo, Record(record::InteractiveInfoAtom, atom)));
}
Bytes Link(uint32_t number, const Bytes& texts) {
    return Record(record::Link, Record(record::LinkAtom, Value(number)) + texts);
}

const Bytes TinyPng = Values<uint8_t>(0x89, 'P', 'N', 'G', 13, 10, 26, 10, 1, 2, 3);
constexpr uint32_t Red = 0xFF0000, Green = 0x00FF00, White = 0xFFFFFF;

/// Returns a picture in the form in which slide shows store it.
Bytes StoredPicture() {
    return Value<uint16_t>(0x6E0 << 4) + Value<uint16_t>(0xF01E) + Value<uint32_t>(17 + TinyPng.size()) +
           Bytes(17) + TinyPng;
}
/// Creates the list of pictures. Its only entry is the picture at the start of the stream "Pictures".
Bytes PictureList() {
    return Record(
        record::DrawingGroup,
        Record(record::ArtGroup, Record(record::PictureStore, Record(record::PictureEntry, Bytes(32)))));
}
Bytes ShowWithPicture(MainStream& stream, uint32_t document) {
    const Bytes user = stream.Finish(document);
    Bytes data = stream.Data();
    data.resize(std::max<size_t>(data.size(), 5000));
    return CompoundDocument(
        {{u"PowerPoint Document", data}, {u"Current User", user}, {u"Pictures", StoredPicture()}});
}

/// Creates a file with two slides. They are stored in reverse order.
Bytes ShowFile() {
    MainStream stream;
    const Bytes titleStyle = Value<uint16_t>(1) + Value<uint32_t>(0x800) + Value<uint16_t>(1) +
                             Value<uint32_t>(0x20000) + Value<uint16_t>(40);
    const Bytes logo = Shape(5000, 0, 5400, 400, Properties({{0x4104, 1}}));
    const uint32_t master =
        stream.Add(Record(record::MainMaster, Scheme({White, Green}) + Drawing(logo) +
                                                  Record(record::MasterTextStyle, titleStyle, 0)));

    const Bytes ownText = Record(record::ClientTextBox, Record(record::TextHeader, Value<uint32_t>(4)) +
                                                            Record(record::TextBytes, {'e', 'n', 'd', 0xE9}));
    const uint32_t second = stream.Add(Record(
        record::SlideContainer, SlideAtom(7, 0) + Scheme({Red, White}) +
                                    Drawing(Shape(0, 0, 1152, 576, NoFill, ownText + Click(0, 3, 4, 0xFF)))));
    const Bytes title = Record(record::ClientTextBox, Record(record::OutlineTextRef, Value<uint32_t>(0)));
    const Bytes body = Record(record::ClientTextBox, Record(record::OutlineTextRef, Value<uint32_t>(1)));
    const Bytes paleGreen = Properties({{0x181, 0x08000001}, {0x182, 0xC000}, {0x1BF, 0x100010}});
    const uint32_t first = stream.Add(
        Record(record::SlideContainer,
               SlideAtom(7, 7) + Drawing(Shape(0, 0, 5760, 576, NoFill, title) +
                                         Shape(576, 576, 1728, 1152, paleGreen, Click(1, 4, 0, 7)) +
                                         Shape(0, 1152, 2880, 4320, NoFill, body + Click(2, 4, 0, 8)))));

    const Bytes bullets = Value<uint32_t>(12) + Value<uint16_t>(0) + Value<uint32_t>(0xC1) +
                          Value<uint16_t>(1) + Value<char16_t>(0xF095) + Value<uint16_t>(45) +
                          Value<uint32_t>(12) + Value<uint32_t>(0x20000) + Value<uint16_t>(20);
    const Bytes outline =
        Record(record::TextHeader, Value<uint32_t>(0)) + Record(record::TextChars, Utf16(u"Größe")) +
        Record(record::TextHeader, Value<uint32_t>(1)) + Record(record::TextChars, Utf16(u"one\rtwo | 3")) +
        Record(record::StyleTextProperties, bullets);
    const Bytes fonts =
        Record(record::FontCollection, Record(record::FontEntity, Utf16(std::u16string(u"Arial\0", 6))));
    const Bytes links =
        Link(1, Record(record::String, Utf16(u"end")) + Record(record::String, Utf16(u"101,2,end"), 3)) +
        Link(2, Record(record::String, Utf16(u"notes")) +
                    Record(record::String, Utf16(u"http://example.org/notes"), 1));
    const uint32_t document = stream.Add(
        Record(record::Document,
               Record(record::DocumentAtom, Values<int32_t>(5760, 4320)) +
                   Record(record::Environment, fonts) + Record(record::LinkList, links) + PictureList() +
                   Record(record::SlideList, ListEntry(master, 7), 1) +
                   Record(record::SlideList, ListEntry(first, 100) + outline + ListEntry(second, 101), 0)));
    return ShowWithPicture(stream, document);
}

TEST(PowerPoint, ReadsSlidesInTheOrderInWhichTheyAreShown) {
    const SlideShow show = ReadPowerPoint(ShowFile());
    EXPECT_EQ(show.width, 1024);
    EXPECT_EQ(show.height, 768);
    ASSERT_EQ(show.slides.size(), 2u);
    ASSERT_EQ(show.pictures.size(), 1u);
    EXPECT_EQ(show.pictures[0].bytes, TinyPng);

    const Slide& first = show.slides[0];
    EXPECT_EQ(first.background, Colour(255, 255, 255)) << "the background of the master slide";
    ASSERT_EQ(first.shapes.size(), 4u);
    EXPECT_EQ(first.shapes[0].picture, 0) << "the logo of the master slide";
    const SlideText& title = *first.shapes[1].text;
    EXPECT_EQ(title.characters, u"Größe");
    EXPECT_EQ(title.alignment, TextAlignment::Centre);
    EXPECT_EQ(title.runs.at(0).size, 40);
    EXPECT_EQ(title.runs.at(0).face, u"Arial");
    EXPECT_EQ(title.runs.at(0).colour, Colour(0, 255, 0));
    EXPECT_EQ(first.shapes[2].fill, Colour(0, 255, 0));
    EXPECT_EQ(first.shapes[2].opacity, 0.75);
    EXPECT_NEAR(first.shapes[2].place.x, 102.4, 0.01);
    const SlideText& body = *first.shapes[3].text;
    EXPECT_EQ(body.characters, u"one\ntwo | 3");
    EXPECT_EQ(body.paragraphs.at(0).bullet.character, u'\u2022')
        << "the original bullet is in no installed font";
    EXPECT_EQ(body.paragraphs.at(0).bullet.size, 100);
    EXPECT_EQ(body.runs.at(0).size, 20);

    const Slide& second = show.slides[1];
    EXPECT_EQ(second.background, Colour(255, 0, 0)) << "the slide has its own background";
    ASSERT_EQ(second.shapes.size(), 1u) << "the objects of the master slide are hidden";
    EXPECT_EQ(second.shapes[0].text->characters, u"end\u00E9");
    EXPECT_EQ(second.shapes[0].action.kind, SlideAction::LastSlide);
}

TEST(PowerPoint, TitleSlidesFollowTheMainMasterThroughTheTitleMaster) {
    const auto readSlide = [](uint16_t titleMasterFollows) {
        MainStream stream;
        const auto styleOfSize = [](uint16_t size) {
            return Value<uint16_t>(1) + Value<uint32_t>(0) + Value<uint32_t>(0x20000) + Value<uint16_t>(size);
        };
        const auto background = [](uint32_t colour) {
            return Record(record::Shape, Properties({{0x181, colour}, {0x1BF, 0x100010}}));
        };
        const auto logoAt = [](int16_t left) {
            return Shape(left, 0, left + 400, 400, Properties({{0x4104, 1}}));
        };
        const uint32_t mainMaster = stream.Add(
            Record(record::MainMaster, Scheme({White, Green}) + Drawing(logoAt(0), background(0x0000FF)) +
                                           Record(record::MasterTextStyle, styleOfSize(40), 0) +
                                           Record(record::MasterTextStyle, styleOfSize(18), 4)));
        const auto textOfKind = [](uint32_t kind) {
            return Record(record::ClientTextBox, Record(record::TextHeader, Value<uint32_t>(kind)) +
                                                     Record(record::TextBytes, {'h', 'i'}));
        };
        const Bytes blue = Properties({{0x181, 0xFF0000}, {0x1BF, 0x100010}});
        const Bytes placeholder = Record(record::ClientData, Record(record::Placeholder, Bytes(8)));
        const Bytes bar = Shape(0, 0, 5760, 576, blue, textOfKind(4));
        const Bytes sampleTitle = Shape(0, 576, 5760, 1152, blue, placeholder + textOfKind(0));
        const uint32_t titleMaster = stream.Add(Record(
            record::SlideContainer, SlideAtom(7, titleMasterFollows) + Scheme({White, Red}) +
                                        Drawing(logoAt(576) + bar + sampleTitle, background(0x00FF00))));
        const uint32_t slide =
            stream.Add(Record(record::SlideContainer,
                              SlideAtom(8, 7) + Drawing(Shape(0, 576, 5760, 1152, NoFill, textOfKind(6)) +
                                                        Shape(0, 1152, 5760, 1700, NoFill, textOfKind(4)))));
        const uint32_t document = stream.Add(
            Record(record::Document,
                   Record(record::DocumentAtom, Values<int32_t>(5760, 4320)) + PictureList() +
                       Record(record::SlideList, ListEntry(mainMaster, 7) + ListEntry(titleMaster, 8), 1) +
                       Record(record::SlideList, ListEntry(slide, 100), 0)));
        return ReadPowerPoint(ShowWithPicture(stream, document)).slides.at(0);
    };

    const Slide following = readSlide(7);
    EXPECT_EQ(following.background, Colour(255, 0, 0));
    ASSERT_EQ(following.shapes.size(), 5u) << "the pictures of both masters, a bar, the title and a text box";
    EXPECT_EQ(following.shapes[0].place.x, 0) << "the main master is behind the title master";
    EXPECT_EQ(following.shapes[2].fill, Colour(0, 0, 255));
    EXPECT_FALSE(following.shapes[2].text);
    EXPECT_EQ(following.shapes[3].text->runs.at(0).size, 40);
    EXPECT_EQ(following.shapes[3].text->runs.at(0).colour, Colour(0, 255, 0));
    EXPECT_EQ(following.shapes[4].text->runs.at(0).size, 18);

    const Slide separate = readSlide(0);
    EXPECT_EQ(separate.background, Colour(0, 255, 0));
    ASSERT_EQ(separate.shapes.size(), 4u) << "the objects of the title master, the title and the text box";
    EXPECT_EQ(separate.shapes[2].text->runs.at(0).size, 40) << "only the main master has text styles";
    EXPECT_EQ(separate.shapes[2].text->runs.at(0).colour, Colour(255, 0, 0));
}

TEST(PowerPoint, InvisibleShapesAreOnlyNeededForClicks) {
    const Bytes invisible = Properties({{0x181, 0x0000FF}, {0x182, 0}, {0x1BF, 0x100010}});
    for (const Bytes& look : {invisible, NoFill}) {
        const Bytes slide =
            Record(record::SlideContainer,
                   Drawing(Shape(0, 0, 576, 576, look, Click(0, 3, 1, 0xFF)) + Shape(0, 0, 576, 576, look)));
        const std::vector<SlideShape> shapes = ReadShapes(SlideRecord::ReadRecordAt(slide, 0), {});
        ASSERT_EQ(shapes.size(), 2u);
        EXPECT_TRUE(shapes[0].fill);
        EXPECT_EQ(shapes[0].opacity, 0);
        EXPECT_FALSE(shapes[1].fill);
    }
}

TEST(PowerPoint, PicturesInBoxesHaveTheOpacityOfTheBox) {
    struct Case {
        uint32_t stored;
        double opacity;
        int picture;
    };
    ShapeContext context;
    context.pictureOfEntry = {0};
    for (const Case& wanted : {Case{0x10000, 1, 0}, Case{0x8000, 0.5, 0}, Case{0, 0, -1}}) {
        const Bytes look = Properties({{0x180, 3}, {0x182, wanted.stored}, {0x4186, 1}, {0x1BF, 0x140014}});
        const Bytes slide = Record(record::SlideContainer, Drawing(Shape(0, 0, 576, 576, look)));
        const SlideShape shape = ReadShapes(SlideRecord::ReadRecordAt(slide, 0), context).at(0);
        EXPECT_EQ(shape.opacity, wanted.opacity);
        EXPECT_EQ(shape.picture, wanted.picture);
    }
}

/// Creates the look of a red free form. The corners are in a square of 10 x 10 units.
template <class Coordinate>
Bytes RedForm(const std::vector<Coordinate>& corners) {
    const auto count = static_cast<uint16_t>(corners.size() / 2);
    Bytes data = Values<uint16_t>(count, count, sizeof(Coordinate) == 4 ? 8 : 0xFFF0);
    for (const Coordinate coordinate : corners) data = data + Value(coordinate);
    Bytes entries;
    const std::pair<uint16_t, uint32_t> properties[] = {
        {0x142, 10}, {0x143, 10}, {0xC145, data.size()}, {0x181, 0x0000FF}, {0x1BF, 0x100010}};
    for (const auto& [number, value] : properties) entries = entries + Value(number) + Value(value);
    return Record(record::PropertyTable, entries + data, std::size(properties));
}

TEST(PowerPoint, FramesOfTheMasterDoNotHideTheSlide) {
    const std::vector<int16_t> box{0, 0, 10, 0, 10, 10, 0, 10, 0, 0};
    std::vector<int16_t> frame = box;
    for (const int16_t coordinate : {1, 1, 9, 1, 9, 9, 1, 9, 1, 1}) frame.push_back(coordinate);
    const std::vector<int32_t> wideFrame(frame.begin(), frame.end());
    struct Case {
        const char* name;
        Bytes shape;
        size_t shapes;
    };
    const Case cases[] = {
        {"frame", Shape(0, 0, 5760, 4320, RedForm(frame)), 0},
        {"frame with 32-bit coordinates", Shape(0, 0, 5760, 4320, RedForm(wideFrame)), 0},
        {"frame with a link", Shape(0, 0, 5760, 4320, RedForm(frame), Click(0, 3, 1, 0xFF)), 1},
        {"frame in a corner", Shape(0, 0, 576, 576, RedForm(frame)), 1},
        {"box that is stored as a free form", Shape(0, 0, 5760, 4320, RedForm(box)), 1}};
    for (const Case& wanted : cases) {
        MainStream stream;
        const uint32_t master = stream.Add(Record(record::MainMaster, Drawing(wanted.shape)));
        const uint32_t slide = stream.Add(Record(record::SlideContainer, SlideAtom(7, 7) + Drawing({})));
        const uint32_t document =
            stream.Add(Record(record::Document, Record(record::DocumentAtom, Values<int32_t>(5760, 4320)) +
                                                    Record(record::SlideList, ListEntry(master, 7), 1) +
                                                    Record(record::SlideList, ListEntry(slide, 100), 0)));
        const SlideShow show = ReadPowerPoint(ShowWithPicture(stream, document));
        const std::vector<SlideShape>& shapes = show.slides.at(0).shapes;
        EXPECT_EQ(shapes.size(), wanted.shapes) << wanted.name;
        for (const SlideShape& shape : shapes) EXPECT_TRUE(shape.positionLocked) << wanted.name;
    }
}

TEST(PowerPoint, DamagedFilesAreRefusedOrReadAsFarAsTheyGo) {
    const Bytes whole = ShowFile();
    for (size_t length = 0; length < whole.size(); length += 97) {
        try {
            EXPECT_LE(
                ReadPowerPoint({whole.begin(), whole.begin() + static_cast<ptrdiff_t>(length)}).slides.size(),
                2u);
        } catch (const veltroFileException&) {
        }
    }
    EXPECT_THROW(ReadPowerPoint(Bytes(2000)), veltroFileException);
    EXPECT_THROW(ReadPowerPoint(CompoundDocument({{u"Other", Bytes(10)}})), veltroFileException);
}

TEST(CompoundDocument, FindsLargeAndSmallStreams) {
    Bytes ordinary(4096, 1);
    Bytes small(4095, 2);
    small.back() = 3;
    const CompoundDocumentReader reader(CompoundDocument(
        {{u"Ordinary", ordinary}, {u"Small", small}, {u"A name of thirty-one characters", {4}}}));
    EXPECT_EQ(reader.ReadStream(u"Ordinary"), ordinary);
    EXPECT_EQ(reader.ReadStream(u"Small"), small);
    EXPECT_EQ(reader.ReadStream(u"A name of thirty-one characters"), Bytes{4});
    EXPECT_TRUE(reader.ReadStream(u"Ord").empty());
}

TEST(SlideText, BreaksLongLinesAtSpacesAndIndentsThem) {
    SlideText text;
    text.characters = u"first second\nthird";
    text.runs = {{0, "Arial", 20, Colour(255, 255, 0)}};
    text.paragraphs = {{0, {u'-'}}};
    const auto lines = [&text](int boxWidth) {
        return ConvertTextToGlyphs(LayOutSlideText(text, boxWidth).markup, StartStyle()).PlainText();
    };
    const int width = LayOutSlideText(text, 2000).width;
    EXPECT_EQ(lines(width), u"-\tfirst second\n-\tthird");
    EXPECT_EQ(lines(width - 10), u"-\tfirst\n\tsecond\n-\tthird");
    EXPECT_EQ(lines(1), u"-\tfirst\n\tsecond\n-\tthird") << "no word is cut or lost";
}

TEST(SlideText, BulletsLookLikeTheTextAfterThem) {
    SlideText text;
    text.characters = u"large\n\nsmall\n";
    text.runs = {{0, "Arial", 40, Colour(255, 0, 0)}, {7, "Arial", 20, Colour(0, 255, 0)}};
    text.paragraphs = {{0, {u'-'}}};
    const TextDocument document = ConvertTextToGlyphs(LayOutSlideText(text, 2000).markup, StartStyle());
    EXPECT_EQ(document.PlainText(), u"-\tlarge\n\n-\tsmall\n") << "empty paragraphs have no bullet";
    const std::vector<TextGlyph>& small = document.lines.at(2).glyphs;
    EXPECT_EQ(small.at(0).style, small.at(2).style);
}

TEST(PictureReader, ReadsBothKindsOfVectorDrawings) {
    for (const uint16_t type : {0xF01A, 0xF01B}) {
        Bytes data(16 + 34); // the identifier and the header, which says that the drawing is not compressed
        data[16 + 32] = 0xFE;
        const auto picture = ReadPicture({.type = type, .data = data = data + TinyPng});
        ASSERT_TRUE(picture) << type;
        EXPECT_EQ(picture->format, SlidePicture::Format::Metafile);
        EXPECT_EQ(picture->bytes, TinyPng);
    }
}

class ImportTest : public TempFolder {};

TEST_F(ImportTest, LeavesNoPicturesWithoutAPresentation) {
    const Bytes file = ShowFile();
    Write("talk.ppt", {file.begin(), file.end()});
    Write("talk.vzn/x", "a folder has the name");
    EXPECT_THROW(ImportPowerPointFile(folder + "talk.ppt", folder + "talk.vzn"), veltroFileException);
    EXPECT_EQ(ListFolderEntries(folder + "*.*", TreatAsEmpty).size(), 2u);
}

TEST_F(ImportTest, MakesAPresentationWithItsPicturesBesideIt) {
    const Bytes file = ShowFile();
    Write("talk.ppt", {file.begin(), file.end()});
    Write("talk001.png", "the author's own");
    ImportPowerPointFile(folder + "talk.ppt", folder + "talk.vzn");
    EXPECT_EQ(Read("talk001.png"), "the author's own");
    EXPECT_EQ(Read("talk2.png"), std::string(TinyPng.begin(), TinyPng.end()));

    Vision show;
    show.Load(folder + "talk.vzn");
    ASSERT_EQ(show.GetChapterCount(), 2);
    const VisionChapter& scene = *show.Scenes()[0];
    EXPECT_EQ(scene.GetName(), u"slide 1");
    ASSERT_EQ(scene.GetActorCount(), 4);
    EXPECT_EQ(scene.GetActor(0)->GetFileName(), folder + "talk2.png");
    EXPECT_THAT(static_cast<TextActor*>(scene.GetActor(1))->GetText().ToUtf8(), testing::HasSubstr("Größe"));
    EXPECT_THAT(static_cast<TextActor*>(scene.GetActor(3))->GetText().ToUtf8(),
                testing::HasSubstr("two || 3"));
    const auto clicked = [](const Actor& actor) {
        const Program* program = actor.Programs().FindProgram(event::LeftDown);
        return program ? program->GetCommandPtr(0) : nullptr;
    };
    ASSERT_TRUE(clicked(*scene.GetActor(2)));
    EXPECT_EQ(clicked(*scene.GetActor(2))->Text(CommandField::SceneName), u"slide 2");
    ASSERT_TRUE(clicked(*scene.GetActor(3)));
    EXPECT_EQ(clicked(*scene.GetActor(3))->Text(CommandField::Path), u"http://example.org/notes");
    const Vector3 place = scene.GetActor(2)->FirstPath()->GetPosition(1);
    EXPECT_NEAR(place.x, 204.8, 0.1);
    ASSERT_TRUE(clicked(*show.Scenes()[1]->GetActor(0)));
    EXPECT_EQ(clicked(*show.Scenes()[1]->GetActor(0))->Text(CommandField::SceneName), u"slide 2");
}

TEST_F(ImportTest, ActorsLookAndReactLikeTheirShapes) {
    const Rect place{100, 100, 200, 100};
    const SlideAction next{SlideAction::NextSlide};
    const SlideShape box{
        .place = place, .fill = Colour(255, 0, 0), .opacity = 0, .positionLocked = true, .action = next};
    const SlideShape picture{.place = place, .opacity = 0.5, .picture = 0, .action = next};
    WriteSlideShow({.slides = {{.shapes = {box, picture}}}, .pictures = {{.bytes = TinyPng}}},
                   folder + "talk.vzn");

    Vision show;
    show.Load(folder + "talk.vzn");
    const VisionChapter& scene = *show.Scenes().at(0);
    const auto alpha = [&scene](int actor) {
        return scene.GetActor(actor)->FirstPath()->GetPointEvent(1)->states.at(0).alpha;
    };
    EXPECT_EQ(alpha(0), 1) << "invisible, because 0 means opaque";
    EXPECT_TRUE(scene.GetActor(0)->positionLocked);
    EXPECT_FALSE(scene.GetActor(0)->seeThroughMessaging) << "the whole box reacts to clicks";
    EXPECT_EQ(alpha(1), 127);
    EXPECT_FALSE(scene.GetActor(1)->positionLocked);
    EXPECT_TRUE(scene.GetActor(1)->seeThroughMessaging);
}

TEST_F(ImportTest, LongTextsGetSmallerLettersUntilTheyEndOnTheCanvas) {
    SlideText list{.characters = u"first", .runs = {{0, "Arial", 32, Colour(255, 0, 0)}}, .paragraphs = {{}}};
    for (int i = 0; i < 20; ++i) list.characters += u"\nnext";
    const Rect place{100, 200, 800, 500};
    WriteSlideShow({.slides = {{.shapes = {{.place = place, .text = list}}}}, .pictures = {}},
                   folder + "talk.vzn");

    Vision show;
    show.Load(folder + "talk.vzn");
    const StepPath& path = *show.Scenes().at(0)->GetActor(0)->FirstPath();
    const double height = path.GetSize(1).y;
    EXPECT_NEAR(path.GetPosition(1).y - height / 2, place.y, 1);
    EXPECT_LE(place.y + height, 768);
    EXPECT_GT(place.y + height, 600) << "the letters are not smaller than necessary";
}

} // namespace
} // namespace ambrel
