#include "fields/fog_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/piece_type.h"
#include "engine/scene/fields.h"
#include "engine/scene/moves.h"
#include "fields/covered_cells.h"
#include "fields/dusk.h"
#include "fields/fog_observer.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"
#include "views/still_fog.h"

namespace {
const InTemplates<FogPieceView, PieceBoardElementView> registered("FogPieceView");
// In seconds. The light starts after kLightDelay, and crosses the fog in kLightSeconds.
constexpr double kLightDelay = 0.25, kLightSeconds = 0.65, kDissolveSeconds = 0.5;
constexpr Color kGold{1, 0.79F, 0.24F, 1};
constexpr int kLightOrder = -32760;  // Z-order: above the flat sheets of the fog, below its clouds.

// Adds sparks that rise over the fog. `cells`: the number of its cells.
void AddSparks(SceneObject& light, Vec2 middle, std::size_t cells, int order) {
    auto& sparks = *light.AddChild("sparks")->Add<Particles>();
    sparks.Owner()->SetPosition(middle);
    sparks.sprite = "fx_spark";
    sparks.rate = 4;
    sparks.life = {0.9F, 1.6F};
    sparks.speed = {0.4F, 1.1F};
    sparks.direction = {80, 100};
    sparks.size = {0.3F, 0.65F};
    sparks.spin = {-90, 90};
    sparks.grow = {1, 0.3F};
    sparks.fade = {1.6F, 0};
    sparks.area = Vec2{0.55F, 0.3F} * std::sqrt(static_cast<double>(cells));
    sparks.color = kGold;
    sparks.end_color = {1, 0.62F, 0.15F, 1};
    sparks.SetSortingOrder(order);
    sparks.Play();
}

// Strength of the light at a point of the fog: 1 in the middle, 0 at the border. `at`: in cells.
float Light(const CellSet& fog, Vec2 at) {
    constexpr float kSoft = 1.25F;  // Distance from the border to full strength, in cells.
    float room = kSoft;
    const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
    for (const auto& cell : BoardPosition::GetRect({x - 2, y - 2}, 5, 5)) {
        if (fog.Has(cell)) continue;
        const float left = static_cast<float>(cell.X), low = static_cast<float>(cell.Y);
        const Vec2 near{std::clamp(at.x, left, left + 1), std::clamp(at.y, low, low + 1)};
        room = std::min(room, (at - near).Length());
    }
    const float share = room / kSoft;
    return share * share * (3 - 2 * share);
}
std::shared_ptr<Mesh> LightOver(const std::vector<BoardPosition>& cells, const BoardDefinitionComponent& board,
                                Vec2 home) {
    constexpr int kParts = 4;  // Squares along each side of a cell.
    constexpr float kStep = 1.0F / kParts;
    CellSet fog(board.Width, board.Height);
    for (const auto& cell : cells) fog.Add(cell);
    const Vec2 zero = board.GetSectorWorldPosition(0, 0).Flat();
    const Vec2 right = board.GetSectorWorldPosition(1, 0).Flat() - zero,
               up = board.GetSectorWorldPosition(0, 1).Flat() - zero;
    const auto plain = Sprites::Get("ui_plain");
    const Vec2 texel = plain ? (plain->uv.Low() + plain->uv.High()) * 0.5 : Vec2{};
    const auto mesh = New<Mesh>();
    for (const auto& cell : cells)
        for (int part = 0; part < kParts * kParts; ++part) {
            const Vec2 low{static_cast<float>(cell.X) + kStep * static_cast<float>(part % kParts),
                           static_cast<float>(cell.Y) + kStep * static_cast<float>(part / kParts)};
            mesh->AddQuad({}, plain, {texel.x, texel.y, texel.x, texel.y});
            const Vec2 corners[] = {{0, kStep}, {kStep, kStep}, {0, 0}, {kStep, 0}};
            for (std::size_t i = 0; i < 4; ++i) {
                const Vec2 at = low + corners[i];
                mesh->points[mesh->points.size() - 4 + i] = Vec3(zero + right * at.x + up * at.y - home);
                mesh->colors[mesh->colors.size() - 4 + i].a = Light(fog, at);
            }
        }
    return mesh;
}
}  // namespace

