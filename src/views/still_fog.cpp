#include "views/still_fog.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "engine/draw/renderers.h"
#include "render/board_renderer.h"

void ShowStillFog(BoardRenderer& renderer, const CellSet& covered) {
    const auto definition = renderer.Context()->BoardDef();
    auto* fog = Scene::Add("StillFog");
    const auto middle = [&](BoardPosition cell) { return definition->GetPiecePosition(cell.X, cell.Y).Flat(); };
    for (const auto& cell : covered.List()) {
        Vec2 away;  // from open ground: what stands there shall be seen
        bool rim = false;
        for (const auto& next : cell.NeighborsWithDiagonal())
            if (covered.Covers(next) && !covered.Has(next)) {
                rim = true;
                const Vec2 way = middle(cell) - middle(next);
                away = away + way * (way.y > 0 ? 0.25 : 1);  // what stands in front hides it
            }
        auto* puff = fog->AddChild("puff");
        auto* sprite = puff->Add<SpriteRenderer>();
        const auto kind = std::to_string((cell.X * 7 + cell.Y * 5) % 3 + 1);
        sprite->SetSprite("Fog" + kind + (rim ? "_border" : ""));
        sprite->SetFlip((cell.X * 3 + cell.Y) % 2 == 0);
        sprite->SetSortingOrder(
            BoardLayer::GetDefaultLayerIndexBy(cell.SetZ(BoardLayer::Piece), definition->Width, definition->Height));
        if (rim) away = away * (1 / std::max(away.Length(), 1.0F));
        puff->SetPosition(middle(cell) +
                          away * (0.35F + std::max(-away.y, 0.0F) * 0.5F));  // most from what stands behind
        puff->SetScale({1.15F, 1.15F, 1});
    }
}
