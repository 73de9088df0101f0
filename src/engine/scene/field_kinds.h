// Reads and copies the fields of templates: KindOf<T> does this for members of the type T. To describe a class, only
// fields.h is needed. If templates need a new type that is neither an enum nor a record, such as Color, declare
// Read(const Json&, Type&) beside the type.
#pragma once
#include <array>
#include <functional>
#include <optional>
#include <span>
#include <stdexcept>
#include <type_traits>
#include "engine/base/ease.h"
#include "engine/base/enum_names.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/scene.h"

struct TemplateError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

template <class T>
class Fields;

namespace fields {
struct Reading {
    SceneObject* here;  // The object whose field is read. Paths start at this object. Null outside templates.
};
struct CopiedObjects {
    std::vector<std::shared_ptr<Object>> of;  // The copies. The index of a copy is the `copy_index` of its original.
};

struct Handler {
    std::string name;
    std::function<void(Behaviour&, const Json&)> call;
};
// How to read, copy and connect members of one type.
struct Kind {
    void (*read)(void* member, const Json&, const Reading&);
    void (*copy)(const void* from, void* to, const CopiedObjects&);
    void (*connect)(void* signal, Behaviour& target, const Handler&,
                    const std::shared_ptr<const Json>& value) = nullptr;
    int numbers = 0;  // Number of floats that an animation clip can change.
};
struct FieldInfo {
    std::string name;
    std::ptrdiff_t at;  // Offset in bytes from the Behaviour or record.
    const Kind* kind;
    enum { Plain, Bound, BoundIfAny } how = Plain;
};
struct List {
    std::vector<FieldInfo> all;
};

// Finds an object by its path (see fields.h), which starts at `here`. Returns null if there is no such object.
SceneObject* FindObject(SceneObject& here, std::string_view path);

// The floats of a behaviour's field, for animation clips. `field` is "Class.field"; FindNumbers throws a TemplateError
// if there is no such field, or if it isn't made of floats.
struct Numbers {
    Behaviour* owner;
    float* first;
    int count;
};
Numbers FindNumbers(const SceneObject& part, std::string_view field);

void Read(const Json&, bool&);
void Read(const Json&, int&);
void Read(const Json&, float&);
void Read(const Json&, double&);
void Read(const Json&, std::string&);
void Read(const Json&, Vec2&);      // Written as [x, y].
void Read(const Json&, Vec3&);      // Written as [x, y] or [x, y, z].
void Read(const Json&, Color&);     // Written as "#RRGGBB", see Color::From.
void Read(const Json&, Ease::Fn&);  // Written as the name of the function, such as "OutBack".

// The C++ templates below access Json through these functions, since this header has only a forward declaration of
// Json.
std::size_t Length(const Json&);
const Json& At(const Json&, std::size_t);
void EachMember(const Json&, const std::function<void(const std::string&, const Json&)>&);
int ReadName(const Json&, std::span<const std::string_view> names);
void ReadRecord(const List&, void*, const Json&, const Reading&);
void CopyRecord(const List&, const void*, void*, const CopiedObjects&);
Object* FindPart(const Json& path, const Reading&, Object* (*part)(SceneObject&), const std::type_info&);
// Returns the copy of an object, or the object itself if it wasn't copied.
Object* CopyOf(Object*, const CopiedObjects&);
void Call(const Handler&, Behaviour&, const std::shared_ptr<const Json>& value, const bool*, const int*,
          const std::string*);

template <class R>
const List& RecordOf() {
    static const List list = [] {
        List l;
        Fields<R> f(l);
        R::Describe(f);
        return l;
    }();
    return list;
}
template <class M>
constexpr int kNumbers = std::same_as<M, float>   ? 1
                         : std::same_as<M, Vec2>  ? 2
                         : std::same_as<M, Vec3>  ? 3
                         : std::same_as<M, Color> ? 4
                                                  : 0;

// Plain values, enums and records.
template <class M>
struct KindOf {
    static constexpr bool kRecord = requires(Fields<M>& f) { M::Describe(f); };
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        if constexpr (kRecord) ReadRecord(RecordOf<M>(), m, j, r);
        else if constexpr (std::is_enum_v<M>) *static_cast<M*>(m) = static_cast<M>(ReadName(j, kEnumNames<M>));
        else Read(j, *static_cast<M*>(m));
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects& t) {
        if constexpr (kRecord) CopyRecord(RecordOf<M>(), a, b, t);
        else *static_cast<M*>(b) = *static_cast<const M*>(a);
    }
    static constexpr Kind kind{ReadIt, CopyIt, nullptr, kNumbers<M>};
};

