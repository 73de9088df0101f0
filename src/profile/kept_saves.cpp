// What saves hold of features that aren't built yet stays as it is from load to save.
// A class that is registered under one of these names takes its place: its line can go.
#include <algorithm>
#include "core/entity.h"
#include "engine/base/json.h"

namespace {
template <std::size_t size>
struct Text {
    char text[size];
    constexpr Text(const char (&from)[size]) { std::copy_n(from, size, text); }
};

template <Text name>
class KeptSaveComponent : public Component<KeptSaveComponent<name>>, public IECSSerializeable {
public:
    void Describe(Members& m) override { m.Value(data_); }

private:
    Json data_ = Json::object();
};

template <Text... names>
bool Keep() {
    return (InRecords<KeptSaveComponent<names>>(names.text, true), ..., true);
}

const bool kept = Keep<
    // of the player
    "PendingIapSaveComponent", "EventGameSaveComponent", "SocialSaveComponent", "AdSaveComponent",
    "OfferSaveComponent", "DailyRewardSaveComponent",
    // of an island
    "CloneBalloonSaveComponent", "OrdersSaveComponent">();
}  // namespace
