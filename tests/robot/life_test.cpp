// The robot does everything that players can do, at random: merges, builds, clears trees, works mines, harvests, opens
// chests and fogs, buys, unloads air ships, and presses any button. The game is left and started again at random
// moments, and nothing may be lost or doubled. Every fourth game is played on an island of an event.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/pending_changes.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "engine/system/time.h"
#include "fields/fog_observer.h"
#include "merge/broom.h"
#include "merge/drops.h"
#include "profile/user_purchases.h"
#include "robot/robot.h"
#include "robot/soak.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "views/animations/merge_animations.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/garden/bed.h"
#include "world/garden/tree.h"
#include "world/mines/mine.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"
#include "world/treasures/chest.h"
#include "world/wonders/making_life.h"

namespace {
using enum PieceType::Id;
constexpr double kFrame = 1 / 20.0;

// An island with many things to do, and plenty of every currency.
std::shared_ptr<UserProfile> RichIsland() {
    const auto profile = PlayedIsland();
    for (const auto* currency : {"Energy", "Coins", "Crystals", "Mana"})
        profile->GetStorageItem(currency).Amount = 1'000'000;
    profile->GetStorageItem(Currency::Worker).Amount = 3;
    profile->GetStorageItem(Currency::WorkerLimit).Amount = 3;
    profile->GetStorageItem(Currency::Level).Amount = 20;
    auto& island = *profile->Field()->GetComponent<FieldDefComponent>();
    for (const int known : {RC_I, NPC_B, NPC_C, AM}) island.BuildPiece(known);
    auto& pieces = *island.Pieces;
    std::vector<BoardPosition> free;  // The cells of pieces that are removed to make room.
    for (auto& entry : pieces)
        while (entry.Positions.size() > 3) {
            free.push_back(entry.Positions.back());
            entry.Positions.pop_back();
        }
    constexpr int kTypes[] = {A4Fake, A5Fake, B4Fake, PR_A4, PR_C4, PR_A4, CH1_A, CH2_A, OB1_A, OB2_A,  OB3_A,
                              SK1_PR, Soft3,  Mana2,  Hard2, CH1_B, A8,    HL2_A, HL4_A, PR_B4, OB1_TT, Boost_WR};
    for (std::size_t i = 0; i < std::min(std::size(kTypes), free.size()); ++i)
        pieces.push_back({{}, kTypes[i], {free[i]}});
    return profile;
}

class Life {
public:
    explicit Life(int seed) : random_(seed) {
        Random::Shared() = Random(seed);
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        BeginGame(RichIsland());
        Listen();
        const auto ships = Board().BoardLogic()->GetComponent<AirShipLogicComponent>();
        ships->Add({{MN_A1, 1}, {AMFake, 1}, {AM, 1}, {CH1_A, 2}});
        if (seed % 4 == 0) TravelTo("event" + std::to_string(1 + seed / 4 % 3));
    }
    ~Life() {
        End();
        DeviceClock::Release();
    }

    void Pass(double seconds) {
        for (; seconds > 0; seconds -= kFrame) {
            DeviceClock::Step(TimeSpan::Of(kFrame));
            Frame::Step(kFrame);
            if (!board_) Listen();  // A change of the language reloads the board.
        }
    }
    void Act() {
        AnswerWindows();
        struct Work {
            const char* what;
            int weight;
            bool (*fits)(const Piece&);
        };
        static constexpr Work kWorks[]{
            {"trees", 8, [](const Piece& p) { return Has<ObstacleLifeComponent>(p); }},
            {"mines", 4, [](const Piece& p) { return PieceType::Is(p.PieceType(), PieceTypeFilter::Mine); }},
            {"beds", 2, [](const Piece& p) { return Has<ReproductionLifeComponent>(p); }},
            {"wonders", 2, [](const Piece& p) { return Has<MakingLifeComponent>(p); }},
            {"sites", 4, [](const Piece& p) { return Has<PieceStateComponent>(p); }},
            {"chests", 2, [](const Piece& p) { return Has<ChestPieceComponent>(p); }},
            {"fogs", 2, [](const Piece& p) { return p.PieceType() == Fog; }},
            {"anything", 2, [](const Piece& p) { return p.PieceType() != LockedEmpty; }}};
        int draw = random_.Below(38);
        for (const auto& [what, weight, fits] : kWorks)
            if ((draw -= weight) < 0) return WorkAt(Some(fits));
        if (draw < 6) return Drag();
        if (draw < 8) return Unload();
        if (draw < 9) CurrencyHelper::Buy({{"A1", random_.Between(1, 3)}, {"CH1_A", 1}}, {"Coins", 100});
        else if (const auto helper = Some([](const Piece& p) { return p.PieceType() == Boost_WR; }))
            if (const auto site = Some([](const Piece& p) { return Has<PieceStateComponent>(p); }))
                hand_->Drag(helper->CachedPosition(), site->CachedPosition(), 3);
    }

