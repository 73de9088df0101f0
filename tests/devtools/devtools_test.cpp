// Tests the developer tools in the running game as developers use them: with keys, typed text and taps.
#include <SDL.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "app/switches.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "core/asset_bundles.h"
#include "core/content.h"
#include "core/currency.h"
#include "core/localization.h"
#include "devtools/board_tools.h"
#include "devtools/ground_tuner.h"
#include "devtools/piece_lists.h"
#include "devtools/plumbing.h"
#include "devtools/tools.h"
#include "devtools/values.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/system/resources.h"
#include "engine/ui/text_field.h"
#include "fields/field_def.h"
#include "merge/basic_actions.h"
#include "profile/base_information.h"
#include "progress/codex.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "trade/flights.h"
#include "ui/list.h"
#include "ui/message.h"

namespace {
using enum PieceType::Id;

void Type(const char* text) {
    SDL_Event e{};
    e.type = SDL_TEXTINPUT;
    SDL_strlcpy(e.text.text, text, sizeof e.text.text);
    EXPECT_TRUE(Touch::HandleEvent(e)) << "nobody writes " << text;
}
void Return() {
    SDL_Event e{};
    for (const auto type : {SDL_KEYDOWN, SDL_KEYUP}) {
        e.type = type;
        e.key.keysym.sym = SDLK_RETURN;
        Touch::HandleEvent(e);
    }
}

struct DeveloperTools : testing::Test {
    DeveloperTools() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        OpenGame();
        AddOn::Begin(*Switches::Read({"--dev"}));
        Wait(1);
    }
    ~DeveloperTools() override {
        Touch::CancelAll();
        ProfileSlots::has_developer_slots = false;
        ToolSwitches()[2].Set(false);  // Stops writing the log file.
    }

    static Handle<BoardLogicComponent> Logic() { return BoardService::Current()->FirstBoard()->BoardLogic(); }
    static int Count(int type) { return Logic()->PositionsCache()->GetCountByType(type); }
    static Handle<UserProfile> Player() { return ProfileService::Current()->CurrentProfile(); }
    static SceneObject& Window(const char* name) { return *UIService::Current()->GetShowed(name)->Owner(); }
    static void Press(SceneObject& in, const char* button) {
        auto* found = in.Find(button);
        if (!found) throw std::logic_error(std::string("no button ") + button);
        found->Get<Button>()->OnClick(0);
        Wait(0.1);
    }
    static void WaitForReload() {
        for (const bool open : {false, true}) {
            for (int i = 0; i < 600 && IsGameOpen() != open; ++i) Frame::Step(1 / 60.0);
            ASSERT_EQ(IsGameOpen(), open);
        }
        Wait(0.5);
    }
};

TEST_F(DeveloperTools, CanBeFoundAndUsedByTyping) {
    EXPECT_FALSE(Player()->BaseInformation()->IsCheatMode);
    Application::OnKey("F1");
    EXPECT_TRUE(Player()->BaseInformation()->IsCheatMode);
    Type("piec");
    Return();
    Wait(1);
    ASSERT_TRUE(UIService::Current()->IsShown("PiecesCheatSheetWindow"));

    const int before = Count(C9);
    Type("c9");
    for (int i = 0; i < 2; ++i) {
        Return();
        Wait(1);
    }
    EXPECT_EQ(Count(C9), before + 2);
    Press(*Window("PiecesCheatSheetWindow").Find("#SpawnPanelContent"), "buttons/3");
    Wait(1);
    EXPECT_EQ(Count(C9), before + 5);

    auto& sheet = Window("PiecesCheatSheetWindow");
    const auto free = Logic()->EmptyCellsFinder()->FindNear({23, 12, BoardLayer::Piece}, 1).at(0);
    const Vec2 from = ScreenPoint(*sheet.Find("#Container")->Children().at(0)->box);
    const Vec2 to = BoardService::Current()->FirstBoard()->BoardDef()->GetScreenPosition(free.X, free.Y);
    Thumb::Down(0, from);
    Thumb::Move(0, from + Vec2{0, 150});
    Wait(0.1);
    EXPECT_EQ(sheet.box->Alpha(), 0) << "it hides the board";
    Thumb::Move(0, to);
    Wait(0.1);
    Thumb::Up(0, to);
    Wait(1);
    EXPECT_EQ(Logic()->GetElementTypeAt(free), C9);
    EXPECT_EQ(sheet.box->Alpha(), 1);

    Application::OnKey("F1");
    Type("c9");  // The panel finds pieces, too.
    Return();
    Wait(1);
    EXPECT_EQ(Count(C9), before + 7);

    Type("reset islands");
    Return();
    EXPECT_FALSE(ProfileService::Current()->ReadOnly()) << "what destroys waits for a tap";
}

TEST_F(DeveloperTools, PutLargePiecesWhereTheyFit) {
    const int before = Count(AM);
    BringPieces(AM, 3);
    Wait(2);
    EXPECT_EQ(Count(AM), before + 3);
}

