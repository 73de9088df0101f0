// Makes the timer of the energy panel glow while an event refills energy faster.
#include "core/event_games.h"
#include "engine/scene/fields.h"

namespace {
class EnergyGlow : public Behaviour {
public:
    static void Describe(Fields<EnergyGlow>& f) { f.Bind("glow", &EnergyGlow::glow_); }
    void OnEnabled() override {
        if (const auto events = EventGamesService::Current())
            changes_ = events->OnRulesChanged.Connect(this, &EnergyGlow::Refresh);
        Refresh();
    }

private:
    void Refresh() { glow_->SetActive(EventGamesService::Rules().EnergyTimeCut > 0); }
    Handle<SceneObject> glow_;
    Connection changes_;
};
const InTemplates<EnergyGlow> registered("EnergyGlow");
}  // namespace
