/*
 * Chooses at compile time, from the type of a value, how it is read from JSON and written to it.
 * `ReadJson` and `WriteJson` are chains of `if constexpr` that call themselves for the contents of
 * pointers, lists, maps and records. For a record, they pass a `JsonMembers` to its `Members`
 * method, and the call operator of `JsonMembers` leads back to them for each member, so one list
 * of members serves both directions. The order of the branches matters, because a type can fit
 * more than one of them.
 */
#pragma once

// Defines how each type of value is read from JSON and written to it. Include `Json.h` instead of this file.
namespace Common {

namespace JsonDetail {

// True if `T` is an instance of `Template`, whatever its arguments are. `Is<std::vector<int>,
// std::vector>` matches the specialization below, with `Args` as `int` and the allocator.
template <class T, template <class...> class Template>
inline constexpr bool Is = false;
template <template <class...> class Template, class... Args>
inline constexpr bool Is<Template<Args...>, Template> = true;

template <class T>
concept Pointer = Is<T, std::unique_ptr> || Is<T, std::shared_ptr>;
template <class T>
concept Nullable = Pointer<T> || Is<T, std::optional>;
template <class T>
concept Record = requires(T record, JsonMembers& json) {
    record.Members(json);
};
template <class T>
concept Polymorphic = requires {
    T::DerivedTypes();
};

std::int64_t Integer(const Json& json, std::int64_t minimum, std::int64_t maximum);
double Number(const Json& json);
float Float(const Json& json);
void RequireObject(const Json& json);

// Reads and writes vectors and colors as a JSON object of numbers, such as {"x":1,"y":2}. Null is read as zeros.
template <std::size_t Count>
struct Floats {
    // The pointers lead into the vector or color itself, so `Read` changes it directly. This
    // object must not outlive it.
    std::array<std::pair<const char*, float*>, Count> members;

