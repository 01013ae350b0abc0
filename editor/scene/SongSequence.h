#pragma once

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Adds actions that play `song` when `previous` ends. `song` takes over the old actions of `previous`, e.g.
/// those that start a third song. If `previous` was repeated in all scenes, both songs are now repeated in
/// turn.
void PlayAfter(Editor& editor, Actor& previous, Actor& song);

/// Must be called before a song is deleted, so that the other songs still play one after the other. For
/// example, if A starts B and B starts C, A starts C after B was deleted.
void RemoveFromSequence(Editor& editor, const VisionChapter& scene, const Actor& song);

} // namespace ambrel