// Handles: written as the path of an object in the template.
template <class P>
struct KindOf<Handle<P>> {
    static Object* Part(SceneObject& o) {
        if constexpr (std::same_as<P, SceneObject>) return &o;
        else return o.Get<P>();
    }
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        *static_cast<Handle<P>*>(m) = static_cast<P*>(FindPart(j, r, Part, typeid(P)));
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects& t) {
        P* p = static_cast<const Handle<P>*>(a)->Get();
        *static_cast<Handle<P>*>(b) = p ? static_cast<P*>(CopyOf(p, t)) : nullptr;
    }
    static constexpr Kind kind{ReadIt, CopyIt};
};

template <class E>
struct KindOf<std::vector<E>> {
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        auto& list = *static_cast<std::vector<E>*>(m);
        list.clear();
        list.resize(Length(j));
        for (std::size_t i = 0; i < list.size(); ++i) KindOf<E>::kind.read(&list[i], At(j, i), r);
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects& t) {
        auto& from = *static_cast<const std::vector<E>*>(a);
        auto& to = *static_cast<std::vector<E>*>(b);
        to.clear();
        to.resize(from.size());
        for (std::size_t i = 0; i < to.size(); ++i) KindOf<E>::kind.copy(&from[i], &to[i], t);
    }
    static constexpr Kind kind{ReadIt, CopyIt};
};

template <class E>
struct KindOf<std::optional<E>> {
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        KindOf<E>::kind.read(&static_cast<std::optional<E>*>(m)->emplace(), j, r);
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects&) {
        *static_cast<std::optional<E>*>(b) = *static_cast<const std::optional<E>*>(a);
    }
    static constexpr Kind kind{ReadIt, CopyIt};
};

// Maps: written as a JSON object, so that a template can change single entries of the template that it extends.
template <class E>
struct KindOf<OrderedMap<std::string, E>> {
    using Map = OrderedMap<std::string, E>;
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        auto& map = *static_cast<Map*>(m);
        map.clear();
        EachMember(j, [&](const std::string& name, const Json& value) { KindOf<E>::kind.read(&map[name], value, r); });
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects& t) {
        auto& to = *static_cast<Map*>(b);
        to.clear();
        for (auto& [name, value] : *static_cast<const Map*>(a)) KindOf<E>::kind.copy(&value, &to[name], t);
    }
    static constexpr Kind kind{ReadIt, CopyIt};
};

// Shared records: read once for all copies of the template.
template <class R>
struct KindOf<std::shared_ptr<const R>> {
    using Shared = std::shared_ptr<const R>;
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        auto record = std::make_shared<R>();
        KindOf<R>::kind.read(record.get(), j, r);
        *static_cast<Shared*>(m) = std::move(record);
    }
    static void CopyIt(const void* a, void* b, const CopiedObjects&) {
        *static_cast<Shared*>(b) = *static_cast<const Shared*>(a);
    }
    static constexpr Kind kind{ReadIt, CopyIt};
};

// Reads JSON outside of templates: a plain value, a record, or a list of these. Throws an exception if `j` is invalid.
template <class T>
T As(const Json& j) {
    T value;
    KindOf<T>::kind.read(&value, j, {nullptr});
    return value;
}

// Signals have no value to read or copy. Templates and their copies connect them by Connect(), see Behaviour::wires.
template <class... A>
struct KindOf<Signal<A...>> {
    static void ReadIt(void*, const Json&, const Reading&) {}
    static void CopyIt(const void*, void*, const CopiedObjects&) {}
    template <class V>
    static const V* First(const A&... a) {
        const V* found = nullptr;
        (
            [&] {
                if constexpr (std::same_as<A, V>)
                    if (!found) found = &a;
            }(),
            ...);
        return found;
    }
    static void Connect(void* s, Behaviour& target, const Handler& h, const std::shared_ptr<const Json>& value) {
        static_cast<Signal<A...>*>(s)->Connect(&target, [&target, &h, value](const A&... a) {
            Call(h, target, value, First<bool>(a...), First<int>(a...), First<std::string>(a...));
        });
    }
    static constexpr Kind kind{ReadIt, CopyIt, Connect};
};
}  // namespace fields
