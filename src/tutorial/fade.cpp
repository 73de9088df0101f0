#include "tutorial/fade.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/base/holds.h"
#include "engine/draw/camera.h"
#include "engine/scene/moves.h"
#include "fields/fog_panels.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/effects.h"
#include "views/reward_label.h"
#include "views/view_definition.h"

namespace {
constexpr double kSeconds = 0.5;
constexpr float kDark = 0.74F;
constexpr int kFirst = -3000000;  // The z-order of the dark overlay, behind everything that is lit.

void SetLayer(BoardElementView& view, int layer) {
    if (view.Owner()->Layer() == layer) return;
    view.Owner()->SetLayer(layer);
    const auto* of_piece = dynamic_cast<PieceBoardElementView*>(&view);
    const auto piece = of_piece ? of_piece->ShownPiece() : nullptr;
    if (const auto panels = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr)
        panels->ToggleLayerForViews(layer);
}
}  // namespace

void TutorialFade::Init(BoardRenderer& board) {
    board_ = &board;
    const auto& definition = *board.Board()->BoardDef();
    board_camera_ = definition.ViewCamera ? definition.ViewCamera->Owner()->Get<Camera>() : nullptr;
    if (!board_camera_) return;
    mask_camera_ = Owner()->AddChild("finder")->Add<Camera>();
    mask_camera_->mask = 1U << kMask;
    mask_camera_->clear = Color{0, 0, 0, 0};
    lit_camera_ = Owner()->AddChild("above")->Add<Camera>();
    lit_camera_->mask = 1U << kLit;
    lit_camera_->depth = board_camera_->depth + 1;
    dark_overlay_ = Owner()->AddChild("night")->Add<SpriteRenderer>();
    dark_overlay_->Owner()->SetLayer(kLit);
    dark_overlay_->SetPaint(Paint::Hole);
    dark_overlay_->SetColor(Color::From("#140E46")->Faded(0));
    dark_overlay_->SetSortingOrder(kFirst);
    glow_ = Owner()->AddChild("glow")->Add<SpriteRenderer>();
    glow_->SetSprite("glow");
    glow_->SetColor(Color::From("#FFC766")->Faded(0));
    glow_->SetSortingOrder(kFirst + 100000);
    auto* motes = (particles_ = Owner()->AddChild("motes"))->Add<Particles>();
    motes->sprite = "glow";
    motes->rate = 4;
    motes->life = {3, 5};
    motes->speed = {0.05F, 0.3F};
    motes->size = {0.12F, 0.3F};
    motes->area = {6, 4};
    motes->fade = {0.9F, 0};
    motes->color = motes->end_color = *Color::From("#FFE9A0");
    for (auto* part : {glow_->Owner(), particles_.Get()}) part->SetLayer(kLit);
    board.Board()->Events().On<PieceViewAdded>().Connect(this, [this](const PieceViewAdded& added) {
        if (const auto view = lit_.empty() ? nullptr : board_->GetElementAt(added.Position)) {
            SetLayer(*view, kLit);
            raised_.push_back(view);
        }
    });
    Show(false);
}

void TutorialFade::Show(bool on) {
    for (auto* part :
         {mask_camera_->Owner(), lit_camera_->Owner(), dark_overlay_->Owner(), glow_->Owner(), particles_.Get()})
        part->SetActive(on);
    const std::uint32_t own = 1U << kHidden | 1U << kMask | 1U << kLit;
    board_camera_->mask = on ? board_camera_->mask & ~own : board_camera_->mask | own;
    if (on && !mask_camera_->picture) mask_camera_->picture = Sprites::NewRenderTexture(1024, 512);
    if (!on) mask_camera_->picture = nullptr;
    dark_overlay_->SetSprite(mask_camera_->picture);
    HidePadlocks(on);
}

void TutorialFade::HidePadlocks(bool on) {
    const int layer = on ? kHidden : 0;
    for (auto* lock : board_->ViewRoot().AllBelow<LockView>(true)) lock->Owner()->SetLayer(layer);
    const auto logic = board_->Board()->BoardLogic();
    for (const auto& at : logic->PositionsCache()->GetPiecePositionsByType(PieceType::Fog))
        if (const auto panels = logic->GetPieceAt(at)->GetComponent<ViewDefinitionComponent>())
            panels->ToggleLayerForViews(layer);
}

