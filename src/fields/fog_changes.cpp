#include "fields/fog_changes.h"
#include <algorithm>
#include "board/piece_type.h"
#include "fields/field_def.h"

namespace {
using Cells = std::vector<BoardPosition>;

Cells TakeFromFirst(std::vector<FogDef>& fogs, const std::string& piece, FogDef*& from) {
    for (auto& fog : fogs)
        if (const auto found = fog.Pieces.find(piece); found != fog.Pieces.end()) {
            from = &fog;
            Cells cells = std::move(found->second);
            fog.Pieces.erase(found);
            return cells;
        }
    return {};
}
}  // namespace

void FitFogsToSave(std::vector<FogDef>& fogs, const FieldDefComponent& save) {
    if (!save.Pieces) return;
    const auto has = [&](const auto& is) { return std::ranges::any_of(*save.Pieces, is, &PieceSaveItem::Id); };
    FogDef* fog = nullptr;
    if (has([](int id) { return PieceType::Parse(id).find("MN_B") != std::string::npos; })) {
        const Cells cells = TakeFromFirst(fogs, "MN_B", fog);
        if (fog) {
            auto& other = fog->Pieces["MN_A"];
            other.insert(other.end(), cells.begin(), cells.end());
        }
    }
    if (has([](int id) { return id == PieceType::BM || id == PieceType::BMFake; }))
        TakeFromFirst(fogs, PieceType::Parse(PieceType::BMFake), fog);
}
