// How trees look at work: less is left of them with each step, the builder stands beside them, they shake under his
// axe, or shed leaves where nobody comes, and a small bar is over those that were begun.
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
                changes_.push_back(change->Connect(this, &ObstaclePieceView::WorkAlone));
            return;
        }
        for (auto* change : {&timer.OnStart, &timer.OnStop, &timer.OnComplete})
            changes_.push_back(change->Connect(this, &ObstaclePieceView::UpdateWorker));
        UpdateWorker();
        if (auto* skin = Where()->Get<PieceSkin>()) {
            skin->Init(life_->Value() + timer.IsStarted);  // a step counts once it is done
            changes_.push_back(timer.OnComplete.Connect(this, [this, skin = Handle(skin)] {
                const auto before = body_->Get<SpriteRenderer>()->GetSprite();
                skin->UpdateView();
                if (life_->HP > 2 && life_->Value() == 1) FallingTreeView::Show(*this, before);  // its stump is left
            }));
        }
    }

protected:
    void ResetViewOnDestroy() override {
        changes_.clear();
        for (auto* worker : anchor_->AllBelow<BoardElementView>(true))  // also who is just leaving
            Views()->DestroyElement(*worker);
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
        constexpr double kBlow = 0.4, kBetween = 0.8;  // of the axe, seconds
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
    void WorkAlone() {  // where no builder comes
        const bool works = life_->TimerWork->IsStarted;
        Shake(works);
        if (works) ParticleView::Show("EventObstacleParticle", ShownPiece()->CachedPosition().SetZ(BoardLayer::FX));
    }
    void UpdateWorker() {
        Shake(life_->TimerWork->IsStarted);
        if (worker_) {
            worker_->Where()->Get<Animator>()->SetTrigger("Hide");
            worker_->DestroyOnBoard(1);
            worker_ = nullptr;
        }
        if (!life_->TimerWork->IsStarted) return;
        const bool extra = !Workers::Check(ShownPiece()->CachedPosition());
        const auto type = static_cast<int>(extra ? ViewType::ExtraWorker : ViewType::DefaultWorker);
        worker_ = Views()->CreateBoardElement<BoardElementView>(Views()->GetResourceNameForType(type));
        if (!worker_) return;
        worker_->Init(*Views());
        worker_->Where()->SetParent(*anchor_, Keep::Nothing);
        worker_->Where()->Get<Animator>()->Play("Work");  // from its beginning, as the tree shakes
        worker_->Where()->SetScale({0, 0, 1});
        Tween(worker_.Get()).Append(ScaleTo(worker_->Where(), 1, 0.3).Ease(Ease::OutBack));
        ClearCacheLayers();
        SyncRendererLayers(ShownPiece()->CachedPosition());
    }
    Handle<SceneObject> anchor_, body_;
    Handle<ObstacleLifeComponent> life_;
    Handle<BoardElementView> worker_;
    std::vector<Connection> changes_;
};
const InTemplates<ObstaclePieceView, PieceBoardElementView> tree("ObstaclePieceView");

// Gives way to every other panel of the piece.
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
    Vec2 offset() const override { return {0, -0.95F}; }  // on the tree itself, not on what stands behind it

private:
    Handle<StepsBar> bar_;
};
const InTemplates<ObstacleProgressView, UIBoardView> tree_progress("ObstacleProgressView");
}  // namespace
