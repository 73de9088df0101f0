// Shows an effect around a piece while the piece is in some state. Another state can have another effect, or none.
#pragma once
#include "render/board_element_view.h"

class PieceBoardElementView;

class StateEffect {
public:
    // `effect`: the name of a template, or "" for no effect. Call with "" before the view returns to its pool.
    void Show(PieceBoardElementView& around, std::string_view effect);

private:
    std::string name_;
    Handle<BoardElementView> effect_;
};
