#include "world/sky/fireflies.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/application_timers.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/lessons.h"
#include "core/sequence.h"
#include "economy/ads.h"
#include "economy/constants_data_manager.h"
#include "economy/energy.h"
#include "engine/system/plain_text.h"
#include "engine/system/random.h"
#include "fields/field_data_manager.h"
#include "fields/field_def.h"
#include "merge/board_manipulator.h"
#include "pieces/event_settings.h"
#include "profile/air_ships.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"
#include "world/sky/firefly_gifts.h"
#include "world/sky/firefly_view.h"

namespace {
constexpr int kTaughtAfter = 3;  // The player sees arrows until they have tapped this many fireflies.
constexpr std::string_view kSeeds = "Level";

DateTime Now() { return DateTimeExtension::GetCurrentTime(); }

// True while the player is still learning to tap fireflies.
bool IsNew() { return CurrencyHelper::Balance(Currency::Firefly) < kTaughtAfter; }

std::string_view ReportedAs(EventGameType event) {
    if (const auto& settings = EventSettings::Of(event); settings.IsIsland()) return settings.ReportedAs;
    switch (event) {
        case EventGameType::GnomeRush:
            return "gnomerush";
        case EventGameType::CatchEnergizedFireflies:
            return "energized";
        case EventGameType::GnomeRush4:
            return "gnomerush4";
        default:
            return "common";
    }
}

// A component of the board that reports each touch.
class FireflyTouch : public Component<FireflyTouch>, public IBoardTouchListener {
public:
    Signal<> OnPressed;
    void OnPress() override { OnPressed(); }
};
}  // namespace

// ---- the table

void FireflyDef::Describe(Members& m) {
    m("Uid", Uid)("AmountProduction", AmountProduction)("AmountEvent", AmountEvent)("AmountAd", AmountAd);
    m("DelaySpawn", DelaySpawn)("SleepDelay", SleepDelay)("TapDelay", TapDelay)("TapDelayLimit", TapDelayLimit);
    m("Reward", Reward);
}
void FireflyDataManager::Reload() {
    defs_.clear();
    auto table = HybridConfigDataMapper("configs/firefly.data").LoadData<std::vector<FireflyDef>>();
    if (!table) return LogBook::Error(table.error());
    defs_ = *std::move(table);
}
const FireflyDef* FireflyDataManager::Get(std::string_view uid) const {
    const auto found = std::ranges::find(defs_, uid, &FireflyDef::Uid);
    return found == defs_.end() ? nullptr : &*found;
}

const FireflyDef& FireflyLogicComponent::Normal() const {
    static const FireflyDef none;
    const auto table = GameData<FireflyDataManager>();
    const auto* def = table ? table->Get("Normal") : nullptr;
    return def ? *def : none;
}

// ---- time between waves

void FireflyLogicComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
    Add<LockerComponent>();
    sleep_ = Add<TimerComponent>();
    sleep_->Delay = std::max(Normal().SleepDelay, 1);
    sleep_->OnComplete.Connect(this, [this] {
        tapped_ = false;
        delay_factor_ = 1;
        RestartWait();
        sleep_->Start();
    });
    Restore();
    const auto board = context_->Board();
    board->Events().On<PiecesMatched>().Connect(this, [this](const PiecesMatched& merge) {
        if (merge.SourcePiecesCount > 1) RestartWait();  // If the count is 1, a building was finished, not merged.
    });
    board->Add<FireflyTouch>()->OnPressed.Connect(this, &FireflyLogicComponent::Wake);
    if (const auto ui = UIService::Current()) {
        ui->OnShowWindowEvent.Connect(this, [this](const std::string&) { OnWindows(); });
        ui->OnCloseWindowEvent.Connect(this, [this](const std::string&) { OnWindows(); });
    }
    OnWindows();
}

bool FireflyLogicComponent::IsExecuteable() const {
    return Normal().DelaySpawn.Max > 0 && flying_.empty() && !IsLocked() &&
           (Now() - wait_start_).WholeSeconds() >= delay_;
}
void FireflyLogicComponent::Execute() {
    tapped_ = false;
    RestartWait();
    const auto constants = GameData<ConstantsDataManager>();
    if (constants && CurrencyHelper::Balance(Currency::Level) < constants->StartLevelFirefly) return;
    // Before this lesson, no waves come, because the player doesn't know yet what the pieces are for.
    if (TutorialProgressService::IsCompeted(Lesson::Market)) SendWave();
}

