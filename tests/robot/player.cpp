#include "robot/player.h"
#include <fmt/format.h>
#include <algorithm>
#include <array>
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "core/queue.h"
#include "economy/currency_helper.h"
#include "engine/draw/camera.h"
#include "engine/system/time.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "fields/fog_observer.h"
#include "fields/fog_piece.h"
#include "merge/drops.h"
#include "pieces/matchable_piece.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "support/opened_game.h"
#include "trade/customer.h"
#include "tutorial/finger.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"
#include "views/ui_board_view.h"
#include "views/view_definition.h"
#include "world/air_ship_view.h"
#include "world/bed.h"
#include "world/building.h"
#include "world/chest.h"
#include "world/fireflies.h"
#include "world/firefly_view.h"
#include "world/life.h"
#include "world/wonder.h"

namespace {
constexpr double kFrame = 1 / 30.0;
constexpr double kNextQuest = 20;  // seconds that may pass between two quests

bool Is(const Piece& piece, PieceTypeFilter filter) { return PieceType::Is(piece.PieceType(), filter); }
std::string NameOf(const Piece& piece) {
    return PieceType::Parse(piece.PieceType()) + " at " + piece.CachedPosition().ToString();
}
// Buttons by what they say of themselves: what takes the player on comes first, ways out last.
int Rank(std::string_view name) {
    constexpr std::array<std::string_view, 9> kOrder{"claim", "reward", "open", "accept", "Accept",
                                                     "next",  "ok",     "",     "close"};
    for (std::size_t i = 0; i < kOrder.size(); ++i)
        if (!kOrder[i].empty() && name.find(kOrder[i]) != name.npos) return static_cast<int>(i);
    return 7;
}
}  // namespace

Player::Player(std::shared_ptr<ScreenHand> hand) : hand_(std::move(hand)) { StepBack(); }

void Player::Wait(double seconds) {
    for (double passed = 0; passed < seconds; passed += kFrame) {
        DeviceClock::Step(TimeSpan::Of(kFrame));
        Frames(kFrame);
        now_ += kFrame;
        Listen();
    }
}
void Player::Listen() {
    const auto ui = UIService::Current();
    const auto queue = QueueService::Current();
    if (!ui || !queue || heard_ == queue) return;
    heard_ = queue;
    shows_ = ui->OnShowWindowEvent.Connect(Always{[this](const std::string& window) {
        if (queued_ == now_ && !UIWindowType::IsIgnore(window))
            guests_.push_back({now_, now_ - gone_, window, queue_id_});
        if (!UIWindowType::IsIgnore(window)) gone_ = now_;
    }});
    closes_ = ui->OnCloseWindowEvent.Connect(Always{[this](const std::string& window) {
        if (!UIWindowType::IsIgnore(window)) gone_ = now_;
    }});
    performs_ = queue->OnPerform.Connect(Always{[this](const std::string& id) {
        queued_ = now_;
        queue_id_ = id;
    }});
}
void Player::StepBack() {  // to see as much of the island as the camera shows
    Wait(1);
    Touch::Wheel(Drawing::screen * 0.5, -30);
    Wait(1);
}
void Player::Say(const std::string& what) {
    if (OnAct) OnAct(fmt::format("{:02}:{:02} {}", static_cast<int>(now_) / 60, static_cast<int>(now_) % 60, what));
}

void Player::Play(double seconds) {
    double end = now_ + seconds;
    while (now_ < end && stuck_.empty()) {
        const double before = now_;
        const bool acts = Act();
        if (acts) busy_ = now_;
        Wait(acts ? 0.6 : 1);
        NoteEvents();
        if (away_ > 0) end += now_ - before;  // other islands take their own time
        if (!StandsStill()) since_ = now_;
        else if (now_ - since_ > kNextQuest) still_ += now_ - std::exchange(since_, now_ - kNextQuest) - kNextQuest;
    }
}
bool Player::StandsStill() const {
    constexpr int kFirstLessons = 2;
    const bool has_story = GameData<QuestsDataManager>()->IsLoaded();  // islands of events have none
    if (!has_story || !TutorialProgressService::IsCompleted(kFirstLessons)) return false;
    const auto fogs = GameData<FogsDataManager>();
    const auto waits = [&](const std::shared_ptr<QuestEntity>& quest) {
        const auto* fog = dynamic_cast<const TaskClearFogEntity*>(quest->FirstTask().Get());
        const auto at = fog ? fogs->GetFogPositionByUid(fog->FogId()) : std::nullopt;
        return dynamic_cast<const DailyQuestEntity*>(quest.get()) || (at && !fogs->IsLevelReached(*fogs->GetDef(*at)));
    };
    return std::ranges::all_of(GameData<QuestsDataManager>()->ActiveQuests(), waits);
}
void Player::Leave(double seconds) {
    Scene::Root().GetBelow<ApplicationInitializer>()->OnApplicationQuit();
    EndGame();
    tried_.clear();
    was_away_ = false;
    DeviceClock::Step(TimeSpan::Of(seconds));
    since_ = now_ += seconds;
    ApplicationInitializer::Launch();
    RunUntilOpen(true);
    StepBack();
}

