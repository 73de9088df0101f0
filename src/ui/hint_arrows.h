// Arrows and speech bubbles that point at parts of a window: at their "hintAnchor" if they have one, and from above
// unless that is turned. They go with their part, and those of the main screen as the next window opens, but for
// endless ones. Each has one at the most.
//     ui->GetShowed("MainWindow")->Hints().ShowArrow(*button, 3);
#pragma once
#include "engine/ui/label.h"

class HintArrow : public Behaviour {
public:
    static void Describe(Fields<HintArrow>& f);
    void Show(float seconds);  // below 0: until it is hidden
    void Hide();               // fades; stays ready for its part
    void SetText(std::string text);
    void TurnAs(const SceneObject& part);  // its text stays upright
    bool IsShown() const { return shown_; }
    bool IsEndless() const { return endless_; }
    void OnTaken() override { shown_ = false; }

private:
    Handle<Label> label_;
    bool shown_ = false, endless_ = false;
};

class HintArrows : public Behaviour {
public:
    static void Describe(Fields<HintArrows>&) {}
    void LateUpdate() override;
    // One that points at this part already stays where it is, for another time.
    Handle<HintArrow> ShowArrow(SceneObject& part, float seconds = -1, Vec2 offset = {}, float scale = 1) {
        return Show(part, "UIHintArrow", "", seconds, offset, scale);
    }
    Handle<HintArrow> ShowBubble(SceneObject& part, std::string text, float seconds = -1, Vec2 offset = {},
                                 float scale = 1) {
        return Show(part, "UIHintBubble", std::move(text), seconds, offset, scale);
    }
    void HideArrow(const SceneObject& part);
    void ClearArrows();  // as the window closes
    bool IsPointing() const {
        return std::ranges::any_of(all_, [](auto& one) { return one.arrow && one.arrow->IsShown(); });
    }

private:
    Handle<HintArrow> Show(SceneObject& part, std::string_view model, std::string text, float seconds, Vec2 offset,
                           float scale);
    struct Pointing {
        Handle<SceneObject> at, anchor;
        Handle<HintArrow> arrow;
        std::string model;
        Vec2 offset;
        void Place() const;
    };
    std::vector<Pointing> all_;
    Connection closed_, covered_;
};
