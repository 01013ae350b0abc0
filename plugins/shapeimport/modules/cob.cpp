#include "plugins/shapeimport/Formats.h"
#include "plugins/shapeimport/ModelImport.h"

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::ModelImport import({"cob", "ShapeImport - cob , version 2.22", 2.220001, ambrel::ReadCob});
    return QueryModelImport(name, import);
}
