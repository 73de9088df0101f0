// Tests that the credits scroll by themselves, and that the mouse wheel scrolls them, too.
#include <gtest/gtest.h>
#include "core/content.h"
#include "core/localization.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame.h"
#include "engine/ui/controls.h"
#include "support/texts.h"
#include "ui/ui_manager.h"

namespace {
TEST(CreditsTest, ScrollWithTheMouseWheelAndThenByThemselvesAgain) {
    Drawing::screen = {1920, 1080};
    LoadTexts();
    ContentService::SetManager(New<ContentManager>());
    LocalizationService::SetManager(New<LocalizationManager>(std::vector<std::string>{"English"}));
    UIService::SetManager(New<QvUIManager>());
    UIService::Current()->ShowWindow("CreditsWindow");
    auto& window = *UIService::Current()->GetShowed("CreditsWindow")->Owner();
    auto& list = *window.Find("#scroll")->Get<ScrollView>();
    // Returns how far the credits scroll up in this time.
    const auto rises = [&](double seconds) {
        const float before = list.content->At().y;
        for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
        return list.content->At().y - before;
    };
    rises(1);
    const float by_itself = rises(1);
    EXPECT_GT(by_itself, 5);
    EXPECT_TRUE(list.Wheel(-3, 0));
    EXPECT_GT(rises(0.5), 5 * by_itself);
    EXPECT_EQ(rises(0.3), 0) << "she reads";
    EXPECT_GT(rises(1), 5);
    EXPECT_TRUE(list.Wheel(1, 0));
    EXPECT_LT(rises(0.5), -by_itself);
    list.SetPosition({0, 0.3F});
    EXPECT_GT(rises(1.5), 0);
    const auto& lowest = *window.Find("#licenses");
    Touch::Down(0, Touch::CameraOf(lowest)->ToScreen(lowest.box->InWorld({0.5F, 0.5F}).Flat()));
    EXPECT_EQ(rises(0.5), 0) << "a finger holds it, wherever it lies";
    Touch::CancelAll();
}
}  // namespace
