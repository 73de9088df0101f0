#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "render/board_camera.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "world/buildings/building.h"
#include "world/mines/break_chains.h"

namespace {
// The view of rubble and of chained mines. Shows dust while the rubble is being rebuilt.
class MineSiteView : public PieceBoardElementView {
public:
    static void Describe(Fields<MineSiteView>& f) {
        f.Bind("View", &MineSiteView::root_).Bind("work", &MineSiteView::work_);
    }
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        state_ = piece.GetComponent<PieceStateComponent>();
        if (state_) changes_ = state_->OnChangeState.Connect(this, &MineSiteView::ShowWork);
        ShowWork();
    }
    static constexpr double kRattleSeconds = 0.9;
    void Rattle() {
        Tween::Kill(root_);
        const Vec3 home = root_->Position();
        Tween rattles(this);
        rattles.Tagged(root_);
        constexpr int kPulls = 9;
        for (int i = 1; i <= kPulls; ++i) {  // Each pull at the chains is stronger.
            const float way = 0.012F * static_cast<float>(i % 2 ? i : -i);
            rattles.Append(MoveTo(&*root_, home + Vec3{way, 0, 0}, kRattleSeconds / kPulls).Ease(Ease::InOutSine));
        }
        rattles.OnEnd([this, home] { root_->SetPosition(home); });
    }

protected:
    void ResetViewOnDestroy() override {
        changes_ = {};
        state_ = nullptr;
        Tween::Kill(root_);
        work_->SetActive(false);
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    void ShowWork() { work_->SetActive(state_ && state_->State() == BuildingState::InProgress); }
    Handle<SceneObject> root_, work_;
    Handle<PieceStateComponent> state_;
    Connection changes_;
};
const InTemplates<MineSiteView, PieceBoardElementView> site("MineSiteView");
}  // namespace

void BreakChainsAnimation::Animate(BoardRenderer& context) {
    const Handle<MineSiteView> view = Mine ? dynamic_cast<MineSiteView*>(Mine->ActorView().Get()) : nullptr;
    const auto camera = context.Board()->BoardDef()->ViewCamera;
    if (!view || !camera) return CompleteAnimation(context);
    constexpr double kMoveSeconds = 0.8;
    const auto top = Mine->TopPosition();
    const Vec2 place = context.Board()->BoardDef()->GetSectorCenterWorldPosition(top.X, top.Y).Flat();
    camera->StopMoving();
    if (auto* of_board = dynamic_cast<BoardCamera*>(camera.Get()))
        of_board->ZoomTo(0, place, kMoveSeconds, Ease::InOutSine);
    else camera->MoveTo(place, kMoveSeconds, Ease::InOutSine);
    for (auto* lock : {&camera->Touches, &camera->CameraMove}) lock->Lock(*this);
    Tween(this)
        .Wait(kMoveSeconds * 0.9)
        .Call([view] {
            if (view) view->Rattle();
            PlaySound(SoundId::WorkerMine);
        })
        .Wait(MineSiteView::kRattleSeconds)
        .OnEnd([this, camera, board = Handle(&context)] {
            if (camera)
                for (auto* lock : {&camera->Touches, &camera->CameraMove}) lock->Unlock(*this);
            if (Mine) ParticleView::Show("ChainsParticles", Mine->CachedPosition());
            PlaySound(SoundId::BuildMain);
            if (board) CompleteAnimation(*board);
        });
}
