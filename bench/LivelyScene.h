/*
 * Builds a test show for benchmarks from generated files. SaveLivelyScene first writes two PNG
 * pictures with SavePicture, then gathers a ground, 40 pictures and 5 texts in one scene and saves
 * it as show.vzn. Everything lands in Home::Folder(), and the scene names its pictures without a
 * path. The file names are fixed, so a later call in the same folder replaces the earlier show.
 */
#pragma once

#include "bench/Home.h"
#include "engine/display/Bitmap.h"
#include "platform/files/Paths.h"
#include "tests/support/PresentationWriter.h"

#include <cmath>

namespace ambrel {

inline void SavePicture(const char* name, int width, int height) {
    Bitmap picture;
    picture.Create({.width = width, .height = height, .depth = 32});
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.SetPixelColour(x, y, {x * 255 / width, y * 255 / height, (x ^ y) & 255});
    WString file = platform::StoredPath(Home::Folder() + "/" + name);
    picture.Save(file);
}

/// Saves a scene with a background, 40 moving pictures, some of them translucent, and several texts. If
/// `isStill` is true, nothing moves.
inline WString SaveLivelyScene(int width, int height, bool isStill = false) {
    SavePicture("ground.png", width, height);
    SavePicture("picture.png", 150, 150);
    fixture::SceneRecord scene{.name = u"Scene", .endRule = 1};
    const auto add = [&](fixture::Actor actor, double actorWidth, double actorHeight, int alpha) {
        // The number of actors added so far spreads the positions. The first picture follows the
        // ground, so start is 37, and in a scene of 1024 by 768 its first two points lie at 259,
        // 185 and 559, 385.
        const double start = static_cast<double>(scene.actors.size()) * 37;
        int point = 0;
        for (fixture::Point& at : actor.path.points) {
            const bool moves = actorWidth < width;
            at.x = moves ? std::fmod(start * 7 + point * 300, width) : width / 2.0;
            at.y = moves ? std::fmod(start * 5 + point * 200, height) : height / 2.0;
            at.width = actorWidth;
            at.height = actorHeight;
            at.seconds = 10;
            at.look.alpha = alpha;
            // With the index kept at 0, all points of an actor share one position.
            if (!isStill) ++point;
        }
        scene.actors.push_back(std::move(actor));
    };
    add(fixture::Image(u"Ground", u"ground.png"), width, height, 0);
    for (int i = 0; i < 40; ++i)
        add(fixture::Image(u"Picture " + WString(i).Utf16Text(), u"picture.png"), 150, 150, i % 4 ? 0 : 128);
    for (int i = 0; i < 5; ++i)
        add(fixture::Text(u"Text " + WString(i).Utf16Text(), u"|F'Arial'40:Words that wander over the scene"),
            700, 60, 0);
    fixture::Presentation show{.width = width, .height = height, .scenes = {scene}};
    show.Save(Home::Folder() + "/show.vzn");
    return platform::StoredPath(Home::Folder() + "/show.vzn");
}

} // namespace ambrel
