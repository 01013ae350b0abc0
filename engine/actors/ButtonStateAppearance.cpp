#include "engine/actors/ButtonStateAppearance.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int stateCount = 4;
constexpr const StateTags* stateTags[] = {&tag::OfNormal, &tag::OfHighlighted, &tag::OfSelected};

Colour ReadColour(VeltroFile& file, const Colour& before) {
    uint8_t parts[3];
    for (uint8_t& part : parts) {
        part = file.context.IsVersionAtLeast(1.06f) ? file.Read<uint8_t>()
                                                    : static_cast<uint8_t>(file.Read<uint32_t>());
    }
    const uint32_t alpha = before.argb & 0xFF000000;
    return Colour::FromArgb(alpha | parts[0] << 16 | parts[1] << 8 | parts[2]);
}

} // namespace

void ButtonStateAppearance::Write(VeltroFile& file) const {
    file.Write<uint8_t>(useImage);
    file.WriteString(file.context.FileNameToStore(imageFile));
    file.WriteString(text);
    if (file.context.longChunkHeaders)
        file.WriteString(RenameTextures(
            format, [&file](const WString& name) { return file.context.FileNameToStore(name); }));
    for (const Colour& colour : {highColour, lowColour, insideColour}) {
        for (const uint8_t part : {colour.Red(), colour.Green(), colour.Blue()}) file.Write(part);
    }
}

void ButtonStateAppearance::Read(VeltroFile& file) {
    file.Read(useImage);
    imageFile = file.context.FullFileName(file.ReadString());
    text = file.ReadString();
    if (file.context.longChunkHeaders)
        format = RenameTextures(file.ReadString(),
                                [&file](const WString& name) { return file.context.FullFileName(name); });
    for (Colour* colour : {&highColour, &lowColour, &insideColour}) *colour = ReadColour(file, *colour);
}

std::array<ButtonStateAppearance, 4>& ButtonAppearances::DefaultButtonAppearances() {
    static std::array<ButtonStateAppearance, 4> defaults;
    return defaults;
}

void ButtonAppearances::Set(Actor& actor, int state, const ButtonStateAppearance& appearance) {
    ButtonStateAppearance& present = states_.at(state);
    const bool otherPicture = present.imageFile != appearance.imageFile;
    present = appearance;
    otherPicture ? actor.RebuildStepObjects() : Show(actor, state);
}

void ButtonAppearances::ScaleLetters(Actor& actor, double factor) {
    const FX plain(style::Button);
    const TextStyle start = StartStyle(plain.GetFontName(), plain.GetFontSize());
    for (int state = 0; state < stateCount; ++state) {
        ButtonStateAppearance scaled = states_[state];
        TextDocument caption = ConvertTextToGlyphs(scaled.format + scaled.text, start);
        const bool hasCodes = PlainTextToMarkup(caption.PlainText()) != scaled.text;
        caption.ScaleLetters(factor);
        scaled.format = GenerateFormatStrings(
            {.style = *caption.StyleAt({}), .backColour = {}, .changed = GI_ALL & ~GI_BACK_COLOUR});
        if (hasCodes) scaled.text = GetFormattedString(caption);
        Set(actor, state, scaled);
    }
}

void ButtonAppearances::FindButtonPictures(const Actor& actor) {
    for (ButtonStateAppearance& state : states_) {
        if (!state.imageFile.IsEmpty()) FindActorFile(actor, state.imageFile);
    }
}

TagList ButtonAppearances::Tags() const {
    constexpr int stretched = 5;
    TagList tags{tag::Text(Caption()), tag::SourceKey(Colour(0, 0, 0))};
    for (int state = 0; state < static_cast<int>(std::size(stateTags)); ++state) {
        if (!FileExists(states_[state].imageFile)) continue;
        tags.Add(stateTags[state]->AlphaMap(states_[state].imageFile, stretched));
    }
    return tags;
}

void ButtonAppearances::Show(const Actor& actor, int state) const {
    const FX* first = actor.FirstObject() ? actor.FirstObject()->FindFX(STATE_NORMAL) : nullptr;
    if (!first) return;
    const Colour key = first->GetSrcKey();
    for (const auto& step : actor.Steps()) {
        GObject* object = step->GetObject();
        if (!object) continue;
        for (int each = 0; each < stateCount; ++each) {
            FX* look = object->FindFX(each);
            if (!look) continue;
            look->SetText(Caption());
            look->SetSrcKey(key);
            if (each != state) continue;
            look->SetBackColour(states_[state].insideColour);
            look->SetFrameColour4(states_[state].highColour);
            look->SetFrameColour2(states_[state].lowColour);
        }
        object->Invalidate();
    }
}

void ButtonAppearances::AddButtonPictureFiles(std::vector<ActorFile>& files, const WString& folder) const {
    for (const ButtonStateAppearance& state : states_) {
        if (!state.imageFile.IsEmpty()) files.push_back({state.imageFile, folder});
        RenameTextures(state.format, [&files](const WString& name) {
            files.push_back({name, "Font"});
            return name;
        });
    }
}

void ShowCaption(const Actor& actor, const WString& caption) {
    GObject* object = actor.FirstObject();
    if (!object) return;
    for (int state = 0; state < stateCount; ++state) {
        if (FX* look = object->FindFX(state)) look->SetText(caption);
    }
    object->Invalidate();
}

} // namespace ambrel
