// Runs the tests of one room. Each has saves and preferences of its own, neither finds nor leaves any on the device,
// and begins in UTC and in English, wherever that device stands, on a wide screen that nobody has just touched. After
// each the scene is cleared, and what still lives or was logged as an error fails it. A test that starts the program
// anew finds there what it asks for, not a share. No notice and no web page opens on the desktop of whoever runs them.
#include <gtest/gtest.h>
#include <optional>
#include "core/service.h"
#include "engine/draw/drawing.h"
#include "engine/scene/scene.h"
#include "engine/system/culture.h"
#include "engine/system/files.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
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
        for (const char* share : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(share);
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
        EXPECT_EQ(Object::Count(), 0) << "objects are left behind: a cycle of owners, or a static one";
        EXPECT_EQ(LogBook::errors, 0) << "logged: " << LogBook::last;
        storage.reset();
    }
    std::optional<TempFolder> storage;
};
}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new Tidy);
    return RUN_ALL_TESTS();
}
