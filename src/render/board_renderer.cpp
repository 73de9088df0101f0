#include "render/board_renderer.h"
#include <algorithm>
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/layer_piece_component.h"
#include "board/piece_type.h"
#include "engine/scene/fields.h"
#include "profile/field_names.h"
#include "render/board_hand.h"
#include "render/board_materials.h"
#include "render/field_borders.h"
#include "render/ground.h"
#include "render/piece_board_element_view.h"

void BoardRenderer::OnRegisterEntity(ECSEntity& board) {
    context_ = dynamic_cast<BoardController*>(&board);
    context_->ActionExecutor()->OnStep.Connect(this, &BoardRenderer::PerformAnimations);
    context_->Events().On<PiecePositionChanged>().Connect(this, [this] { views_may_differ_ = true; });
}
// Ends all animations together with the board. OnComplete isn't raised.
void BoardRenderer::OnUnRegisterEntity(ECSEntity&) {
    for (const auto& animation : queue_) animation->Retire();
    queue_.clear();
    performing_.clear();
}
void BoardRenderer::Init(OrderedMap<int, std::string> elements, SceneObject& viewRoot) {
    elements_ = std::move(elements);
    view_root_ = &viewRoot;
    Add<RendererCachedMaterialsComponent>();
}
Handle<RendererCachedMaterialsComponent> BoardRenderer::MaterialsCache() const {
    return GetComponent<RendererCachedMaterialsComponent>();
}
std::string_view BoardRenderer::GetResourceNameForType(int elementType) const {
    const auto entry = elements_.find(elementType);
    return entry == elements_.end() ? std::string_view() : entry->second;
}

Handle<BoardElementView> BoardRenderer::CreateElementAt(int elementType, BoardPosition at) {
    if (GetElementAt(at)) {
        LogBook::Warning("CreateElementAt already used: " + at.ToString());
        return nullptr;
    }
    const auto view = CreateBoardElementAt<BoardElementView>(GetResourceNameForType(elementType), at);
    if (view) views_[at] = view;
    return view;
}

Handle<PieceBoardElementView> BoardRenderer::CreatePieceAt(Piece& piece, BoardPosition at) {
    const auto view = CreateElementAt(piece.PieceType(), at.SetZ(piece.Layer()->Index));
    auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    if (of_piece) of_piece->Init(*this, piece);
    return of_piece;
}

