#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/SharedLibrary.h"

namespace ambrel {

/// What every plug-in exports, and nothing else: it answers its one interface object for the interface's
/// exact name, else null. Interfaces are abstract classes whose GetVersion tells what they can do.
using QueryPlugin = void*(const char* name);

#define AMBREL_PLUGIN_EXPORT extern "C" __attribute__((visibility("default")))

/// A plug-in that is open, for as long as this object lives.
template <typename Interface>
class Plugin {
public:
    enum class State { Missing, NoInterface, Obsolete, Ready };

    Plugin() = default;
    /// Takes a stored file name. `Interface` names itself and the version that is asked for.
    explicit Plugin(const WString& file) : library_(file.View()) {
        if (!library_) return;
        state_ = State::NoInterface;
        const auto query = reinterpret_cast<QueryPlugin*>(library_.Find("queryPlugin"));
        interface_ = query ? static_cast<Interface*>(query(Interface::PluginName)) : nullptr;
        if (!interface_) return;
        version_ = interface_->GetVersion();
        state_ = version_ > Interface::LeastVersion || NearlyEqual(version_, Interface::LeastVersion)
                     ? State::Ready
                     : State::Obsolete;
        if (state_ == State::Obsolete) interface_ = nullptr;
    }

    /// Null unless the state is Ready.
    Interface* Get() const { return interface_; }
    State GetState() const { return state_; }
    /// Also of an obsolete one.
    double GetVersion() const { return version_; }
    const std::string& Error() const { return library_.Error(); }

private:
    platform::SharedLibrary library_;
    Interface* interface_ = nullptr;
    State state_ = State::Missing;
    double version_ = 0;
};

} // namespace ambrel
