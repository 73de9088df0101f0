// Night falls over the screen, but for some cells and all that stands on them. Each cell lights up and goes out by
// itself, and what appears on the board meanwhile can be seen. Made when it is first needed.
#pragma once
#include "core/board_position.h"
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"

class BoardElementView;
class BoardRenderer;

class TutorialFade : public Behaviour {
public:
    // Render layers: what can't be seen at night, where light falls, and what stands in it.
    static constexpr int kHidden = 5, kMask = 6, kLit = 7;

    void Init(BoardRenderer& board);
    void Light(const Cells& cells);  // these and no others
    const Cells& Lit() const { return lit_; }
    void LateUpdate() override;
    void OnDestroyed() override;

private:
    void Raise();  // what stands on lit cells above the night, all else below
    void Show(bool on);
    void HidePadlocks(bool on);  // and all else that hangs over fogs
    Handle<SpriteRenderer> NewTile(BoardPosition cell);
    void FadeTiles();
    void MoveGlow();

    Handle<BoardRenderer> board_;
    Handle<Camera> eye_, finder_, above_;
    Handle<SpriteRenderer> night_, glow_;
    Handle<SceneObject> motes_;
    OrderedMap<BoardPosition, Handle<SpriteRenderer>> tiles_;
    Cells lit_;
    std::vector<Handle<BoardElementView>> raised_;
};
