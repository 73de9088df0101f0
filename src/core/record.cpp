#include "core/record.h"
#include <algorithm>
#include <charconv>
#include <map>
#include <typeindex>
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"

namespace {

class JsonReader : public Members {
public:
    explicit JsonReader(const Json& from) { path_.push_back({&from, {}, 0}); }
    const std::string& Error() const { return error_; }
    // The place of the value that can't be read, which RemoveUnreadable removes. Empty if the record as a whole can't
    // be read.
    const Json::json_pointer& Unreadable() const { return unreadable_; }

    using Members::Value;
    bool Reading() const override { return true; }
    void Fail(std::string_view why) override {
        if (!error_.empty()) return;
        for (std::size_t i = 1; i < path_.size(); ++i) {
            const Json& parent = *path_[i - 1].at;
            if (parent.is_array()) {  // In a list, RemoveUnreadable removes the whole item.
                unreadable_ /= path_[i].index;
                break;
            }
            for (auto& [name, member] : parent.items())
                if (&member == path_[i].at) unreadable_ /= name;
        }
        for (auto& step : path_) {
            if (!step.name.empty()) error_ += (error_.empty() ? "" : ".") + step.name;
            else if (&step != &path_.front()) error_ += "[" + std::to_string(step.index) + "]";
        }
        if (!error_.empty()) error_ += ": ";
        error_ += why;
    }
    void Value(bool& v) override {
        if (Here().is_boolean()) v = Here().get<bool>();
        else Fail("not true or false");
    }
    void Value(std::int32_t& v) override { Whole(v); }
    void Value(std::int64_t& v) override { Whole(v); }
    void Value(std::uint64_t& v) override { Whole(v); }
    void Value(float& v) override {
        if (Here().is_number()) v = Here().get<float>();
        else Fail("not a number");
    }
    void Value(double& v) override {
        if (Here().is_number()) v = Here().get<double>();
        else Fail("not a number");
    }
    void Value(std::string& v) override {
        if (Here().is_string()) v = Here().get_ref<const std::string&>();
        else Fail("not a string");
    }
    void Value(Json& v) override { v = Here(); }

    bool Enter(std::string_view name) override {
        if (!Here().is_object()) return false;
        auto found = Here().find(name);
        if (found == Here().end())
            for (found = Here().begin(); found != Here().end() && !EqualIgnoringCase(found.key(), name);) ++found;
        if (found == Here().end() || found->is_null()) return false;
        path_.push_back({&*found, std::string(name), 0});
        return true;
    }
    void Leave() override { path_.pop_back(); }
    void OpenObject() override {
        if (!Here().is_object()) Fail("not an object");
    }
    std::size_t OpenList(std::size_t) override {
        if (Here().is_array()) return Here().size();
        Fail("not a list");
        return 0;
    }
    std::size_t Size() override { return Here().is_object() ? Here().size() : 0; }
    std::string EnterItem(std::size_t index) override {
        if (Here().is_array()) {
            path_.push_back({&Here()[index], {}, index});
            return {};
        }
        const auto item = std::next(Here().begin(), static_cast<std::ptrdiff_t>(index));
        path_.push_back({&*item, item.key(), index});
        return item.key();
    }
    void Close() override {}
    bool Nothing() override { return Here().is_null(); }
    bool Named(std::span<const std::string_view> names, std::int64_t& which) override {
        if (!Here().is_string()) return false;
        const auto found = std::ranges::find(names, Here().get_ref<const std::string&>());
        if (found == names.end() || found->empty()) Fail("unknown value: " + Here().get<std::string>());
        else which = found - names.begin();
        return true;
    }

private:
    struct Step {
        const Json* at;
        std::string name;
        std::size_t index;
    };
    const Json& Here() const { return *path_.back().at; }
    template <class T>
    void Whole(T& v) {
        const Json& here = Here();
        if (here.is_number_unsigned() && std::in_range<T>(here.get<std::uint64_t>())) v = here.get<T>();
        else if (here.is_number_integer() && !here.is_number_unsigned() && std::in_range<T>(here.get<std::int64_t>()))
            v = here.get<T>();
        else Fail(here.is_number_integer() ? "the number is too large" : "not a whole number");
    }
    std::vector<Step> path_;
    std::string error_;
    Json::json_pointer unreadable_;
};

class JsonWriter : public Members {
public:
    explicit JsonWriter(Json& to) { path_.push_back(&to); }

