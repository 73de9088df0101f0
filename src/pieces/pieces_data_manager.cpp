#include "pieces/pieces_data_manager.h"
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "engine/system/plain_text.h"

int SimplePieceDef::Id() const { return PieceType::Parse(Uid); }
int PieceMakingDef::Id() const {
    const auto parts = Split(Uid, '_', Empty::Drop);
    return PieceType::Parse(parts.size() < 2 ? std::string_view(Uid) : parts[0]);
}
int PieceReproductionDef::ObstacleType() const { return PieceType::Parse(Obstacle); }
std::string PieceDef::Name() const {
    const std::string key = "piece.name." + Uid;
    return LocalizationService::Get(key, key);
}

namespace {
template <class Record, class F>
void ForEachIn(const char* table, F use) {
    auto rows = HybridConfigDataMapper(table).LoadData<std::vector<Record>>();
    if (!rows) return LogBook::Error("[PiecesDataManager]: config not loaded: " + rows.error());
    for (auto& row : *rows) use(row);
}
}  // namespace

void PiecesDataManager::Reload() {
    SequenceData::Reload();
    pieces_.clear();
    patterns_.clear();
    beds_.clear();
    ForEachIn<PieceDef>("configs/pieces.data", [&](PieceDef& def) {
        if (const int id = def.Id(); id != PieceType::None) pieces_.try_emplace(id, std::move(def));
    });
    const auto piece = [&](int id) {
        const auto found = pieces_.find(id);
        return found == pieces_.end() ? nullptr : &found->second;
    };
    ForEachIn<PieceReproductionDef>("configs/piecesReproduction.data", [&](PieceReproductionDef& def) {
        auto* bed = piece(def.Id());
        if (!bed) return;
        PieceType::AddFilter(def.Id(), PieceTypeFilter::Reproduction);
        if (const int fallow = def.ObstacleType(); fallow != PieceType::None && fallow != PieceType::Empty)
            beds_[fallow] = def.Id();
        bed->ReproductionDef = std::move(def);
    });
    ForEachIn<PieceMakingDef>("configs/piecesMaking.data", [&](PieceMakingDef& def) {
        auto* wonder = piece(def.Id());
        if (!wonder) return;
        AddSequence(def.Uid, def.PieceWeights);
        wonder->MakingDef.push_back(std::move(def));
    });
    ForEachIn<PieceCanUpgradeDef>("configs/piecesToUpgradeMonument.data", [&](PieceCanUpgradeDef& def) {
        if (auto* part = piece(def.Id())) part->UpgradeDef = std::move(def);
    });
    ForEachIn<SpawnPieceDef>("configs/piecesSpawn.data",
                             [&](SpawnPieceDef& def) { patterns_.try_emplace(def.Id(), std::move(def)); });
}

const PieceDef* PiecesDataManager::GetPieceDef(int id) const {
    const auto found = pieces_.find(id);
    return found == pieces_.end() ? nullptr : &found->second;
}
void PiecesDataManager::SetSpawnPieces(int surprise, std::vector<CurrencyPair> pieces) {
    if (const auto found = pieces_.find(surprise); found != pieces_.end())
        found->second.SpawnPieces = std::move(pieces);
}
const SpawnPieceDef* PiecesDataManager::GetSpawnDef(int id) const {
    const auto found = patterns_.find(id);
    return found == patterns_.end() ? nullptr : &found->second;
}
int PiecesDataManager::GetReproductionPieceIdByObstaclePieceId(int obstacleId) const {
    const auto found = beds_.find(obstacleId);
    return found == beds_.end() ? PieceType::None : found->second;
}

const PieceDef* GetPieceDef(int id) {
    const auto manager = GameData<PiecesDataManager>();
    return manager ? manager->GetPieceDef(id) : nullptr;
}
