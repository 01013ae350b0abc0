#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// Settings for a text in a scene into which the viewer types.
struct TextInput {
    WString variableName{}; ///< variable that gets the typed text; may be empty
    uint32_t alignment = 0; ///< edge that stays in place while the text grows: 0 left, 1 right, 2 centre
    bool multiline = true;
    bool numeric = false;
    int maxCharacters = 0; ///< 0: no limit
};

/// A formatted text in a scene. Its text object draws it onto an image object, which moves along the path.
class TextActor : public Actor {
public:
    explicit TextActor(SceneHost& host);

    /// Formatting of new texts, as markup. The editor sets it to the formatting of the last edited text.
    static WString DefaultTextMarkup;

    /// Replaces the text, but keeps the formatting of its first character. The author's text is restored when
    /// the actor leaves the scene.
    bool ChangeText(const WString& text);
    /// Lets the viewer type into the text. The whole text is selected at first, except a long answer that the
    /// viewer has given before and may want to continue. If the viewer is already typing here, the typing
    /// continues.
    void Edit(const TextInput& input);
    /// Must be called when the size of the text may have changed. The actor's path stores a size for each
    /// control point. These sizes are changed by the same factor.
    void AdaptPathToText();
    /// Returns the current text with its markup, including what is being typed.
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
    void VisitReferencedNames(const NameVisitor& visit) override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditionalData(VeltroFile& file) const override;
    void ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) override;
    std::function<void()> SaveForRestore() override;
    void PrepareObjectsForDisplay() override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    TextActor(const TextActor& other) = default;
    /// Replaces the shown text. Changes the sizes stored in the actor's path by the same factor as the size
    /// of the text.
    void ShowText(const TextObject::EditedText& text);
    /// True if the letters are stretched to fill the box of the text.
    bool IsStretchedToBox() const { return textObject_->GetTextFitMode() == TextObject::Fit::TextToBox; }
    void MoveTextOntoCanvas(TextObject::Anchor anchor);
    TextObject::Field MakeInputField(TextObject::Anchor anchor) const;
    /// True if the shown text is what a viewer has typed into this variable before.
    bool ShowsStoredViewerInput(const WString& variableName) const;

    /// Returns the current text, including changes that are being typed.
    TextObject::EditedText Text() const { return textObject_ ? textObject_->GetEditedText() : text_; }
    void ScalePathToInstalledFonts(StepPath& path);
    bool GrowsBeyondCanvas(const StepPath& path, double factor) const;

    Uncopied<GuiPtr<TextObject>> textObject_;
    Vector3 drawnSize_;  ///< size of the author's text, before viewers type into it
    WString drawnText_;  ///< the author's text without markup, before viewers type into it
    Vector3 fittedSize_; ///< size of the text when the path was last adapted to it
    // The text and its size while there is no text object.
    TextObject::EditedText text_;
    Vector3 size_; ///< size of the text on the machine where it was saved; 0: unknown
};

} // namespace ambrel
