#include "devtools/ground_tuner.h"
#include "board/board_definition.h"
#include "board/first_board.h"
#include "engine/draw/renderers.h"
#include "fields/field_data_manager.h"

Handle<CellsMeshDebuger> CellsMeshDebuger::Here() {
    const auto board = FirstBoard();
    const auto grid = board ? board->BoardDef()->SectorsGridView : nullptr;
    auto* cells = grid ? grid->Find("_cells") : nullptr;
    if (!cells) return nullptr;
    auto* there = cells->Get<CellsMeshDebuger>();
    return there ? there : cells->Add<CellsMeshDebuger>();
}

void CellsMeshDebuger::LateUpdate() {
    constexpr float kVisibleChange = 0.001F;
    const bool is_scaled = std::abs(look.tile_scale - drawn_.tile_scale) > kVisibleChange;
    if (!is_scaled && look.has_connectors == drawn_.has_connectors) return;
    drawn_ = look;
    const auto field = GameData<FieldDataManager>();
    const auto tile = [&](int x, int y) { return field->GetTileId(x, y); };
    Owner()->Get<MeshRenderer>()->SetMesh(GroundMesh(field->Settings().Name, *FirstBoard()->BoardDef(), tile, look));
}
