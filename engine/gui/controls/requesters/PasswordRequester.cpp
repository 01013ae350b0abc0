#include "engine/gui/controls/requesters/PasswordRequester.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/log/Notifier.h"
#include "platform/desktop/Events.h"

namespace ambrel {

namespace {
constexpr int Width = 200, Height = 88;
constexpr int FontSize = 10;
constexpr char Title[] = "Enter password";
} // namespace

bool PasswordRequester::Create(GObject* parent, const TagList& tags) {
    const FX look = ChooseRequesterLook(nullptr);
    TagList all{tag::X((vscreen.GetScreenWidth() - Width) / 2),
                tag::Y((vscreen.GetScreenHeight() - Height) / 2),
                tag::Width(Width),
                tag::Height(Height),
                tag::Z(depth::Requesters),
                tag::Look(&look),
                tag::Text(WString(CaptionStyle) + Title),
                tag::Font(guiSettings.fontName, FontSize),
                tag::Resizable(false),
                tag::Hidden(true)};
    if (!WindowObject::Create(parent, all.Add(tags))) return false;
    field_ = NewObject<TextObject>(this, {tag::X(6), tag::Y(34), tag::Width(188), tag::Height(20),
                                          TextObject::Editable(true), TextObject::PasswordCharacter(u'*'),
                                          TextObject::SelectAllOnEdit(true)});
    ok_ = NewObject<ButtonObject>(this,
                                  {tag::X(6), tag::Y(60), tag::Width(91), tag::Height(22), tag::Text("Ok")});
    controls_.On(ok_, {.released = [this] { answer_ = Answer::Ok; }});
    cancel_ = NewObject<ButtonObject>(
        this, {tag::X(103), tag::Y(60), tag::Width(91), tag::Height(22), tag::Text("Cancel")});
    controls_.On(cancel_, {.released = [this] { answer_ = Answer::Cancel; }});
    if (!field_ || !ok_ || !cancel_) return false;
    AddMessHandler(PasswordRequesterHook, this);
    field_->AddMessHandler(PasswordRequesterHook, this);
    return true;
}

/// Marks all keys as handled, so that the presentation behind the password window does not receive them.
void PasswordRequester::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (message >= MSG_KEYDOWN && message <= MSG_CHARKEYUP) SetHandled(true);
}

void PasswordRequester::PasswordRequesterHook(GObject*, GObject*, int message, MessParam p1, MessParam,
                                              void* requester) {
    Answer& answer = static_cast<PasswordRequester*>(requester)->answer_;
    if (message == MSG_KEYUP && p1 == platform::key::Escape) answer = Answer::Cancel;
    if (message == MSG_CHARKEYDOWN && p1 == platform::key::Enter) answer = Answer::Ok;
}

WString PasswordRequester::Ask() {
    answer_ = Answer::None;
    Show();
    {
        const AttentionGuard attention;
        const ModalLoop loop;
        RegisterGObject(this);
        SetKeyboardFocus(this);
        field_->SetTextString({});
        field_->BeginTyping();
        while (answer_ == Answer::None && ProgramRunning) MainLoopPass();
        field_->ExitEditFocus(false);
        RemoveKeyboardFocus(this);
        UnregisterGObject(this);
    }
    Hide();
    return answer_ == Answer::Ok ? field_->GetText() : WString();
}

WString AskPassword() {
    if (!guiSettings.attended) {
        Notifier().Tell(Title, {});
        return {};
    }
    const GuiPtr<PasswordRequester> requester = NewObject<PasswordRequester>(nullptr);
    return requester ? requester->Ask() : WString();
}

} // namespace ambrel
