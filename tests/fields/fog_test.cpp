// Tests when the player can clear a fog, what it costs, and what is saved if the game ends while the fog opens.
#include <gmock/gmock.h>
#include <ranges>
#include "board/pathfinder.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "fields/field_def.h"
#include "fields/fog_observer.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"

namespace {
using enum PieceType::Id;

struct Fogs : testing::Test {
    Fogs() { Open(DefaultProfileBuilder::Create()); }
    void Open(std::shared_ptr<UserProfile> player) {
        game.reset();
        PurseService::SetManager(New<Purse>());
        profile = std::move(player);
        game = std::make_unique<TestField>(profile);
        Watch(1);
    }
    static void Watch(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame::Step(1 / 60.0);
    }
    static void SetBalance(std::string_view currency, int amount) {
        const int more = amount - PurseService::Current()->Balance(currency);
        if (more > 0) PurseService::Current()->MakeDeal({std::string(currency), more});
        else CurrencyHelper::Spend({std::string(currency), -more});
    }
    static Handle<FogObserver> Of(const char* uid) {
        const auto fogs = GameData<FogsDataManager>();
        const auto center = fogs->GetFogPositionByUid(uid);
        return center ? dynamic_cast<FogObserver*>(fogs->GetFogObserver(*center).Get()) : nullptr;
    }
    static Handle<BubbleView> Question(const char* uid) {
        const auto fog = Of(uid);
        const auto bubble = ViewDefinitionComponent::Of(*fog->ItsPiece()).GetView<BubbleView>(ViewType::Bubble);
        return bubble && bubble->IsShow() ? bubble : nullptr;
    }
    auto UnderFogs() const {  // The number of pieces that are visible under fogs.
        const auto views = game->board->GetComponent<BoardRenderer>()->ViewRoot().AllBelow<PieceBoardElementView>();
        return std::ranges::count_if(views, [](const auto* view) { return !view->ShownPiece(); });
    }
    int Amount(std::string_view currency) const { return profile->GetStorageItem(currency).Amount; }
    std::shared_ptr<UserProfile> profile;
    std::unique_ptr<TestField> game;
};
}  // namespace

TEST_F(Fogs, AskWhetherToClearThemOnceThePlayerHasEnoughLamplight) {
    EXPECT_TRUE(Of("Fog 1_1")->CanBeCleared());
    EXPECT_FALSE(Question("Fog 1_1")) << "no lamplight";
    SetBalance(Currency::Mana, 2);
    EXPECT_FALSE(Question("Fog 1_1"));
    SetBalance(Currency::Mana, 10);
    ASSERT_TRUE(Question("Fog 1_1"));
    Watch(1);
    SetBalance(Currency::Mana, 1);
    Watch(1);
    EXPECT_FALSE(Question("Fog 1_1"));
    SetBalance(Currency::Mana, 10);

    std::vector<std::string> cleared;
    game->board->Events().On<FogCleared>().Connect(
        Always{[&](const FogCleared& event) { cleared.push_back(event.Fog->Uid); }});
    const auto question = Question("Fog 1_1");
    question->OnClick();
    // A second tap while the bubble closes: the player must not pay again.
    question->OnClick();
    GameData<FogsDataManager>()->UpdateObservers();
    EXPECT_EQ(Amount(Currency::Mana), 7);
    EXPECT_EQ(game->TypeAt(26, 14), Fog) << "the bar fills first";
    Watch(4);
    EXPECT_THAT(cleared, testing::ElementsAre("Fog 1_1"));
    EXPECT_EQ(Amount(Currency::Coins), 5);
    EXPECT_EQ(game->TypeAt(26, 14), Worker1);
    EXPECT_EQ(game->TypeAt(28, 16), OB2_TT);
    EXPECT_EQ(game->TypeAt(27, 13), None) << "free ground, within reach";
    EXPECT_TRUE(GameData<FogsDataManager>()->IsFogCleared("Fog 1_1"));

    const auto left = game->Picture();
    Open(game->SaveAndLoad());
    EXPECT_EQ(game->Picture(), left);
    EXPECT_FALSE(Of("Fog 1_1"));
}

