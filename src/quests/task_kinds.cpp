#include "quests/task_kinds.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/purse.h"
#include "engine/base/holds.h"
#include "fields/fogs_data_manager.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "quests/daily_quest.h"
#include "quests/quests_data_manager.h"

namespace {
using enum PieceTypeFilter;

// Creating this is cheap, because all instances share one table.
std::shared_ptr<MatchDefinitionComponent> Chains() { return New<MatchDefinitionComponent>(); }
std::vector<int> ChainOf(int piece, bool (*belongs)(int)) {
    auto chain = Chains()->GetChain(piece);
    std::erase_if(chain, [&](int type) { return !belongs(type); });
    return chain;
}

// ---- which events count for a task

int TypeOf(const Handle<Piece>& piece) { return piece ? piece->PieceType() : -1; }
bool IsAbout(const TaskEntity& task, int type) { return task.PieceId() <= 0 || task.PieceId() == type; }
bool IsAboutBranch(const TaskEntity& task, int type) {
    return task.PieceId() <= 0 || IsPiecesFromTheSameBranch(task.PieceId(), type);
}
bool IsMine(int type) { return PieceType::Is(type, Mine); }

bool OpenedChest(const TaskEntity& task, int type) { return !PieceType::Is(type, Bag) && IsAbout(task, type); }
bool OpenedChestOfType(const TaskEntity& task, int type) {
    return PieceType::Is(type, Chest) && !PieceType::Is(type, Bag) && IsPiecesFromTheSameBranch(task.PieceId(), type);
}
bool UsedMonument(const TaskEntity& task, int type) {
    return PieceType::Is(type, Multicellular) && !PieceType::Is(type, Fake) && IsAbout(task, type);
}
bool WorkedOnTree(const TaskEntity& task, int type) {
    return (PieceType::Is(type, Tree) || PieceType::Is(type, Holder | Obstacle)) && IsAboutBranch(task, type);
}
bool KilledField(const TaskEntity&, int type) { return PieceType::Is(type, Garden); }
bool UsedMine(const TaskEntity& task, int type) {
    return task.PieceId() <= 0 || Holds(ChainOf(task.PieceId(), IsMine), type);
}

// ---- classes that are used only in this file

template <class Event>
class EventTask : public TaskBoardEntity {  // Counts each event of this type.
protected:
    Connection Listen(BoardEvents& events) override {
        return events.On<Event>().Connect(this, [this] { Count(1); });
    }
};
const InRecords<EventTask<ObstacleKilled>> kill_obstacle("TaskKillObstacleEntity");
const InRecords<EventTask<OrderCompleted>> complete_order("TaskCompleteOrderEntity");
const InRecords<EventTask<WorkerUsed>> use_worker("TaskUseWorkerEntity");
const InRecords<EventTask<MarketItemPurchased>> market("TaskPurchaseInMarketEntity");

template <class Event, bool (*counts)(const TaskEntity&, int type)>
class PieceTask : public TaskBoardEntity {  // Counts events about certain pieces.
protected:
    Connection Listen(BoardEvents& events) override {
        return events.On<Event>().Connect(this, [this](const Event& event) {
            const auto& [piece] = event;
            if (counts(*this, TypeOf(piece))) Count(1);
        });
    }
};
const InRecords<PieceTask<ChestOpened, OpenedChest>> open_chest("TaskOpenChestEntity");
const InRecords<PieceTask<ObstacleKilled, KilledField>> kill_field("TaskKillFieldEntity");
const InRecords<PieceTask<ObstacleKilled, WorkedOnTree>> kill_tree("TaskKillTreeEntity");
const InRecords<PieceTask<WorkStepDone, WorkedOnTree>> hit_tree("TaskHitTreeEntity");

class TaskOpenChestTypeEntity : public PieceTask<ChestOpened, OpenedChestOfType> {
public:
    void Describe(Members& m) override {
        PieceTask::Describe(m);
        if (m.Reading() && PieceId() <= 0) m.Fail("the type of chest is missing");
    }
};
const InRecords<TaskOpenChestTypeEntity> open_chest_type("TaskOpenChestTypeEntity");

class TaskUseMonumentEntity : public PieceTask<MonumentUsed, UsedMonument> {
    int IconPiece() const override { return PieceId(); }
};
const InRecords<TaskUseMonumentEntity> use_monument("TaskUseMonumentEntity");

class TaskUseMineEntity : public PieceTask<MineUsed, UsedMine> {
    int IconPiece() const override {  // The chain begins with the closed mine, so the icon shows the second piece.
        const auto mines = ChainOf(PieceId(), IsMine);
        return mines.empty() ? -1 : mines[std::min<std::size_t>(1, mines.size() - 1)];
    }
};
const InRecords<TaskUseMineEntity> use_mine("TaskUseMineEntity");

class TaskMatchEntity : public TaskBoardEntity {
protected:
    Connection Listen(BoardEvents& events) override {
        return events.On<PiecesMatched>().Connect(this, [this](const PiecesMatched& match) {
            if (IsAbout(*this, match.SourcePieceType)) Count(Matches(match));
        });
    }
    virtual int Matches(const PiecesMatched& match) const { return !PieceType::Is(match.SourcePieceType, Fake); }
};
const InRecords<TaskMatchEntity> match("TaskMatchEntity");

class TaskSuperMatchEntity : public TaskMatchEntity {
public:
    std::string GetLocalizedMessage() const override { return Format(TaskMatchEntity::GetLocalizedMessage(), size_); }
    void Describe(Members& m) override {
        TaskMatchEntity::Describe(m);
        m("CountToMatch", size_);
        if (size_ < 1) m("Value1", size_);
    }

protected:
    int Matches(const PiecesMatched& match) const override { return size_ < 1 ? 0 : match.SourcePiecesCount / size_; }

private:
    // Merges count only from this number of pieces on, for example 5. A merge of 10 pieces then counts twice.
    int size_ = 0;
};
const InRecords<TaskSuperMatchEntity> super_match("TaskSuperMatchEntity");

const InRecords<TaskClearFogEntity> clear_fog("TaskClearFogEntity");

class TaskCurrencyCollectEntity : public TaskCurrencyEntity {
protected:
    int Counts(const Deal& deal) const override { return deal.Product == CurrencyName ? deal.Amount : 0; }
};
const InRecords<TaskCurrencyCollectEntity> collect("TaskCurrencyCollectEntity");

class TaskCollectIngredientEntity : public TaskCurrencyEntity {
protected:
    int Counts(const Deal& deal) const override {
        const bool resource = PieceType::Is(PieceType::Parse(deal.Product), Resource);
        return resource && (CurrencyName.empty() || CurrencyName == deal.Product) ? deal.Amount : 0;
    }
};
const InRecords<TaskCollectIngredientEntity> collect_ingredient("TaskCollectIngredientEntity");

class TaskCollectFireflyEntity : public TaskCurrencyEntity {
protected:
    int Counts(const Deal& deal) const override { return deal.Product == Currency::Firefly ? deal.Amount : 0; }
};
const InRecords<TaskCollectFireflyEntity> collect_firefly("TaskCollectFireflyEntity");

class TaskCurrencySpendEntity : public TaskCurrencyEntity {
protected:
    int Counts(const Deal& deal) const override {
        int paid = 0;
        for (const auto& price : deal.Prices) paid += price.Currency == CurrencyName ? price.Amount : 0;
        return paid;
    }
};
const InRecords<TaskCurrencySpendEntity> spend("TaskCurrencySpendEntity");

const InRecords<TaskCreatePieceEntity> create_piece("TaskCreatePieceEntity");
const InRecords<TaskSeasonalPieceEntity> seasonal_piece("TaskSeasonalPieceEntity");
const InRecords<TaskConvertProductEntity> convert_product("TaskConvertProductEntity");
const InRecords<TaskCompleteDailyTaskEntity> complete_daily_task("TaskCompleteDailyTaskEntity");
}  // namespace

