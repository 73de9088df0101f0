#include "world/treasures/money.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/energy.h"
#include "economy/workers.h"
#include "merge/group_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "ui/hint_line.h"
#include "ui/message.h"
#include "views/animations/animation_overrides.h"
#include "views/view_definition.h"
#include "world/taps.h"

namespace {
void TakeAway(Piece& piece) {
    const auto at = piece.CachedPosition();
    piece.Board()->Events().Raise(ClosePieceUI{at});
    const auto collapse = New<CollapsePieceToAction>();
    collapse->To = at;
    collapse->Positions = {at};
    collapse->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
    piece.Board()->ActionExecutor()->PerformAction(collapse);
}

// ---- pieces that a tap collects

Tap Collect() {
    return {[](Piece& piece) {
        const auto store = piece.GetComponent<ResourceStorageComponent>();
        if (!store) return false;
        const CurrencyPair taken = store->Resources;
        const auto at = piece.CachedPosition();
        if (PieceType::Is(piece.PieceType(), PieceTypeFilter::Ingredient)) {
            CurrencyHelper::Grant({taken})->Fly(piece.Board()->BoardDef()->GetScreenPosition(at.X, at.Y));
            PlaySound(SoundId::GetIngredients);
            TakeAway(piece);
            return true;
        }
        // In seconds. After a tap, the amount appears sooner than after a step of work.
        constexpr double kSooner = -0.3;
        CurrencyHelper::Grant({taken})->Rise(at, kSooner);
        HapticFeedback::TapToPieceCurrency();
        AnalyticsService::Current()->SendPurchase("board_main", PieceType::Parse(piece.PieceType()), {}, {taken});
        if (taken.Currency == Currency::Coins || taken.Currency == Currency::Crystals) PlaySound(SoundId::GetCurrency);
        TakeAway(piece);
        return true;
    }};
}

class ResourcePieceBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        const auto* def = GetPieceDef(type);
        if (PieceType::Is(type, PieceTypeFilter::Ingredient))
            piece->Add<ResourceStorageComponent>(CurrencyPair{PieceType::Parse(type), 1});
        else if (def && def->SpawnResources) piece->Add<ResourceStorageComponent>(*def->SpawnResources);
        else return piece;
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Collect()}));
        return piece;
    }
};

// Counts the lamplight in pieces on the island, as the currency ManaFake. The count is only reported to analytics.
class ManaPieceBoardObserver : public Component<ManaPieceBoardObserver>, public IPieceBoardObserver {
public:
    explicit ManaPieceBoardObserver(int amount) : mana_{Currency::ManaFake, amount} {}
    void OnAddToBoard(BoardPosition, Piece&) override { CurrencyHelper::Grant({mana_}); }
    void OnRemoveFromBoard(BoardPosition, Piece&) override { CurrencyHelper::Spend(mana_); }

private:
    CurrencyPair mana_;
};
class ManaPieceBuilder : public ResourcePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = ResourcePieceBuilder::Build(type, board);
        if (const auto store = piece->GetComponent<ResourceStorageComponent>())
            AddObserver(*piece, New<ManaPieceBoardObserver>(store->Resources.Amount));
        return piece;
    }
};

// ---- the smallest coins and crystals

class ZeroCurrencyPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Tap{[](Piece& small) {
            const auto picture = [](int shown) {
                return "<size=90><sprite name=" + PieceType::Parse(shown) + "></size>";
            };
            const auto chains = GameData<MatchDefinitionComponent>();
            const int next = chains ? chains->GetNext(small.PieceType()) : small.PieceType();
            HintLine::AddError("message.error.zeroCurrency", picture(small.PieceType()), picture(next));
            return false;
        }}}));
        return piece;
    }
};

// ---- unlimited energy and extra builders

