#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "economy/constants_data_manager.h"
#include "merge/board_manipulator.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "profile/matches_counter.h"
#include "progress/levels.h"
#include "render/board_hand.h"
#include "tutorial/hints/hints.h"
#include "ui/hint_line.h"
#include "views/hint_arrow.h"

namespace {
using enum PieceTypeFilter;

std::string Picture(int type) { return " <size=90><sprite name=" + PieceType::Parse(type) + "></size>"; }
int PlayersLevel() {
    const auto levels = GameData<LevelsDataManager>();
    return levels ? levels->Level() : 1;
}

// Tells players who rarely merge five pieces at once that five make two. Shown during a drag, if a drop would merge
// pieces now, but not a multiple of five.
class MergeHints : public Component<MergeHints>, public IDragHelper {
public:
    void OnRegisterEntity(ECSEntity&) override {
        if (const auto counter = MatchesCounterService::Current())
            counter->OnMatchAdded.Connect(this, [this](bool five) {
                merges_without_hint_ = five ? kMergesWithoutHint : std::max(0, merges_without_hint_ - 1);
            });
    }
    void OnWouldMerge(Piece& piece, std::size_t pieces) override {
        constexpr std::size_t kMany = 14;
        const int type = piece.PieceType();
        if (pieces > kMany || pieces % 5 == 0 || !IsWanted(type)) return;
        constexpr std::string_view kText = "window.main.hint.merge";
        HintLine::ShowPassingHint(
            Format(LocalizationService::Get(kText, kText), Picture(type), Picture(Chains()->GetNext(type))));
    }
    void OnLetGo(Piece&) override { HintLine::HidePassingHint(); }

private:
    // After a merge of five, no hint appears during the next 50 merges.
    static constexpr int kMergesWithoutHint = 50;

    static std::shared_ptr<MatchDefinitionComponent> Chains() { return New<MatchDefinitionComponent>(); }
    bool IsWanted(int type) const {
        const auto counter = MatchesCounterService::Current();
        const auto constants = GameData<ConstantsDataManager>();
        const int next = Chains()->GetNext(type);
        return type != PieceType::Boost_CR && counter && constants &&
               PlayersLevel() >= constants->MergeHintMinimalLevel &&
               counter->Effectiveness <= static_cast<float>(constants->MergeHintMinimalEffectiveness) / 100 &&
               merges_without_hint_ == 0 && Chains()->GetPieceAmountForMatch(type) != -1 &&
               (PieceType::GetDefById(next).Filter & (Character | Multicellular)) == Default;
    }
    int merges_without_hint_ = 0;
};

// Explains what a piece is for when the player taps a piece on which a tap has no effect.
class IdleTaps : public Component<IdleTaps>, public IBoardTouchListener {
public:
    void OnIdleTap(Piece& piece) override {
        const auto& type = PieceType::GetDefById(piece.PieceType());
        const auto chains = GameData<MatchDefinitionComponent>();
        const int finest = chains ? chains->GetLast(type.Id) : int{PieceType::None};
        if (type.Id == PieceType::Boost_CR) HintLine::AddError("message.tap.orb");
        else if (finest == PieceType::Boost_WR) HintLine::AddError("message.tap.helper");
        else if (type.Is(Booster)) HintLine::AddError("message.tap.shard");
        else if (type.Is(Artifact)) HintLine::AddError("message.tap.portrait");
        else if (!piece.GetComponent<MatchablePieceComponent>() || !chains ||
                 chains->GetPieceAmountForMatch(type.Id) != 3)
            return;
        else if (type.Id == finest) HintLine::AddError("message.tap.finest");
        else HintLine::AddError("message.tap.merge", Picture(type.Id), Picture(chains->GetNext(type.Id)));
    }
};

struct WrongMergeDef {
    struct Condition {
        std::string Name, Target;
        void Describe(Members& m) { m("Name", Name)("Target", Target); }
    };
    int HintNum = 0;
    std::vector<Condition> Conditions;
    void Describe(Members& m) { m("HintNum", HintNum)("Conditions", Conditions); }

    bool IsForLevel(int level) const {  // False if the hint is only for players of lower levels.
        return std::ranges::all_of(Conditions, [&](const Condition& condition) {
            return condition.Name != "LevelLowerCondition" || level < ReadInt(condition.Target).value_or(0);
        });
    }
};

// Explains why a drop has merged nothing.
class WrongMerges : public Component<WrongMerges> {
public:
    void OnRegisterEntity(ECSEntity& entity) override {
        auto defs = HybridConfigDataMapper("configs/microTutorials.data").LoadData<std::vector<WrongMergeDef>>();
        if (!defs) return LogBook::Error(defs.error());
        defs_ = *std::move(defs);
        dynamic_cast<BoardController&>(entity).Events().On<WrongMerge>().Connect(this, &WrongMerges::Explain);
    }

private:
    void Explain(const WrongMerge& drop) {
        const auto def = std::ranges::find(defs_, static_cast<int>(drop.HintNum), &WrongMergeDef::HintNum);
        if (def == defs_.end()) return;
        const int about = drop.About ? drop.About->PieceType() : PieceType::None;
        switch (drop.HintNum) {
            case WrongMerge::UnlikeItems:
                if (def->IsForLevel(PlayersLevel())) HintLine::AddError("message.error.unlikeMerge");
                break;
            case WrongMerge::TwoItems:
                if (def->IsForLevel(PlayersLevel())) HintLine::AddError("message.error.twoPieceMerge");
                break;
            case WrongMerge::TapOnlyItems:
                if (about != PieceType::Soft1 && about != PieceType::Hard1)
                    HintLine::AddError("message.error.tapOnlyMerge", Picture(about));
                break;
            case WrongMerge::HolderItems:
                if (drop.About) HintArrowView::Over(*drop.About);
                HintLine::AddError("message.error.chopOnlyMerge", Picture(about));
                break;
        }
    }
    std::vector<WrongMergeDef> defs_;
};
}  // namespace

std::shared_ptr<IECSComponent> NewMergeHints() { return New<MergeHints>(); }
std::shared_ptr<IECSComponent> NewIdleTaps() { return New<IdleTaps>(); }
std::shared_ptr<IECSComponent> NewWrongMerges() { return New<WrongMerges>(); }
