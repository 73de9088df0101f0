// The panels above a piece (see ui_board_view.h), at most one of each type. A panel is created when needed, and returns
// to its pool when hidden. All panels are in a container that moves with the piece. Only those of the highest priority
// group are visible.
//     ViewDefinitionComponent::Of(piece).AddView(ViewType::Bubble)->Change(true);
#pragma once
#include "board/piece_board_observer.h"
#include "core/entity.h"
#include "engine/base/ordered_map.h"
#include "views/ui_board_view.h"

class BoardController;

class ViewDefinitionComponent : public Component<ViewDefinitionComponent>, public IPieceBoardObserver {
public:
    static ViewDefinitionComponent& Of(Piece& piece);  // Adds the component if the piece has none.
    // True if a small piece in this cell would be hidden by a timer or an order bubble.
    static bool HidesBehindPanel(const BoardController& board, BoardPosition cell);

    std::vector<ViewType> ViewIds;  // Shown as soon as the piece is on the board.

    Handle<UIBoardView> AddView(ViewType id);  // Null if there is no template. Call Change(true) to show the view.
    void HideView(ViewType id);
    template <class T>
    Handle<T> GetView(ViewType id) const {
        const auto entry = views_.find(id);
        return entry == views_.end() ? nullptr : dynamic_cast<T*>(entry->second.Get());
    }
    std::vector<Handle<UIBoardView>> GetViews() const;
    std::vector<Handle<UIBoardView>> GetShowedViews() const;

    void SetFade(float alpha, float duration);
    bool Visible() const;
    void SetVisible(bool visible);
    void ToggleLayerForViews(int layer);  // Sets the render layer of all panels.

    // Hide the panels while the piece moves (false), and show them again afterwards (true):
    void OnDrag(bool isEnd);  // While the player drags the piece.
    void OnSwap(bool isEnd);  // While the piece swaps places with another piece.
    void Toggle(bool state);  // While an animation moves the piece.
    void HideOutOfReach();    // Call when the player can't reach the piece any more.

    // Called by the views.
    bool IsInHand() const;         // True while the piece is dragged: new panels stay hidden.
    bool ShowView(int priority);   // Hides the panels of lower groups. Returns false if a higher group is visible.
    void RemoveView(ViewType id);  // Call when this panel is hidden: shows the panels of the next group.
    void OnViewToggle(UIBoardView& view, bool state);

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnUnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToStart(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& piece) override;

private:
    BoardRenderer* Renderer() const;
    Vec2 PlaceOf(const UIBoardView& view) const;
    bool HasPicture() const;
    void PlaceLater();
    bool IsOnTop(const UIBoardView& view) const;  // False if a higher group is visible instead.
    bool MakeContainer();
    void RemoveAll();

    Handle<Piece> Context;
    Handle<UIBoardView> container_;
    OrderedMap<ViewType, Handle<UIBoardView>> views_;
    int shownViewPriority = 0;
    bool isDrag = false, isSwap = false;
};
