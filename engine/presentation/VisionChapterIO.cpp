#include "engine/actors/ActorFactory.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/WriteWithErrorContext.h"

#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t ChapChunk = ChunkId("CHAP");
constexpr size_t ThumbnailBytes = SceneThumbnail::Width * SceneThumbnail::Height * 3;

} // namespace

void VisionChapter::WriteChunk(VeltroFile& file, bool withThumbnail) const {
    const CallTrace trace("VisionChapter::WriteChunk()", this);
    file.StartNewChunk(ChapChunk);
    file.WriteString(GetName());
    WriteWithErrorContext(file, "The comment of the scene " + GetName(), [&] { file.WriteString(comment); });
    file.Write(backgroundColour.Red());
    file.Write(backgroundColour.Green());
    file.Write(backgroundColour.Blue());
    const WString effectFile = GetEffectPictureFile(backgroundEffect);
    file.WriteString(effectFile.IsEmpty() ? backgroundEffect
                                          : ReplaceEffectPictureFile(
                                                backgroundEffect, file.context.FileNameToStore(effectFile)));

    const std::vector<uint8_t> picture =
        withThumbnail && thumbnail ? thumbnail->GetPixels() : std::vector<uint8_t>();
    const bool hasPicture = picture.size() == ThumbnailBytes;
    file.Write(hasPicture);
    if (hasPicture) {
        file.WriteExact(picture.data(), picture.size());
    }

    file.Write(static_cast<uint32_t>(owned_.Count()));
    for (const auto& actor : owned_.All()) {
        file.Write(actor->TypeCode());
        WriteWithErrorContext(file, actor->Name() + " in the scene " + GetName(),
                              [&] { actor->WriteChunk(file); });
    }
    WriteWithErrorContext(file, "An action of the scene " + GetName(), [&] { programs.WriteChunk(file); });
    file.Write(endRule);
    file.EndChunk();
}

void VisionChapter::ReadChunk(VeltroFile& file) {
    const CallTrace trace("VisionChapter::ReadChunk()", this);
    const RecordContext& context = file.context;
    try {
        file.ExpectChunk(ChapChunk, "a scene is missing");
    } catch (const veltroFileException&) {
        LogPrintfLn("VisionChapter::ReadChunk() - must be a 'CHAP' chunk");
        throw;
    }
    Named::SetName(file.ReadString());
    if (context.IsVersionAtLeast(1.06f)) {
        comment = file.ReadString();
        const int red = file.Read<uint8_t>();
        const int green = file.Read<uint8_t>();
        backgroundColour = Colour(red, green, file.Read<uint8_t>());
    }
    if (context.IsVersionAtLeast(2.04f)) {
        backgroundEffect = file.ReadString();
        const WString picture = context.FullFileName(GetEffectPictureFile(backgroundEffect));
        if (!picture.IsEmpty() && FileExists(picture))
            backgroundEffect = ReplaceEffectPictureFile(backgroundEffect, picture);
    }
    const bool isOldest = !context.IsVersionAtLeast(1.0f) || NearlyEqual(context.version, 1.0f);
    if (!isOldest && file.Read<bool>()) {
        file.ReadBlock(ThumbnailBytes); // Skip the thumbnail, because the editor creates a new one.
    }
    if (context.IsVersionAtLeast(2.03f) && !context.IsVersionAtLeast(2.12f)) {
        constexpr size_t TwoEmptyStrings = 8;
        for (uint32_t pairs = file.ReadCount(TwoEmptyStrings); pairs > 0; --pairs) {
            file.ReadString();
            file.ReadString();
        }
    }
    ReadActors(file);
    if (context.IsVersionAtLeast(1.07f)) {
        programs.ReadChunk(file);
    }
    endRule = context.IsVersionAtLeast(2.01f) ? file.Read<EndRule>() : EndRule::AtOnce;
    // Mark the pictures and sounds of the scene as not loaded. They are loaded when the scene is shown.
    purged_ = true;
}

void VisionChapter::ReadActors(VeltroFile& file) {
    constexpr size_t TypeCodeAndHeader = 16;
    for (uint32_t count = file.ReadCount(TypeCodeAndHeader); count > 0; --count) {
        auto actor = ActorFactory::NewActor(file.Read<int32_t>(), *presentation_);
        actor->ReadChunk(file);
        actor->SetFileName(file.context.FullFileName(actor->GetFileName()));
        AttachActor(std::move(actor));
    }
}

} // namespace ambrel
