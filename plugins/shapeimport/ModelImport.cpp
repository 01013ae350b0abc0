#include "plugins/shapeimport/ModelImport.h"

#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "plugins/shapeimport/ModelBytes.h"

namespace ambrel {

Mesh* ModelImport::Load(const WString& file, WString& reason) {
    try {
        DiskFile source(file, VeltroFile::Reading);
        const std::vector<uint8_t> bytes = source.ReadBlock(source.RemainingBytes());
        MeshBuilder mesh(*host_);
        format_.read(bytes, mesh);
        return mesh.Finish();
    } catch (const ModelError& error) {
        reason = Format("The model %s %hs.", GetPathFileName(file), error.what());
    } catch (const std::exception& error) {
        // Report the error as a text, because exceptions must not leave a plug-in.
        reason = Format("The model %s cannot be read: %hs.", GetPathFileName(file), error.what());
    }
    return nullptr;
}

void* QueryModelImport(const char* name, ShapeImport& import) {
    return std::strcmp(name, ShapeImport::PluginName) == 0 ? &import : nullptr;
}

} // namespace ambrel
