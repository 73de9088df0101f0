#include "trade/customer_view.h"
#include "engine/scene/animator.h"

static const InTemplates<CustomerPieceView, PieceBoardElementView> view("CustomerPieceView");

void CustomerPieceView::StartRewardAnimation() { Owner()->Get<Animator>()->Play("Reward"); }
