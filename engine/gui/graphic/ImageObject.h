#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/graphic/HostedText.h"
#include "engine/host/FileTypes.h"

#include <optional>

namespace ambrel {

class Bank;
class ScaledPicture;
struct PictureView;

/// Shows a picture file, an item of an image bank, a bitmap of somebody else, or a blank picture; stretched
/// over the object, tiled or cropped. Steps through the items of a bank as an animation.
class ImageObject : public GObject {
public:
    // Creation options of this class, besides the common ones.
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
    static constexpr TagKey<platform::Size> LargestSize{0x9000A}; ///< as SetLargestSize has it
    /// Bits of the common option tag::LookWord.
    static constexpr int Looping = 0x10, Bouncing = 0x20;

    ImageObject();
    ~ImageObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    /// Changes the picture; false, with no picture left, when the file cannot be loaded.
    bool SetBitmap(const WString& fileName);
    using GObject::SetBitmap;
    /// Shows a bitmap of somebody else in place of the picture.
    void ShowBitmap(std::shared_ptr<Bitmap> bitmap);
    /// The items of a bank's row, or with `alongRow` false of its column, are the frames. Null ends that.
    void SetBank(std::shared_ptr<const Bank> bank, bool alongRow = true);
    const Bank* GetBank() const { return bank_; }
    /// The picture of the file; null for bank items and bitmaps of others.
    const Bitmap* GetPicture() const { return picture_.get(); }
    /// The same in its own size, for who does not just show it; null also when its file has gone since.
    const Bitmap* GetWholePicture();
    /// And grey or turned round, as its filters want it.
    const Bitmap* GetFilteredPicture();
    /// The size that what is shown now has in its file; 0 for nothing.
    platform::Size GetOwnSize() const;
    /// The colour that the picture has in its file, at a place from 0 to 1 of the object. Nothing for texts.
    std::optional<Colour> GetOwnColour(double x, double y) const;
    /// Pictures that are loaded from now on may be read for this size; 0 for any.
    void SetLargestSize(platform::Size size) { largest_ = size; }
    /// Called by a text that wants to be shown here, and with null when it leaves.
    void SetHostedText(HostedText* text) { text_ = text; }
    HostedText* GetHostedText() const { return text_; }
    /// Draws the object's own bitmap anew.
    void BuildImage();
    /// What is shown now, as a bitmap for others to read. The object keeps one of its own until it is purged.
    Bitmap* LendBitmap();
    /// The item of a bank that is shown, in its own size; null without one.
    std::unique_ptr<Bitmap> CopyFrame() const;

    struct Filters {
        bool greyScale = false;
        int keyTolerance = 0; ///< in percent: a colour key opens all colours that are so near to it
        bool flipX = false;
        bool flipY = false;

        friend bool operator==(const Filters&, const Filters&) = default;
    };
    const Filters& GetFilters() const { return filters_; }
    void ChangeFilters(const Filters& filters);
    /// Edges as fractions of the picture: x left, y top, width right, height bottom.
    void SetCrop(bool on, const Rect& crop);

    // Animation. It shows the frames from the first up to, but without, the last. When the last lies before
    // the first, it runs backwards and shows both.

    struct Animation {
        int count = 0;
        int first = 0;
        int last = 0;
        int repeat = 0;   ///< kept for others; playing does not use it
        double rate = 15; ///< frames per second
        bool loop = false;
        bool pingPong = false;

        /// The frame that is shown after so many steps from the start.
        int FrameAfter(int64_t steps) const;
        /// Steps from the start to the last picture; a loop begins again after it.
        int64_t LastStep() const;
    };
    const Animation& GetAnimation() const { return animation_; }
    void SetFrames(int count, int first, int last, int repeat);
    void SetLoop(bool loop) { animation_.loop = loop; }
    void SetPingPong(bool pingPong) { animation_.pingPong = pingPong; }
    /// Frames a second.
    void SetRate(double rate);
    void Play(bool fromStart);
    void Stop(bool rewind);
    void Rewind();
    bool IsPlaying() const { return playing_; }
    bool HasEnded() const { return !animation_.loop && steps_ >= animation_.LastStep(); }
    int GetCurrentFrame() const { return frame_; }
    /// While somebody else gives the time, as a scene does, the timer leaves the frames alone.
    void SetStepped(bool on) { stepped_ = on; }
    void Step(double seconds);

    bool RestoreSurfaces() override;
    void DestroySurfaces() override;
    /// Gives the picture back to the cache, or loads it again.
    void SetPurgeState(bool purge) override;
    bool Purged() const override;
    int CalcMemUsage() const override;
    void ImagesReloaded() override;
    void LookChanged() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// As the text wants it that is shown here.
    QuickPress SecondPress() override;
    void Draw() override;
    void Show() override;
    void Hide() override;
    void Resize(const Rect& placement) override;
    Bitmap* SeenPicture(Rect& area) const override;
    bool ContainsPoint(double x, double y) const override;
    bool HitTest(int message, double x, double y) override;
    void TimerProc() override;

private:
    bool FindPicture();
    void TakePicture();
    void ReadFor(const Rect& shown);
    bool IsKeyed() const;
    void ForgetScaled();
    void DropPicture();
    bool NeedsOwnBitmap() const;
    bool FitOwnBitmap();
    int FrameRow() const { return alongRow_ ? row_ : row_ + frame_; }
    int FrameColumn() const { return alongRow_ ? column_ + frame_ : column_; }
    /// The bitmap that holds the present frame, and how it is to be shown. Null when there is nothing.
    const Bitmap* FindFrame(PictureView& view) const;
    /// The frame as it fills an area, of which some is seen. It lies in the bitmap at `from`, perhaps not all
    /// of it.
    const Bitmap* FitFrame(const Rect& shown, const PixelRect& seen, Rect& from) const;
    PixelRect SeenPart(const Rect& shown) const;
    const Bitmap* FitFrameOnTarget(Rect& from) const;
    bool HasFile() const { return !name_.IsEmpty() && name_ != TemplateName; }
    /// A name without a picture behind it: the text says what is to be seen here.
    bool IsTemplate() const { return !name_.IsEmpty() && !picture_ && !bank_ && !source_; }
    void DrawTemplate(Bitmap& bitmap);
    void ShowFrame(int64_t steps);

    WString name_;
    std::shared_ptr<Bitmap> picture_; ///< shared with everybody who shows the file
    platform::Size largest_;
    bool ownColours_ = false;
    bool isAllThereIs_ = false; ///< although it is smaller than in its file
    mutable std::unique_ptr<ScaledPicture> scaled_;
    std::unique_ptr<ScaledPicture> filteredWhole_; ///< for who needs it so
    std::shared_ptr<Bitmap> source_;
    const Bank* bank_ = nullptr;
    std::shared_ptr<const Bank> sharedBank_; ///< keeps a bank that nobody else may own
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
    double sinceFrame_ = 0; ///< part of the next step, while stepped
};

} // namespace ambrel
