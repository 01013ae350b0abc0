#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/tests/ActorTest.h"
#include "engine/host/files/FileTypes.h"

using namespace ambrel;

namespace {

constexpr fixture::Actor::Type AllKinds[] = {
    fixture::Actor::ImageType,  fixture::Actor::TextType,      fixture::Actor::SoundType,
    fixture::Actor::MediaType,  fixture::Actor::ThreedType,    fixture::Actor::ButtonType,
    fixture::Actor::WindowType, fixture::Actor::LastSceneType, fixture::Actor::CheckType,
};

class RecordsTest : public ActorTest {};

TEST_F(RecordsTest, EveryKindReadsFilesOfEveryAge) {
    for (const fixture::Actor::Type type : AllKinds) {
        for (const float version : {1.05f, 1.06f, 1.1f, 1.13f, 1.5f, 1.9f, 1.95f, 2.0f, 2.06f, 2.1f, 2.15f}) {
            SCOPED_TRACE(testing::Message() << type << " in " << version);
            fixture::Actor description{type, u"Name", u"@Template"};
            description.comment = u"why";
            description.persistence = 3;
            description.untilScene = u"End";
            description.programs[fixture::Mouse(0)] = {fixture::Hide(u"Name")};
            description.path.points.assign(6, {});
            description.path.endPoint = 3;
            const auto actor = Read(description, version);
            EXPECT_EQ(actor->Name(), WString("Name"));
            const bool hasProperties = version >= 1.105f;
            EXPECT_EQ(actor->comment, WString(hasProperties ? "why" : ""));
            EXPECT_EQ(actor->persistence,
                      hasProperties ? Actor::Persistence::UntilScene : Actor::Persistence::None);
            EXPECT_EQ(actor->GetSnapshotPathPoint(), version >= 1.115f ? 3 : 4);
            EXPECT_EQ(actor->GetEditedPathPoint(), actor->GetSnapshotPathPoint());
            EXPECT_EQ(actor->Programs().IsEmpty(), version < 1.07f);

            const auto copy = WriteAndRead(*actor);
            EXPECT_EQ(copy->untilSceneName, actor->untilSceneName);
            EXPECT_EQ(copy->GetSnapshotPathPoint(), actor->GetSnapshotPathPoint());
            EXPECT_EQ(copy->GetFileName(), actor->GetFileName());
            EXPECT_EQ(copy->FirstPath()->PointCount(), 6);
        }
    }
}

TEST_F(RecordsTest, ADamagedRecordIsRefused) {
    for (const fixture::Actor::Type type : AllKinds) {
        fixture::Out out(CurrentFileVersion);
        fixture::Actor{type, u"Name", u"@Template"}.Write(out);
        for (size_t length = 4; length < out.bytes.size(); length += 7) {
            BufferFile file({out.bytes.begin(), out.bytes.begin() + static_cast<std::ptrdiff_t>(length)});
            file.context.longChunkHeaders = true;
            const auto actor = ActorFactory::NewActor(file.Read<int32_t>(), *this);
            EXPECT_THROW(actor->ReadChunk(file), veltroFileException) << type << " cut to " << length;
        }
        BufferFile file(out.bytes);
        file.context.longChunkHeaders = true;
        const int32_t other = file.Read<int32_t>() == 0 ? 1 : 0;
        EXPECT_THROW(ActorFactory::NewActor(other, *this)->ReadChunk(file), veltroFileException);
    }
    for (const int code : {-1, 6, 10, 16, 1000}) {
        EXPECT_THROW(ActorFactory::NewActor(code, *this), veltroFileException);
    }
}

TEST_F(RecordsTest, KindsKeepTheirOwnSettings) {
    const auto image = ActorFactory::CreateActor(ActorTypeCode::Image, "@Template", false, false, *this);
    ImageSettings& picture = static_cast<ImageActor&>(*image).settings;
    picture = {.crop = {true, Rect(0.25, 0.5, 0.75, 1)},
               .greyScale = true,
               .transparentTolerance = 12,
               .flipY = true};
    const auto imageCopy = WriteAndRead(*image);
    EXPECT_EQ(static_cast<ImageActor&>(*imageCopy).settings, picture);

    const auto film = ActorFactory::CreateActor(ActorTypeCode::Media, "@Template", false, false, *this);
    MediaSettings& media = static_cast<MediaActor&>(*film).settings;
    media = {.crop = {}, .loop = false, .rangeStart = 15000000, .rangeEnd = 90000000};
    const auto filmCopy = WriteAndRead(*film);
    EXPECT_EQ(static_cast<MediaActor&>(*filmCopy).settings, media);

    const auto button = ActorFactory::CreateActor(ActorTypeCode::Button, "", false, false, *this);
    ButtonStateAppearance look;
    look.insideColour = Colour(1, 2, 3);
    look.text = "Stop";
    look.format = "|B";
    static_cast<ButtonActor&>(*button).SetStateAppearance(1, look);
    const auto buttonCopy = WriteAndRead(*button);
    EXPECT_EQ(static_cast<ButtonActor&>(*buttonCopy).GetStateAppearance(1), look);
}

TEST_F(RecordsTest, PublishingWritesTheNamesOfThePackage) {
    const WString source = MakePicture("a.png", 4, 4, Colour(1, 2, 3));
    const auto actor = Read(fixture::Image(u"Logo", source.Utf16Text()));
    ASSERT_EQ(actor->GetFiles().size(), 1u);
    EXPECT_EQ(actor->GetFiles()[0].folder, WString("Images"));
    BufferFile file;
    file.context.longChunkHeaders = true;
    file.context.storedNames[actor->GetFiles()[0].name] = "Images\\a.png";
    actor->WriteChunk(file);
    const std::vector<uint8_t>& bytes = file.Bytes();
    const auto holds = [&bytes](const WString& text) {
        const auto* units = reinterpret_cast<const uint8_t*>(text.Text());
        return std::search(bytes.begin(), bytes.end(), units, units + text.Length() * 2) != bytes.end();
    };
    EXPECT_TRUE(holds("Images\\a.png"));
    EXPECT_FALSE(holds(source));
    EXPECT_EQ(actor->GetFileName(), source);
}

TEST_F(RecordsTest, ACopyIsAnActorOfItsOwn) {
    for (const fixture::Actor::Type type : AllKinds) {
        fixture::Actor description{type, u"Name", u"@Template"};
        description.comment = u"why";
        description.persistence = 3;
        description.untilScene = u"End";
        const auto actor = Read(description);
        const std::unique_ptr<Actor> copy = actor->Clone();
        EXPECT_EQ(copy->TypeCode(), actor->TypeCode());
        EXPECT_EQ(copy->untilSceneName, WString("End"));
        EXPECT_EQ(copy->comment, WString("why"));
        EXPECT_EQ(copy->GetFileName(), actor->GetFileName());
        ASSERT_TRUE(copy->FirstObject());
        EXPECT_NE(copy->FirstObject(), actor->FirstObject());
        EXPECT_FALSE(copy->FirstObject()->IsVisible());
        copy->FirstPath()->SetPosition(1, {9, 9, 9});
        EXPECT_EQ(actor->FirstPath()->GetPosition(1).x, 0);
    }
}

TEST_F(RecordsTest, StepsGetFreeNames) {
    const auto actor = ActorFactory::CreateActor(ActorTypeCode::Check, "", false, false, *this);
    EXPECT_EQ(actor->AddNewStep("Create")->GetName(), WString("Create01"));
    EXPECT_EQ(actor->AddNewStep("Create")->GetName(), WString("Create02"));
}

TEST_F(RecordsTest, NewActorsTakeTheTimeOfTheirContents) {
    const auto plain = ActorFactory::CreateActor(ActorTypeCode::Image, MakePicture("a.png", 4, 4, Colour()),
                                                 false, false, *this);
    EXPECT_EQ(plain->Name(), WString("a"));
    EXPECT_DOUBLE_EQ(plain->FirstObject()->GetX(), 318);
    const auto covering = ActorFactory::CreateActor(ActorTypeCode::Image,
                                                    MakePicture("b.png", 4, 2, Colour()), true, true, *this);
    EXPECT_DOUBLE_EQ(covering->FirstObject()->GetWidth(), 640);
    EXPECT_DOUBLE_EQ(covering->FirstObject()->GetHeight(), 320);
    EXPECT_EQ(ActorFactory::CreateActor(ActorTypeCode::Button, "", false, false, *this)
                  ->FirstPath()
                  ->GetActorStateCount(),
              3);

    EXPECT_EQ(ActorFactory::NewActor("x.JPG"), ActorTypeCode::Image);
    for (const char* name : {"x.Avi", "x.mp4", "x.webm", "x.ogg", "x.flac"})
        EXPECT_EQ(ActorFactory::NewActor(name), ActorTypeCode::Media) << name;
    EXPECT_STREQ(MediaFileTypeName("x.ogg"), "Unknown Type");
    EXPECT_STREQ(MediaFileTypeName("x.RMI"), "Midi Music");
    EXPECT_EQ(ActorFactory::NewActor("x.3ds"), ActorTypeCode::Threed);
    EXPECT_EQ(ActorFactory::NewActor("x.txt"), ActorTypeCode::None);
}

TEST_F(RecordsTest, TheReportNamesFilesAndPrograms) {
    fixture::Actor description = fixture::Image(u"Logo", u"C:\\pics\\logo.PNG");
    const auto actor = Read(description);
    actor->SetFileName("C:\\pics\\logo.PNG");
    WString report;
    actor->AppendReportText(1, report, &Command::Description);
    EXPECT_EQ(report, WString("\t\tActor: Logo\n\t\t[\n\t\t\tType: Image, FileName:  C:\\pics\\logo.PNG, "
                              "Portable Network Graphics\n\n\t\t]\n"));

    description.programs[fixture::Birth] = {fixture::Scene(2, u"End"), fixture::Sound(0, u"\\tunes\\a.wav")};
    Read(description)->AppendReportText(1, report, &Command::Description);
    EXPECT_THAT(report.ToUtf8(), testing::HasSubstr("|CffaaffEnd\n|Cffffff"))
        << "only the name of the scene is coloured";
    EXPECT_THAT(report.ToUtf8(), testing::HasSubstr("/tunes/a.wav"));
}

} // namespace