bool IsPiecesFromTheSameBranch(int piece, int other) {
    const auto branch = [](int type) {
        const bool driftwood = type == PieceType::OB1_TT || type == PieceType::OB2_TT;
        return driftwood ? PieceTypeBranch::A : PieceType::GetDefById(type).Branch;
    };
    if (Bits(branch(piece)) != 0 && Bits(branch(other)) != 0) return branch(piece) == branch(other);
    const auto root = [](int type) {
        const auto pieces = GameData<PiecesDataManager>();
        if (PieceType::Is(type, Garden | Obstacle))  // For a fallow bed, use the normal bed.
            type = pieces ? pieces->GetReproductionPieceIdByObstaclePieceId(type) : -1;
        return Chains()->GetFirst(type);
    };
    return root(piece) != -1 && root(piece) == root(other);
}

void TaskCounterAboutPiece::Describe(Members& m) {
    TaskCounterEntity::Describe(m);
    m("PieceId", piece_)("PieceUid", uid_);
    if (m.Reading() && !uid_.empty()) piece_ = PieceType::Parse(uid_);
}
std::string TaskCounterAboutPiece::GetIco() const {
    const auto icon = TaskCounterEntity::GetIco();
    return icon.empty() && IconPiece() > 0 ? PieceType::Parse(IconPiece()) : icon;
}