FogObserver* FogPieceView::Observer() const {
    return ShownPiece() ? dynamic_cast<FogObserver*>(ShownPiece()->Multicellular().Get()) : nullptr;
}
Vec2 FogPieceView::Middle(BoardPosition cell) const {
    return GetBoardRenderer()->Board()->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
}

float FogPieceView::Along(BoardPosition cell) const {
    const Vec2 at = Middle(cell);
    return at.x * light_direction_.x + at.y * light_direction_.y;
}

void FogPieceView::Init(BoardRenderer& context, Piece& piece) {
    PieceBoardElementView::Init(context, piece);
    const auto* fog = Observer();
    if (!fog || !fog->Def()) return;
    auto* body = Owner()->Find("View");
    for (const auto& cell : fog->RealPositions())
        puffs_.push_back({cell, body->AddChild("puff")->Add<SpriteRenderer>()});
    ClearCacheLayers();
    UpdateBorder();
    auto& events = piece.Board()->Events();
    events.On<FogTapped>().Connect(this, [this](const FogTapped& tapped) {
        if (Observer() && !Observer()->CanBeCleared()) ToggleHighlight(tapped.Fog == ShownPiece());
    });
    events.On<ClosePieceUI>().Connect(this, [this] {
        if (Observer() && !Observer()->CanBeCleared()) ToggleHighlight(false);
    });
}

void FogPieceView::UpdateBorder() {
    const auto* fog = Observer();
    if (!fog || fog->IsRemoved() || puffs_.empty()) return;
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    const auto covered = CoveredCells(definition->Width, definition->Height);
    const Vec2 home = Middle(ShownPiece()->CachedPosition());
    const auto has_changed = [&](BoardPosition cell) {
        constexpr int kSight = 7;  // The look of a puff depends on the cells in a square of this size.
        return std::ranges::any_of(BoardPosition::GetRectInCenter(cell, kSight, kSight), [&](auto near) {
            return covered.Has(near) != last_covered_.Has(near) || covered.Covers(near) != last_covered_.Covers(near);
        });
    };
    Vec2 way;
    for (const auto& [cell, puff] : puffs_) {
        if (has_changed(cell)) SetPuffLook(*puff, cell, covered, *definition, home);
        for (const auto& next : cell.Neighbors())
            if (covered.Covers(next) && !covered.Has(next) && !definition->Scenery.Has(next))
                way = way + Middle(cell) - Middle(next);
    }
    last_covered_ = covered;
    light_direction_ = way.Length() > 0.1F ? way * (1 / way.Length()) : Vec2{1, 0};
    near_ = std::numeric_limits<float>::max(), far_ = -near_;
    for (const auto& [cell, puff] : puffs_) {
        const float at = Along(cell);
        near_ = std::min(near_, at), far_ = std::max(far_, at);
    }
    if (fog->CanBeCleared()) ShowHidden();
}

// Shows the pieces under the fog. They are pale, since the player can't use them yet.
void FogPieceView::ShowHidden() {
    if (!hidden_.empty()) return;
    auto& renderer = *GetBoardRenderer();
    for (const auto& [name, cells] : Observer()->Def()->Pieces)
        for (const auto& cell : cells) {
            const auto view = renderer.CreateBoardElementAt<BoardElementView>(
                renderer.GetResourceNameForType(PieceType::Parse(name)), cell.SetZ(BoardLayer::PieceUP1));
            if (!view) continue;
            view->SetCustomMaterial(BoardElementMaterialType::PiecesUnderFogMaterial, true, *this);
            hidden_.push_back(view);
        }
    if (const auto look = HiddenMaterial()) look->SetAlpha(0);
    FadeHiddenPieces(2);
}
void FogPieceView::ForgetHidden() {
    for (const auto& view : std::exchange(hidden_, {}))
        if (view) GetBoardRenderer()->DestroyElement(*view);
}
void FogPieceView::ToggleLockView(bool enabled) {
    // If no path leads to the fog, hide the pieces under it. They may be visible, as every fog counts as reachable
    // until paths are tested.
    if (enabled) ForgetHidden();
}

