// Ends the game at different moments of a job, and starts it again. The result must be the same as without a break: the
// builder is free, the step counts once, and its rewards are given once.
#include <gtest/gtest.h>
#include "board/empty_cells_finder.h"
#include "core/audio_service.h"
#include "economy/currency_helper.h"
#include "engine/audio/audio_device.h"
#include "engine/scene/tween.h"
#include "engine/system/random.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "render/board_renderer.h"
#include "world/buildings/building.h"
#include "world/life.h"
#include "world/treasures/chest.h"

namespace {
using enum PieceType::Id;

struct Job {
    const char* name;
    int type, steps_done, result;  // `result`: the piece that is there at the end.
};

class Jobs : public testing::TestWithParam<Job> {
protected:
    static constexpr int kFrames = 60, kWait = 25;  // In frame kWait, the time of the job ends.
    static constexpr double kFrame = 0.1;

    Jobs() {
        PurseService::SetManager(New<Purse>());
        DeviceClock::Hold(kNow);
        Random::Shared() = Random(1);
        const auto profile = DefaultProfileBuilder::Create();
        for (const auto* currency : {"Energy", "Coins"}) profile->GetStorageItem(currency).Amount = 10'000;
        profile->GetStorageItem(Currency::Worker).Amount = 2;
        field_.emplace(profile);
        Pass(1);
        at_ = field_->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
        const auto piece = field_->Put(GetParam().type, at_.X, at_.Y);
        if (const auto life = piece->GetComponent<LifeComponent>()) life->CompleteSteps(GetParam().steps_done);
        Pass(0.5);
        field_->SaveAndLoad();
        start_ = field_->saved->Data();
    }
    ~Jobs() override {
        field_.reset();
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }

    // The player begins the job, and takes the rewards as soon as they are there. In frame `thrown_out`, the game ends
    // and starts again; -1: never. Returns everything that the player has at the end.
    std::string Play(int thrown_out) {
        DeviceClock::Hold(kNow);
        Open(*ReadProfile(start_));
        Begin(*field_->Logic().GetPieceAt(at_));
        for (int frame = 0; frame < kFrames; ++frame) {
            if (frame == thrown_out) Open(field_->SaveAndLoad());
            if (frame == kWait) DeviceClock::Step(TimeSpan::Of(3 * 3600));
            const auto piece = field_->Logic().GetPieceAt(at_);
            const auto store = piece ? piece->GetComponent<RewardsStoreComponent>() : nullptr;
            if (store && store->IsComplete()) store->GetInBubble();
            Pass(kFrame);
        }
        return Possessions();
    }

private:
    void Begin(Piece& piece) {
        if (const auto chest = piece.GetComponent<ChestPieceComponent>()) chest->Rewards->Drop(false);
        else if (const auto site = piece.GetComponent<PieceStateComponent>()) EXPECT_TRUE(site->Work());
        else EXPECT_TRUE(piece.GetComponent<WorkplaceLifeComponent>()->Work(false));
    }
    void Open(const std::shared_ptr<UserProfile>& profile) {
        Tween::KillAll();
        field_.reset();
        Random::Shared() = Random(1);
        field_.emplace(profile);
    }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            Random::Shared() = Random(1);  // Each run gets the same random numbers.
            DeviceClock::Step(TimeSpan::Of(0.05));
            Frame::Step(0.05);
        }
    }
    std::string Possessions() const {
        const auto* there = field_->Logic().PieceAt(at_);
        std::string text = "there stands " + (there ? PieceType::Parse(there->PieceType()) : "nothing");
        if (const auto life = there ? there->GetComponent<LifeComponent>() : nullptr)
            text += ", steps " + std::to_string(life->Current());
        for (const auto name : {Currency::Worker, Currency::Energy, Currency::Coins, Currency::Experience})
            text += ", " + std::string(name) + " " + std::to_string(CurrencyHelper::Balance(name));
        std::size_t pieces = 0;
        for (const auto& [type, cells] : field_->Logic().PositionsCache()->Cache()) pieces += cells.size();
        text += ", pieces " + std::to_string(pieces);
        return text;
    }
    static inline const DateTime kNow = DateTime::Of(2026, 5, 1, 12);
    std::optional<TestField> field_;
    BoardPosition at_;
    std::string start_;
};

TEST_P(Jobs, HaveTheSameResultIfTheGameRestartsMeanwhile) {
    const std::string calm = Play(-1);
    EXPECT_TRUE(calm.starts_with("there stands " + PieceType::Parse(GetParam().result))) << calm;
    for (const int frame : {0, 1, 3, 5, 12, 18, 20, 22, 24, 26, 28, 30, 33, 36})
        ASSERT_EQ(Play(frame), calm) << "thrown out in frame " << frame;
}
INSTANTIATE_TEST_SUITE_P(Of, Jobs,
                         testing::Values(Job{"ATree", OB3_A, 0, OB3_A}, Job{"AFallingTree", OB3_A, 2, CH1_A},
                                         Job{"AMine", MN_A1, 0, MN_A1}, Job{"AMineThatCavesIn", MN_A1, 14, MN_A2Fake},
                                         Job{"Rubble", MN_A2Fake, 0, MN_A1}, Job{"ABuilding", A5Fake, 0, A5},
                                         Job{"AChest", CH3_A, 0, A4}),
                         [](const auto& info) { return info.param.name; });

TEST(Builders, RepeatTheChoppingSoundWhileTheyFellATree) {
    PurseService::SetManager(New<Purse>());
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));  // The clock stands still, so the work never ends.
    const auto profile = DefaultProfileBuilder::Create();
    profile->GetStorageItem(Currency::Energy).Amount = 100;
    profile->GetStorageItem(Currency::Worker).Amount = 1;
    {
        const TestField field(profile);
        const auto audio = New<JxAudioManager>();
        JxAudioService::SetManager(audio);
        const auto cell = field.Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 1).front();
        const auto tree = field.Put(OB3_A, cell.X, cell.Y);
        for (int frame = 0; frame < 20; ++frame) Frame::Step(0.05);
        ASSERT_TRUE(tree->GetComponent<WorkplaceLifeComponent>()->Work(false));
        int blows = 0;
        for (int frame = 0; frame < 160; ++frame) {  // Eight seconds.
            Frame::Step(0.05);
            blows += audio->IsPlaying(SoundId::WorkerChop);
            audio->Stop(SoundId::WorkerChop);
        }
        EXPECT_NEAR(blows, 10, 1);
        AudioDevice::Pause(true);
        EXPECT_FALSE(audio->Play(SoundId::WorkerChop)) << "all would be heard at once as she comes back";
        AudioDevice::Pause(false);
        JxAudioService::SetManager(nullptr);
    }
    PurseService::SetManager(nullptr);
    DeviceClock::Release();
}
}  // namespace