bool Player::IsCrowded() const { return Board().BoardLogic()->EmptyCellsFinder()->EmptyCount() < 100; }
bool Player::Act() {
    if (AnswerWindow() || FollowLesson()) return true;
    return GoHome() || LookAtEvents() || UnloadAirShip() || CatchFirefly() || Collect() || Cook() || Merge(5) ||
           Merge(3, true) || UseOrb() || FinishWonder() || LiftFog() || GoToMarket() || GoForEnergy() || Work() ||
           ((IsCrowded() || away_ > 0) && Merge(3));  // an island of events drifts off with all that stands there
}

bool Player::FollowLesson() {
    const auto message = UIService::Current()->GetShowed("TutorialMessageWindow");
    if (auto* next = message && message->IsOpen() ? message->Where()->Find("body/bodyRect/bubble/btnAccept") : nullptr;
        next && next->IsActive() && Press(*next->Get<Button>())) {
        Say("listens");
        return true;
    }
    for (const auto& step : Board().GetComponent<TutorialLogicComponent>()->Steps()) {
        const auto* points = dynamic_cast<UIArrowTutorialStep*>(step.get());
        const auto part = points ? points->PointsAt() : nullptr;
        auto* button = part ? part->GetBelow<Button>() : nullptr;
        if (!button || ++followed_[step->Index] > 20 || !Press(*button)) continue;
        Say("follows the arrow to " + Place(*button));
        return true;
    }
    const auto* hand = Board().GetComponent<BoardRenderer>()->ViewRoot().GetBelow<TutorialMergeFinger>();
    if (!hand) {
        const auto lit = Reachable();  // all that a lesson leaves her
        return lit.size() == 1 && IsWorthATry(*lit[0], true) && TapAndAgree(*lit[0], "taps what is lit,");
    }
    const auto from = hand->From, to = hand->To;
    Say(fmt::format("is shown the way from {} to {}", from.ToString(), to.ToString()));
    hand_->Drag(from, to, 4);
    Wait(1);
    return true;
}
void Player::Fumble(Random& draw) {
    const Vec2 from = {Drawing::screen.x * draw.Float(0.2F, 0.8F), Drawing::screen.y * draw.Float(0.2F, 0.8F)};
    const Vec2 to = from + Vec2{draw.Float(-200, 200), draw.Float(-200, 200)} * draw.Below(2);
    const bool with_two = draw.Below(8) == 0;
    Touch::Down(0, from);
    for (int step = 1; step <= 4; ++step) {
        Wait(0.04);
        Touch::Move(0, from + (to - from) * (step / 4.0));
    }
    if (with_two) Touch::Down(1, Drawing::screen * 0.5);
    Wait(0.04);
    if (draw.Below(20) == 0) PutAside(draw.Below(100));
    Touch::Up(0, to);
    Wait(draw.Float(0, 1));
    Touch::Up(1, from);
}

