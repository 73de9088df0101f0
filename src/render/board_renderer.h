// Creates and owns all views on the board, knows which view belongs to which cell, and starts the animations after each
// board step. An action changes the board logic first; its animation then updates the registry of views. When no
// animation is left, CatchUp() corrects all views that don't match the board logic.
#pragma once
#include <unordered_map>
#include "core/board_position.h"
#include "core/entity.h"
#include "core/pool_container.h"
#include "render/board_animation.h"
#include "render/board_element_view.h"
#include "render/field_borders.h"

class BoardController;
class Piece;
class PieceBoardElementView;
class RendererCachedMaterialsComponent;

class BoardRenderer : public Component<BoardRenderer, ECSEntity> {
public:
    // `elements`: template names by id, for piece types and other kinds of views.
    void Init(OrderedMap<int, std::string> elements, SceneObject& viewRoot);
    // Creates the sea, the ground and the tilted grid that defines the positions of all cells. `tiles`: ids from
    // board_tiles.h, column by column.
    void GenerateField(const std::string& field, const std::vector<int>& tiles, const BorderAddons& addons = {});

    Handle<BoardController> Board() const { return context_; }
    SceneObject& ViewRoot() const { return *view_root_; }
    Handle<SceneObject> SectorsContainer() const { return sectors_container_; }
    Handle<RendererCachedMaterialsComponent> MaterialsCache() const;
    std::string_view GetResourceNameForType(int elementType) const;  // Empty if this type has no view.

    // Creates a view that doesn't belong to a cell. Null if there is no such template. Remove the view with
    // DestroyElement(). A view from CreateBoardElement() has no parent yet: call its Init(), and add it to another
    // object.
    template <class T>
    Handle<T> CreateBoardElement(std::string_view resourceName) {
        return resourceName.empty() ? nullptr : pool_->Create<T>(resourceName);
    }
    template <class T>
    Handle<T> CreateBoardElementAt(std::string_view resourceName, BoardPosition at) {
        const Handle<T> view = CreateBoardElement<T>(resourceName);
        if (view) view->Init(*this), ResetBoardElement(*view, at);
        return view;
    }
    // Returns the view to its pool. If the view belongs to a cell, use RemoveElement() instead.
    void DestroyElement(BoardElementView& view);
    // Shows the view at this cell, in its normal size. Doesn't change which view belongs to the cell.
    void ResetBoardElement(BoardElementView& view, BoardPosition at);

    // The registry: which view belongs to which cell. Calls that aren't possible change nothing and return null or
    // false.
    Handle<BoardElementView> CreateElementAt(int elementType, BoardPosition at);
    Handle<PieceBoardElementView> CreatePieceAt(Piece& piece, BoardPosition at);  // On the piece's layer, not `at.Z`.
    Handle<BoardElementView> GetElementAt(BoardPosition at) const;
    BoardPosition GetBoardPosition(const BoardElementView& view) const;  // BoardPosition::Default if in no cell.
    bool MoveElement(BoardPosition from, BoardPosition to);              // `to` must be free.
    bool SwapElements(BoardPosition from, BoardPosition to);
    bool SetElementAt(BoardPosition to, Handle<BoardElementView> view, bool isIgnoreExisting);
    Handle<BoardElementView> RemoveElementAt(BoardPosition at, bool isDestroy);
    Handle<BoardElementView> RemoveElement(const BoardElementView& view, bool isDestroy);

    bool Hides(BoardPosition cell) const;  // True if a small piece in this cell would be hidden by views in front.

    // Animations. GetAnimationsQueue() includes those that are already running.
    void AddAnimationToQueue(std::shared_ptr<BoardAnimation> animation);
    void PerformAnimations();  // Called after each board step.
    void CompleteAnimation(BoardAnimation& animation);
    // If a piece is moving to this cell, puts it there at once. No effect on animations that move several pieces.
    void StopMoveAnimationsAt(BoardPosition at);
    const std::vector<std::shared_ptr<BoardAnimation>>& GetPerformingAnimations() const { return performing_; }
    const std::vector<std::shared_ptr<BoardAnimation>>& GetAnimationsQueue() const { return queue_; }
    template <class T>
    Handle<T> GetPerformingAnimation() const {
        for (const auto& animation : performing_)
            if (auto* found = dynamic_cast<T*>(animation.get())) return found;
        return nullptr;
    }
    template <class T>
    bool IsPerformingAnimation() const {
        return static_cast<bool>(GetPerformingAnimation<T>());
    }

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    void CreateBorders(const std::string& field, const std::function<int(int x, int y)>& tile,
                       const BorderAddons& addons);
    void CatchUp();  // Corrects views that don't match the pieces in the board logic.
    bool views_may_differ_ = false;

    Handle<BoardController> context_;
    Handle<SceneObject> view_root_, sectors_container_;
    std::shared_ptr<JxPoolContainer> pool_ = New<JxPoolContainer>();
    OrderedMap<int, std::string> elements_;
    std::unordered_map<BoardPosition, Handle<BoardElementView>> views_;
    std::vector<std::shared_ptr<BoardAnimation>> queue_, performing_;
};
