#include "tutorial/tutorial.h"
#include <algorithm>
#include <ranges>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/game_data.h"
#include "core/half_done.h"
#include "engine/base/holds.h"
#include "fields/fogs_data_manager.h"
#include "merge/match_progress.h"
#include "quests/quest_dialogs.h"
#include "render/board_camera.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "tutorial/fade.h"
#include "tutorial/progress.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/board_timer_view.h"
#include "views/view_definition.h"
#include "world/sky/air_ships.h"
#include "world/sky/fireflies.h"

void TutorialLogicComponent::OnRegisterEntity(ECSEntity& board) { board_ = dynamic_cast<BoardController*>(&board); }
void TutorialLogicComponent::OnUnRegisterEntity(ECSEntity&) { steps_.clear(); }

void TutorialLogicComponent::Run() {
    const auto progress = TutorialDataManager::Current();
    if (!progress || std::exchange(runs_, true)) return;
    for (const int id : TutorialScript::Ids())
        if (!progress->IsCompeted(id)) Add(TutorialScript::Build(id));
    Update();
}
void TutorialLogicComponent::Restart(int id) {
    const auto progress = TutorialDataManager::Current();
    if (!progress || !progress->IsCompeted(id)) return;
    progress->Forget(id);
    if (!runs_) return;  // If the tutorial isn't running yet, Run() will create the step.
    std::erase_if(steps_, [id](auto& step) { return step->Index == id; });
    Add(TutorialScript::Build(id));
    Update();
}
void TutorialLogicComponent::Add(std::shared_ptr<BaseTutorialStep> step) {
    if (!step) return;
    step->runner_ = this;
    steps_.push_back(step);
    Guarded(*step, [&] { step->OnAdded(); });
}

// ---- checking the steps

bool TutorialLogicComponent::IsCalm() const {
    const auto half_done = [](const ECSEntity* entity) {
        return entity &&
               std::ranges::any_of(entity->GetComponentsBy<IHalfDone>(), [](auto& part) { return part->IsHalfDone(); });
    };
    const auto matches = board_->GetComponent<MatchProgressComponent>();
    return !touched_ && !board_->ActionExecutor()->AnythingWaits() && !(matches && matches->AnyMatchInProgress()) &&
           !half_done(board_.Get()) && !half_done(GameDataService::Current().Get());
}

void TutorialLogicComponent::OnRelease() {
    touched_ = false;
    if (!covered_) Pause(false);
    Update();
}

bool TutorialLogicComponent::OnTapPiece(Piece& piece) {
    if (piece.PieceType() != PieceType::Fog || !fade_ || fade_->Lit().empty()) return false;
    const auto is_lit = [this](const BoardPosition& cell) { return Holds(fade_->Lit(), cell.SetZ(0)); };
    return std::ranges::none_of(piece.Footprint(), is_lit);
}

void TutorialLogicComponent::Execute() {
    // In seconds. After `kPatience`, the steps are checked even if the board isn't calm.
    constexpr double kEvery = 0.25, kAfterWindows = 0.25, kPatience = 2;
    const double now = Clock::RealNow();
    if (const auto ui = UIService::Current(); ui && ui->IsAnyOpen()) {
        if (!std::exchange(covered_, true)) Pause(true);
        resume_at_ = now + kAfterWindows;
    } else if (covered_ && now >= resume_at_) {
        covered_ = false;
        if (!touched_) Pause(false);
        Update();
    }
    if (std::exchange(hard_, false)) CheckSteps(true);
    if (covered_ || touched_) return;
    if (now >= next_check_) {
        if (IsCalm()) busy_since_ = -1;
        else if (busy_since_ < 0) busy_since_ = now;
        if (busy_since_ < 0 || now - busy_since_ > kPatience) {
            next_check_ = now + kEvery;
            CheckSteps(false);
        }
    }
    for (const auto& step : std::vector(steps_)) {
        if (!step->IsPerform() || step->completed_ || step->IsPaused()) continue;
        Guarded(*step, [&] { step->OnFrame(); });
        Guarded(*step, [&] { step->LookForDeadEnds(); });
    }
}

