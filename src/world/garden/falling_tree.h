// Shows how a felled tree falls over beside its stump and disappears in a cloud of dust and leaves.
#pragma once
#include "engine/draw/renderers.h"
#include "render/piece_board_element_view.h"

class FallingTreeView : public BoardElementView {
public:
    static void Describe(Fields<FallingTreeView>& f);
    static void Show(const PieceBoardElementView& stump, std::shared_ptr<const Sprite> tree);

private:
    Handle<SpriteRenderer> tree_;
    Handle<SceneObject> land_;
};
