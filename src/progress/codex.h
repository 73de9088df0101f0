// The Book of Things: which types of pieces the player has found, and which of their gifts are still unclaimed.
//
// Types that the book doesn't list, such as trees, mines, fogs and building sites, always count as found. If the book's
// table can't be loaded, all types count as found.
#pragma once
#include <memory>
#include <optional>
#include "core/game_data.h"
#include "pieces/match_definition.h"
#include "progress/codex_save.h"

struct CodexContent;
class EarnedRewards;
class PieceFlyerComponent;

class CodexDataManager : public Component<CodexDataManager, DataManager> {
public:
    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    bool IsLoaded() const { return items_.has_value(); }
    // Adds pieces to the book as soon as the player can reach them on the board of `flyer`.
    void Watch(PieceFlyerComponent& flyer);

    bool IsPieceUnlocked(int id) const;
    bool IsHidedFromCodex(int id) const;

    // Call when the player can reach a piece. If its type is new, adds the type and its gift to the book and returns
    // true.
    bool OnPieceBuilded(int id);
    void UnlockPiece(int id, bool isAddReward);
    // Claims the gift for a piece. The returned object can animate the gift. Null if there is no unclaimed gift.
    std::shared_ptr<EarnedRewards> ClaimRewardForPiece(int id);

    Signal<int> OnBuilt;  // Raised by each call of OnPieceBuilded(), before the book changes.
    Signal<int> OnNewItemUnlocked, OnPieceRewardClaimed;

    CodexState State() const { return state_; }  // Whether there are unclaimed gifts.
    const CodexStates& Items() const;
    const CodexChainState* GetChainState(int firstId) const;
    bool IsAnyPieceUnlockedInChain(const std::vector<int>& chain) const;
    bool IsAnyPendingRewardInChain(const std::vector<int>& chain) const;
    bool IsAnyPendingRewardForCharChain(int charId) const;
    // The book shows only six parts of an islander's portrait. Returns the index of the first of these parts.
    int GetCharChainStartIndex(int charId) const;
    const MatchDefinitionComponent& Chains() const { return *chains_; }

    // The pages of the book as they are now. Later changes don't affect the returned object.
    std::shared_ptr<const CodexContent> GetCodexContent() const;

private:
    CodexChainState* StateOf(int id);
    void ForgetPartsOf(int character);
    void ForgetHiddenParts(int part);
    void ValidateCodexState();
    std::shared_ptr<MatchDefinitionComponent> chains_ = New<MatchDefinitionComponent>();
    std::optional<CodexStates> items_;
    CodexState state_ = CodexState::Normal;
    mutable std::shared_ptr<const CodexContent> content_;
};
