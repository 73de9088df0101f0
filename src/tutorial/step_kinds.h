// Steps that point at something, to build others on. Each calls that of its base in what it overrides.
#pragma once
#include "tutorial/finger.h"
#include "tutorial/step.h"
#include "views/view_type.h"

class HintArrows;
class HintArrowView;
class SceneObject;
class UIBoardView;

// Every `Delay` seconds OnTick comes, while nothing else is going on.
class DelayTutorialStep : public BaseTutorialStep {
public:
    double Delay = 0;

protected:
    virtual void OnTick() {}
    void OnPerform() override { Restart(); }
    void OnResume() override { Restart(); }
    void OnFrame() override;
    void Restart();  // counts from now

private:
    double since_ = 0;
};

// A hand drags a copy of a piece from cell to cell, again and again.
class FingerTutorialStep : public BaseTutorialStep {
protected:
    static Cells On(std::initializer_list<std::pair<int, int>> cells);
    void StartFinger(BoardPosition from, BoardPosition to);
    void StopFinger();
    // From the first of these cells that holds such a piece; only it and the others can be touched then. Without it or
    // them nothing is locked.
    std::optional<BoardPosition> FindPositionAndStartFinger(int piece, const Cells& from, const Cells& to);
    void Select(const Cells& cells);  // frames, in place of those before
    // Until the step is over, all that is alike on these cells merges, whichever she drags onto whichever.
    void TakeAnyDrag(const Cells& cells);

    void OnPause() override;
    void OnResume() override;
    void OnComplete() override;

private:
    Handle<TutorialMergeFinger> finger_;
    Cells selected_;
};

// An arrow over one reachable piece of these types after the other, the nearest to the middle of the screen first.
class BoardArrowTutorialStep : public BaseTutorialStep {
protected:
    void PointAt(std::vector<int> types);  // in place of those before; none: at nothing
    const std::vector<int>& PointedAt() const { return types_; }
    virtual bool Deserves(const Handle<Piece>& /*piece*/) const { return true; }  // an arrow, being of such a type
    Cells GetPositions(const std::vector<int>& types) const;                      // type by type
    void Nudge(UIBoardView& question);  // in each frame that it is open: now and then it jumps, until it is answered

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

// An arrow at the fog that she can lift next: over the question whether to, else over its price. The camera goes there,
// too: once.
class NextFogArrow {
public:
    // In each frame: the question comes and goes. The wanted fog goes first, once she can pay for it.
    void Point(const BoardController& board, std::string_view wanted = {});
    void Hide();

private:
    bool leads_ = true;
    Handle<UIBoardView> at_;
    Handle<HintArrowView> arrow_;
};

// The player is to work on one piece of `targets`, the last of them that she can reach.
class UsePieceTutorialStep : public BoardArrowTutorialStep {
public:
    std::vector<int> targets;

protected:
    void OnAdded() override;
    void OnPerform() override;
    void OnFrame() override;

private:
    void Choose();
    int target_ = 0;  // 0: none within reach
    double chosen_at_ = 0;
};

// An arrow at a part of the main screen. It is there whenever that part can be seen.
class UIArrowTutorialStep : public BaseTutorialStep {
public:
    Handle<SceneObject> PointsAt() const { return pointed_; }  // now; or none

protected:
    virtual Handle<SceneObject> Anchor() const = 0;  // none: nothing to point at now; see MainScreen::Find

    void OnFrame() override;
    void OnPause() override { HideArrow(); }
    void OnComplete() override { HideArrow(); }
    void HideArrow();

private:
    Handle<SceneObject> pointed_;
};
