#include "world/wonders/upgradeable.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"

void UpgradeablePieceComponent::OnRegisterEntity(ECSEntity& entity) {
    piece_ = dynamic_cast<Piece*>(&entity);
    const auto* def = GetPieceDef(piece_->PieceType());
    if (!levels_.empty() || !def) return;
    for (const auto& making : def->MakingDef) levels_.push_back(making.UpgradePrice);
}

int UpgradeablePieceComponent::GetNextLevelPoints(int level) const {
    return levels_.empty() ? 0 : levels_[static_cast<std::size_t>(std::clamp(level + 1, 0, GetMaxLevel()))];
}
float UpgradeablePieceComponent::GetNextLevelPercent() const {
    const int needed = GetNextLevelPoints(Level());
    return needed > 0 ? static_cast<float>(points_) / static_cast<float>(needed) : 0;
}

int UpgradeablePieceComponent::AddPoints(int points, bool isUpdateView) {
    if (IsReachedMaxLevel()) return Level();
    points_ += points;
    const int before = level_;
    for (int needed; !IsReachedMaxLevel() && points_ >= (needed = GetNextLevelPoints(level_)); OnLevelUp()) {
        points_ -= needed;
        ++level_;
    }
    if (IsReachedMaxLevel()) points_ = 0;
    else if (points_ > 0 || level_ == before) OnUpgrade(isUpdateView);
    return level_;
}

void UpgradeablePieceComponent::OnAddToBoard(BoardPosition position, Piece&) {
    const auto field = PlayedFieldDef();
    const auto saved = field ? field->UpgradeablePieces.Take(position) : std::nullopt;
    if (!saved) return;
    level_ = std::max(0, saved->Level);
    points_ = std::max(0, saved->Points);
}
void UpgradeablePieceComponent::SaveTo(FieldDefComponent& save) const {
    save.UpgradeablePieces.Add({piece_->PieceType(), piece_->CachedPosition(), level_, points_});
}

OrderedMap<int, int> UpgradesOf(const Piece& piece) {
    OrderedMap<int, int> upgrades;
    const int type = piece.PieceType();
    const auto* def = GetPieceDef(type);
    if (!def || !def->UpgradeDef) return upgrades;
    const auto& chains = *piece.Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>();
    const int wonder = chains.GetLast(type);
    upgrades[wonder] = def->UpgradeDef->UpgradePoints;
    if (chains.GetPrevious(wonder) == type) upgrades[wonder - 1] = 1;
    return upgrades;
}
