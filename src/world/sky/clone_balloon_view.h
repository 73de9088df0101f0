// The view of a balloon with a copy of a piece. The balloon rises beside the new piece, waits a few seconds, and drifts
// along its row until it has left the island. If there is room, it avoids the new piece, other balloons, and the
// buttons and windows on the screen. The player can drag the balloon to any place.
#pragma once
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class Piece;

class CloneBalloonView : public AnimatedBoardElementView {
public:
    static void Describe(Fields<CloneBalloonView>& f);

    void Carry(int piece, bool isSale, Vec2 at);
    int Payload() const { return payload_; }  // The piece type. -1 if the balloon is leaving.
    bool IsSale() const { return is_sale_; }  // True if the copy costs only half the price.

    void Rise(const Piece* made);  // Appears beside `made`, which may be null.
    void Float();                  // Shows a saved balloon at once.
    void Drift();                  // Moves on until the balloon has left the island. No effect unless IsTouchable().
    void Halt();
    void Vanish();  // Flies up and disappears.

    bool IsTouchable() const { return floats_ && !asked_; }
    void SetAsked(bool on) { asked_ = on; }  // True while the window that sells the copy is open.
    void OnDragStart();
    void OnDragEnd();
    Vec2 At() const { return Owner()->Position().Flat(); }
    void Update() override;
    void LateUpdate() override;

protected:
    void ResetViewOnDestroy() override;

private:
    Rect PictureAt(Vec2 at) const;     // Area of the balloon's picture, in pixels.
    std::vector<Rect> Others() const;  // Areas of all older balloons, in pixels.
    // The shortest move to a place on the screen that overlaps none of `taken`. Empty if there is none. `only_up`:
    // moves almost straight up, even off the screen.
    std::optional<Vec2> WayOut(const std::vector<Rect>& taken, bool only_up) const;
    void FixZ(bool held);
    void Yield(Vec2 aside);
    Handle<SceneObject> body_;
    Handle<SpriteRenderer> piece_;
    int payload_ = -1;
    bool is_sale_ = false, floats_ = false, asked_ = false;
    bool held_ = false, yields_ = false;  // `yields_`: moving out from under a panel or another balloon.
    Rect clear_in_;                       // The camera's view when the balloon last had a free place, in world units.
    std::optional<Vec2> grabbed_;         // Position at the start of a drag, until the next LateUpdate().
};
