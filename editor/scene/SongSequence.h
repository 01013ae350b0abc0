#pragma once

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Adds actions that play `song` when `previous` ends. Afterwards follows what followed `previous` until now:
/// if it was repeated in all scenes, both songs are now repeated in turn.
void PlayAfter(Editor& editor, Actor& previous, Actor& song);

/// Must be called before a song is deleted. If another song of the scene plays it at its end, that song now
/// plays what followed the deleted song.
void RemoveFromSequence(Editor& editor, const VisionChapter& scene, const Actor& song);

} // namespace ambrel
