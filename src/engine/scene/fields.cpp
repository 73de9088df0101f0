#include "engine/scene/fields.h"
#include <map>
#include <unordered_map>
#include "engine/base/json.h"

// ---- classes

namespace {
std::map<std::string, TemplateClass*, std::less<>>& ByName() {
    static std::map<std::string, TemplateClass*, std::less<>> all;
    return all;
}
std::unordered_map<std::type_index, TemplateClass*>& ByType() {
    static std::unordered_map<std::type_index, TemplateClass*> all;
    return all;
}
const TemplateClass& ClassOf(const Behaviour& b) {
    const auto c = ByType().find(typeid(b));
    if (c == ByType().end())
        throw std::logic_error(ClassName(typeid(b)) + " can't be copied: it isn't registered with InTemplates");
    return *c->second;
}
const TemplateClass& ClassNamed(std::string_view name) {
    const auto c = ByName().find(name);
    if (c == ByName().end()) throw TemplateError("there is no class " + std::string(name));
    return *c->second;
}
const fields::FieldInfo& FieldNamed(const TemplateClass& of, std::string_view name) {
    for (auto* c = &of; c; c = c->Base())
        for (auto& f : c->list.all)
            if (f.how == fields::FieldInfo::Plain && f.name == name) return f;
    throw TemplateError("there is no field '" + std::string(name) + "'");
}
const fields::Handler& HandlerNamed(const TemplateClass& of, std::string_view name) {
    for (auto* c = &of; c; c = c->Base())
        for (auto& h : c->handlers)
            if (h.name == name) return h;
    throw TemplateError("there is no handler '" + std::string(name) + "'");
}
void* Member(Behaviour& b, const fields::FieldInfo& f) { return reinterpret_cast<std::byte*>(&b) + f.at; }

SceneObject* Named(SceneObject& o, std::string_view name) {
    if (o.name == name) return &o;
    for (auto& c : o.Children())
        if (auto* found = Named(*c, name)) return found;
    return nullptr;
}
}  // namespace

TemplateClass::TemplateClass(const char* n, std::type_index type, std::type_index base, Make m, Is i)
    : name(n), make(m), is(i), base_(base) {
    if (!ByName().emplace(name, this).second) {
        std::fprintf(stderr, "two template classes named %s\n", n);
        std::abort();
    }
    ByType().emplace(type, this);
}
const TemplateClass* TemplateClass::Base() const {
    const auto c = ByType().find(base_);
    return c == ByType().end() ? nullptr : c->second;
}

// ---- reading field values

