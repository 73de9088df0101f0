#include "core/launch.h"
#include <fmt/format.h>
#include "engine/app/application.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"

namespace {
std::string steps;
int next = 1;

class Watchdog : public Behaviour {  // Not a tween, since a reload of the game would end it.
public:
    void Update() override {
        if (Clock::RealNow() >= end) Application::Quit();
    }
    double end = 0;
};
}  // namespace

void ApplicationLoadingInfo::LogStep(std::string_view step, std::string_view about) {
    steps += fmt::format("{} ({:.2f}s) => {} {}\n", next++, Clock::RealNow(), step, about);
}
void ApplicationLoadingInfo::LogLoadingQueue() { LogBook::Warning(steps); }

void LaunchWatchdog::Run(double seconds) {
    auto* object = Scene::Add("LaunchWatchdog");
    object->stays = true;
    object->Add<Watchdog>()->end = Clock::RealNow() + seconds;
}
