#include "monetization/ad_gifts.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/system/random.h"
#include "pieces/match_definition.h"
#include "progress/characters.h"
#include "progress/levels.h"

namespace {
using enum PieceTypeFilter;

const MatchDefinitionComponent& Chains() { return *GameData<MatchDefinitionComponent>(); }

// Returns flags (PieceTypeBranch) for the wonders whose chain the player has begun, but which aren't built yet. If
// there are no such wonders, returns the flags of those that are built.
PieceTypeBranch UsefulBranches() {
    auto begun = PieceTypeBranch::Default, built = PieceTypeBranch::Default;
    for (const int wonder : PieceType::GetIdsByFilter(Normal | Multicellular, Fake)) {
        const auto branch = PieceType::GetDefById(wonder).Branch;
        if (CodexService::IsPieceUnlocked(wonder)) {
            built = built | branch;
            continue;
        }
        const auto& chain = Chains().GetChain(wonder);
        if (!chain.empty() && CodexService::IsPieceUnlocked(chain.front())) begun = begun | branch;
    }
    return begun == PieceTypeBranch::Default ? built : begun;
}
int DrawUseful(std::vector<int> pieces) {
    const auto branches = UsefulBranches();
    std::erase_if(pieces, [&](int piece) { return !Has(branches, PieceType::GetDefById(piece).Branch); });
    return pieces.empty() ? +PieceType::None : Random::Shared().OneOf(pieces);
}
int SomeChest() {
    auto chests = PieceType::GetIdsByFilter(Chest);
    std::erase_if(chests, [](int chest) {
        const auto& def = PieceType::GetDefById(chest);
        return def.Is(Ignore) || def.Is(Event) || def.Is(Bag) || Chains().GetFirst(chest) != chest;
    });
    return DrawUseful(std::move(chests));
}
int SomePiece() {
    auto pieces = PieceType::GetIdsByFilter(Normal | Simple, Fake);
    std::erase_if(pieces, [](int piece) {
        const auto chain = Chains().GetChain(piece);
        return chain.size() < 3 || chain[2] != piece;
    });
    return DrawUseful(std::move(pieces));
}
int SomeFruit() {
    const auto levels = GameData<LevelsDataManager>();
    auto fruits = levels ? levels->Current().ResourcesWeights : std::vector<ItemWeight>();
    std::erase_if(fruits, [](const auto& fruit) {
        return !CodexService::IsPieceUnlocked(Chains().GetPrevious(PieceType::Parse(fruit.Uid)));
    });
    const auto* drawn = ItemWeight::GetRandomItem(fruits);
    return drawn ? PieceType::Parse(drawn->Uid) : PieceType::None;
}
// Chooses one of the portraits whose parts can be found in trees and chests now. Returns the lowest part of that
// portrait.
int SomePortrait() {
    OrderedMap<int, int> drawn;
    if (const auto parts = FindSequence(CharactersDataManager::PieceKey))
        parts->GetNextDictAndCheckIgnore(1, drawn, [](int piece) { return PieceType::Is(piece, Artifact); });
    return drawn.empty() ? +PieceType::None : Chains().GetFirst(drawn.begin()->first);
}

// Replaces a reward by a useful one of the same kind. Returns it unchanged if nothing useful is found, or if its kind
// isn't in `kStandFor`.
CurrencyPair UsefulReward(const CurrencyPair& reward) {
    constexpr std::pair<PieceTypeFilter, int (*)()> kStandFor[] = {
        {Chest, SomeChest}, {Normal, SomePiece}, {Ingredient, SomeFruit}, {Artifact, SomePortrait}};
    const auto& def = PieceType::GetDefById(PieceType::Parse(reward.Currency));
    for (const auto& [kind, draw] : kStandFor)
        if (def.Is(kind)) {
            const int piece = draw();
            return piece == PieceType::None ? reward : CurrencyPair{PieceType::Parse(piece), reward.Amount};
        }
    return reward;
}
}  // namespace

AdGifts::AdGifts() {
    auto table = HybridConfigDataMapper("configs/advertising.data").LoadData<std::vector<AdDef>>();
    if (!table) LogBook::Warning("AdGifts: " + table.error());
    for (auto& def : std::move(table).value_or(std::vector<AdDef>())) groups_[def.Uid].push_back(std::move(def));
}
std::vector<FireflyGift> AdGifts::Current() {
    const auto islanders = GameData<CharactersDataManager>();
    const auto asleep = islanders ? islanders->GetLockedCharacters().size() : 0;
    if (!current_.empty() && asleep_ == asleep) return current_;
    current_.clear();
    asleep_ = asleep;
    for (const auto& [uid, group] : groups_) {
        auto all = group;
        if (asleep == 0)
            std::erase_if(all,
                          [](const AdDef& def) { return PieceType::Parse(def.Reward.Currency) == PieceType::NPC_B1; });
        if (all.empty()) continue;
        const auto& gift = Random::Shared().OneOf(all);
        current_.push_back({UsefulReward(gift.Reward), gift.Description});
    }
    Random::Shared().Shuffle(current_);
    return current_;
}
