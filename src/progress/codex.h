// The Book of Things: which pieces the player has found, and which finds still have a gift waiting.
// Trees, mines, fogs, building sites and the like stand in no book: they count as known. So does everything while the
// book can't be read.
#pragma once
#include <memory>
#include <optional>
#include "core/game_data.h"
#include "pieces/match_definition.h"
#include "progress/codex_save.h"

struct CodexContent;
class Earned;
class PieceFlyerComponent;

class CodexDataManager : public Component<CodexDataManager, DataManager> {
public:
    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    bool IsLoaded() const { return items_.has_value(); }
    void Watch(PieceFlyerComponent& flyer);  // writes in what comes within reach on a board

    bool IsPieceUnlocked(int id) const;
    bool IsHidedFromCodex(int id) const;

    // A piece stands within reach. True when the book had none like it: then it is written in, with its gift.
    bool OnPieceBuilded(int id);
    void UnlockPiece(int id, bool isAddReward);
    // Gives the gift of a find, to be shown; none when there is none, or no more.
    std::shared_ptr<Earned> ClaimRewardForPiece(int id);

    Signal<int> OnBuilt;  // every such piece, before the book looks at it
    Signal<int> OnNewItemUnlocked, OnPieceRewardClaimed;

    CodexState State() const { return state_; }  // does any gift wait?
    const CodexStates& Items() const;
    const CodexChainState* GetChainState(int firstId) const;
    bool IsAnyPieceUnlockedInChain(const std::vector<int>& chain) const;
    bool IsAnyPendingRewardInChain(const std::vector<int>& chain) const;
    bool IsAnyPendingRewardForCharChain(int charId) const;
    int GetCharChainStartIndex(int charId) const;  // the first portrait part shown; six are
    const MatchDefinitionComponent& Chains() const { return *chains_; }

    // The pages, as they are now; a change makes new ones.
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