// Windows.
static std::string NameOnCard(const Button& button) {  // of what it buys
    const auto* card = button.Where()->Parent() ? button.Where()->Parent()->Parent() : nullptr;
    const auto* name = card ? const_cast<SceneObject*>(card)->Find("nameLabel") : nullptr;
    return name ? name->Get<Label>()->Text() : "";
}
std::string Player::Place(const Button& button) {
    std::string place = button.Where()->name;
    for (const auto* o = button.Where()->Parent(); o && o->Parent() && !o->Get<Window>(); o = o->Parent())
        if (o->name != "children" && o->name != "content" && o->name != "panel") place = o->name + "/" + place;
    const auto* window = Window::Of(*button.Where());
    if (const auto name = NameOnCard(button); !name.empty()) place += " " + name;
    return (window ? window->Name() + ": " : "") + place;
}
// The first that she has yet to build; none: -1.
static int NextWonder() {
    for (char chain = 'A'; chain <= 'M'; ++chain)
        if (const int wonder = PieceType::Parse(std::string{chain, 'M'});
            !GameData<CodexDataManager>()->IsPieceUnlocked(wonder))
            return wonder;
    return -1;
}
// Cooks, takes what is free, keeps her beds in seeds, and spends on her next wonder and the season what she can spare.
bool Player::Wants(const Button& button) {
    const auto events = EventGamesLogicComponent::Current();
    const auto season = events ? events->Active(EventGroup::Seasonal) : nullptr;
    const auto name = button.Where()->name;
    if (name == "btnComplete" || name == "building") return true;
    if (name != "btnBuy") return false;
    const bool free = button.Where()->GetBelow<Label>()->Text() == LocalizationService::Get("common.button.claim");
    if (free || Place(button).starts_with("EnergyShopWindow")) return free;
    std::vector<int> wishes{PieceType::SK1_PR};
    constexpr int kSavings = 1000;
    if (CurrencyHelper::Balance(Currency::Coins) > kSavings) {
        std::vector<int> chains{NextWonder()};
        if (season) chains.insert(chains.end(), {season->Settings.SeasonChain, season->Settings.SeasonChests});
        for (const int one : chains)
            for (const int piece : GameData<MatchDefinitionComponent>()->GetChain(one)) wishes.push_back(piece);
    }
    return std::ranges::any_of(wishes, [card = NameOnCard(button)](int piece) {
        return !card.empty() && card == LocalizationService::Get("piece.name." + PieceType::Parse(piece), "");
    });
}
bool Player::GoToMarket() {
    if (now_ < market_ || GameData<LevelsDataManager>()->Level() < 3) return false;
    auto* screen = &*UIService::Current()->GetShowed("MainWindow")->Where();
    auto* stall = screen->Find("bottomButtonsCanvasGroups/shopBaseButton");
    if (!stall || !Press(*stall->Get<Button>())) return false;
    Say("goes to the market");
    market_ = now_ + 300;
    return true;
}
// As long as a lucky card waits for her.
bool Player::GoForEnergy() {
    auto* panel = UIService::Current()
                      ->GetShowed("ResourcePanelWindow")
                      ->Where()
                      ->Find("resourceContainerDown/#ResourcePanelContainerDownEnergy/panel");
    if (now_ < energy_ || !panel->Find("mark")->IsActive()) return false;
    auto* plus = panel->GetBelow<Button>();
    if (!plus || !Press(*plus)) return false;
    Say("wants a lucky card");
    energy_ = now_ + 60;
    return true;
}
bool Player::Press(Button& button) {
    auto& where = *button.Where();
    const auto* eye = Touch::Eye(where);
    if (!eye || !where.box) return false;
    const Vec2 at = eye->ToScreen(where.box->InWorld({0.5F, 0.5F}).Flat());
    const auto* hit = Touch::Hit(at);
    if (!hit || hit->Where()->GetAbove<Button>() != &button) return false;
    Touch::Down(0, at);
    Wait(0.05);
    Touch::Up(0, at);
    Wait(0.05);
    return true;
}
// False: it stands in no list, or is in sight already.
bool Player::ScrollTo(const Button& button) {
    const auto* list = button.Where()->GetAbove<ScrollView>();
    const auto* eye = list ? Touch::Eye(*list->Where()) : nullptr;
    if (!eye) return false;
    const auto middle = [&](const SceneObject& o) { return eye->ToScreen(o.box->InWorld({0.5F, 0.5F}).Flat()); };
    const Vec2 from = middle(*list->Where());
    const float way = from.x - middle(*button.Where()).x, reach = Drawing::screen.x / 5;
    if (std::abs(way) < reach) return false;
    Touch::Down(0, from);
    for (int step = 1; step <= 5; ++step) {
        Wait(0.04);
        Touch::Move(0, from + Vec2{std::clamp(way, -reach, reach) * static_cast<float>(step) / 5, 0});
    }
    Wait(0.2);
    Touch::Up(0, from + Vec2{std::clamp(way, -reach, reach), 0});
    Wait(0.5);
    return true;
}
bool Player::AnswerWindow() {
    const auto ui = UIService::Current();
    if (!ui->IsAnyOpen()) {
        pressed_.clear();
        return false;
    }
    Handle<Window> window;
    for (const auto& name : ui->ShowedWindows())
        if (!UIWindowType::IsIgnore(name)) window = ui->GetShowed(name);
    if (!window->IsOpen() || window->Name() == "PretendVideoWindow") return true;  // it comes or goes, or is watched
    std::vector<Button*> buttons = window->Where()->AllBelow<Button>();
    constexpr std::array kShops{"OrdersWindow", "MarketWindow",   "EnergyShopWindow",
                                "CloneWindow",  "HardShopWindow", "SpecialOfferWindow"};
    if (std::ranges::find(kShops, window->Name()) != kShops.end())  // where much could be done
        std::erase_if(buttons, [&](Button* button) {
            const int enough = button->Where()->name == "btnBuy" && window->Name() == "MarketWindow" ? 4 : 1;
            return button != &*window->close && (!Wants(*button) || pressed_[Place(*button)] >= enough);
        });
    const bool shops = window->Name() == "MarketWindow";
    std::ranges::stable_sort(buttons, {}, [&](Button* button) {
        if (shops) return std::pair(button == &*window->close ? 2 : button->Where()->name == "btnBuy" ? 0 : 1, 0);
        const auto place = Place(*button);
        return std::pair(pressed_[place], Rank(place));
    });
    for (auto* button : buttons) {
        const auto place = Place(*button);
        if (!Press(*button)) {
            constexpr int kFar = 12;
            if (shops && button != &*window->close && ++pressed_["scrolls"] < kFar && ScrollTo(*button)) return true;
            continue;
        }
        Say(place);
        if (++pressed_[place] > 30) stuck_ = "no way out of " + window->Name();
        return true;
    }
    const Vec2 middle = Drawing::screen * 0.5;
    Say(window->Name() + ": anywhere");
    Touch::Down(0, middle);
    Wait(0.05);
    Touch::Up(0, middle);
    if (++pressed_[""] > 300) stuck_ = "nothing to press in " + window->Name();
    return true;
}