void FireflyLogicComponent::RestartWait() {
    if (tapped_ || !sleep_) return;
    auto range = Normal().DelaySpawn;
    delay_ = range.Range();
    wait_start_ = Now();
    Keep();
}
void FireflyLogicComponent::Wake() {
    if (!sleep_) return;
    sleep_->Reset();
    Keep();
}

// Time with an open window doesn't count towards the next wave. After a restart of the game, the wait begins again.
void FireflyLogicComponent::OnWindows() {
    if (!sleep_) return;  // Null if the board no longer exists.
    const auto ui = UIService::Current();
    const bool covered = ui && ui->IsAnyOpen();
    if (std::exchange(covered_, covered) == covered) return;
    if (covered) {
        covered_since_ = Now();
        for (const auto& view : flying_) view->Stop();
        return;
    }
    const auto away = std::max<std::int64_t>((Now() - covered_since_).WholeSeconds(), 0);
    // Moves a start time by `away` seconds, but not into the future.
    const auto later = [away](DateTime start) {
        return std::min(start + TimeSpan::Of(static_cast<double>(away)), Now());
    };
    wait_start_ = later(wait_start_);
    sleep_->Start(later(sleep_->StartTime));
    for (const auto& view : flying_) view->GoOn();
    Keep();
}

// ---- sending a wave

// Start positions, in pixels: five rows around the upper left corner, outside of the screen.
std::vector<Vec2> FireflyLogicComponent::Slots() const {
    constexpr float kApart = 100, kRim = 50;
    const Vec2 screen = context_->Board()->BoardDef()->ViewCamera->ScreenSize();
    std::vector<Vec2> slots;
    for (int row = 0; row < 5; ++row) {
        const float out = kRim + kApart * static_cast<float>(row);
        for (float x = -kRim; x < screen.x / 3; x += kApart) slots.emplace_back(x, screen.y + out);
        for (float y = screen.y / 2; y < screen.y + kRim; y += kApart) slots.emplace_back(-out, y);
    }
    return slots;
}

void FireflyLogicComponent::SendWave() {
    auto slots = Slots();
    const auto changes = context_->GetComponent<FireflyModifier>();
    const auto amount = [](AmountRange usual, const std::optional<AmountRange>& now) {
        return now ? AmountRange(*now).Range() : usual.Range();
    };
    Create(ViewType::FireflyCommon,
           amount(Normal().AmountProduction, changes ? changes->Common : std::optional<AmountRange>()), "common",
           slots);
    if (changes)
        for (auto flock : changes->Flocks()) {
            const auto energy = context_->Board()->GetComponent<EnergyComponent>();
            const bool endless = energy && energy->Infinity && energy->Infinity->IsTicking();
            if (flock.Reward.Currency == Currency::Energy && endless) continue;
            Create(flock.View, flock.Amount.Range(), ReportedAs(flock.Event), slots, flock.Reward);
        }
    const auto constants = GameData<ConstantsDataManager>();
    const auto timers = context_->Board()->GetComponent<ApplicationTimersComponent>();
    const bool plays_long = !constants || !timers ||
                            timers->HasPassed(ApplicationTimersComponent::SESSION_TIME, constants->StartDelayFireflyAD);
    if (plays_long && FireflyGiftsService::Current() && AdsService::IsAvailable(AdPlace::FlyingReward))
        Create(ViewType::FireflyAd, amount(Normal().AmountAd, changes ? changes->Ad : std::optional<AmountRange>()),
               "ad", slots);
    PointAtOne();
    last_wave_time_ = Clock::RealNow();
}

