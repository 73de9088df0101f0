// What saves hold of a feature that this game doesn't have stays as it is from load to save. A class that is registered
// under its name takes its place.
#include "core/entity.h"
#include "engine/base/json.h"

namespace {
class KeptSaveComponent : public Component<KeptSaveComponent>, public IECSSerializeable {
public:
    void Describe(Members& m) override { m.Value(data_); }

private:
    Json data_ = Json::object();
};

const InRecords<KeptSaveComponent> daily_rewards("DailyRewardSaveComponent", true);
}  // namespace
