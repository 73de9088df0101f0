#include "views/still_fog.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_ids.h"
#include "engine/draw/renderers.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"

namespace {
constexpr int kShadow = -32767, kSheet = -32766, kBank = -32765;  // Z-order on the ground, behind all pieces.

// Random numbers from 0 to 1, always the same for the same cell.
class Dice {
public:
    explicit Dice(BoardPosition cell)
        : state_(static_cast<std::uint32_t>(cell.X) * 73856093U ^ static_cast<std::uint32_t>(cell.Y) * 19349663U) {}
    float Roll() {
        state_ = (state_ ^ 61U ^ state_ >> 16U) * 9U;
        state_ = (state_ ^ state_ >> 4U) * 0x27D4EB2DU;
        state_ ^= state_ >> 15U;
        return static_cast<float>(state_ >> 8U) / 16777216.0F;
    }
    float Roll(float from, float to) { return from + (to - from) * Roll(); }
    std::string OneOfThree(const std::string& name) { return name + std::to_string(1 + static_cast<int>(Roll() * 3)); }

private:
    std::uint32_t state_;
};

// Marks a cloud at the border, for MoveFogBack(). `out`: the direction towards the open ground.
class RimCloud : public Behaviour {
public:
    Vec2 out;
};

SpriteRenderer& Add(SpriteRenderer& puff, const char* what, const std::string& sprite, Vec2 at, float scale) {
    auto& part = *puff.Owner()->AddChild(what)->Add<SpriteRenderer>();
    part.SetSprite(sprite);
    part.Owner()->SetPosition(at);
    part.Owner()->SetScale({scale, scale, 1});
    return part;
}

bool IsDeepInside(BoardPosition cell, const CellSet& covered) {
    static constexpr BoardPosition kAround[]{{3, 0, 0}, {0, 3, 0},   {-3, 0, 0}, {0, -3, 0},
                                             {2, 2, 0}, {-2, -2, 0}, {3, -3, 0}, {-3, 3, 0}};
    return std::ranges::all_of(kAround, [&](auto way) { return covered.Has(cell + way); });
}

bool IsLawn(BoardPosition cell) {  // False for water and scenery.
    const auto* there = FirstBoard()->BoardLogic()->PieceAt(cell.SetZ(BoardLayer::Piece));
    return !there || there->PieceType() != PieceType::Empty;
}
}  // namespace

void RemovePuffExtras(SpriteRenderer& puff) {
    for (const auto& part : std::vector(puff.Owner()->Children())) part->Destroy();
}

