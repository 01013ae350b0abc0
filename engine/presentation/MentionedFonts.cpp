#include "engine/presentation/MentionedFonts.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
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

void AddFonts(const Actor& actor, std::set<WString>& fonts) {
    if (actor.TypeCode() == ActorTypeCode::Text) {
        const auto& text = static_cast<const TextActor&>(actor);
        AddFonts(text.GetTextObject() ? text.GetTextObject()->GetFormattedString() : text.GetText(), fonts);
    } else if (actor.TypeCode() == ActorTypeCode::Button) {
        AddFonts(static_cast<const ButtonActor&>(actor).GetAppearances().Caption(), fonts);
    }
}

} // namespace

std::vector<WString> FindUncommonFonts(const Vision& presentation) {
    std::set<WString> fonts;
    for (const auto& scene : presentation.Scenes())
        for (const Actor* actor : scene->Actors()) AddFonts(*actor, fonts);
    presentation.ForEachProgram([&fonts](const Program& program) {
        for (const Command& command : program) AddFonts(command.Text(CommandField::NewText), fonts);
    });
    std::erase_if(fonts, [](const WString& font) { return !platform::IsUncommonFont(font.ToUtf8()); });
    return {fonts.begin(), fonts.end()};
}

} // namespace ambrel
