// Fields: what a class shows to templates, listed once. Light: no JSON is compiled into those who include it.
#pragma once
#include <type_traits>
#include <typeindex>
#include "engine/scene/scene.h"

struct TemplateError : std::runtime_error { using std::runtime_error::runtime_error; };

namespace fields {
struct Reading { SceneObject* here; SceneObject* root; };                       // where a path starts
struct Twins { std::vector<std::shared_ptr<Object>> of; };                     // original -> copy, by scratch
struct Ops {                                                                   // what one type of field can do
    void (*read)(void*, const Json&, const Reading&);
    void (*copy)(const void*, void*, const Twins&);
    void (*connect)(void*, Behaviour&, const struct Handler&, const std::shared_ptr<const Json>&) = nullptr;  // events only
};
struct Handler { std::string name; std::function<void(Behaviour&, const Json&)> call; };
struct One { std::string name; std::ptrdiff_t at; const Ops* ops; enum { Plain, Bound, BoundIfAny } kind = Plain; };

// Plain values: defined once, in fields.cpp.
void Read(const Json&, bool&); void Read(const Json&, int&); void Read(const Json&, float&); void Read(const Json&, double&); void Read(const Json&, std::string&);
void Read(const Json&, Vec2&); void Read(const Json&, Vec3&);  // [x, y] and [x, y, z]
void Read(const Json&, Color&);                                // "#RRGGBB", see Color::From
void Call(const Handler&, Behaviour&, const std::shared_ptr<const Json>& arg, const bool* b, const int* i, const std::string* s);
Object* FindPart(const Json&, const Reading&, Object* (*part)(SceneObject&), const char* (*name)());
Object* Twin(Object*, const Twins&);
std::size_t Length(const Json&);
const Json& At(const Json&, std::size_t);

struct List { std::vector<One> all; };
void ReadRecord(const List&, void*, const Json&, const Reading&);
void CopyRecord(const List&, const void*, void*, const Twins&);
}  // namespace fields

template <class T> class Fields;

namespace fields {
template <class R> const List& RecordOf();

template <class M> struct OpsOf {  // plain value or record
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        if constexpr (requires(Fields<M>& f) { M::Describe(f); }) ReadRecord(RecordOf<M>(), m, j, r);
        else if constexpr (std::is_enum_v<M>) { int n; Read(j, n); *static_cast<M*>(m) = static_cast<M>(n); }
        else Read(j, *static_cast<M*>(m));
    }
    static void CopyIt(const void* a, void* b, const Twins& t) {
        if constexpr (requires(Fields<M>& f) { M::Describe(f); }) CopyRecord(RecordOf<M>(), a, b, t);
        else *static_cast<M*>(b) = *static_cast<const M*>(a);
    }
    static constexpr Ops ops{ReadIt, CopyIt};
};
template <class P> struct OpsOf<Handle<P>> {
    static Object* Part(SceneObject& o) { if constexpr (std::same_as<P, SceneObject>) return &o; else return o.Get<P>(); }
    static const char* Name() { return typeid(P).name(); }
    static void ReadIt(void* m, const Json& j, const Reading& r) { *static_cast<Handle<P>*>(m) = static_cast<P*>(FindPart(j, r, Part, Name)); }
    static void CopyIt(const void* a, void* b, const Twins& t) {
        P* p = static_cast<const Handle<P>*>(a)->Get();
        *static_cast<Handle<P>*>(b) = p ? static_cast<P*>(Twin(p, t)) : nullptr;
    }
    static constexpr Ops ops{ReadIt, CopyIt};
};
template <class E> struct OpsOf<std::vector<E>> {
    static void ReadIt(void* m, const Json& j, const Reading& r) {
        auto& v = *static_cast<std::vector<E>*>(m);
        v.clear(); v.resize(Length(j));
        for (std::size_t i = 0; i < v.size(); ++i) OpsOf<E>::ops.read(&v[i], At(j, i), r);
    }
    static void CopyIt(const void* a, void* b, const Twins& t) {
        auto& from = *static_cast<const std::vector<E>*>(a); auto& to = *static_cast<std::vector<E>*>(b);
        to.clear(); to.resize(from.size());
        for (std::size_t i = 0; i < to.size(); ++i) OpsOf<E>::ops.copy(&from[i], &to[i], t);
    }
    static constexpr Ops ops{ReadIt, CopyIt};
};
template <class... A> struct OpsOf<Signal<A...>> {
    static void ReadIt(void*, const Json&, const Reading&) {}
    static void CopyIt(const void*, void*, const Twins&) {}
    template <class V> static const V* As(const A&... a) { const V* found = nullptr; ([&] { if constexpr (std::same_as<A, V>) if (!found) found = &a; }(), ...); return found; }
    static void Connect(void* s, Behaviour& target, const Handler& h, const std::shared_ptr<const Json>& arg) {
        static_cast<Signal<A...>*>(s)->Connect(&target, [&target, &h, arg](const A&... a) { Call(h, target, arg, As<bool>(a...), As<int>(a...), As<std::string>(a...)); });
    }
    static constexpr Ops ops{ReadIt, CopyIt, Connect};
};
}  // namespace fields

