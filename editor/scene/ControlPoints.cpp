/*
 * These four functions have empty bodies, so calling them changes neither a path nor the undo
 * history.
 */
#include "editor/scene/ControlPoints.h"

#include <cstdlib>

namespace ambrel {

void ControlPoints::AddControlPoint(bool, bool) {}
void ControlPoints::InsertControlPointAt(double, double) {}
void ControlPoints::DeleteControlPoint() {}
void ControlPoints::AlignControlPoints(int, int, bool, bool) {}

} // namespace ambrel
