// Tests the lifetimes of objects, signals and callbacks, also if objects destroy themselves or each other in a
// callback.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/base/signal.h"

namespace {
struct Thing : Object {
    std::vector<int> content = std::vector<int>(100, 7);
    std::shared_ptr<Thing> next;
    int heard = 0;
    void Hear() { ++heard; }
    void Add(int n) { heard += n; }
};
std::shared_ptr<Thing> held_to_the_end[3];
}  // namespace

TEST(Object, IsDestroyedAtTheEndOfTheFrameIfItHasNoOwner) {
    auto owner = New<Thing>();
    Thing* raw = owner.get();
    Handle handle(owner);
    owner = nullptr;
    EXPECT_TRUE(handle);
    owner = Share(raw);  // Gets an owner again before the frame ends.
    ObjectDeleter::EndFrame();
    ASSERT_TRUE(handle);
    EXPECT_EQ(handle->content[99], 7);
    owner = nullptr;
    ObjectDeleter::EndFrame();
    EXPECT_FALSE(handle);
    EXPECT_THROW(handle->Hear(), std::logic_error);
}

TEST(Object, LongChainsOfOwnersAreDestroyedWithoutDeepRecursion) {
    auto head = New<Thing>();
    for (int i = 0; i < 200'000; ++i) {
        auto thing = New<Thing>();
        thing->content = {};
        thing->next = std::exchange(head, thing);
    }
    head = nullptr;
    ObjectDeleter::EndFrame();
    EXPECT_EQ(Object::Count(), 0);
}

TEST(Object, UseAfterDestructionThrowsAnErrorThatNamesTheCaller) {
    Handle<Object> gone = New<Object>();
    ObjectDeleter::EndFrame();
    try {
        gone->Retire();
        FAIL();
    } catch (const std::logic_error& e) {
        EXPECT_THAT(e.what(), testing::HasSubstr("used after it was destroyed, or never set: Object"));
#if __has_include(<backtrace.h>)  // Comes with GCC. Without it, there are no stack traces.
        EXPECT_THAT(e.what(), testing::HasSubstr(": Object\n    tests/engine/object"));
#endif
    }
}

TEST(Object, StaticVariablesMayHoldObjectsUntilTheProgramExits) {
    const auto leave = [] {
        for (auto& thing : held_to_the_end) thing = New<Thing>();
        std::exit(0);
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // In a new process, without the threads of other tests.
    EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "");
}

TEST(Signal, SkipsListenersAddedOrRemovedDuringTheCall) {
    Signal<int> signal;
    std::string heard;
    auto a = New<Thing>(), b = New<Thing>(), c = New<Thing>();
    signal.Connect(a.get(), [&](int n) {
        heard += 'a';
        if (n == 0) return;
        signal.Disconnect(a.get());
        signal.Disconnect(b.get());
        signal.Connect(a.get(), [&] { heard += 'A'; });
        signal(0);
    });
    signal.Connect(b.get(), [&] { heard += 'b'; });
    signal.Connect(c.get(), [&] { heard += 'c'; });
    signal(1);
    EXPECT_EQ(std::exchange(heard, ""), "acAc");
    c = nullptr;
    ObjectDeleter::EndFrame();
    signal(0);
    EXPECT_EQ(heard, "A");
}

TEST(Signal, CallsTheLastAddedFirstAndContinuesAfterExceptions) {
    Signal<> signal(CallOrder::LastAdded);
    std::string heard;
    auto a = New<Thing>();
    signal.Connect(a.get(), [&] { heard += 'a'; });
    signal.Connect(a.get(), [] { throw std::runtime_error("on purpose"); });
    signal.Connect(a.get(), [&] { heard += 'c'; });
    signal();
    EXPECT_EQ(heard, "ca");
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_THAT(LogBook::last, testing::ContainsRegex("Thing.*: on purpose$")) << "whose it was";
}

TEST(Signal, AssigningANewConnectionEndsTheOldOne) {
    Signal<int> signal;
    auto a = New<Thing>();
    Connection kept = signal.Connect(a.get(), &Thing::Add);
    kept = signal.Connect(a.get(), &Thing::Add);
    signal(5);
    EXPECT_EQ(a->heard, 5);
    kept.Stop();
    signal(5);
    EXPECT_EQ(a->heard, 5);
}

TEST(Signal, ForgetsListenersThatWereDestroyed) {
    Signal<> signal;
    auto stays = New<Thing>();
    signal.Connect(stays.get(), &Thing::Hear);
    for (int i = 0; i < 1000; ++i) {
        auto passes = New<Thing>();
        signal.Connect(passes.get(), &Thing::Hear);
        passes = nullptr;
        ObjectDeleter::EndFrame();
    }
    EXPECT_LT(signal.Size(), 10U);
    signal();
    EXPECT_EQ(stays->heard, 1);
}

TEST(Later, CanBeReplacedOrClearedWhileItRuns) {
    auto a = New<Thing>();
    Later<> later;
    later = {a.get(), [&] {
                 a->Hear();
                 later = {a.get(), &Thing::Hear};
             }};
    later.Once();
    EXPECT_TRUE(later);
    later.Once();
    EXPECT_FALSE(later);
    EXPECT_EQ(a->heard, 2);

    later = {a.get(), [&later, held = a->content] {
                 later = nullptr;
                 EXPECT_EQ(held[99], 7);
             }};
    later();
    later = {a.get(), &Thing::Hear};
    a = nullptr;
    ObjectDeleter::EndFrame();
    EXPECT_FALSE(later);
    later();
}
