// Tool window that finds a cell by its coordinates, such as "22, 10" or "22x10". The camera moves there, and the window
// shows what is in the cell.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/system/plain_text.h"
#include "engine/ui/text_field.h"
#include "fields/field_data_manager.h"
#include "render/board_tiles.h"
#include "ui/window.h"
#include "views/hint_arrow.h"

namespace {
std::string Colored(const char* color, const std::string& text) {
    return std::string("<color=") + color + ">" + text + "</color>";
}
constexpr auto kWrong = "#FF0000", kFine = "#0000FF";

std::string WhatIsAt(BoardPosition cell, const BoardLogicComponent& logic) {
    const auto* piece = logic.PieceAt(cell);
    const int type = piece ? piece->PieceType() : PieceType::None;
    const bool nothing = type <= PieceType::Empty || type == PieceType::LockedEmpty || type == PieceType::Fog;
    const bool water = GameData<FieldDataManager>()->GetTileId(cell.X, cell.Y) == BoardTiles::WATER_TILE_ID;
    return Format("Cell: [{0},{1}]{2}{3}\n", cell.X, cell.Y, water ? " Water " : "",
                  type == PieceType::Fog ? " Fog " : "") +
           (nothing ? "Piece: N/A" : Colored(kFine, Format("Piece: [id:{0}] {1}", type, PieceType::Parse(type))));
}

class FindCellCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<FindCellCheatSheetWindow>& f) {
        f.Bind("#Input", &FindCellCheatSheetWindow::typed_).Bind("#Info", &FindCellCheatSheetWindow::info_);
    }
    void OnCreated() override {
        typed_->OnChange.Connect(this, [this] { Find(); });
    }
    void OnShow() override {
        SetTitle("Find a cell");
        Find();
    }
    void OnOpened() override { typed_->Focus(); }

private:
    void Find() {
        if (arrow_) arrow_->Remove();
        info_->SetText(Look());
    }
    std::string Look() {
        std::string typed(Trimmed(typed_->Text()));
        if (typed.empty()) return Colored(kFine, "Enter cell coordinates...");
        for (char& c : typed)
            if (std::string_view(",. ;xX:").find(c) != std::string_view::npos) c = ' ';
        const auto parts = Split(typed, ' ', Empty::Drop);
        const auto x = parts.size() == 2 ? ReadInt(parts[0]) : std::nullopt, y = x ? ReadInt(parts[1]) : std::nullopt;
        if (!y) return Colored(kWrong, "Bad input!");
        const auto board = FirstBoard();
        const BoardPosition cell{*x, *y, BoardLayer::Piece};
        if (!board->BoardLogic()->IsPointValid(cell)) return Colored(kWrong, "Out of bounds!");
        const auto place = board->BoardDef();
        place->ViewCamera->SetPosition(place->GetPiecePosition(*x, *y).Flat());
        arrow_ = HintArrowView::Over(cell);
        return WhatIsAt(cell, *board->BoardLogic());
    }

    Handle<TextField> typed_;
    Handle<Label> info_;
    Handle<HintArrowView> arrow_;
};
const InTemplates<FindCellCheatSheetWindow, Popup> registered("FindCellCheatSheetWindow");
}  // namespace
