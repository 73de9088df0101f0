// Shows a star above each reachable piece of the given types, for example on all chests while opening them brings
// tokens. Add the component to an entity that ends with the event:
//
//     marks_ = Add<WarningMarks>(ViewType::WarningEvent);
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
    void Set(const std::vector<int>& types, bool bright = true);  // Replaces the types. `bright` false: pale stars.
    std::function<bool(Piece&)> Accepts;                          // Optional filter. Empty: all pieces of these types.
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
