// Runs the tests of one module. Before each test, all that depends on the machine or on earlier tests is reset: save
// files, preferences, time zone (UTC), language (English), screen size and touch input. Desktop notifications and web
// pages don't open. After each test the scene is cleared; the test fails if an object is still alive, or if an error
// was logged.
#include <gtest/gtest.h>
#include <optional>
#include "core/service.h"
#include "engine/draw/drawing.h"
#include "engine/scene/scene.h"
#include "engine/system/culture.h"
#include "engine/system/files.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "engine/system/resources.h"
#include "engine/system/time.h"
#include "engine/ui/touch.h"
#include "support/game_end.h"
#include "support/temp_folder.h"

namespace {
class Tidy : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        for (const auto& [name, value] : {std::pair{"TZ", "UTC"}, {"LANG", "C"}, {"LC_ALL", "C"}})
            setenv(name, value, 1);
        unsetenv("LANGUAGE");
        // CTest runs slow modules in shards. If a test starts this program again, the new process must run exactly the
        // tests that are passed to it, not a shard of them.
        for (const char* share : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(share);
        DeviceClock::Release();  // A test that fails early may have left the clock stopped.
        DeviceClock::RereadZone();
        Culture::Reread();
        Drawing::screen = {1920, 1080};
        for (const double seconds : {0, 60}) Touch::Step(seconds);
        LogBook::errors = 0;
        storage.emplace();
        Files::SetDataFolder(storage->path / "data");
        Preferences::Reload();
        const auto desktop = std::make_shared<NativeStandIn>();
        desktop->notice = [](auto&, auto&) {};
        desktop->open_url = [](auto&) { return true; };
        Native::Use(desktop);
    }
    void OnTestEnd(const testing::TestInfo&) override {
        EndGame();
        EXPECT_EQ(Object::Count(), 0) << "objects are still alive: they own each other in a cycle, or are static";
        EXPECT_EQ(LogBook::errors, 0) << "an error was logged: " << LogBook::last;
        storage.reset();
    }
    std::optional<TempFolder> storage;
};
}  // namespace

// The first two ignore errors of the graphics library Mesa: memory leaks, and memory that is freed in the wrong way.
// The last one allows preloaded libraries.
extern "C" const char* __asan_default_options() {
    return "detect_leaks=0:alloc_dealloc_mismatch=0:verify_asan_link_order=0";
}
// Error messages then name files as src/ui/window.h, not as ../../src/ui/window.h.
extern "C" const char* __ubsan_default_options() { return "strip_path_prefix=../../"; }

int main(int argc, char** argv) {
    // Editors start tests without the settings of ./test.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    // Editors also start them in the folder of the program, but tests need the folder of the checkout.
    if (!std::filesystem::exists("tests/support")) {
        std::error_code missing;  // Some modules are built without resources, and need no folder.
        std::filesystem::current_path(Resources::Folder() / "../..", missing);
    }
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new Tidy);
    return RUN_ALL_TESTS();
}
