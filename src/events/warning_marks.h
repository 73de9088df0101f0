// Stars over all pieces of some types within the player's reach, for as long as an event asks for them.
//
//     marks_ = Add<WarningMarks>(ViewType::WarningEvent);  // of an entity that ends with the event
//     marks_->Set({PieceType::CH1_A, PieceType::CH1_B});
#pragma once
#include <functional>
#include <set>
#include "core/entity.h"
#include "views/view_type.h"

class Piece;

class WarningMarks : public Component<WarningMarks> {
public:
    explicit WarningMarks(ViewType view) : view_(view) {}
    void Set(const std::vector<int>& types, bool bright = true);  // in place of those before
    std::function<bool(Piece&)> Accepts;                          // none: all of them
    void Refresh();

    void OnRegisterEntity(ECSEntity& owner) override;
    void OnUnRegisterEntity(ECSEntity& owner) override;

private:
    void Show(int type, bool shown);
    void Show(Piece& piece, bool shown) const;
    const ViewType view_;
    std::set<int> types_;
    bool bright_ = true;
};
