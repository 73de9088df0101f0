// Three stars above a mine show its level, and the progress towards the next level.
#include "engine/ui/graphic.h"
#include "views/ui_board_view.h"
#include "world/mines/mine.h"

namespace {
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
            const float part = def->Loop > 0 ? static_cast<float>(def->Loop - left) / static_cast<float>(def->Loop) : 0;
            image->SetFillAmount(def->Loop < 0 || star < level ? 1 : star == level ? part : 0);
            ++star;
        }
    }
    bool IsTop() const override { return true; }
    // Inside the mine's own picture, because pieces nearby may have stars, too.
    Vec2 offset() const override { return {0, -1.1F}; }

private:
    Handle<Image> first_, second_, third_;
};
const InTemplates<MineProgressView, UIBoardView> mine_progress("MineProgressView");
}  // namespace