    void Read(const Json& json) const {
        // The old numbers are cleared before the JSON is checked, so they are lost even if reading
        // throws afterwards.
        for (auto [name, value] : members)
            *value = 0;
        if (json.is_null())
            return;
        RequireObject(json);
        for (auto [name, value] : members) {
            // Unlike the names of record members, these must match exactly: {"X":1,"y":2} throws
            // because "x" is missing.
            auto member = json.find(name);
            if (member == json.end())
                throw JsonException(std::string(name) + " is missing");
            // JSON has no NaN, so it is written as null. When null is read, the value remains 0.
            if (!member->is_null())
                *value = Float(*member);
        }
    }
    void Write(JsonWriter& json) const {
        json.Begin('{');
        for (auto [name, value] : members) {
            json.Member(name);
            json.Number(Engine::Widen(*value));
        }
        json.End('}');
    }
};

inline Floats<2> FloatsOf(Engine::Vector2& v) {
    return {{{{"x", &v.x}, {"y", &v.y}}}};
}
inline Floats<3> FloatsOf(Engine::Vector3& v) {
    return {{{{"x", &v.x}, {"y", &v.y}, {"z", &v.z}}}};
}
inline Floats<4> FloatsOf(Engine::Vector4& v) {
    return {{{{"x", &v.x}, {"y", &v.y}, {"z", &v.z}, {"w", &v.w}}}};
}
inline Floats<4> FloatsOf(Engine::Color& c) {
    return {{{{"a", &c.a}, {"r", &c.r}, {"g", &c.g}, {"b", &c.b}}}};
}

template <class T>
concept HasFloats = requires(T& value) {
    FloatsOf(value);
};

// Creates the object that "$type" asks for, still without its content, which `ReadJson` fills in
// afterwards. Without "$type", the object is a plain `Base`, because `WriteJson` leaves the name
// out for exactly that class. An abstract `Base` cannot be created, so the name is required there.
// A name that is not in `DerivedTypes`, or a "$type" that is not a string, throws.
template <class Base>
std::unique_ptr<Base> Make(const Json& json) {
    auto name = json.is_object() ? json.find("$type") : json.end();
    if (name != json.end() && name->is_string())
        for (auto& type : Base::DerivedTypes())
            if (type.name == name->template get_ref<const std::string&>())
                return type.make();
    if (name != json.end())
        throw JsonException("unknown $type " + name->dump());
    if constexpr (std::is_abstract_v<Base>)
        throw JsonException("$type is missing");
    else
        return std::make_unique<Base>();
}

// The class must be listed itself. An object whose class is merely derived from a listed one
// throws, instead of being stored under a name that would create a different class when it is
// read.
template <class Base>
std::string_view StoredName(const Base& value) {
    for (auto& type : Base::DerivedTypes())
        if (type.type == typeid(value))
            return type.name;
    throw JsonException(std::string("no stored name for the class ") + typeid(value).name());
}

} // namespace JsonDetail

template <class T>
void ReadJson(const Json& json, T& value) {
    using namespace JsonDetail;
    if constexpr (std::same_as<T, Json>) {
        value = json;
    } else if constexpr (Nullable<T>) {
        if (json.is_null()) {
            // Reached for null in a list or map, or as the whole text. A null member of a record
            // does not get here, because the call operator of `JsonMembers` skips it.
            value = {};
            return;
        }
        // Reading starts with a new object, so members that the text lacks get their initial
        // values, not those of the previous object. Other owners of a previous `std::shared_ptr`
        // object do not see a change.
        if constexpr (!Pointer<T>)
            value.emplace();
        else if constexpr (Polymorphic<typename T::element_type>)
            value = Make<typename T::element_type>(json);
        else
            value = T(new typename T::element_type());
        ReadJson(json, *value);
    } else if constexpr (std::same_as<T, bool>) {
        // This branch must come before the one for integers, because `std::integral` also holds
        // for `bool`. The numbers 0 and 1 are not accepted as booleans.
        if (!json.is_boolean())
            throw JsonException("expected true or false");
        value = json.get<bool>();
    } else if constexpr (std::is_enum_v<T>) {
        if (json.is_string()) {
            auto named = Engine::ParseEnum<T>(json.get_ref<const std::string&>());
            if (!named)
                throw JsonException("unknown name " + json.dump());
            value = *named;
            return;
        }
        // The number must fit the underlying type, but need not belong to a named value. With
        // `std::uint8_t`, 200 is accepted even if no name has this number, while 300 throws.
        std::underlying_type_t<T> number;
        ReadJson(json, number);
        value = static_cast<T>(number);
    } else if constexpr (std::integral<T>) {
        using Limits = std::numeric_limits<T>;
        // `Integer` takes its limits as signed 64-bit numbers. Without the cap, the maximum of
        // `std::uint64_t` would become -1 in the cast below, and no number would be in range. For
        // smaller types the cap has no effect: `std::uint8_t` keeps 255.
        constexpr auto maximum = std::min<std::uint64_t>(Limits::max(), std::numeric_limits<std::int64_t>::max());
        value = static_cast<T>(Integer(json, Limits::min(), static_cast<std::int64_t>(maximum)));
    } else if constexpr (std::same_as<T, float>) {
        value = Float(json);
    } else if constexpr (std::same_as<T, double>) {
        value = Number(json);
    } else if constexpr (std::same_as<T, std::string>) {
        if (!json.is_string() && !json.is_null())
            throw JsonException("expected a text");
        value = json.is_null() ? std::string() : json.get<std::string>();
    } else if constexpr (Is<T, std::variant>) {
        // The text decides the type: 1 becomes `std::int64_t` and 1.0 becomes `double`.
        // `JsonWriter::Number` adds ".0" to whole numbers, so a `double` keeps its type when it is
        // written and read again. Lists and objects reach the last branch, which throws because
        // they are not texts.
        if (json.is_null())
            value = std::monostate();
        else if (json.is_boolean())
            value = json.get<bool>();
        else if (json.is_number_float())
            value = json.get<double>();
        else if (json.is_number())
            ReadJson(json, value.template emplace<std::int64_t>());
        else
            ReadJson(json, value.template emplace<std::string>());
    } else if constexpr (Is<T, std::vector>) {
        if (!json.is_array())
            throw JsonException("expected a list");
        value.clear();
        value.reserve(json.size());
        for (auto& element : json) {
            // Each element is read into a local value first, because `std::vector<bool>` cannot
            // provide a `bool&` to its elements.
            typename T::value_type read{};
            ReadJson(element, read);
            value.push_back(std::move(read));
        }
    } else if constexpr (Is<T, std::map>) {
        RequireObject(json);
        value.clear();
        for (auto& [name, element] : json.items())
            ReadJson(element, value[name]);
    } else if constexpr (HasFloats<T>) {
        FloatsOf(value).Read(json);
    } else if constexpr (Record<T>) {
        RequireObject(json);
        JsonMembers members(json);
        // `Members` is virtual in polymorphic records, so this also reads the members of the
        // derived class that `Make` has created.
        value.Members(members);
    } else {
        json.get_to(value);
    }
}

template <class T>
void WriteJson(JsonWriter& json, const T& value) {
    using namespace JsonDetail;
    // `Members` cannot be const, because it is also used for reading. This cast is safe, because `Members` does not
    // change the record when it is used for writing.
    auto& described = const_cast<T&>(value);
    if constexpr (Nullable<T>) {
        if (value)
            WriteJson(json, *value);
        else
            json.Value(nullptr);
    } else if constexpr (std::is_enum_v<T>) {
        // A value with an empty name is written as its number, which can be read as well.
        if (auto name = Engine::EnumName(value); json.form.enumNames && !name.empty())
            json.Text(name);
        else
            json.Value(static_cast<std::underlying_type_t<T>>(value));
    } else if constexpr (std::same_as<T, float>) {
        json.Number(Engine::Widen(value));
    } else if constexpr (std::same_as<T, double>) {
        json.Number(value);
    } else if constexpr (std::same_as<T, std::string>) {
        json.Text(value);
    } else if constexpr (std::same_as<T, std::monostate>) {
        json.Value(nullptr);
    } else if constexpr (Is<T, std::variant>) {
        std::visit([&](auto& content) { WriteJson(json, content); }, value);
    } else if constexpr (Is<T, std::vector>) {
        json.Begin('[');
        for (const auto& element : value) {
            json.Element();
            // The type is given explicitly, because the elements of `std::vector<bool>` may be
            // proxy objects instead of `bool`.
            WriteJson<typename T::value_type>(json, element);
        }
        json.End(']');
    } else if constexpr (Is<T, std::map>) {
        json.Begin('{');
        for (auto& [name, element] : value) {
            json.Member(name);
            WriteJson(json, element);
        }
        json.End('}');
    } else if constexpr (HasFloats<T>) {
        FloatsOf(described).Write(json);
    } else if constexpr (Record<T>) {
        json.Begin('{');
        // The name is needed only if the object's class differs from the type `T` by which it is
        // held. A `Circle` in a pointer to `Shape` gets a "$type", but a `Shape` does not, and
        // `Make` then creates a `Shape`.
        if constexpr (Polymorphic<T>)
            if (typeid(value) != typeid(T)) {
                json.Member("$type");
                json.Text(StoredName(value));
            }
        JsonMembers members(json);
        described.Members(members);
        json.End('}');
    } else {
        // Booleans, integers, `Json` itself and types with `to_json` arrive here and are converted
        // to `Json` for the call.
        json.Value(value);
    }
}

template <class T>
void JsonMembers::operator()(std::string_view name, T& value) {
    if (!source) {
        // This has to be decided before `Member` is called, which already writes the comma and the
        // name.
        if constexpr (JsonDetail::Nullable<T>)
            if (!value && !target->form.writeNulls)
                return;
        target->Member(name);
        WriteJson(*target, value);
        return;
    }
    auto found = Find(name);
    if (IsNull(found))
        return;
    try {
        ReadJson(*found, value);
    } catch (const std::exception& error) {
        // Each enclosing record puts its member's name in front, so the message shows the path to
        // the damaged value, such as "author: name: expected a text".
        throw JsonException(std::string(name) + ": " + error.what());
    }
}

} // namespace Common