// The board.
std::vector<Handle<Piece>> Player::Reachable() const {
    std::vector<Handle<Piece>> pieces;
    for (const auto& [type, positions] : Board().BoardLogic()->PositionsCache()->Cache())
        for (const auto& at : positions)
            if (const auto piece = Board().BoardLogic()->GetPieceAt(at);
                piece && Board().PathfindLocker()->HasPath(*piece) && !Board().BoardLogic()->IsLockedCell(at))
                pieces.push_back(piece);
    return pieces;
}
bool Player::IsWorthATry(const Piece& piece, bool works) {
    auto& last = tried_[piece.Id()];
    if (now_ < last.next) return false;
    last.next = now_ + (works ? 4 : last.pause);
    if (!works) last.pause = std::min(last.pause * 2, 120.0);
    return true;
}

std::map<int, std::vector<BoardPosition>> Player::Mergeable() const {
    std::map<int, std::vector<BoardPosition>> like;
    for (const auto& piece : Reachable()) {
        const auto match = piece->GetComponent<MatchablePieceComponent>();
        if (match && match->IsMatchable() && IsDraggable(*piece) && !Is(*piece, PieceTypeFilter::Multicellular))
            like[piece->PieceType()].push_back(piece->CachedPosition());
    }
    return like;
}
bool Player::Merge(int at_least, bool only_new) {
    const auto& logic = *Board().BoardLogic();
    const auto& chains = *logic.GetComponent<MatchDefinitionComponent>();
    const auto& book = *GameData<CodexDataManager>();
    for (const auto& [type, there] : Mergeable())
        if ((!only_new || !book.IsPieceUnlocked(chains.GetNext(type))) && chains.GetPieceAmountForMatch(type) > 1 &&
            static_cast<int>(there.size()) >= at_least && now_ >= given_up_[type] &&
            Gather(type, there, static_cast<std::size_t>(at_least)))
            return true;
    return false;
}
// Brings them together around the densest place, the last one onto its fellows.
bool Player::Gather(int type, std::vector<BoardPosition> there, std::size_t amount) {
    const auto& logic = *Board().BoardLogic();
    std::vector<BoardPosition> group;
    for (const auto& start : there) {
        std::vector<BoardPosition> found{start};
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const auto& next : there)
                if (found[i].IsNeighbor(next) && std::ranges::find(found, next) == found.end()) found.push_back(next);
        if (found.size() > group.size()) group = found;
    }
    std::vector<BoardPosition> others;
    for (const auto& at : there)
        if (std::ranges::find(group, at) == group.end()) others.push_back(at);
    BoardPosition mover, to = group.front();
    if (group.size() >= amount) {  // they lie together already: one of them is lifted and dropped on a fellow
        mover = group.back();
        to = *std::ranges::find_if(group, [&](auto p) { return p.IsNeighbor(mover); });
    } else if (others.empty()) {
        return false;
    } else {
        mover = *std::ranges::min_element(others, {}, [&](auto p) { return BoardPosition::SqrMagnitude(p, to); });
        if (group.size() + 1 < amount)
            for (const auto& member : group)
                for (const auto& beside : member.Neighbors())
                    if (member.IsNeighbor(beside) && logic.IsPointValid(beside) && logic.IsEmpty(beside) &&
                        !logic.IsLockedCell(beside))
                        to = beside;
    }
    Say(fmt::format("drags {} from {} to {}", PieceType::Parse(type), mover.ToString(), to.ToString()));
    hand_->Drag(mover, to, 4);
    if (std::exchange(gathers_, type) != type) gathered_ = 0;
    if (++gathered_ > 8) given_up_[type] = now_ + 60;  // they find no room together
    for (int i = 0; i < 20 && (logic.IsLockedCell(mover) || logic.IsLockedCell(to) || i < 3); ++i) Wait(0.1);
    const auto still = logic.GetPieceAt(mover);
    if (still && still->PieceType() == type) {
        Say("  which stays where it is");
        if (const auto free = logic.EmptyCellsFinder()->FindNear(mover, 1); !free.empty())
            hand_->Tap(free.front());  // panels go that hung before it
        given_up_[type] = now_ + 30;
    }
    return true;
}

