// Opens the window and runs the game. For the command line see app/switches.h. Without a display, the game runs
// offscreen and regularly saves a screenshot.
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include "app/application_initializer.h"
#include "app/switches.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "core/launch.h"
#include "core/service.h"
#include "engine/app/application.h"
#include "engine/scene/frame.h"
#include "engine/system/files.h"
#include "engine/system/resources.h"
#include "monetization/store_stand_in.h"
#include "publisher/reporting.h"
#include "tutorial/progress.h"

namespace {
// Saves a screenshot every 3 seconds, for machines without a display.
class ScreenshotSaver : public Behaviour {
public:
    explicit ScreenshotSaver(std::filesystem::path file) : file_(std::move(file)) {}
    void OnStart() override { StartRoutine(SaveRepeatedly()); }

private:
    Routine SaveRepeatedly() {
        for (;;) {
            co_await RealSeconds(3);
            if (const auto wrong = Application::SavePicture(file_); !wrong.empty()) LogBook::Warning(wrong);
        }
    }
    std::filesystem::path file_;
};
}  // namespace

int main(int argc, char** argv) {
    const auto switches = Switches::Read({argv + 1, argv + argc});
    if (!switches) {
        std::fprintf(stderr, "%s\n", switches.error().c_str());
        return 2;
    }
    if (const auto server = switches->Value("--server")) Addresses::UseServer(*server);
    StoreStandIn::is_open = switches->Has("--store");
    if (auto player = switches->Value("--player")) SignInAs(*std::move(player));
    if (const auto file = switches->Value("--reports")) ReportsFile::WriteTo(*file);
    for (const auto& link : switches->Links()) OpenLink(link);
    // Two running games would overwrite each other's saves.
    if (!Files::Claim(Files::DataFolder())) {
        std::fprintf(stderr, "Candlewren is already running.\n");
        return 1;
    }
    if (!Application::Open({"Candlewren", 1280, 720, Resources::Folder() / "pictures"})) return 1;
    TutorialDataManager::IsEnabled = true;
    auto& game = ApplicationInitializer::Launch();
    Application::OnPause.Connect(&game, &ApplicationInitializer::OnApplicationPause);
    Application::OnQuit.Connect(&game, &ApplicationInitializer::OnApplicationQuit);
    AddOn::Begin(*switches);
    if (Application::Offscreen()) {
        const auto file = Resources::Folder().parent_path() / "latest.png";
        std::printf("No display found. The game runs offscreen, and saves a screenshot to %s every 3 seconds.\n",
                    file.c_str());
        std::fflush(stdout);
        game.Owner()->Add<ScreenshotSaver>(file);
    }
    if (const auto seconds = switches->Value("--for")) LaunchWatchdog::Run(std::atof(seconds->c_str()));
    Application::Run();
    Services::RemoveAll();
    Scene::Clear();
    ObjectDeleter::EndFrame();
    Application::Close();
    return 0;
}
