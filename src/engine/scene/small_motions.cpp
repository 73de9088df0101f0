// Small motions for templates that an animation clip can't describe:
//     {"Shaking": {"seconds": 0.1, "x": [-4, 4], "y": [-2, 2], "wait": 1}}
// waits for 1 second, moves the object within 0.1 seconds to a random position in the ranges `x` and `y`, and begins
// again.
//     {"LoopTrigger": {"trigger": "Blink", "at": 0.4, "every": 2}}
// sets the trigger "Blink" of the object's Animator once every 2 seconds, first after 0.4 seconds. The Animator may
// also belong to a descendant of the object.
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"

namespace {
class Shaking : public Behaviour {
public:
    static void Describe(Fields<Shaking>& f) {
        f.Field("seconds", &Shaking::seconds_).Field("wait", &Shaking::wait_).Field("times", &Shaking::times_);
        f.Field("x", &Shaking::x_).Field("y", &Shaking::y_);
    }
    void OnEnabled() override {
        home_ = Owner()->Position();
        Tween(this).Wait(wait_).Call([this] { Move(); }).Wait(seconds_).Loop(times_);
    }
    void OnDisabled() override {
        Tween::Kill(this);
        Owner()->SetPosition(home_);
    }

private:
    void Move() {
        auto& random = Random::Shared();
        if (x_.x != x_.y) Tween(this).Append(MoveXTo(Owner(), random.Float(x_.x, x_.y), seconds_).Ease(Ease::Linear));
        if (y_.x != y_.y) Tween(this).Append(MoveYTo(Owner(), random.Float(y_.x, y_.y), seconds_).Ease(Ease::Linear));
    }
    float seconds_ = 1, wait_ = 0;
    int times_ = -1;  // -1: endless.
    Vec2 x_, y_;      // Smallest and largest position, relative to the parent.
    Vec3 home_;
};
const InTemplates<Shaking> shaking("Shaking");

class LoopTrigger : public Behaviour {
public:
    static void Describe(Fields<LoopTrigger>& f) {
        f.Field("trigger", &LoopTrigger::trigger_).Field("at", &LoopTrigger::at_).Field("every", &LoopTrigger::every_);
    }
    void OnEnabled() override { Begin(); }
    void Update() override {
        const double passed = Clock::Now() - since_;
        if (passed >= at_ && !std::exchange(done_, true))
            if (auto* animator = Owner()->GetBelow<Animator>()) animator->SetTrigger(trigger_);
        if (passed >= every_) Begin();
    }

private:
    void Begin() { since_ = Clock::Now(), done_ = false; }
    std::string trigger_;
    float at_ = 0, every_ = 1;  // In seconds.
    double since_ = 0;
    bool done_ = false;
};
const InTemplates<LoopTrigger> loop_trigger("LoopTrigger");
}  // namespace
