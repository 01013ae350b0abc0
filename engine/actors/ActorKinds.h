#pragma once

#include "engine/actors/Actor.h"

#include <span>

namespace ambrel {

/// Duration of a new actor's path, in seconds.
constexpr double UsualPathTime = 1;

/// Properties of a kind of actor, e.g. pictures or texts. They are stored here because they are also needed
/// when there is no actor object.
struct ActorKind {
    ActorTypeCode typeCode;
    std::unique_ptr<Actor> (*make)(SceneHost& host);
    /// The property pages that the editor shows for this kind of actor, as bits of `editpage`.
    uint32_t editMask;
    /// The values that may differ between the control points of an actor's path, e.g. its size or its
    /// opacity. A combination of flags from `property`.
    uint32_t stateMask;
    /// Number of different appearances for each control point of the path, e.g. one for each state of a
    /// button.
    int stateCount = 1;
    const char* reportName;
    /// Returns true if this kind of actor can show the file. Null if it shows no files.
    bool (*takesFile)(const WString& fileName) = nullptr;
    /// Returns the name of the file's format for reports. Null if this kind of actor has no file.
    const char* (*fileType)(const WString& fileName) = nullptr;
    /// Returns the duration of the actor's film or sound in seconds. Returns 0 if the actor has none, so that
    /// the author chooses the duration of its path. Null if the author chooses it for all actors of this
    /// kind.
    double (*contentTime)(const Actor& actor) = nullptr;
    /// Returns the text that the actor displays, with its markup. It is used to find the required fonts. Null
    /// if this kind of actor shows no text.
    WString (*shownText)(const Actor& actor) = nullptr;
    /// True if this kind of actor shows picture files, which are loaded before the scene starts.
    bool showsPictures = false;
    /// True if the background colour is transparent in new actors.
    bool cutOut = false;
};

std::span<const ActorKind> ActorKinds();

/// Returns null if the type code is invalid.
const ActorKind* FindActorKind(ActorTypeCode typeCode);

} // namespace ambrel
