#include "engine/commands/script/ScriptCache.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/WriteWithErrorContext.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "platform/files/FolderIndex.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

constexpr uint32_t UserChunk = ChunkId("USER"), OriginalNamesChunk = ChunkId("HOME");
constexpr int32_t LargestCanvas = 16384;

/// Writes a scene to memory first, and then to the file. The size of each part of the scene stands before
/// this part, but is only known afterwards. Inserting it is ten times as fast in memory as in a file.
void WriteScene(VeltroFile& file, const VisionChapter& scene, bool withThumbnail) {
    BufferFile record;
    std::swap(record.context, file.context);
    scene.WriteChunk(record, withThumbnail);
    std::swap(record.context, file.context);
    file.WriteExact(record.Bytes().data(), record.Bytes().size());
}

WString StoredScript(const Vision& presentation, const WString& name, const WString& text,
                     const RecordContext& context) {
    if (context.storedNames.empty() && context.folder.IsEmpty()) return text;
    return VisitStoredScriptNames(presentation, name, text, [&context](NameInScript& named) {
        if (named.what == NameInScript::Of::File) named.name = context.ConvertFileNamesInText(named.name);
    });
}

/// Writes all scripts, or only those named in `wanted`.
void WriteScripts(VeltroFile& file, const Vision& presentation, const std::set<WString>* wanted) {
    const ScriptCache& scripts = presentation.scripts;
    const auto isStored = [&](const auto& script) {
        return ScriptHasContent(script.second) && (!wanted || wanted->contains(script.first));
    };
    file.Write(static_cast<uint32_t>(std::count_if(scripts.begin(), scripts.end(), isStored)));
    for (const auto& script : scripts) {
        if (!isStored(script)) continue;
        WriteWithErrorContext(file, "The script " + script.first, [&] {
            file.WriteString(script.first);
            file.WriteString(StoredScript(presentation, script.first, script.second, file.context));
        });
    }
}

void WriteVariables(VeltroFile& file, const Variables& variables, const std::set<WString>* wanted) {
    std::vector<const Variable*> stored;
    for (int index = 0; index < variables.Count(); ++index) {
        const Variable& variable = variables[index];
        if (!variable.IsBuiltIn() && (!wanted || wanted->contains(variable.Name())))
            stored.push_back(&variable);
    }
    file.Write(static_cast<uint32_t>(stored.size()));
    for (const Variable* variable : stored)
        WriteWithErrorContext(file, "The variable " + variable->Name(), [&] { variable->WriteToFile(file); });
}

/// Returns the original file names. Each name is contained twice: unchanged, and in the relative form that
/// actions in the saved file may contain.
OriginalNames WithStoredNames(const OriginalNames& names, const RecordContext& context) {
    OriginalNames all;
    for (const OriginalNames::Entry& entry : names.Entries()) {
        all.Add(context.VariablesFileNameToStore(entry.original), entry.file);
        all.Add(entry.original, entry.file);
    }
    return all;
}

/// Writes the original file names. Must be called last, so that older versions of the software can still read
/// the rest of the file.
void WriteOriginalNames(VeltroFile& file, const OriginalNames& names) {
    if (names.IsEmpty()) return;
    file.StartNewChunk(OriginalNamesChunk, ChunkHeader::Skippable);
    file.Write(static_cast<uint32_t>(names.Entries().size()));
    for (const OriginalNames::Entry& entry : names.Entries()) {
        file.WriteString(entry.original);
        file.WriteString(file.context.RelativeToFolder(entry.file));
    }
    file.EndChunk();
}

} // namespace