namespace fields {
void Read(const Json& j, bool& v) { j.get_to(v); }
void Read(const Json& j, int& v) {
    if (!j.is_number_integer() || j != j.get<int>()) throw TemplateError("must be a whole number, not " + j.dump());
    j.get_to(v);
}
void Read(const Json& j, float& v) { j.get_to(v); }
void Read(const Json& j, double& v) { j.get_to(v); }
void Read(const Json& j, std::string& v) { j.get_to(v); }
void Read(const Json& j, Vec2& v) {
    if (!j.is_array() || j.size() != 2) throw TemplateError("must be [x, y]");
    v = {j[0].get<float>(), j[1].get<float>()};
}
void Read(const Json& j, Vec3& v) {
    if (!j.is_array() || j.size() < 2 || j.size() > 3) throw TemplateError("must be [x, y, z]");
    v = {j[0].get<float>(), j[1].get<float>(), j.size() > 2 ? j[2].get<float>() : 0};
}
void Read(const Json& j, Color& v) {
    const auto color = Color::From(j.get_ref<const std::string&>());
    if (!color) throw TemplateError("must be \"#RRGGBB\"");
    v = *color;
}
void Read(const Json& j, Ease::Fn& v) {
    const auto& name = j.get_ref<const std::string&>();
    v = Ease::Named(name);
    if (!v) throw TemplateError("there is no ease '" + name + "'");
}

std::size_t Length(const Json& j) {
    if (!j.is_array()) throw TemplateError("must be a list");
    return j.size();
}
const Json& At(const Json& j, std::size_t i) { return j[i]; }
void EachMember(const Json& j, const std::function<void(const std::string&, const Json&)>& f) {
    if (!j.is_object()) throw TemplateError("must be an object with named values");
    for (auto& [name, value] : j.items()) f(name, value);
}

int ReadName(const Json& j, std::span<const std::string_view> names) {
    std::string all;
    for (int i = 0; i < std::ssize(names); ++i) {
        const auto name = names[static_cast<std::size_t>(i)];
        if (name.empty()) continue;
        if (j == name || j == i) return i;
        all += (all.empty() ? "" : ", ") + std::string(name);
    }
    throw TemplateError("must be one of " + all + ", not " + j.dump());
}

void ReadRecord(const List& list, void* record, const Json& j, const Reading& r) {
    EachMember(j, [&](const std::string& name, const Json& value) {
        const auto f = std::ranges::find(list.all, name, &FieldInfo::name);
        if (f == list.all.end()) throw TemplateError("there is no field '" + name + "'");
        try {
            f->kind->read(static_cast<std::byte*>(record) + f->at, value, r);
        } catch (const std::exception& e) { throw TemplateError(name + ": " + e.what()); }
    });
}
void CopyRecord(const List& list, const void* a, void* b, const CopiedObjects& t) {
    for (auto& f : list.all)
        f.kind->copy(static_cast<const std::byte*>(a) + f.at, static_cast<std::byte*>(b) + f.at, t);
}

SceneObject* FindObject(SceneObject& here, std::string_view path) {
    if (path == ".") return &here;
    if (path.starts_with('#')) {
        for (auto* o = &here; o; o = o->Parent())
            if (auto* found = Named(*o, path)) return found;
        return nullptr;
    }
    if (!path.starts_with('/')) return here.Find(path);
    auto* top = &here;
    while (top->Parent()) top = top->Parent();
    return top->Find(path.substr(1));
}
Object* FindPart(const Json& path, const Reading& r, Object* (*part)(SceneObject&), const std::type_info& type) {
    const auto& text = path.get_ref<const std::string&>();
    auto* o = FindObject(*r.here, text);
    if (!o) throw TemplateError("there is no object '" + text + "'");
    if (auto* p = part(*o)) return p;
    throw TemplateError("'" + text + "' has no " + ClassName(type));
}
Object* CopyOf(Object* o, const CopiedObjects& t) {
    return o->copy_list == t.of.data() ? t.of[o->copy_index].get() : o;
}

void Call(const Handler& h, Behaviour& target, const std::shared_ptr<const Json>& value, const bool* b, const int* i,
          const std::string* s) {
    h.call(target, value ? *value : b ? Json(*b) : i ? Json(*i) : s ? Json(*s) : Json());
}

Numbers FindNumbers(const SceneObject& part, std::string_view field) {
    const auto dot = field.find('.');
    if (dot == field.npos) throw TemplateError("must be \"Class.field\", not '" + std::string(field) + "'");
    const TemplateClass& c = ClassNamed(field.substr(0, dot));
    const FieldInfo& f = FieldNamed(c, field.substr(dot + 1));
    if (f.kind->numbers == 0)
        throw TemplateError("'" + std::string(field) + "' can't be animated: it isn't a number, position or colour");
    for (auto& b : part.Behaviours())
        if (c.is(*b)) return {b.get(), static_cast<float*>(Member(*b, f)), f.kind->numbers};
    throw TemplateError("'" + part.name + "' has no " + c.name);
}
}  // namespace fields

// ---- reading templates

namespace {
class Reader {
public:
    explicit Reader(const std::function<Json(const std::string&)>& read) : read_(read) {}

