#include "engine/base/json.h"
#include "engine/scene/fields.h"
#include <map>

namespace {
auto& All() { static std::map<std::string, TemplateClass*, std::less<>> all; return all; }
auto& ByType() { static std::map<std::type_index, TemplateClass*> all; return all; }
const TemplateClass& Of(const Behaviour& b) { return *ByType().at(typeid(b)); }
const TemplateClass* BaseOf(const TemplateClass& c) { auto i = ByType().find(c.base); return i == ByType().end() ? nullptr : i->second; }
const fields::One* Find(const TemplateClass* c, const std::string& n) {
    for (; c; c = BaseOf(*c)) for (auto& f : c->list.all) if (f.kind == fields::One::Plain && f.name == n) return &f;
    return nullptr;
}
const fields::Handler* FindHandler(const TemplateClass* c, const std::string& n) {
    for (; c; c = BaseOf(*c)) for (auto& h : c->handlers) if (h.name == n) return &h;
    return nullptr;
}
std::byte* At(Behaviour& b, const fields::One& f) { return reinterpret_cast<std::byte*>(&b) + f.at; }
SceneObject* FindPath(const fields::Reading& r, const std::string& path) {
    if (path == ".") return r.here;
    if (path[0] == '#') { SceneObject* found = nullptr; r.root->Each([&](SceneObject& o) { if (!found && o.name == path) found = &o; }); return found; }
    SceneObject* o = r.here; std::size_t from = 0;
    if (path[0] == '/') { o = r.root; from = 1; }
    while (o && from <= path.size()) {
        const auto to = std::min(path.find('/', from), path.size());
        SceneObject* next = nullptr;
        for (auto& c : o->Children()) if (path.compare(from, to - from, c->name) == 0) { next = c.get(); break; }
        o = next; from = to + 1;
    }
    return o;
}
}  // namespace

TemplateClass::TemplateClass(const char* n, std::type_index type, std::type_index b, std::shared_ptr<Behaviour> (*m)(), bool (*i)(const Behaviour&)) : name(n), base(b), make(m), is(i) {
    if (!All().emplace(name, this).second) { std::fprintf(stderr, "two template classes named %s\n", n); std::abort(); }
    ByType().emplace(type, this);
}

namespace fields {
void Read(const Json& j, bool& v) { j.get_to(v); }
void Read(const Json& j, int& v) { if (!j.is_number_integer()) throw TemplateError("wants a whole number"); j.get_to(v); }
void Read(const Json& j, float& v) { j.get_to(v); }
void Read(const Json& j, double& v) { j.get_to(v); }
void Read(const Json& j, std::string& v) { j.get_to(v); }
void Read(const Json& j, Vec2& v) {
    if (!j.is_array() || j.size() != 2) throw TemplateError("wants [x, y]");
    v = {j[0].get<float>(), j[1].get<float>()};
}
void Read(const Json& j, Vec3& v) {
    if (!j.is_array() || j.size() < 2 || j.size() > 3) throw TemplateError("wants [x, y, z]");
    v = {j[0].get<float>(), j[1].get<float>(), j.size() > 2 ? j[2].get<float>() : 0};
}
void Read(const Json& j, Color& v) {
    const auto color = Color::From(j.get_ref<const std::string&>());
    if (!color) throw TemplateError("wants \"#RRGGBB\"");
    v = *color;
}
std::size_t Length(const Json& j) { if (!j.is_array()) throw TemplateError("wants a list"); return j.size(); }
const Json& At(const Json& j, std::size_t i) { return j[i]; }
void Call(const Handler& h, Behaviour& t, const std::shared_ptr<const Json>& arg, const bool* b, const int* i, const std::string* s) {
    h.call(t, arg ? *arg : b ? Json(*b) : i ? Json(*i) : s ? Json(*s) : Json());
}
Object* FindPart(const Json& j, const Reading& r, Object* (*part)(SceneObject&), const char* (*name)()) {
    auto* o = FindPath(r, j.get<std::string>());
    if (!o) throw TemplateError("no object '" + j.get<std::string>() + "'");
    if (auto* p = part(*o)) return p;
    throw TemplateError("'" + j.get<std::string>() + "' has no " + name());
}
Object* Twin(Object* o, const Twins& t) { return o->scratch_of == t.of.data() ? t.of[o->scratch].get() : o; }
void ReadRecord(const List& l, void* m, const Json& j, const Reading& r) {
    for (auto& [n, v] : j.items()) {
        auto f = std::find_if(l.all.begin(), l.all.end(), [&, &n = n](auto& f) { return f.name == n; });
        if (f == l.all.end()) throw TemplateError("no field '" + n + "'");
        f->ops->read(static_cast<std::byte*>(m) + f->at, v, r);
    }
}
void CopyRecord(const List& l, const void* a, void* b, const Twins& t) { for (auto& f : l.all) f.ops->copy(static_cast<const std::byte*>(a) + f.at, static_cast<std::byte*>(b) + f.at, t); }
}  // namespace fields

