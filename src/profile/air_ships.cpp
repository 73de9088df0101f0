#include "profile/air_ships.h"
#include <algorithm>
#include <limits>
#include "engine/system/plain_text.h"

namespace {
const InRecords<AirShipSaveComponent> registered("AirShipSaveComponent");
}

std::string AirShipSaveItem::Serialize() const {
    std::string text = FloatText(Position.x) + "," + FloatText(Position.y);
    char before = ';';
    for (const auto& [piece, amount] : Payload) {
        text += before + std::to_string(piece) + "," + std::to_string(amount);
        before = ',';
    }
    return text;
}
bool AirShipSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    const auto place = Split(parts.empty() ? "" : parts[0], ',');
    const auto x = ReadFloat(place[0]), y = place.size() > 1 ? ReadFloat(place[1]) : std::nullopt;
    if (!x || !y) return false;
    Position = {*x, *y};
    const auto cargo = Split(parts.size() > 1 ? parts[1] : "", ',', Empty::Drop);
    for (std::size_t i = 0; i + 1 < cargo.size(); i += 2) {
        const auto piece = ReadInt(cargo[i]), amount = ReadInt(cargo[i + 1]);
        if (!piece || !amount) return false;
        Payload.emplace(*piece, *amount);
    }
    return true;
}

void AirShipSaveComponent::Keep(int piece, int amount) {
    if (Items.empty()) Items.emplace_back();
    int& there = Items.back().Payload[piece];
    there += std::min(amount, std::numeric_limits<int>::max() - there);
    MarkUnsaved();
}

void AirShipSaveComponent::Describe(Members& m) {
    bool used = true;
    m("SaveIsUsed", used)("AirShips", Items);
    m("FireflySleepTime", FireflySleepTime)("FireflyTapTime", FireflyTapTime)("FireflyDelay", FireflyDelay);
    m("FireflyTapIndex", FireflyTapIndex)("FireflyMatchIgnore", FireflyMatchIgnore)("Firefly", Firefly);
}