bool Player::Collect() {
    for (const auto& piece : Reachable()) {
        const auto store = piece->GetComponent<RewardsStoreComponent>();
        const bool waits = store && store->IsComplete() && !store->IsScatter();
        const auto id = piece->Id();
        if ((!waits && !Is(*piece, PieceTypeFilter::Resource) && !Is(*piece, PieceTypeFilter::OrderPiece)) ||
            !IsWorthATry(*piece))
            continue;
        Say("takes " + NameOf(*piece));
        hand_->Tap(piece->CachedPosition());
        Wait(0.5);
        if (!piece || (store && !store->IsComplete())) tried_.erase(id);
        return true;
    }
    return false;
}
bool Player::TapAndAgree(Piece& piece, const std::string& what) {
    Say(what + " " + NameOf(piece));
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    hand_->Tap(piece.CachedPosition());
    Wait(0.7);
    if (!views) return true;
    for (const auto& view : views->GetShowedViews())
        for (auto* button : view->Where()->AllBelow<Button>()) {
            const auto name = button->Where()->name;
            if (!Press(*button)) continue;
            Say("  " + name);
            return true;
        }
    return true;
}
bool Player::Cook() {
    auto customers = CustomerComponent::All();
    std::ranges::stable_partition(
        customers, [](auto& one) { return one->Order && OrderRushService::IsAbout(one->Order->Customer); });
    for (const auto& customer : customers) {
        if (!customer->Order || !Board().PathfindLocker()->HasPath(*customer->ContextPiece())) continue;
        const auto state = customer->Order->State();
        if (state != OrderState::Enough && (state != OrderState::Complete || !customer->HasRoom())) continue;
        if (IsWorthATry(*customer->ContextPiece(), true))
            return TapAndAgree(*customer->ContextPiece(), state == OrderState::Enough ? "cooks for" : "serves");
    }
    return false;
}
// An orb stands for the piece that is missing: she spends it on the finest pair.
bool Player::UseOrb() {
    const auto& logic = *Board().BoardLogic();
    const auto& chains = *logic.GetComponent<MatchDefinitionComponent>();
    std::optional<BoardPosition> orb;
    for (const auto& piece : Reachable())
        if (piece->PieceType() == PieceType::Boost_CR) orb = piece->CachedPosition();
    if (!orb) return false;
    std::vector<BoardPosition> pair;
    int highest = 4;  // common pieces aren't worth it
    for (const auto& [type, there] : Mergeable()) {
        const int level = chains.GetIndexInChain(type);
        if (there.size() < 2 || type == PieceType::Boost_CR || level <= highest || now_ < given_up_[type]) continue;
        pair = there;
        highest = level;
    }
    if (pair.empty() || !IsWorthATry(*logic.GetPieceAt(*orb))) return false;
    const auto lone = [&](BoardPosition at) {
        return std::ranges::none_of(pair, [&](auto other) { return other.IsNeighbor(at); });
    };
    std::ranges::stable_sort(pair, {}, lone);  // those that lie together come first
    std::ranges::stable_sort(pair.begin() + 1, pair.end(), std::greater(),
                             [&](auto at) { return at.IsNeighbor(pair[0]); });
    const int type = logic.GetPieceAt(pair[0])->PieceType();
    if (!pair[0].IsNeighbor(pair[1])) return Gather(type, pair, 2);
    Say("spends an orb on " + NameOf(*logic.GetPieceAt(pair[0])));
    hand_->Drag(*orb, pair[0], 4);
    given_up_[type] = now_ + 30;
    Wait(2);
    return true;
}
// Four of the finest houses make a chain's wonder, on its plinth.
bool Player::FinishWonder() {
    const auto& chains = *GameData<MatchDefinitionComponent>();
    for (const auto& piece : Reachable()) {
        const int wonder = chains.GetNext(piece->PieceType());
        if (wonder == -1 || chains.GetNext(wonder) != -1) continue;
        const auto plinth = Wonders::FindReachable(Board(), wonder - 1);
        if (!plinth || !Wonders::Takes(*plinth, *piece) || !IsWorthATry(*piece)) continue;
        Say("gives to the wonder " + NameOf(*piece));
        hand_->Tap(piece->CachedPosition());
        Wait(2);
        return true;
    }
    return false;
}
bool Player::LiftFog() {
    const auto fogs = GameData<FogsDataManager>();
    for (const auto& [center, def] : fogs->VisibleFogPositions()) {
        const auto observer = fogs->GetFogObserver(center);
        if (!observer || !observer->CanBeReached() || !observer->CanBeCleared() || observer->IsOpening()) continue;
        if (CurrencyHelper::Balance(Currency::Mana) < def->Price.Amount) continue;
        const auto piece = Board().BoardLogic()->GetPieceAt(center.SetZ(BoardLayer::Piece));
        if (piece && IsWorthATry(*piece)) return TapAndAgree(*piece, "lifts " + def->Uid + ",");
    }
    return false;
}
// Chests and sites first; then wonders, which give most, and beds that lie fallow; then the trees and mines of the
// chain whose wonder she wants next.
bool Player::Work() {
    const bool has_builder = CurrencyHelper::Balance(Currency::Worker) > 0;
    using enum PieceTypeFilter;
    std::vector<std::pair<std::tuple<bool, bool, char>, Handle<Piece>>> jobs;
    Handle<Piece> lacks_energy;
    for (const auto& piece : Reachable()) {
        if (piece->GetComponent<ChestPieceComponent>()) {
            if (IsWorthATry(*piece)) return TapAndAgree(*piece, "opens");
        } else if (const auto site = piece->GetComponent<PieceStateComponent>()) {
            const bool waits = site->State() == BuildingState::Waiting || site->State() == BuildingState::Warning;
            const auto* built = GetPieceDef(piece->PieceType() + 1);
            const auto price = built ? built->ExchangePrice : std::nullopt;  // instead of a builder
            const bool is_paid = dynamic_cast<const PaidPieceStateComponent*>(site.Get());
            const bool can = is_paid ? !price || CurrencyHelper::IsCanPurchase(*price) : has_builder;
            if (waits && can && IsWorthATry(*piece, true)) return TapAndAgree(*piece, "builds");
        } else if (const auto work = piece->GetComponent<WorkplaceLifeComponent>()) {
            const bool rests = work->TimerCooldown && work->TimerCooldown->IsStarted;
            if (piece->GetComponent<ReproductionLifeComponent>() || work->Locker()->IsLocked() || rests ||
                (work->IsUseWorker && !has_builder))
                continue;
            if (CurrencyHelper::Balance(work->Energy().Currency) < work->Energy().Amount) {
                lacks_energy = piece;
                continue;
            }
            const auto name = PieceType::Parse(piece->PieceType());  // as OB5_B or MN_A2
            const char chain = name.size() > name.find('_') + 1 ? name[name.find('_') + 1] : 'Z';
            const int wonder = PieceType::Parse(std::string{chain, 'M'});
            const bool waits_its_turn = !Is(*piece, Normal | Multicellular) && !Is(*piece, Garden);
            jobs.emplace_back(std::tuple(waits_its_turn, GameData<CodexDataManager>()->IsPieceUnlocked(wonder), chain),
                              piece);
        }
    }
    std::ranges::stable_sort(jobs, {}, [](const auto& job) { return job.first; });
    for (const auto& [rank, piece] : jobs)
        if (IsWorthATry(*piece, true)) return TapAndAgree(*piece, "works at");
    constexpr int kLessonOfLottery = 11;  // that there is more energy she learns when she has none
    return lacks_energy && !TutorialProgressService::IsCompleted(kLessonOfLottery) && IsWorthATry(*lacks_energy) &&
           TapAndAgree(*lacks_energy, "has no energy for");
}

