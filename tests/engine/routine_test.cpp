#include "engine/scene/scene.h"
#include "support/said.h"

namespace {
struct Ends {  // Adds `c` to `said` when the routine's local variables are freed.
    char c;
    explicit Ends(char c) : c(c) {}
    Ends(const Ends&) = delete;
    ~Ends() { said += c; }
};

class Window : public Behaviour {
public:
    Started loading;
    Routine Reveal(std::string text) {
        said += 'a';
        for (const char c : text) {
            co_await Seconds(0.1);
            said += c;
        }
        co_await EndOfFrame();
        said += 'e';
    }
    Routine Both() {
        const Ends ends('~');
        auto reveal = Reveal("xy");
        co_await reveal;
        said += '!';
    }
    Routine Close() {
        co_await NextFrame();
        Owner()->SetActive(false);
        said += 'c';
        co_await NextFrame();
        said += 'X';
    }
    Routine Bad() {
        co_await NextFrame();
        throw std::runtime_error("on purpose");
    }
    Routine Careful() {
        auto bad = Bad();
        try {
            co_await bad;
        } catch (const std::exception&) { said += "caught"; }
    }
    Routine Load() {
        const Ends ends('l');
        co_await Seconds(0.5);
        said += 'L';
    }
    Routine Batch() {
        const Ends ends('b');
        loading = StartRoutine(Load());
        co_await loading;
        said += 'B';
    }
    Routine TooLate() {
        const Ends ends('t');
        co_await loading;
        said += 'X';
    }
    Routine Patient() {
        co_await NextFrame();
        said += 'n';
        co_await Seconds(0.1);
        said += 's';
    }
    Routine Nothing() { co_return; }
    Routine Many(int n) {
        while (n-- > 0) {
            auto nothing = Nothing();
            co_await nothing;
        }
        said += 'm';
    }
};

struct Beginner : Window {
    void OnStart() override { StartRoutine(Patient()); }
    void Update() override { said += '|'; }
};
struct Loader : Window {
    void OnCreated() override { StartRoutine(Load()); }
};

class Routines : public testing::Test {
protected:
    SceneObject* object = Scene::Add("window");
    Window* w = object->Add<Window>();
    void SetUp() override { said.clear(); }
};
}  // namespace

TEST_F(Routines, StartAtOnceAndCanWaitForSecondsOrTheEndOfTheFrame) {
    w->StartRoutine(w->Reveal("hi"));
    EXPECT_TRUE(Said("a"));
    Steps(1);
    EXPECT_TRUE(Said("h"));
    Steps(1);
    EXPECT_TRUE(Said("ie"));
    w->StartRoutine(w->Both());
    Steps(3);
    EXPECT_TRUE(Said("axye!~"));
    w->StartRoutine(w->Many(100'000));
    EXPECT_TRUE(Said("m"));
}

TEST_F(Routines, StartedDuringAFrameContinueInTheNextFrame) {
    object->Add<Beginner>();
    Steps(4);
    EXPECT_TRUE(Said("||n|s|"));
}

TEST_F(Routines, StopWhenTheirOwnerIsDeactivatedOrDestroyed) {
    w->StartRoutine(w->Both());
    Steps(1);
    object->SetActive(false);
    EXPECT_TRUE(Said("ax~"));
    object->SetActive(true);
    w->StartRoutine(w->Close());
    Steps(3);
    EXPECT_TRUE(Said("c")) << "who caused it ends at the next wait";
    object->SetActive(true);
    w->StartRoutine(w->Both());
    object->Destroy();
    Steps(3);
    EXPECT_TRUE(Said("a~"));
}

TEST_F(Routines, StartedInOnCreatedStopWhenThePooledObjectIsDeactivated) {
    const auto pooled = New<SceneObject>("pooled");
    pooled->Add<Loader>()->BeginUse(true);
    Scene::Add(pooled);
    pooled->SetActive(false);
    EXPECT_TRUE(Said("l"));
}

TEST_F(Routines, StoppingARoutineStopsTheRoutinesThatAwaitIt) {
    w->StartRoutine(w->Batch());
    Steps(6);
    EXPECT_TRUE(Said("LlBb"));
    w->StartRoutine(w->Batch());
    Steps(1);
    Behaviour::StopRoutine(w->loading);
    EXPECT_TRUE(Said("lb"));
    w->StartRoutine(w->TooLate());
    EXPECT_TRUE(Said("t")) << "it was stopped already";
    Steps(9);
    EXPECT_TRUE(Said(""));
}

TEST_F(Routines, ExceptionsReachTheAwaitingRoutineOrElseTheLog) {
    w->StartRoutine(w->Careful());
    Steps(1);
    EXPECT_TRUE(Said("caught"));
    w->StartRoutine(w->Bad());
    Steps(1);
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
}