void FireflyLogicComponent::Create(ViewType type, int amount, std::string_view kind, std::vector<Vec2>& slots,
                                   const CurrencyPair& reward) {
    auto& dice = Random::Shared();
    auto& renderer = *context_->Board()->GetComponent<BoardRenderer>();
    const auto camera = context_->Board()->BoardDef()->ViewCamera;
    const Vec2 screen = camera->ScreenSize();
    for (; amount > 0 && !slots.empty(); --amount) {
        std::swap(dice.OneOf(slots), slots.back());
        const Vec2 start = slots.back();
        slots.pop_back();
        Vec2 finish{screen.x, 0};
        if (dice.Below(2) == 0) finish.x = dice.Float(2 * screen.x / 3, screen.x);
        else finish.y = dice.Float(0, screen.y / 2);
        const auto view = renderer.CreateBoardElementAt<FireflyView>(
            renderer.GetResourceNameForType(static_cast<int>(type)), {0, 0, BoardLayer::UI});
        if (!view) return;
        view->Reward = reward;
        view->Fly(*this,
                  type == ViewType::FireflyCommon ? FireflyView::Kind::Common
                  : type == ViewType::FireflyAd   ? FireflyView::Kind::Ad
                                                  : FireflyView::Kind::Event,
                  camera->ToWorld(start), camera->ToWorld(finish));
        view->ReportedAs = kind;
        flying_.push_back(view);
        if (type == ViewType::FireflyAd) AnalyticsService::Current()->SendAd(AdPlace::FlyingReward);
        else AnalyticsService::Current()->SendFirefly(kind, true);
    }
}

// Flights end on a line far beyond the lower right side of the board. Returns where the way through both points crosses
// this line.
Vec2 FireflyLogicComponent::EndOfFlight(Vec2 from, Vec2 through) const {
    constexpr int kBeyond = 15;
    const auto& definition = *context_->Board()->BoardDef();
    const int x = definition.Width + kBeyond;
    const Vec2 low = definition.GetSectorWorldPosition(x, 0).Flat(),
               high = definition.GetSectorWorldPosition(x, definition.Height + kBeyond).Flat();
    const Vec2 way = through - from, line = high - low, gap = low - from;
    const float cross = way.x * line.y - way.y * line.x;
    if (std::abs(cross) < 1e-4F) return high;
    return from + way * ((gap.x * line.y - gap.y * line.x) / cross);
}

int FireflyLogicComponent::GetPiece() const {
    if (const auto changes = context_->GetComponent<FireflyModifier>()) {
        auto found = changes->Pieces;
        std::erase_if(found, [played = PlayedFieldDef()](int piece) { return !played->IsPieceBuilt(piece); });
        if (!found.empty()) return Random::Shared().OneOf(found);
    }
    const auto field = GameData<FieldDataManager>();
    if (const auto* event = field ? EventSettings::OfField(field->Settings().Name) : nullptr) return event->Chain;
    const auto seeds = FindSequence(kSeeds);
    const auto next = seeds ? seeds->GetNext() : std::nullopt;
    return next ? next->Piece() : +PieceType::None;
}

void FireflyLogicComponent::PointAtOne() const {
    for (std::size_t i = 0; i < flying_.size(); ++i) flying_[i]->PointAt(i == 0 && IsNew());
}

// ---- resting fireflies

Handle<FireflyView> FireflyLogicComponent::CreateStatic(Vec2 at, const CurrencyPair& reward, ViewType type,
                                                        double delay) {
    auto& renderer = *context_->Board()->GetComponent<BoardRenderer>();
    const auto view = renderer.CreateBoardElementAt<FireflyView>(
        renderer.GetResourceNameForType(static_cast<int>(type)), {0, 0, BoardLayer::UI});
    if (!view) return nullptr;
    view->Reward = reward;
    float aside = 0;
    for (const auto& other : resting_)
        if ((other->Home() - at).Length() < 0.01F) other->Rest(*this, at - Vec2{++aside, 0}, delay);
    view->Rest(*this, aside > 0 ? at + Vec2{1, 0} : at, delay);
    resting_.push_back(view);
    Keep();
    return view;
}

void FireflyLogicComponent::CollectOfEvents(Later<> done) {
    tapped_ = false;
    RestartWait();
    Wake();
    std::vector<Handle<FireflyView>> all = flying_;
    all.insert(all.end(), resting_.begin(), resting_.end());
    std::erase_if(all, [](auto& view) { return view->GetKind() != FireflyView::Kind::Event; });
    if (all.empty()) return done();
    while (!all.empty()) {
        const auto view = all.back();
        all.pop_back();
        view->OnTap(all.empty() ? done : Later<>());
    }
}

// ---- touch

