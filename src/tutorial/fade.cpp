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
constexpr int kFirst = -3000000;  // in the drawing order: below all that stands in the light

void SetLayer(BoardElementView& view, int layer) {
    if (view.Where()->Layer() == layer) return;
    view.Where()->SetLayer(layer);
    const auto* of_piece = dynamic_cast<PieceBoardElementView*>(&view);
    const auto piece = of_piece ? of_piece->ShownPiece() : nullptr;
    if (const auto panels = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr)
        panels->ToggleLayerForViews(layer);
}
}  // namespace

void TutorialFade::Init(BoardRenderer& board) {
    board_ = &board;
    const auto& definition = *board.Board()->BoardDef();
    eye_ = definition.ViewCamera ? definition.ViewCamera->Where()->Get<Camera>() : nullptr;
    if (!eye_) return;  // nobody looks
    finder_ = Where()->AddChild("finder")->Add<Camera>();
    finder_->mask = 1U << kMask;
    finder_->clear = Color{0, 0, 0, 0};
    above_ = Where()->AddChild("above")->Add<Camera>();
    above_->mask = 1U << kLit;
    above_->depth = eye_->depth + 1;
    night_ = Where()->AddChild("night")->Add<SpriteRenderer>();
    night_->Where()->SetLayer(kLit);
    night_->SetPaint(Paint::Hole);
    night_->SetColor(Color::From("#140E46")->Faded(0));
    night_->SetSortingOrder(kFirst);
    glow_ = Where()->AddChild("glow")->Add<SpriteRenderer>();
    glow_->SetSprite("glow");
    glow_->SetColor(Color::From("#FFC766")->Faded(0));
    glow_->SetSortingOrder(kFirst + 100000);
    auto* motes = (motes_ = Where()->AddChild("motes"))->Add<Particles>();
    motes->sprite = "glow";
    motes->rate = 4;
    motes->life = {3, 5};
    motes->speed = {0.05F, 0.3F};
    motes->size = {0.12F, 0.3F};
    motes->area = {6, 4};
    motes->fade = {0.9F, 0};
    motes->color = motes->end_color = *Color::From("#FFE9A0");
    for (auto* part : {glow_->Where(), motes_.Get()}) part->SetLayer(kLit);
    board.Board()->Events().On<PieceViewAdded>().Connect(this, [this](const PieceViewAdded& added) {
        if (const auto view = lit_.empty() ? nullptr : board_->GetElementAt(added.Position)) {
            SetLayer(*view, kLit);
            raised_.push_back(view);
        }
    });
    Show(false);
}

void TutorialFade::Show(bool on) {
    for (auto* part : {finder_->Where(), above_->Where(), night_->Where(), glow_->Where(), motes_.Get()})
        part->SetActive(on);
    const std::uint32_t own = 1U << kHidden | 1U << kMask | 1U << kLit;
    eye_->mask = on ? eye_->mask & ~own : eye_->mask | own;
    if (on && !finder_->picture) finder_->picture = Sprites::NewPicture(1024, 512);
    if (!on) finder_->picture = nullptr;
    night_->SetSprite(finder_->picture);
    HidePadlocks(on);
}

void TutorialFade::HidePadlocks(bool on) {
    const int layer = on ? kHidden : 0;
    for (auto* lock : board_->ViewRoot().AllBelow<LockView>(true)) lock->Where()->SetLayer(layer);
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
    for (auto* part : {glow_->Where(), motes_.Get()}) part->SetPosition((low + high) * 0.5);
    glow_->Where()->SetScale({5 + 0.5F * (high.x - low.x), 3.4F + 0.5F * (high.y - low.y), 1});
}

Handle<SpriteRenderer> TutorialFade::NewTile(BoardPosition cell) {
    const auto& definition = *board_->Board()->BoardDef();
    const auto at = [&](int x, int y) { return definition.GetPiecePosition(x, y).Flat(); };
    const float across = (at(1, 1) - at(0, 0)).x / 2, up = (at(0, 1) - at(1, 0)).y / 2;
    auto* tilted = Where()->AddChild("lit cell");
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
            tile->Where()->Parent()->Destroy();
        });
    }
}

void TutorialFade::Light(const Cells& cells) {
    Cells lit;
    for (const auto& cell : cells)
        if (!Holds(lit, cell.SetZ(0))) lit.push_back(cell.SetZ(0));
    const bool was_dark = !lit_.empty();
    lit_ = std::move(lit);
    if (!eye_) return;
    if (!lit_.empty() && !night_->Where()->IsOn()) {
        Show(true);
        LateUpdate();  // its cameras see what stands in the light in this frame, too
    }
    FadeTiles();
    if (!lit_.empty()) MoveGlow();
    if (was_dark == !lit_.empty()) return Raise();
    Tween::Kill(night_);
    Tween::Kill(glow_);
    Tween(this).Tagged(glow_).Append(FadeTo(&*glow_, lit_.empty() ? 0 : 0.5F, kSeconds));
    Tween(this).Tagged(night_).Append(FadeTo(&*night_, lit_.empty() ? 0 : kDark, kSeconds)).Call([this] {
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
        for (const auto& view : board_->ViewRoot().Children())  // what is earned there, and cheers
            if (view->Get<RewardLabel>() || view->Get<SuperSpawnAnimationView>())
                lit.push_back(view->Get<BoardElementView>());
    if (lit_.empty())
        for (const auto& view : std::exchange(raised_, {}))
            if (view) SetLayer(*view, 0);
    for (const auto& view : lit) {
        if (view->Where()->Layer() == kLit) continue;
        SetLayer(*view, kLit);
        raised_.push_back(view);
    }
}

void TutorialFade::LateUpdate() {
    const auto board = board_ ? board_->Board() : nullptr;
    if (!board || !board->BoardDef() || !eye_ || !night_->Where()->IsOn()) return;  // none once it is taken apart
    Raise();
    const Vec2 middle = eye_->Where()->WorldPosition().Flat(), pixels = eye_->Pixels();
    const float wide = std::max(1.0F, pixels.x / pixels.y / 2);  // the picture is twice as wide as high
    for (const auto& camera : {finder_, above_}) camera->Where()->SetWorldPosition(eye_->Where()->WorldPosition());
    above_->size = eye_->size;
    finder_->size = eye_->size * wide;
    night_->Where()->SetPosition(middle);
    night_->SetSize({finder_->size * 4, finder_->size * 2});
}

void TutorialFade::OnDestroyed() {
    if (eye_ && night_ && night_->Where()->IsOn()) eye_->mask |= 1U << kHidden | 1U << kMask | 1U << kLit;
}
