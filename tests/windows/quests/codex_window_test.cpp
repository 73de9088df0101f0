// Tests the Book of Things in the running game, by tapping its buttons.
#include <gtest/gtest.h>
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "ui/tabs.h"
#include "windows/quests/codex_item.h"

namespace {
CodexItemView* ItemOf(const Window& book, int piece) {
    for (auto* item : book.Owner()->AllBelow<CodexItemView>())
        if (item->Item().Piece == piece) return item;
    return nullptr;
}

TEST(CodexWindow, ScrollsToANewFindAndGivesItsGiftOnce) {
    Drawing::screen = {1920, 1080};
    OpenGame();
    const auto codex = GameData<CodexDataManager>();
    constexpr int star = PieceType::M1, portrait = PieceType::NPC_B1;
    ASSERT_EQ(codex->State(), CodexState::Normal) << "what lay there from the start is no find";
    const auto* mark = UIService::Current()
                           ->GetShowed("MainWindow")
                           ->Owner()
                           ->Find("rightButtonsCanvasGroups/codexBaseButton/face/exclamationMark");
    codex->OnPieceBuilded(PieceType::Hard1);
    EXPECT_FALSE(mark->IsActive()) << "no gift for crystals";
    codex->OnPieceBuilded(star);
    EXPECT_TRUE(mark->IsActive());

    const auto book = UIService::Current()->ShowWindow("CodexWindow");
    Wait(2.5);
    auto* tabs = book->Owner()->GetBelow<Tabs>();
    EXPECT_EQ(tabs->Opened(), static_cast<int>(CodexTabName::Main));
    auto* gift = ItemOf(*book, star);
    ASSERT_TRUE(gift) << "the last chain, scrolled to";
    const auto bonus = GetPieceDef(star)->UnlockBonus.at(0);
    const int before = CurrencyHelper::Balance(bonus.Currency);
    for (int tap = 0; tap < 2; ++tap) Tap(*gift->Owner()), Wait(0.1);
    Wait(2);
    EXPECT_EQ(CurrencyHelper::Balance(bonus.Currency), before + bonus.Amount);
    EXPECT_FALSE(mark->IsActive());

    // The gift for a part of a portrait is on the card of its islander.
    codex->OnPieceBuilded(portrait);
    tabs->Open(static_cast<int>(CodexTabName::Characters));
    Wait(0.5);
    auto* part = ItemOf(*book, portrait);
    ASSERT_TRUE(part);
    Tap(*part->Owner());
    Wait(0.1);
    EXPECT_EQ(codex->State(), CodexState::Normal);

    auto* list = book->Owner()->Find("panel/content/inset/list")->Get<ScrollView>();
    tabs->Open(static_cast<int>(CodexTabName::Main));
    list->SetPosition({0, 0.4F});
    tabs->Open(static_cast<int>(CodexTabName::Chests));
    tabs->Open(static_cast<int>(CodexTabName::Main));
    EXPECT_NEAR(list->Position().y, 0.4, 0.01) << "as she left it";
    book->Close();
    Wait(1);
}
}  // namespace
