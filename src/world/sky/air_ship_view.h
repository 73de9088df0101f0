// The view of an air ship. Shows up to three of the pieces that the ship carries, and shakes if there is no room to
// unload any.
#pragma once
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class HintArrowView;

class AirShipView : public BoardElementView {
public:
    static void Describe(Fields<AirShipView>& f);

    void PlaceTo(Vec2 point);  // Puts the ship at this point, hidden until AnimateSpawn() or AnimateIdle().
    void UpdatePayload(const OrderedMap<int, int>& payload);
    bool IsShown() const { return shown_; }
    void AnimateSpawn();
    void AnimateIdle();
    void AnimateDeath();
    void AnimateError();
    bool IsBusy() const { return busy_; }  // True while the ship shakes or disappears: taps have no effect.
    void OnDragStart();
    void OnDragEnd();
    bool IsHeld() const { return held_; }
    void ShowArrow();  // The arrow fades after a few seconds, or when the player touches the ship.
    void HideArrow();
    Vec2 At() const { return Owner()->Position().Flat(); }
    static Vec2 WithinReach(Vec2 point);  // The position nearest to `point` where the camera can show the whole ship.

protected:
    void ResetViewOnDestroy() override;

private:
    void FixZ(bool held);
    void Play(std::string_view effect);
    Handle<SceneObject> body_;
    Handle<SpriteRenderer> piece1_, piece2_, piece3_, large_;
    Handle<HintArrowView> arrow_;
    bool shown_ = false, busy_ = false, held_ = false;
};