std::shared_ptr<Material> FogPieceView::HiddenMaterial() const {
    return GetBoardRenderer()->MaterialsCache()->GetMaterialForGroup(BoardElementMaterialType::PiecesUnderFogMaterial,
                                                                     *this, false);
}
// Gives the hidden pieces strong colours while the fog is lit, otherwise pale ones.
void FogPieceView::FadeHiddenPieces(double seconds) {
    const auto look = HiddenMaterial();
    if (hidden_.empty() || !look) return;
    const auto pale = Material::Named(BoardElementMaterialType::PiecesUnderFogMaterial)->Get();
    Tween::Kill(look);
    Tween(this)
        .Tagged(look)
        .Insert(0, FadeTo(&*look, lit_ ? 0.85F : pale.tint.a, seconds))
        .Insert(0, LookTo(&*look, &Look::saturation, lit_ ? 0.95F : pale.saturation, seconds))
        .Insert(0, LookTo(&*look, &Look::cover, lit_ ? Color{1, 0.96F, 0.8F, 0.25F} : pale.cover, seconds));
}

double FogPieceView::LitAt(Vec2 at) const {
    const float along = (at.x * light_direction_.x + at.y * light_direction_.y - near_) / std::max(far_ - near_, 0.1F);
    return kLightDelay + kLightSeconds * std::clamp(along, 0.0F, 1.0F);
}

// Clouds appear on the fog. The light pushes them to the far side, where they dissolve.
void FogPieceView::RollAway(Later<> onGone) {
    ToggleHighlight(false);
    ResetDefaultMaterial();
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    std::vector<BoardPosition> cells;
    Vec2 middle;
    for (const auto& puff : puffs_) {
        cells.push_back(puff.cell);
        middle = middle + Middle(puff.cell) * (1.0 / static_cast<double>(puffs_.size()));
    }
    Dusk::Fall(*definition, cells, [this](Vec2 at) { return LitAt(at); });
    if (const auto light = GetBoardRenderer()->CreateBoardElementAt<ParticleView>("FogLight", {0, 0, BoardLayer::FX})) {
        light->Owner()->SetPosition(middle);
        light->Show();
    }
    Tween roll(this);
    for (const auto& view : hidden_) roll.Insert(0, ScaleTo(view->Owner(), 0, 0.5).Ease(Ease::InSine));
    for (const auto& [cell, puff] : puffs_) {
        for (auto* part : puff->Owner()->AllBelow<SpriteRenderer>())
            roll.Insert(std::max(0.0, LitAt(cell) - 0.1), FadeTo(&part->OwnMaterial(), 0, 0.2));
        Roll(cell, roll);
    }
    roll.OnEnd([onGone] { onGone(); });
}

