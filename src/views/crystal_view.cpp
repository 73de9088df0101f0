// The view of the wishing orb, which can replace any piece in a merge. While the player drags the orb, a sound plays,
// and the best group of pieces for a merge with the orb is highlighted: the one that gives the most experience. Among
// groups of one type, near ones are preferred.
#include <limits>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "engine/base/holds.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "views/cell_hints.h"
#include "views/guiding_view.h"

namespace {
using Flag = PieceTypeFilter;

bool IsNeverProposed(int type) {
    using namespace PieceType;
    constexpr int kTypes[] = {E1_AR,     E2_AR,         CH_Free,   SN_CH_A_Free, SN_CH_B_Free, SN_CH_B_Rich,
                              CH_NPC,    IslandEnergy1, Infinity1, Worker1,      Boost_CR,     Boost_CR1,
                              Boost_CR2, Boost_CR3,     Boost_WR,  Fog,          Mist,         LockedEmpty};
    constexpr Flag kKinds[] = {Flag::Fake,       Flag::Multicellular, Flag::Character, Flag::OrderPiece,
                               Flag::Ingredient, Flag::Garden,        Flag::Obstacle};
    return Holds(kTypes, type) || std::ranges::any_of(kKinds, [type](Flag kind) { return Is(type, kind); });
}
float ExperienceOf(int type) {
    if (const auto* def = GetPieceDef(type))
        for (const auto& reward : def->CreateRewards)
            if (reward.Currency == Currency::Experience) return static_cast<float>(reward.Amount);
    return 0;
}

class BestGroup {
public:
    explicit BestGroup(const Piece& orb) : logic_(*orb.Board()->BoardLogic()), orb_(orb.CachedPosition()) {
        const auto& chains = *logic_.GetComponent<MatchDefinitionComponent>();
        for (const auto& [type, cells] : logic_.PositionsCache()->Cache())
            if (!IsNeverProposed(type) && chains.GetLast(type) != type &&
                static_cast<int>(cells.size()) >= chains.GetPieceAmountForMatch(type) - 1)
                Consider(type, cells);
    }
    Cells cells;

private:
    void Consider(int type, const Cells& all) {
        Cells seen;
        float nearest = std::numeric_limits<float>::max();
        for (const auto& at : all) {
            if (Holds(seen, at)) continue;
            Cells group = GroupAt(at);
            if (group.empty()) continue;
            Cells with_orb = group;
            with_orb.push_back(orb_);
            const auto merge = logic_.GetComponent<MatchActionBuilderComponent>()->CheckMatch(with_orb, type, at);
            if (!merge.merges) continue;
            seen.insert(seen.end(), group.begin(), group.end());
            // Together with the orb, the group must have three pieces, or a multiple of five.
            if (group.size() != 2 && group.size() % 5 != 4) continue;
            float way = std::numeric_limits<float>::max();
            for (const auto& cell : group) way = std::min(way, BoardPosition::SqrMagnitude(orb_, cell));
            if (way > nearest) continue;
            nearest = way;
            const float worth = Worth(type, merge);
            if (worth < best_) continue;
            best_ = worth;
            cells = std::move(group);
        }
    }
    Cells GroupAt(BoardPosition at) const {
        const auto finder = logic_.GetComponent<FieldFinderComponent>();
        Cells group;
        if (finder->Find(at, group, true) == PieceType::None) return {};
        std::erase_if(group, [&](auto cell) { return logic_.IsLockedCell(cell, finder->Drops); });
        return group;
    }
    static float Worth(int type, const MatchCheck& merge) {
        const int made = PieceType::Is(merge.next, Flag::Fake) ? merge.next + 1 : merge.next;
        if (PieceType::Is(made, Flag::Character)) return 3 * ExperienceOf(type) + 1;
        return ExperienceOf(made) * static_cast<float>(merge.result);
    }

    const BoardLogicComponent& logic_;
    BoardPosition orb_;
    float best_ = std::numeric_limits<float>::lowest();
};

class CrystalPieceView : public GuidingPieceView {
public:
    static void Describe(Fields<CrystalPieceView>&) {}

protected:
    std::vector<Handle<Piece>> FindTargets() const override {
        std::vector<Handle<Piece>> group;
        const auto places = CellHintsComponent::Of(*this);
        if (places && places->OnDragStartBoost(ShownPiece()->CachedPosition())) return group;
        for (const auto& cell : BestGroup(*ShownPiece()).cells)
            group.push_back(ShownPiece()->Board()->BoardLogic()->GetPieceAt(cell));
        return group;
    }
    void OnLifted() override {
        if (const auto audio = JxAudioService::Current()) audio->Play(SoundId::CrystalDrag, true);
    }
    void OnRest() override {
        if (const auto audio = JxAudioService::Current()) audio->Stop(SoundId::CrystalDrag);
        if (const auto places = CellHintsComponent::Of(*this)) places->OnDragEnd();
    }
};
const InTemplates<CrystalPieceView, PieceBoardElementView> registered("CrystalPieceView");
}  // namespace
