// Draws lines around the active fogs (IFogObserver::IsActive). There is no line along open ground.
#pragma once
#include "engine/scene/scene.h"
#include "fields/field_controller.h"

class FogOutline : public Component<FogOutline>, public ISetUpPart {
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;

private:
    void DrawSoon();
    void Draw();
    Handle<BoardController> board_;
    Handle<SceneObject> lines_;
};
