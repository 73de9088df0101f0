#include "fields/fog_observer.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/camera_manipulator.h"
#include "board/load_silence.h"
#include "board/pathfind_locker.h"
#include "core/audio_service.h"
#include "core/haptic_feedback.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "fields/fog_opening.h"
#include "fields/fog_view.h"
#include "render/board_renderer.h"
#include "render/queued_camera.h"
#include "ui/safe_queue.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"

namespace {
// Hides the fog's speech bubble while the middle of the fog is off the screen or behind panels.
class HidesWithFog : public Behaviour {
public:
    void Begin(const Piece& fog) {
        const auto& board = *fog.Board()->BoardDef();
        const auto cell = fog.CachedPosition();
        fog_ = board.GetPiecePosition(cell.X, cell.Y);
        camera_ = board.ViewCamera;
    }
    void LateUpdate() override {
        if (camera_) Show(camera_->UncoveredArea().Has(camera_->ToScreen(fog_)));
    }
    void OnReturned() override {
        camera_ = nullptr;
        Show(true);
    }

private:
    void Show(bool on) {
        Owner()->box->SetAlpha(on ? 1 : 0);
        Owner()->box->catches = on;
    }
    Handle<CameraManipulator> camera_;
    Vec3 fog_;
};
}  // namespace

void FogObserver::OnAddToBoard(BoardPosition position, Piece& context) {
    piece_ = &context;
    def_ = Fogs() ? Fogs()->GetDef(position.SetZ(0)) : nullptr;
    if (!def_) return;
    SetMask(def_->Positions);
    MulticellularPieceBoardObserver::OnAddToBoard(position, context);
    Fogs()->RegisterFogObserver(Key(), this);
}
void FogObserver::OnRemoveFromBoard(BoardPosition, Piece&) {
    if (lock_) lock_->GetBoardRenderer()->DestroyElement(*lock_);
    if (def_ && Fogs()) Fogs()->UnregisterFogObserver(Key());
}

bool FogObserver::CanBeReached() const {
    const auto paths = piece_ ? piece_->Board()->PathfindLocker() : nullptr;
    return paths && paths->HasPath(*piece_);
}
bool FogObserver::CanBeCleared() const {
    return def_ && def_->IsActive && Fogs()->RequiredConditionReached(*def_) && CanBeReached();
}
bool FogObserver::IsActive() const {
    return def_ && (CanBeReached() || (def_->IsActive && Fogs()->RequiredConditionReached(*def_)));
}

FogPieceView* FogObserver::View() const {
    return piece_ ? dynamic_cast<FogPieceView*>(piece_->ActorView().Get()) : nullptr;
}

void FogObserver::UpdateResource(int) {
    if (!def_ || removed_) return;
    if (!CanBeFilled() && def_->IsActive && Fogs()->RequiredConditionReached(*def_)) {
        HideLock(Price() == 0);
        if (!CanBeReached()) return;
        if (Price() > 0) return Open();
        AskToOpen();
    } else {
        ShowLock();
        if (auto* view = View()) view->UpdateBorder();
        if (!CanBeCleared()) return;
        HideLock(false);
        ShowPrice();
    }
}

// Shows padlocks in two cases:
// - A path leads to the fog, but the level or the piece is missing.
// - No path leads to the fog, but the level and the piece are reached.
void FogObserver::ShowLock() {
    const bool active = def_->IsActive, reached = CanBeReached();
    const bool level = active && Fogs()->IsLevelReached(*def_), piece = active && Fogs()->IsPieceReached(*def_);
    const auto board = piece_->Board();
    if (!lock_ && (level ? reached != piece : reached)) {
        const auto renderer = board->GetComponent<BoardRenderer>();
        lock_ =
            renderer->CreateBoardElementAt<LockView>(renderer->GetResourceNameForType(static_cast<int>(ViewType::Lock)),
                                                     def_->GetCenter().SetZ(BoardLayer::Piece));
    }
    if (!lock_) return;
    lock_->SetCondition(active ? std::to_string(def_->Level) : "?", def_->Piece, level, piece);
    if (reached && active) lock_->ResetDefaultMaterial();
    else lock_->SetGrayscale();
}
void FogObserver::HideLock(bool focus) {
    const auto lock = std::exchange(lock_, nullptr);
    if (!lock) return;
    lock->GetBoardRenderer()->DestroyElement(*lock);
    ParticleView::Show("FogExplosionParticleSystem", def_->GetCenter().SetZ(BoardLayer::UI));
    if (focus) MoveCameraHere(false);
}
void FogObserver::MoveCameraHere(bool is_asked) const {
    if (!is_asked && piece_->Board()->GetComponent<LoadSilenceComponent>()) return;
    const auto& board = *piece_->Board()->BoardDef();
    const auto camera = board.ViewCamera;
    const auto center = def_->GetCenter();
    const auto at = board.GetSectorCenterWorldPosition(center.X, center.Y);
    if (!camera || camera->UncoveredArea().Has(camera->ToScreen(at))) return;
    // Delay in seconds, until the rewards of a new level or of another fog have arrived.
    constexpr double kRewardSeconds = 2.5;
    QueuedCamera::CameraMove(is_asked ? SafeQueuePriority::CAMERA_MOVE_HINT : SafeQueuePriority::CAMERA_MOVE_DEFAULT,
                             def_->GetCenter(), {.isAllLock = true, .after = is_asked ? 0 : kRewardSeconds});
}

