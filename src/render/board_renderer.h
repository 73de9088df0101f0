// Owns every view on the board: makes them from their templates, knows which one stands in which cell, and starts the
// animations of each board step. The board logic says which piece is in a cell, this registry which view is drawn
// there; actions keep them in step, and once nothing moves, what they left behind is put right.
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
    // `elements`: the template of each piece type and of each kind of view, by its id.
    void Init(OrderedMap<int, std::string> elements, SceneObject& viewRoot);
    // The sea, the ground and its tiles, listed column by column, on the tilted grid that all cells lie on from then.
    void GenerateField(const std::string& field, const std::vector<int>& tiles, const BorderAddons& addons = {});

    Handle<BoardController> Board() const { return context_; }
    SceneObject& ViewRoot() const { return *view_root_; }
    Handle<SceneObject> SectorsContainer() const { return sectors_container_; }
    Handle<RendererCachedMaterialsComponent> MaterialsCache() const;
    std::string_view GetResourceNameForType(int elementType) const;  // empty: it isn't drawn

    // Views of their own, in no cell. None where there is no such template. They end with DestroyElement.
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
    void DestroyElement(BoardElementView& view);                       // which left the registry before
    void ResetBoardElement(BoardElementView& view, BoardPosition at);  // back to where that cell is

    // The registry. What can't be done is refused and changes nothing.
    Handle<BoardElementView> CreateElementAt(int elementType, BoardPosition at);
    Handle<PieceBoardElementView> CreatePieceAt(Piece& piece, BoardPosition at);  // on the piece's own layer
    Handle<BoardElementView> GetElementAt(BoardPosition at) const;
    BoardPosition GetBoardPosition(const BoardElementView& view) const;  // Default when it stands nowhere
    bool MoveElement(BoardPosition from, BoardPosition to);              // to a free cell
    bool SwapElements(BoardPosition from, BoardPosition to);
    bool SetElementAt(BoardPosition to, Handle<BoardElementView> view, bool isIgnoreExisting);
    Handle<BoardElementView> RemoveElementAt(BoardPosition at, bool isDestroy);
    Handle<BoardElementView> RemoveElement(const BoardElementView& view, bool isDestroy);

    bool Hides(BoardPosition cell) const;  // what stands in front would cover a small piece there

    // Animations, in the order in which they were queued or started.
    void AddAnimationToQueue(std::shared_ptr<BoardAnimation> animation);
    void PerformAnimations();  // at the end of every board step
    void CompleteAnimation(BoardAnimation& animation);
    void StopMoveAnimationsAt(BoardPosition at);  // whatever moves there is there at once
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
    void CatchUp();        // puts views where their pieces stand
    bool behind_ = false;  // some may not

    Handle<BoardController> context_;
    Handle<SceneObject> view_root_, sectors_container_;
    std::shared_ptr<JxPoolContainer> pool_ = New<JxPoolContainer>();
    OrderedMap<int, std::string> elements_;
    std::unordered_map<BoardPosition, Handle<BoardElementView>> views_;
    std::vector<std::shared_ptr<BoardAnimation>> queue_, performing_;
};
