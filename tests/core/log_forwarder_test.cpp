#include "core/log_forwarder.h"
#include <gmock/gmock.h>
#include <thread>
#include "engine/base/log.h"
#include "engine/system/files.h"
#include "engine/system/time.h"
#include "support/temp_folder.h"

TEST(LogKeeper, ContainsEverythingLoggedSinceItWasCreated) {
    LogBook::Info("too early");
    const LogKeeper log;
    LogBook::Info("plain");
    std::thread([] { LogBook::Warning("careful"); }).join();
    LogBook::Error("broken");
    LogBook::errors = 0;
    EXPECT_THAT(log.GetLog(), testing::StartsWith("plain\n[Warning] careful\n[Error] broken\n"));
}
TEST(LogForwarder, KeepsTheLogFilesOfTheLastTwoRuns) {
    const TempFolder data;
    Files::SetDataFolder(data.path);
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    for (int run = 0; run < 4; ++run) {
        const LogForwarder log;
        LogBook::Info("run " + std::to_string(run));
        LogBook::Warning("careful");
        DeviceClock::Step(TimeSpan::Of(61));
    }
    LogBook::Info("nobody listens");
    DeviceClock::Release();
    const auto files = LogForwarder::GetLogFiles();
    Files::SetDataFolder({});
    ASSERT_EQ(files.size(), 2U);
    EXPECT_THAT(files[1].filename().string(), testing::MatchesRegex("Tolm_2026-05-0[12]_..-03-03.log"));
    const auto text = *Files::Read(files[1]);
    EXPECT_THAT(text, testing::StartsWith("[Log] run 3\n[Warning] careful\n"));
#if __has_include(<backtrace.h>)  // Comes with GCC. Without it, the log has no stack traces.
    EXPECT_GT(text.size(), 60U) << "a warning says where it comes from";
#endif
    EXPECT_EQ(text.find("nobody"), std::string::npos);
}
