#include "engine/system/native_stand_in.h"
#include <SDL_clipboard.h>
#include <SDL_cpuinfo.h>
#include <SDL_misc.h>
#include <SDL_platform.h>
#include <SDL_touch.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <systemd/sd-bus.h>
#include <unistd.h>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/main_thread.h"
#include "engine/system/plain_text.h"

namespace {
constexpr std::size_t kMaxCalls = 1000;

std::string Text(const NativeValue& value) {
    return std::visit(
        [](const auto& v) -> std::string {
            using V = std::remove_cvref_t<decltype(v)>;
            if constexpr (std::is_same_v<V, std::string>) return v;
            else if constexpr (std::is_same_v<V, bool>) return v ? "true" : "false";
            else if constexpr (std::is_floating_point_v<V>) return FloatText(static_cast<float>(v));
            else if constexpr (std::is_integral_v<V>) return std::to_string(v);
            else return "";
        },
        value);
}

// Replaces $1 to $9 in the text by the arguments.
std::string Filled(const std::string& pattern, const NativeValues& arguments) {
    std::string text;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const char next = i + 1 < pattern.size() ? pattern[i + 1] : ' ';
        if (pattern[i] != '$' || next < '1' || next > '9') text += pattern[i];
        else if (const auto at = static_cast<std::size_t>(pattern[++i] - '1'); at < arguments.size())
            text += Text(arguments[at]);
    }
    return text;
}

NativeValue ToValue(const Json& j) {
    if (j.is_null()) return {};
    if (j.is_boolean()) return j.get<bool>();
    if (j.is_number_integer()) return j.get<std::int32_t>();
    if (j.is_number()) return j.get<double>();
    if (j.is_string()) return j.get<std::string>();
    if (j.is_array()) return j.get<std::vector<std::string>>();
    if (j.size() == 1 && j.contains("long")) return j["long"].get<std::int64_t>();
    if (j.size() == 1 && j.contains("float")) return j["float"].get<float>();
    throw NativeError("can't convert this JSON to a native value: " + j.dump());
}

NativeStandIn::Method ToMethod(const Json& j) {
    if (!j.is_object() || !(j.contains("result") || j.contains("sends")))
        return [value = ToValue(j)](const NativeValues&) { return value; };
    const NativeValue result = j.contains("result") ? ToValue(j["result"]) : NativeValue();
    std::vector<std::array<std::string, 3>> sends;
    if (j.contains("sends")) sends = j["sends"].get<std::vector<std::array<std::string, 3>>>();
    return [result, sends](const NativeValues& arguments) {
        for (const auto& [object, method, text] : sends) Native::Send(object, method, Filled(text, arguments));
        return result;
    };
}

std::vector<void (*)(NativeStandIn&)>& AllParts() {
    static std::vector<void (*)(NativeStandIn&)> all;
    return all;
}
}  // namespace

NativeStandIn::Part::Part(void (*add)(NativeStandIn& to)) { AllParts().push_back(add); }
NativeStandIn::NativeStandIn() {
    for (const auto add : AllParts()) add(*this);
}

void NativeStandIn::Add(const Json& table) {
    if (!table.is_object()) throw NativeError("a table of native methods must be an object");
    for (const auto& [type, methods] : table.items())
        for (const auto& [method, answer] : methods.items()) {
            try {
                On(type, method, ToMethod(answer));
            } catch (const std::exception& e) { throw NativeError(type + "." + method + ": " + e.what()); }
        }
}

void NativeStandIn::On(const std::string& type, const std::string& method, Method answer) {
    methods_[type][method] = std::move(answer);
}
void NativeStandIn::On(const std::string& type, const std::string& method, NativeValue answer) {
    On(type, method, [answer = std::move(answer)](const NativeValues&) { return answer; });
}

