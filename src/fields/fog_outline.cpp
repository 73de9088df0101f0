#include "fields/fog_outline.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "engine/scene/moves.h"
#include "fields/fogs_data_manager.h"
#include "render/board_renderer.h"

namespace {
constexpr int kOrder = -32755;  // Z-order: above the flat sheets of the fog, below its clouds.
constexpr double kFade = 0.5;
const Color kLine{0.55F, 0.65F, 0.9F, 0.7F};
}  // namespace

void FogOutline::OnSetUp(SetUpStage stage, BoardController& board, bool) {
    const auto fogs = GameData<FogsDataManager>();
    if (stage != SetUpStage::Ready || !fogs) return;
    board_ = &board;
    fogs->OnCleared.Connect(this, &FogOutline::DrawSoon);
    fogs->OnUnlocked.Connect(this, &FogOutline::DrawSoon);
    Draw();
}

// Draws the lines again after a short delay, when the new paths are known.
void FogOutline::DrawSoon() {
    Tween::Kill(this);
    Tween(this).Wait(0.3).Call([this] { Draw(); });
}

void FogOutline::Draw() {
    const auto grid = board_->GetComponent<BoardRenderer>()->SectorsContainer();
    const auto definition = board_->BoardDef();
    if (!grid) return;
    auto* object = grid->AddChild("FogSectors");
    object->SetScale({definition->UnitSize, definition->UnitSize, 1});
    auto* lines = object->Add<MeshRenderer>();
    lines->SetMesh(OutlineOf(definition->Width, definition->Height, GameData<FogsDataManager>()->GetFoggedAreas(),
                             {Sprites::Get("FogSectorLine"), Sprites::Get("FogSectorCorner2"),
                              Sprites::Get("FogSectorCorner3"), Sprites::Get("FogSectorCorner4")}));
    lines->SetSortingOrder(kOrder);
    lines->OwnMaterial().Set(&Look::tint, kLine);
    const auto before = std::exchange(lines_, object);
    if (!before) return;
    lines->OwnMaterial().SetAlpha(0);
    auto* old = &before->Get<MeshRenderer>()->OwnMaterial();
    Tween(object).Append(FadeTo(&lines->OwnMaterial(), kLine.a, kFade));
    Tween(object).Append(FadeTo(old, 0, kFade)).OnEnd([before] {
        if (before) before->Destroy();
    });
}
