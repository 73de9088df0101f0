#include "render/board_renderer.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/board_manipulator.h"
#include "pieces/layer_piece_component.h"
#include "pieces/piece_type.h"
#include "views/piece_board_element_view.h"

void BoardRenderer::OnRegisterEntity(ECSEntity& board) {
    context_ = dynamic_cast<BoardController*>(&board);
    context_->BoardEvents()->On(GameEventsCodes::ChangePiecePosition).Connect(this, [this] { behind_ = true; });
}
void BoardRenderer::Init(SceneObject& viewRoot) { view_root_ = &viewRoot; }

SceneObject& BoardRenderer::GenerateField() {
    auto* field = Scene::Add("Sectors.Container");
    field->SetTurn({54.5f, 0, -45});
    return *field;
}

Handle<PieceBoardElementView> BoardRenderer::CreatePieceAt(Piece& piece, BoardPosition at) {
    at = at.SetZ(piece.Layer()->Index);
    if (GetElementAt(at)) return nullptr;
    auto* view = view_root_->AddChild("piece")->Add<PieceBoardElementView>();
    views_[at] = view;
    ResetBoardElement(*view, at);
    view->Init(piece);
    return view;
}

void BoardRenderer::ResetBoardElement(BoardElementView& view, BoardPosition at) {
    const auto definition = context_->BoardDef();
    const float scale = definition->GlobalPieceScale;
    view.Where()->SetPosition(definition->GetPiecePosition(at.X, at.Y));
    view.Where()->SetScale({scale, scale, scale});
    view.SyncRendererLayers(at);
}

Handle<BoardElementView> BoardRenderer::GetElementAt(BoardPosition at) const {
    const auto entry = views_.find(at);
    return entry == views_.end() ? nullptr : entry->second;
}

BoardPosition BoardRenderer::GetBoardPosition(const BoardElementView& view) const {
    const auto entry = std::find_if(views_.begin(), views_.end(), [&](auto& e) { return e.second == &view; });
    return entry == views_.end() ? BoardPosition::Default : entry->first;
}

bool BoardRenderer::SetElementAt(BoardPosition to, Handle<BoardElementView> view, bool isIgnoreExisting) {
    if (!view || (!isIgnoreExisting && GetElementAt(to))) return false;
    views_[to] = view;
    view->SyncRendererLayers(to);
    return true;
}

bool BoardRenderer::MoveElement(BoardPosition from, BoardPosition to) {
    return GetElementAt(from) && !GetElementAt(to) && SetElementAt(to, RemoveElementAt(from, false), false);
}

bool BoardRenderer::SwapElements(BoardPosition from, BoardPosition to) {
    const auto a = GetElementAt(from), b = GetElementAt(to);
    return a && b && SetElementAt(to, a, true) && SetElementAt(from, b, true);
}

Handle<BoardElementView> BoardRenderer::RemoveElementAt(BoardPosition at, bool isDestroy) {
    const auto view = GetElementAt(at);
    views_.erase(at);
    if (view && isDestroy) DestroyElement(*view);
    return view;
}

Handle<BoardElementView> BoardRenderer::RemoveElement(const BoardElementView& view, bool isDestroy) {
    return RemoveElementAt(GetBoardPosition(view), isDestroy);
}

void BoardRenderer::DestroyElement(BoardElementView& view) { view.Where()->Destroy(); }

void BoardRenderer::AddAnimationToQueue(std::shared_ptr<BoardAnimation> animation) {
    queue_.push_back(std::move(animation));
}

void BoardRenderer::CompleteAnimation(BoardAnimation& animation) {
    const auto is_it = [&](auto& a) { return a.get() == &animation; };
    std::erase_if(performing_, is_it);
    std::erase_if(queue_, is_it);
}

void BoardRenderer::PerformAnimations() {
    behind_ = behind_ || !performing_.empty();
    for (const auto& animation : std::vector(performing_)) animation->CompleteAnimation(*this);
    const auto waiting = queue_;  // the latest starts first, which may end others
    for (auto animation = waiting.rbegin(); animation != waiting.rend(); ++animation) {
        if (std::ranges::find(queue_, *animation) == queue_.end()) continue;
        performing_.push_back(*animation);
        (*animation)->Animate(*this);
    }
    if (std::exchange(behind_, false)) CatchUp();
}

void BoardRenderer::CatchUp() {
    const auto& logic = *context_->BoardLogic();
    for (auto& [at, piece] : logic.BoardEntities()) {
        if (piece->PieceType() == PieceType::Empty || piece->CachedPosition() != at) continue;
        const auto view = piece->ActorView();
        if (view && GetElementAt(at) == view) {
            if (view->IsMoved() && !context_->Manipulator()->IsMoving(*view)) ResetBoardElement(*view, at);
            continue;
        }
        if (view) RemoveElement(*view, true);
        RemoveElementAt(at, true);
        CreatePieceAt(*piece, at);
    }
    std::erase_if(views_, [&](auto& entry) {
        const auto* view = dynamic_cast<PieceBoardElementView*>(entry.second.Get());
        if (!view || (view->ShownPiece() && logic.GetPieceAt(entry.first) == view->ShownPiece())) return !entry.second;
        entry.second->Where()->Destroy();
        return true;
    });
}