// Those that carry something for an event, where nothing hides them.
bool Player::CatchFirefly() {
    const auto fireflies = Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    if (now_ < fireflies_ || !fireflies) return false;
    auto all = fireflies->Resting();
    all.insert(all.end(), fireflies->Flying().begin(), fireflies->Flying().end());
    for (const auto& firefly : all) {
        const Vec2 at = Board().BoardDef()->ViewCamera->ToScreen(firefly->Where()->Position());
        const bool seen = at.x > 0 && at.y > 0 && at.x < Drawing::screen.x && at.y < Drawing::screen.y;
        const auto kind = firefly->GetKind();
        const bool wants = kind == FireflyView::Kind::Event || (kind == FireflyView::Kind::Ad && watches_videos);
        if (!wants || !seen || Touch::Hit(at)) continue;
        Say(kind == FireflyView::Kind::Ad
                ? "catches a firefly with a gift"
                : fmt::format("catches a firefly with {} {}", firefly->Reward.Amount, firefly->Reward.Currency));
        Touch::Down(0, at);
        Wait(0.05);
        Touch::Up(0, at);
        fireflies_ = now_ + 2;
        return true;
    }
    return false;
}
// What was bought or won hangs over the island until she taps it.
bool Player::UnloadAirShip() {
    if (now_ < air_ships_) return false;
    for (const auto* ship : Board().GetComponent<BoardRenderer>()->ViewRoot().AllBelow<AirShipView>())
        if (ship->IsShown()) {
            Say("unloads an air ship");
            hand_->Tap(Board().BoardDef()->GetSectorPosition(ship->At()).SetZ(BoardLayer::Piece));
            air_ships_ = now_ + 20;
            return true;
        }
    return false;
}
bool Player::LookAtEvents() {
    const auto events = EventGamesLogicComponent::Current();
    if (!events || now_ < events_next_) return false;
    for (const auto& event : events->EventGames()) {
        const auto& settings = event->Settings;
        const bool runs = event->State() >= EventGameState::InProgress && event->State() < EventGameState::Complete;
        const bool sets_off = settings.IsIsland() && !settings.IsHere() && !was_away_;
        if (!runs || settings.TokenName.empty() || !(sets_off || EventStages::IsAnyGiftWaiting(*event))) continue;
        auto* panel = UIService::Current()
                          ->GetShowed("ResourcePanelWindow")
                          ->Where()
                          ->Find("eventGamesContainerDown/#ResourcePanelContainerDown" +
                                 std::string(settings.TokenName) + "/panel");
        if (!panel || !panel->IsActive() || !Press(*panel->Get<Button>())) continue;
        Say("looks at " + event->Name());
        events_next_ = now_ + 20;
        return true;
    }
    return false;
}
bool Player::GoHome() {
    constexpr double kStays = 300, kBored = 15;
    if (ProfileService::Current()->CurrentProfile()->CurrentFieldName() == GameFieldNames::MAIN_FIELD_NAME) {
        away_ = 0;
        return false;
    }
    if (!std::exchange(was_away_, true) || away_ == 0) away_ = now_;
    auto* way =
        UIService::Current()->GetShowed("ResourcePanelWindow")->Where()->Find("#ResourcePanelContainerDownBack");
    const bool stays = now_ < away_ + kStays && now_ < busy_ + kBored;
    if (stays || !way || !way->IsActive() || !Press(*way->Get<Button>())) return false;
    Say(fmt::format("goes home, with {} energy left and {} moons", CurrencyHelper::Balance(Currency::EventEnergy),
                    CurrencyHelper::Balance(Currency::EventToken)));
    away_ = now_;  // or asks again, after a while
    for (int frame = 0; frame < 600 && !IsGameOpen(); ++frame) Wait(kFrame);
    return true;
}
void Player::NoteEvents() {
    const auto events = EventGamesLogicComponent::Current();
    if (!events) return;
    for (const auto& event : events->EventGames()) {
        if (event->Steps.empty() || event->State() < EventGameState::InProgress) continue;
        auto& [type, steps, of] = events_[event->Id];
        type = event->EventType;
        of = static_cast<int>(event->Steps.size());
        int reached = event->Step();
        if (event->Settings.Group == EventGroup::Seasonal)
            for (const int piece : GameData<MatchDefinitionComponent>()->GetChain(event->Settings.SeasonChain))
                reached += GameData<CodexDataManager>()->IsPieceUnlocked(piece);
        steps = std::max(steps, reached);
    }
}
// Beside what docs/events.md expects of three visits a day.
std::string Player::Events() const {
    const std::map<EventGameType, const char*> expected{{EventGameType::GnomeRush, "7 to 9"},
                                                        {EventGameType::GnomeRush4, "8 or 9"},
                                                        {EventGameType::ChestRush, "8, at first 10"},
                                                        {EventGameType::ChestRush4, "9"},
                                                        {EventGameType::OrderRush, "6"},
                                                        {EventGameType::UnicornIsland, "10"},
                                                        {EventGameType::FluffyIsland, "10"},
                                                        {EventGameType::PhoenixIsland, "10"},
                                                        {EventGameType::SeasonalSpring, "9"},
                                                        {EventGameType::SeasonalSummer, "9"}};
    std::string table = "  event           steps  of  expected\n";
    const auto running = EventGamesLogicComponent::Current()->EventGames();
    for (const auto& [id, event] : events_) {
        const auto found = std::ranges::find(running, id, [](auto& one) { return one->Id; });
        const bool runs = found != running.end() && (*found)->State() < EventGameState::Complete;
        table +=
            fmt::format("  {:<16}{:>5}{:>4}  {}{}\n", kEnumNames<EventGameType>[static_cast<std::size_t>(event.event)],
                        event.steps, event.of, expected.at(event.event), runs ? ", and it still runs" : "");
    }
    return table;
}

