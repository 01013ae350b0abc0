#include "engine/presentation/publishing/MentionedFonts.h"

#include "engine/actors/ActorKinds.h"
#include "engine/display/text/MarkupLexer.h"
#include "engine/display/text/TextFormat.h"
#include "engine/presentation/Vision.h"
#include "platform/FontFaces.h"

#include <map>
#include <set>

namespace ambrel {

namespace {

/// The names of fonts, each with the characters for which texts request it.
using RequestedFonts = std::map<WString, std::set<char32_t>>;

void AddFonts(const WString& markup, RequestedFonts& fonts) {
    using Token = MarkupLexer::Token;
    MarkupLexer lexer(markup.View());
    auto* characters = &fonts[FontList::DefaultFace];
    for (Token token = lexer.Next(); token != Token::End; token = lexer.Next()) {
        if (token == Token::Code && lexer.letter == 'F') characters = &fonts[WString(lexer.name)];
        // Line breaks and tabs are not drawn.
        if (token == Token::Character && lexer.character >= U' ') characters->insert(lexer.character);
    }
}

} // namespace

std::vector<WString> FindUncommonFonts(const Vision& presentation) {
    RequestedFonts requested;
    for (const auto& scene : presentation.Scenes())
        for (const Actor* actor : scene->Actors())
            if (const auto shownText = FindActorKind(actor->TypeCode())->shownText)
                AddFonts(shownText(*actor), requested);
    presentation.ForEachProgram([&requested](const Program& program) {
        for (const Command& command : program) AddFonts(command.Text(CommandField::NewText), requested);
    });
    std::set<WString> fonts;
    for (const auto& [font, characters] : requested) {
        const std::string family = font.ToUtf8();
        if (platform::IsUncommonFont(family)) fonts.insert(font);
        for (const std::string& other : platform::FontsOfUncommonCharacters(family, characters))
            fonts.insert(WString::FromUtf8(other));
    }
    return {fonts.begin(), fonts.end()};
}

} // namespace ambrel
