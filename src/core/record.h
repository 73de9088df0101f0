// Records: plain values that stand as JSON in tables and saves. A record names its members once, for reading and
// writing alike:
//
//     struct ItemWeight {
//         std::string Uid;
//         int Weight = 0;
//         void Describe(Members& m) { m("Uid", Uid)("Weight", Weight); }
//     };
//
// A member is a number, a text, an enumeration (written as its number, read also by a value's name), a record, an
// optional, a list, an OrderedMap by text or number, or a shared_ptr to one of several kinds of record (see InRecords).
// A type with `std::string Serialize() const` and `bool Deserialize(std::string_view)` stands as one text.
// Reading: a member of the same name in other letter case serves as well, what is missing or null keeps its default,
// what nobody asks for is passed over, and what has the wrong form fails the whole read with its place, as in
// "[3].Weight: no whole number".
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

// A record of which there are several kinds: "$type" names the kind where only the base is known.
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

    // For records that need more than a list of their members.
    virtual bool Reading() const = 0;
    virtual void Fail(std::string_view why) = 0;  // the whole read fails
    virtual void Value(bool& v) = 0;              // the value that is being read or written
    virtual void Value(std::int32_t& v) = 0;
    virtual void Value(std::int64_t& v) = 0;
    virtual void Value(std::uint64_t& v) = 0;
    virtual void Value(float& v) = 0;
    virtual void Value(double& v) = 0;
    virtual void Value(std::string& v) = 0;
    virtual void Value(Json& v) = 0;                // whatever stands there
    virtual bool Enter(std::string_view name) = 0;  // false: nothing to read there
    virtual void Leave() = 0;
    virtual void OpenObject() = 0;                         // the value is an object; its members follow
    virtual std::size_t OpenList(std::size_t size) = 0;    // writing: `size` items follow; reading: that many there are
    virtual std::string EnterItem(std::size_t index) = 0;  // of a list, or of an object: then its name
    virtual std::size_t Size() = 0;                        // reading: of the object
    virtual void Close() = 0;

    template <class T>
    void Value(T& v) {
        if constexpr (std::is_enum_v<T>) {
            auto number = static_cast<std::int64_t>(v);
            if (!Named(kEnumNames<T>, number)) Value(number);
            v = static_cast<T>(number);
        } else if constexpr (std::is_integral_v<T>) {  // the narrow ones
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
                else Fail("no good key: " + name);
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
    virtual bool Nothing() = 0;  // writing: null, in place of a value; reading: does null stand there?
    // Reading: does a name stand there? Then it tells which of them.
    virtual bool Named(std::span<const std::string_view> names, std::int64_t& which) = 0;

private:
    std::shared_ptr<IECSSerializeable> MakeKind();  // by its "$type"; none when there is no such member or kind
    void WriteKind(const IECSSerializeable& record);
    template <class T>
    std::shared_ptr<T> MakeRecord() {
        if constexpr (std::derived_from<T, IECSSerializeable>)
            if (Enter("$type")) {
                Leave();
                auto record = std::dynamic_pointer_cast<T>(MakeKind());
                if (!record) Fail("$type names no kind of record that belongs here");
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

// Puts a class into the closed table from which names in files choose. One line in its .cpp:
//     static const InRecords<StoryQuestEntity> registered("StoryQuestEntity");
// Two classes of one name end the program at its start. A stand-in makes room for the class that it stands for.
class RecordKinds {
public:
    using Make = std::shared_ptr<IECSSerializeable> (*)();
    static void Add(std::string_view name, const std::type_info& type, Make make, bool stand_in = false);
    static std::shared_ptr<IECSSerializeable> New(std::string_view name);  // none for a name that is not in the table
    static std::string_view NameOf(const IECSSerializeable& record);       // empty for a class that is not in it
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

using ReadDone = tl::expected<void, std::string>;  // nothing, or what was wrong and where

namespace detail {
class Described {  // any value, seen through its members only
public:
    template <class T>
    explicit Described(T& v) : value_(&v), tell_([](Members& m, void* value) { m.Value(*static_cast<T*>(value)); }) {}
    void operator()(Members& m) const { tell_(m, value_); }

private:
    void* value_;
    void (*tell_)(Members&, void*);
};
ReadDone ReadJson(const Json& from, Described to);
ReadDone ReadText(std::string_view from, Described to);
void WriteJson(Described from, Json& to);
}  // namespace detail

template <class T>
ReadDone ReadRecord(const Json& from, T& to) {
    return detail::ReadJson(from, detail::Described(to));
}
template <class T>
ReadDone ParseRecord(std::string_view json, T& to) {
    return detail::ReadText(json, detail::Described(to));
}
template <class T>
void WriteRecord(T& from, Json& to) {
    detail::WriteJson(detail::Described(from), to);
}
