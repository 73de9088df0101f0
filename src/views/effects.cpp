#include "views/effects.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "render/queued_camera.h"
#include "ui/safe_queue.h"
#include "views/animations/animation_overrides.h"
#include "views/animations/merge_animations.h"
#include "views/animations/piece_moves.h"

namespace {
const InTemplates<AnimationView, BoardElementView> registered("AnimationView");
const InTemplates<ElasticScaleAnimationView, AnimationView> elastic("ElasticScaleAnimationView");
const InTemplates<FadeAnimationView, AnimationView> fade("FadeAnimationView");
const InTemplates<ScaleAndFadeAnimationView, FadeAnimationView> scale_and_fade("ScaleAndFadeAnimationView");
const InTemplates<ScalePieceAnimationView, AnimationView> scale("ScalePieceAnimationView");
const InTemplates<SuperSpawnAnimationView, AnimationView> super_spawn("SuperSpawnAnimationView");

const InTemplates<GodRayView, TileBoardElementView> god_rays("GodRayView");
const InTemplates<QvOffsetForTimeShaderAnimation> wave_offset("QvOffsetForTimeShaderAnimation");

Ease::Fn EaseOf(const std::string& name) {
    const auto ease = Ease::Named(name);
    return ease ? ease : Ease::Linear;
}
}  // namespace

void AnimationView::Describe(Fields<AnimationView>& f) {
    f.Field("lifeTime", &AnimationView::lifeTime).Field("timeoutDuration", &AnimationView::timeoutDuration);
}
void AnimationView::Play(PieceBoardElementView*) {
    complete_ = false;
    if (lifeTime > 0) DestroyOnBoard(lifeTime);
    Tween(this).Wait(timeoutDuration).Call([this] { CompleteAnimation(); });
}
void AnimationView::CompleteAnimation() {
    if (!std::exchange(complete_, true)) OnComplete();
}
void AnimationView::SyncRendererLayers(BoardPosition position) {
    BoardElementView::SyncRendererLayers(position.SetZ(layer()));
}
void AnimationView::ResetViewOnDestroy() {
    BoardElementView::ResetViewOnDestroy();
    CompleteAnimation();
    OnComplete.Clear();
}

void ElasticScaleAnimationView::Play(PieceBoardElementView* pieceView) {
    AnimationView::Play(pieceView);
    if (!pieceView) return;
    PieceMoves::ScaleView(*pieceView, 0);
    Tween(this).Insert(0.1, PieceMoves::ScaleViewTo(*pieceView, 1.2, 0.4)).Call([view = Handle(pieceView)] {
        if (view) PieceMoves::Settle(*view);
    });
}

void FadeAnimationView::Describe(Fields<FadeAnimationView>& f) {
    f.Field("to", &FadeAnimationView::to).Field("duration", &FadeAnimationView::duration);
    f.Field("easeType", &FadeAnimationView::easeType);
}
void FadeAnimationView::Play(PieceBoardElementView* pieceView) {
    AnimationView::Play(pieceView);
    if (!pieceView) return;
    piece_view_ = pieceView;
    Tween fades(this);
    for (auto* part : pieceView->Owner()->AllBelow<SpriteRenderer>()) {
        faded_.emplace_back(part, part->Alpha());
        fades.Insert(0, FadeTo(part, to, duration).Ease(EaseOf(easeType)));
    }
}
void FadeAnimationView::CompleteAnimation() {
    AnimationView::CompleteAnimation();
    for (const auto& [part, alpha] : std::exchange(faded_, {}))
        if (part && !(stays_faded_ && piece_view_)) part->SetAlpha(alpha);
}

