#include "world/treasures/chances.h"
#include <bit>
#include <cmath>
#include "board/piece_type.h"
#include "core/localization.h"
#include "world/treasures/chest.h"

namespace {
using Weights = std::vector<ItemWeight>;

Weights Table(std::string_view key) {
    const auto sequence = FindSequence(key);
    return sequence ? sequence->GetLine() : Weights();
}
std::string Amount(int min, int max) {
    return min == max ? std::to_string(min) : std::to_string(min) + " - " + std::to_string(max);
}

// Returns `weight` as a percentage of `full`, the sum of all weights. Rounded to one decimal.
float Percent(int full, int weight) {
    if (full <= 0) return 0;
    const float percent = 100.0F / static_cast<float>(full) * static_cast<float>(weight);
    return static_cast<float>(std::nearbyint(static_cast<double>(percent) * 10) / 10);
}
int Sum(const Weights& weights) {
    int sum = 0;
    for (const auto& weight : weights) sum += weight.WeightCurrent();
    return sum;
}

void AddSlot(LootBoxModel& model, std::string kind, const std::string& label, const AmountRange& amount,
             const Weights& weights) {
    if (weights.empty()) return;
    auto& slot = model.Slots.emplace_back(std::move(kind));
    slot.Label = Format(LocalizationService::Get("window.market.hint." + label), Amount(amount.Min, amount.Max));
    const int full = Sum(weights);
    for (const auto& weight : weights) slot.Pieces.push_back({weight.Piece(), Percent(full, weight.WeightCurrent())});
}

// Returns the name of the enumerator, such as "A" or "E1".
std::string NameOf(PieceTypeBranch branch) {
    constexpr int kLetters = 26;
    constexpr const char* kLast[] = {"SN_B", "SN_A", "E6", "E5", "E4", "E3", "E2", "E1"};
    const int bit = std::countr_zero(Bits(branch));
    return bit < kLetters ? std::string(1, static_cast<char>('A' + bit)) : kLast[std::max(0, bit - 56)];
}

struct Row {
    std::string kind, label;  // Keys of the icon, such as "Main", and of the text, such as "C".
    AmountRange amount;
    Weights weights;
};

// Returns the pieces that belong to the chest's own chain or event. For a chest without a chain: all pieces of its
// table. `amount.Min` is lower if the table also has other pieces, because the chest may contain these instead.
Row OwnOf(int chest, const ChestDef& def) {
    if (def.PieceAmount <= 0) return {};
    const auto& type = PieceType::GetDefById(chest);
    const bool event = type.Is(PieceTypeFilter::Event), any = !event && type.Branch == PieceTypeBranch::Default;
    Row own;
    own.weights = def.PieceWeights;
    std::erase_if(own.weights, [&](const ItemWeight& weight) {
        const auto& piece = PieceType::GetDefById(weight.Piece());
        return event ? !piece.Is(PieceTypeFilter::Event) : !Has(piece.Branch, type.Branch);
    });
    const int others = Sum(def.PieceWeights) - Sum(own.weights);
    own.kind = event ? "Event" : any ? "Other" : "Main";
    own.label = event ? "event" : any ? "other" : NameOf(type.Branch);
    own.amount.Min = std::max(0, def.PieceAmount - others);
    own.amount.Max = def.PieceAmount;
    return own;
}

void Merge(Weights& all, const Weights& more) {
    for (const auto& weight : more) {
        const auto known = std::ranges::find(all, weight.Uid, &ItemWeight::Uid);
        if (known == all.end()) all.push_back(weight);
        else known->Weight += weight.Weight;
    }
}
AmountRange& operator+=(AmountRange& sum, const AmountRange& more) {
    sum.Min += more.Min, sum.Max += more.Max;
    return sum;
}
const ChestDef* Def(int chest) {
    const auto table = GameData<ChestsDataManager>();
    return table ? table->GetChest(chest) : nullptr;
}
}  // namespace

std::vector<int> ChestsAmong(const std::vector<CurrencyPair>& goods) {
    std::vector<int> chests;
    for (const auto& [currency, amount] : goods)
        if (const int piece = PieceType::Parse(currency); PieceType::Is(piece, PieceTypeFilter::Chest))
            chests.insert(chests.end(), static_cast<std::size_t>(amount), piece);
    return chests;
}

LootBoxModel ChancesOf(int chest) {
    return ChancesOf(LocalizationService::Get("piece.name." + PieceType::Parse(chest)), {chest});
}

LootBoxModel ChancesOf(std::string title, const std::vector<int>& chests) {
    std::string icons;
    std::vector<Row> own;
    AmountRange finds, portraits, seeds, fruit;
    Weights portrait_weights, plants;
    for (const int chest : chests) {
        icons += (icons.empty() ? "" : ", ") + ("<sprite name=" + PieceType::Parse(chest) + ">");
        const auto* def = Def(chest);
        if (!def) continue;
        finds.Min = finds.Max += def->HasFind;
        portraits += def->CharactersAmount;
        seeds += def->ProductionAmount;
        fruit += def->ResourcesAmount;
        if (def->CharactersAmount.Max >= 1) Merge(portrait_weights, Table(ChestTables::PortraitsOf(chest)));
        if (def->ProductionAmount.Max >= 1) Merge(plants, ChestTables::PlantsOf(chest));
        auto row = OwnOf(chest, *def);
        if (Sum(row.weights) <= 0) continue;
        const auto same = std::ranges::find(own, row.label, &Row::label);
        if (same == own.end()) {
            own.push_back(std::move(row));
        } else {
            same->amount += row.amount;
            Merge(same->weights, row.weights);
        }
    }
    LootBoxModel model{std::move(title), Format(LocalizationService::Get("window.market.hint.message"), icons), {}};
    if (const int find = NextFind::Piece(); finds.Min >= 1 && find != PieceType::None)
        AddSlot(model, "Other", "find", finds, {{PieceType::Parse(find), 1}});
    for (const auto& row : own) AddSlot(model, row.kind, row.label, row.amount, row.weights);
    if (portraits.Min >= 1) AddSlot(model, "Characters", "characters", portraits, portrait_weights);
    if (seeds.Min >= 1) AddSlot(model, "Production", "production", seeds, plants);
    if (fruit.Min >= 1) AddSlot(model, "Ingredient", "ingredient", fruit, Table(ChestTables::kFruit));
    return model;
}
