#include "engine/system/preferences.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"

// One JSON object: text, number and truth stand as themselves, a secret as {"sealed": base64}.
namespace {
struct Store {
    Json values = Json::object();
    bool loaded = false, changed = false;
} store;

std::filesystem::path File() { return Files::DataFolder() / "preferences.json"; }

Json& Values() {
    if (store.loaded) return store.values;
    store.loaded = true;
    const auto text = Files::Read(File());
    if (!text) return store.values;
    if (auto read = JsonText::Parse(*text); read && read->is_object()) store.values = std::move(*read);
    else
        LogBook::Error(File().string() +
                       " is damaged, all preferences start anew: " + (read ? "no object" : read.error()));
    return store.values;
}

const Json& Get(std::string_view key) { return Loose::Member(Values(), key); }

void Put(std::string_view key, Json value) {
    Values()[std::string(key)] = std::move(value);
    store.changed = true;
}

// Stands beside the data folder, so that a copy of the data doesn't carry it along.
std::filesystem::path KeyFile() { return Files::DataFolder().string() + ".key"; }

// Empty when there is none.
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
    const auto done = Files::Write(File(), JsonText::Write(store.values), Files::Access::Owner);
    if (done) store.changed = false;
    else LogBook::Error(done.error());
}

std::optional<std::string> Preferences::Secret(std::string_view key) {
    const Json& sealed = Loose::Member(Get(key), "sealed");
    if (!sealed.is_string()) return {};
    const auto bytes = Codecs::FromBase64(sealed.get<std::string>());
    return bytes ? Codecs::Open(*bytes, Key(false)) : std::nullopt;
}

void Preferences::SetSecret(std::string_view key, std::string_view text) {
    if (const auto device_key = Key(true); !device_key.empty())
        Put(key, {{"sealed", Codecs::ToBase64(Codecs::Seal(text, device_key))}});
}

void Preferences::Reload() { store = {}; }