void Vision::WriteToFile(VeltroFile& file, const SaveChoices& choices) const {
    const CallTrace trace("Vision::WriteToFile()", this);
    file.context.longChunkHeaders = false;
    file.StartNewChunk(ChunkId("VIS2"));
    file.context.longChunkHeaders = true;
    file.WriteString(choices.title.IsEmpty() ? files.title : choices.title);
    WriteWithErrorContext(file, "The author's name", [&] { file.WriteString(properties.author); });
    WriteWithErrorContext(file, "The comment of the presentation",
                          [&] { file.WriteString(properties.comment); });
    file.Write(CurrentFileVersion);
    choices.password.Write(file);
    WriteWithErrorContext(file, "The author's company", [&] { WriteProperties(file); });
    file.Write(carried_.block);
    file.Write(carried_.number);
    file.WriteString(choices.isAnother && !files.PresentationId().IsEmpty() ? WString()
                                                                            : files.StoredPresentationId());
    file.Write(carried_.bytes[0]);
    file.Write(carried_.bytes[1]);
    file.Write(!choices.watermark.IsEmpty());
    if (!choices.watermark.IsEmpty()) {
        file.WriteString(choices.watermark);
    }
    WriteWithErrorContext(file, "An action of the presentation", [&] { programs.WriteChunk(file); });
    const PresentationPart* part = choices.part;
    WriteScripts(file, *this, part ? &part->scripts : nullptr);
    if (part) {
        file.Write<uint32_t>(1);
        WriteScene(file, part->scene, choices.withThumbnails);
    } else {
        file.Write(static_cast<uint32_t>(scenes_.Count()));
        for (const auto& scene : scenes_.All()) {
            WriteScene(file, *scene, choices.withThumbnails);
        }
    }
    WriteVariables(file, variables, part ? &part->variables : nullptr);
    WriteOriginalNames(file, choices.originalNames ? *choices.originalNames
                                                   : WithStoredNames(files.originalNames, file.context));
    file.EndChunk();
}

void Vision::WriteProperties(VeltroFile& file) const {
    file.StartNewChunk(UserChunk);
    file.WriteString(properties.author);
    file.WriteString(properties.company);
    file.WriteString(properties.comment);
    file.Write(properties.canvasWidth);
    file.Write(properties.canvasHeight);
    for (bool option :
         {properties.maintainAspect, properties.useScreenSizes, properties.ignoreEscapeKey,
          properties.ignoreCursorKeys, properties.ignoreSpaceBar, properties.forceFullScreen,
          properties.hidePlayControl, properties.centrePlayWindow, properties.hidePlayWindowFrame}) {
        file.Write(option);
    }
    file.Write(carried_.options[0]);
    file.Write(carried_.options[1]);
    file.Write(properties.forceWindowed);
    // Two fields of the file format that are no longer used: a text and a list of texts.
    file.WriteString({});
    file.Write<uint32_t>(0);
    file.EndChunk();
}

void Vision::ReadFromFile(VeltroFile& file, bool showProgress) {
    const CallTrace trace("Vision::ReadFromFile()", this);
    const platform::FolderSnapshot folders;
    RecordContext& context = file.context;
    context.folder = GetMediaFolder(file.name);
    context.longChunkHeaders = false;
    ChunkHeader header;
    file.ReadChunkHeader(header, true);
    if (header.id != ChunkId("VISN") && header.id != ChunkId("VIS2")) {
        LogError("Not a VISN chunk");
        throw veltroFileException("this is not a presentation");
    }
    context.longChunkHeaders = header.id == ChunkId("VIS2");
    try {
        ReadContents(file, showProgress);
    } catch (const veltroFileVersionException&) {
        throw;
    } catch (const veltroCancelException&) {
        throw;
    } catch (const veltroFileException& error) {
        LogPrintfLn("the presentation is damaged - %hs", error.what());
        throw veltroFileException("the file is damaged or incomplete.");
    }
}

void Vision::ReadContents(VeltroFile& file, bool showProgress) {
    RecordContext& context = file.context;
    files.title = file.ReadString();
    properties.author = file.ReadString();
    properties.comment = file.ReadString();
    context.version = file.Read<float>();
    if (!(context.version <= CurrentFileVersion)) {
        throw veltroFileVersionException("Presentation has been created by a later version of AB");
    }
    if (context.IsVersionAtLeast(1.02f)) {
        password.Read(file);
    }
    isLocked_ = PlaybackHost::Installed().AsksPassword(password.mode);
    if (isLocked_ && PlaybackHost::Installed().AsksPasswordFirst()) {
        if (!AskForPassword(password)) throw veltroCancelException();
        isLocked_ = false;
    }
    if (context.IsVersionAtLeast(1.04f) && file.PeekChunkId(UserChunk)) {
        ReadProperties(file);
    }
    if (context.IsVersionAtLeast(2.14f)) {
        file.Read(carried_.block);
        file.Read(carried_.number);
        files.SetPresentationId(file.ReadString());
        file.Read(carried_.bytes[0]);
        file.Read(carried_.bytes[1]);
    }
    if (context.IsVersionAtLeast(2.1f)) {
        watermark_ = file.Read<bool>() ? file.ReadString() : WString();
    }
    if (!PlaySession::Current()) {
        PlaybackHost::Installed().OnPropertiesRead(*this);
    }
    if (context.IsVersionAtLeast(1.07f)) {
        programs.ReadChunk(file);
    }
    if (context.IsVersionAtLeast(2.03f)) {
        constexpr size_t TwoEmptyStrings = 8;
        for (uint32_t count = file.ReadCount(TwoEmptyStrings); count > 0; --count) {
            const WString name = file.ReadString();
            scripts.Set(name, file.ReadString());
        }
    }
    ReadScenes(file, showProgress);
    ReadVariables(file);
    ReadOriginalFileNames(file);
    GenerateVariableList();
    FindMovedFiles(context);
    if (PlaySession::Current()) return;
    for (const auto& scene : scenes_.All()) PlaybackHost::Installed().OnSceneRead(*scene);
}