    // Everything that the player would miss: currencies, steps of work, and pieces, also those in the stores of other
    // pieces and in air ships. Experience is left out: it comes when the rewards of a step have landed, which may be
    // after the restart.
    using Inventory = std::map<std::string, int>;
    Inventory Possessions() const {
        Inventory all;
        const auto& logic = *Board().BoardLogic();
        for (const auto& [type, cells] : logic.PositionsCache()->Cache()) {
            if (type == LockedEmpty || type == Empty) continue;
            for (const auto& at : cells) {
                const auto* piece = logic.PieceAt(at);
                // A building site that needs no time counts as the finished building. It is replaced in this board step
                // or after the restart.
                ++all[PieceType::Parse(type + Has<TransientPieceComponent>(*piece))];
                if (const auto store = piece->GetComponent<RewardsStoreComponent>())
                    for (const auto& [held, count] : store->Rewards()) all[PieceType::Parse(held)] += count;
                if (const auto life = piece->GetComponent<LifeComponent>())
                    all["steps done at " + PieceType::Parse(type)] += life->Current();
                if (const auto site = piece->GetComponent<PieceStateComponent>())
                    all["builders at " + PieceType::Parse(type)] += site->State() == BuildingState::InProgress;
            }
        }
        const auto ships = logic.GetComponent<AirShipLogicComponent>();
        for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Default))
            all[PieceType::Parse(type)] += ships->GetPayloadCountInAllAirships(type);
        for (const auto name :
             {Currency::Coins, Currency::Crystals, Currency::Mana, Currency::Energy, Currency::Worker})
            all[std::string(name)] = CurrencyHelper::Balance(name);
        return all;
    }
    static std::string Difference(const std::string& when, const Inventory& before, Inventory now) {
        std::string text;
        for (const auto& [name, count] : before)
            if (const int there = std::exchange(now[name], 0); there != count)
                text += fmt::format("{}: {} {} instead of {}\n", when, there, name, count);
        for (const auto& [name, count] : now)
            if (count != 0) text += fmt::format("{}: {} {} too many\n", when, count, name);
        return text;
    }
    // Returns a text with the pieces that are lost. Checks only houses and seeds, which nothing but merges and the
    // broom removes. The first chain is left out, because its houses may also go into a wonder.
    std::string Lost() {
        using Flag = PieceTypeFilter;
        static const auto kLasting = [] {
            auto types = PieceType::GetIdsByFilter(Flag::Normal, Flag::Fake | Flag::Multicellular);
            std::erase_if(types, [](int type) { return type / 100 == A1 / 100; });
            std::ranges::copy(PieceType::GetIdsByFilter(Flag::Seed, Flag::Holder), std::back_inserter(types));
            return types;
        }();
        std::string text;
        auto now = Possessions();
        for (const int type : kLasting) {
            const auto name = PieceType::Parse(type);
            if (const int lost = last_[name] - gone_[type] - now[name]; lost > 0)
                text += fmt::format("{} {} are lost\n", lost, name);
        }
        last_ = std::move(now);
        gone_.clear();
        return text;
    }
    std::string Wrong() const {
        for (int tries = 0; tries < 5 && !Hand::Watch(); ++tries) {}
        return WrongWith(Board(), true);
    }

    // Restarts the game in the middle of an action. Returns a text with everything that has changed.
    std::string LeaveAndReturn() {
        do random_.Below(2) == 0 ? Drag() : PressAround();
        while (AnythingEndsSoon());
        const bool calm = PendingChanges::AreDone();
        const auto before = Possessions();
        Game().OnApplicationQuit();
        const auto saved = Possessions();
        End();
        Begin();
        return (calm ? Difference("after leaving the game", before, saved) : "") +
               Difference("after the restart", saved, Possessions());
    }
    // Restarts the game up to 50 hours later or, as with a wrong clock, earlier. No timer may have more time left than
    // its full duration.
    std::string ReturnAnotherDay() {
        auto wrong = Lost();
        Game().OnApplicationQuit();
        End();
        DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600.0 * random_.Between(-50, 50)));
        Begin();
        wrong += Lost();
        for (const auto& timer : Timers())
            if (timer->IsStarted && timer->SecondsLeft() > timer->Delay)
                wrong +=
                    fmt::format("a timer of {1} seconds has {0} seconds left\n", timer->SecondsLeft(), timer->Delay);
        return wrong;
    }
    std::map<std::string, int> done;