void FogObserver::AskToOpen() {
    if (auto* view = View()) view->UpdateBorder();
    ToggleHighlight(true);
    auto& views = ViewDefinitionComponent::Of(*piece_);
    if (!Fogs()->IsAskedAbout(def_)) return views.HideView(ViewType::Bubble);
    const Handle<BubbleView> bubble = dynamic_cast<BubbleView*>(views.AddView(ViewType::Bubble).Get());
    // If OnHide is set, the player has answered already.
    if (!bubble || bubble->IsShow() || bubble->OnHide) return;
    bubble->SetData(LocalizationService::Get("gameboard.bubble.message.fog"),
                    LocalizationService::Get("common.button.ok"),
                    {this,
                     [this, bubble] {
                         bubble->OnHide = {this, &FogObserver::Open};
                         bubble->Change(false);
                     }},
                    true);
    bubble->Change(true);
    bubble->FitToScreen();
    bubble->Owner()->GetOrAdd<HidesWithFog>()->Begin(*piece_);
}

void FogObserver::ShowPrice() {
    const Handle<FogProgressView> bar =
        dynamic_cast<FogProgressView*>(ViewDefinitionComponent::Of(*piece_).AddView(ViewType::FogProgress).Get());
    if (!bar || bar->IsShow()) return;
    bar->SetPriority(-1);
    bar->OnShow = {this, &FogObserver::UpdateOffer};
    bar->Change(true);
    // Don't move the camera during the lesson about the first order, which shows other places.
    if (!TutorialProgressService::IsUnderWay(Lesson::FirstOrder)) MoveCameraHere(false);
}

// Updates the bar, and the bubble that asks whether to pay. Only one fog at a time has this bubble.
void FogObserver::UpdateOffer() {
    if (removed_) return;
    if (Price() == 0 && CanBeCleared()) return AskToOpen();
    auto& views = ViewDefinitionComponent::Of(*piece_);
    const auto bar = views.GetView<FogProgressView>(ViewType::FogProgress);
    if (!bar || !bar->IsShow() || !CanBeFilled()) return;
    const int lamplight = CurrencyHelper::Balance(def_->Price.Currency);
    const bool enough = lamplight >= Price();
    bar->UpdateFakeProgress(lamplight);
    ToggleHighlight(enough);
    if (!enough || !Fogs()->IsAskedAbout(def_)) return views.HideView(ViewType::Bubble);
    const Handle<BubbleView> bubble = dynamic_cast<BubbleView*>(views.AddView(ViewType::Bubble).Get());
    if (!bubble || bubble->IsShow()) return;
    bubble->SetOffset({0, 0.75F});
    bubble->SetData(LocalizationService::Get("gameboard.bubble.message.fog"),
                    "<sprite name=icon_" + def_->Price.Currency + ">" + std::to_string(Price()),
                    {this, &FogObserver::Pay}, true);
    bubble->Change(true);
    bubble->FitToScreen();
    bubble->Owner()->GetOrAdd<HidesWithFog>()->Begin(*piece_);
}

void FogObserver::Pay() {
    if (!CanBeFilled() || !CurrencyHelper::Spend(def_->Price)) return;
    HapticFeedback::UseMana(true);
    PlaySound(SoundId::UseMana);
    Filling();
}

void FogObserver::Filling() {
    if (!CanBeFilled()) return;
    paid_ = Price();
    ViewDefinitionComponent::Of(*piece_).HideView(ViewType::Bubble);
    Fogs()->UpdateOffers();  // Another fog may show its bubble now.
    const auto bar = ViewDefinitionComponent::Of(*piece_).GetView<FogProgressView>(ViewType::FogProgress);
    if (!bar) return Open();
    bar->UpdateProgress([this, bar] {
        bar->OnHide = {this, &FogObserver::Open};
        bar->SetPriority(1);
        bar->Change(false);
    });
}

void FogObserver::Open() {
    if (!def_ || std::exchange(removed_, true)) return;
    constexpr double kRewardRises = 0.7;
    const auto board = piece_->Board();
    const auto at = def_->GetCenter().SetZ(BoardLayer::Piece);
    board->Events().Raise(FogCleared{def_});
    CurrencyHelper::Grant({def_->Reward})->Rise(at, kRewardRises);
    ToggleHighlight(false);
    board->ActionExecutor()->AddAction(New<CollapseFogToAction>(std::static_pointer_cast<FogObserver>(Share(this))));
}

void FogObserver::ToggleHighlight(bool enabled) {
    if (auto* view = View()) view->ToggleHighlight(enabled);
}
