// An air ship as it is seen: it bobs, shows what it carries, and shakes when it can't unload.
#pragma once
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class HintArrowView;

class AirShipView : public BoardElementView {
public:
    static void Describe(Fields<AirShipView>& f);

    void PlaceTo(Vec2 point);  // unseen, until it appears
    void UpdatePayload(const OrderedMap<int, int>& payload);
    bool IsShown() const { return shown_; }
    void AnimateSpawn();
    void AnimateIdle();
    void AnimateDeath();
    void AnimateError();
    bool IsBusy() const { return busy_; }  // it shakes
    void OnDragStart();
    void OnDragEnd();
    bool IsHeld() const { return held_; }
    void ShowArrow();  // which points at it until the player touches it
    void HideArrow();
    Vec2 At() const { return Where()->Position().Flat(); }
    static Vec2 WithinReach(Vec2 point);  // or the nearest one where the camera shows all of it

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
