#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/graphic/HostedText.h"
#include "engine/host/files/FileTypes.h"

#include <optional>

namespace ambrel {

class Bank;
class ScaledPicture;
struct PictureView;

/// Displays a picture file, an item of a picture bank or a bitmap. A picture bank is a file with many small
/// pictures in rows; they can be played as an animation. Pictures can be stretched, tiled or cropped.
class ImageObject : public GObject {
public:
    // Options for creating an image, in addition to those of all objects
    static constexpr TagKey<ImageSource> Source{121};
    static constexpr TagKey<bool> Tiled{122};
    static constexpr TagKey<int> FrameCount{138};
    static constexpr TagKey<WString> FileName{162};
    static constexpr TagKey<std::shared_ptr<Bitmap>> Picture{200};
    static constexpr TagKey<int> FirstFrame{0x90000}, RepeatFrame{0x90001}, LastFrame{0x90002};
    static constexpr TagKey<bool> KeepContents{0x90005};
    static constexpr TagKey<Rect> CropArea{0x90006};
    static constexpr TagKey<bool> Cropped{0x90007};
    static constexpr TagKey<int> KeyTolerance{0x90008};
    static constexpr TagKey<bool> GreyScale{0x90009};
    /// Largest size in which the picture will be displayed. A larger picture is reduced while loading, to
    /// save memory.
    static constexpr TagKey<platform::Size> LargestSize{0x9000A};

    ImageObject();
    ~ImageObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    /// Loads another picture file. Returns false if that fails; the object then shows the text of GetText().
    bool SetBitmap(const WString& fileName);
    using GObject::SetBitmap;
    /// Sets the picture file, but only loads it when SetPurgeState(false) is called. Until then, the object
    /// is invisible.
    void SetUnloadedPicture(const WString& fileName);
    /// Shows this bitmap, unless the object shows a picture file or a picture bank.
    void ShowBitmap(std::shared_ptr<Bitmap> bitmap);
    /// Shows a picture bank as an animation, which Play() starts. The frames are the pictures in its first
    /// row, or in its first column if `alongRow` is false. Null ends the animation.
    void SetBank(std::shared_ptr<const Bank> bank, bool alongRow = true);
    const Bank* GetBank() const { return bank_; }
    /// Returns the picture that was loaded from a file. It may be smaller than in the file. Null if the
    /// object shows a picture bank or another bitmap.
    const Bitmap* GetPicture() const { return picture_.get(); }
    /// True if the object shows a placeholder, because there is no picture file.
    bool IsPlaceholder() const { return name_ == TemplateName; }
    /// Returns the picture from the file in its original size. Null if the file no longer exists.
    const Bitmap* GetFullSizePicture();
    /// Returns the picture from the file after mirroring it and converting it to grey, if the author has
    /// chosen this.
    const Bitmap* GetPictureWithFilters();
    /// Returns the size that the displayed picture has in its file, or 0 if there is no picture.
    platform::Size GetPictureSizeInFile() const;
    /// Returns the colour at a point of the picture, as stored in its file. `x` and `y` are fractions of the
    /// object's size. Returns nothing if the object displays a text.
    std::optional<Colour> GetColourInFile(double x, double y) const;
    /// Sets the largest size in which pictures will be displayed. Larger pictures are reduced while loading.
    /// 0 means any size.
    void SetMaximumPictureSize(platform::Size size) { largest_ = size; }
    /// Displays a text instead of a picture. Called by the text object itself. When the text object is
    /// deleted, it calls this function with null.
    void SetHostedText(HostedText* text) { text_ = text; }
    HostedText* GetHostedText() const { return text_; }
    /// Draws the picture into the object's bitmap.
    void BuildImage();
    /// Returns the displayed picture. The bitmap belongs to this object and is valid until SetPurgeState()
    /// frees the object's pictures.
    Bitmap* GetShownBitmap();
    /// Returns a copy of the displayed item of a picture bank in its original size. Null if no picture bank
    /// is displayed.
    std::unique_ptr<Bitmap> CopyPictureBankItem() const;

    struct Filters {
        bool greyScale = false;
        /// Tolerance for the transparent colour in per cent. Colours that differ less from it are
        /// transparent, too.
        int keyTolerance = 0;
        bool flipX = false;
        bool flipY = false;

        friend bool operator==(const Filters&, const Filters&) = default;
    };
    const Filters& GetFilters() const { return filters_; }
    void ChangeFilters(const Filters& filters);
    /// Sets which part of the picture is displayed. `crop` contains the left, top, right and bottom edge as
    /// fractions of the picture's size. The right edge is in `width`, the bottom edge in `height`.
    void SetCrop(bool on, const Rect& crop);

    // --- Animation ---
    //
    // An animation plays from the frame `first` to the frame before `last`. If `last` is less than `first`,
    // it plays backwards, and the frame `last` is included.

