#include "plugins/shapeimport/Formats.h"
#include "plugins/shapeimport/ModelImport.h"

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::ModelImport import({"dxf", "ShapeImport - dxf , version 2.22", 2.220001, ambrel::ReadDxf});
    return QueryModelImport(name, import);
}
