// Motions of templates that no clip can tell beforehand:
//     {"Shaking": {"seconds": 0.1, "x": [-4, 4], "y": [-2, 2], "wait": 1}}  anywhere between these places, endlessly
//     {"LoopTrigger": {"trigger": "Blink", "at": 0.4, "every": 2}}          to the animator here or below, once a loop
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
        home_ = Where()->Position();
        Tween(this).Wait(wait_).Call([this] { Move(); }).Wait(seconds_).Loop(times_);
    }
    void OnDisabled() override {
        Tween::Kill(this);
        Where()->SetPosition(home_);
    }

private:
    void Move() {
        auto& random = Random::Shared();
        if (x_.x != x_.y) Tween(this).Append(MoveXTo(Where(), random.Float(x_.x, x_.y), seconds_).Ease(Ease::Linear));
        if (y_.x != y_.y) Tween(this).Append(MoveYTo(Where(), random.Float(y_.x, y_.y), seconds_).Ease(Ease::Linear));
    }
    float seconds_ = 1, wait_ = 0;
    int times_ = -1;  // endless
    Vec2 x_, y_;      // from, to: where its parent has it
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
            if (auto* animator = Where()->GetBelow<Animator>()) animator->SetTrigger(trigger_);
        if (passed >= every_) Begin();
    }

private:
    void Begin() { since_ = Clock::Now(), done_ = false; }
    std::string trigger_;
    float at_ = 0, every_ = 1;  // seconds
    double since_ = 0;
    bool done_ = false;
};
const InTemplates<LoopTrigger> loop_trigger("LoopTrigger");
}  // namespace
