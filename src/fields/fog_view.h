// The view of a fog: one puff (a picture of fog) for each cell. If the player can clear the fog, the pieces under it
// are visible. The fog lights up when it is tapped, or when the player has enough lamplight. When the fog is cleared,
// it rolls away from the edge beside open ground.
#pragma once
#include "board/cell_set.h"
#include "render/piece_board_element_view.h"

class FogObserver;

class FogPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<FogPieceView>&) {}
    void Init(BoardRenderer& context, Piece& piece) override;
    using PieceBoardElementView::Init;

    // Updates the look of the fog. Call when the cells around the fog, or its conditions, have changed.
    void UpdateBorder();
    void RollAway(Later<> onGone);
    // When the light reaches this cell, in seconds after RollAway().
    double LitAt(BoardPosition cell) const { return LitAt(Middle(cell)); }

    void OnTap(BoardPosition at, Vec2 world) override;
    void ToggleHighlight(bool enabled) override;
    // Called with true if no path leads to the fog: hides the pieces under the fog. Other pieces turn grey, but fogs
    // don't.
    void ToggleLockView(bool enabled) override;
    bool AvailiableLockTouchMessage() const override { return false; }
    void SyncRendererLayers(BoardPosition) override {}  // Each puff has the z-order of its cell.

protected:
    void ResetViewOnDestroy() override;

private:
    struct Puff {
        BoardPosition cell;
        Handle<SpriteRenderer> sprite;
    };
    FogObserver* Observer() const;
    void ShowHidden();
    void ForgetHidden();
    std::shared_ptr<Material> HiddenMaterial() const;
    void FadeHiddenPieces(double seconds);
    void LayLight();
    void Roll(BoardPosition cell, Tween& roll);
    double LitAt(Vec2 at) const;
    Vec2 Middle(BoardPosition cell) const;
    float Along(BoardPosition cell) const;  // Position along `light_direction_`, in world units.

    std::vector<Puff> puffs_;
    std::vector<Handle<SpriteRenderer>> clouds_;  // Clouds over the fog. Empty unless the fog rolls away.
    CellSet last_covered_;                        // The covered cells when the puffs were last updated.
    std::vector<Handle<BoardElementView>> hidden_;
    Handle<MeshRenderer> light_;  // The light over the inner part of the fog. Null until the fog is first lit.
    Vec2 light_direction_;        // Direction in which the light crosses the fog. A unit vector.
    float near_ = 0, far_ = 1;    // Along() of the first and the last cell.
    bool lit_ = false;
};