// First completes steps, then starts others, each time from the last step to the first. `hard`: checks only steps with
// IsIgnoreUi.
void TutorialLogicComponent::CheckSteps(bool hard) {
    const auto all = steps_;
    for (const auto& step : all | std::views::reverse) {
        if (hard && !step->IsIgnoreUi) continue;
        Guarded(*step, [&] {
            if (step->completed_ || !step->IsOver()) return;
            step->Complete();
        });
        if (step->completed_) std::erase(steps_, step);
    }
    const auto fogs = GameData<FogsDataManager>();
    const bool is_fog_opening = fogs && fogs->IsHalfDone();
    for (const auto& step : all | std::views::reverse) {
        if (step->completed_ || (hard && !step->IsIgnoreUi)) continue;
        // Don't darken or lock the island while the player may be dragging a piece, nor while a paid fog is still on
        // the board: some of these steps save the game and then hold saving. If the game ended during such a step, the
        // player would lose what they paid.
        if ((touched_ || is_fog_opening) && step->BlocksIsland && !step->performs_) continue;
        Guarded(*step, [&] {
            if (step->MayStart() && (step->performs_ || !step->BlocksIsland || !IsIslandBlocked(step.get())))
                step->Perform();
        });
    }
}
bool TutorialLogicComponent::IsIslandBlocked(const BaseTutorialStep* by_others_than) const {
    return std::ranges::any_of(steps_, [&](auto& step) {
        return step.get() != by_others_than && !step->completed_ && step->IsBlockingIsland();
    });
}

void TutorialLogicComponent::Pause(bool on) {
    for (const auto& step : std::vector(steps_) | std::views::reverse) Guarded(*step, [&] { step->Pause(on); });
}

// ---- locks

void TutorialLogicComponent::LockAll() {
    const auto& logic = *board_->BoardLogic();
    auto cells = BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height());
    for (auto& cell : cells) cell = cell.SetZ(BoardLayer::Piece);
    LockOnly(cells);
    if (const auto ships = logic.GetComponent<AirShipLogicComponent>()) ships->IgnoresTouches = true;
    if (const auto fireflies = logic.GetComponent<FireflyLogicComponent>()) fireflies->Locker()->Lock(*this);
}
void TutorialLogicComponent::LockOnly(const Cells& cells) {
    UnlockAll();
    board_->BoardLogic()->LockCells(cells, *this);
    locked_ = cells;
}
void TutorialLogicComponent::UnlockAll() {
    board_->BoardLogic()->UnlockCells(std::exchange(locked_, {}), *this);
    const auto& logic = *board_->BoardLogic();
    if (const auto ships = logic.GetComponent<AirShipLogicComponent>()) ships->IgnoresTouches = false;
    if (const auto fireflies = logic.GetComponent<FireflyLogicComponent>()) fireflies->Locker()->Unlock(*this);
}
void TutorialLogicComponent::UnlockCells(const Cells& cells) {
    for (const auto& cell : cells)
        if (std::erase(locked_, cell.SetZ(BoardLayer::Piece)) > 0)
            board_->BoardLogic()->UnlockCell(cell.SetZ(BoardLayer::Piece), *this);
}

void TutorialLogicComponent::LockCamera() {
    if (std::exchange(camera_locked_, true)) return;
    auto& camera = *board_->BoardDef()->ViewCamera;
    for (auto* lock : {&camera.CameraMove, &camera.CameraZoom, &camera.CameraScroll}) lock->Lock(*this);
}
void TutorialLogicComponent::UnlockCamera() {
    if (!std::exchange(camera_locked_, false)) return;
    auto& camera = *board_->BoardDef()->ViewCamera;
    for (auto* lock : {&camera.CameraMove, &camera.CameraZoom, &camera.CameraScroll}) lock->Unlock(*this);
}
void TutorialLogicComponent::MoveCameraHard(BoardPosition cell, std::optional<float> zoom) {
    auto& camera = *board_->BoardDef()->ViewCamera;
    const Vec2 there = board_->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat();
    auto* zooms = zoom ? dynamic_cast<BoardCamera*>(&camera) : nullptr;
    camera.StopMoving();
    if (zooms) zooms->ZoomTo(*zoom, there, 1, Ease::InOutSine);
    else camera.MoveTo(there, 1, Ease::InOutSine);
}