void FogPieceView::Roll(BoardPosition cell, Tween& roll) {
    constexpr double kEnd = kLightDelay + kLightSeconds, kGathers = 0.3;
    const int dice = cell.X * 5 + cell.Y * 3;
    const float size =
        dice % 7 < 3 ? 1.45F + 0.1F * static_cast<float>(dice % 5) : 1 + 0.06F * static_cast<float>(dice % 5);
    const Vec2 start = Middle(cell) - Middle(ShownPiece()->CachedPosition()) +
                       Vec2{0.12F * static_cast<float>(dice % 5 - 2), 0.1F * static_cast<float>(dice % 3)};
    const Vec2 bank =
        start + light_direction_ * (far_ - Along(cell) + 0.6F) + Vec2{0, 0.3F + 0.12F * static_cast<float>(dice % 7)};
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    auto& cloud = *Owner()->Find("View")->AddChild("cloud")->Add<SpriteRenderer>();
    cloud.SetSprite("Fog" + std::to_string(dice % 3 + 1) + "_border");
    cloud.SetFlip(dice % 2 == 0);
    // Clouds are in front of the dusk, so they stay bright.
    cloud.SetSortingOrder(
        BoardLayer::GetDefaultLayerIndexBy(cell.SetZ(BoardLayer::FX), definition->Width, definition->Height));
    clouds_.push_back(&cloud);
    auto* place = cloud.Owner();
    auto* own = &cloud.OwnMaterial();
    place->SetPosition(start);
    place->SetScale({size * 0.6F, size * 0.6F, 1});
    own->SetAlpha(0);
    const double lit = LitAt(cell);
    roll.Insert(0, FadeTo(own, 1, kGathers));
    roll.Insert(0, ScaleTo(place, size, kGathers).Ease(Ease::OutBack));
    roll.Insert(std::max(0.0, lit - 0.2), LookTo(own, &Look::cover, kGold.Faded(0.45F), 0.2));
    roll.Insert(lit, MoveTo(place, bank, kEnd - lit + 0.15).Ease(Ease::InOutSine));
    roll.Insert(lit, LookTo(own, &Look::cover, Color{1, 0.95F, 0.8F, 0.35F}, 0.3));
    roll.Insert(kEnd + 0.1, FadeTo(own, 0, kDissolveSeconds).Ease(Ease::InSine));
    roll.Insert(kEnd + 0.1, ScaleTo(place, size * 0.5, kDissolveSeconds).Ease(Ease::InSine));
}

void FogPieceView::OnTap(BoardPosition at, Vec2 world) {
    ShownPiece()->Board()->Events().Raise(ClosePieceUI{});
    if (!Observer() || !Observer()->IsActive()) return;
    PieceBoardElementView::OnTap(at, world);
    ShownPiece()->Board()->Events().Raise(FogTapped{ShownPiece()});
}

void FogPieceView::ToggleHighlight(bool enabled) {
    if (std::exchange(lit_, enabled) == enabled || puffs_.empty()) return;
    if (enabled && !light_) LayLight();
    if (light_) {
        light_->Owner()->SetActive(enabled);
        light_->Owner()->Find("sparks")->SetActive(Observer() && Observer()->CanBeCleared());
    }
    FadeHiddenPieces(0.5);
}

void FogPieceView::LayLight() {
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    const Vec2 home = Middle(ShownPiece()->CachedPosition());
    std::vector<BoardPosition> cells;
    for (const auto& puff : puffs_) cells.push_back(puff.cell);
    light_ = Owner()->Find("View")->AddChild("light")->Add<MeshRenderer>();
    light_->SetMesh(LightOver(cells, *definition, home));
    light_->SetSortingOrder(kLightOrder);
    light_->SetMaterial(Material::Named(BoardElementMaterialType::PiecesFogHighlightMaterial));

    Vec2 middle;
    for (const auto& puff : puffs_) middle = middle + Middle(puff.cell) * (1.0 / static_cast<double>(puffs_.size()));
    AddSparks(*light_->Owner(), middle - home, puffs_.size(),
              BoardLayer::GetDefaultLayerIndexBy({0, 0, BoardLayer::FX}, definition->Width, definition->Height));
}

void FogPieceView::ResetViewOnDestroy() {
    ForgetHidden();
    PieceBoardElementView::ResetViewOnDestroy();
    for (const auto& puff : puffs_)
        if (puff.sprite) puff.sprite->Owner()->Destroy();
    if (light_) light_->Owner()->Destroy();
    light_ = nullptr;
    for (const auto& cloud : clouds_)
        if (cloud) cloud->Owner()->Destroy();
    puffs_.clear(), clouds_.clear();
    last_covered_ = {};
    ClearCacheLayers();
    lit_ = false;
}
