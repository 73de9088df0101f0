#include "render/piece_board_element_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "pieces/matchable_piece.h"
#include "render/board_hand.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"
#include "render/held_piece.h"
#include "render/match_hover_animation.h"

namespace {
const InTemplates<PieceBoardElementView, BoardElementView> registered("PieceBoardElementView");
constexpr Color kWhite, kErrorFrame{1, 0.36F, 0.3F, 1}, kErrorBody{1, 0.44F, 0.44F, 0.9F};
constexpr float kHalo = 0.055F;  // Width of the outline, in world units.
constexpr int kOnTheGround = -32767;

std::vector<Handle<IDragHelper>> HelpersOf(const Piece& piece) { return piece.Board()->GetComponentsBy<IDragHelper>(); }
}  // namespace

void PieceBoardElementView::Describe(Fields<PieceBoardElementView>& f) {
    f.Bind("View", &PieceBoardElementView::body_).BindIfAny("selection", &PieceBoardElementView::selection_);
    f.Field("anchors", &PieceBoardElementView::anchors_);
}

void PieceBoardElementView::OnTaken() {
    BoardElementView::OnTaken();
    if (body_colors_.empty())
        for (auto* part : body_->AllBelow<SpriteRenderer>(true)) body_colors_.emplace_back(part, part->GetColor());
}

void PieceBoardElementView::Init(BoardRenderer& context, Piece& piece) {
    Init(context);
    piece_ = &piece;
    piece.SetActorView(this);
    if (const auto paths = piece.PathfindLockListener())
        paths->OnToggleLock.Connect(this, [this](bool locked) {
            if (locked && !is_lock_visual_ && piece_->PieceType() != PieceType::Fog)
                for (const auto& cell : piece_->Footprint())
                    ParticleView::Show("LockParticles", cell.SetZ(BoardLayer::FX));
            ToggleLockView(locked);
        });
    last_cell_ = piece.CachedPosition();
    if (selection_) selection_->SetActive(false);
    if (piece.Multicellular()) SyncRendererLayers(last_cell_);
    CheckLock();
    piece.Board()->Events().Raise(PieceViewAdded{piece.PieceType(), last_cell_});
    OnViewInited(*this);
}

bool PieceBoardElementView::IsOutOfPlace() const {
    if (!piece_) return false;
    const auto cell = piece_->CachedPosition();
    const auto home = piece_->Board()->BoardDef()->GetPiecePosition(cell.X, cell.Y);
    return (Owner()->Position().Flat() - home.Flat()).Length() > 1e-5F;
}

bool PieceBoardElementView::Covers(Vec2 world) const { return BodyCovers(world) || (badge && badge->Covers(world)); }
bool PieceBoardElementView::BodyCovers(Vec2 world) const {
    const Vec2 foot = Owner()->WorldPosition().Flat();
    // While the view is still growing, its final size counts for touches.
    const float grown = std::min(Owner()->Scale().x, 1.0F);
    const Vec2 there = foot + (world - foot) * grown;
    return std::ranges::any_of(body_->AllBelow<SpriteRenderer>(), [&](auto* part) {
        const auto at = part->Owner()->World().LocalPoint(there);  // Empty if the part is scaled to 0.
        return at && part->GetSprite() && part->GetSprite()->Covers(*at * SpriteRenderer::pixels_per_unit);
    });
}

Rect PieceBoardElementView::Outline() const {
    std::optional<Rect> all;
    for (auto* part : body_->AllBelow<SpriteRenderer>()) {
        if (!part->GetSprite()) continue;
        for (const Vec2 corner : {part->GetSprite()->box.Low(), part->GetSprite()->box.High()}) {
            const Vec2 own = corner * (1 / SpriteRenderer::pixels_per_unit);
            const Vec2 at = Owner()->World().Back(part->Owner()->World() * Vec3{own.x, own.y}).Flat();
            all = all ? all->With(at) : Rect::Of(at, at);
        }
    }
    return all.value_or(Rect());
}

// A piece that covers several cells gets the z-order of its top cell.
void PieceBoardElementView::SyncRendererLayers(BoardPosition position) {
    const auto large = piece_ ? piece_->Multicellular() : nullptr;
    if (large && large->RealPosition() != BoardPosition{0, 0, 0}) position = large->GetTopPosition().SetZ(position.Z);
    BoardElementView::SyncRendererLayers(position);
}

Vec2 PieceBoardElementView::GetUIPosition(std::string_view key) const {
    const auto anchor = anchors_.find(key);
    return anchor == anchors_.end() ? Vec2() : anchor->second;
}

void PieceBoardElementView::CheckLock() {
    const auto lockable = piece_->GetComponentsBy<ILockerComponent>();
    ToggleLockView(std::ranges::all_of(lockable, [](auto& part) { return part->Locker()->IsLocked(); }));
}

