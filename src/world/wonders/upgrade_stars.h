// Stars in front of a wonder, one for each level. The next star fills up with the points that the player adds.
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
    Vec2 offset() const override { return {0, -1.5F}; }  // At the lowest corner of the wonder.

    void ToStateIdle();                         // Shows the current level and points.
    void ToStateWaitingForUpgrade(int points);  // Also shows how far `points` more would fill the next star.
    // Fills the stars up to the current points. After a new level, first fills the star of this level, then the next
    // one. Each takes `seconds`.
    void ToStateUpgrading(double seconds);

protected:
    void ResetViewOnDestroy() override;

private:
    struct Star {
        Handle<Box> box;
        Handle<Image> next, fill;
    };
    void GenerateStars();
    bool IsNewLevel() const;  // True until the star of the current level is full.
    void OnFed();
    void Enlarge(int star);
    float FillOf(int star, int more = 0) const;
    Handle<UpgradeablePieceComponent> upgrades_;
    std::vector<Star> stars_;
    Connection levels_, points_;
};