std::string Player::Uninvited() const {
    std::string table = "  day  time      calm s  window\n";
    for (const auto& [at, calm, window, brought_by] : guests_) {
        const int seconds = 8 * 3600 + static_cast<int>(at);
        table += fmt::format("{:>5}  {:02}:{:02}:{:02}{:>8.0f}  {}{}\n", seconds / 86400 + 1, seconds / 3600 % 24,
                             seconds / 60 % 60, seconds % 60, calm, window,
                             brought_by.starts_with(window) ? brought_by.substr(window.size()) : ", " + brought_by);
    }
    return table;
}
std::string Player::Columns() { return "  day  time  level  fogs  quests  coins  crystals  mana  energy  still  new"; }
std::string Player::Owns() const {
    const auto balance = [](std::string_view currency) { return CurrencyHelper::Balance(currency); };
    return fmt::format("{:>7}{:>6}{:>8}{:>7}{:>10}{:>6}", GameData<LevelsDataManager>()->Level(),
                       GameData<FogsDataManager>()->ClearedFogPositions().size(), QuestsDone(),
                       balance(Currency::Coins), balance(Currency::Crystals), balance(Currency::Mana));
}
std::string Player::Standing() const {
    const int minutes = 8 * 60 + static_cast<int>(now_ / 60);  // she first comes at eight
    return fmt::format("{:>5}{:>6}", minutes / 1440 + 1, fmt::format("{}:{:02}", minutes / 60 % 24, minutes % 60)) +
           Owns() + fmt::format("{:>8}", CurrencyHelper::Balance(Currency::Energy));
}
std::set<std::string> Player::Found() const {
    std::set<std::string> found{"level " + std::to_string(GameData<LevelsDataManager>()->Level())};
    for (const auto& [at, fog] : GameData<FogsDataManager>()->ClearedFogPositions()) found.insert(fog->Uid);
    for (const auto& [first, chain] : GameData<CodexDataManager>()->Items())
        for (const int piece : chain.Unlocked)
            if (piece > 0) found.insert(PieceType::Parse(piece));
    return found;
}
int Player::QuestsDone() const { return static_cast<int>(GameData<QuestsDataManager>()->FinishedQuests().size()); }
std::string Player::Worries() const {
    std::string text = fmt::format("    {} cells free; wants", Board().BoardLogic()->EmptyCellsFinder()->EmptyCount());
    for (const auto& quest : GameData<QuestsDataManager>()->ActiveQuests()) text += " " + quest->Id;
    for (const auto& order : GameData<OrdersDataManager>()->Orders()) {
        text += fmt::format("; {} asks for {}", PieceType::Parse(order->Customer), order->Def.Uid);
        for (const auto& lacks : order->Def.Missing())
            text += fmt::format(", lacks {} {}", lacks.Amount, lacks.Currency);
    }
    if (const auto fog = GameData<FogsDataManager>()->GetNextFog())
        text += fmt::format("; {} costs {}", fog->Uid, fog->Price.Amount);
    return text;
}
