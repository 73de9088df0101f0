// The robot lives on the island: it merges, taps, answers whatever asks, builds, fells, digs, harvests, opens chests
// and fogs, buys, unloads ships, and pays to wait no longer. It leaves the game at any moment, again and again, and
// must find everything as it was. Every fourth life is spent on an island of events.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "board/whole_save.h"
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

// Much to do, and the means for it.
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
    std::vector<BoardPosition> free;  // some of the young pieces give way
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
            if (!board_) Listen();  // another language makes it anew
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

    // What the player would miss. Pieces count wherever they are: on the ground, held by others, aboard ships. Not the
    // experience of the last step of work: it comes when its pieces have landed, be it after the return.
    using Inventory = std::map<std::string, int>;
    Inventory Possessions() const {
        Inventory all;
        const auto& logic = *Board().BoardLogic();
        for (const auto& [type, cells] : logic.PositionsCache()->Cache()) {
            if (type == LockedEmpty || type == Empty) continue;
            for (const auto& at : cells) {
                const auto* piece = logic.PieceAt(at);
                // A site that takes a moment only is its house already: be it in this step, or as the game opens again.
                ++all[PieceType::Parse(type + Has<PassingPieceComponent>(*piece))];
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
    // Houses and seeds only ever go into merges, unless they are swept away; those of the first chain also into
    // wonders.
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

    // At once, whatever is going on. Answers what is not as it was.
    std::string LeaveAndReturn() {
        do random_.Below(2) == 0 ? Drag() : PressAround();
        while (AnythingEndsSoon());
        const bool calm = WholeSave::IsNow();
        const auto before = Possessions();
        Game().OnApplicationQuit();
        const auto saved = Possessions();
        End();
        Begin();
        return (calm ? Difference("as it left", before, saved) : "") +
               Difference("as it came back", saved, Possessions());
    }
    // Some other day, or with a wrong date. Nothing may need longer than if it began now.
    std::string ReturnAnotherDay() {
        auto wrong = Lost();
        Game().OnApplicationQuit();
        End();
        DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600.0 * random_.Between(-50, 50)));
        Begin();
        wrong += Lost();
        for (const auto& timer : Timers())
            if (timer->IsStarted && timer->SecondsLeft() > timer->Delay)
                wrong += fmt::format("{} seconds are left of {}\n", timer->SecondsLeft(), timer->Delay);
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
        Count<ObstacleKilled>("fells");
        Count<MineUsed>("digs");
        Count<FogCleared>("opens fogs");
        Count<ChestOpened>("opens chests");
        Count<BuildingFinished>("builds");
        Count<MonumentUsed>("asks wonders");
        Count<PiecesMatched>("merges");
        Count<RewardsDropped>("gathers");
        Board().Events().On<PiecesMatched>().Connect(&*hand_, [this](const PiecesMatched& match) {
            for (const auto& at : match.SourcePiecePositions)
                ++gone_[Board().BoardLogic()->GetPieceAt(at)->PieceType()];
        });
        // Now and then its finger finds the broom, and it says yes to anything.
        Board().Events().On<PieceRemoved>().Connect(&*hand_, [this](const PieceRemoved& removed) {
            if (Board().GetComponent<BroomComponent>()->IsOut()) ++gone_[removed.PieceType];
        });
    }
    void End() {
        hand_.reset();
        EndGame();
    }

    static std::vector<Handle<TimerComponent>> Timers() {  // of all pieces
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
    // Saves know whole seconds, and so do clocks on servers: what is over in two may be over as it comes back.
    static bool AnythingEndsSoon() {
        const auto soon = [](auto& timer) { return timer->IsStarted && timer->PassedSeconds() > timer->Delay - 3; };
        if (std::ranges::any_of(Timers(), soon)) return true;
        const auto& logic = *Board().BoardLogic();
        for (const auto& [type, cells] : logic.PositionsCache()->Cache())
            for (const auto& at : cells) {
                const auto* piece = logic.PieceAt(at);
                // A site that is dragged as it gets ready becomes a house once it lies still.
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
    // Taps it, and says yes to what it asks.
    void WorkAt(const Handle<Piece>& piece) {
        if (!piece) return;
        hand_->Tap(piece->CachedPosition());
        Pass(random_.Float(0.2F, 0.8F));
        const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        if (!views) return;
        for (const auto& view : views->GetShowedViews())
            if (PressAny(*view->Where())) return;
    }
    // Reads little and presses anything; what then still stands there it closes.
    void AnswerWindows() {
        const auto ui = UIService::Current();
        for (int tries = random_.Between(1, 6); ui->IsAnyOpen(); Pass(0.3)) {
            const auto window = ui->GetShowed(ui->ShowedWindows().back());
            if (--tries > 0) PressAny(*window->Where());
            else ui->CloseWindow(window->Name());
        }
    }
    void Drag() {
        const auto piece = Some(IsDraggable);
        if (!piece) return;
        const auto from = piece->CachedPosition();
        const auto like = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(piece->PieceType());
        const auto fellow = like[static_cast<std::size_t>(random_.Below(static_cast<int>(like.size())))];
        hand_->Meanwhile = random_.Below(3) > 0 ? [] {} : std::function<void()>([this] { Dawdle(); });
        hand_->Drag(from, random_.Below(3) > 0 ? fellow : from.Shifted(random_.Between(-3, 3), random_.Between(-3, 3)),
                    3);
        Pass(random_.Float(0, 0.3F));
    }
    // With a piece in hand.
    void Dawdle() {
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
                PutAside(random_.Between(0, 100));
                break;
            default:
                UIService::Current()->ShowWindow("SettingsWindow");
        }
        Pass(random_.Float(0, 1));
    }
    Vec2 SomePoint() { return Drawing::screen * Vec2{random_.Float(0, 1), random_.Float(0, 1)}; }
    // Windows that nobody has asked for, and whatever is in them.
    void PressAround() {
        const auto ui = UIService::Current();
        for (int presses = random_.Between(1, 6); presses > 0; --presses, Pass(random_.Float(0.1F, 0.5F)))
            if (const auto window = ui->IsAnyOpen() ? ui->GetTopWindow() : ui->GetShowed("MainWindow"))
                PressAny(*window->Where());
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
    std::map<int, int> gone_;  // since then, into merges or under the broom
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

TEST(LifeSoak, FindsTheIslandAsItWas) {
    Deeds deeds;
    Soak lives("lives", 1);
    while (lives.Next()) Live(lives.Seed(), deeds);
    if (HasFailure() || lives.IsLong()) return;  // the only one may have been on an island of events
    for (const char* what : {"fells", "digs", "opens fogs", "opens chests", "asks wonders", "builds", "merges"})
        EXPECT_GT(deeds[what], 0) << "it never " << what;
}
}  // namespace