    std::shared_ptr<SceneObject> Read(const std::string& name) {
        const Json j = Extended(read_(name), 0);
        auto root = Build(j, name, "", 0);
        Fill(j, *root, "");
        return root;
    }

private:
    static bool IsClass(const std::string& key) { return key[0] >= 'A' && key[0] <= 'Z'; }
    // Runs `f`. If it throws an exception, adds `place` to the message.
    template <class F>
    static void At(const std::string& place, F f) {
        try {
            f();
        } catch (const std::exception& e) { throw TemplateError(place + ": " + e.what()); }
    }

    // Merges `j` into the template named by its "extends", if any. Does the same for the children of `j`.
    Json Extended(Json j, int depth) {
        if (depth > 16) throw TemplateError("it extends itself");
        if (j.contains("children"))
            for (auto& [name, child] : j["children"].items())
                if (child.is_object()) child = Extended(std::move(child), depth);
        if (!j.contains("extends")) return j;
        Json base = Extended(read_(j["extends"].get<std::string>()), depth + 1);
        j.erase("extends");
        base.merge_patch(j);
        return base;
    }

    // Creates all objects and behaviours. Fill() sets their fields later, as these may refer to any of the objects.
    static std::shared_ptr<SceneObject> Build(const Json& j, const std::string& name, const std::string& path,
                                              int layer) {
        auto o = New<SceneObject>(path.empty() ? j.value("name", name) : name);
        o->SetLayer(layer);
        for (auto& [key, value] : j.items())
            if (!IsClass(key) && key != "children" && key != "name")
                At(path + "/" + key, [&, &key = key, &value = value] { SetOwn(*o, key, value); });
        for (auto& [key, value] : j.items())
            if (IsClass(key)) At(path + "/", [&, &key = key] { o->Attach(ClassNamed(key).make()); });
        if (j.contains("children"))
            for (auto& [child, inner] : j["children"].items())
                o->AddChild(Build(inner, child, path + "/" + child, o->Layer()));
        return o;
    }
    static void SetOwn(SceneObject& o, const std::string& key, const Json& value) {
        if (key == "on") return o.SetActive(value.get<bool>());
        if (key == "layer") {
            const int layer = value.get<int>();
            if (layer < 0 || layer > 31) throw TemplateError("must be 0 to 31");
            return o.SetLayer(layer);
        }
        using Set = void (SceneObject::*)(const Vec3&);
        const Set set = key == "position" ? &SceneObject::SetPosition
                        : key == "turn"   ? &SceneObject::SetTurn
                        : key == "scale"  ? &SceneObject::SetScale
                                          : static_cast<Set>(nullptr);
        if (!set) throw TemplateError("objects have no such field");
        Vec3 v;
        fields::Read(value, v);
        (o.*set)(v);
    }

    static void Fill(const Json& j, SceneObject& o, const std::string& path) {
        std::size_t next = 0;
        for (auto& [key, value] : j.items()) {
            if (!IsClass(key)) continue;
            Behaviour& b = *o.Behaviours()[next++];
            At(path + "/" + key, [&, &value = value] { Fill(value, o, b); });
        }
        if (!j.contains("children")) return;
        next = 0;
        for (auto& [name, child] : j["children"].items()) Fill(child, *o.Children()[next++], path + "/" + name);
    }
    static void Fill(const Json& j, SceneObject& o, Behaviour& b) {
        const TemplateClass& c = ClassOf(b);
        const fields::Reading r{&o};
        fields::EachMember(j, [&](const std::string& name, const Json& value) {
            const fields::FieldInfo& f = FieldNamed(c, name);
            At(name, [&] {
                if (f.kind->connect) Wire(f, b, value, o);
                else f.kind->read(Member(b, f), value, r);
            });
        });
        for (auto* x = &c; x; x = x->Base())
            for (auto& f : x->list.all)
                if (f.how == fields::FieldInfo::Bound ||
                    (f.how == fields::FieldInfo::BoundIfAny && fields::FindObject(o, f.name)))
                    f.kind->read(Member(b, f), f.name, r);
        b.OnRead();
    }
    static void Wire(const fields::FieldInfo& f, Behaviour& b, const Json& value, SceneObject& here) {
        const auto text = (value.is_array() ? value.at(0) : value).get<std::string>();
        const auto dot = text.find('.');
        if (dot == text.npos) throw TemplateError("must be \"Class.Method\", not '" + text + "'");
        const TemplateClass& c = ClassNamed(text.substr(0, dot));
        Behaviour* target = nullptr;
        for (auto* o = &here; o && !target; o = o->Parent())
            for (auto& x : o->Behaviours())
                if (!target && c.is(*x)) target = x.get();
        if (!target) throw TemplateError("neither this object nor its parents have a " + c.name);
        const auto& handler = HandlerNamed(c, text.substr(dot + 1));
        auto argument = value.is_array() ? std::make_shared<const Json>(value.at(1)) : nullptr;
        f.kind->connect(Member(b, f), *target, handler, argument);
        b.wires.push_back({&f, target, &handler, std::move(argument)});
    }

