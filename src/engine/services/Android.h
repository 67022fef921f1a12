#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <thread>
#include <variant>
#include <vector>

namespace Engine {

class IAndroidObject;

// An `AndroidObject` refers to a Java class or object. An `AndroidValue` is an argument or the result of a call to
// Java. `std::monostate` means that there is no result.
using AndroidObject = std::shared_ptr<IAndroidObject>;
using AndroidValue = std::variant<std::monostate, bool, int, std::string, std::vector<std::string>, AndroidObject>;

// A Java class or object. Calls that fail throw an exception.
class IAndroidObject {
public:
    virtual ~IAndroidObject() = default;

    template <class Result = std::monostate, class... Arguments>
    Result Call(std::string_view method, const Arguments&... arguments) {
        std::vector<AndroidValue> values{AndroidValue(arguments)...};
        return std::get<Result>(CallMethod(method, values, Result()));
    }
    template <class Result>
    Result Field(std::string_view name) {
        return std::get<Result>(ReadField(name, Result()));
    }

protected:
    // `wanted` only shows which type the result must have. Its value has no meaning.
    virtual AndroidValue CallMethod(std::string_view method, std::span<const AndroidValue> arguments,
                                    const AndroidValue& wanted) = 0;
    virtual AndroidValue ReadField(std::string_view name, const AndroidValue& wanted) = 0;
};

// The Java side of an Android device. Threads other than the main thread must be attached before they call it.
class IAndroidRuntime {
public:
    virtual ~IAndroidRuntime() = default;
    virtual bool AttachCurrentThread() = 0;
    virtual void DetachCurrentThread() = 0;
    virtual AndroidObject FindClass(std::string_view name) = 0;
    virtual AndroidObject CurrentActivity() = 0;

    // Returns null if the app does not run on Android.
    static IAndroidRuntime* Current() { return current; }
    static void SetCurrent(IAndroidRuntime* runtime) { current = runtime; }

private:
    inline static IAndroidRuntime* current = nullptr;
};

// The only instance of a Java singleton class that needs the application object. Any thread may call it.
class AndroidSingleton {
public:
    AndroidSingleton(IAndroidRuntime& newRuntime, std::string_view className)
        : runtime(newRuntime), object(runtime.FindClass(className)->Call<AndroidObject>("getInstance")) {
        object->Call("setApplication", runtime.CurrentActivity()->Call<AndroidObject>("getApplication"));
    }

    template <class Result = std::monostate, class... Arguments>
    Result Call(std::string_view method, const Arguments&... arguments) const {
        bool attached = std::this_thread::get_id() != mainThread && runtime.AttachCurrentThread();
        Attachment attachment{attached ? &runtime : nullptr};
        return object->Call<Result>(method, arguments...);
    }

private:
    struct Attachment {
        IAndroidRuntime* runtime;
        ~Attachment() {
            if (runtime)
                runtime->DetachCurrentThread();
        }
    };

    IAndroidRuntime& runtime;
    std::thread::id mainThread = std::this_thread::get_id();
    AndroidObject object;
};

} // namespace Engine
