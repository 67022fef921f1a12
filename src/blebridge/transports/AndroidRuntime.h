#pragma once

#include <memory>
#include <string_view>

namespace Ble {

// A Java class or object. The reference is released with it; a call that fails throws.
class IAndroidObject {
public:
    virtual ~IAndroidObject() = default;
    virtual std::unique_ptr<IAndroidObject> Call(std::string_view method) = 0;
    virtual void CallWith(std::string_view method, const IAndroidObject& argument) = 0;
    virtual void CallWith(std::string_view method, std::string_view text) = 0;
};

// The Java side of an Android device. A thread of its own has to be attached before it may call.
class IAndroidRuntime {
public:
    virtual ~IAndroidRuntime() = default;
    virtual bool AttachCurrentThread() = 0;
    virtual void DetachCurrentThread() = 0;
    virtual std::unique_ptr<IAndroidObject> FindClass(std::string_view name) = 0;
    virtual std::unique_ptr<IAndroidObject> CurrentActivity() = 0;
};

} // namespace Ble
