// The bubble above a piece that gives endless energy or an extra builder. Shows how long the effect will last. A tap on
// the bubble counts as a tap on the piece.
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/touch_reaction.h"
#include "views/ui_board_view.h"

namespace {
class InfinityBubbleView : public UIBoardView {
public:
    static void Describe(Fields<InfinityBubbleView>& f) {
        f.Bind("canvas/#panel/jump/message", &InfinityBubbleView::message_);
        f.Handler("OnClick", &InfinityBubbleView::OnClick);
    }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        defaultPriority = -1;  // A priority below 0 keeps the panel visible.
        SetPriority(defaultPriority);
        const auto* def = GetPieceDef(piece.PieceType());
        constexpr int kHour = 3600;
        const int delay = def ? def->Delay : 0;
        message_->SetText(delay > 0 && delay % kHour == 0
                              ? std::to_string(delay / kHour) + LocalizationService::Get("common.abbreviation.hour")
                              : DateTimeExtension::GetDelayText(delay, {.colon = false, .seconds = false}));
    }
    bool IsTop() const override { return true; }

private:
    void OnClick() {
        if (!Context || Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
        if (const auto tap = Context->GetComponent<TouchReactionComponent>()) tap->Touch(Context->CachedPosition());
    }
    Handle<Label> message_;
};
const InTemplates<InfinityBubbleView, UIBoardView> registered("InfinityBubbleView");
}  // namespace