void SetPuffLook(SpriteRenderer& puff, BoardPosition cell, const CellSet& covered,
                 const BoardDefinitionComponent& definition, Vec2 parent) {
    RemovePuffExtras(puff);
    const auto middle = [&](BoardPosition of) { return definition.GetPiecePosition(of.X, of.Y).Flat(); };
    Vec2 out;
    bool rim = false, lawn_in_front = false;
    for (const auto& next : cell.NeighborsWithDiagonal())
        if (covered.Covers(next) && !covered.Has(next)) {
            const Vec2 way = middle(next) - middle(cell);
            rim = true;
            out = out + way * (1 / way.Length());
            lawn_in_front |= way.y < -0.1F && IsLawn(next);
        }
    Dice dice(cell);
    auto& place = *puff.Owner();
    if (!rim) {
        const bool bank = dice.Roll() < 0.05F && IsDeepInside(cell, covered);
        const float scale = bank ? dice.Roll(1.7F, 2.6F) : 1;
        puff.SetSprite(bank ? dice.OneOfThree("Fog") : "FogSheet");
        puff.SetFlip(bank && dice.Roll() < 0.5F);
        puff.SetSortingOrder(bank ? kBank : kSheet);
        place.SetPosition(middle(cell) - parent);
        place.SetScale({scale, scale, 1});
        if (bank) return;
        const auto corner = [&](int x, int y) {  // Sheets are slightly larger than cells, so that no gaps are visible.
            return (definition.GetSectorWorldPosition(cell.X + x, cell.Y + y).Flat() - middle(cell)) * 1.04;
        };
        return puff.SetCorners({corner(0, 1), corner(1, 1), corner(0, 0), corner(1, 0)});
    }

    // The cloud reaches slightly over the border, but not at the top, where it would cover parts of the pieces behind.
    if (out.Length() > 0.1F) out = out * (1 / out.Length());
    const float scale = dice.Roll() < 0.35F ? dice.Roll(1.35F, 1.75F) : dice.Roll(0.95F, 1.2F);
    const float reach = std::hypot(1.35F * out.x, 0.75F * out.y) * scale,
                edge = std::hypot(0.9F * out.x, 0.72F * out.y);
    const bool peeks = lawn_in_front && dice.Roll() < 0.6F;
    const float over = out.y > 0.2F ? -0.1F : peeks ? -0.3F : dice.Roll(0.1F, 0.35F);
    const Vec2 at = middle(cell) + out * (edge + over - reach);
    puff.SetSprite(dice.OneOfThree("Fog") + "_border");
    puff.SetFlip(dice.Roll() < 0.5F);
    puff.SetSortingOrder(
        BoardLayer::GetDefaultLayerIndexBy(cell.SetZ(BoardLayer::Piece), definition.Width, definition.Height));
    place.SetPosition(at - parent);
    place.SetScale({scale, scale, 1});
    place.GetOrAdd<RimCloud>()->out = out;

    // If there is lawn in front of the cloud, adds a shadow on the lawn. On water, the shadow would hardly be visible.
    if (lawn_in_front) {
        auto& shadow =
            Add(puff, "shadow", "shadow", (out * (reach * 0.5F) + Vec2{0.12F, -0.42F}) * (1 / scale), 1.5F / scale);
        shadow.SetSortingOrder(kShadow);
        shadow.SetColor({0.5F, 0.6F, 0.95F, 0.9F});
    }
    // Sometimes adds a small cloud in front of the large one.
    if (!peeks && dice.Roll() < 0.35F) {
        auto& small = Add(puff, "small", dice.OneOfThree("Fog") + "_border",
                          (out * (reach * 0.7F) + Vec2{dice.Roll(-0.5F, 0.5F), dice.Roll(-0.3F, 0.1F)}) * (1 / scale),
                          dice.Roll(0.4F, 0.62F) / scale);
        small.SetSortingOrder(puff.SortingOrder());
        small.Owner()->SetPosition(small.Owner()->Position() + Vec3{0, 0, -0.01F});
    }
    if (peeks) {
        static constexpr const char* kPeeking[]{"edge_pine", "edge_tree", "edge_bush", "edge_stone1", "edge_stone2"};
        const Vec2 foot = middle(cell) + out * dice.Roll(0.6F, 0.75F) + Vec2{dice.Roll(-0.4F, 0.4F), 0};
        auto& thing = Add(puff, "peeking", kPeeking[static_cast<int>(dice.Roll() * 5)], (foot - at) * (1 / scale),
                          dice.Roll(0.85F, 1.1F) / scale);
        thing.SetSortingOrder(puff.SortingOrder());
        thing.Owner()->SetPosition(thing.Owner()->Position() + Vec3{0, 0, 0.01F});
    }
}

SceneObject* ShowStillFog(BoardRenderer& renderer, const std::vector<BoardPosition>& cells, const CellSet& covered) {
    auto* fog = Scene::Add("StillFog");
    for (const auto& cell : cells)
        SetPuffLook(*fog->AddChild("puff")->Add<SpriteRenderer>(), cell, covered, *renderer.Board()->BoardDef());
    return fog;
}

void MoveFogBack() {
    constexpr double kSeconds = 1.6;
    for (auto* cloud : Scene::Root().AllBelow<RimCloud>()) {
        auto* place = cloud->Owner();
        const Vec3 home = place->Position();
        const float size = place->Scale().x;
        place->SetPosition(home + Vec3(cloud->out * 1.5));
        place->SetScale({size * 1.35F, size * 1.35F, 1});
        Tween(cloud)
            .Insert(0, MoveTo(place, home, kSeconds).Ease(Ease::OutCubic))
            .Insert(0, ScaleTo(place, {size, size, 1}, kSeconds).Ease(Ease::OutCubic));
    }
}
