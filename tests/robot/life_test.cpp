// The robot lives on the island: it taps, answers whatever asks, builds, fells, harvests, digs, opens chests and fogs,
// buys, and pays to wait no longer. It leaves the game again and again, and must find everything as it was.
#include <gtest/gtest.h>
#include "economy/timer_price.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "robot/robot.h"
#include "support/played_island.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/air_ship_view.h"
#include "world/air_ships.h"
#include "world/rewards_store.h"
#include "world/workers.h"

namespace {
using enum PieceType::Id;

std::shared_ptr<UserProfile> RichIsland() {
    const auto profile = PlayedIsland();
    for (const auto* currency : {"Energy", "Coins", "Crystals", "Mana"})
        profile->GetStorageItem(currency).Amount = 1'000'000;
    profile->GetStorageItem(Currency::Worker).Amount = 3;
    auto& pieces = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
    std::vector<BoardPosition*> free;  // some of the young pieces give way
    for (auto& entry : pieces)
        for (auto& at : entry.Positions)
            if (!(at == BoardPosition{23, 12, 1})) free.push_back(&at);
    constexpr int kTypes[] = {A4Fake, A5Fake, B4Fake, PR_A4, PR_C4, PR_A4, CH1_A,  CH2_A,  OB1_A, OB2_A,
                              OB3_A,  SK1_PR, Soft3,  Mana2, Hard2, CH1_B, A4Fake, C4Fake, PR_B4, OB1_TT};
    std::vector<std::pair<int, BoardPosition>> placed;
    for (std::size_t i = 0; i < std::size(kTypes); ++i) placed.emplace_back(kTypes[i], *free[i * 5]);
    for (auto& entry : pieces)
        std::erase_if(entry.Positions, [&](auto at) {
            return std::ranges::any_of(placed, [&](auto& one) { return one.second == at; });
        });
    for (const auto& [type, at] : placed) pieces.push_back({{}, type, {at}});
    return profile;
}

class Life {
public:
    explicit Life(int seed) : random_(seed) {
        Random::Shared() = Random(seed);
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        PurseService::SetManager(New<Purse>());
        PieceRewardsService::SetManager(New<AirShipRewards>());
        Open(RichIsland());
    }
    ~Life() {
        field_.reset();
        PieceRewardsService::SetManager(nullptr);
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }

    void Act() {
        switch (random_.Below(10)) {
            case 0:
            case 1:
            case 2:
                return Do("taps", Some(Reachable()), [&](Piece& piece) {
                    if (const auto chest = piece.GetComponent<ChestPieceComponent>()) chest->Rewards->Drop(false);
                    else field_->hand->Tap(piece.CachedPosition());
                });
            case 3:
            case 4:
            case 5:
                return Agree();
            case 6:
                return Do("pays for", Some(Where([](Piece& piece) { return static_cast<bool>(RunningTimer(piece)); })),
                          [](Piece& piece) { TimerPrice::FastComplete(*RunningTimer(piece), {}, {}); });
            case 7:
                return Do("takes from", Some(Where([](Piece& piece) {
                              const auto store = piece.GetComponent<RewardsStoreComponent>();
                              return store && store->IsComplete();
                          })),
                          [](Piece& piece) { piece.GetComponent<RewardsStoreComponent>()->GetInBubble(); });
            case 8:
                ++done_["buys"];
                CurrencyHelper::Buy({{"A1", random_.Between(1, 3)}, {"CH1_A", 1}}, {"Coins", 100});
                return;
            default:
                return Do("drags", Some(Reachable()), [&](Piece& piece) {
                    const auto from = piece.CachedPosition();
                    field_->hand->Drag(from, from.Shifted(random_.Between(-3, 3), random_.Between(-3, 3)));
                });
        }
    }
    void Pass(double seconds) const {
        for (; seconds > 0; seconds -= 0.05) {
            DeviceClock::Step(TimeSpan::Of(0.05));
            Frame::Step(0.05);
        }
    }

