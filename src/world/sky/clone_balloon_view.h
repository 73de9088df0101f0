// A balloon with a copy of a piece: it rises where the piece was made, hangs there for a moment, and drifts off the
// island along its row. No panel of the screen lies over it while there is room beside them, and it hangs neither over
// that piece nor over another balloon. The player can hold it up, and puts it down where she likes.
#pragma once
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class Piece;

class CloneBalloonView : public AnimatedBoardElementView {
public:
    static void Describe(Fields<CloneBalloonView>& f);

    void Carry(int piece, bool isSale, Vec2 at);
    int Payload() const { return payload_; }  // -1: it is leaving
    bool IsSale() const { return is_sale_; }  // for half its price

    void Rise(const Piece* made);  // out of nothing, beside what was made, if that still stands there
    void Float();                  // as if it had been there for long
    void Drift();                  // once it floats, and as long as nobody asks about it
    void Halt();
    void Vanish();  // upwards

    bool IsTouchable() const { return floats_ && !asked_; }
    void SetAsked(bool on) { asked_ = on; }  // a window is open about it
    void OnDragStart();
    void OnDragEnd();
    Vec2 At() const { return Where()->Position().Flat(); }
    void Update() override;
    void LateUpdate() override;

protected:
    void ResetViewOnDestroy() override;

private:
    Rect PictureAt(Vec2 at) const;     // in pixels
    std::vector<Rect> Others() const;  // the pictures of those that hung there before
    std::optional<Vec2> WayOut(const std::vector<Rect>& taken, bool drifted) const;  // the shortest; to all in sight
    void FixZ(bool held);
    void Yield(Vec2 aside);
    Handle<SceneObject> body_;
    Handle<SpriteRenderer> piece_;
    int payload_ = -1;
    bool is_sale_ = false, floats_ = false, asked_ = false;
    bool held_ = false, yields_ = false;  // to panels
    Rect clear_in_;                       // what the screen showed when no panel lay over it
    std::optional<Vec2> grabbed_;         // where it hung when the finger took it
};
