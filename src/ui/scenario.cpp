#include "ui/scenario.h"
#include "engine/scene/animator.h"
#include "engine/scene/tween.h"

static const InTemplates<Scenario> registered("Scenario");

void Scenario::Describe(Fields<Scenario>& f) { f.Field("steps", &Scenario::steps_).Field("plays", &Scenario::plays_); }
void Scenario::Step::Describe(Fields<Step>& f) {
    f.Field("at", &Step::at).Field("part", &Step::part).Field("state", &Step::state);
    f.Field("trigger", &Step::trigger).Field("show", &Step::show);
    f.Field("from", &Step::from).Field("value", &Step::value).Field("is", &Step::is);
}
void Scenario::OnEnabled() {
    if (plays_) Play();
}
bool Scenario::IsPlaying() const { return Tween::Runs(this); }

void Scenario::Play(Later<> on_end) {
    Tween::Complete(this);
    Tween tween(this);
    double last = 0;
    for (const auto& step : steps_) {
        tween.CallAt(step.at, [this, step] { Do(step); });
        last = std::max<double>(last, step.at);
    }
    tween.CallAt(last, [on_end] { on_end(); });
}
void Scenario::Do(const Step& step) {
    auto* part = step.part.empty() ? Owner() : Owner()->Find(step.part);
    if (!part) return;
    if (step.show) part->SetActive(*step.show);
    auto* animator = part->GetBelow<Animator>();
    if (!animator) return;
    if (!step.state.empty()) animator->Play(step.state, step.from);
    if (!step.trigger.empty()) animator->SetTrigger(step.trigger);
    if (!step.value.empty()) animator->SetValue(step.value, step.is ? 1 : 0);
}