NativeValue NativeStandIn::Call(const std::string& type, const std::string& method, const NativeValues& arguments) {
    if (!method.starts_with("Flush")) {
        if (native_calls.size() == kMaxCalls) native_calls.pop_front();
        native_calls.push_back({type, method, arguments});
    }
    const auto in = methods_.find(type);
    if (in == methods_.end()) throw NoNativeClass("the platform has no " + type);
    const auto at = in->second.find(method);
    if (at == in->second.end()) throw NativeError("the platform has no " + type + "." + method);
    const Method answer = at->second;  // A copy, as the method may replace itself with On().
    return answer(arguments);
}

DeviceFacts NativeStandIn::Facts() const {
    utsname u{};
    uname(&u);
    const auto model = Files::Read("/sys/devices/virtual/dmi/id/product_name");
    const std::string program = Files::DataFolder().filename();
    const auto machine = Files::Read("/etc/machine-id").value_or(u.nodename);
    // The program's memory, in pages: total size, then the part in RAM.
    const std::string sizes = Files::Read("/proc/self/statm").value_or("0 0");
    const auto pages = Split(sizes, ' ');
    return {.name = u.nodename,
            .model = model && !Trimmed(*model).empty() ? std::string(Trimmed(*model)) : u.machine,
            .id = Codecs::Md5(program + machine),
            .platform = SDL_GetPlatform(),
            .system = std::string(u.sysname) + ' ' + u.release + ' ' + u.machine,
            .processors = SDL_GetCPUCount(),
            .memory_mb = SDL_GetSystemRAM(),
            .used_mb = static_cast<int>(ReadLong(pages.at(1)).value_or(0) * sysconf(_SC_PAGESIZE) >> 20),
            .touch = SDL_GetNumTouchDevices() > 0};
}

bool NativeStandIn::Online() const {
    if (online) return *online;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return false;
    bool found = false;
    for (const ifaddrs* i = all; i; i = i->ifa_next) {
        const bool address = i->ifa_addr && (i->ifa_addr->sa_family == AF_INET || i->ifa_addr->sa_family == AF_INET6);
        found |= address && (i->ifa_flags & IFF_RUNNING) && !(i->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(all);
    return found;
}

// Returns true if xdg-open is installed, the program that opens links. Without this program, SDL_OpenURL would still
// report success.
static bool HasBrowser() {
    const std::string folders = std::getenv("PATH") ?: "";
    return std::ranges::any_of(Split(folders, ':', Empty::Drop), [](std::string_view folder) {
        std::error_code unreadable;
        return exists(std::filesystem::path(folder) / "xdg-open", unreadable);
    });
}
bool NativeStandIn::OpenUrl(const std::string& url) {
    // Links come from letters and servers: they must not open files or programs on this computer.
    if (url.find(':') == url.npos || EqualIgnoringCase(url.substr(0, 5), "file:")) return false;
    return open_url ? open_url(url) : HasBrowser() && SDL_OpenURL(url.c_str()) == 0;
}

std::string NativeStandIn::Clipboard() const {
    if (clipboard) return *clipboard;
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void NativeStandIn::SetClipboard(const std::string& text) {
    if (clipboard) clipboard = text;
    else SDL_SetClipboardText(text.c_str());
}

void NativeStandIn::ShowNotice(const std::string& title, const std::string& text) {
    if (notice) return notice(title, text);
    Background::Run(
        [title, text] {
            sd_bus* bus = nullptr;
            sd_bus_error error = SD_BUS_ERROR_NULL;
            int done = sd_bus_open_user(&bus);
            if (done >= 0) sd_bus_set_method_call_timeout(bus, 2'000'000);  // In microseconds. By default, 25 seconds.
            if (done >= 0)
                done = sd_bus_call_method(bus, "org.freedesktop.Notifications", "/org/freedesktop/Notifications",
                                          "org.freedesktop.Notifications", "Notify", &error, nullptr, "susssasa{sv}i",
                                          "Candlewren", 0U, "", title.c_str(), text.c_str(), 0, 0, -1);
            sd_bus_error_free(&error);
            sd_bus_flush_close_unref(bus);
            return done;
        },
        Always{[](const int& done) {
            if (done < 0) LogBook::Info("The desktop can't show notifications: " + std::string(std::strerror(-done)));
        }});
}
