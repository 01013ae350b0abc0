// Writes a presentation with rotating models: a planet with its moon, and a rocket that flies past.

#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "samples/common/Studio.h"
#include "samples/models/ModelFile.h"

#include <cmath>
#include <iostream>
#include <numbers>

namespace ambrel {
namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

std::vector<std::array<double, 2>> HalfCircle(double radius) {
    constexpr int steps = 40;
    std::vector<std::array<double, 2>> outline;
    for (int i = 0; i <= steps; ++i) {
        const double angle = std::numbers::pi * i / steps;
        outline.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return outline;
}

ModelFile MakeBall(const std::string& picture) {
    ModelFile model;
    model.StartSurface(picture, ModelFile::Projection::Spherical, 1);
    model.AddRotatedOutline(HalfCircle(50), 80);
    return model;
}

ModelFile MakeRocket() {
    ModelFile model;
    model.StartSurface("hull.png", ModelFile::Projection::Cylindrical, 200);
    std::vector<std::array<double, 2>> hull;
    constexpr int steps = 24;
    for (int i = 0; i <= steps; ++i) {
        const double part = static_cast<double>(i) / steps;
        hull.push_back(
            {100 - 170 * part, 30 * std::pow(std::sin(std::numbers::pi * (0.05 + 0.8 * part)), 0.8) - 6});
    }
    hull.front()[1] = 0;
    model.AddRotatedOutline(hull, 32);
    model.StartSurface({0.35f, 0.39f, 0.45f});
    model.AddRotatedOutline({{-70, hull.back()[1]}, {-70, 8}, {-82, 13}}, 24);
    model.StartSurface({1, 0.72f, 0.2f});
    model.AddRotatedOutline({{-78, 9}, {-92, 11}, {-108, 6}, {-125, 0}}, 16);
    model.StartSurface({0.85f, 0.2f, 0.16f});
    for (int i = 0; i < 4; ++i)
        model.AddFin({{-20, 20}, {-62, 48}, {-92, 50}, {-80, 34}, {-68, 12}}, FullTurn * i / 4);
    return model;
}

class Models {
public:
    explicit Models(const std::string& folder) : folder_(folder) {
        MakeBall("clouds.png").Save(folder + "/planet.lwo");
        MakeBall("rock.png").Save(folder + "/moon.lwo");
        MakeRocket().Save(folder + "/rocket.lwo");
    }

    void Write(const WString& file) {
        studio_.presentation.properties.author = "Ambrel";
        studio_.presentation.properties.comment = "Models that turn";
        studio_.presentation.properties.centrePlayWindow = true;
        VisionChapter& scene = studio_.AddScene("Planet");
        scene.endRule = EndRule::Never;
        studio_.AddSceneBackground(scene, u"Sky", Name("sky.png"));
        AddModel(scene, u"Moon", "moon.lwo", {90, 580}, {{690, 110}, {690, 110}}, {0, 0, -1.3}, 40);
        AddModel(scene, u"Planet", "planet.lwo", {310, 190}, {{370, 340}, {370, 340}}, {0, 0, -1.2}, 50);
        AddModel(scene, u"Rocket", "rocket.lwo", {180, 300},
                 {{-120, 560}, {180, 470}, {430, 360}, {660, 230}, {940, 60}}, {0, 0, -0.45}, 14);
        Actor& title = studio_.Add(scene, ActorTypeCode::Text, u"Title",
                                   u"|F'Georgia'34:|CFFF1D8|S0202101530|AA day on the giant", 238, 50);
        FinishPath(title);
        studio_.presentation.Save(file);
    }

private:
    /// Determines how large a model appears. When a model is loaded, it is scaled to 200 units. At a distance
    /// of 240, one unit covers one pixel.
    struct View {
        double size;
        double distance;
    };

    WString Name(const char* file) const { return StoredPath(folder_ + "/" + file); }

    /// Adds a model that rotates around its own axis, which is tilted by `tilt`. At the end of its path, it
    /// starts again.
    void AddModel(VisionChapter& scene, const char16_t* name, const char* file, const View& view,
                  const std::vector<Vector3>& way, const Vector3& tilt, double seconds) {
        Actor& actor =
            studio_.Add(scene, ActorTypeCode::Threed, name, Name(file), way.front().x, way.front().y);
        MoveAlongCurve(actor, way, seconds);
        StepPath& path = *actor.FirstPath();
        const int last = path.GetLastPointIndex();
        path.SetSizeRange(0, last, {view.size, view.size, COORD_UNSET});
        path.SetLocalPositionRange(0, last, {0, 0, view.distance});
        for (int i = 0; i <= last; ++i) {
            path.GetPointEvent(i)->keyed |= property::Rotation;
            path.SetRotation(i, {tilt.x + FullTurn * (i - 1) / (last - 2), tilt.y, tilt.z});
        }
        Program& program = path.GetPointEvent(last - 1)->program;
        Command& restart = *program.GetCommandPtr(program.AddCommand(command::RestartPath));
        restart.Set(CommandField::ActorName, name);
        FinishPath(actor);
    }

    Studio studio_{800, 600};
    const std::string folder_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: the folder of the pictures, and the file to write\n";
        return 2;
    }
    try {
        ambrel::Models(arguments[1]).Write(ambrel::StoredPath(arguments[2]));
    } catch (const std::exception& error) {
        std::cerr << "models: " << error.what() << '\n';
        return 1;
    }
}
