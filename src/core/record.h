// Records: structs that are stored as JSON, in tables and saves. Describe() lists the members once, for both reading
// and writing:
//
//     struct ItemWeight {
//         std::string Uid;
//         int Weight = 0;
//         void Describe(Members& m) { m("Uid", Uid)("Weight", Weight); }
//     };
//
// A member can be a number, a string, an enum (written as a number, read as a number or name), another record, a
// std::optional, a std::vector, an OrderedMap with string or integer keys, or a std::shared_ptr to a record (or to its
// base class, see InRecords). Types with `std::string Serialize() const` and `bool Deserialize(std::string_view)` are
// stored as one string.
//
// When reading, names may differ in upper and lower case. Members that are missing or null keep their default; unknown
// members are ignored. A value of the wrong type makes the whole read fail, with an error such as "[3].Weight: not a
// whole number".
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <type_traits>
#include <vector>
#include "engine/base/enum_names.h"
#include "engine/base/json_fwd.h"
#include "engine/base/object.h"
#include "engine/base/ordered_map.h"

class Members;

// Base class of polymorphic records. If a member is a std::shared_ptr to a base class, "$type" in the JSON names the
// actual class.
class IECSSerializeable {
public:
    virtual ~IECSSerializeable() = default;
    virtual void Describe(Members& m) = 0;
};

class Members {
public:
    virtual ~Members() = default;

    template <class T>
    Members& operator()(std::string_view name, T& member) {
        if (Enter(name)) {
            Value(member);
            Leave();
        }
        return *this;
    }

    // These functions are for a Describe() that does more than list the members.
    virtual bool Reading() const = 0;
    virtual void Fail(std::string_view why) = 0;  // Makes the whole read fail.
    virtual void Value(bool& v) = 0;              // Reads or writes the current value.
    virtual void Value(std::int32_t& v) = 0;
    virtual void Value(std::int64_t& v) = 0;
    virtual void Value(std::uint64_t& v) = 0;
    virtual void Value(float& v) = 0;
    virtual void Value(double& v) = 0;
    virtual void Value(std::string& v) = 0;
    virtual void Value(Json& v) = 0;                // Any JSON value.
    virtual bool Enter(std::string_view name) = 0;  // When reading: false if missing or null.
    virtual void Leave() = 0;
    virtual void OpenObject() = 0;  // Call Close() after the members.
    // `size` is used only for writing. Returns the number of items.
    virtual std::size_t OpenList(std::size_t size) = 0;
    virtual std::string EnterItem(std::size_t index) = 0;  // In an object, returns the member's name.
    virtual std::size_t Size() = 0;                        // Number of members in the object that is read.
    virtual void Close() = 0;