    // What the player would miss: pieces, what they still hold, what ships carry, and the purse.
    std::string Possessions() const {
        std::map<std::string, int> all;
        for (const auto& [type, cells] : field_->Logic().PositionsCache()->Cache()) {
            if (type == LockedEmpty || type == Empty) continue;
            all[PieceType::Parse(type)] += static_cast<int>(cells.size());
            for (const auto& at : cells)
                if (const auto store = field_->Logic().PieceAt(at)->GetComponent<RewardsStoreComponent>())
                    for (const auto& [held, count] : store->Rewards()) all["held " + PieceType::Parse(held)] += count;
        }
        for (const int type : {int{A1}, int{CH1_A}})
            all["aboard " + PieceType::Parse(type)] = Ships().GetPayloadCountInAllAirships(type);
        for (const auto name :
             {Currency::Coins, Currency::Crystals, Currency::Mana, Currency::Worker, Currency::Experience})
            all[std::string(name)] = CurrencyHelper::Balance(name);
        std::string text;
        for (const auto& [name, count] : all)
            if (count != 0) text += name + " " + std::to_string(count) + "\n";
        return text;
    }
    std::string Wrong() const { return WrongWith(*field_->board, true); }
    std::string Picture() const { return field_->Picture(); }
    void LeaveAndReturn() {
        const auto saved = field_->SaveAndLoad();
        Tween::KillAll();
        field_.reset();
        Open(saved);
    }
    std::map<std::string, int> Done() const { return done_; }

private:
    // Touches what can be worked, and says yes to what it asks.
    void Agree() {
        const auto piece = Some(Where([](Piece& piece) {
            return piece.GetComponent<PieceStateComponent>() || piece.GetComponent<WorkplaceLifeComponent>() ||
                   piece.PieceType() == Fog;
        }));
        if (!piece) return;
        if (!BubbleOf(*piece)) field_->hand->Tap(piece->CachedPosition());
        Pass(0.5);
        if (const auto bubble = piece ? BubbleOf(*piece) : nullptr) {
            ++done_["agrees"];
            bubble->OnClick();
        }
    }
    void Open(const std::shared_ptr<UserProfile>& profile) {
        field_.emplace(profile);
        field_->Logic().Add<AirShipLogicComponent>()->InitFromSave();
    }
    AirShipLogicComponent& Ships() const { return *field_->Logic().GetComponent<AirShipLogicComponent>(); }

    std::vector<Handle<Piece>> Where(const std::function<bool(Piece&)>& fits) const {
        std::vector<Handle<Piece>> found;
        for (const auto& [type, cells] : field_->Logic().PositionsCache()->Cache())
            for (const auto& at : cells)
                if (const auto piece = field_->Logic().GetPieceAt(at);
                    piece && field_->board->PathfindLocker()->HasPath(*piece) && !field_->Logic().IsLockedCell(at) &&
                    fits(*piece))
                    found.push_back(piece);
        return found;
    }
    std::vector<Handle<Piece>> Reachable() const {
        return Where([](Piece& piece) { return piece.PieceType() != Empty && piece.PieceType() != LockedEmpty; });
    }
    Handle<Piece> Some(const std::vector<Handle<Piece>>& pieces) {
        return pieces.empty() ? nullptr
                              : pieces[static_cast<std::size_t>(random_.Below(static_cast<int>(pieces.size())))];
    }
    template <class F>
    void Do(const char* what, const Handle<Piece>& piece, F act) {
        if (!piece) return;
        ++done_[what];
        act(*piece);
    }
    static Handle<BubbleView> BubbleOf(const Piece& piece) {
        if (const auto views = piece.GetComponent<ViewDefinitionComponent>())
            for (const auto& view : views->GetShowedViews())
                if (auto* bubble = dynamic_cast<BubbleView*>(view.Get())) return bubble;
        return nullptr;
    }
    static Handle<TimerComponent> RunningTimer(const Piece& piece) {
        for (const auto& part : piece.GetComponentsBy<ECSEntity>())
            if (const auto timer = part->GetComponent<TimerComponent>(); timer && timer->IsStarted) return timer;
        return nullptr;
    }

    Random random_;
    std::optional<TestField> field_;
    std::map<std::string, int> done_;
};

TEST(Robot, LivesOnTheIslandAndFindsItAsItWas) {
    for (const int seed : {1, 2, 3}) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Life life(seed);
        for (int visit = 0; visit < 12; ++visit) {
            SCOPED_TRACE("visit " + std::to_string(visit));
            for (int act = 0; act < 25; ++act) {
                life.Act();
                life.Pass(0.1 * (act % 7));
            }
            life.Pass(visit % 3 == 0 ? 60 : 4);
            ASSERT_EQ(life.Wrong(), "") << life.Picture();
            const auto before = life.Possessions();
            life.LeaveAndReturn();
            ASSERT_EQ(life.Possessions(), before) << life.Picture();
            life.Pass(3);
            ASSERT_EQ(life.Wrong(), "") << life.Picture();
        }
        for (const char* what : {"taps", "agrees", "pays for", "takes from", "buys", "drags"})
            EXPECT_GT(life.Done()[what], 3) << what;
    }
}
}  // namespace
