#include "engine/system/preferences.h"
#include <algorithm>
#include <vector>
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/safe_file.h"

// The file is one JSON object. Texts, numbers and booleans are stored as they are, secrets as {"sealed": base64}.
namespace {
struct Store {
    Json values = Json::object();
    bool loaded = false, changed = false;
} store;

SafeFile File() { return {Files::DataFolder() / "preferences", ".json", Files::Access::Owner}; }

Json& Values() {
    if (store.loaded) return store.values;
    store.loaded = true;
    const auto copies = File().Copies();
    for (const auto& [text, sum] : copies) {
        if (sum == SafeFile::Sum::Wrong) continue;
        if (auto read = JsonText::Parse(text, {.bytes = Preferences::kMost}); read && read->is_object()) {
            store.values = std::move(*read);
            return store.values;
        }
    }
    if (copies.empty()) return store.values;
    LogBook::Error(File().Path().string() + " is damaged, so all preferences are reset");
    if (const auto aside = File().SetAside(); !aside) LogBook::Error(aside.error());
    return store.values;
}

const Json& Get(std::string_view key) { return LooseJson::Member(Values(), key); }

void Put(std::string_view key, Json value) {
    Values()[std::string(key)] = std::move(value);
    store.changed = true;
}

// The key file isn't in the data folder, so that a copy of the data folder doesn't contain the key.
std::filesystem::path KeyFile() { return Files::DataFolder().string() + ".key"; }

// The device's key for secrets. `make`: creates the key if there is none. Empty if there is no key.
std::string Key(bool make) {
    std::string key = Files::Read(KeyFile()).value_or("");
    if (key.size() == Codecs::kKeySize) return key;
    key.clear();
    if (!make) return key;
    key = Codecs::NewKey();
    if (const auto done = Files::Write(KeyFile(), key, Files::Access::Owner); !done) {
        LogBook::Error(done.error());
        key.clear();
    }
    return key;
}
}  // namespace

bool Preferences::Has(std::string_view key) { return Values().contains(key); }

std::optional<std::string> Preferences::Text(std::string_view key) {
    const Json& v = Get(key);
    return v.is_string() ? std::optional(v.get<std::string>()) : std::nullopt;
}
std::string Preferences::Text(std::string_view key, std::string_view otherwise) {
    return Text(key).value_or(std::string(otherwise));
}
int Preferences::Int(std::string_view key, int otherwise) {
    const Json& v = Get(key);
    return v.is_number_integer() ? v.get<int>() : otherwise;
}
float Preferences::Float(std::string_view key, float otherwise) {
    const Json& v = Get(key);
    return v.is_number_float() ? v.get<float>() : otherwise;
}
bool Preferences::Bool(std::string_view key, bool otherwise) {
    const Json& v = Get(key);
    return v.is_boolean() ? v.get<bool>() : otherwise;
}

void Preferences::Set(std::string_view key, std::string_view text) { Put(key, std::string(text)); }
void Preferences::Set(std::string_view key, int value) { Put(key, value); }
void Preferences::Set(std::string_view key, float value) { Put(key, value); }
void Preferences::Set(std::string_view key, bool value) { Put(key, value); }

void Preferences::Delete(std::string_view key) { store.changed |= Values().erase(std::string(key)) > 0; }

void Preferences::Flush() {
    if (!store.changed) return;
    const auto text = JsonText::Write(store.values);
    const Done done = text.size() <= kMost
                          ? File().Write(text)
                          : tl::unexpected(std::string("the preferences aren't saved: they are too large"));
    if (done) store.changed = false;
    else LogBook::Error(done.error());
}

namespace {
bool IsSealed(const Json& value) { return LooseJson::Member(value, "sealed").is_string(); }
std::optional<std::string> Unsealed(const Json& value) {
    if (!IsSealed(value)) return {};
    const auto bytes = Codecs::FromBase64(value.at("sealed").get<std::string>());
    return bytes ? Codecs::Open(*bytes, Key(false)) : std::nullopt;
}
bool IsForeign(const Json& value) { return IsSealed(value) && !Unsealed(value); }
}  // namespace

std::optional<std::string> Preferences::Secret(std::string_view key) { return Unsealed(Get(key)); }
bool Preferences::HasForeignSecrets() { return std::ranges::any_of(Values(), &IsForeign); }
void Preferences::ForgetForeignSecrets() {
    std::vector<std::string> foreign;
    for (const auto& [key, value] : Values().items())
        if (IsForeign(value)) foreign.push_back(key);
    for (const auto& key : foreign) Delete(key);
}

void Preferences::SetSecret(std::string_view key, std::string_view text) {
    if (const auto device_key = Key(true); !device_key.empty())
        Put(key, {{"sealed", Codecs::ToBase64(Codecs::Seal(text, device_key))}});
}

void Preferences::Reload() { store = {}; }
