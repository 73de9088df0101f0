// Darkens the board, except for some lit cells and everything on them. Each cell fades in and out separately. Pieces
// that appear while the board is dark are lit in any cell. Created when a tutorial step first needs it.
#pragma once
#include "core/board_position.h"
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"

class BoardElementView;
class BoardRenderer;

class TutorialFade : public Behaviour {
public:
    // Render layers while the board is dark. kHidden: invisible. kMask: tiles that mark the lit cells. kLit: the dark
    // overlay and everything in front of it.
    static constexpr int kHidden = 5, kMask = 6, kLit = 7;

    void Init(BoardRenderer& board);
    void Light(const Cells& cells);  // Lights only these cells. Empty: the whole board is bright again.
    const Cells& Lit() const { return lit_; }
    void LateUpdate() override;
    void OnDestroyed() override;

private:
    // Draws everything on lit cells in front of the dark overlay, until the board is bright again.
    void Raise();
    void Show(bool on);
    void HidePadlocks(bool on);  // Hides or shows the padlocks and all panels above fogs.
    Handle<SpriteRenderer> NewTile(BoardPosition cell);
    void FadeTiles();
    void MoveGlow();

    Handle<BoardRenderer> board_;
    Handle<Camera> board_camera_, mask_camera_, lit_camera_;
    Handle<SpriteRenderer> dark_overlay_, glow_;
    Handle<SceneObject> particles_;
    OrderedMap<BoardPosition, Handle<SpriteRenderer>> tiles_;
    Cells lit_;
    std::vector<Handle<BoardElementView>> raised_;
};
