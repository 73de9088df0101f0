#include "progress/codex.h"
#include <gmock/gmock.h>
#include "board/piece_type.h"
#include "core/lessons.h"
#include "engine/base/json.h"
#include "pieces/pieces_data_manager.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"
#include "progress/characters.h"
#include "progress/codex_content.h"

using namespace PieceType;
using testing::ElementsAre;
using enum CodexItemState;

namespace {
// The Book of Things of a player, with the game's own pieces.
struct Book : testing::Test {
    explicit Book(std::shared_ptr<UserProfile> player = DefaultProfileBuilder::Create()) { Open(std::move(player)); }
    void Open(std::shared_ptr<UserProfile> player) {
        PieceType::Init();
        profile = std::move(player);
        const auto hub = New<GameDataManager>();
        GameDataService::SetManager(hub);
        hub->Profile = profile;
        hub->Add<PiecesDataManager>();
        codex = hub->Add<CodexDataManager>();
        characters = hub->Add<CharactersDataManager>();
    }
    void SaveAndOpen() {
        profile->SetAllowDataCollect(true);
        profile->Collect();
        Json saved;
        WriteRecord(*profile, saved);
        const auto read = New<UserProfile>();
        ASSERT_TRUE(ReadRecord(saved, *read));
        Open(read);
    }
    std::vector<CodexItemState> Row(int piece) const {
        std::vector<CodexItemState> states;
        for (auto& item : GetCodexItemsForChain(*codex, codex->Chains().GetChain(piece))) states.push_back(item.State);
        return states;
    }
    // The pieces that trees, chests and video ads choose from at present: mostly parts of the next portraits.
    std::vector<std::string> Drawn() const {
        std::vector<std::string> names;
        for (auto& weight : characters->GetSequence("Character")->GetLine()) names.push_back(weight.Uid);
        return names;
    }
    std::shared_ptr<UserProfile> profile;
    Handle<CodexDataManager> codex;
    Handle<CharactersDataManager> characters;
};
}  // namespace

TEST_F(Book, RemembersFoundPiecesAndUnclaimedRewards) {
    EXPECT_TRUE(codex->IsPieceUnlocked(PR_C1)) << "everybody has seen strawberries";
    EXPECT_FALSE(codex->IsPieceUnlocked(A1));
    for (const int hidden : std::initializer_list<int>{A3Fake, Fog, OB_PR_A + 300, MN_A, E3_AR})
        EXPECT_TRUE(codex->IsPieceUnlocked(hidden) && !codex->OnPieceBuilded(hidden)) << hidden;

    std::vector<int> built, found;
    codex->OnBuilt.Connect(codex.Get(), [&](int id) { built.push_back(id); });
    codex->OnNewItemUnlocked.Connect(codex.Get(), [&](int id) { found.push_back(id); });
    EXPECT_TRUE(codex->OnPieceBuilded(A1));
    EXPECT_FALSE(codex->OnPieceBuilded(A1));
    EXPECT_TRUE(codex->OnPieceBuilded(A3));
    EXPECT_THAT(built, ElementsAre(A1, A1, A3));
    EXPECT_THAT(found, ElementsAre(A1, A3));
    EXPECT_THAT(Row(A1), ElementsAre(PendingReward, PartLock, PendingReward, PartLock, FullLock, FullLock, FullLock,
                                     FullLock, FullLock));

    int claimed = 0;
    codex->OnPieceRewardClaimed.Connect(codex.Get(), [&] { ++claimed; });
    EXPECT_TRUE(codex->ClaimRewardForPiece(A1));
    EXPECT_FALSE(codex->ClaimRewardForPiece(A1)) << "one find, one gift";
    EXPECT_FALSE(codex->ClaimRewardForPiece(A2)) << "not found yet";
    EXPECT_EQ(claimed, 1);
    EXPECT_EQ(codex->State(), CodexState::PendingReward);
    SaveAndOpen();
    EXPECT_EQ(codex->State(), CodexState::PendingReward);
    EXPECT_THAT(Row(A1), testing::Contains(Unlocked).Times(1));
    codex->ClaimRewardForPiece(A3);
    EXPECT_EQ(codex->State(), CodexState::Normal);
}

TEST_F(Book, ShowsNoPendingRewardForPiecesWithoutReward) {
    codex->OnPieceBuilded(Mana1);
    EXPECT_EQ(codex->State(), CodexState::Normal);
    codex->OnPieceBuilded(A1);
    EXPECT_EQ(codex->State(), CodexState::PendingReward);
    codex->ClaimRewardForPiece(A1);
    EXPECT_EQ(codex->State(), CodexState::Normal);
}

TEST_F(Book, KeepsItsSavedDataIfItWasntLoaded) {
    codex->OnPieceBuilded(A1);
    SaveAndOpen();
    GameDataService::Current()->Remove<CodexDataManager>();
    SaveAndOpen();
    EXPECT_TRUE(codex->IsPieceUnlocked(A1));

    CodexChainState state;
    EXPECT_TRUE(state.Deserialize("5:1;6:0;"));
    EXPECT_THAT(state.Unlocked, ElementsAre(5, 6));
    EXPECT_THAT(state.PendingReward, ElementsAre(5));
    EXPECT_EQ(state.Serialize(), "5:1;6:0;");
    EXPECT_FALSE(CodexChainState().Deserialize("5"));
}

