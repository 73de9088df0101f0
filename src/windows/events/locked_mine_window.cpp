// Shows which wonder unlocks a chained mine. "Find" points at the wonder's plinth, on the board or in an air ship.
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "views/hint_arrow.h"
#include "world/mines/mine.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"

namespace {
class HelpUnlockMineWindow : public Showing<HelpUnlockMine, Popup> {
public:
    static void Describe(Fields<HelpUnlockMineWindow>& f) {
        f.Bind("#MessageLabel", &HelpUnlockMineWindow::message_)
            .Bind("#DelimiterLabel", &HelpUnlockMineWindow::name_)
            .Bind("#PieceAnchor", &HelpUnlockMineWindow::monument_)
            .Bind("#ButtonFind", &HelpUnlockMineWindow::find_)
            .Handler("OnClickFind", &HelpUnlockMineWindow::OnClickFind);
    }
    void OnShow() override {
        finds_ = false;
        SetTitle(LocalizationService::Get("window.LockMine.title"));
        message_->SetText(LocalizationService::Get("window.LockMine.message"));
        SetText(*find_, LocalizationService::Get("common.button.find"));
        const std::string monument = Monument();
        name_->SetText(LocalizationService::Get("piece.name." + monument, monument));
        monument_->Show(monument);
    }
    void OnClickFind() {
        finds_ = true;
        Close();
    }
    void OnClosed() override {
        if (!std::exchange(finds_, false)) return;
        const int plinth = PieceType::Parse(Monument()) - 1;
        const auto logic = FirstBoard()->BoardLogic();
        const auto ships = logic->GetComponent<AirShipLogicComponent>();
        if (const auto ship = ships ? ships->FindWithPayload(plinth) : nullptr) {
            ship->ShowArrow();
            return;
        }
        const auto plinths = logic->PositionsCache()->GetUnlockedPiecePositionsByType(plinth);
        if (plinths.empty()) return;
        HintArrowView::RemoveFrom(*logic->PieceAt(plinths.front()));
        HintArrowView::Over(plinths.front(), {.focus = true, .loop = true});
    }

private:
    std::string Monument() {
        const auto mines = GameData<PiecesMineDataManager>();
        const auto* mine = mines ? mines->GetMine(Model().PieceId) : nullptr;
        return mine ? mine->LockedByMonument : std::string();
    }
    Handle<Label> message_, name_;
    Handle<Icon> monument_;
    Handle<Button> find_;
    bool finds_ = false;
};
const InTemplates<HelpUnlockMineWindow, Popup> registered("HelpUnlockMineWindow");
}  // namespace
