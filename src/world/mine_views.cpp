// How mines look: they shake while somebody works in them, and stars above tell how far they have come.
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "engine/scene/moves.h"
#include "engine/ui/graphic.h"
#include "render/piece_board_element_view.h"
#include "views/ui_board_view.h"
#include "world/mine.h"

namespace {
class MinePieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<MinePieceView>& f) { f.Bind("View/body", &MinePieceView::root_); }
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        const auto life = piece.GetComponent<MineLifeComponent>();
        if (!life) return;
        begins_ = life->TimerWork->OnStart.Connect(this, &MinePieceView::PlayWorkAnimation);
        ends_ =
            life->TimerWork->OnComplete.Connect(this, [this] { SetCustomMaterial("PiecesHighlightMaterial", false); });
        if (life->TimerWork->IsStarted) PlayWorkAnimation();
    }

protected:
    void ResetViewOnDestroy() override {
        begins_ = {}, ends_ = {};
        Tween::Kill(root_);
        root_->SetScale({1, 1, 1});
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    void PlayWorkAnimation() {
        ParticleView::Show("MiningParticles", ShownPiece()->CachedPosition());
        SetCustomMaterial("PiecesHighlightMaterial", true);
        Tween::Kill(root_);
        constexpr Vec3 kShapes[] = {{1.13F, 0.98F, 1}, {1.03F, 1.13F, 1}, {1.13F, 0.98F, 1}, {1, 1, 1}};
        Tween shakes(this);
        shakes.Tagged(root_).Loop(3);
        for (const Vec3& shape : kShapes) shakes.Append(ScaleTo(&*root_, shape, 0.18).Ease(Ease::Linear));
    }
    Handle<SceneObject> root_;
    Connection begins_, ends_;
};
const InTemplates<MinePieceView, PieceBoardElementView> mine("MinePieceView");

class MineProgressView : public UIBoardView {
public:
    static void Describe(Fields<MineProgressView>& f) {
        f.Bind("canvas/#panel/1/fill", &MineProgressView::first_)
            .Bind("canvas/#panel/2/fill", &MineProgressView::second_)
            .Bind("canvas/#panel/3/fill", &MineProgressView::third_);
    }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        SetPriority(-1);
        const auto mines = GameData<PiecesMineDataManager>();
        const auto* def = mines ? mines->GetMine(piece.PieceType()) : nullptr;
        const auto chains = GameData<MatchDefinitionComponent>();
        if (!def || !chains) return;
        const int level = chains->GetIndexInChain(piece.PieceType()), left = mines->GetCurrentLoop(piece.PieceType());
        int star = 0;
        for (const auto& image : {first_, second_, third_}) {
            ++star;
            const float part = def->Loop > 0 ? static_cast<float>(def->Loop - left) / static_cast<float>(def->Loop) : 0;
            image->SetFillAmount(def->Loop < 0 || star < level ? 1 : star == level ? part : 0);
        }
    }
    bool IsTop() const override { return true; }
    Vec2 offset() const override { return {0, 3}; }

private:
    Handle<Image> first_, second_, third_;
};
const InTemplates<MineProgressView, UIBoardView> progress("MineProgressView");
}  // namespace
