#pragma once

#include "engine/actors/Actor.h"

#include <span>

namespace ambrel {

/// Of a new path, in seconds.
constexpr double UsualPathTime = 1;

/// What is special about a kind of actor, besides what its class does.
struct ActorKind {
    ActorTypeCode typeCode;
    std::unique_ptr<Actor> (*make)(SceneHost& host);
    uint32_t editMask;  ///< pages of editpage
    uint32_t stateMask; ///< path properties that apply
    int stateCount = 1; ///< looks per control point
    const char* reportName;
    /// Files that become such an actor; null for a kind that shows none.
    bool (*takesFile)(const WString& fileName) = nullptr;
    /// What reports call its file; null for a kind that has none.
    const char* (*fileType)(const WString& fileName) = nullptr;
    /// How long it has something to show by itself, in seconds; 0, or null, where the author decides.
    double (*contentTime)(const Actor& actor) = nullptr;
    /// The marked-up text that it shows, for who looks for fonts; null for a kind without letters.
    WString (*shownText)(const Actor& actor) = nullptr;
    /// Its files are pictures, which are read ahead of its scene.
    bool showsPictures = false;
    /// New ones are cut out of their background.
    bool cutOut = false;
};

std::span<const ActorKind> ActorKinds();

/// Null for a number that names no kind.
const ActorKind* FindActorKind(ActorTypeCode typeCode);

} // namespace ambrel
