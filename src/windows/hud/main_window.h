// The main screen: level, quests and buttons around the board. The panels with the player's currencies are a window of
// their own, ResourcePanelWindow. A button is hidden if the window that it opens doesn't exist.
#pragma once
#include "ui/ui_manager.h"

class MainWindow : public Window {
public:
    static void Describe(Fields<MainWindow>& f);
    void OnCreated() override;
    void OnShow() override;

    // Shows or hides the quests and all buttons. Call when a window needs their room.
    void FadeSides(bool visible);

protected:
    void AnimateShow() override;

private:
    Handle<Box> quests_, left_, right_, bottom_;
    Handle<SceneObject> level_;
};
