#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/SharedLibrary.h"

namespace ambrel {

/// Type of the only function that a plug-in exports. It returns the plug-in's interface, i.e. an object of an
/// abstract class. Returns null if `name` is not exactly the name of this interface.
using QueryPlugin = void*(const char* name);

#define AMBREL_PLUGIN_EXPORT extern "C" __attribute__((visibility("default")))

/// An open plug-in. It is closed when this object is destroyed.
template <typename Interface>
class Plugin {
public:
    enum class State { Missing, NoInterface, Obsolete, Ready };

    Plugin() = default;
    /// Opens the plug-in. `Interface` must define the name and the minimum version of the plug-in.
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

    /// Returns the interface of the plug-in, or null if the plug-in cannot be used.
    Interface* Get() const { return interface_; }
    State GetState() const { return state_; }
    /// Returns the version of the plug-in, even if it is too old to be used.
    double GetVersion() const { return version_; }
    const std::string& Error() const { return library_.Error(); }

private:
    platform::SharedLibrary library_;
    Interface* interface_ = nullptr;
    State state_ = State::Missing;
    double version_ = 0;
};

} // namespace ambrel