void PieceBoardElementView::ToggleLockView(bool enabled) {
    if (!piece_ || !GetBoardRenderer() || is_lock_visual_ == enabled) return;
    is_lock_visual_ = enabled;
    if (enabled) {
        SetGrayscale();
        SaveCurrentMaterialAsDefault();
    } else ShowLook();
    for (const auto& shade : std::exchange(locked_ground_, {}))
        if (shade) GetBoardRenderer()->DestroyElement(*shade);
    const auto& type = PieceType::GetDefById(piece_->PieceType());
    const bool on_open_ground = type.Id == PieceType::Fog || type.Is(PieceTypeFilter::Tree) ||
                                (type.Is(PieceTypeFilter::Mine) && !type.Is(PieceTypeFilter::Fake));
    if (enabled && !on_open_ground)
        for (const auto& cell : piece_->Footprint())
            if (const auto shade = GetBoardRenderer()->CreateBoardElementAt<BoardElementView>("LockedSubstrate",
                                                                                              cell.SetZ(cell.Z - 1)))
                locked_ground_.push_back(shade);
    for (auto* particles : body_->AllBelow<Particles>(true)) particles->Owner()->SetActive(!enabled);
    if (auto* motion = Owner()->Get<Animator>()) motion->runs = !enabled;
}

void PieceBoardElementView::SetLook(std::string_view material) {
    if (std::exchange(look_, std::string(material)) != material && !is_lock_visual_) ShowLook();
}
void PieceBoardElementView::ShowLook() {
    ClearCurrentMaterialAsDefault();
    ResetDefaultMaterial();
    if (look_.empty()) return;
    SetCustomMaterial(look_, true);
    SaveCurrentMaterialAsDefault();
}

void PieceBoardElementView::ToggleHighlight(bool enabled) {
    if (std::exchange(highlighted_, enabled) == enabled) return;
    if (enabled) SetHighlight(true, {selection_.Get()});
    else ResetDefaultMaterial();
    ShowHalo();
}

// Highlighted pieces have an outline. A dragged piece has one, too, so that it stands out from pieces of the same type
// behind it.
void PieceBoardElementView::ShowHalo() {
    const auto halo =
        (highlighted_ || in_hand_) && GetBoardRenderer()
            ? GetBoardRenderer()->MaterialsCache()->GetMaterial(BoardElementMaterialType::PiecesHaloMaterial)
            : nullptr;
    for (auto* part : body_->AllBelow<SpriteRenderer>(true)) part->SetHalo(halo, kHalo);
}

void PieceBoardElementView::LayFrame(BoardPosition at, bool valid) {
    const auto middle = piece_->Board()->BoardDef()->GetPiecePosition(at.X, at.Y);
    if (auto* held = Owner()->Get<HeldPiece>()) held->LayFrame(middle.Flat());
    // In an invalid cell, the frame is drawn in front of everything there. Otherwise, a fog would hide the frame.
    selection_->Get<Renderer>()->SetSortingOrder(valid ? kOnTheGround : GetLayerIndexBy(at.SetZ(BoardLayer::PieceUP1)));
}

void PieceBoardElementView::ToggleSelection(bool enabled, bool isValid) {
    auto* frame = selection_ ? selection_->Get<SpriteRenderer>() : nullptr;
    if (!frame || !GetBoardRenderer()) return;
    Tween::Kill(frame);
    selection_->SetActive(enabled);
    if (!enabled) {
        for (const auto& [part, own] : body_colors_)
            if (part) part->SetColor(own);
        frame->SetColor(kWhite);
        frame->SetSortingOrder(kOnTheGround);
        return;
    }
    const bool valid = isValid && (!piece_ || piece_->GetComponent<DraggablePieceComponent>());
    frame->SetMaterial(GetBoardRenderer()->MaterialsCache()->GetMaterial(
        valid ? BoardElementMaterialType::SelectionMaterial : BoardElementMaterialType::SelectionErrorMaterial));
    Tween colors(this);
    colors.Tagged(frame).Insert(0,
                                To(frame, &Renderer::GetColor, &Renderer::SetColor, valid ? kWhite : kErrorFrame, 0.2));
    for (const auto& [part, own] : body_colors_)
        if (part)
            colors.Insert(
                0, To(part.Get(), &Renderer::GetColor, &Renderer::SetColor, valid ? own : own * kErrorBody, 0.2));
}

void PieceBoardElementView::OnDragStart(BoardPosition, Vec2 world) {
    OnDragStartCallback();
    PlaySound(SoundId::ObjectTap);
    const float size = Owner()->Scale().x;
    Tween::Complete(this);  // The view may still be returning from a merge preview.
    Tween::Kill(Owner());
    GetBoardRenderer()->ResetBoardElement(*this, piece_->CachedPosition());
    if (selection_) {
        const auto camera = piece_->Board()->BoardDef()->ViewCamera;
        const bool by_mouse = camera && camera->IsMouse();
        Owner()->GetOrAdd<HeldPiece>()->Hold(*body_, *selection_, size / Owner()->Scale().x - 1, by_mouse);
    }
    in_hand_ = true;
    ShowHalo();
    OnDrag(piece_->CachedPosition(), world);
    piece_->Board()->Events().Raise(ClosePieceUI{});
    for (auto& helper : HelpersOf(*piece_)) helper->OnLift(*piece_);
}

