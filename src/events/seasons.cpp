// The rule and the pieces of seasons. Each season has its own chain. The player gets a reward for every new piece of
// the chain, and silver light for every merge. When the season is over, the player can sell the remaining pieces for
// silver light. Once all silver mist is gone, coins replace the silver light.
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "events/event_rule.h"
#include "events/seasonal_pieces.h"
#include "fields/mists_data_manager.h"
#include "merge/basic_actions.h"
#include "merge/group_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "quests/quest_dialogs.h"
#include "quests/task_kinds.h"
#include "trade/looked_at.h"
#include "trade/market.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"
#include "views/animations/animation_overrides.h"
#include "views/view_definition.h"
#include "world/sky/fireflies.h"
#include "world/taps.h"

namespace {
class SeasonRule : public EventRule {
    void Begin() override {
        Board().Events().On<PiecesMatched>().Connect(this, &SeasonRule::OnMerge);
        if (const auto codex = GameData<CodexDataManager>())
            codex->OnNewItemUnlocked.Connect(this, &SeasonRule::OnFirstFind);
        if (const auto quests = GameData<QuestsDataManager>()) quests->StartNewQuestsIfAny();
        const auto market = GameData<MarketDataManager>();
        if (!IsNew || !market) return;
        for (const auto& item : market->Items())
            if (const auto* offer = item->Offer(); offer && offer->EventGameType == static_cast<int>(Game().EventType))
                item->Update(true);
    }
    void End() override {
        // When a conversation closes, the quests that it offers start. Close it now, before ClearSave() removes the
        // season's quest: a quest that starts later would stay for ever.
        const auto ui = UIService::Current();
        if (const auto* open = ui->GetShowedModel<QuestTalk>();
            open && std::ranges::any_of(open->Offer.QuestIds, IsOfSeason))
            ui->GetShowed(QuestTalk::kWindow)->CloseNow();
        ClearSave(Game().EventType);
        if (const auto lessons = Board().GetComponent<TutorialLogicComponent>()) lessons->Restart(Lesson::Leftovers);
        const std::string talk(Game().Settings.EndConversation);
        if (Game().State() == EventGameState::Complete && !talk.empty())
            ShowAtCalmMoment("EndConversation", QuestTalk{.Conversation = talk});
    }

    void ClearSave(EventGameType season) override {
        const auto quest = QuestOf(season);
        if (!quest) return;
        quest->ForceComplete(false);
        GameData<QuestsDataManager>()->FinishQuest(quest->Id);
    }

    template <class Model>
    static void ShowAtCalmMoment(std::string id, Model window) {
        LookedAt::Queue(std::move(id), Always{[window] { UIService::Current()->ShowWindow(window); }});
    }

    static bool IsOfSeason(const std::string& quest) {
        const auto offered = GameData<QuestsDataManager>()->InstantiateQuest(quest);
        return offered && dynamic_cast<const TaskSeasonalPieceEntity*>(offered->FirstTask().Get());
    }
    // The quest that shows the player's progress in the season's chain. Null if there is none.
    static Handle<QuestEntity> QuestOf(EventGameType season) {
        const auto quests = GameData<QuestsDataManager>();
        const auto chains = GameData<MatchDefinitionComponent>();
        if (quests && chains)
            for (const auto& quest : quests->ActiveQuests())
                if (const auto* task = dynamic_cast<TaskSeasonalPieceEntity*>(quest->FirstTask().Get());
                    task && chains->GetFirst(task->PieceId()) == EventSettings::Of(season).Chain)
                    return quest;
        return nullptr;
    }

    void OnMerge(const PiecesMatched& merge) {
        const auto* light = RewardOf(merge.CreatedPieceType);
        const int made = merge.CreatedPiecesCount - merge.LeftPiecesCount;
        if (light) LeaveFirefly({light->Currency, made * light->Amount}, merge.To, ViewType::FireflySeasonalEvent);
    }

    void OnFirstFind(int piece) {
        if (!RewardOf(piece)) return;
        if (const auto quest = QuestOf(Game().EventType)) {
            if (quest->State == QuestState::New) quest->SetInProgressState();
            quest->OnChanged(*quest, quest->FirstTask().Get());
        }
        const int level = Board().BoardLogic()->GetComponent<MatchDefinitionComponent>()->GetIndexInChain(piece);
        if (level > static_cast<int>(Game().Steps.size())) return;
        const auto reward = Game().Steps[static_cast<std::size_t>(level) - 1].StepRewards;
        ItemUnlocked window;
        window.Piece = piece;
        window.Rewards = {reward};
        window.Flight = CurrencyHelper::Grant({reward});
        ShowAtCalmMoment(ItemUnlocked::kWindow + std::to_string(level), window);
        AnalyticsService::Current()->SendPurchase("screen_event_stage", "stage" + std::to_string(level), {}, {reward});
        AnalyticsService::Current()->SendEventStageClaim(Game().AnalyticKey(), level + 1);
    }
};
const InEvents<SeasonRule> seasons{EventGameType::SeasonalSpring, EventGameType::SeasonalSummer};

bool IsSeasonOver(EventGameType season) { return !EventGamesService::IsInProgress(season); }

void Sell(Piece& piece) {
    const auto at = piece.CachedPosition();
    const auto sell = [at, type = piece.PieceType()](BoardController& board) {
        const auto there = board.BoardLogic()->GetPieceAt(at);
        const auto* def = GetPieceDef(type);
        const auto collapse = New<CollapsePieceToAction>();
        collapse->To = at;
        collapse->Positions = {at};
        collapse->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
        if (!there || there->PieceType() != type || !board.ActionExecutor()->PerformAction(collapse)) return;
        const Vec2 above = board.BoardDef()->GetPiecePosition(at.X, at.Y).Flat() + Vec2{0, 1};
        board.BoardLogic()->GetComponent<FireflyLogicComponent>()->CreateStatic(above, *def->SpawnResources,
                                                                                ViewType::FireflySeasonalEvent);
    };
    piece.Board()->ActionExecutor()->AddAction(New<CallbackAction>(Later<BoardController&>{Always{sell}}));
}

Tap OfferToSell() {
    return {[](Piece& piece) {
        const auto* def = GetPieceDef(piece.PieceType());
        if (!def || !def->SpawnResources) return false;
        const auto price = GameData<MistsDataManager>()->ConvertIfUseless(*def->SpawnResources);
        Taps::Ask(piece, LocalizationService::Get("common.message.tradeFor") + " " + CurrencyText::Of(price),
                  LocalizationService::Get("common.button.sell"), Always{Sell});
        return true;
    }};
}

class LeftoverTap : public PieceTap {
public:
    explicit LeftoverTap(EventGameType season) : PieceTap({OfferToSell()}), season_(season) {}
    bool IsIdle() const override { return !IsSeasonOver(season_); }

private:
    const EventGameType season_;
};

class SeasonalPieceBuilder : public SimplePieceBuilder {
public:
    explicit SeasonalPieceBuilder(EventGameType season) : season_(season) {}
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        piece->RegisterComponent<TouchReactionComponent>(New<LeftoverTap>(season_));
        return piece;
    }

private:
    const EventGameType season_;
};
}  // namespace

void AddSeasonalPieces(PieceBuilders& builders) {
    const auto chains = New<MatchDefinitionComponent>();
    for (int number = 0; const auto event = EventNumbered(number); ++number)
        if (const auto& season = EventSettings::Of(*event); season.Group == EventGroup::Seasonal)
            for (const int type : chains->GetChain(season.Chain))
                builders[type] = std::make_shared<SeasonalPieceBuilder>(*event);
}
