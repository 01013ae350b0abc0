#pragma once

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Adds actions that start `song` when `previous` has ended. If another song was played after `previous`
/// until now, it is played after `song` from now on.
void PlayAfter(Editor& editor, Actor& previous, Actor& song);

/// Must be called before a song is deleted. If other songs play before and after it, they are connected with
/// each other.
void RemoveFromSequence(Editor& editor, const VisionChapter& scene, const Actor& song);

} // namespace ambrel
