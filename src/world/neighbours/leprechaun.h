// Fergal Clover, the leprechaun beside the silver mist. He appears when the first silver mist is gone. A tap on him
// opens a window about the islet under the mist.
#pragma once
#include "fields/field_controller.h"
#include "render/board_element_view.h"
#include "render/custom_touchables.h"

class LeprechaunView : public AnimatedBoardElementView, public ICustomTouchableBoardObject {
public:
    static void Describe(Fields<LeprechaunView>&) {}
    void Init(BoardRenderer& context) override;
    void PlayShow() override;
    void PlayIdle() override;
    bool IsShowed() const { return is_showed_; }
    bool OnClick() override;

private:
    bool is_showed_ = false;
};

// Component of the board. Adds the leprechaun to the main island.
class LeprechaunOnBoard : public Component<LeprechaunOnBoard>, public ISetUpPart {
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
};