    const std::function<Json(const std::string&)>& read_;
};
}  // namespace

SceneObject* Templates::Get(const std::string& name) {
    const auto known = built_.find(name);
    if (known != built_.end()) return known->second.get();
    try {
        return (built_[name] = Reader(read).Read(name)).get();
    } catch (const std::exception& e) {
        LogBook::Error("template " + name + ": " + e.what());
        return nullptr;
    }
}
std::shared_ptr<SceneObject> Templates::Copy(const std::string& name) {
    auto* o = Get(name);
    return o ? Copy(*o) : nullptr;
}

// ---- copying

namespace {
struct Pair {
    Behaviour *from, *to;
    const TemplateClass* of;
};

// Clears `copy_list` in the originals after copying. Otherwise these objects would count as copied if the list of a
// later copy got the same address.
struct Unmark {
    SceneObject& from;
    ~Unmark() {
        from.Each([](SceneObject& o) {
            o.copy_list = nullptr;
            for (auto& b : o.Behaviours()) b->copy_list = nullptr;
        });
    }
};

std::shared_ptr<SceneObject> CopyObjects(SceneObject& a, fields::CopiedObjects& copies, std::vector<Pair>& pairs) {
    const auto put = [&](Object& original, std::shared_ptr<Object> copied) {
        original.copy_index = static_cast<std::uint32_t>(copies.of.size());
        original.copy_list = copies.of.data();
        copies.of.push_back(std::move(copied));
    };
    auto b = New<SceneObject>(a.name);
    put(a, b);
    b->SetPosition(a.Position());
    b->SetTurn(a.Turn());
    b->SetScale(a.Scale());
    b->SetLayer(a.Layer());
    b->SetActive(a.IsOn());
    for (auto& x : a.Behaviours()) {
        const TemplateClass& c = ClassOf(*x);
        const auto y = c.make();
        pairs.push_back({x.get(), y.get(), &c});
        put(*x, y);
        b->Attach(y);
    }
    for (auto& c : a.Children()) b->AddChild(CopyObjects(*c, copies, pairs));
    return b;
}
}  // namespace

std::shared_ptr<SceneObject> Templates::Copy(SceneObject& from) {
    fields::CopiedObjects copies;
    std::vector<Pair> pairs;
    std::size_t n = 0;
    from.Each([&](SceneObject& o) { n += 1 + o.Behaviours().size(); });
    copies.of.reserve(n);  // Must not grow later: its address marks the originals (`copy_list`).
    pairs.reserve(n);
    const Unmark afterwards{from};
    auto root = CopyObjects(from, copies, pairs);
    for (auto& [a, b, of] : pairs) {
        for (auto* c = of; c; c = c->Base())
            for (auto& f : c->list.all) f.kind->copy(Member(*a, f), Member(*b, f), copies);
        for (auto& w : a->wires) {
            if (!w.target) continue;
            auto* target = static_cast<Behaviour*>(fields::CopyOf(&*w.target, copies));
            w.field->kind->connect(Member(*b, *w.field), *target, *w.handler, w.value);
            b->wires.push_back({w.field, target, w.handler, w.value});
        }
    }
    return root;
}
