#include "robot/player.h"
#include <fmt/format.h>
#include <algorithm>
#include "board/empty_cells_finder.h"
#include "core/lessons.h"
#include "core/queue.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "tutorial/finger.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"

namespace {
constexpr double kNextQuest = 20;  // In seconds. Shorter times without a quest don't count.
}  // namespace

Player::Player(std::shared_ptr<ScreenHand> hand) : hand_(std::move(hand)) { ZoomOut(); }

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
            unasked_windows_.push_back({now_, now_ - gone_, window, queue_id_});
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
void Player::ZoomOut() {
    Wait(1);
    Touch::Wheel(Drawing::screen * 0.5, -30);
    Wait(1);
}
void Player::Say(const std::string& what) {
    if (OnAct) OnAct(fmt::format("{:02}:{:02} {}", static_cast<int>(now_) / 60, static_cast<int>(now_) % 60, what));
}

void Player::Play(double seconds) {
    leaves_ = now_ + seconds;
    while (now_ < leaves_ && stuck_.empty()) {
        const double before = now_;
        const bool acts = Act();
        if (acts) busy_ = now_;
        Wait(acts ? 0.6 : 1);
        for (int frame = 0; frame < 600 && !IsGameOpen(); ++frame) Wait(kFrame);  // Waits while another island opens.
        NoteEvents();
        if (away_ > 0) leaves_ += now_ - before;  // Time on other islands doesn't shorten the visit.
        if (!StandsStill()) last_quest_at_ = now_;
        else if (now_ - last_quest_at_ > kNextQuest)
            still_ += now_ - std::exchange(last_quest_at_, now_ - kNextQuest) - kNextQuest;
    }
}
bool Player::StandsStill() const {
    const bool has_story = GameData<QuestsDataManager>()->IsLoaded();  // False on the islands of events.
    if (!has_story || !TutorialProgressService::IsCompeted(Lesson::Merge3)) return false;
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
    last_quest_at_ = now_ += seconds;
    ApplicationInitializer::Launch();
    RunUntilOpen(true);
    ZoomOut();
}

bool Player::IsCrowded(std::size_t least) const {
    return Board().BoardLogic()->EmptyCellsFinder()->EmptyCount() < least;
}
bool Player::Act() {
    if (AnswerWindow() || FollowLesson()) return true;
    // The player wants this many free cells: for the pieces of a chest, and to move others.
    constexpr int kTight = 60;
    return GoHome() || LookAtEvents() || UnloadAirShip() || CatchFirefly() || Collect() || Cook() ||
           CatchUpWithSites() || (IsCrowded(kTight) && (Merge(3) || Sweep())) || WorkForQuests() || Merge(5) ||
           Merge(3, true) || UseOrb() || FinishWonder() || LiftFog() || Bribe() || GoToMarket() || GoForEnergy() ||
           Work() ||
           // Pieces on the island of an event are lost when the event ends.
           ((IsCrowded() || away_ > 0) && Merge(3)) || Collect(true);
}

bool Player::FollowLesson() {
    const auto message = UIService::Current()->GetShowed("TutorialMessageWindow");
    if (auto* next = message && message->IsOpen() ? message->Owner()->Find("body/bodyRect/bubble/btnAccept") : nullptr;
        next && next->IsActive() && Press(*next->Get<Button>())) {
        Say("presses the button of a lesson's message");
        return true;
    }
    for (const auto& step : Board().GetComponent<TutorialLogicComponent>()->Steps()) {
        const auto* points = dynamic_cast<UIArrowTutorialStep*>(step.get());
        const auto part = points ? points->PointsAt() : nullptr;
        auto* button = part ? part->GetBelow<Button>() : nullptr;
        // The arrow may point at a part beside the button.
        if (part && !button) button = part->Parent()->GetBelow<Button>();
        if (!button || ++followed_[step->Index] > 20 || !Press(*button)) continue;
        Say("follows the arrow to " + Place(*button));
        return true;
    }
    const auto* hand = Board().GetComponent<BoardRenderer>()->ViewRoot().GetBelow<TutorialMergeFinger>();
    if (!hand) {
        const auto lit = Reachable();  // A lesson may lock all pieces but one.
        return lit.size() == 1 && IsWorthATry(*lit[0], true) && TapAndAgree(*lit[0], "taps the only unlocked piece,");
    }
    const auto from = hand->From, to = hand->To;
    Say(fmt::format("follows the pointing hand from {} to {}", from.ToString(), to.ToString()));
    hand_->Drag(from, to, 4);
    Wait(1);
    return true;
}
void Player::Fumble(Random& draw) {
    const Vec2 from = {Drawing::screen.x * draw.Float(0.2F, 0.8F), Drawing::screen.y * draw.Float(0.2F, 0.8F)};
    const Vec2 to = from + Vec2{draw.Float(-200, 200), draw.Float(-200, 200)} * draw.Below(2);
    const bool with_two = draw.Below(8) == 0;
    Thumb::Down(0, from);
    for (int step = 1; step <= 4; ++step) {
        Wait(0.04);
        Thumb::Move(0, from + (to - from) * (step / 4.0));
    }
    if (with_two) Thumb::Down(1, Drawing::screen * 0.5);
    Wait(0.04);
    if (draw.Below(20) == 0) PauseGameFor(draw.Below(100));
    Thumb::Up(0, to);
    Wait(draw.Float(0, 1));
    Thumb::Up(1, from);
}