    using Members::Value;
    bool Reading() const override { return false; }
    void Fail(std::string_view why) override {
        throw std::logic_error("a record can't be written: " + std::string(why));
    }
    void Value(bool& v) override { Here() = v; }
    void Value(std::int32_t& v) override { Here() = v; }
    void Value(std::int64_t& v) override { Here() = v; }
    void Value(std::uint64_t& v) override { Here() = v; }
    void Value(float& v) override {  // Writes 0.1, not 0.10000000149011612.
        char text[32];
        const auto end = std::to_chars(text, std::end(text), v).ptr;
        Here() = ReadDouble({text, end}).value_or(v);
    }
    void Value(double& v) override { Here() = v; }
    void Value(std::string& v) override { Here() = v; }
    void Value(Json& v) override { Here() = v; }

    bool Enter(std::string_view name) override {
        path_.push_back(&Here()[std::string(name)]);
        return true;
    }
    void Leave() override { path_.pop_back(); }
    void OpenObject() override { Here() = Json::object(); }
    std::size_t OpenList(std::size_t size) override {
        Here() = Json::array_t(size);
        return size;
    }
    std::size_t Size() override { return Here().size(); }
    std::string EnterItem(std::size_t index) override {
        path_.push_back(&Here()[index]);
        return {};
    }
    void Close() override {}
    bool Nothing() override {
        Here() = nullptr;
        return true;
    }
    bool Named(std::span<const std::string_view>, std::int64_t&) override { return false; }

private:
    Json& Here() { return *path_.back(); }
    // The pointers stay valid, as a parent doesn't grow while one of its members is written.
    std::vector<Json*> path_;
};

struct Kinds {
    struct Maker {
        RecordKinds::Make make = nullptr;
        bool stand_in = true;
    };
    std::map<std::string, Maker, std::less<>> makers;
    std::map<std::type_index, std::string> names;
    static Kinds& All() {
        static Kinds all;
        return all;
    }
};

}  // namespace

void RecordKinds::Add(std::string_view name, const std::type_info& type, Make make, bool stand_in) {
    auto& there = Kinds::All().makers[std::string(name)];
    if (!stand_in && !there.stand_in) throw std::logic_error("two classes of records are named " + std::string(name));
    if (!stand_in || !there.make) there = {make, stand_in};
    Kinds::All().names.emplace(type, name);
}
std::shared_ptr<IECSSerializeable> RecordKinds::New(std::string_view name) {
    const auto& makers = Kinds::All().makers;
    const auto maker = makers.find(name);
    return maker == makers.end() ? nullptr : maker->second.make();
}
std::vector<std::string> RecordKinds::Names() {
    std::vector<std::string> names;
    for (const auto& [name, maker] : Kinds::All().makers) names.push_back(name);
    return names;
}
std::string_view RecordKinds::NameOf(const IECSSerializeable& record) {
    const auto& names = Kinds::All().names;
    const auto name = names.find(typeid(record));
    return name == names.end() ? std::string_view() : name->second;
}

std::shared_ptr<IECSSerializeable> Members::MakeKind() {
    std::string name;
    (*this)("$type", name);
    // In "$type", a comma and the name of a library may follow the class name.
    return RecordKinds::New(std::string_view(name).substr(0, name.find(',')));
}
void Members::WriteKind(const IECSSerializeable& record) {
    std::string name(RecordKinds::NameOf(record));
    if (name.empty()) Fail(ClassName(typeid(record)) + " isn't registered with InRecords");
    (*this)("$type", name);
}
bool Members::KeyFrom(const std::string& name, std::int32_t& key) {
    const auto number = ReadInt(name);
    key = number.value_or(0);
    return number.has_value();
}

ReadResult detail::ReadJson(const Json& from, Described to) {
    JsonReader reader(from);
    to(reader);
    if (!reader.Error().empty()) return tl::unexpected(reader.Error());
    return {};
}
ReadResult detail::ReadText(std::string_view from, Described to) {
    const auto json = JsonText::Parse(from);
    if (!json) return tl::unexpected(json.error());
    return ReadJson(*json, to);
}
bool RemoveUnreadable(Json& record, const std::string& kind) {
    for (int most = 100; most > 0; --most) {
        const auto read = RecordKinds::New(kind);
        if (!read) return false;
        JsonReader reader(record);
        reader.Value(*read);
        if (reader.Error().empty()) return true;
        const auto& unreadable = reader.Unreadable();
        if (unreadable.empty()) return false;
        LogBook::Warning("Removed unreadable data from " + kind + ": " + reader.Error());
        auto& parent = record.at(unreadable.parent_pointer());
        if (parent.is_array()) parent.erase(std::stoul(unreadable.back()));
        else parent.erase(unreadable.back());
    }
    return false;
}
void detail::WriteJson(Described from, Json& to) {
    JsonWriter writer(to);
    from(writer);
}