private:
    static BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
    template <class Part>
    static bool Has(const Piece& piece) {
        return static_cast<bool>(piece.GetComponent<Part>());
    }
    template <class Event>
    void Count(const char* what) {
        Board().Events().On<Event>().Connect(&*hand_, [this, what](const Event&) { ++done[what]; });
    }
    void TravelTo(const std::string& island) {
        ReloadScene(island);
        while (board_) Frame::Step(kFrame);
        Listen();
    }
    static ApplicationInitializer& Game() { return *Scene::Root().GetBelow<ApplicationInitializer>(); }
    void Begin() {
        ApplicationInitializer::Launch();
        hand_ = New<ScreenHand>();
        Listen();
    }
    void Listen() {
        RunUntilOpen(true);
        board_ = &Board();
        Count<ObstacleKilled>("clears trees");
        Count<MineUsed>("uses mines");
        Count<FogCleared>("opens fogs");
        Count<ChestOpened>("opens chests");
        Count<BuildingFinished>("builds");
        Count<MonumentUsed>("uses wonders");
        Count<PiecesMatched>("merges");
        Count<RewardsDropped>("gathers");
        Board().Events().On<PiecesMatched>().Connect(&*hand_, [this](const PiecesMatched& match) {
            for (const auto& at : match.SourcePiecePositions)
                ++gone_[Board().BoardLogic()->GetPieceAt(at)->PieceType()];
        });
        // The robot sometimes uses the broom by chance. Pieces that the broom removes aren't lost.
        Board().Events().On<PieceRemoved>().Connect(&*hand_, [this](const PieceRemoved& removed) {
            if (Board().GetComponent<BroomComponent>()->IsOut()) ++gone_[removed.PieceType];
        });
    }
    void End() {
        hand_.reset();
        EndGame();
    }

    // Returns the timers of all pieces.
    static std::vector<Handle<TimerComponent>> Timers() {
        std::vector<Handle<TimerComponent>> timers;
        const auto add = [&](const ECSEntity& entity) {
            if (const auto timer = entity.GetComponent<TimerComponent>()) timers.push_back(timer);
        };
        const auto& logic = *Board().BoardLogic();
        for (const auto& [type, cells] : logic.PositionsCache()->Cache())
            for (const auto& at : cells) {
                add(*logic.PieceAt(at));
                for (const auto& part : logic.PieceAt(at)->GetComponentsBy<ECSEntity>()) add(*part);
            }
        return timers;
    }
    // Saves and the clocks of servers have a precision of one second. So a timer with less than three seconds left may
    // end during a restart.
    static bool AnythingEndsSoon() {
        const auto soon = [](auto& timer) { return timer->IsStarted && timer->PassedSeconds() > timer->Delay - 3; };
        if (std::ranges::any_of(Timers(), soon)) return true;
        const auto& logic = *Board().BoardLogic();
        for (const auto& [type, cells] : logic.PositionsCache()->Cache())
            for (const auto& at : cells) {
                const auto* piece = logic.PieceAt(at);
                // A finished site that is being dragged becomes the building only after the drop.
                const auto site = piece->GetComponent<PieceStateComponent>();
                const bool at_once = site && site->State() == BuildingState::Default && !piece->Multicellular();
                if (at_once || (site && site->State() == BuildingState::InProgress && !site->Timer()->IsStarted))
                    return true;
            }
        return false;
    }

    Handle<Piece> Some(bool (*fits)(const Piece&)) {
        const auto& logic = *Board().BoardLogic();
        std::vector<Handle<Piece>> found;
        for (const auto& [type, cells] : logic.PositionsCache()->Cache())
            for (const auto& at : cells)
                if (const auto piece = logic.GetPieceAt(at);
                    piece && Board().PathfindLocker()->HasPath(*piece) && !logic.IsLockedCell(at) && fits(*piece))
                    found.push_back(piece);
        return found.empty() ? nullptr : found[static_cast<std::size_t>(random_.Below(static_cast<int>(found.size())))];
    }

    bool PressAny(const SceneObject& part) {
        auto buttons = part.AllBelow<Button>();
        for (; !buttons.empty(); buttons.pop_back()) {
            std::swap(buttons[static_cast<std::size_t>(random_.Below(static_cast<int>(buttons.size())))],
                      buttons.back());
            if (ScreenHand::Press(*buttons.back())) return true;
        }
        return false;
    }
    // Taps the piece, then presses a button of its bubble.
    void WorkAt(const Handle<Piece>& piece) {
        if (!piece) return;
        hand_->Tap(piece->CachedPosition());
        Pass(random_.Float(0.2F, 0.8F));
        const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        if (!views) return;
        for (const auto& view : views->GetShowedViews())
            if (PressAny(*view->Owner())) return;
    }
    // Presses some random buttons in open windows, then closes the windows that are left.
    void AnswerWindows() {
        const auto ui = UIService::Current();
        for (int tries = random_.Between(1, 6); ui->IsAnyOpen(); Pass(0.3)) {
            const auto window = ui->GetShowed(ui->ShowedWindows().back());
            if (--tries > 0) PressAny(*window->Owner());
            else ui->CloseWindow(window->Name());
        }
    }
    void Drag() {
        const auto piece = Some(IsDraggable);
        if (!piece) return;
        const auto from = piece->CachedPosition();
        const auto like = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(piece->PieceType());
        const auto fellow = like[static_cast<std::size_t>(random_.Below(static_cast<int>(like.size())))];
        hand_->Meanwhile = random_.Below(3) > 0 ? [] {} : std::function<void()>([this] { InterruptDrag(); });
        hand_->Drag(from, random_.Below(3) > 0 ? fellow : from.Shifted(random_.Between(-3, 3), random_.Between(-3, 3)),
                    3);
        Pass(random_.Float(0, 0.3F));
    }
    // Called while a piece is dragged. Interrupts the drag by a purchase, a second finger, a pause of the game, or a
    // window.
    void InterruptDrag() {
        Pass(random_.Float(0, 2));
        switch (random_.Below(4)) {
            case 0:
                CurrencyHelper::Buy({{"A1", random_.Between(1, 3)}}, {"Coins", 100});
                break;
            case 1:
                Thumb::Down(1, SomePoint());
                Pass(0.2);
                Thumb::Move(1, SomePoint());
                Pass(0.2);
                if (random_.Below(2) == 0) Thumb::Up(0, SomePoint());
                Thumb::Up(1, SomePoint());
                break;
            case 2:
                PauseGameFor(random_.Between(0, 100));
                break;
            default:
                UIService::Current()->ShowWindow("SettingsWindow");
        }
        Pass(random_.Float(0, 1));
    }
    Vec2 SomePoint() { return Drawing::screen * Vec2{random_.Float(0, 1), random_.Float(0, 1)}; }
    // Presses random buttons in the top window or, if none is open, on the main screen.
    void PressAround() {
        const auto ui = UIService::Current();
        for (int presses = random_.Between(1, 6); presses > 0; --presses, Pass(random_.Float(0.1F, 0.5F)))
            if (const auto window = ui->IsAnyOpen() ? ui->GetTopWindow() : ui->GetShowed("MainWindow"))
                PressAny(*window->Owner());
    }
    void Unload() {
        for (auto* ship : Board().GetComponent<BoardRenderer>()->ViewRoot().AllBelow<AirShipView>())
            if (ship->IsShown()) {
                hand_->Tap(Board().BoardDef()->GetSectorPosition(ship->At()).SetZ(BoardLayer::Piece));
                return;
            }
    }

    Random random_;
    std::shared_ptr<ScreenHand> hand_ = New<ScreenHand>();
    Handle<BoardController> board_;
    Inventory last_;
    std::map<int, int> gone_;  // Pieces that went into merges or under the broom since `last_`, by type.
};

