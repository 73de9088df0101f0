// An islander on the board: breathes, does something of his own now and then, and is glad when he hands something out.
#pragma once
#include "engine/scene/animator.h"
#include "render/piece_board_element_view.h"

class CustomerPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<CustomerPieceView>& f);
    void OnCreated() override;
    void ToggleLockView(bool enabled) override;
    void StartRewardAnimation();

private:
    void OnState(const std::string& state);
    Animator& Moves() const { return *Where()->Get<Animator>(); }
    std::vector<std::string> pastimes_;  // states that follow the first one, each as often
};