void TutorialFade::MoveGlow() {
    const auto& definition = *board_->Board()->BoardDef();
    Vec2 low = definition.GetPiecePosition(lit_[0].X, lit_[0].Y).Flat(), high = low;
    for (const auto& cell : lit_) {
        const Vec2 at = definition.GetPiecePosition(cell.X, cell.Y).Flat();
        low = {std::min(low.x, at.x), std::min(low.y, at.y)};
        high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    for (auto* part : {glow_->Owner(), particles_.Get()}) part->SetPosition((low + high) * 0.5);
    glow_->Owner()->SetScale({5 + 0.5F * (high.x - low.x), 3.4F + 0.5F * (high.y - low.y), 1});
}

Handle<SpriteRenderer> TutorialFade::NewTile(BoardPosition cell) {
    const auto& definition = *board_->Board()->BoardDef();
    const auto at = [&](int x, int y) { return definition.GetPiecePosition(x, y).Flat(); };
    const float across = (at(1, 1) - at(0, 0)).x / 2, up = (at(0, 1) - at(1, 0)).y / 2;
    auto* tilted = Owner()->AddChild("lit cell");
    tilted->SetPosition(at(cell.X, cell.Y));
    tilted->SetScale({1, up / across, 1});
    auto* flat = tilted->AddChild("tile");
    flat->SetTurn({0, 0, 45});
    auto* tile = flat->Add<SpriteRenderer>();
    tile->SetSprite("tutorial_tile_1");
    tile->SetSize({1.8F * 1.25F, 1.8F * 1.25F});
    tile->SetAlpha(0);
    tilted->SetLayer(kMask);
    return tile;
}

void TutorialFade::FadeTiles() {
    for (const auto& cell : lit_) {
        auto& tile = tiles_[cell];
        if (!tile) tile = NewTile(cell);
        Tween::Kill(tile);
        if (tile->Alpha() < 1) Tween(this).Tagged(tile).Append(FadeTo(&*tile, 1, kSeconds));
    }
    for (const auto& [cell, tile] : tiles_) {
        if (!tile || Holds(lit_, cell)) continue;
        Tween::Kill(tile);
        Tween(this).Tagged(tile).Append(FadeTo(&*tile, 0, kSeconds)).Call([tile = tile] {
            tile->Owner()->Parent()->Destroy();
        });
    }
}

void TutorialFade::Light(const Cells& cells) {
    Cells lit;
    for (const auto& cell : cells)
        if (!Holds(lit, cell.SetZ(0))) lit.push_back(cell.SetZ(0));
    const bool was_dark = !lit_.empty();
    lit_ = std::move(lit);
    if (!board_camera_) return;
    if (!lit_.empty() && !dark_overlay_->Owner()->IsOn()) {
        Show(true);
        LateUpdate();  // Puts the cameras in their place now, because they already draw in this frame.
    }
    FadeTiles();
    if (!lit_.empty()) MoveGlow();
    if (was_dark == !lit_.empty()) return Raise();
    Tween::Kill(dark_overlay_);
    Tween::Kill(glow_);
    Tween(this).Tagged(glow_).Append(FadeTo(&*glow_, lit_.empty() ? 0 : 0.5F, kSeconds));
    Tween(this).Tagged(dark_overlay_).Append(FadeTo(&*dark_overlay_, lit_.empty() ? 0 : kDark, kSeconds)).Call([this] {
        if (lit_.empty()) Show(false);
    });
    Raise();
}

void TutorialFade::Raise() {
    std::vector<Handle<BoardElementView>> lit;
    const int depth = board_->Board()->BoardDef()->Depth;
    for (const auto& cell : lit_)
        for (int z = 0; z < depth; ++z)
            if (const auto view = board_->GetElementAt(cell.SetZ(z))) lit.push_back(view);
    if (!lit_.empty())
        // Reward labels and the announcements of large merges are always lit, wherever they are.
        for (const auto& view : board_->ViewRoot().Children())
            if (view->Get<RewardLabel>() || view->Get<SuperSpawnAnimationView>())
                lit.push_back(view->Get<BoardElementView>());
    if (lit_.empty())
        for (const auto& view : std::exchange(raised_, {}))
            if (view) SetLayer(*view, 0);
    for (const auto& view : lit) {
        if (view->Owner()->Layer() == kLit) continue;
        SetLayer(*view, kLit);
        raised_.push_back(view);
    }
}

void TutorialFade::LateUpdate() {
    const auto board = board_ ? board_->Board() : nullptr;
    // Nothing to do if the board is gone, or isn't dark.
    if (!board || !board->BoardDef() || !board_camera_ || !dark_overlay_->Owner()->IsOn()) return;
    Raise();
    const Vec2 middle = board_camera_->Owner()->WorldPosition().Flat(), pixels = board_camera_->Pixels();
    // Half, because the mask picture is twice as wide as high.
    const float wide = std::max(1.0F, pixels.x / pixels.y / 2);
    for (const auto& camera : {mask_camera_, lit_camera_})
        camera->Owner()->SetWorldPosition(board_camera_->Owner()->WorldPosition());
    lit_camera_->size = board_camera_->size;
    mask_camera_->size = board_camera_->size * wide;
    dark_overlay_->Owner()->SetPosition(middle);
    dark_overlay_->SetSize({mask_camera_->size * 4, mask_camera_->size * 2});
}

void TutorialFade::OnDestroyed() {
    if (board_camera_ && dark_overlay_ && dark_overlay_->Owner()->IsOn())
        board_camera_->mask |= 1U << kHidden | 1U << kMask | 1U << kLit;
}
