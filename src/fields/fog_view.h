// How a fog looks: a bank of puffs over its cells. Under one that can be lifted shows what it hides; it lights up when
// it is tapped, or can be afforded; and it rolls away from its open edge.
#pragma once
#include "board/cell_set.h"
#include "render/piece_board_element_view.h"

class FogObserver;

class FogPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<FogPieceView>&) {}
    void Init(BoardRenderer& context, Piece& piece) override;
    using PieceBoardElementView::Init;

    void UpdateBorder();  // what lies around it, or what it waits for, has changed
    void RollAway(Later<> onGone);
    double LitAt(BoardPosition cell) const { return LitAt(Middle(cell)); }  // when the light comes, in seconds

    void OnTap(BoardPosition at, Vec2 world) override;
    void ToggleHighlight(bool enabled) override;
    void ToggleLockView(bool enabled) override;  // fog is never grey, but shows nothing where no path leads
    bool AvailiableLockTouchMessage() const override { return false; }
    void SyncRendererLayers(BoardPosition) override {}  // each puff stands in its own cell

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
    std::shared_ptr<Material> HiddenLook() const;
    void ShineThrough(double seconds);
    void LayLight();
    void Roll(BoardPosition cell, Tween& roll);
    double LitAt(Vec2 at) const;
    Vec2 Middle(BoardPosition cell) const;
    float Along(BoardPosition cell) const;  // the light's way

    std::vector<Puff> puffs_;
    std::vector<Handle<SpriteRenderer>> clouds_;  // while it rolls off
    CellSet dressed_for_;                         // what was covered then
    std::vector<Handle<BoardElementView>> hidden_;
    Handle<MeshRenderer> light_;  // over its inner part, while it is lit
    Vec2 way_;                    // of the light, from the open edge
    float near_ = 0, far_ = 1;    // along it: the first and the last cell
    bool lit_ = false;
};
