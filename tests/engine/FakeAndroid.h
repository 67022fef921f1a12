#pragma once

#include "engine/services/Android.h"

#include <map>
#include <stdexcept>

// A fake Android runtime whose fields and methods have the values that a test has set. An object is named after the
// calls that return it, for example "Util.getInstance".
struct FakeAndroid : Engine::IAndroidRuntime {
    // The calls so far, for example "Util.getInstance.setApplication(activity.getApplication)".
    std::vector<std::string> calls;
    // The values of fields and methods. A key is a name such as "Build$VERSION.SDK_INT".
    std::map<std::string, Engine::AndroidValue> values;
    std::string failing; // the call that throws an exception, in the same form as in `calls`
    bool attaches = true;

    bool AttachCurrentThread() override {
        calls.push_back("attach");
        return attaches;
    }
    void DetachCurrentThread() override { calls.push_back("detach"); }
    Engine::AndroidObject FindClass(std::string_view name) override {
        return std::make_shared<Object>(*this, std::string(name.substr(name.rfind('.') + 1)));
    }
    Engine::AndroidObject CurrentActivity() override { return std::make_shared<Object>(*this, "activity"); }

private:
    struct Object : Engine::IAndroidObject {
        Object(FakeAndroid& newAndroid, std::string newName) : android(newAndroid), name(std::move(newName)) {}
        FakeAndroid& android;
        std::string name;

        static std::string Show(const Engine::AndroidValue& value) {
            if (auto text = std::get_if<std::string>(&value))
                return *text;
            if (auto object = std::get_if<Engine::AndroidObject>(&value))
                return dynamic_cast<Object&>(**object).name;
            std::string list;
            for (auto& text : std::get<std::vector<std::string>>(value))
                list += "[" + text + "]";
            return list;
        }

        Engine::AndroidValue CallMethod(std::string_view method, std::span<const Engine::AndroidValue> arguments,
                                        const Engine::AndroidValue& wanted) override {
            if (std::holds_alternative<Engine::AndroidObject>(wanted))
                return ReadField(method, wanted);
            auto call = name + "." + std::string(method) + "(";
            for (auto& argument : arguments)
                call += Show(argument);
            call += ")";
            if (call == android.failing)
                throw std::runtime_error("Java");
            android.calls.push_back(call);
            return std::holds_alternative<std::monostate>(wanted) ? wanted : ReadField(method, wanted);
        }
        Engine::AndroidValue ReadField(std::string_view field, const Engine::AndroidValue& wanted) override {
            auto path = name + "." + std::string(field);
            if (auto found = android.values.find(path); found != android.values.end())
                return found->second;
            if (std::holds_alternative<Engine::AndroidObject>(wanted))
                return std::make_shared<Object>(android, path);
            throw std::runtime_error("no " + path);
        }
    };
};
