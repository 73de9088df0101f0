#include "fields/field_def.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "profile/current_profile.h"
#include "profile/user_profile.h"

namespace {
const InRecords<FieldDefComponent> registered("FieldDefComponent");

struct PieceIds {  // Saved as "7,9".
    std::vector<int> Ids;
    std::string Serialize() const {
        std::string text;
        for (const int id : Ids) text += (text.empty() ? "" : ",") + std::to_string(id);
        return text;
    }
    bool Deserialize(std::string_view text) {
        for (const auto part : Split(text, ',', Empty::Drop))
            if (const auto id = ReadInt(part)) Ids.push_back(*id);
            else return false;
        return true;
    }
};
// An empty list is saved as null.
void DescribeIds(Members& m, std::string_view name, std::vector<int>& ids) {
    std::optional<PieceIds> text;
    if (!ids.empty()) text = {ids};
    m(name, text);
    if (m.Reading()) ids = text ? text->Ids : std::vector<int>();
}
}  // namespace

void FieldDefComponent::Describe(Members& m) {
    DescribeIds(m, "UnlockPieces", built_);
    DescribeIds(m, "ExtraPieces", extra_);
    UpgradeablePieces.Describe("UpgradeablePieces", m);
    m("VIPIslandState", VIPIslandState)("Pieces", Pieces);
    Rewards.Describe("Rewards", m);
    Lives.Describe("Lives", m);
    m("Loops", Loops);
    Buildings.Describe("Buildings", m);
    Workers.Describe("Workers", m);
    m("Mists", Mists);
}

void FieldDefComponent::Collect() {
    const auto board = FirstBoard();
    if (!board || board->BoardLogic()->PositionsCache()->Cache().empty()) return;  // The board has no pieces yet.
    const auto logic = board->BoardLogic();
    Pieces = UnknownPieces;
    Rewards.Clear(), Lives.Clear(), Buildings.Clear(), UpgradeablePieces.Clear(), Workers.Clear();
    for (const auto& [type, cells] : logic->PositionsCache()->Cache()) {
        if (cells.empty()) continue;
        // Leave out the fogs: FogSaveComponent saves them.
        if (type != PieceType::Fog) Pieces->push_back({{}, type, cells});
        for (const auto& cell : cells)
            if (const auto* piece = logic->PieceAt(cell))
                for (const auto& part : piece->GetComponentsBy<ISavedPart>()) part->SaveTo(*this);
    }
    std::ranges::stable_sort(*Pieces, std::ranges::greater(), &PieceSaveItem::Id);
}

void FieldDefComponent::ForgetUntaken() {
    Rewards.Forget(), Lives.Forget(), Buildings.Forget(), UpgradeablePieces.Forget(), Workers.Forget();
}

bool FieldDefComponent::IsPieceBuilt(int id) const { return Holds(built_, id); }
void FieldDefComponent::AddOnce(int id, std::vector<int>& list) {
    if (!Holds(list, id)) list.push_back(id);
}

Handle<FieldDefComponent> PlayedFieldDef() {
    const auto profile = CurrentProfile();
    return profile && profile->Field() ? profile->Field()->GetComponent<FieldDefComponent>() : nullptr;
}