TEST_F(DeveloperTools, OpenAndCloseWithThreeFingers) {
    const auto is_open = [] { return Touch::Hit({1600, 540}, 1U << 27) != nullptr; };
    for (const bool open : {true, false}) {
        for (int finger = 0; finger < 3; ++finger) {
            EXPECT_EQ(is_open(), !open);
            Thumb::Down(finger, {300.0F + 200.0F * static_cast<float>(finger), 500});
            Wait(0.1);
        }
        EXPECT_EQ(is_open(), open);
        Touch::CancelAll();
    }
}

TEST_F(DeveloperTools, FindPiecesByTheirIdOrTheirName) {
    const struct {
        const char* typed;
        std::vector<int> found;
    } kCases[] = {{"a1", {A1}},       {"A1*", {A1}}, {"pr_a?", {PR_A1, PR_A2, PR_A3, PR_A4, PR_A5}},
                  {"pr a5", {PR_A5}}, {"  ", {}},    {"no such thing", {}},
                  {"[", {}}};
    for (const auto& [typed, found] : kCases) EXPECT_EQ(FindPieces(typed), found) << typed;
    EXPECT_TRUE(std::ranges::count(FindPieces("dragon hatch"), L2));
}

TEST_F(DeveloperTools, MergeTheLowestPieces) {
    const int fogs = Count(Fog);
    RemoveTrash();
    Wait(2);
    EXPECT_EQ(Count(Fog), fogs);
    const auto cells = Logic()->EmptyCellsFinder()->FindNear({23, 12, BoardLayer::Piece}, 9);
    for (std::size_t i = 0; i < cells.size(); ++i)
        Logic()->Board()->ActionExecutor()->AddAction(New<CreatePieceAtAction>(i < 5 ? B1 : B4, cells[i]));
    Wait(2);
    const int low = Count(B1), high = Count(B4);
    ASSERT_GE(low, 5);
    AutoMerge(3);
    AutoMerge(3);
    Wait(2);
    EXPECT_EQ(Count(B1), low - low / 3 * 3);
    EXPECT_EQ(Count(B4), high);
}

TEST_F(DeveloperTools, SetQuestsToAnyState) {
    for (const auto& tool : Tools())
        if (tool.Name == "Quests") tool.Use();
    Wait(1);
    const auto quests = GameData<QuestsDataManager>();
    const auto id = quests->OfferedQuests().at(3);
    auto& window = Window("QuestCheatSheetWindow");
    window.Find("#FilterId")->Get<TextField>()->SetText(id);
    window.Find("#FilterId")->Get<TextField>()->OnChange(id);
    const auto row = [&] { return window.Find("#TaskList")->Children().at(0); };
    for (const char* stage : {"done", "inactive", "started", "done", "started", "inactive"}) {
        Press(*row()->Find("states"), stage);
        const bool done = stage[0] == 'd', runs = stage[0] == 's';
        EXPECT_EQ(quests->IsQuestCompleted(id), done) << stage;
        EXPECT_EQ(static_cast<bool>(quests->GetActiveQuestById(id)), runs) << stage;
        EXPECT_EQ(row()->Find("#Mark")->IsActive(), done) << stage;
    }
}

