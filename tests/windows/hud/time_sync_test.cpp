// Tests the start of the game when no time server responds.
#include <gtest/gtest.h>
#include "core/async_init.h"
#include "core/content.h"
#include "core/localization.h"
#include "core/secured_time.h"
#include "core/start_steps.h"
#include "engine/app/application.h"
#include "engine/draw/drawing.h"
#include "support/storage.h"
#include "support/texts.h"
#include "support/watcher.h"
#include "ui/ui_manager.h"

namespace {
struct Mainland : IServerTimeProvider {
    bool answers = false;
    void GetServerTime(Later<bool, std::int64_t> on_done) override { on_done(answers, 1700000000); }
};
struct TimeSyncTest : Storage {};

TEST_F(TimeSyncTest, TheWindowCountsDownToTheNextTryAndClosesOnSuccess) {
    Drawing::screen = {1920, 1080};
    LoadTexts();
    ContentService::SetManager(New<ContentManager>());
    UIService::SetManager(New<QvUIManager>());
    AsyncInitService::SetManager(New<AsyncInitManager>());
    const auto ui = UIService::Current();
    const auto mainland = New<Mainland>();
    auto& clock = AsyncInitService::Current()->Add<SecuredTimeServiceInitComponent>(
        std::vector<std::shared_ptr<IServerTimeProvider>>{mainland});
    clock.OnFailure.Connect(&*ui, [ui] { ui->ShowWindow("TimeSyncWindow"); });
    const auto after = [&](double seconds) {
        Wait(seconds);
        const auto window = ui->GetShowed("TimeSyncWindow");
        if (!window) return std::string("gone");
        const auto seen = [&](const char* mark) {
            return window->Owner()->Find("panel/content/" + std::string(mark))->Scale().x > 0.9F;
        };
        const auto title = window->Owner()->Find("panel/ribbon/#title")->Get<Label>()->Text();
        return title + (seen("#error") ? " !" : "") + (seen("#success") ? " ok" : "");
    };
    AsyncInitService::Current()->Run();
    const auto text = [](const char* state) {
        return LocalizationService::Get("window.timesync.title." + std::string(state));
    };
    const auto left = [&](const char* seconds) {
        return Format(text("error"), "<mspace=0.545em>" + std::string(seconds) + "</mspace>") + " !";
    };
    EXPECT_EQ(after(0.5), text("connecting"));
    EXPECT_EQ(after(1), left("4"));
    EXPECT_EQ(after(3), left("1"));
    Application::OnBack();
    EXPECT_EQ(after(0.8), text("connecting")) << "the second try failed as well";
    mainland->answers = true;
    EXPECT_EQ(after(5), text("success") + " ok");
    EXPECT_EQ(after(1.5), "gone");
    EXPECT_TRUE(clock.IsCompleted());
}
}  // namespace