static std::shared_ptr<SceneObject> Double(SceneObject& a, fields::Twins& twins, std::vector<std::pair<Behaviour*, Behaviour*>>& pairs) {
    auto b = New<SceneObject>(a.name);
    auto put = [&](Object& o, std::shared_ptr<Object> t) { o.scratch = static_cast<std::uint32_t>(twins.of.size()); o.scratch_of = twins.of.data(); twins.of.push_back(std::move(t)); };
    put(a, b);
    b->SetPosition(a.Position());
    b->SetTurn(a.Turn());
    b->SetScale(a.Scale());
    b->SetLayer(a.Layer());
    b->SetActive(a.IsOn());
    for (auto& x : a.Behaviours()) { auto y = Of(*x).make(); b->Attach(y); put(*x, y); pairs.emplace_back(x.get(), y.get()); }
    for (auto& c : a.Children()) b->AddChild(Double(*c, twins, pairs));
    return b;
}
std::shared_ptr<SceneObject> Templates::Copy(SceneObject& from) {
    fields::Twins twins; std::vector<std::pair<Behaviour*, Behaviour*>> pairs; std::size_t n = 0;
    from.Each([&](SceneObject& o) { n += 1 + o.Behaviours().size(); });
    twins.of.reserve(n); pairs.reserve(n);
    auto root = Double(from, twins, pairs);
    for (auto& [a, b] : pairs) {
        for (auto* c = &Of(*a); c; c = BaseOf(*c)) for (auto& f : c->list.all) f.ops->copy(At(*a, f), At(*b, f), twins);
        for (auto& w : a->wires) if (auto* t = w.target.Get()) {
            auto* target = static_cast<Behaviour*>(fields::Twin(t, twins));
            auto* f = w.field; auto* h = w.handler;
            f->ops->connect(At(*b, *f), *target, *h, w.arg);
            b->wires.push_back({w.field, target, w.handler, w.arg});
        }
    }
    return root;
}
namespace {
struct Loader {
    std::function<Json(const std::string&)>& read; const std::string& file;
    // What a template extends comes first, then what it says itself; children may extend other templates too.
    Json Resolve(const std::string& name, int depth) {
        if (depth > 16) throw TemplateError(name + ": extends itself");
        return Resolve(read(name), depth);
    }
    Json Resolve(Json j, int depth) {
        if (j.contains("children"))
            for (auto& [n, child] : j["children"].items()) if (child.is_object()) child = Resolve(std::move(child), depth);
        if (!j.contains("extends")) return j;
        Json base = Resolve(j["extends"].get<std::string>(), depth + 1);
        j.erase("extends");
        base.merge_patch(j);
        return base;
    }
    static bool IsClass(const std::string& k) { return k[0] >= 'A' && k[0] <= 'Z'; }
    std::shared_ptr<SceneObject> Build(const Json& j, const std::string& name) {
        auto o = New<SceneObject>(name);
        for (auto& [key, value] : j.items())
            if (IsClass(key)) { auto c = All().find(key); if (c == All().end()) throw TemplateError(file + ": " + name + ": no class " + key); o->Attach(c->second->make()); }
            else if (key == "children") { for (auto& [n, child] : value.items()) o->AddChild(Build(child, n)); }
            else {
                try { SetOwn(*o, key, value); }
                catch (const std::exception& e) { throw TemplateError(file + ": " + name + "." + key + ": " + e.what()); }
            }
        return o;
    }
    // What an object says of itself, beside its classes and children.
    static void SetOwn(SceneObject& o, const std::string& key, const Json& value) {
        Vec3 v;
        if (key == "on") return o.SetActive(value.get<bool>());
        if (key == "layer") return o.SetLayer(value.get<int>());
        if (key != "position" && key != "turn" && key != "scale") throw TemplateError("unknown");
        fields::Read(value, v);
        if (key == "position") o.SetPosition(v);
        if (key == "turn") o.SetTurn(v);
        if (key == "scale") o.SetScale(v);
    }
    void Wire(const fields::One& f, Behaviour& b, const Json& v, const fields::Reading& r) {
        const std::string text = (v.is_array() ? v.at(0) : v).get<std::string>();
        const auto dot = text.find('.');
        auto c = All().find(text.substr(0, dot));
        if (dot == std::string::npos || c == All().end()) throw TemplateError("wants \"Class.Method\", not '" + text + "'");
        Behaviour* target = nullptr;
        for (auto* o = r.here; o && !target; o = o->Parent()) for (auto& x : o->Behaviours()) if (!target && c->second->is(*x)) target = x.get();
        if (!target) throw TemplateError("no " + c->first + " from here up");
        auto* h = FindHandler(c->second, text.substr(dot + 1));
        if (!h) throw TemplateError("no handler '" + text + "'");
        auto arg = v.is_array() ? std::make_shared<const Json>(v.at(1)) : nullptr;
        f.ops->connect(At(b, f), *target, *h, arg);
        b.wires.push_back({&f, target, h, arg});
    }
    void Fill(const Json& j, SceneObject& o, SceneObject& root, const std::string& path) {
        std::size_t i = 0, k = 0;
        for (auto& [key, value] : j.items()) {
            if (IsClass(key)) {
                auto& b = *o.Behaviours()[i++]; auto& c = Of(b); fields::Reading r{&o, &root};
                const std::string at = file + ": " + (path.empty() ? "/" : path) + ": " + key;
                for (auto& [n, v] : value.items()) {
                    auto* f = Find(&c, n);
                    if (!f) throw TemplateError(at + " has no field '" + n + "'");
                    try { if (f->ops->connect) Wire(*f, b, v, r); else f->ops->read(At(b, *f), v, r); }
                    catch (const std::exception& e) { throw TemplateError(at + "." + n + ": " + e.what()); }
                }
                for (auto* x = &c; x; x = BaseOf(*x)) for (auto& f : x->list.all) if (f.kind != fields::One::Plain) {
                    try { f.ops->read(At(b, f), f.name, r); } catch (const std::exception& e) { if (f.kind == fields::One::Bound) throw TemplateError(at + ": " + e.what()); }
                }
            } else if (key == "children") for (auto& [n, child] : value.items()) Fill(child, *o.Children()[k++], root, path + "/" + n);
        }
    }
};
}
SceneObject& Templates::Get(const std::string& name) {
    if (!built_) built_ = new std::remove_pointer_t<decltype(built_)>;
    auto i = built_->find(name);
    if (i != built_->end()) return *i->second;
    Loader l{read, name};
    const Json j = l.Resolve(name, 0);
    auto root = l.Build(j, name);
    l.Fill(j, *root, *root, "");
    return *((*built_)[name] = root);
}
Templates::~Templates() { delete built_; }
