#include "engine/base/log.h"
#include <gtest/gtest.h>
#include <thread>

TEST(Log, ListenersGetMessagesOfAllThreadsAndMayLogOrUnsubscribe) {
    std::string heard, stack;
    int first = 0;
    first = LogBook::Listen([&](LogBook::Level level, std::string_view text) {
        heard += std::to_string(static_cast<int>(level)) + std::string(text) + ' ';
        if (text == "last") LogBook::Leave(first);
        if (text == "again") LogBook::Info("inner");
        stack = LogBook::Stack();
    });
    const int second = LogBook::Listen([&](LogBook::Level, std::string_view) { heard += "+ "; });
    std::thread([] { LogBook::Warning("beside"); }).join();
    LogBook::Info("again");
    LogBook::Error("last");
    LogBook::Info("unheard");
    LogBook::Leave(second);
    EXPECT_EQ(heard, "1beside + 0again 0inner + + 2last + + ");
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
#if __has_include(<backtrace.h>)  // Comes with GCC. Without it, there are no stack traces.
    EXPECT_NE(stack.find("tests/engine/log_test.cpp:"), std::string::npos) << stack;
#endif
}