TEST_F(Fogs, CanBeClearedOnlyWithTheRequiredLevelPieceAndPath) {
    SetBalance(Currency::Mana, 1000);
    EXPECT_FALSE(Of("Fog 2_1")->CanBeCleared());
    SetBalance(Currency::Level, 3);
    Watch(1);
    EXPECT_TRUE(Of("Fog 2_1")->CanBeCleared());
    EXPECT_FALSE(Of("Fog 3_1")->CanBeCleared()) << "nobody has cooked yet";
    GameData<FogsDataManager>()->UpdateObservers();
    profile->Field()->GetComponent<FieldDefComponent>()->BuildPiece(RC_I);
    GameData<FogsDataManager>()->UpdateFogObserver(RC_I);
    Watch(1);
    EXPECT_TRUE(Of("Fog 3_1")->CanBeCleared());

    SetBalance(Currency::Level, 60);
    Watch(1);
    EXPECT_FALSE(Of("Fog 15_1")->CanBeReached());
    EXPECT_FALSE(Question("Fog 15_1")) << "others lie before it";
    EXPECT_FALSE(Of("Fog 34_1")->CanBeCleared()) << "closed for now";
}

TEST_F(Fogs, ShowThePiecesUnderThemOnlyIfAPathLeadsThere) {
    SetBalance(Currency::Level, 60);
    Watch(1);
    const auto seen = UnderFogs();
    EXPECT_GT(seen, 0);
    Open(game->SaveAndLoad());
    EXPECT_EQ(UnderFogs(), seen) << "as before the next start";
}

TEST_F(Fogs, OnlyOneAtATimeAsksWhetherToClearIt) {
    const auto asking = [] {
        std::vector<std::string> all;
        for (const char* uid : {"Fog 1_1", "Fog 2_1", "Fog 4_1"})
            if (Of(uid) && Question(uid)) all.emplace_back(uid);
        return all;
    };
    SetBalance(Currency::Level, 4);
    SetBalance(Currency::Mana, 1000);
    Watch(1);
    EXPECT_THAT(asking(), testing::ElementsAre("Fog 1_1")) << "the cheapest";
    game->hand->Tap({19, 20, 1});
    Watch(1);
    EXPECT_THAT(asking(), testing::ElementsAre("Fog 2_1"));
    Question("Fog 2_1")->OnClick();
    Watch(4);
    EXPECT_THAT(asking(), testing::ElementsAre("Fog 1_1")) << "once that is paid for";
    SetBalance(Currency::Mana, 1);
    Watch(1);
    EXPECT_THAT(asking(), testing::IsEmpty());
}

TEST_F(Fogs, CloseTheBubbleOfAnotherPieceWhenTapped) {
    const BoardPosition crumb{22, 16, 1}, fog{19, 20, 1};
    game->Put(A1, crumb.X, crumb.Y);
    const auto bubble = dynamic_cast<BubbleView*>(
        ViewDefinitionComponent::Of(*game->Logic().GetPieceAt(crumb)).AddView(ViewType::Bubble).Get());
    bubble->SetData("?", "ok", {});
    bubble->Change(true);
    Watch(1);
    EXPECT_TRUE(bubble->IsShow());
    game->hand->Tap(fog);
    EXPECT_FALSE(bubble->IsShow());
}

TEST_F(Fogs, OnEventIslandsOpenForFreeAtTheFirstTap) {
    const auto player = DefaultProfileBuilder::Create();
    player->ToggleField("event1");
    Open(player);
    for (const int piece : {E1_A3, E1_A4}) {
        const auto seen = UnderFogs();
        profile->Field()->GetComponent<FieldDefComponent>()->BuildPiece(piece);
        GameData<FogsDataManager>()->UpdateFogObserver(piece);
        Watch(1);
        EXPECT_GT(UnderFogs(), seen) << "also where another one asks";
    }
    const char* asks = Question("Fog 101") ? "Fog 101" : "Fog 102";
    ASSERT_TRUE(Question(asks));
    Question(asks)->OnClick();
    GameData<FogsDataManager>()->UpdateObservers();
    Watch(1);
    EXPECT_TRUE(GameData<FogsDataManager>()->IsFogCleared(asks));
}

TEST_F(Fogs, AreOpenAfterARestartIfThePlayerHasPaid) {
    for (const double seconds : {0.0, 0.3, 0.66, 0.8, 1.5}) {
        Open(DefaultProfileBuilder::Create());
        SetBalance(Currency::Mana, 5);
        Watch(1);
        Question("Fog 1_1")->OnClick();
        Watch(seconds);
        GameData<FogsDataManager>()->Finish();  // As when the player leaves the game.
        game->board->ActionExecutor()->PerformStep();
        Open(game->SaveAndLoad());
        EXPECT_EQ(Amount(Currency::Mana), 2) << seconds;
        EXPECT_EQ(Amount(Currency::Coins), 5) << seconds;
        EXPECT_EQ(game->TypeAt(26, 14), Worker1) << seconds;
        EXPECT_EQ(game->TypeAt(25, 14), Worker1) << seconds;
    }
}

