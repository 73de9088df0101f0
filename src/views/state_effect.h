// What flickers about a piece as long as it is in some state: one effect, another one, or none.
#pragma once
#include "render/board_element_view.h"

class PieceBoardElementView;

class StateEffect {
public:
    void Show(PieceBoardElementView& around, std::string_view effect);  // "": none; also before that view is given back

private:
    std::string name_;
    Handle<BoardElementView> effect_;
};
