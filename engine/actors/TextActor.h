#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

class ImageObject;
class TextObject;

/// Rich text, drawn by a text object onto the picture that moves.
class TextActor : public Actor {
public:
    explicit TextActor(SceneHost& host);
    ~TextActor() override;

    static const WString DefaultTextMarkup;

    /// Shows another text in the look of the present one and fits the path's sizes to it.
    bool ChangeText(const WString& text);
    /// The text as the author left it, with its markup.
    const WString& GetText() const { return text_; }
    void SetText(const WString& text) { text_ = text; }
    TextObject* GetTextObject() const { return textObject_.get(); }

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString& text) override { text_ = text; }
    void ResizeCurrent(const Rect& place) override;
    void ResolveLinks() override;
    void BeginScene() override;
    void EndScene() override;
    bool Talk(ABFunction& call, WString& value) override;
    bool IsHit() const override;
    bool SaveBitmap(const WString& fileName) override;
    void GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const override;
    WString GetKindName() const override { return "Text"; }
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;

private:
    TextActor(const TextActor& other);

    struct Retire {
        void operator()(TextObject* object) const;
    };
    std::unique_ptr<TextObject, Retire> textObject_;
    WString text_;
};

} // namespace ambrel