void TaskBoardEntity::ConnectToBoard() {
    if (const auto board = FirstBoard()) connection_ = Listen(board->Events());
}

// Some pieces count even if the player found them before the quest began: parts of a portrait (also if that islander is
// awake), the second piece of a chain, and wonders, which can be built only once. Other pieces must be made after the
// quest has begun.
Connection TaskCreatePieceEntity::Listen(BoardEvents& events) {
    const int last = Chains()->GetLast(PieceId());
    const bool is_portrait = PieceType::Is(last, Character), is_first_merge = Chains()->GetIndexInChain(PieceId()) == 2;
    const int once = is_portrait ? last : PieceId();
    const bool is_once = is_portrait || is_first_merge || PieceType::Is(once, Normal | Multicellular);
    if ((is_once && CodexService::IsPieceUnlocked(once)) || (is_portrait && CodexService::IsPieceUnlocked(PieceId())))
        Count(1);
    return events.On<PieceReached>().Connect(this, [this, once](const PieceReached& event) {
        if (event.PieceType == PieceId() || event.PieceType == once) Count(1);
    });
}

TaskSeasonalPieceEntity::Way TaskSeasonalPieceEntity::HowFar() const {
    const auto chain = Chains()->GetChain(PieceId());
    const auto last = std::find_if(chain.rbegin(), chain.rend(), &CodexService::IsPieceUnlocked);
    return {static_cast<int>(chain.rend() - last), static_cast<int>(chain.size())};
}
int TaskSeasonalPieceEntity::CurrentPieceId() const {
    const int gone = HowFar().Gone;
    return gone > 0 ? Chains()->GetChain(PieceId())[static_cast<std::size_t>(gone) - 1] : PieceId();
}

std::vector<int> TaskConvertProductEntity::Products() const {
    return ChainOf(PieceId(), [](int type) { return !PieceType::Is(type, Ingredient); });
}
Connection TaskConvertProductEntity::Listen(BoardEvents& events) {
    return events.On<ProductConverted>().Connect(this, [this](const ProductConverted& event) {
        if (Holds(Products(), event.PieceType)) Count(1);
    });
}
int TaskConvertProductEntity::CalculateDynamicTarget() {
    const auto board = FirstBoard();
    const auto pieces = board && board->BoardLogic() ? board->BoardLogic()->PositionsCache() : nullptr;
    return pieces ? pieces->GetCountByTypes(Products()) : 0;
}
int TaskConvertProductEntity::IconPiece() const {
    const auto products = Products();
    return products.empty() ? -1 : products.front();
}

void TaskClearFogEntity::ConnectToBoard() {
    const auto fogs = GameData<FogsDataManager>();
    if (!fogs) return;
    // The fog may have been cleared before the quest began.
    if (!fog_.empty() && fogs->IsFogCleared(fog_)) return Count(1);
    connection_ = fogs->OnCleared.Connect(this, [this](const FogDef& fog) {
        if (fog_.empty() || fog.Uid == fog_) Count(1);
    });
}
void TaskClearFogEntity::Describe(Members& m) {
    TaskCounterEntity::Describe(m);
    m("PieceUid", fog_);
}

void TaskCurrencyEntity::Describe(Members& m) {
    TaskCounterEntity::Describe(m);
    m("PieceUid", CurrencyName);
}
void TaskCurrencyEntity::ConnectToBoard() {
    if (const auto purse = PurseService::Current())
        connection_ = purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (const int more = Counts(deal)) Count(more);
        });
}
int TaskCurrencyEntity::PieceId() const { return CurrencyName.empty() ? -1 : PieceType::Parse(CurrencyName); }

void TaskCompleteDailyTaskEntity::ConnectToBoard() {
    if (const auto quests = GameData<QuestsDataManager>())
        connection_ = quests->OnQuestStateChanged.Connect(this, [this](QuestEntity& quest, TaskEntity* task) {
            if (task != this && dynamic_cast<DailyQuestEntity*>(&quest)) CalculateCurrentValue();
        });
}
void TaskCompleteDailyTaskEntity::CalculateCurrentValue() {
    const auto quests = GameData<QuestsDataManager>();
    const auto daily = quests ? quests->DailyQuest() : nullptr;
    if (daily) SetCurrentValue(std::max(CurrentValue(), daily->GetCompletedTasksCount()));
}