// ---- darkness, fading and frames

void TutorialLogicComponent::SetMask(const Cells& cells, bool isAdd) {
    const auto renderer = board_->GetComponent<BoardRenderer>();
    if (!renderer || (!fade_ && cells.empty())) return;
    if (!fade_) {
        fade_ = Scene::Add("_TutorialFade")->Add<TutorialFade>();
        fade_->Init(*renderer);
    }
    auto all = isAdd ? fade_->Lit() : Cells();
    all.insert(all.end(), cells.begin(), cells.end());
    fade_->Light(all);
}

void TutorialLogicComponent::Fade(float alpha, const Cells& cells) {
    constexpr float kSeconds = 1;
    const bool pale = alpha <= 0.99F;
    for (const auto& cell : cells) {
        const auto at = cell.SetZ(BoardLayer::Piece);
        const auto piece = board_->BoardLogic()->GetPieceAt(at);
        if (!piece || piece->PieceType() == PieceType::Fog || piece->PieceType() == PieceType::Mist) continue;
        const auto panels = piece->GetComponent<ViewDefinitionComponent>();
        if (panels) panels->SetFade(pale ? 0 : 1, kSeconds);
        if (const auto view = piece->ActorView()) {
            view->Owner()->SetActive(alpha > 0);  // If `alpha` is 0, this also hides the shadow.
            view->SetFade(alpha, kSeconds);
        }
        if (const auto timer = panels ? panels->GetView<BoardTimerView>(ViewType::BoardTimer) : nullptr)
            if (timer->Timer()) timer->Timer()->IsPaused = pale;
    }
}
void TutorialLogicComponent::FadeAll(float alpha, const Cells& exclude) {
    Cells cells;
    for (const auto& [type, positions] : board_->BoardLogic()->PositionsCache()->Cache())
        for (const auto& at : positions)
            if (!Holds(exclude, at)) cells.push_back(at);
    Fade(alpha, cells);
}
void TutorialLogicComponent::Selection(const Cells& cells, bool enabled) {
    for (const auto& cell : cells)
        if (const auto piece = board_->BoardLogic()->GetPieceAt(cell.SetZ(BoardLayer::Piece)))
            if (const auto view = piece->ActorView()) view->ToggleSelection(enabled, true);
}

// ---- messages

void TutorialLogicComponent::ShowMessage(TutorialMessageModel message) {
    auto ignored = UIWindowType::IgnoredWindows;
    std::erase(ignored, TutorialMessageModel::kWindow);
    const auto queue = QueueService::Current();
    if (!queue) return;
    queue->AddAction(
        DefaultSafeQueueBuilder::Build(
            TutorialMessageModel::kWindow, SafeQueuePriority::DEFAULT, ignored,
            {this, [message = std::move(message)] { UIService::Current()->ShowWindow(message); }}, WaitForRest::No),
        true);
}
void TutorialLogicComponent::HideMessage() {
    if (const auto queue = QueueService::Current()) queue->RemoveAction(TutorialMessageModel::kWindow);
    if (const auto ui = UIService::Current()) ui->CloseWindow(TutorialMessageModel::kWindow);
}
void TutorialLogicComponent::ShowHint(TutorialHintModel hint) {
    DefaultSafeQueueBuilder::BuildAndRun(TutorialHintModel::kWindow, SafeQueuePriority::DEFAULT, true,
                                         {this, [hint = std::move(hint)] { UIService::Current()->ShowWindow(hint); }},
                                         WaitForRest::No);
}
void TutorialLogicComponent::StartQuest(const std::string& quest, const std::string& starter) {
    DefaultSafeQueueBuilder::BuildAndRun("StartNewQuestsByTutor", SafeQueuePriority::DEFAULT, true,
                                         {this, [=] { QuestDialogs::Offer({starter, {quest}}); }}, WaitForRest::No);
}
