#include "engine/actors/Actor.h"
#include "engine/gui/base/GObject.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

namespace {

constexpr uint32_t ActorChunk = ChunkId("ACTR");
constexpr uint32_t PropertiesChunk = ChunkId("ACPR");
/// An empty block of data. If it exists, `keepAspect` is true.
constexpr uint32_t KeepAspectChunk = ChunkId("ASPC");
constexpr char noProperties[] = "Actor::ReadFromFile - invalid Chunk header 'ACPR'";

} // namespace

void Actor::WriteChunk(VeltroFile& file) {
    CallTrace trace("Actor::WriteChunk()", this);
    file.StartNewChunk(ActorChunk);
    WriteToFile(file);
    file.Write(static_cast<uint32_t>(steps_.size()));
    for (const auto& step : steps_) step->WriteChunk(file);
    programs_.WriteChunk(file);
    file.EndChunk();
}

void Actor::WriteToFile(VeltroFile& file) {
    file.WriteString(Name());
    file.Write(typeCode_);
    fileShape.Write(file);
    if (keepAspect) {
        file.StartNewChunk(KeepAspectChunk, ChunkHeader::Skippable);
        file.EndChunk();
    }
    WriteAdditionalData(file);

    file.StartNewChunk(PropertiesChunk);
    file.WriteString(comment);
    file.Write<uint8_t>(seeThroughMessaging);
    file.Write(persistence);
    file.Write(persistenceCount);
    file.WriteString(untilSceneName);
    file.EndChunk();

    const StepPath* path = FirstPath();
    file.Write<int32_t>(path ? path->GetSnapshotPathPoint() : -1);
    file.Write<uint8_t>(positionLocked);
    file.Write<uint8_t>(noMessaging);
    file.Write<uint8_t>(sizeLocked);
}

void Actor::ReadAdditionalData(VeltroFile& file) {
    constexpr uint64_t headerWords = 3 * sizeof(uint32_t);
    while (!file.PeekChunkId(PropertiesChunk)) {
        ChunkHeader header;
        file.ReadChunkHeader(header, false);
        if (!(header.flags & ChunkHeader::Skippable) || header.size < headerWords)
            throw veltroFileException(noProperties);
        BufferFile contents(file.ReadBlock(header.size - headerWords));
        fileShape.Read(header.id, contents);
        keepAspect |= header.id == KeepAspectChunk;
        ReadAdditionalChunk(header.id, contents);
    }
}

void Actor::ReadFromFile(VeltroFile& file) {
    SetName(file.ReadString());
    file.context.actorName = Name();
    if (file.Read<ActorTypeCode>() != typeCode_) {
        throw veltroFileException("An actor's record is of another kind than its scene says.");
    }
    if (file.context.IsVersionAtLeast(1.105f)) {
        ReadAdditionalData(file);
        file.ExpectChunk(PropertiesChunk, noProperties);
        comment = file.ReadString();
        file.Read(seeThroughMessaging);
        file.Read(persistence);
        file.Read(persistenceCount);
        untilSceneName = file.ReadString();
    }
    file.context.snapshotPoint = file.context.IsVersionAtLeast(1.115f) ? file.Read<int32_t>() : -1;
    positionLocked = file.context.IsVersionAtLeast(1.92f) && file.Read<bool>();
    noMessaging = file.context.IsVersionAtLeast(2.05f) && file.Read<bool>();
    sizeLocked = file.context.IsVersionAtLeast(2.06f) && file.Read<bool>();
}

void Actor::ReadChunk(VeltroFile& file) {
    CallTrace trace("Actor::ReadChunk()", this);
    file.ExpectChunk(ActorChunk, "Trying to Read Actor Chunk, id is not 'ACTR'");
    ReadFromFile(file);
    DeleteSteps();
    constexpr size_t leastStep = 24;
    for (uint32_t count = file.ReadCount(leastStep); count > 0; --count) {
        steps_.push_back(std::make_unique<VisionStep>());
        steps_.back()->ReadChunk(file);
    }
    if (steps_.empty()) throw veltroFileException("An actor has no steps.");
    if (file.context.IsVersionAtLeast(1.07f)) programs_.ReadChunk(file);
    if (file.context.IsVersionAtLeast(2.03f) && !file.context.IsVersionAtLeast(2.12f)) {
        for (uint32_t count = file.ReadCount(8); count > 0; --count) {
            file.ReadString();
            file.ReadString();
        }
    }
}

} // namespace ambrel
