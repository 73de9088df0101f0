// Views of trees. With each step, less of the tree is left. During a step, the tree shakes, and a builder stands beside
// it; if no builder is needed, leaves fall instead. A small bar shows the progress.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "core/audio_service.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/piece_skin.h"
#include "views/steps_bar.h"
#include "views/view_definition.h"
#include "world/buildings/workers.h"
#include "world/garden/falling_tree.h"
#include "world/garden/tree.h"

namespace {
class ObstaclePieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<ObstaclePieceView>& f) {
        f.Bind("anchorWorker", &ObstaclePieceView::anchor_).Bind("View/body", &ObstaclePieceView::body_);
    }
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        life_ = piece.GetComponent<ObstacleLifeComponent>();
        if (!life_) return;
        auto& timer = *life_->TimerWork;
        if (!life_->IsUseWorker) {
            for (auto* change : {&timer.OnStart, &timer.OnStop, &timer.OnComplete})
                changes_.push_back(change->Connect(this, &ObstaclePieceView::UpdateWithoutWorker));
            return;
        }
        for (auto* change : {&timer.OnStart, &timer.OnStop, &timer.OnComplete})
            changes_.push_back(change->Connect(this, &ObstaclePieceView::UpdateWorker));
        UpdateWorker();
        if (auto* skin = Owner()->Get<PieceSkin>()) {
            // Value() is reduced when a step begins, but the picture changes only when the step ends. So add the
            // running step.
            skin->Init(life_->Value() + timer.IsStarted);
            changes_.push_back(timer.OnComplete.Connect(this, [this, skin = Handle(skin)] {
                const auto before = body_->Get<SpriteRenderer>()->GetSprite();
                skin->UpdateView();
                // The tree falls when only its stump is left.
                if (life_->HP > 2 && life_->Value() == 1) FallingTreeView::Show(*this, before);
            }));
        }
    }

protected:
    void ResetViewOnDestroy() override {
        changes_.clear();
        // Also destroys builders whose exit animation isn't finished.
        for (auto* worker : anchor_->AllBelow<BoardElementView>(true)) GetBoardRenderer()->DestroyElement(*worker);
        worker_ = nullptr;
        life_ = nullptr;
        Shake(false);
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    void Shake(bool on) {
        Tween::Kill(body_);
        body_->SetScale({1, 1, 1});
        if (!on) return;
        // In seconds: the time before the axe hits, and the time between two hits.
        constexpr double kBlow = 0.4, kBetween = 0.8;
        Tween(this)
            .Tagged(body_)
            .Wait(kBlow)
            .Call([] { PlaySound(SoundId::WorkerChop); })
            .Append(ScaleTo(&*body_, {1.07F, 0.95F, 1}, 0.1))
            .Append(ScaleTo(&*body_, {0.96F, 1.05F, 1}, 0.1))
            .Append(ScaleTo(&*body_, 1, 0.1))
            .Wait(kBetween - kBlow - 0.3)
            .Loop();
    }
    void UpdateWithoutWorker() {
        const bool works = life_->TimerWork->IsStarted;
        Shake(works);
        if (works) ParticleView::Show("EventObstacleParticle", ShownPiece()->CachedPosition().SetZ(BoardLayer::FX));
    }
    void UpdateWorker() {
        Shake(life_->TimerWork->IsStarted);
        if (worker_) {
            worker_->Owner()->Get<Animator>()->SetTrigger("Hide");
            worker_->DestroyOnBoard(1);
            worker_ = nullptr;
        }
        if (!life_->TimerWork->IsStarted) return;
        const bool extra = !Workers::Check(ShownPiece()->CachedPosition());
        const auto type = static_cast<int>(extra ? ViewType::ExtraWorker : ViewType::DefaultWorker);
        worker_ =
            GetBoardRenderer()->CreateBoardElement<BoardElementView>(GetBoardRenderer()->GetResourceNameForType(type));
        if (!worker_) return;
        worker_->Init(*GetBoardRenderer());
        worker_->Owner()->SetParent(*anchor_, Keep::Nothing);
        // Restarts the animation, so that the axe hits when the tree shakes.
        worker_->Owner()->Get<Animator>()->Play("Work");
        worker_->Owner()->SetScale({0, 0, 1});
        Tween(worker_.Get()).Append(ScaleTo(worker_->Owner(), 1, 0.3).Ease(Ease::OutBack));
        ClearCacheLayers();
        SyncRendererLayers(ShownPiece()->CachedPosition());
    }
    Handle<SceneObject> anchor_, body_;
    Handle<ObstacleLifeComponent> life_;
    Handle<BoardElementView> worker_;
    std::vector<Connection> changes_;
};
const InTemplates<ObstaclePieceView, PieceBoardElementView> tree("ObstaclePieceView");

// The progress bar of a tree. Hidden while the piece shows a more important panel.
class ObstacleProgressView : public UIBoardView {
public:
    static void Describe(Fields<ObstacleProgressView>& f) { f.Bind("canvas/#panel/bar", &ObstacleProgressView::bar_); }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        defaultPriority = 1;
        SetPriority(defaultPriority);
        if (const auto life = piece.GetComponent<ObstacleLifeComponent>()) bar_->Init(life->HP);
    }
    void UpdateView() override {
        const auto life = UIBoardView::Context->GetComponent<ObstacleLifeComponent>();
        if (life) bar_->Show(life->GetProgress(), life->GetProgressNext());
    }
    bool IsTop() const override { return true; }
    Vec2 offset() const override { return {0, -0.95F}; }  // On the tree itself, so that no piece behind it is covered.

private:
    Handle<StepsBar> bar_;
};
const InTemplates<ObstacleProgressView, UIBoardView> tree_progress("ObstacleProgressView");
}  // namespace
