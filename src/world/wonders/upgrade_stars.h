// A star for each level of a wonder or of its plinth, in a bow before it; the next one fills with points.
#pragma once
#include "engine/ui/graphic.h"
#include "views/ui_board_view.h"

class UpgradeablePieceComponent;

class UpgradeableProgressView : public UIBoardView {
public:
    static void Describe(Fields<UpgradeableProgressView>&) {}
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    bool UpdateVisibility(bool isVisible) override;
    Vec2 offset() const override { return {0, -1.5F}; }  // on its lowest corner

    void ToStateIdle();                         // as it is
    void ToStateWaitingForUpgrade(int points);  // what so many more would give, on a larger star
    void ToStateUpgrading(double seconds);      // fills up to what it is now

protected:
    void ResetViewOnDestroy() override;

private:
    struct Star {
        Handle<Box> box;
        Handle<Image> next, fill;
    };
    void GenerateStars();
    void OnFed(int star);
    void Enlarge(int star);
    float FillOf(int star, int more = 0) const;
    Handle<UpgradeablePieceComponent> upgrades_;
    std::vector<Star> stars_;
    Connection levels_, points_;
};
