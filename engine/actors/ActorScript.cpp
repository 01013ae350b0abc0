#include "engine/actors/Actor.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/path/VisionStep.h"

#include <array>

namespace ambrel {

namespace {

/// Reads the three numbers with which a script calls move(), resize() or rotate().
bool ParseVector(ABFunction& call, Vector3& out) {
    std::array<WString, 3> texts;
    if (!call.ParseArguments(texts)) return false;
    out = {texts[0].ToDouble(), texts[1].ToDouble(), texts[2].ToDouble()};
    return true;
}

bool Move(Actor& actor, ABFunction& call) {
    Vector3 to;
    if (!ParseVector(call, to)) return false;
    actor.ChangePath(PathTriple::Position, to, false);
    if (GObject* object = actor.FirstObject()) {
        object->Resize(Rect(to.x, to.y, to.z, COORD_UNSET, COORD_UNSET, COORD_UNSET));
    }
    return true;
}

/// Returns the distance of a 3D model from the viewer after the actor's size was changed by `added`. At this
/// distance, the model fills the same part of the actor as before.
double DepthInResizedFrame(const ThreeDeeObject& model, double depth, const Vector3& size,
                           const Vector3& added) {
    const double filled = model.DistanceToFitModel(size.x, size.y);
    const double fills = model.DistanceToFitModel(size.x + added.x, size.y + added.y);
    return IsUnset(depth) || IsUnset(filled) || filled <= 0 ? depth : depth * fills / filled;
}

/// Changes the distance of a 3D model at all control points of the path, so that the model still fills the
/// actor when the actor's size changes by `added`. Must be called before the size in the path is changed.
void KeepFillingFrame(ThreeDeeObject& model, StepPath& path, const Vector3& added) {
    if (!path.Has(PathTriple::LocalPosition)) return;
    const auto depthIn = [&](double depth, const Vector3& size) {
        return DepthInResizedFrame(model, depth, size, added);
    };
    for (int i = 0; i < path.PointCount(); ++i)
        path.SetLocalPosition(
            i, {COORD_UNSET, COORD_UNSET, depthIn(path.GetLocalPosition(i).z, path.GetSize(i))});
    // Also change the distance of the object on the screen. If the actor does not move, its object is not
    // updated from the path.
    if (FX* look = model.FindFX(STATE_NORMAL))
        look->SetOffsetVector(COORD_UNSET, COORD_UNSET,
                              depthIn(look->GetOffsetZ(), {model.GetWidth(), model.GetHeight(), 0}));
}

bool Resize(Actor& actor, ABFunction& call) {
    Vector3 to;
    if (!ParseVector(call, to)) return false;
    actor.ChangePath(PathTriple::Size, to, false);
    if (GObject* object = actor.FirstObject()) {
        object->Resize(Rect(COORD_UNSET, COORD_UNSET, COORD_UNSET, to.x, to.y, to.z));
    }
    return true;
}

bool Rotate(Actor& actor, ABFunction& call) {
    Vector3 to;
    if (!ParseVector(call, to)) return false;
    actor.ChangePath(PathTriple::Rotation, to, false);
    if (const StepPath* path = actor.FirstPath()) actor.RotateCurrent(path->GetRotation(1));
    return true;
}

bool Wait(Actor& actor, ABFunction& call) {
    WString seconds;
    if (call.ParseArgument(seconds)) actor.Wait(seconds.ToDouble());
    return true;
}

/// Script function that has no effect. It only exists because older scripts call it.
bool GotoTime(Actor&, ABFunction& call) {
    WString time;
    call.ParseArgument(time);
    return true;
}

struct Method {
    const char16_t* name;
    bool (*run)(Actor& actor, ABFunction& call);
};
constexpr Method methods[] = {
    {u"wait", Wait},
    {u"move", Move},
    {u"rotate", Rotate},
    {u"resize", Resize},
    {u"pause",
     [](Actor& actor, ABFunction&) {
         actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Set);
         return true;
     }},
    {u"resume",
     [](Actor& actor, ABFunction&) {
         actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Clear);
         return true;
     }},
    {u"animPlay", [](Actor& actor, ABFunction&) { return actor.AnimPlay(), true; }},
    {u"animPause", [](Actor& actor, ABFunction&) { return actor.AnimPause(), true; }},
    {u"animStop", [](Actor& actor, ABFunction&) { return actor.AnimStop(), true; }},
    {u"restart",
     [](Actor& actor, ABFunction&) {
         actor.Restart();
         return true;
     }},
    {u"gotoTime", GotoTime},
    {u"show", [](Actor& actor, ABFunction&) { return actor.Show(), true; }},
    {u"hide", [](Actor& actor, ABFunction&) { return actor.Hide(), true; }},
};

/// A function call by a script that is executed later. The values of its arguments are those at the time of
/// the call.
class LateCall : public ABFunction {
public:
    LateCall(const WString& method, const std::vector<WString>& arguments)
        : ABFunction(method), arguments_(arguments) {}
    bool ParseArgument(WString& value) override {
        if (next_ == arguments_.size()) return false;
        value = arguments_[next_++];
        return true;
    }

private:
    const std::vector<WString>& arguments_;
    size_t next_ = 0;
};

} // namespace

bool StoredScriptCalls::Talk(ABFunction& call, WString&) {
    Call later{call.Method(), {}};
    for (WString argument; call.ParseArgument(argument);) later.arguments.push_back(argument);
    if (call.HasArgumentError()) return false;
    calls_.push_back(std::move(later));
    return true;
}

void StoredScriptCalls::ExecuteStoredCallsOn(ScriptReceiver& receiver, const WString& name) const {
    for (const Call& each : calls_) {
        LateCall call(each.method, each.arguments);
        WString value;
        if (receiver.Talk(call, value)) continue;
        // If the actor does not have this function, let the JScript engine call it, which reports the error.
        const WString code = "\"\"." + each.method + "()";
        if (call.Error().IsEmpty())
            ScriptHost::Get().Evaluate(code, value, {.script = name});
        else
            ScriptHost::Get().Report(call.Error(), code, {.script = name});
    }
}

void Actor::ChangePath(PathTriple triple, Vector3 value, bool relative) {
    StepPath* path = FirstPath();
    if (!path || path->PointCount() < 2) return;
    const bool turns = triple == PathTriple::Rotation;
    if (turns) {
        for (double* angle : {&value.x, &value.y, &value.z})
            if (!IsUnset(*angle)) *angle *= RadiansPerDegree;
    }
    const Vector3 start = path->Get(triple, 1);
    const auto shift = [relative](double to, double from) {
        return IsUnset(to) ? 0 : relative ? to : to - from;
    };
    const Vector3 by{shift(value.x, start.x), shift(value.y, start.y), shift(value.z, start.z)};
    auto* model = dynamic_cast<ThreeDeeObject*>(FirstObject());
    if (model && triple == PathTriple::Size) KeepFillingFrame(*model, *path, by);
    for (int i = 0; i < path->PointCount(); ++i) {
        path->GetPointEvent(i)->keyed |= PropertyFlagOf(triple);
        path->Set(triple, i, turns && !relative ? value : path->Get(triple, i) + by);
    }
    path->EvaluateAll();
}

bool Actor::Talk(ABFunction& call, WString&) {
    // Update the actor's object before the script changes it. Otherwise, a postponed update would later
    // overwrite these changes.
    if (isUnseen_) ShowCurrentState(true);
    for (const Method& method : methods) {
        if (call.Method() == method.name) return method.run(*this, call);
    }
    return false;
}

} // namespace ambrel