void PieceBoardElementView::OnDrag(BoardPosition at, Vec2) {
    const bool same_cell = std::exchange(last_cell_, at) == at;
    if (!selection_ || !piece_) return;
    const bool joins_as_before = std::exchange(would_join_, joins_neighbours) == joins_neighbours;
    if (same_cell && joins_as_before) return;
    const auto draggable = piece_->GetComponent<DraggablePieceComponent>();
    const bool valid = draggable && draggable->IsValidDrag(at);
    ToggleSelection(true, valid);
    LayFrame(at, valid);
    auto field = draggable ? draggable->MergesAt(at, joins_neighbours) : std::vector<BoardPosition>();
    EndPreview(field.empty());
    if (field.empty()) return;
    preview_ = New<MatchHoverAnimation>();
    preview_->HoverPosition = at;
    preview_->From = piece_->CachedPosition();
    preview_->PiecePositions = std::move(field);
    GetBoardRenderer()->AddAnimationToQueue(preview_);
    for (auto& helper : HelpersOf(*piece_)) helper->OnWouldMerge(*piece_, preview_->PiecePositions.size());
}

void PieceBoardElementView::OnDragEnd(BoardPosition at, Vec2) {
    OnDragEndCallback();
    in_hand_ = false;
    ShowHalo();
    if (auto* held = Owner()->Get<HeldPiece>()) held->LetGo({this, &PieceBoardElementView::RaiseDust});
    if (!piece_) return;
    for (auto& helper : HelpersOf(*piece_)) helper->OnLetGo(*piece_);
    if (!selection_) return;
    if (const auto draggable = piece_->GetComponent<DraggablePieceComponent>(); draggable && draggable->IsValidDrag(at))
        PlaySound(SoundId::ObjectRelease);
    EndPreview(false);
    ToggleSelection(false, true);
}

void PieceBoardElementView::RaiseDust() {
    const auto cell = piece_ ? piece_->CachedPosition() : BoardPosition::Default;
    if (!piece_ || !piece_->IsValidPieceAt(cell)) return;  // No dust if a merge has removed the piece.
    const auto& board = *piece_->Board();
    // True if the drop hasn't been carried out yet: the view is then where it was dropped, not in its cell.
    const bool waits = board.BoardLogic()->IsLockedCell(cell);
    const auto at = waits ? board.BoardDef()->GetSectorPosition(Owner()->WorldPosition().Flat()) : cell;
    ParticleView::Show("LandingDust", at.SetZ(BoardLayer::PieceUP1));
}

void PieceBoardElementView::EndPreview(bool leanBack) {
    const auto preview = std::exchange(preview_, nullptr);
    if (!preview || !GetBoardRenderer()) return;
    if (leanBack) preview->RevertAnimation(*GetBoardRenderer());
    else preview->StopAnimation(*GetBoardRenderer());
}

void PieceBoardElementView::OnTap(BoardPosition, Vec2) {
    OnTapCallback();
    if (const auto audio = JxAudioService::Current()) audio->Stop(SoundId::ObjectRelease);
    PlayTapSound();
    // A new piece from a merge is drawn in front of all others until its animation ends: end the animation first.
    Tween::Complete(Owner());
    Tween squash(this);
    squash.Tagged(Owner());
    for (const Vec3& scale : {Vec3(1.1F, 0.9F, 1), Vec3(0.9F, 1.1F, 1), Vec3(1, 1, 1)})
        squash.Append(ScaleTo(Owner(), scale, 0.1));
}

void PieceBoardElementView::PlayTapSound() {
    const int type = piece_->PieceType();
    const bool is_ground = type == PieceType::Fog || type == PieceType::LockedEmpty;
    if (!is_ground && !PieceType::Is(type, PieceTypeFilter::Chest)) PlaySound(SoundId::ObjectTap);
}

void PieceBoardElementView::ResetViewOnDestroy() {
    // Effects that are attached to this view go back to their pools, too.
    for (auto* sparks : Owner()->AllBelow<ParticleView>(true)) GetBoardRenderer()->DestroyElement(*sparks);
    EndPreview(false);
    if (auto* held = Owner()->Get<HeldPiece>()) held->Land();
    ToggleSelection(false, true);
    look_.clear();
    ToggleLockView(false);
    highlighted_ = in_hand_ = false;
    ShowHalo();
    Tween::Kill(Owner());
    if (piece_ && piece_->ActorView() == this) piece_->SetActorView(nullptr);
    piece_ = nullptr;
    badge = nullptr;
    BoardElementView::ResetViewOnDestroy();
}
