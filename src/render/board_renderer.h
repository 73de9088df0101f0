// Owns every view on the board: makes them, knows which one stands in which cell, and starts the animations of each
// board step. The board logic says which piece is in a cell, this registry which view is drawn there; actions keep them
// in step. For now views are bare scene objects, and every animation completes in the board step after its own.
#pragma once
#include <unordered_map>
#include "board/board_position.h"
#include "core/entity.h"
#include "render/board_animation.h"

class BoardController;
class BoardElementView;
class Piece;
class PieceBoardElementView;
class SceneObject;

class BoardRenderer : public Component<BoardRenderer, ECSEntity> {
public:
    void Init(SceneObject& viewRoot);
    SceneObject& GenerateField();  // the tilted ground; makes the cells' places, and draws nothing yet

    // The registry. What can't be done is refused and changes nothing.
    Handle<PieceBoardElementView> CreatePieceAt(Piece& piece, BoardPosition at);  // on the piece's own layer
    Handle<BoardElementView> GetElementAt(BoardPosition at) const;
    BoardPosition GetBoardPosition(const BoardElementView& view) const;  // Default when it stands nowhere
    bool MoveElement(BoardPosition from, BoardPosition to);              // to a free cell
    bool SwapElements(BoardPosition from, BoardPosition to);
    bool SetElementAt(BoardPosition to, Handle<BoardElementView> view, bool isIgnoreExisting);
    Handle<BoardElementView> RemoveElementAt(BoardPosition at, bool isDestroy);
    Handle<BoardElementView> RemoveElement(const BoardElementView& view, bool isDestroy);
    void DestroyElement(BoardElementView& view);                       // which left the registry before
    void ResetBoardElement(BoardElementView& view, BoardPosition at);  // back to where that cell is

    // Animations, in the order in which they were queued or started.
    void AddAnimationToQueue(std::shared_ptr<BoardAnimation> animation);
    void PerformAnimations();  // at the end of every board step
    void CompleteAnimation(BoardAnimation& animation);
    const std::vector<std::shared_ptr<BoardAnimation>>& GetPerformingAnimations() const { return performing_; }
    const std::vector<std::shared_ptr<BoardAnimation>>& GetAnimationsQueue() const { return queue_; }
    template <class T>
    bool IsPerformingAnimation() const {
        for (const auto& animation : performing_)
            if (dynamic_cast<const T*>(animation.get())) return true;
        return false;
    }

    void OnRegisterEntity(ECSEntity& board) override;

private:
    void CatchUp();        // puts views where their pieces stand
    bool behind_ = false;  // some may not

    Handle<BoardController> context_;
    Handle<SceneObject> view_root_;
    std::unordered_map<BoardPosition, Handle<BoardElementView>> views_;
    std::vector<std::shared_ptr<BoardAnimation>> queue_, performing_;
};
