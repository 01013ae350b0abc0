#pragma once

namespace ambrel {

struct TestInterface {
    static constexpr char PluginName[] = "Test";
    static constexpr double LeastVersion = 2.26;
    virtual double GetVersion() const = 0;

protected:
    ~TestInterface() = default;
};

} // namespace ambrel
