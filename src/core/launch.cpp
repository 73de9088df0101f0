#include "core/launch.h"
#include <fmt/format.h>
#include "engine/app/application.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"
#include "engine/scene/tween.h"

namespace {
std::string steps;
int next = 1;

class Watchdog : public Behaviour {};
}  // namespace

void ApplicationLoadingInfo::LogStep(std::string_view step, std::string_view about) {
    steps += fmt::format("{} ({:.2f}s) => {} {}\n", next++, Clock::RealNow(), step, about);
}
void ApplicationLoadingInfo::LogLoadingQueue() { LogBook::Warning(steps); }

void LaunchWatchdog::Run(int seconds) {
    auto* object = Scene::Add("LaunchWatchdog");
    object->stays = true;
    Tween(object->Add<Watchdog>()).RealTime().Wait(seconds).Call([] { Application::Quit(); });
}