TEST_F(Fogs, CanAllBeClearedInOrderAndGiveTheirPieces) {
    SetBalance(Currency::Level, 60);
    for (const auto& fog : std::vector(GameData<FogsDataManager>()->Fogs())) {
        SCOPED_TRACE(fog->Uid);
        if (!fog->IsActive) continue;
        if (fog->PieceId() != None) profile->Field()->GetComponent<FieldDefComponent>()->BuildPiece(fog->PieceId());
        ASSERT_TRUE(Of(fog->Uid.c_str())->CanBeCleared()) << "no way leads there";
        Of(fog->Uid.c_str())->Open();
        Watch(0.1);
        for (const auto& [name, cells] : fog->Pieces)
            for (const auto& cell : cells) EXPECT_EQ(game->TypeAt(cell.X, cell.Y), PieceType::Parse(name)) << name;
        for (const auto& cell : fog->Positions) EXPECT_NE(game->TypeAt(cell.X, cell.Y), Fog);
    }
    Watch(3);
    const auto left = game->Picture();
    Open(game->SaveAndLoad());
    EXPECT_EQ(game->Picture(), left);
}

TEST_F(Fogs, OpenedInTheSameFrameLeaveNoReachableCellLocked) {
    std::vector<Handle<FogObserver>> first;
    for (const auto& fog : GameData<FogsDataManager>()->Fogs())
        if (first.size() < 12) first.push_back(Of(fog->Uid.c_str()));
    for (const auto& fog : first) fog->Open();
    Watch(8);
    const auto& reached = game->board->AreaAccessController()->AvailiablePositions();
    for (const auto& at : game->CellsOf(LockedEmpty))
        EXPECT_FALSE(game->board->Pathfinder()->HasPath(at, reached, *game->Logic().GetPieceAt(at)).Found)
            << at.ToString();
}

TEST_F(Fogs, AreNumberedForReports) {
    for (const auto& [uid, number] : std::initializer_list<std::pair<const char*, int>>{
             {"Fog 12", 12}, {"Fog 5_1", 5}, {"fog", -1}, {"", 0}, {"fog 99999999999", -1}})
        EXPECT_EQ(FogsDataManager::ConvertFogIdToInt(uid), number) << uid;
}

TEST_F(Fogs, SilverMistsAreClearedAutomaticallyCheapestFirst) {
    const auto mists = GameData<MistsDataManager>();
    const MistDef first = mists->Mists()[0], second = mists->Mists()[1], third = mists->Mists()[2];
    SetBalance(Currency::MistMana, first.Price.Amount + 1);
    EXPECT_EQ(Amount(Currency::MistMana), 0);
    Watch(1);
    EXPECT_EQ(game->TypeAt(first.Position.X, first.Position.Y), first.PieceId());
    EXPECT_EQ(game->TypeAt(second.Position.X, second.Position.Y), Mist);

    Open(game->SaveAndLoad());
    EXPECT_EQ(game->TypeAt(first.Position.X, first.Position.Y), first.PieceId());
    SetBalance(Currency::MistMana, second.Price.Amount - 1);
    Watch(1);
    EXPECT_EQ(game->TypeAt(second.Position.X, second.Position.Y), second.PieceId()) << "what was paid before counts";
    EXPECT_EQ(Amount(Currency::MistMana), 0);

    SetBalance(Currency::MistMana, third.Price.Amount);
    Open(game->SaveAndLoad());  // The silver mist is paid for, but hasn't opened yet.
    EXPECT_EQ(game->TypeAt(third.Position.X, third.Position.Y), third.PieceId());

    int rest = 100;
    for (const auto& mist : GameData<MistsDataManager>()->Mists() | std::views::drop(3)) rest += mist.Price.Amount;
    const int coins = Amount(Currency::Coins);
    SetBalance(Currency::MistMana, rest);
    EXPECT_EQ(Amount(Currency::MistMana), 0);
    EXPECT_EQ(Amount(Currency::Coins), coins + 100) << "what no mist needs";
}
