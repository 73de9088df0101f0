// Fergal Clover waits beside the silver mist. Once its first cell has opened he can be seen, and tells whoever taps him
// what lies on that islet.
#pragma once
#include "fields/field_controller.h"
#include "render/board_element_view.h"
#include "render/custom_touchables.h"

class LeprechaunView : public AnimatedBoardElementView, public ICustomTouchableBoardObject {
public:
    static void Describe(Fields<LeprechaunView>&) {}
    void Init(BoardRenderer& context) override;
    void PlayShow() override;  // he hops out
    void PlayIdle() override;
    bool IsShowed() const { return is_showed_; }
    bool OnClick() override;

private:
    bool is_showed_ = false;
};

class LeprechaunOnBoard : public Component<LeprechaunOnBoard>, public ISetUpPart {  // of the main island
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
};