void BoardRenderer::ResetBoardElement(BoardElementView& view, BoardPosition at) {
    const auto definition = context_->BoardDef();
    const float scale = definition->GlobalPieceScale;
    if (view.Owner()->Parent() != view_root_.Get()) view_root_->AddChild(Share(view.Owner()));
    view.Owner()->SetPosition(definition->GetPiecePosition(at.X, at.Y).Flat());
    view.Owner()->SetTurn({});
    view.Owner()->SetScale({scale, scale, scale});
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

// Checks some points of an imaginary small piece in this cell. The cell counts as hidden if the middle of the piece is
// covered, or all of its lower part: a dish is hardly higher than that.
bool BoardRenderer::Hides(BoardPosition cell) const {
    constexpr int kTallest = 4;  // How many cells a tall view can cover behind its own.
    // Relative to the position of the piece, in world units.
    constexpr Vec2 kMiddle{0, 0.45F}, kLower[]{{-0.4F, -0.05F}, {0.4F, -0.05F}, {0, -0.25F}};
    const Vec2 foot = context_->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
    for (int right = 0; right <= kTallest; ++right)
        for (int down = 0; down <= kTallest; ++down) {
            const auto piece = context_->BoardLogic()->GetPieceAt(cell.Shifted(right, -down).SetZ(BoardLayer::Piece));
            const auto view = piece ? piece->ActorView() : nullptr;
            if (!view || right + down == 0) continue;  // Skip the cell itself.
            const auto covers = [&](Vec2 part) { return view->Covers(foot + part); };
            if (covers(kMiddle) || std::ranges::all_of(kLower, covers)) return true;
        }
    return false;
}

void BoardRenderer::DestroyElement(BoardElementView& view) { pool_->Return(*view.Owner()); }

void BoardRenderer::AddAnimationToQueue(std::shared_ptr<BoardAnimation> animation) {
    queue_.push_back(std::move(animation));
}

void BoardRenderer::CompleteAnimation(BoardAnimation& animation) {
    const auto is_it = [&](auto& a) { return a.get() == &animation; };
    views_may_differ_ = true;
    std::erase_if(performing_, is_it);
    std::erase_if(queue_, is_it);
}

void BoardRenderer::PerformAnimations() {
    // A copy, because an animation may end others when it starts. The animation that was queued last starts first.
    const auto waiting = queue_;
    for (auto animation = waiting.rbegin(); animation != waiting.rend(); ++animation) {
        const auto is_it = [&](auto& a) { return a == *animation; };
        if (std::ranges::none_of(queue_, is_it) || std::ranges::any_of(performing_, is_it)) continue;
        performing_.push_back(*animation);
        bool has_started = false;
        Guarded(**animation, [&] {
            (*animation)->Animate(*this);
            has_started = true;
        });
        if (has_started || std::ranges::none_of(performing_, is_it)) continue;
        // After an exception, complete the animation here: otherwise, its cells would stay locked.
        (*animation)->CompleteAnimation(*this);
        (*animation)->Retire();  // Ends its tweens: they could complete the animation again.
    }
    if (queue_.empty() && std::exchange(views_may_differ_, false)) CatchUp();
}

void BoardRenderer::StopMoveAnimationsAt(BoardPosition at) {
    context_->GetComponent<BoardHand>()->StopDragAnimation(at);
    for (const auto& animation : std::vector(performing_))
        if (animation->MovesTo(at)) animation->StopAnimation(*this);
}

// Adds the coasts, walls and slopes of an island. Leaves out those for which the island has no template.
void BoardRenderer::CreateBorders(const std::string& field, const std::function<int(int x, int y)>& tile,
                                  const BorderAddons& addons) {
    const auto definition = context_->BoardDef();
    std::map<std::string, SceneObject*> models;
    auto* borders = Scene::Add("FieldBorders");
    for (const auto& piece : WithAddons(BordersOf(definition->Width, definition->Height, tile), addons)) {
        const auto [model, is_new] = models.emplace(piece.name, nullptr);
        if (is_new) model->second = ContentService::Current()->GetObjectByName(field + "_" + piece.name);
        if (!model->second) continue;
        auto* object = borders->AddChild(Templates::Copy(*model->second));
        object->SetPosition(definition->GetPiecePosition(piece.at.X, piece.at.Y).Flat());
    }
}

void BoardRenderer::GenerateField(const std::string& field, const std::vector<int>& tiles, const BorderAddons& addons) {
    const auto content = ContentService::Current();
    for (const char* part : {"_BackgroundWater", "_FieldBackground"})
        if (auto* model = content ? content->GetObjectByName(field + part) : nullptr)
            Scene::Add(Templates::Copy(*model));

    const auto definition = context_->BoardDef();
    const int width = definition->Width, height = definition->Height;
    const auto tile_at = [&](int x, int y) {
        const auto place = static_cast<std::size_t>(x * height + y);
        return BoardPosition{x, y, 0}.IsValidFor(width, height) && place < tiles.size() ? tiles[place] : -1;
    };
    auto* grid = Scene::Add("Sectors.Container");
    grid->SetTurn({54.5F, 0, -45});
    auto* cells = grid->AddChild("_cells")->Add<MeshRenderer>();
    cells->SetQueue(2002);
    cells->SetMesh(GroundMesh(field, *definition, tile_at));
    sectors_container_ = definition->SectorsGridView = grid;
    if (content && field != GameFieldNames::MAIN_FIELD_NAME) CreateBorders(field, tile_at, addons);
}

void BoardRenderer::CatchUp() {
    const auto& logic = *context_->BoardLogic();
    for (auto& [at, piece] : logic.BoardEntities()) {
        if (piece->PieceType() == PieceType::Empty || piece->CachedPosition() != at) continue;
        const auto view = piece->ActorView();
        if (view && GetElementAt(at) == view) {
            if (view->IsOutOfPlace() && !context_->GetComponent<BoardHand>()->IsMoving(*view))
                ResetBoardElement(*view, at);
            continue;
        }
        if (view) RemoveElement(*view, true);
        RemoveElementAt(at, true);
        CreatePieceAt(*piece, at);
    }
    // Cells whose view is gone or has lost its piece. They are cleared after the loop, because removing a view may
    // remove others, too.
    std::vector<BoardPosition> left_over;
    for (const auto& [at, view] : views_) {
        const auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
        const auto piece = of_piece ? of_piece->ShownPiece() : nullptr;
        if (!view || (of_piece && (!piece || logic.GetPieceAt(at) != piece))) left_over.push_back(at);
    }
    for (const auto& at : left_over) RemoveElementAt(at, true);
}
