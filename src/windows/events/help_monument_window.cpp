// Explains how to build a wonder: merge pieces, bring four top pieces of the chain to the plinth, and get gifts from
// the wonder. The help button opens the whole chain in the Book of Things.
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/game_data.h"
#include "core/localization.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex_content.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"
#include "world/wonders/making_life.h"
#include "world/wonders/wonder.h"

namespace {
class HelpMonumentWindow : public Showing<HelpMonument, Popup> {
public:
    static void Describe(Fields<HelpMonumentWindow>& f) {
        f.Bind("#Merged", &HelpMonumentWindow::merged_)
            .Bind("#Placed", &HelpMonumentWindow::placed_)
            .Bind("#Result", &HelpMonumentWindow::result_)
            .Bind("#WonderAnchor1", &HelpMonumentWindow::wonder_)
            .Bind("#Gifts", &HelpMonumentWindow::gifts_)
            .Bind("#MessageSlot1", &HelpMonumentWindow::merge_)
            .Bind("#MessageSlot2", &HelpMonumentWindow::bring_)
            .Bind("#MessageSlot3", &HelpMonumentWindow::enjoy_)
            .Handler("OnClickHelp", &HelpMonumentWindow::OnClickHelp);
    }
    void OnShow() override {
        const auto& chains = *GameData<MatchDefinitionComponent>();
        const int wonder = chains.GetLast(Model().Monument), placed = chains.GetPrevious(wonder);
        const std::string name = PieceType::Parse(wonder);
        SetTitle(LocalizationService::Get("piece.name." + name, name));
        for (auto* icon : merged_->AllBelow<Icon>()) icon->Show(PieceType::Parse(chains.GetPrevious(placed)));
        for (auto* icon : placed_->AllBelow<Icon>()) icon->Show(PieceType::Parse(placed));
        result_->Show(PieceType::Parse(placed));
        wonder_->Show(name);
        ShowGifts(wonder);
        merge_->SetText(LocalizationService::Get("message.help.monument.1"));
        bring_->SetText(LocalizationService::Get("message.help.monument.2"));
        enjoy_->SetText(LocalizationService::Get("message.help.monument.3"));
    }
    void OnClickHelp() {
        const int first = GameData<MatchDefinitionComponent>()->GetFirst(Model().Monument);
        UIService::Current()->ShowWindow(CodexModel{CodexTabName::Main, first});
    }
    void OnClosed() override {
        if (!std::exchange(Model().IsHintAirship, false)) return;
        const auto ships = BoardPart<AirShipLogicComponent>();
        const auto ship = ships ? ships->FindWithPayload(Model().Monument - 1) : nullptr;
        if (ship) ship->ShowArrow();
    }

private:
    void ShowGifts(int wonder) {
        const auto* def = GetPieceDef(wonder);
        if (!def || def->MakingDef.empty()) return;
        const auto gifts = MakingLifeComponent::PossibleRewards(def->MakingDef.front());
        auto next = gifts.begin();
        for (auto* icon : gifts_->AllBelow<Icon>(true)) {
            icon->Owner()->SetActive(next != gifts.end());
            if (next != gifts.end()) icon->Show(PieceType::Parse((next++)->first));
        }
    }
    Handle<SceneObject> merged_, placed_, gifts_;
    Handle<Icon> result_, wonder_;
    Handle<Label> merge_, bring_, enjoy_;
};
const InTemplates<HelpMonumentWindow, Popup> registered("HelpMonumentWindow");
}  // namespace