    struct Animation {
        int count = 0;
        int first = 0;
        int last = 0;
        /// Number of repetitions. Only stored here for other code: the animation itself ignores this number.
        int repeat = 0;
        /// Number of frames per second.
        double rate = 15;
        bool loop = false;
        bool pingPong = false;

        /// Returns the number of the frame that is displayed after this many steps.
        int FrameNumberAfterSteps(int64_t steps) const;
        /// Returns the number of steps in which the animation plays once. A step advances the animation by
        /// one frame.
        int64_t StepsToLastFrame() const;
    };
    const Animation& GetAnimation() const { return animation_; }
    void SetAnimationFrames(int count, int first, int last, int repeat);
    void SetLoop(bool loop) { animation_.loop = loop; }
    void SetPingPong(bool pingPong) { animation_.pingPong = pingPong; }
    /// Sets the number of frames per second.
    void SetRate(double rate);
    void Play(bool fromStart);
    void Stop(bool rewind);
    void Rewind();
    bool IsPlaying() const { return playing_; }
    bool HasEnded() const { return !animation_.loop && steps_ >= animation_.StepsToLastFrame(); }
    int GetCurrentFrame() const { return frame_; }
    /// If true, the animation only advances when Step() is called, not with the timer.
    void SetManualStepping(bool on) { stepped_ = on; }
    void Step(double seconds);

    bool RestoreSurfaces() override;
    void DestroySurfaces() override;
    /// Frees the picture to save memory, or loads it again.
    void SetPurgeState(bool purge) override;
    bool Purged() const override;
    int CalcMemUsage() const override;
    void ImagesReloaded() override;
    void LookChanged() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// Tells how the object reacts to double clicks. This depends on the displayed text.
    QuickPress MessagesOnDoubleClick() override;
    void Draw() override;
    void Show() override;
    void Hide() override;
    void Resize(const Rect& placement) override;
    bool ContainsPoint(double x, double y) const override;
    bool HitTest(int message, double x, double y) override;
    void TimerProc() override;

private:
    bool LoadPictureAndSetSize();
    void LoadPicture();
    void ReloadForDisplaySize(const Rect& shown);
    bool HasTransparentColour() const;
    void DeleteScaledCopies();
    void ReleasePicture();
    bool NeedsOwnBitmap() const;
    bool UpdateOwnBitmap();
    int FrameRow() const { return alongRow_ ? row_ : row_ + frame_; }
    int FrameColumn() const { return alongRow_ ? column_ + frame_ : column_; }
    /// Returns the bitmap that contains the current frame. `view` receives the part of the bitmap that is
    /// displayed, and whether it is mirrored or its colours are changed. Returns null if there is nothing to
    /// display.
    const Bitmap* FindCurrentFrame(PictureView& view) const;
    /// Scales the current frame to the size of `shown`. Only the pixels in `seen` are visible, so the
    /// returned bitmap may contain only this part of the frame. `from` receives the position of the frame in
    /// this bitmap.
    const Bitmap* ScaleCurrentFrame(const Rect& shown, const PixelRect& seen, Rect& from) const;
    PixelRect VisiblePixels(const Rect& shown) const;
    const Bitmap* ScaleFrameForTarget(Rect& from) const;
    bool HasPictureFile() const { return !name_.IsEmpty() && !IsPlaceholder(); }
    /// True if a file name is set, but the picture could not be loaded.
    bool IsPictureMissing() const { return !name_.IsEmpty() && !picture_ && !bank_ && !source_ && !Purged(); }
    void DrawMissingPictureText(Bitmap& bitmap);
    void ShowFrame(int64_t steps);

    WString name_;
    /// Picture from a file. Other objects that show the same file use the same bitmap.
    std::shared_ptr<Bitmap> picture_;
    platform::Size largest_;
    bool ownColours_ = false;
    /// True if the picture is already loaded in the largest possible size.
    bool isLargestSize_ = false;
    mutable std::unique_ptr<ScaledPicture> scaled_;
    /// The picture after mirroring it and converting it to grey, if the author has chosen this.
    std::unique_ptr<ScaledPicture> filteredWhole_;
    std::shared_ptr<Bitmap> source_;
    const Bank* bank_ = nullptr;
    /// Reference to the picture bank that is displayed, so that it is not deleted.
    std::shared_ptr<const Bank> sharedBank_;
    int row_ = 0;
    int column_ = 0;
    bool alongRow_ = true;
    HostedText* text_ = nullptr;
    Rect crop_{0, 0, 0, 0};
    bool cropped_ = false;
    bool tiled_ = false;
    bool keepContents_ = false;
    bool direct_ = false;
    bool lent_ = false;
    Filters filters_;
    Animation animation_;
    int frame_ = 0;
    int builtFrame_ = -1;
    int64_t steps_ = 0;
    bool playing_ = false;
    bool stepped_ = false;
    /// Fraction of a frame that has passed since the last frame was displayed with Step().
    double sinceFrame_ = 0;
};

} // namespace ambrel
