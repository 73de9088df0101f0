// The part of Player for windows, shops and events, and for everything that flies over the board.
#include <fmt/format.h>
#include <algorithm>
#include <array>
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "robot/player.h"
#include "support/thumb.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_view.h"

namespace {
// Sort order of buttons, by their names: buttons that continue come first, those that close the window last.
int Rank(std::string_view name) {
    constexpr std::array<std::string_view, 9> kOrder{"claim", "reward", "open", "accept", "Accept",
                                                     "next",  "ok",     "",     "close"};
    for (std::size_t i = 0; i < kOrder.size(); ++i)
        if (!kOrder[i].empty() && name.find(kOrder[i]) != name.npos) return static_cast<int>(i);
    return 7;
}
}  // namespace

static std::string NameOnCard(const Button& button) {  // The name of the goods that the button buys.
    const auto* card = button.Owner()->Parent() ? button.Owner()->Parent()->Parent() : nullptr;
    const auto* name = card ? const_cast<SceneObject*>(card)->Find("nameLabel") : nullptr;
    return name ? name->Get<Label>()->Text() : "";
}
std::string Player::Place(const Button& button) {
    std::string place = button.Owner()->name;
    for (const auto* o = button.Owner()->Parent(); o && o->Parent() && !o->Get<Window>(); o = o->Parent())
        if (o->name != "children" && o->name != "content" && o->name != "panel") place = o->name + "/" + place;
    const auto* window = Window::Of(*button.Owner());
    if (const auto name = NameOnCard(button); !name.empty()) place += " " + name;
    return (window ? window->Name() + ": " : "") + place;
}
// The first wonder that the player hasn't built yet. -1 if there is none.
static int NextWonder() {
    for (char chain = 'A'; chain <= 'M'; ++chain)
        if (const int wonder = PieceType::Parse(std::string{chain, 'M'});
            !GameData<CodexDataManager>()->IsPieceUnlocked(wonder))
            return wonder;
    return -1;
}
// True if the player has more coins than the next wonder takes.
static bool IsRich() {
    constexpr int kRich = 2500;
    return CurrencyHelper::Balance(Currency::Coins) > kRich;
}
static bool BuysEnergy() {
    constexpr int kShort = 5;
    return TutorialProgressService::IsCompeted(Lesson::Energy) && CurrencyHelper::Balance(Currency::Energy) < kShort &&
           IsRich();
}
// True if the player wants to press this button in a shop. Always: to cook, to take free goods, to open the market's
// page of buildings, and to buy seeds if there is room. With savings: to buy pieces for the next wonder and the season.
// With many coins: also pieces for quests, the best chests of their chains, portraits and wishing orbs.
bool Player::Wants(const Button& button) const {
    const auto events = EventGamesLogicComponent::Current();
    const auto season = events ? events->Active(EventGroup::Seasonal) : nullptr;
    const auto name = button.Owner()->name;
    if (name == "btnComplete" || name == "building") return true;
    const bool energy = name == "buy" && Place(button).starts_with("EnergyShopWindow");
    if (name != "btnBuy" && !energy) return false;
    const bool free = button.Owner()->GetBelow<Label>()->Text() == LocalizationService::Get("common.button.claim");
    if (free || energy) return free || BuysEnergy();
    std::vector<int> wishes;
    if (!IsCrowded()) wishes.push_back(PieceType::SK1_PR);
    constexpr int kSavings = 1000;
    if (CurrencyHelper::Balance(Currency::Coins) > kSavings) {
        std::vector<int> chains{NextWonder()};
        if (IsRich() && !IsCrowded()) {
            wishes.insert(wishes.end(), {PieceType::CH_NPC, PieceType::Boost_CR});
            for (const int piece : WantedPieces()) {
                chains.push_back(piece);
                wishes.push_back(PieceType::Parse("CH3_" + PieceType::Parse(piece).substr(0, 1)));
            }
        }
        if (season && !IsCrowded()) chains.insert(chains.end(), {season->Settings.Chain, season->Settings.Chests});
        for (const int one : chains)
            for (const int piece : GameData<MatchDefinitionComponent>()->GetChain(one)) wishes.push_back(piece);
    }
    return std::ranges::any_of(wishes, [card = NameOnCard(button)](int piece) {
        return !card.empty() && card == LocalizationService::Get("piece.name." + PieceType::Parse(piece), "");
    });
}
bool Player::GoToMarket() {
    if (now_ < next_market_ || GameData<LevelsDataManager>()->Level() < 3) return false;
    auto* screen = &*UIService::Current()->GetShowed("MainWindow")->Owner();
    auto* stall = screen->Find("bottomButtonsCanvasGroups/shopBaseButton");
    if (!stall || !Press(*stall->Get<Button>())) return false;
    Say("goes to the market");
    next_market_ = now_ + 300;
    return true;
}
// Opens the energy shop if there is a free lottery card, or if the player can afford energy.
bool Player::GoForEnergy() {
    auto* panel = UIService::Current()
                      ->GetShowed("ResourcePanelWindow")
                      ->Owner()
                      ->Find("resourceContainerDown/#ResourcePanelContainerDownEnergy/panel");
    if (now_ < next_energy_ || !(panel->Find("mark")->IsActive() || BuysEnergy())) return false;
    auto* plus = panel->GetBelow<Button>();
    if (!plus || !Press(*plus)) return false;
    Say("opens the energy shop");
    next_energy_ = now_ + 60;
    return true;
}
bool Player::Press(Button& button) {
    auto& where = *button.Owner();
    const auto* eye = Touch::CameraOf(where);
    if (!eye || !where.box) return false;
    const Vec2 at = eye->ToScreen(where.box->InWorld({0.5F, 0.5F}).Flat());
    const auto* hit = Touch::Hit(at);
    if (!hit || hit->Owner()->GetAbove<Button>() != &button) return false;
    Thumb::Down(0, at);
    Wait(0.05);
    Thumb::Roll(0);
    Wait(0.05);
    return true;
}
// Scrolls the button's list towards the button. Returns false if there is no list, or if the button is visible already.
bool Player::ScrollTo(const Button& button) {
    const auto* list = button.Owner()->GetAbove<ScrollView>();
    const auto* eye = list ? Touch::CameraOf(*list->Owner()) : nullptr;
    if (!eye) return false;
    const auto middle = [&](const SceneObject& o) { return eye->ToScreen(o.box->InWorld({0.5F, 0.5F}).Flat()); };
    const Vec2 from = middle(*list->Owner());
    const float way = from.x - middle(*button.Owner()).x, reach = Drawing::screen.x / 5;
    if (std::abs(way) < reach) return false;
    Thumb::Down(0, from);
    for (int step = 1; step <= 5; ++step) {
        Wait(0.04);
        Thumb::Move(0, from + Vec2{std::clamp(way, -reach, reach) * static_cast<float>(step) / 5, 0});
    }
    Wait(0.2);
    Thumb::Up(0, from + Vec2{std::clamp(way, -reach, reach), 0});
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
    // The window is opening or closing, or a video ad is playing.
    if (!window->IsOpen() || window->Name() == "PretendVideoWindow") return true;
    std::vector<Button*> buttons = window->Owner()->AllBelow<Button>();
    constexpr std::array kShops{"OrdersWindow", "MarketWindow",   "EnergyShopWindow",
                                "CloneWindow",  "HardShopWindow", "SpecialOfferWindow"};
    // In shops, presses only buttons that the player wants.
    if (std::ranges::find(kShops, window->Name()) != kShops.end())
        std::erase_if(buttons, [&](Button* button) {
            const int enough = button->Owner()->name == "btnBuy" && window->Name() == "MarketWindow" ? 4 : 1;
            return button != &*window->close && (!Wants(*button) || pressed_[Place(*button)] >= enough);
        });
    const bool shops = window->Name() == "MarketWindow";
    std::ranges::stable_sort(buttons, {}, [&](Button* button) {
        if (shops) return std::pair(button == &*window->close ? 2 : button->Owner()->name == "btnBuy" ? 0 : 1, 0);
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
        if (++pressed_[place] > 30) stuck_ = "can't close the window " + window->Name();
        return true;
    }
    const Vec2 middle = Drawing::screen * 0.5;
    Say(window->Name() + ": taps the middle of the screen");
    Thumb::Down(0, middle);
    Wait(0.05);
    Thumb::Roll(0);
    if (++pressed_[""] > 300) stuck_ = "finds no button in the window " + window->Name();
    return true;
}

// Fireflies, air ships and events.

// Catches fireflies that no panel covers: those for events and, with `watches_videos`, also those with a gift.
bool Player::CatchFirefly() {
    const auto fireflies = Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    if (now_ < next_firefly_ || !fireflies) return false;
    auto all = fireflies->Resting();
    all.insert(all.end(), fireflies->Flying().begin(), fireflies->Flying().end());
    for (const auto& firefly : all) {
        const Vec2 at = Board().BoardDef()->ViewCamera->ToScreen(firefly->Owner()->Position());
        const bool seen = at.x > 0 && at.y > 0 && at.x < Drawing::screen.x && at.y < Drawing::screen.y;
        const auto kind = firefly->GetKind();
        const bool wants = kind == FireflyView::Kind::Event || (kind == FireflyView::Kind::Ad && watches_videos);
        if (!wants || !seen || Touch::Hit(at)) continue;
        Say(kind == FireflyView::Kind::Ad
                ? "catches a firefly with a gift"
                : fmt::format("catches a firefly with {} {}", firefly->Reward.Amount, firefly->Reward.Currency));
        Thumb::Down(0, at);
        Wait(0.05);
        Thumb::Roll(0);
        next_firefly_ = now_ + 2;
        return true;
    }
    return false;
}
// Pieces that were bought or won wait in an air ship until the player taps the ship.
bool Player::UnloadAirShip() {
    if (now_ < next_air_ship_) return false;
    for (const auto* ship : Board().GetComponent<BoardRenderer>()->ViewRoot().AllBelow<AirShipView>())
        if (ship->IsShown()) {
            Say("unloads an air ship");
            hand_->Tap(Board().BoardDef()->GetSectorPosition(ship->At()).SetZ(BoardLayer::Piece));
            next_air_ship_ = now_ + 20;
            return true;
        }
    return false;
}
bool Player::LookAtEvents() {
    const auto events = EventGamesLogicComponent::Current();
    if (!events || now_ < next_events_) return false;
    for (const auto& event : events->EventGames()) {
        const auto& settings = event->Settings;
        const bool runs = event->State() >= EventGameState::InProgress && event->State() < EventGameState::Complete;
        const bool sets_off = settings.IsIsland() && !settings.IsHere() && !was_away_;
        if (!runs || settings.TokenName.empty() || !(sets_off || EventStages::IsAnyGiftWaiting(*event))) continue;
        auto* panel = UIService::Current()
                          ->GetShowed("ResourcePanelWindow")
                          ->Owner()
                          ->Find("eventGamesContainerDown/#ResourcePanelContainerDown" +
                                 std::string(settings.TokenName) + "/panel");
        if (!panel || !panel->IsActive() || !Press(*panel->Get<Button>())) continue;
        Say("opens the window of " + event->Name());
        next_events_ = now_ + 20;
        return true;
    }
    return false;
}
bool Player::GoHome() {
    // In seconds: the longest stay, and the longest time with nothing to do.
    constexpr double kStays = 300, kBored = 15;
    if (ProfileService::Current()->CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME) {
        away_ = 0;
        return false;
    }
    if (!std::exchange(was_away_, true) || away_ == 0) away_ = now_;
    auto* way =
        UIService::Current()->GetShowed("ResourcePanelWindow")->Owner()->Find("#ResourcePanelContainerDownBack");
    const bool stays = now_ < away_ + kStays && now_ < busy_ + kBored;
    if (stays || !way || !way->IsActive() || !Press(*way->Get<Button>())) return false;
    Say(fmt::format("goes home, with {} energy and {} event tokens left",
                    CurrencyHelper::Balance(Currency::EventEnergy), CurrencyHelper::Balance(Currency::EventToken)));
    away_ = now_;  // If the player is still here after this, they try again later.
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
            for (const int piece : GameData<MatchDefinitionComponent>()->GetChain(event->Settings.Chain))
                reached += GameData<CodexDataManager>()->IsPieceUnlocked(piece);
        steps = std::max(steps, reached);
    }
}
