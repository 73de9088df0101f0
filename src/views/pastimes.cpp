#include "views/pastimes.h"
#include "engine/scene/animator.h"
#include "engine/scene/tween.h"
#include "engine/system/random.h"

static const InTemplates<Pastimes> registered("Pastimes");

void Pastimes::OnCreated() { Owner()->Get<Animator>()->OnEnter.Connect(this, &Pastimes::OnState); }

void Pastimes::OnState(const std::string& state) {
    constexpr double kRest = 0.5;  // Pause between two animations, in seconds.
    Tween::Kill(this);
    if (state != "Idle" || states_.empty()) return;
    Tween(this).Tagged(this).Wait(kRest).Call([this] {
        const auto next = static_cast<std::size_t>(Random::Shared().Below(static_cast<int>(states_.size())));
        Owner()->Get<Animator>()->Play(states_[next]);
    });
}
