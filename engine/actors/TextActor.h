#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// How a viewer types into a text of the scene.
struct TextInput {
    WString variableName{}; ///< takes the result, if named
    uint32_t alignment = 0; ///< which edge stays in place while the text grows: 0 left, 1 right, 2 centre
    bool multiline = true;
    bool numeric = false;
    int maxCharacters = 0; ///< 0: any number
};

/// Rich text, drawn by a text object onto the picture that moves.
class TextActor : public Actor {
public:
    explicit TextActor(SceneHost& host);

    /// The look of new texts. The editor keeps it at the last edited one.
    static WString DefaultTextMarkup;

    /// Shows another text in the look of the present one, until it leaves the stage.
    bool ChangeText(const WString& text);
    /// Lets the user type, beginning with the whole text selected. A long answer that he has given before is
    /// not selected, so that he can go on with it. Who types there already goes on.
    void Edit(const TextInput& input);
    /// The text may have another size: those along the path follow it.
    void FollowText();
    /// As it stands now, with its markup.
    WString GetText() const { return Text().markup; }
    TextObject* GetTextObject() const { return textObject_.get(); }

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString& text) override { text_ = {.markup = text}; }
    void Hide() override;
    bool Talk(ABFunction& call, WString& value) override;
    bool IsHit() const override;
    void SaveBitmap(const WString& fileName) override;
    void GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const override;
    std::vector<ActorFile> GetFiles() const override;
    WString GetKindName() const override { return "Text"; }
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;
    void VisitNames(const NameVisitor& visit) override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditions(VeltroFile& file) const override;
    void ReadAddition(uint32_t chunkId, VeltroFile& contents) override;
    std::function<void()> WayBack() override;
    void PrepareObjects() override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    TextActor(const TextActor& other) = default;
    /// Replaces the shown text and fits the sizes along the path to it.
    void ShowText(const TextObject::EditedText& text);
    /// Its letters take the shape that the box gives them.
    bool FillsBox() const { return textObject_->GetFit() == TextObject::Fit::TextToBox; }
    void BringOntoCanvas(TextObject::Anchor anchor);
    TextObject::Field MakeField(TextObject::Anchor anchor) const;
    /// True if the text is what a viewer has typed into this variable before.
    bool ShowsAnswer(const WString& variableName) const;

    /// As it stands now, perhaps edited.
    TextObject::EditedText Text() const { return textObject_ ? textObject_->GetEditedText() : text_; }
    void FitToFonts(StepPath& path);
    bool GrowsBeyondCanvas(const StepPath& path, double factor) const;

    Uncopied<GuiPtr<TextObject>> textObject_;
    Vector3 drawnSize_;  ///< of the text, as its author left it
    WString drawnText_;  ///< likewise, without markup
    Vector3 fittedSize_; ///< of the text to which the path was fitted last
    // As long as there is no text object.
    TextObject::EditedText text_;
    Vector3 size_; ///< that the text had where it was written; 0: unknown
};

} // namespace ambrel
