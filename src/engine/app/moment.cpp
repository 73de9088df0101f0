#include "engine/app/moment.h"
#include <map>
#include "engine/app/application.h"
#include "engine/system/time.h"

namespace {
auto& All() {
    static std::map<std::string, std::function<void()>, std::less<>> all;
    return all;
}
}  // namespace

Moment::Moment(std::string name, std::function<void()> show) {
    if (!All().emplace(name, std::move(show)).second) throw std::logic_error("two moments are called " + name);
}

bool Moment::Show(std::string_view name) {
    const auto found = All().find(name);
    if (found != All().end()) found->second();
    return found != All().end();
}
std::string Moment::Names(std::string_view like) {
    std::string names;
    for (auto& [name, show] : All())
        if (name.find(like) != name.npos) names += (names.empty() ? "" : ", ") + name;
    return names;
}
void Moment::Frames(int count, double seconds) {
    while (count-- > 0) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        Application::Skip(1, seconds);
    }
}