    template <class T>
    void Value(T& v) {
        if constexpr (std::is_enum_v<T>) {
            auto number = static_cast<std::int64_t>(v);
            if (!Named(kEnumNames<T>, number)) Value(number);
            v = static_cast<T>(number);
        } else if constexpr (std::is_integral_v<T>) {  // Types without an overload above, such as std::int16_t.
            auto wide = static_cast<std::int64_t>(v);
            Value(wide);
            if (std::in_range<T>(wide)) v = static_cast<T>(wide);
            else Fail("the number is too large");
        } else if constexpr (requires { v.Deserialize(std::string_view()); }) {
            std::string text = Reading() ? std::string() : v.Serialize();
            Value(text);
            if (Reading() && !v.Deserialize(text)) Fail("unreadable: " + text);
        } else {
            OpenObject();
            v.Describe(*this);
            Close();
        }
    }
    template <class T>
    void Value(std::optional<T>& v) {
        if (Reading()) v = Nothing() ? std::nullopt : std::optional<T>(std::in_place);
        if (v) Value(*v);
        else if (!Reading()) Nothing();
    }
    template <class T>
    void Value(std::vector<T>& list) {
        const std::size_t size = OpenList(list.size());
        if (Reading()) {
            list.clear();
            list.resize(size);
        }
        for (std::size_t i = 0; i < size; ++i) {
            EnterItem(i);
            Value(list[i]);
            Leave();
        }
        Close();
    }
    template <class K, class V>
    void Value(OrderedMap<K, V>& map) {
        OpenObject();
        if (Reading()) {
            map.clear();
            for (std::size_t i = 0, size = Size(); i < size; ++i) {
                const std::string name = EnterItem(i);
                V value{};
                Value(value);
                Leave();
                K key{};
                if (KeyFrom(name, key)) map.emplace(std::move(key), std::move(value));
                else Fail("invalid key: " + name);
            }
        } else {
            for (auto& [key, value] : map)
                if (Enter(KeyText(key))) {
                    Value(value);
                    Leave();
                }
        }
        Close();
    }
    template <class T>
    void Value(std::shared_ptr<T>& v) {
        if ((Reading() || !v) && Nothing()) return v.reset();
        OpenObject();
        if (Reading()) v = MakeRecord<T>();
        else if constexpr (std::derived_from<T, IECSSerializeable>) WriteKind(*v);
        if (v) v->Describe(*this);
        Close();
    }

protected:
    virtual bool Nothing() = 0;  // Writing: writes null. Reading: true if the value is null.
    // For enums. If the value that is read is a string, sets `which` to its index in `names` and returns true.
    virtual bool Named(std::span<const std::string_view> names, std::int64_t& which) = 0;

private:
    std::shared_ptr<IECSSerializeable> MakeKind();  // Creates the class that "$type" names. Null if unknown.
    void WriteKind(const IECSSerializeable& record);
    template <class T>
    std::shared_ptr<T> MakeRecord() {
        if constexpr (std::derived_from<T, IECSSerializeable>)
            if (Enter("$type")) {
                Leave();
                auto record = std::dynamic_pointer_cast<T>(MakeKind());
                if (!record) Fail("$type names no class that is allowed here");
                return record;
            }
        if constexpr (std::is_abstract_v<T>) {
            Fail("$type is missing");
            return nullptr;
        } else if constexpr (std::derived_from<T, Object>) return New<T>();
        else return std::make_shared<T>();
    }
    static bool KeyFrom(const std::string& name, std::string& key) {
        key = name;
        return true;
    }
    static bool KeyFrom(const std::string& name, std::int32_t& key);
    static std::string KeyText(const std::string& key) { return key; }
    static std::string KeyText(std::int32_t key) { return std::to_string(key); }
};

// The table of classes that files can name, by "$type" or as parts of saves. Files can't create other classes. To
// register a class, write one line in its .cpp:
//     static const InRecords<StoryQuestEntity> registered("StoryQuestEntity");
// If two classes have the same name, the program ends at its start. A class with `stand_in` is used only if no other
// class has its name: it keeps saved data that this version of the game doesn't use.
class RecordKinds {
public:
    using Make = std::shared_ptr<IECSSerializeable> (*)();
    static void Add(std::string_view name, const std::type_info& type, Make make, bool stand_in = false);
    static std::shared_ptr<IECSSerializeable> New(std::string_view name);  // Null if the name is unknown.
    static std::string_view NameOf(const IECSSerializeable& record);       // Empty if the class isn't registered.
    static std::vector<std::string> Names();                               // For tests. In alphabetical order.
};
template <class T>
struct InRecords {
    explicit InRecords(std::string_view name, bool stand_in = false) {
        RecordKinds::Add(
            name, typeid(T),
            +[]() -> std::shared_ptr<IECSSerializeable> {
                if constexpr (std::derived_from<T, Object>) return ::New<T>();
                else return std::make_shared<T>();
            },
            stand_in);
    }
};

using ReadResult = tl::expected<void, std::string>;  // On failure: the error and its place.

namespace detail {
class Described {  // A reference to a value of any type. Keeps ReadJson and WriteJson out of this header.
public:
    template <class T>
    explicit Described(T& v)
        : value_(&v), describe_([](Members& m, void* value) { m.Value(*static_cast<T*>(value)); }) {}
    void operator()(Members& m) const { describe_(m, value_); }

private:
    void* value_;
    void (*describe_)(Members&, void*);
};
ReadResult ReadJson(const Json& from, Described to);
ReadResult ReadText(std::string_view from, Described to);
void WriteJson(Described from, Json& to);
}  // namespace detail

template <class T>
ReadResult ReadRecord(const Json& from, T& to) {
    return detail::ReadJson(from, detail::Described(to));
}
template <class T>
ReadResult ParseRecord(std::string_view json, T& to) {
    return detail::ReadText(json, detail::Described(to));
}
template <class T>
void WriteRecord(T& from, Json& to) {
    detail::WriteJson(detail::Described(from), to);
}

// Repairs a stored record in which only a few values can't be read, for example because of an unknown "$type". Removes
// these values from `record`, the JSON of the class `kind` (see RecordKinds), and logs each of them. If the value is
// inside a list, the whole item of the list is removed. Other members get their default when the record is read.
// Returns false if `record` can't be repaired.
bool RemoveUnreadable(Json& record, const std::string& kind);