// An islander's chain has ten portrait parts and the islander. The book shows six of them at a time.
TEST_F(Book, ShowsThePartsOfAPortraitNearTheLatestFind) {
    constexpr int part = NPC_I1 - 1;
    EXPECT_EQ(codex->GetCharChainStartIndex(NPC_I), 0);
    for (int i = 1; i <= 5; ++i) codex->OnPieceBuilded(part + i);
    EXPECT_EQ(codex->GetCharChainStartIndex(NPC_I), 1);
    codex->OnPieceBuilded(part + 8);
    EXPECT_EQ(codex->GetCharChainStartIndex(NPC_I), 4);
    EXPECT_THAT(codex->GetChainState(NPC_I1)->PendingReward, ElementsAre(part + 5, part + 8))
        << "hidden gifts are gone";
    EXPECT_TRUE(codex->GetCodexContent()->TabDefs.front().PendingReward);

    codex->OnPieceBuilded(NPC_I);
    EXPECT_THAT(codex->GetChainState(NPC_I1)->PendingReward, ElementsAre(NPC_I));
}

TEST_F(Book, HasAllPagesAndCanShowPartOfAChainAroundAPiece) {
    const auto before = codex->GetCodexContent();
    ASSERT_EQ(before->TabDefs.size(), 7u);
    std::vector<std::size_t> rows;
    for (auto& tab : before->TabDefs) rows.push_back(tab.ChainDefs.size());
    EXPECT_THAT(rows, ElementsAre(1, 13, 11, 13, 15, 7, 0));
    for (auto& tab : before->TabDefs)
        for (auto& chain : tab.ChainDefs) EXPECT_FALSE(chain.ItemDefs.empty()) << chain.Name;

    codex->OnPieceBuilded(SN_A1);
    codex->OnPieceBuilded(A3);
    const auto after = codex->GetCodexContent();
    EXPECT_GT(after->InstanceId, before->InstanceId);
    EXPECT_EQ(after->TabDefs.back().ChainDefs.size(), 1u);

    const CodexChainLook quest{true, false, true};
    const auto pieces = [](const std::vector<CodexItemDef>& items) {
        std::vector<int> ids;
        for (auto& item : items) ids.push_back(item.Piece);
        return ids;
    };
    EXPECT_THAT(pieces(GetCodexItemsForChainAndFocus(*codex, A4, 3, quest)), ElementsAre(A3, A4, A5));
    EXPECT_THAT(pieces(GetCodexItemsForChainAndFocus(*codex, AM, 3, quest)), ElementsAre(A7, A8, AM));
    EXPECT_EQ(GetCodexItemsForChainAndFocus(*codex, A3, kWholeChain, quest)[2].State, Highlighted);
    EXPECT_THAT(pieces(GetCodexItemsForChainStartingFrom(*codex, A1, 7, 0, 3, {})), ElementsAre(A7, A8, AM));
    EXPECT_THAT(pieces(GetCodexItemsForChainStartingFrom(*codex, A1, 1, 6, 9, {})), ElementsAre(A1, A2, A3));
}

TEST_F(Book, GivesPortraitPartsOfIslandersWhoStillSleep) {
    EXPECT_EQ(characters->GetNextLockedCharacter(1), NPC_B);
    EXPECT_THAT(Drawn(), ElementsAre("NPC_B1", "NPC_B2", "NPC_B3", "Boost_WR1", "NPC_C1", "NPC_D1"));

    std::vector<int> woke;
    characters->OnUpdateSequence.Connect(characters.Get(), [&](int id) { woke.push_back(id); });
    codex->OnPieceBuilded(NPC_C);  // Islander C wakes before B, against the usual order.
    EXPECT_THAT(Drawn(), ElementsAre("NPC_B1", "NPC_B2", "NPC_B3", "Boost_WR1"));
    codex->OnPieceBuilded(NPC_B);
    codex->OnPieceBuilded(A1);
    EXPECT_THAT(woke, ElementsAre(NPC_C, NPC_B));
    EXPECT_EQ(characters->GetNextLockedCharacter(1), NPC_D);
    EXPECT_THAT(characters->GetUnLockedCharacters(), ElementsAre(NPC_C, NPC_B, NPC_A));

    for (const int id : characters->GetCharactersUnlockChain()) codex->OnPieceBuilded(id);
    EXPECT_THAT(Drawn(), ElementsAre("Soft1", "Soft1", "Soft1", "Boost_WR1", "Soft1", "Soft1"));
}

TEST_F(Book, GivesRedCapsOnlyAfterTheirLesson) {
    struct Lessons : ITutorialProgress {
        bool known = false;
        bool IsCompeted(int) const override { return known; }
        bool IsStarted(int) const override { return true; }
    };
    const auto lessons = New<Lessons>();
    TutorialProgressService::SetManager(lessons);
    Open(DefaultProfileBuilder::Create());
    EXPECT_THAT(Drawn(), ElementsAre("NPC_B1", "NPC_B2", "NPC_B3", "NPC_C1", "NPC_D1"));
    lessons->known = true;
    characters->UnlockNewCharacter(Boost_WR);
    EXPECT_THAT(Drawn(), testing::Contains("Boost_WR1"));
}