void ScaleAndFadeAnimationView::Describe(Fields<ScaleAndFadeAnimationView>& f) {
    f.Field("toScale", &ScaleAndFadeAnimationView::toScale);
    f.Field("scaleDuration", &ScaleAndFadeAnimationView::scaleDuration);
}
void ScaleAndFadeAnimationView::Play(PieceBoardElementView* pieceView) {
    FadeAnimationView::Play(pieceView);
    if (pieceView)
        Tween(this).Append(PieceMoves::ScaleViewTo(*pieceView, toScale, scaleDuration).Ease(EaseOf(easeType)));
}

void ScalePieceAnimationView::Describe(Fields<ScalePieceAnimationView>& f) {
    f.Field("scaleOnlyView", &ScalePieceAnimationView::scaleOnlyView);
    f.Field("startFromCurrentScale", &ScalePieceAnimationView::startFromCurrentScale);
    f.Field("from", &ScalePieceAnimationView::from).Field("to", &ScalePieceAnimationView::to);
    f.Field("duration", &ScalePieceAnimationView::duration).Field("easeType", &ScalePieceAnimationView::easeType);
}
void ScalePieceAnimationView::Play(PieceBoardElementView* pieceView) {
    AnimationView::Play(pieceView);
    if (!pieceView) return;
    Tween::Kill(pieceView->Owner());
    Tween::Kill(pieceView);
    if (!startFromCurrentScale) PieceMoves::ScaleView(*pieceView, from);
    auto* body = scaleOnlyView ? pieceView->Owner()->Find("View") : nullptr;
    Tween(this)
        .Ease(EaseOf(easeType))
        .Append(body ? ScaleTo(body, to, duration) : PieceMoves::ScaleViewTo(*pieceView, to, duration));
}

void SuperSpawnAnimationView::Describe(Fields<SuperSpawnAnimationView>& f) {
    f.Bind("#message", &SuperSpawnAnimationView::message);
}

void GodRayView::Describe(Fields<GodRayView>& f) {
    f.Bind("particleTop", &GodRayView::particleTop).Bind("particleBottom", &GodRayView::particleBottom);
}
Handle<GodRayView> GodRayView::Show(BoardPosition position, float lifetime, Later<> onHided, Vec2 offset, bool focus,
                                    bool enableTopHighlight, bool enableBottomHighlight) {
    const auto board = FirstBoard();
    const auto piece = board->BoardLogic()->GetPieceAt(position);
    if (piece) position = piece->TopPosition();
    const auto rays = board->GetComponent<BoardRenderer>()->CreateBoardElementAt<GodRayView>("GodRayView", position);
    if (!rays) return nullptr;
    rays->lifetime = lifetime;
    rays->Owner()->SetPosition(rays->Owner()->Position() + Vec3(0, 2) + offset);
    rays->Show(std::move(onHided));
    rays->particleTop->Owner()->SetActive(enableTopHighlight);
    rays->particleBottom->Owner()->SetActive(enableBottomHighlight);
    if (const auto view = piece ? piece->ActorView() : nullptr)
        rays->lifted_ = view->OnDragStartCallback.Connect(rays.Get(), [rays] { rays->Hide(true); });
    if (piece)
        rays->moved_ = board->Events().On<PiecePositionChanged>().Connect(rays.Get(), [rays, board, position, piece] {
            if (board->BoardLogic()->GetPieceAt(position) != piece) rays->Hide(true);
        });
    if (focus) QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_REWARD, position, {.isAllLock = true});
    return rays;
}
void GodRayView::Show(Later<> onHided) {
    this->onHided = std::move(onHided);
    Tween::Kill(this);
    hideInProgress = false;
    for (const auto& rays : {particleTop, particleBottom}) rays->Play();
    Tween(this).Wait(lifetime).Call([this] { Hide(true); });
}
void GodRayView::Hide(bool animated) {
    constexpr float SMOOTH_STOP_TIME = 0.9F;
    constexpr double kUntilGone = 5.9;
    if (!animated) {
        CleanUp();
        return End();
    }
    if (std::exchange(hideInProgress, true)) return;
    Tween::Kill(this);
    Particles::FadeAway(*Owner(), SMOOTH_STOP_TIME);
    Tween(this).Wait(kUntilGone).Call([this] { End(); });
}
void GodRayView::End() {
    hideInProgress = false;
    if (onHided) return onHided.Once();
    DestroyOnBoard(0);
}
void GodRayView::CleanUp() {
    Tween::Kill(this);
    for (const auto& rays : {particleTop, particleBottom}) rays->Stop();
}
void GodRayView::ResetViewOnDestroy() {
    TileBoardElementView::ResetViewOnDestroy();
    CleanUp();
    lifted_ = {}, moved_ = {};
    onHided = {};
}

