// Developer tool that writes a label on each cell of the board, such as its coordinates. Labels are updated every
// frame, until they are switched off or the board is left.
#pragma once
#include <map>
#include "board/board_controller.h"
#include "engine/scene/scene.h"
#include "render/board_element_view.h"

class CellLabels : public Behaviour {
public:
    using Text = std::string (*)(BoardController&, BoardPosition);         // Returns a cell's label; empty: no label.
    static std::string Place(BoardController& board, BoardPosition cell);  // Coordinates, such as "22:10".
    static std::string Lock(BoardController& board, BoardPosition cell);   // "lock" if the cell is locked.
    static std::string Name(BoardController& board, BoardPosition cell);   // Name of the piece, fog or silver mist.

    static void Show(Text text, bool on);
    static bool AreShown(Text text) { return static_cast<bool>(Find(text)); }

    explicit CellLabels(Text text) : text_(text) {}
    void Update() override;
    void OnDestroyed() override;

private:
    struct Label {
        std::string text;
        Handle<BoardElementView> view;
    };
    static Handle<CellLabels> Find(Text text);
    Text text_;
    std::map<std::pair<int, int>, Label> labels_;
};
