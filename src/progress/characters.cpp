#include "progress/characters.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "core/lessons.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "pieces/match_definition.h"
#include "progress/codex.h"

namespace {
constexpr std::size_t kAhead = 3;  // Only portraits of the next three islanders are given out.

// An entry of the table names a piece, or a part of a portrait by its number: "2" is the second part. Returns this
// number, or null if the entry names a piece.
std::optional<int> PartOf(const ItemWeight& weight) { return ReadInt(weight.Uid); }

void Append(const std::vector<ItemWeight>& weights, const std::vector<int>& chain, bool parts,
            std::vector<ItemWeight>& to) {
    for (const auto& weight : weights) {
        const auto part = PartOf(weight);
        if (part && !parts) continue;
        auto name = weight.Uid;
        if (part) {
            const bool real = *part >= 1 && *part <= static_cast<int>(chain.size());
            // Give coins instead if the portrait has fewer parts, or if no islander is left for this row of the table.
            name = PieceType::Parse(real ? chain[*part - 1] : static_cast<int>(PieceType::Soft1));
        }
        if (!CharactersDataManager::AreRedCapsKnown() &&
            New<MatchDefinitionComponent>()->GetLast(PieceType::Parse(name)) == PieceType::Boost_WR)
            continue;
        to.push_back({name, weight.WeightCurrent()});
    }
}
}  // namespace

bool CharactersDataManager::AreRedCapsKnown() { return TutorialProgressService::IsCompeted(Lesson::Helper); }

int CharactersDataManager::PortraitCasketType() {
    const auto islanders = GameData<CharactersDataManager>();
    return islanders && islanders->GetLockedCharacters().empty() ? PieceType::CH2_TR : PieceType::CH_NPC;
}

std::string CharactersDataManager::ChestKey() {
    return std::string(PieceKey) + "_" + PieceType::Parse(PieceType::CH_NPC);
}

void CharactersDataManager::OnRegisterEntity(ECSEntity& entity) {
    SequenceData::OnRegisterEntity(entity);
    if (const auto codex = Hub()->GetComponent<CodexDataManager>())
        codex->OnNewItemUnlocked.Connect(this, &CharactersDataManager::UnlockNewCharacter);
}

void CharactersDataManager::Reload() {
    SequenceData::Reload();
    auto loaded = HybridConfigDataMapper("configs/characters.data").LoadData<std::vector<CharacterDef>>();
    if (!loaded) return LogBook::Error(loaded.error());
    defs_ = *std::move(loaded);
    for (auto& def : defs_)
        for (auto* weights : {&def.PieceWeights, &def.ChestWeights})
            std::erase_if(*weights, [](auto& weight) { return weight.WeightCurrent() <= 0; });
    const auto codex = Hub()->GetComponent<CodexDataManager>();
    locked_ = GetCharactersUnlockChain();
    std::erase_if(locked_, [&](int id) { return id == PieceType::NPC_A || !codex || codex->IsPieceUnlocked(id); });
    UpdateSequence();
    AddSequence(std::string(PieceKey), pieces_);
    AddSequence(ChestKey(), chests_);
}

std::vector<int> CharactersDataManager::GetCharactersUnlockChain() const {
    return PieceType::GetIdsByFilter(PieceTypeFilter::Character, PieceTypeFilter::Ignore);
}
std::vector<int> CharactersDataManager::GetUnLockedCharacters() const {
    auto awake = GetCharactersUnlockChain();
    std::erase_if(awake, [this](int id) { return Holds(locked_, id); });
    std::ranges::reverse(awake);
    return awake;
}
int CharactersDataManager::GetNextLockedCharacter(int offset) const {
    const auto chain = GetCharactersUnlockChain();
    if (chain.empty()) return PieceType::None;
    const auto awake = GetUnLockedCharacters();
    if (awake.empty()) return chain.front();
    const auto last = std::ranges::find(chain, awake.front()) - chain.begin();
    return chain[std::clamp<std::ptrdiff_t>(last + offset, 0, std::ssize(chain) - 1)];
}

void CharactersDataManager::UpdateSequence() {
    const std::size_t count = std::min(kAhead, locked_.size());
    // True if an islander between the next two is already awake. If so, only parts of the next islander's portrait are
    // given out.
    const bool gap = count > 1 && locked_[1] != locked_[0] + 100;
    const auto chains = New<MatchDefinitionComponent>();
    pieces_.clear(), chests_.clear();
    for (std::size_t i = 0; i < defs_.size(); ++i) {
        const auto chain = i < count ? chains->GetChain(locked_[i]) : std::vector<int>();
        Append(defs_[i].PieceWeights, chain, !gap || i == 0, pieces_);
        Append(defs_[i].ChestWeights, chain, !gap || i == 0, chests_);
    }
}

void CharactersDataManager::UnlockNewCharacter(int id) {
    if (std::erase(locked_, id) == 0 && id != PieceType::Boost_WR) return;
    UpdateSequence();
    if (const auto pieces = GetSequence(PieceKey)) pieces->Reinit(pieces_);
    if (const auto chests = GetSequence(ChestKey())) chests->Reinit(chests_);
    OnUpdateSequence(id);
}
