#pragma once

#include "engine/actors/Actor.h"

#include <span>

namespace ambrel {

/// Duration of a new actor's path in seconds, unless the actor has a film, sound or animation.
constexpr double UsualPathTime = 1;

/// Properties that all actors of one kind share, e.g. all pictures or all texts.
struct ActorKind {
    ActorTypeCode typeCode;
    std::unique_ptr<Actor> (*make)(SceneHost& host);
    /// The property pages that the editor shows for these actors, as bits of `editpage`.
    uint32_t editMask;
    /// The properties that may have different values at each control point, e.g. size and opacity. A
    /// combination of flags from `property`.
    uint32_t stateMask;
    /// Number of appearances that the actor has at each control point. A button has several, e.g. for its
    /// normal and its pressed state.
    int stateCount = 1;
    const char* reportName;
    /// Function that returns true if these actors can show the file. Null if they show no files.
    bool (*takesFile)(const WString& fileName) = nullptr;
    /// Function that returns the name of the file format for reports. Null if these actors have no file.
    const char* (*fileType)(const WString& fileName) = nullptr;
    /// Function that returns the duration of the actor's film, sound or animation in seconds, or 0 if the
    /// actor has none. Null if these actors never have one.
    double (*contentTime)(const Actor& actor) = nullptr;
    /// Function that returns the text that the actor displays, with formatting codes. Null if these actors
    /// show no text.
    WString (*shownText)(const Actor& actor) = nullptr;
    /// True if these actors show picture files. The pictures are then loaded before the scene starts.
    bool showsPictures = false;
    /// True if the background colour is transparent in new actors.
    bool cutOut = false;
};

std::span<const ActorKind> ActorKinds();

/// Returns null if the type code is invalid.
const ActorKind* FindActorKind(ActorTypeCode typeCode);

} // namespace ambrel
