#include "engine/presentation/publishing/MentionedFonts.h"

#include "engine/actors/ActorKinds.h"
#include "engine/display/text/MarkupLexer.h"
#include "engine/presentation/Vision.h"
#include "platform/FontFaces.h"

#include <set>

namespace ambrel {

namespace {

void AddFonts(const WString& markup, std::set<WString>& fonts) {
    using Token = MarkupLexer::Token;
    MarkupLexer lexer(markup.View());
    for (Token token = lexer.Next(); token != Token::End; token = lexer.Next())
        if (token == Token::Code && lexer.letter == 'F') fonts.insert(WString(lexer.name));
}

} // namespace

std::vector<WString> FindUncommonFonts(const Vision& presentation) {
    std::set<WString> fonts;
    for (const auto& scene : presentation.Scenes())
        for (const Actor* actor : scene->Actors())
            if (const auto shownText = FindActorKind(actor->TypeCode())->shownText)
                AddFonts(shownText(*actor), fonts);
    presentation.ForEachProgram([&fonts](const Program& program) {
        for (const Command& command : program) AddFonts(command.Text(CommandField::NewText), fonts);
    });
    std::erase_if(fonts, [](const WString& font) { return !platform::IsUncommonFont(font.ToUtf8()); });
    return {fonts.begin(), fonts.end()};
}

} // namespace ambrel