bool FireflyLogicComponent::Check(BoardElementView& view) const {
    return !IsLocked() && dynamic_cast<FireflyView*>(&view);
}
void FireflyLogicComponent::OnDragStart(BoardElementView& view) {
    static_cast<FireflyView&>(view).Stop();
    PlaySound(SoundId::FireflyTap);
}
void FireflyLogicComponent::OnDragEnd(BoardElementView& view) {
    static_cast<FireflyView&>(view).GoOn();
    Keep();
}
bool FireflyLogicComponent::OnClick(BoardElementView& view) {
    auto& firefly = static_cast<FireflyView&>(view);
    if (!firefly.IsStatic() && !std::exchange(tapped_, true)) {
        delay_ = Normal().TapDelay * delay_factor_;
        wait_start_ = Now();
        delay_factor_ = std::clamp(delay_factor_ + 1, 1, std::max(Normal().TapDelayLimit, 1));
    }
    const bool was_new = IsNew();
    firefly.OnTap();
    if (was_new && !IsNew())
        AnalyticsService::Current()->SendTutorialEndStepEvent(
            "firefly", static_cast<int>(std::lrint(Clock::RealNow() - last_wave_time_)));
    Keep();
    return true;
}

void FireflyLogicComponent::Forget(const FireflyView& view) {
    const auto is_it = [&view](auto& other) { return other.Get() == &view; };
    if (std::erase_if(resting_, is_it) > 0) Keep();
    if (std::erase_if(flying_, is_it) == 0) return;
    wait_start_ = Now();
    PointAtOne();
    Keep();
}

// ---- saving

namespace {
struct Kept {
    Vec2 At;
    CurrencyPair Gift;
};
std::optional<Kept> ReadKept(const std::string& text) {  // For example "12.5,-3.25;MistMana:2".
    const auto parts = Split(text, ';', Empty::Drop);
    const auto place = Split(parts.empty() ? "" : parts[0], ',');
    const auto reward = Split(parts.size() > 1 ? parts[1] : "", ':');
    const auto x = ReadFloat(place[0]), y = place.size() > 1 ? ReadFloat(place[1]) : std::nullopt;
    const auto amount = reward.size() > 1 ? ReadInt(reward[1]) : std::nullopt;
    if (!x || !y || !amount) return {};
    return Kept{{*x, *y}, {std::string(reward[0]), *amount}};
}
}  // namespace

int FireflyLogicComponent::TakeFromMainIsland(std::string_view currency) {
    const auto home = ProfileService::Current()->CurrentProfile()->GetComponent<MainFieldSaveComponent>();
    const auto save = home ? home->GetComponent<AirShipSaveComponent>() : nullptr;
    int all = 0;
    if (save)
        std::erase_if(save->Firefly, [&](const std::string& text) {
            const auto kept = ReadKept(text);
            if (!kept || kept->Gift.Currency != currency) return false;
            all += kept->Gift.Amount;
            return true;
        });
    return all;
}

void FireflyLogicComponent::Restore() {
    const auto save = Saved<AirShipSaveComponent>();
    const bool known = save && save->FireflyTapIndex > 0;
    if (known) {
        delay_ = save->FireflyDelay;
        delay_factor_ = save->FireflyTapIndex;
        tapped_ = save->FireflyMatchIgnore;
        wait_start_ = DateTimeExtension::SavedStart(save->FireflyTapTime);
        sleep_->Start(save->FireflySleepTime);
    } else {
        RestartWait();
        sleep_->Start();
    }
    covered_since_ = wait_start_;
    if (!known) return;
    for (const auto& text : std::vector(save->Firefly))
        if (const auto kept = ReadKept(text))
            CreateStatic(
                kept->At, kept->Gift,
                kept->Gift.Currency == Currency::MistMana ? ViewType::FireflySeasonalEvent : ViewType::FireflyEvent);
}
void FireflyLogicComponent::Keep() const {
    const auto save = Saved<AirShipSaveComponent>();
    if (!save || !sleep_) return;
    save->FireflyDelay = delay_;
    save->FireflyTapIndex = delay_factor_;
    save->FireflyMatchIgnore = tapped_;
    save->FireflyTapTime = DateTimeExtension::ConvertToUnixTime(wait_start_);
    save->FireflySleepTime = sleep_->StartTimeLong();
    const auto before = std::exchange(save->Firefly, {});
    for (const auto& view : resting_)
        save->Firefly.push_back(FloatText(view->Home().x) + "," + FloatText(view->Home().y) + ";" +
                                view->Reward.Currency + ":" + std::to_string(view->Reward.Amount));
    // Save soon only if the resting fireflies have changed. The other values can wait for the next save.
    if (save->Firefly != before) MarkUnsaved();
}