using Deeds = std::map<std::string, int>;
void Live(int seed, Deeds& deeds) {
    Life life(seed);
    for (int visit = 1; visit <= 10; ++visit) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        for (int act = 0; act < 40; ++act) {
            life.Act();
            life.Pass(0.1 * (act % 7));
            ASSERT_EQ(life.Lost(), "") << "act " << act;
        }
        if (visit % 3 == 0) life.Pass(60);
        if (visit % 2 == 0) { ASSERT_EQ(life.Wrong(), ""); }
        ASSERT_EQ(life.LeaveAndReturn(), "");
        ASSERT_EQ(life.Wrong(), "");
        if (visit % 4 == 0) { ASSERT_EQ(life.ReturnAnotherDay(), ""); }
    }
    for (const auto& [what, count] : life.done) deeds[what] += count;
}

TEST(LifeSoak, NothingIsLostOrDoubledWhenTheGameRestartsAtRandomMoments) {
    Deeds deeds;
    Soak lives("lives", 1);
    while (lives.Next()) Live(lives.Seed(), deeds);
    // A long run plays each game in a process of its own. A single game may be on an island of an event, where the
    // player can't do all of this.
    if (HasFailure() || lives.IsLong()) return;
    for (const char* what :
         {"clears trees", "uses mines", "opens fogs", "opens chests", "uses wonders", "builds", "merges"})
        EXPECT_GT(deeds[what], 0) << "the robot never " << what;
}
}  // namespace
