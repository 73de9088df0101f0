#include "fields/save_items.h"

namespace {
// Reads the parts as integers, in this order. Returns false if one is missing or invalid.
template <class... Number>
bool ReadAll(const std::vector<std::string_view>& parts, Number&... to) {
    std::size_t i = 0;
    const auto one = [&](int& n) {
        const auto read = i < parts.size() ? ReadInt(parts[i++]) : std::nullopt;
        n = read.value_or(0);
        return read.has_value();
    };
    return (one(to) && ...);
}
}  // namespace

void PieceSaveItem::Describe(Packed& p) {
    p(Id);
    if (p.Reading())
        for (Positions.clear(); !p.AtEnd();) p(Positions.emplace_back());
    else
        for (auto& cell : Positions) p(cell);
}

void RewardsSaveItem::Describe(Packed& p) {
    p(Position)(RewardAmount)(IsComplete);
    if (p.Reading()) {
        for (Reward.clear(); !p.AtEnd();) {
            int type = 0, count = 0;
            p(type)(count);
            Reward[type] = count;
        }
    } else {
        for (const auto& entry : Reward) {
            auto [type, count] = std::pair<int, int>(entry);
            p(type)(count);
        }
    }
}

void BuildingSaveItem::Describe(Packed& p) {
    constexpr int kWaiting = 1, kWarning = 2;
    p(Id)(Position)(State)(StartTime);
    if (p.Reading() && State == kWaiting) State = kWarning;
}

std::string UpgradeablePieceSaveItem::Serialize() const {
    std::string text;
    for (const int n : {Id, Position.X, Position.Y, Position.Z, Level, Points})
        (text.empty() ? text : text += ',') += std::to_string(n);
    return text;
}
bool UpgradeablePieceSaveItem::Deserialize(std::string_view text) {
    return ReadAll(Split(text, ',', Empty::Drop), Id, Position.X, Position.Y, Position.Z, Level, Points);
}

std::string WorkerSaveItem::Serialize() const { return Position.ToSaveString() + "," + std::to_string(Delay); }
bool WorkerSaveItem::Deserialize(std::string_view text) {
    return ReadAll(Split(text, ',', Empty::Drop), Position.X, Position.Y, Position.Z, Delay);
}

std::string CloneBalloonSaveItem::Serialize() const {
    return FloatText(Position.x) + "," + FloatText(Position.y) + ";" + std::to_string(Payload) + (IsSale ? ";1" : ";0");
}
bool CloneBalloonSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.size() < 3) return false;
    const auto point = Split(parts[0], ',');
    const auto x = ReadFloat(point[0]), y = point.size() < 2 ? std::nullopt : ReadFloat(point[1]);
    const auto payload = ReadInt(parts[1]), sale = ReadInt(parts[2]);
    if (!x || !y || !payload || !sale) return false;
    *this = {{*x, *y}, *payload, *sale > 0};
    return true;
}
