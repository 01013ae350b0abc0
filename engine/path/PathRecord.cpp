#include "engine/host/files/VeltroFile.h"
#include "engine/path/Path.h"
#include "engine/path/SensibleNumber.h"

#include <algorithm>

namespace ambrel {

namespace {

double Sensible(double value) {
    return IsPlausibleNumber(value) ? value : 0.0;
}

} // namespace

void Path::WritePathRecord(VeltroFile& file) const {
    const int points = PointCount();
    const int dimensions = DimensionCount();
    file.WriteString(name_);
    file.Write(carriedValue_);
    file.Write<int32_t>(points);
    file.Write(spline_.GetElasticity());
    file.Write(totalTime_);
    file.Write(keepTotalTime_);
    file.Write<int32_t>(dimensions);
    for (double factor : {scaleFactor_.x, scaleFactor_.y, scaleFactor_.z}) {
        file.Write(factor);
    }
    file.Write(evenSpeed_);
    file.WriteExact(spline_.Values().data(), spline_.Values().size_bytes());
    for (uint8_t lock : locks_) {
        file.Write<int32_t>(lock);
    }
    for (int segment = 0; segment < points; ++segment) {
        file.Write(spline_.GetSegmentLength(segment));
        file.Write(spline_.HasSegmentElasticity(segment));
        file.Write(spline_.GetSegmentElasticity(segment));
    }
}

void Path::ReadPathRecord(VeltroFile& file) {
    const bool hasElasticities = file.context.IsVersionAtLeast(1.08f);
    constexpr size_t LockAndLength = sizeof(int32_t) + sizeof(double);

    name_ = file.ReadString();
    file.Read(carriedValue_);
    const uint32_t points = file.ReadCount(LockAndLength);
    if (points < Spline::MinPoints || points > MaxPoints) {
        throw veltroFileException("invalid number of path points");
    }
    spline_.SetElasticity(file.Read<double>());
    totalTime_ = Sensible(file.Read<double>());
    file.Read(keepTotalTime_);
    const uint32_t dimensions = file.Read<uint32_t>();
    if (dimensions > file.RemainingBytes() / sizeof(double) / points) {
        throw veltroFileException("invalid number of path dimensions");
    }
    for (double* factor : {&scaleFactor_.x, &scaleFactor_.y, &scaleFactor_.z}) {
        const auto stored = file.Read<double>();
        *factor = IsPlausibleNumber(stored) ? stored : 1;
    }
    file.Read(evenSpeed_);

    spline_.SetPoints(static_cast<int>(points));
    if (static_cast<int>(dimensions) > spline_.DimensionCount()) {
        spline_.SetDimensions(static_cast<int>(dimensions));
    }
    if (static_cast<int>(dimensions) == spline_.DimensionCount()) {
        file.ReadExact(spline_.Values().data(), spline_.Values().size_bytes());
    } else {
        for (uint32_t point = 0; point < points; ++point) {
            file.ReadExact(&spline_.Values()[point * spline_.DimensionCount()], dimensions * sizeof(double));
        }
    }
    std::ranges::transform(spline_.Values(), spline_.Values().begin(), Sensible);
    locks_.resize(points);
    for (uint8_t& lock : locks_) {
        lock = file.Read<int32_t>() != 0;
    }
    std::vector<double> lengths(points);
    for (uint32_t segment = 0; segment < points; ++segment) {
        lengths[segment] = std::max(Sensible(file.Read<double>()), 0.0);
        spline_.ClearSegmentElasticity(segment);
        if (hasElasticities) {
            const bool own = file.Read<bool>();
            const double elasticity = file.Read<double>();
            if (own) {
                spline_.SetSegmentElasticity(segment, elasticity);
            }
        }
    }
    spline_.SetSegmentLengths(lengths);
}

} // namespace ambrel
