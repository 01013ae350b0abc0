#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// Settings for a text field, i.e. a text that the viewer can change.
struct TextInput {
    WString variableName{}; ///< name of the variable that receives the typed text; may be empty
    /// Edge that stays in place while the text grows: 0 left, 1 right; 2: the centre stays in place.
    uint32_t alignment = 0;
    bool multiline = true;
    bool numeric = false;
    int maxCharacters = 0; ///< 0 means that there is no limit
};

/// An actor that shows a formatted text. The text object draws the letters into the picture of the actor.
class TextActor : public Actor {
public:
    explicit TextActor(SceneHost& host);

    /// Formatting codes for new texts. The editor changes them to those of the text that was edited last.
    static WString DefaultTextMarkup;

    /// Replaces the text. The new text has the format of the first letter of the old one. The author's text
    /// is restored when the actor leaves the scene.
    bool ChangeText(const WString& text);
    /// Allows the viewer to type. At first, the whole text is selected, so that he can replace it. In a field
    /// with several lines, an answer that he has typed before is not selected, because he may want to
    /// continue it.
    void Edit(const TextInput& input);
    /// Returns a function that shows the present text again, at its present place and with its clickable
    /// area. Call it when the actor's scene has begun again.
    std::function<void()> SaveTextAndPlace();
    /// Must be called when the size of the text may have changed. Changes the sizes at all control points of
    /// the actor's path by the same factor.
    void AdaptPathToText();
    /// Gives the actor the size of its letters, if its size on the path only differs from it because the text
    /// was saved with other fonts.
    void FitPathToLetters();
    /// Multiplies the font sizes by `factor`, so that the text stays sharp when the actor's path is scaled by
    /// the same factor afterwards. Also works if the scene is not open. Does nothing if the letters would
    /// look different.
    void ScaleLetters(double factor);

    /// Returns a function that restores the present text without changing the actor's path. Also works if the
    /// scene is not open.
    std::function<void(TextActor&)> SaveText() const;
    /// Returns the current text with formatting codes, including what is being typed.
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
    /// Creates the object that formats the text, and adapts `path` to the fonts of this computer.
    bool CreateTextObject(StepPath* path);
    /// Replaces the text that is shown, and adapts the sizes on the actor's path to it.
    void ShowText(const TextObject::EditedText& text);
    /// True if the letters are stretched to the size of the actor.
    bool IsStretchedToBox() const { return textObject_->GetTextFitMode() == TextObject::Fit::TextToBox; }
    void MoveTextOntoCanvas(TextObject::Anchor anchor);
    TextObject::Field MakeInputField(TextObject::Anchor anchor) const;
    /// True if the text that is shown was typed by the viewer before and is stored in this variable.
    bool ShowsStoredViewerInput(const WString& variableName) const;

    /// Returns the current text, including changes that are being typed.
    TextObject::EditedText Text() const { return textObject_ ? textObject_->GetEditedText() : text_; }
    void ScalePathToInstalledFonts(StepPath& path);
    bool GrowsBeyondCanvas(const StepPath& path, double factor) const;

    Uncopied<GuiPtr<TextObject>> textObject_;
    Vector3 drawnSize_;  ///< size of the author's text, i.e. before a viewer types into it
    WString drawnText_;  ///< the author's text without formatting codes, i.e. before a viewer types into it
    Vector3 fittedSize_; ///< size of the text when the actor's path was last adapted to it
    Vector3 filledSize_; ///< size of the last text that was not empty; 0 if there was none
    Vector3 sizeOnPath_; ///< size at the first control point after the path was last adapted
    // The text while there is no text object.
    TextObject::EditedText text_;
    Vector3 size_; ///< size of the text on the computer where it was saved; 0 if unknown
};

} // namespace ambrel
