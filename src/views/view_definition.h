// The panels above a piece (see ui_board_view.h): at most one of each kind, made on demand and back in the pool once
// hidden. They hang in a container that stands in the piece's cell and moves with it, and of all that want to be seen
// only the highest group is.
//     ViewDefinitionComponent::Of(piece).AddView(ViewType::Bubble)->Change(true);
#pragma once
#include "board/piece_board_observer.h"
#include "core/entity.h"
#include "engine/base/ordered_map.h"
#include "views/ui_board_view.h"

class BoardController;

class ViewDefinitionComponent : public Component<ViewDefinitionComponent>, public IPieceBoardObserver {
public:
    static ViewDefinitionComponent& Of(Piece& piece);  // made when it has none
    // A small piece there, behind a timer or an order.
    static bool HidesBehindPanel(const BoardController& board, BoardPosition cell);

    std::vector<ViewType> ViewIds;  // shown as soon as the piece stands on the board

    Handle<UIBoardView> AddView(ViewType id);  // none where it has no template; Change shows it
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
    void ToggleLayerForViews(int layer);  // the render layer of all of them

    void OnDrag(bool isEnd);  // the piece is dragged: hides them; it came to rest: shows them again
    void OnSwap(bool isEnd);  // the same while it changes places with another
    void Toggle(bool state);  // the same for an animation that moves the piece's view
    void HideOutOfReach();    // no path leads to the piece any more

    // For the views.
    bool IsInHand() const;         // the piece is: they come up once it rests
    bool ShowView(int priority);   // whether a view of this group may be seen; lower ones hide
    void RemoveView(ViewType id);  // it has been hidden; the next group comes up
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
    bool IsOnTop(const UIBoardView& view) const;  // the others wait behind a higher group
    bool MakeContainer();
    void RemoveAll();

    Handle<Piece> Context;
    Handle<UIBoardView> container_;
    OrderedMap<ViewType, Handle<UIBoardView>> views_;
    int shownViewPriority = 0;
    bool isDrag = false, isSwap = false;
};
