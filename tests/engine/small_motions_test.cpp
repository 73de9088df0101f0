#include <gtest/gtest.h>
#include "engine/scene/animator.h"
#include "engine/scene/frame.h"
#include "support/screens.h"

TEST(SmallMotions, ShakingStaysInItsRangeAndEndsAtTheStartPosition) {
    const Shown shown(
        R"({"Box": {}, "children": {"bee": {"position": [7, 9], "Shaking": {"seconds": 0.5, "x": [100, 110]}}}})");
    auto* bee = shown.root->Find("bee");
    for (int i = 0; i < 80; ++i) Frame::Step(1 / 60.0);
    EXPECT_NEAR(bee->Position().x, 105, 5.01);
    EXPECT_EQ(bee->Position().y, 9);
    bee->SetActive(false);
    EXPECT_EQ(bee->Position(), (Vec3{7, 9}));
}

TEST(SmallMotions, LoopTriggerFiresOncePerLoop) {
    const Shown shown(
        R"({"Box": {}, "LoopTrigger": {"trigger": "Blink", "at": 0.5, "every": 1}, "Animator": {"motion": {
        "start": "Idle", "states": {"Idle": {"seconds": 1, "ways": [{"to": "Blink", "when": "Blink"}]},
                                    "Blink": {"seconds": 0.1, "ways": [{"to": "Idle"}]}}}}})");
    int blinks = 0;
    shown.root->Get<Animator>()->OnEnter.Connect(Always{[&](const std::string& state) { blinks += state == "Blink"; }});
    for (int i = 0; i < 24; ++i) Frame::Step(0.1);
    EXPECT_EQ(blinks, 2);
}
