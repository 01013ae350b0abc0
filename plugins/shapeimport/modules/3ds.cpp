#include "plugins/shapeimport/Formats.h"
#include "plugins/shapeimport/ModelImport.h"

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::ModelImport import(
        {"3ds", "ShapeImport - 3ds , version 2.23", 2.230001, ambrel::Read3DStudio});
    return QueryModelImport(name, import);
}