void Vision::ReadProperties(VeltroFile& file) {
    const RecordContext& context = file.context;
    ChunkHeader header;
    file.ReadChunkHeader(header, true);
    properties.author = file.ReadString();
    properties.company = file.ReadString();
    properties.comment = file.ReadString();
    file.Read(properties.canvasWidth);
    file.Read(properties.canvasHeight);
    for (int32_t side : {properties.canvasWidth, properties.canvasHeight}) {
        if (side < 1 || side > LargestCanvas) {
            throw veltroFileException("invalid canvas size");
        }
    }
    if (!context.IsVersionAtLeast(1.08f)) {
        file.Read(properties.forceFullScreen);
        file.Read(properties.maintainAspect);
        file.Read(properties.useScreenSizes);
        return;
    }
    for (bool* option : {&properties.maintainAspect, &properties.useScreenSizes, &properties.ignoreEscapeKey,
                         &properties.ignoreCursorKeys, &properties.ignoreSpaceBar,
                         &properties.forceFullScreen, &properties.hidePlayControl}) {
        file.Read(*option);
    }
    if (context.IsVersionAtLeast(1.108f)) {
        file.Read(properties.centrePlayWindow);
        file.Read(properties.hidePlayWindowFrame);
        file.Read(carried_.options[0]);
        file.Read(carried_.options[1]);
    }
    if (context.IsVersionAtLeast(1.97f)) {
        file.Read(properties.forceWindowed);
        file.ReadString();
    }
    if (context.IsVersionAtLeast(2.11f)) {
        constexpr size_t EmptyString = 4;
        for (uint32_t count = file.ReadCount(EmptyString); count > 0; --count) {
            file.ReadString();
        }
    }
}

void Vision::ReadScenes(VeltroFile& file, bool showProgress) {
    constexpr size_t ShortestScene = 20;
    const int total = static_cast<int>(file.ReadCount(ShortestScene));
    struct Progress {
        ~Progress() { Show(total); }
        void Show(int done) const {
            if (wanted) PlaybackHost::Installed().ShowLoadProgress(done, total);
        }
        const bool wanted;
        const int total;
    } const progress{showProgress, total};
    for (int done = 0; done < total; ++done) {
        progress.Show(done);
        auto scene = std::make_unique<VisionChapter>(*this);
        scene->ReadChunk(file);
        scenes_.Append(std::move(scene));
    }
}

void Vision::ReadVariables(VeltroFile& file) {
    const bool hasVariables = !file.context.IsVersionAtLeast(1.12f) || file.context.IsVersionAtLeast(1.95f);
    // Some older files end here and contain no variables.
    if (!hasVariables || file.RemainingBytes() == 0) {
        return;
    }
    constexpr size_t ShortestVariable = 8;
    for (uint32_t count = file.ReadCount(ShortestVariable); count > 0; --count) {
        Variable variable{WString()};
        variable.ReadFromFile(file);
        variable.Reset();
        variables.AddVariable(std::move(variable), true);
    }
}

void Vision::ReadOriginalFileNames(VeltroFile& file) {
    if (!file.PeekChunkId(OriginalNamesChunk)) return;
    ChunkHeader header;
    file.ReadChunkHeader(header, false);
    constexpr size_t TwoEmptyStrings = 8;
    for (uint32_t count = file.ReadCount(TwoEmptyStrings); count > 0; --count) {
        const WString original = file.ReadString();
        files.originalNames.Add(original, file.context.FullFileName(file.ReadString()));
    }
}

} // namespace ambrel
