// Base classes for tutorial steps that point at something. When you override a function, call that of the base class,
// too.
#pragma once
#include "tutorial/finger.h"
#include "tutorial/step.h"
#include "views/view_type.h"

class HintArrows;
class HintArrowView;
class SceneObject;
class UIBoardView;

// Calls OnTick() every `Delay` seconds. After a pause, the delay starts again.
class DelayTutorialStep : public BaseTutorialStep {
public:
    double Delay = 0;

protected:
    virtual void OnTick() {}
    void OnPerform() override { Restart(); }
    void OnResume() override { Restart(); }
    void OnFrame() override;
    void Restart();

private:
    double since_ = 0;
};

// A hand drags a copy of a piece from one cell to another, again and again.
class FingerTutorialStep : public BaseTutorialStep {
protected:
    static Cells On(std::initializer_list<std::pair<int, int>> cells);
    void StartFinger(BoardPosition from, BoardPosition to);
    void StopFinger();
    // Finds the first cell of `from` that holds a piece of type `piece`, and shows the hand dragging this piece to the
    // first cell of `to`. Locks all cells except the found one and those of `to`. Returns the found cell. Null if no
    // cell was found or `to` is empty: then nothing is locked.
    std::optional<BoardPosition> FindPositionAndStartFinger(int piece, const Cells& from, const Cells& to);
    void Select(const Cells& cells);  // Shows frames around these cells, and removes earlier ones.
    // Until the step ends, equal pieces on these cells merge as if the cells were neighbours, whichever of the pieces
    // the player drags onto another.
    void AcceptAnyDrag(const Cells& cells);

    void OnPause() override;
    void OnResume() override;
    void OnComplete() override;

private:
    Handle<TutorialMergeFinger> finger_;
    Cells selected_;
};

// Points an arrow at pieces of the given types, one after the other. The piece nearest to the middle of the screen
// comes first.
class BoardArrowTutorialStep : public BaseTutorialStep {
protected:
    void PointAt(std::vector<int> types);  // Replaces the earlier types. Empty: no arrow.
    const std::vector<int>& PointedAt() const { return types_; }
    virtual bool GetsArrow(const Handle<Piece>& /*piece*/) const { return true; }
    Cells GetPositions(const std::vector<int>& types) const;  // The cells of all these pieces, in the order of `types`.
    // Makes the bubble of an open question jump now and then, so that the player notices it. Call every frame while the
    // question is open.
    void Nudge(UIBoardView& question);

    void OnFrame() override;
    void OnPause() override { RemoveArrows(); }
    void OnComplete() override { PointAt({}); }

private:
    void RemoveArrows();
    std::vector<int> types_;
    std::vector<Handle<Piece>> pointed_;
    Handle<UIBoardView> nudged_;
    double next_nudge_ = 0;
    int nudges_ = 0;
};

// Points an arrow at the fog that the player should clear next: at the bubble that asks whether to clear the fog, or at
// the price if there is no bubble. The first time, the camera moves there, too.
class NextFogArrow {
public:
    // Call every frame. `wanted`: id of a fog that is preferred as soon as it shows its price.
    void Point(const BoardController& board, std::string_view wanted = {});
    void Hide();

private:
    bool moves_camera_ = true;
    Handle<UIBoardView> at_;
    Handle<HintArrowView> arrow_;
};

// Points at a piece of one of the types `targets` until the player has worked on it. If the player can reach several of
// these types, the last one in the list is used.
class UsePieceTutorialStep : public BoardArrowTutorialStep {
public:
    std::vector<int> targets;

protected:
    void OnAdded() override;
    void OnPerform() override;
    void OnFrame() override;

private:
    void Choose();
    int target_ = 0;  // Piece type. 0: the player can't reach any of `targets`.
    double chosen_at_ = 0;
};

// Points an arrow at a part of the main screen while this part is visible.
class UIArrowTutorialStep : public BaseTutorialStep {
public:
    Handle<SceneObject> PointsAt() const { return pointed_; }  // The part that has the arrow now, or null.

protected:
    // The part to point at, see MainScreen::Find(). Null: no arrow now.
    virtual Handle<SceneObject> Anchor() const = 0;

    void OnFrame() override;
    void OnPause() override { HideArrow(); }
    void OnComplete() override { HideArrow(); }
    void HideArrow();

private:
    Handle<SceneObject> pointed_;
};
