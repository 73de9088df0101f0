// Moments for screenshots: the Book of Things, and the window with the chances of a chest.
#include "board/piece_type.h"
#include "engine/app/moment.h"
#include "progress/codex.h"
#include "progress/codex_content.h"
#include "ui/ui_manager.h"
#include "windows/quests/codex_item.h"
#include "world/treasures/chances.h"

namespace {
// Opens the book as it looks after some weeks: many pieces are found, and some gifts are still unclaimed.
void ShowCodex(CodexTabName tab) {
    Moment::Show("main");
    const auto codex = GameData<CodexDataManager>();
    using namespace PieceType;
    for (const int last : {A6, B6, C4, D3, PR_C5, PR_A3, CH2_A, HL1_A, NPC_A, NPC_B, NPC_C3})
        for (const int piece : codex->Chains().GetChain(last)) {
            codex->OnPieceBuilded(piece);
            if (piece != B6 && piece != NPC_C3) codex->ClaimRewardForPiece(piece);
            if (piece == last) break;
        }
    Moment::Frames(200);
    UIService::Current()->ShowWindow(CodexModel{tab});
    Moment::Frames(150);
}
const Moment codex("codex", [] { ShowCodex(CodexTabName::Main); });
const Moment codex_islanders("codex-islanders", [] { ShowCodex(CodexTabName::Characters); });

const Moment gift("codex-gift", [] {  // The gifts are just being opened.
    ShowCodex(CodexTabName::Main);
    for (auto* item : UIService::Current()->GetShowed("CodexWindow")->Owner()->AllBelow<CodexItemView>())
        if (item->Item().State == CodexItemState::PendingReward) item->Owner()->Get<Button>()->OnClick(0);
    Moment::Frames(40);
});
const Moment chances("chances", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow(
        ChancesOf("Fergal's Surprise", {PieceType::CH2_TR, PieceType::CH_NPC, PieceType::SK2_PR}));
    Moment::Frames(90);
});
}  // namespace
