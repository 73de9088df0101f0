// Shows the version of the game, such as "v.1.0.3", in the label on the same object.
#include "core/settings.h"
#include "engine/ui/label.h"

namespace {
class VersionLabel : public Behaviour {
public:
    static void Describe(Fields<VersionLabel>&) {}
    void OnCreated() override { Owner()->Get<Label>()->SetText("v." + QvVersion::Get().ProductionVersion()); }
};
const InTemplates<VersionLabel> registered("VersionLabel");
}  // namespace
