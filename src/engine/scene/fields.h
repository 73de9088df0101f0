// Templates: JSON files that describe views, windows and effects as trees of objects with behaviours. The class of a
// behaviour lists the fields and handlers that templates can use:
//
//     void QuestWindowView::Describe(Fields<QuestWindowView>& f) {
//         f.Field("fade", &QuestWindowView::fade)
//             .Bind("#title", &QuestWindowView::title)  // Sets Handle<Label> title to the label of "#title".
//             .Handler("OnClickClaim", &QuestWindowView::OnClickClaim);
//     }
//     static const InTemplates<QuestWindowView, PopupView> registered("QuestWindowView");
//
//     {"extends": "popup", "QuestWindowView": {"fade": 0.3},
//      "children": {"claim": {"Button": {"OnClick": "QuestWindowView.OnClickClaim"}}}}
//
// Types of fields:
// - plain values
// - enums, written as the name of the value
// - Handles, written as the path of an object
// - records: structs with a Describe of their own
// - lists and maps of the types above
// - std::shared_ptr<const Record>: a record that all copies of a template share
// - Signals, written as "Class.Method" or ["Class.Method", argument]. The Signal calls the nearest behaviour of that
// class, on this object or a parent.
//
// In JSON, an object contains its behaviours by class name. It can also have "children", "on", "layer", "position",
// "turn" (rotation) and "scale". The top object can have a "name"; default: the template's name.
// "extends" names another template to start from. The values of this object are merged into that template: null removes
// an entry, and a list replaces the whole old list.
//
// A path starts at the object that has the field:
// - "." is the object itself.
// - "panel/title" is the child "title" of the child "panel".
// - "/panel" is a child of the top object.
// - "#title" is the nearest object with the name "#title". The search begins with the object and its descendants, then
// goes on with its parent and the parent's descendants, and so on.
#pragma once
#include <typeindex>
#include "engine/scene/field_kinds.h"

template <class T>
class Fields {
public:
    explicit Fields(fields::List& l, std::vector<fields::Handler>* h = nullptr) : list_(l), handlers_(h) {}

    template <class B, class M>
        requires(!std::is_function_v<M>)
    Fields& Field(const char* name, M B::* m) {
        return Put<M>(name, m, fields::FieldInfo::Plain);
    }
    template <class B, class P>
    Fields& Bind(const char* part, Handle<P> B::* m) {
        return Put<Handle<P>>(part, m, fields::FieldInfo::Bound);
    }
    // Like Bind(), but the Handle stays null if the template has no such object.
    template <class B, class P>
    Fields& BindIfAny(const char* part, Handle<P> B::* m) {
        return Put<Handle<P>>(part, m, fields::FieldInfo::BoundIfAny);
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
                                  fields::KindOf<std::remove_cvref_t<A>>::kind.read(&a, j, {b.Owner()});
                                  (static_cast<T&>(b).*m)(a);
                              }});
        return *this;
    }

private:
    template <class M, class P>
    Fields& Put(const char* name, P m, decltype(fields::FieldInfo::how) how) {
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
    fields::List list;  // Without inherited fields: for those, see the list of Base().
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

// Reads each template once, keeps it and copies it. For an invalid template, Get and Copy return null, and the log
// names the file and the place of the error.
class Templates {
public:
    // Set this to a function that returns the JSON of a template. It must throw an exception if there is no such
    // template.
    std::function<Json(const std::string& name)> read;

    SceneObject* Get(const std::string& name);
    std::shared_ptr<SceneObject> Copy(const std::string& name);

    // Copies any object whose behaviours are template classes, even one in the scene, with the present values of its
    // fields. Handles and Signals that refer to parts of `from` refer to the corresponding parts of the copy.
    static std::shared_ptr<SceneObject> Copy(SceneObject& from);

private:
    OrderedMap<std::string, std::shared_ptr<SceneObject>> built_;
};
