// Much of what the player sees isn't saved: each start of the game works it out again. The result must be the same as
// in the game that ran before. So this test restarts the game while many things are in progress, and compares what is
// visible before and after.
#include <fmt/ranges.h>
#include <gtest/gtest.h>
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/pathfind_locker.h"
#include "core/currency.h"
#include "engine/draw/sprites.h"
#include "engine/system/resources.h"
#include "merge/basic_actions.h"
#include "progress/codex.h"
#include "quests/quest_save.h"
#include "robot/player.h"
#include "support/lessons.h"
#include "ui/lockable_button.h"
#include "views/view_definition.h"

namespace {
using Sights = std::multiset<std::string>;  // One line for each visible thing.

std::string PicturesIn(const SceneObject& view) {
    std::string names;
    for (const auto* part : view.AllBelow<SpriteRenderer>())
        if (part->GetSprite()) names += " " + part->GetSprite()->name;
    return names;
}
std::string Describe(const Piece& piece) {
    const auto& board = *piece.Board();
    const auto at = piece.CachedPosition();
    auto line = PieceType::Parse(piece.PieceType()) + " at " + at.ToString() + ":";
    if (const auto view = piece.ActorView()) line += PicturesIn(*view->Owner());
    if (board.BoardLogic()->IsLockedCell(at)) line += ", locked";
    if (!board.PathfindLocker()->HasPath(piece)) line += ", no path because of";
    std::set<std::string> walls;
    for (const auto& wall : board.PathfindLocker()->GetBlockPathPositions(piece)) walls.insert(" " + wall.ToString());
    for (const auto& wall : walls) line += wall;
    if (const auto panels = piece.GetComponent<ViewDefinitionComponent>())
        for (const auto& panel : panels->GetShowedViews())
            if (dynamic_cast<WarningBaseView*>(panel.Get())) line += ", " + panel->Owner()->name;
    return line;
}
Sights LookAround() {
    Sights all;
    for (const auto& [at, piece] : FirstBoard()->BoardLogic()->BoardEntities())
        if (piece->CachedPosition() == at && piece->PieceType() != PieceType::Empty) all.insert(Describe(*piece));
    for (const auto* view : FirstBoard()->GetComponent<BoardRenderer>()->ViewRoot().AllBelow<PieceBoardElementView>())
        if (!view->ShownPiece()) all.insert("under a fog:" + PicturesIn(*view->Owner()));
    for (const char* window : {"MainWindow", "ResourcePanelWindow"})
        for (const auto* button : UIService::Current()->GetShowed(window)->Owner()->AllBelow<Button>()) {
            const auto* lock = dynamic_cast<const LockableButton*>(button);
            all.insert(fmt::format("{}: {} of {}{}", window, button->Owner()->name, button->Owner()->Parent()->name,
                                   lock && lock->IsLocked() ? ", locked" : ""));
        }
    return all;
}

// A red-cap is surrounded by three trees and a fog. The player pays for this fog, and clears trees elsewhere. A second
// fog covers more trees of the type that the player clears.
std::shared_ptr<UserProfile> Island() {
    using namespace PieceType;
    const TaughtPlayer player{.Pieces = {{NPC_A, {{19, 13, 1}}},
                                         {OB3_A, {{22, 12, 1}, {24, 15, 1}}},
                                         {Boost_WR, {{28, 13, 1}}},
                                         {OB9_M, {{27, 13, 1}, {28, 12, 1}, {28, 14, 1}}}},
                              .Lesson = Lesson::ExtraBuilder,
                              .Level = 9};
    const auto profile = player.Profile();
    std::erase(*profile->GetComponent<TutorialSaveComponent>()->Complete, Lesson::Buttons);
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds({"Fog 1_1", "Fog 2_1", "Fog 5_1", "Fog 8_1"});
    profile->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"2_ClearFog"};
    profile->GetStorageItem(Currency::Energy).Amount = 1000;
    profile->GetStorageItem(Currency::Mana).Amount = 78;
    return profile;
}
void Pass(double seconds) {  // Closes all windows that open.
    for (; seconds > 0; seconds -= 1 / 30.0) {
        DeviceClock::Step(TimeSpan::Of(1 / 30.0));
        Frame::Step(1 / 30.0);
        if (const auto ui = UIService::Current(); ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
    }
}

TEST(Restart, ShowsTheSamePiecesPanelsAndButtonsAsBefore) {
    Sprites::Load(Resources::Find("pictures/pictures.tsv")->parent_path());
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    // With this seed, the player takes the rewards of a tree before its builder has left.
    Random::Shared() = Random(3);
    TutorialDataManager::IsEnabled = true;
    BeginGame(Island());
    RunUntilOpen(true);
    Player player;
    player.Play(75);
    EXPECT_EQ(player.Stuck(), "");

    // The player has cooked the first cupcake, so another fog lacks only its price, which the player can't pay. Both
    // builders begin long work, and a third site waits for a builder.
    CurrencyHelper::Spend({Currency::Mana, CurrencyHelper::Balance(Currency::Mana)});
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::RC_I);
    const auto sites = FirstBoard()->BoardLogic()->EmptyCellsFinder()->FindNear({20, 13, 1}, 3);
    for (const auto& site : sites)
        FirstBoard()->ActionExecutor()->AddAction(New<CreatePieceAtAction>(PieceType::A8Fake, site));
    Pass(8);
    LessonIsland::Build(sites[0]);
    LessonIsland::Build(sites[1]);
    Pass(5);
    // Without energy, the game doesn't offer the third builder again.
    CurrencyHelper::Spend({Currency::Energy, CurrencyHelper::Balance(Currency::Energy)});
    const auto before = LookAround();
    player.Leave(0);
    Pass(5);
    const auto after = LookAround();

    std::vector<std::string> gone, come;
    std::ranges::set_difference(before, after, std::back_inserter(gone));
    std::ranges::set_difference(after, before, std::back_inserter(come));
    EXPECT_TRUE(gone.empty() && come.empty()) << fmt::format("only before the restart\n  {}\nonly after it\n  {}",
                                                             fmt::join(gone, "\n  "), fmt::join(come, "\n  "));
    Sprites::Clear();
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}
}  // namespace
