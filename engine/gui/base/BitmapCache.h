#pragma once

#include "engine/host/WString.h"

#include <functional>
#include <memory>

namespace ambrel {

class Bank;
class Bitmap;
class GObject;

namespace VeltroGUI {

struct TextureEntry {
    Bitmap* texture;
    GObject* user;
};

/// The picture of that name, shared with everybody who asks for it; null when it cannot be loaded. Without
/// sharing the caller owns it.
Bitmap* loadBitmap(const WString& name, bool share = true);
Bitmap* findLoadBitmap(const WString& name);
/// Gives one share back; true when that destroyed the picture.
bool freeBitmap(Bitmap* bitmap);
/// Destroys all shared pictures, unless a presentation is playing.
void remAllLoadBitmaps();
/// Loads every shared picture from its file again.
void reloadImages();

/// Pictures that texts use as textures, with the first user of each, for publishing.
void AddTexture(Bitmap* texture, GObject* user);
void DeleteTextures();
TextureEntry* Texture(int index);
int TextureCount();

} // namespace VeltroGUI

/// Steps through the frames of a picture file that only the media layer can read.
class MediaPicture {
public:
    virtual ~MediaPicture() = default;
    /// False after the last frame.
    virtual bool NextFrame() = 0;
    /// The present frame; null when there is none.
    virtual Bitmap* Frame() = 0;
    virtual void Rewind() = 0;
    virtual bool IsAnimation() const = 0;
};
using MediaPictureOpener = std::unique_ptr<MediaPicture> (*)(const WString& name);
/// The media layer registers itself here; without it such files cannot be loaded.
void SetMediaPictureOpener(MediaPictureOpener opener);

void AddBank(Bank* bank);
void RemoveBank(Bank* bank);

} // namespace ambrel
