#include "views/state_effect.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"

void StateEffect::Show(PieceBoardElementView& around, std::string_view effect) {
    if (std::exchange(name_, std::string(effect)) == effect) return;
    auto& renderer = *around.GetBoardRenderer();
    if (effect_) renderer.DestroyElement(*effect_);
    effect_ = renderer.CreateBoardElement<BoardElementView>(effect);
    if (!effect_) return;
    effect_->Init(renderer);
    effect_->Owner()->SetParent(*around.Owner(), Keep::Nothing);
}