class TemplateClass {
public:
    TemplateClass(const char* name, std::type_index type, std::type_index base, std::shared_ptr<Behaviour> (*make)(), bool (*is)(const Behaviour&));
    std::string name;
    std::type_index base;
    std::shared_ptr<Behaviour> (*make)();
    bool (*is)(const Behaviour&);
    fields::List list;
    std::vector<fields::Handler> handlers;
};

template <class T>
class Fields {
public:
    explicit Fields(fields::List& l, std::vector<fields::Handler>* h = nullptr) : list_(l), handlers_(h) {}
    template <class B, class M> requires(!std::is_function_v<M>)
    Fields& Field(const char* name, M B::*m) { list_.all.push_back({name, At(m), &fields::OpsOf<M>::ops}); return *this; }
    template <class B, class P> Fields& Bind(const char* part, Handle<P> B::*m) { list_.all.push_back({part, At(m), &fields::OpsOf<Handle<P>>::ops, fields::One::Bound}); return *this; }
    template <class B, class P> Fields& BindIfAny(const char* part, Handle<P> B::*m) { list_.all.push_back({part, At(m), &fields::OpsOf<Handle<P>>::ops, fields::One::BoundIfAny}); return *this; }
    template <class B> Fields& Handler(const char* name, void (B::*m)()) {
        handlers_->push_back({name, [m](Behaviour& b, const Json&) { (static_cast<T&>(b).*m)(); }});
        return *this;
    }
    template <class B, class A> Fields& Handler(const char* name, void (B::*m)(A)) {
        handlers_->push_back({name, [m](Behaviour& b, const Json& j) { std::remove_cvref_t<A> a{}; fields::Read(j, a); (static_cast<T&>(b).*m)(a); }});
        return *this;
    }
private:
    template <class B, class M> static std::ptrdiff_t At(M B::*m) {  // from the Behaviour (or record) to the member
        alignas(T) static std::byte room[sizeof(T)];
        T* t = reinterpret_cast<T*>(room);
        const void* start = t;
        if constexpr (std::derived_from<T, Behaviour>) start = static_cast<Behaviour*>(t);
        return reinterpret_cast<std::byte*>(&(t->*m)) - static_cast<const std::byte*>(start);
    }
    fields::List& list_;
    std::vector<fields::Handler>* handlers_;
};
template <class R> const fields::List& fields::RecordOf() {
    static const List list = [] { List l; Fields<R> f(l); R::Describe(f); return l; }();
    return list;
}

template <class T, class Base = Behaviour>
class InTemplates {
public:
    explicit InTemplates(const char* name)
        : c_(name, typeid(T), typeid(Base), +[]() -> std::shared_ptr<Behaviour> { return New<T>(); }, +[](const Behaviour& b) { return dynamic_cast<const T*>(&b) != nullptr; }) {
        static_assert(std::derived_from<T, Base>);
        Fields<T> f(c_.list, &c_.handlers);
        T::Describe(f);
    }
private:
    TemplateClass c_;
};

class Templates {
public:
    std::function<Json(const std::string&)> read;
    SceneObject& Get(const std::string& name);
    ~Templates();
    std::shared_ptr<SceneObject> Copy(const std::string& name) { return Copy(Get(name)); }
    static std::shared_ptr<SceneObject> Copy(SceneObject& from);
private:
    OrderedMap<std::string, std::shared_ptr<SceneObject>, void, std::allocator<std::pair<const std::string, std::shared_ptr<SceneObject>>>>* built_ = nullptr;
};
