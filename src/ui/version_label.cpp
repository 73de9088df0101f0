// Writes "v.1.0.3" into the label beside it: which game this is.
#include "core/settings.h"
#include "engine/ui/label.h"

namespace {
class VersionLabel : public Behaviour {
public:
    static void Describe(Fields<VersionLabel>&) {}
    void OnCreated() override { Where()->Get<Label>()->SetText("v." + QvVersion::Get().ProductionVersion()); }
};
const InTemplates<VersionLabel> registered("VersionLabel");
}  // namespace