TEST_F(DeveloperTools, KeepSeveralSavesSideBySide) {
    const auto open = [] {
        UIService::Current()->ShowWindow("ProfileCheatSheetWindow");
        Wait(1);
        return Handle(&Window("ProfileCheatSheetWindow"));
    };
    const auto coins = [] { return CurrencyHelper::Balance(Currency::Coins); };
    const int before = coins();
    Press(*open(), "#BtnNewSlot");
    CurrencyHelper::Grant({{"Coins", 50}});
    Press(*open()->Find("#SlotList")->Children().at(1), "#BtnLoad");
    WaitForReload();
    EXPECT_EQ(ProfileSlots::ActiveSlotId(), "user.profile_1");
    EXPECT_EQ(coins(), before) << "as it was when it was copied";

    Press(*open()->Find("#SlotList")->Children().at(0), "#BtnLoad");
    WaitForReload();
    EXPECT_EQ(coins(), before + 50) << "the other one went on";

    Press(*open(), "#BtnNewGame");
    Wait(1);
    Press(Window("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitForReload();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Level), 1);
    EXPECT_NE(coins(), before + 50) << "the old game is back";

    ProfileSlots::SetActiveSlotId("user.profile_1");
    ProfileSlots::has_developer_slots = false;  // As in a start without developer tools.
    SaveAndRestart();
    EXPECT_EQ(ProfileSlots::ActiveSlotId(), ProfileSlots::DEFAULT_SLOT_ID);
}

TEST_F(DeveloperTools, DontRepeatTheButtonsOfARowWhenItChanges) {
    UIService::Current()->ShowWindow("AssetBundlesDebugWindow");
    Wait(1);
    const auto choices = [] {
        return Window("AssetBundlesDebugWindow").Find("#Content")->Children().at(0)->Find("choices")->Children();
    };
    ASSERT_EQ(choices().size(), 1U);
    for (int i = 0; i < 2; ++i) {  // The button loads or unloads the bundle.
        choices()[0]->Get<Button>()->OnClick(0);
        Wait(1);
        EXPECT_EQ(choices().size(), 1U);
    }
}

TEST_F(DeveloperTools, ShowWhyADownloadFailed) {
    QvAssetBundleData lost;
    lost.Uid = "lost";
    lost.IsLocal = false;
    QvAssetBundleService::SetManager(New<QvAssetBundleManager>(std::vector{lost}));
    UIService::Current()->ShowWindow("AssetBundlesDebugWindow");
    Wait(1);
    const auto row = [] { return Window("AssetBundlesDebugWindow").Find("#Content")->Children().at(0); };
    row()->Find("choices")->Children().at(0)->Get<Button>()->OnClick(0);
    Wait(1);
    EXPECT_THAT(row()->Find("text")->Get<Label>()->Text(), testing::EndsWith("0/0 kB\n0: it has no download address"));
}

TEST_F(DeveloperTools, ShowTenQueuedMessagesOneAfterTheOther) {
    QueueTenMessages();
    QueueTenMessages();
    std::string texts;
    Wait(1);
    while (const auto shown = UIService::Current()->GetShowedModel<Message>()) {
        texts += shown->Text;
        UIService::Current()->CloseWindow("MessageWindow");
        Wait(1);
    }
    EXPECT_EQ(texts, "01234567890") << "only the first one no longer waited when they were queued again";
}

TEST_F(DeveloperTools, FreeTheMemoryOfUnusedPictures) {
    Sprites::Load(Resources::Folder() / "pictures");
    const auto shown = Sprites::Get("main_tile_grass_1");
    const std::weak_ptr<const Sprite> unused = Sprites::Get("ui_cross");
    FreeMemory();
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(Sprites::Get("main_tile_grass_1"), shown);
    Sprites::Clear();
}

TEST_F(DeveloperTools, ChangeHowGroundTilesAreDrawn) {
    Sprites::Load(Resources::Folder() / "pictures");
    const auto sprite = Sprites::Get("main_tile_grass_1");
    CellsMeshDebuger::Here()->look.tile_scale = 1.002F;  // Redraws the ground, now that its pictures are loaded.
    const auto uses = [&] {
        Wait(0.1);
        return sprite.use_count();
    };
    const auto tiles = uses();
    ToolSwitches().back().Set(true);
    const auto with_connectors = uses();
    EXPECT_GT(with_connectors, tiles);

    UIService::Current()->ShowWindow("SystemDevParamsWindowWindow");
    Wait(1);
    const auto scale = Window("SystemDevParamsWindowWindow").Find("#Content")->Get<List>()->At<ValueRow>(2);
    scale->Write(1.25F);
    UIService::Current()->CloseWindow("SystemDevParamsWindowWindow");
    Wait(1);
    EXPECT_EQ(CellsMeshDebuger::Here()->look.tile_scale, 1.25F);
    Sprites::Clear();
}

TEST(StartWithoutGame, HasContentAndIconsOnly) {
    bool started = false;
    StartWithoutGame(Always{[&] { started = true; }});
    for (int i = 0; i < 60 && !started; ++i) Frame::Step(1 / 60.0);
    EXPECT_TRUE(started);
    EXPECT_TRUE(ContentService::Current()->GetObjectByName("DebugCell"));
    EXPECT_FALSE(IconService::Current()->GetSpriteNameById("Coins").empty());
    EXPECT_FALSE(ProfileService::Current() || UIService::Current());
}

TEST_F(DeveloperTools, ResetAllIslands) {
    ReloadScene("event1");
    WaitForReload();
    const auto pieces = [] { return Player()->Field()->GetComponent<FieldDefComponent>()->Pieces; };
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    ASSERT_TRUE(pieces()) << "she stands there";
    const auto knows = [] { return GameData<CodexDataManager>()->IsPieceUnlocked(E1_A1); };
    EXPECT_TRUE(knows());
    for (const auto& field : Player()->GetComponentsBy<FieldSaveComponent>())
        if (field->Name() != GameFieldNames::MAIN_FIELD_NAME)
            field->GetComponent<FieldDefComponent>()->Pieces.emplace().push_back({{}, A1, {{1, 1, 1}}});
    ResetIslands();
    WaitForReload();
    EXPECT_EQ(Player()->PlayedFieldName(), "main");
    EXPECT_FALSE(knows()) << "the Book of Things shows pieces of islands";
    for (const auto& field : Player()->GetComponentsBy<FieldSaveComponent>())
        if (field->Name() != GameFieldNames::MAIN_FIELD_NAME) {
            EXPECT_FALSE(field->GetComponent<FieldDefComponent>()->Pieces) << field->Name();
        }
}
}  // namespace