struct Lasting {
    const char* error;
    Handle<TimerComponent> (*timer)(BoardController& board);
    // Starts the effect: the piece's icon flies from this point of the screen to the display of energy or builders. The
    // effect's time starts when the icon arrives.
    void (*begin)(BoardController& board, const PieceDef& def, Vec2 screen);
};
const Lasting kEnergy{"message.error.unlimitedEnergy",
                      [](BoardController& board) {
                          const auto energy = board.GetComponent<EnergyComponent>();
                          return energy ? energy->Infinity : nullptr;
                      },
                      [](BoardController& board, const PieceDef& def, Vec2 screen) {
                          const auto icon = CurrencyText::Icon(PieceType::Parse(PieceType::Infinity1));
                          board.GetComponent<EnergyComponent>()->BeginInfinity(def.Delay, icon, screen);
                      }};
const Lasting kWorker{"message.error.extraWorker",
                      [](BoardController& board) {
                          const auto workers = board.GetComponent<WorkersComponent>();
                          return workers ? workers->Extra : nullptr;
                      },
                      [](BoardController& board, const PieceDef& def, Vec2 screen) {
                          const auto workers = board.GetComponent<WorkersComponent>();
                          workers->AddExtra(def.Delay);
                          workers->FlyExtra(screen);
                      }};

// True for the player's first builders, who stay for good. The lesson about builders collects them; a tap has no
// effect.
bool IsHiredForGood(int type) {
    return type == PieceType::Worker1 && !TutorialProgressService::IsCompeted(Lesson::Builders);
}

class LastingPieceBuilder : public SimplePieceBuilder {
public:
    explicit LastingPieceBuilder(const Lasting& what) : what_(what) {}
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        if (!IsHiredForGood(type)) ViewDefinitionComponent::Of(*piece).ViewIds.push_back(ViewType::InfinityBubble);
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Tap{[this](Piece& tapped) {
            if (IsHiredForGood(tapped.PieceType())) return false;
            const auto timer = what_.timer(*tapped.Board());
            if (!timer || timer->IsStarted) {
                HintLine::AddError(what_.error);
                return false;
            }
            const Handle<Piece> held = &tapped;
            Message{.Title = LocalizationService::Get("common.title.confirm"),
                    .Text = LocalizationService::Get("message.confirmation.energy.infinite"),
                    .AcceptLabel = LocalizationService::Get("common.button.yes"),
                    .CancelLabel = LocalizationService::Get("common.button.cancel"),
                    .OnAccept = {&tapped, [this, held] { Use(*held); }},
                    .OnCancel = Message::Nothing()}
                .Show();
            return true;
        }}}));
        return piece;
    }

private:
    void Use(Piece& piece) const {
        auto& board = *piece.Board();
        const auto timer = what_.timer(board);
        const auto* def = GetPieceDef(piece.PieceType());
        if (!timer || timer->IsStarted || !def) return;
        const auto at = piece.CachedPosition();
        what_.begin(board, *def, board.BoardDef()->GetScreenPosition(at.X, at.Y));
        TakeAway(piece);
    }
    const Lasting& what_;
};
}  // namespace

void AddMoney(PieceBuilders& builders) {
    using namespace PieceType;
    const auto resource = std::make_shared<ResourcePieceBuilder>();
    for (int type = Hard2; type <= Hard6; ++type) builders[type] = resource;
    for (int type = Soft2; type <= Soft8; ++type) builders[type] = resource;
    builders[IslandEnergy1] = resource;
    for (const int fruit : GetIdsByFilter(PieceTypeFilter::Ingredient)) builders[fruit] = resource;
    const auto mana = std::make_shared<ManaPieceBuilder>();
    for (int type = Mana1; type <= Mana6; ++type) builders[type] = mana;
    builders[Hard1] = builders[Soft1] = std::make_shared<ZeroCurrencyPieceBuilder>();
    builders[Infinity1] = std::make_shared<LastingPieceBuilder>(kEnergy);
    builders[Worker1] = std::make_shared<LastingPieceBuilder>(kWorker);
}
