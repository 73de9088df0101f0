#include "progress/codex.h"
#include "board/piece.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/codex.h"
#include "core/data_mapper.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "pieces/pieces_data_manager.h"
#include "profile/user_profile.h"
#include "progress/codex_content.h"

namespace {
constexpr int CHAR_CHAIN_VISIBLE_COUNT = 6, CHAR_CHAIN_VISIBLE_ITEMS_AFTER_LAST_UNLOCKED = 2;

// Lets modules below this one ask which pieces the player has found.
class KnownPieces : public ICodex {
public:
    explicit KnownPieces(Handle<const CodexDataManager> codex) : codex_(std::move(codex)) {}
    bool IsPieceUnlocked(int pieceType) const override { return codex_ && codex_->IsPieceUnlocked(pieceType); }

private:
    Handle<const CodexDataManager> codex_;
};

}  // namespace

void CodexDataManager::OnRegisterEntity(ECSEntity& entity) {
    DataManager::OnRegisterEntity(entity);
    if (GameDataService::Current().Get() == &entity) CodexService::SetManager(New<KnownPieces>(this));
}

void CodexDataManager::Watch(PieceFlyerComponent& flyer) {
    flyer.OnReached.Connect(
        this, [this](Piece& piece, BoardPosition, std::string_view) { OnPieceBuilded(piece.PieceType()); });
}

void CodexDataManager::Reload() {
    items_.reset(), content_.reset();
    state_ = CodexState::Normal;
    auto loaded = HybridConfigDataMapper("configs/codex.data").LoadData<CodexStates>();
    if (!loaded) return LogBook::Error(loaded.error());
    const auto save = Hub()->Profile ? Hub()->Profile->GetComponent<CodexSaveComponent>() : nullptr;
    if (save && !save->Data.empty()) {
        items_.emplace(save->Data);
        state_ = save->State;
        return;
    }
    items_ = *std::move(loaded);
    for (const int id : {PieceType::Empty, PieceType::None}) UnlockPiece(id, false);
}

bool CodexDataManager::IsHidedFromCodex(int id) const {
    using namespace PieceType;
    constexpr int kHidden[] = {Fog,    Mist,          LockedEmpty, CH_Free, SN_CH_A_Free, SN_CH_B_Free, SN_CH_B_Rich,
                               CH_NPC, IslandEnergy1, Infinity1,   Worker1, E1_AR,        E2_AR,        E3_AR};
    if (Holds(kHidden, id)) return true;
    using enum PieceTypeFilter;
    const auto& type = GetDefById(id);
    return type.Is(Fake) || type.Is(Tree) || type.Is(Mine) || type.Is(OrderPiece) || type.Is(Obstacle | Garden);
}
bool CodexDataManager::IsPieceUnlocked(int id) const {
    if (IsHidedFromCodex(id) || !items_) return true;
    const auto* state = GetChainState(chains_->GetFirst(id));
    return state && Holds(state->Unlocked, id);
}

const CodexStates& CodexDataManager::Items() const {
    static const CodexStates none;
    return items_ ? *items_ : none;
}
const CodexChainState* CodexDataManager::GetChainState(int firstId) const {
    const auto found = Items().find(firstId);
    return found == Items().end() ? nullptr : &found->second;
}
CodexChainState* CodexDataManager::StateOf(int id) {
    return const_cast<CodexChainState*>(GetChainState(chains_->GetFirst(id)));
}

bool CodexDataManager::OnPieceBuilded(int id) {
    OnBuilt(id);
    if (IsPieceUnlocked(id)) return false;
    UnlockPiece(id, true);
    AnalyticsService::Current()->SendFound(PieceType::Parse(id), PieceType::Is(id, PieceTypeFilter::Character));
    OnNewItemUnlocked(id);
    return true;
}

void CodexDataManager::UnlockPiece(int id, bool isAddReward) {
    if (!items_) return;
    auto& state = (*items_)[chains_->GetFirst(id)];
    if (!Holds(state.Unlocked, id)) {
        state.Unlocked.push_back(id);
        if (isAddReward) {
            state.PendingReward.push_back(id);
            state_ = CodexState::PendingReward;
        }
    }
    if (PieceType::Is(id, PieceTypeFilter::Character)) ForgetPartsOf(id);
    ForgetHiddenParts(id);
    ValidateCodexState();
    MarkUnsaved();
}

// Removes unclaimed gifts for parts of an islander's portrait. Once the islander is awake, the book doesn't show the
// parts any more, so the player couldn't claim them.
void CodexDataManager::ForgetPartsOf(int character) {
    auto* state = StateOf(character);
    if (!state) return;
    const auto chain = chains_->GetChain(character);
    std::erase_if(state->PendingReward, [&](int part) { return part != character && Holds(chain, part); });
}
// Removes gifts that the player can't claim: the book shows only six parts of a portrait.
void CodexDataManager::ForgetHiddenParts(int part) {
    const auto chain = chains_->GetChain(part);
    const int last = static_cast<int>(chain.size()) - 1;
    if (last < 1 || !PieceType::Is(chain.back(), PieceTypeFilter::Character)) return;
    auto* state = StateOf(part);
    if (!state) return;
    const int start = GetCharChainStartIndex(chain.back());
    for (int i = 0; i < start && i + CHAR_CHAIN_VISIBLE_COUNT <= last; ++i) std::erase(state->PendingReward, chain[i]);
}

int CodexDataManager::GetCharChainStartIndex(int charId) const {
    auto parts = chains_->GetChain(charId);
    if (!parts.empty()) parts.pop_back();
    int last = static_cast<int>(parts.size()) - 1;
    if (last < CHAR_CHAIN_VISIBLE_COUNT) return 0;
    while (last >= 0 && !IsPieceUnlocked(parts[last])) --last;
    return std::max(0, last + 1 + CHAR_CHAIN_VISIBLE_ITEMS_AFTER_LAST_UNLOCKED - CHAR_CHAIN_VISIBLE_COUNT);
}

bool CodexDataManager::IsAnyPieceUnlockedInChain(const std::vector<int>& chain) const {
    return std::ranges::any_of(chain, [this](int id) { return IsPieceUnlocked(id); });
}
bool CodexDataManager::IsAnyPendingRewardInChain(const std::vector<int>& chain) const {
    const auto* state = chain.empty() ? nullptr : GetChainState(chain.front());
    return state && std::ranges::any_of(chain, [state](int id) { return Holds(state->PendingReward, id); });
}
bool CodexDataManager::IsAnyPendingRewardForCharChain(int charId) const {
    return IsAnyPendingRewardInChain(chains_->GetChain(charId));
}

std::shared_ptr<EarnedRewards> CodexDataManager::ClaimRewardForPiece(int id) {
    auto* state = StateOf(id);
    if (!state || std::erase(state->PendingReward, id) == 0) return nullptr;
    const auto* def = GetPieceDef(id);
    auto gift = CurrencyHelper::Grant(def ? def->UnlockBonus : std::vector<CurrencyPair>());
    MarkUnsaved();
    ValidateCodexState();
    OnPieceRewardClaimed(id);
    return gift;
}

void CodexDataManager::ValidateCodexState() {
    content_.reset();
    if (state_ == CodexState::Normal) return;
    // UnlockPiece() sets PendingReward for each new piece, even if the piece has no gift. So check whether the pages of
    // the book really show a gift.
    if (!GetCodexContent()->PendingReward()) state_ = CodexState::Normal;
}

std::shared_ptr<const CodexContent> CodexDataManager::GetCodexContent() const {
    if (!content_) content_ = std::make_shared<const CodexContent>(CodexContent::Build(*this));
    return content_;
}
