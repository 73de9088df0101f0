// Keeps the saved data of features that this version of the game doesn't have: it is loaded and saved unchanged. If a
// feature registers its own class under the same name, that class is used instead.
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
