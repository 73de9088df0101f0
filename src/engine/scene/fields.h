// Templates: views, windows and effects as data. A class lists its fields, parts and handlers once, and every template
// may then use them:
//
//     void QuestWindowView::Describe(Fields<QuestWindowView>& f) {
//         f.Field("fade", &QuestWindowView::fade)
//             .Bind("#title", &QuestWindowView::title)  // Handle<Label> title: the part of that name
//             .Handler("OnClickClaim", &QuestWindowView::OnClickClaim);
//     }
//     static const InTemplates<QuestWindowView, PopupView> registered("QuestWindowView");
//
//     {"extends": "popup", "QuestWindowView": {"fade": 0.3},
//      "children": {"claim": {"Button": {"OnClick": "QuestWindowView.OnClickClaim"}}}}
//
// A field is a plain value, an enum by the name of its value, a Handle by the path of a part, a Signal, a record with a
// Describe of its own, a list or a map by name of any of them, or a std::shared_ptr<const Record> that all copies
// share.
//
// In the file stand classes with their fields, "children" by name, and of the object itself "on", "layer", "position",
// "turn" and "scale"; at the top "name", when it shall not be the template's. "extends" names a template to start from:
// objects merge, null removes, lists are replaced. Paths: "panel/title" from here, "/panel" from the top, "." here;
// "#title" is the nearest part of that name: below here, or else below the next parent, and so on. An event takes
// "Class.Method" or ["Class.Method", value], found from the object upwards.
#pragma once
#include <typeindex>
#include "engine/scene/field_kinds.h"

template <class T>
class Fields {
public:
    explicit Fields(fields::List& l, std::vector<fields::Handler>* h = nullptr) : list_(l), handlers_(h) {}

    template <class B, class M>
    requires(!std::is_function_v<M>) Fields& Field(const char* name, M B::*m) {
        return Put<M>(name, m, fields::One::Plain);
    }
    template <class B, class P>
    Fields& Bind(const char* part, Handle<P> B::*m) {
        return Put<Handle<P>>(part, m, fields::One::Bound);
    }
    template <class B, class P>
    Fields& BindIfAny(const char* part, Handle<P> B::*m) {
        return Put<Handle<P>>(part, m, fields::One::BoundIfAny);
    }

    template <class B>
    Fields& Handler(const char* name, void (B::*m)()) {
        handlers_->push_back({name, [m](Behaviour& b, const Json&) { (static_cast<T&>(b).*m)(); }});
        return *this;
    }
    template <class B, class A>
    Fields& Handler(const char* name, void (B::*m)(A)) {
        handlers_->push_back({name, [m](Behaviour& b, const Json& j) {
                                  std::remove_cvref_t<A> a{};
                                  fields::KindOf<std::remove_cvref_t<A>>::kind.read(&a, j, {b.Where()});
                                  (static_cast<T&>(b).*m)(a);
                              }});
        return *this;
    }

private:
    template <class M, class P>
    Fields& Put(const char* name, P m, decltype(fields::One::how) how) {
        list_.all.push_back({name, At(m), &fields::KindOf<M>::kind, how});
        return *this;
    }
    template <class M>
    static std::ptrdiff_t At(M m) {
        alignas(T) static std::byte room[sizeof(T)];
        T* t = reinterpret_cast<T*>(room);
        const void* start = t;
        if constexpr (std::derived_from<T, Behaviour>) start = static_cast<Behaviour*>(t);
        return reinterpret_cast<std::byte*>(&(t->*m)) - static_cast<const std::byte*>(start);
    }
    fields::List& list_;
    std::vector<fields::Handler>* handlers_;
};

class TemplateClass {
public:
    using Make = std::shared_ptr<Behaviour> (*)();
    using Is = bool (*)(const Behaviour&);
    TemplateClass(const char* name, std::type_index type, std::type_index base, Make make, Is is);
    const TemplateClass* Base() const;

    std::string name;
    Make make;
    Is is;
    fields::List list;  // its own; what it shares with its base stands there
    std::vector<fields::Handler> handlers;

private:
    std::type_index base_;
};

template <class T, class Base = Behaviour>
class InTemplates {
public:
    explicit InTemplates(const char* name)
        : class_(
              name, typeid(T), typeid(Base), +[]() -> std::shared_ptr<Behaviour> { return New<T>(); },
              +[](const Behaviour& b) { return dynamic_cast<const T*>(&b) != nullptr; }) {
        static_assert(std::derived_from<T, Base>);
        Fields<T> f(class_.list, &class_.handlers);
        T::Describe(f);
    }

private:
    TemplateClass class_;
};

// Keeps each template as read, and copies it. A broken one is none, never half made, with one line in the log that
// names the file and the place.
class Templates {
public:
    std::function<Json(const std::string& name)> read;  // throws where there is nothing to read

    SceneObject* Get(const std::string& name);
    std::shared_ptr<SceneObject> Copy(const std::string& name);

    // Of a live object too: with its listed fields as they are now. What pointed into it points into the copy.
    static std::shared_ptr<SceneObject> Copy(SceneObject& from);

private:
    OrderedMap<std::string, std::shared_ptr<SceneObject>> built_;
};
