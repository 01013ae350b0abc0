#pragma once

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Adds actions by which `song` plays when `previous` has ended. If a third song played after `previous`
/// until now, it plays after `song` from now on. If `previous` was repeated in all scenes, both songs are now
/// repeated in turn.
void PlayAfter(Editor& editor, Actor& previous, Actor& song);

/// Must be called before a song is deleted. If other songs play before and after it, they are connected with
/// each other.
void RemoveFromSequence(Editor& editor, const VisionChapter& scene, const Actor& song);

} // namespace ambrel