void QvOffsetForTimeShaderAnimation::OnEnabled() {
    const auto* renderer = Owner()->Get<Renderer>();
    const auto material = renderer ? renderer->SharedMaterial() : nullptr;
    if (!material) return;
    const double waves = material->Get().pulse_speed * Clock::Now();  // Number of pulses since the game started.
    material->Set(&Look::pulse_start, static_cast<float>(std::ceil(waves) - waves));
}

void Effects::Announce(BoardController& board, const std::vector<BoardPosition>& where, int made, int merged) {
    const auto at = where.back();
    const auto overrides = AnimationOverrideDataService::Current();
    const auto name = overrides ? overrides->FindSuperSpawnAnimation(made, merged) : std::string();
    const auto cheers = board.GetComponent<BoardRenderer>()->CreateBoardElementAt<SuperSpawnAnimationView>(name, at);
    if (!cheers) return;
    // Draws the banner in front of the bars of all pieces.
    cheers->SyncRendererLayers({board.BoardDef()->Width - 1, 0, 0});
    // In world units. `kBottom` and `kTop`: the lower and upper edge of the banner, measured from its position.
    constexpr float kHalfWidth = 3.4F, kTop = 4.6F;
    constexpr float kBelow = 5.6F;  // How far the banner is below a piece that must stay visible.
    constexpr float kBottom = 2.4F;
    constexpr float kQuestionTop = 7.5F;  // Maximum height of a building site with its question.
    const auto height = [&](BoardPosition p) { return board.BoardDef()->GetPiecePosition(p.X, p.Y).y; };
    const auto [lowest, highest] = std::ranges::minmax(where, {}, height);
    const auto& camera = *board.BoardDef()->ViewCamera;
    const Rect seen = camera.UncoveredArea();
    const Vec2 low = camera.ToWorld(seen.Low()), high = camera.ToWorld(seen.High());
    const Vec3 place = cheers->Owner()->Position();
    const float left = std::min(low.x + kHalfWidth, high.x - kHalfWidth);
    const auto piece = board.BoardLogic()->GetPieceAt(at);
    const float over = height(highest), under = height(lowest) - kBelow;
    float y = over + kTop < high.y ? over : under;
    // A building site also shows a question, which the banner mustn't cover. The question is above the site, or if the
    // site is near the top of the screen, below it. So the banner goes below the site or across it. Sites that are
    // finished at once have no question.
    if (piece && PieceType::Is(piece->PieceType(), PieceTypeFilter::Fake) &&
        !piece->GetComponent<TransientPieceComponent>()) {
        const float across = place.y - kBottom;
        if (place.y + kQuestionTop < high.y) y = under + kBottom > low.y ? under : across;
        else y = across + kTop < high.y ? across : under - kBelow;
    }
    cheers->Owner()->SetPosition({std::clamp(place.x, left, std::max(left, high.x - kHalfWidth)), y, place.z});
    cheers->SetText(Format(LocalizationService::Get("announcer.merge5"), merged));
    cheers->Play(piece ? piece->ActorView().Get() : nullptr);
}

void Effects::PointOut(const std::vector<BoardPosition>& delivered) {
    constexpr float kSeconds = 5;
    for (const auto& cell : delivered) GodRayView::Show(cell, kSeconds, {}, {}, false, false, true);
}
