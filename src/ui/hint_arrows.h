// Arrows and speech bubbles that point at parts of a window, and follow these parts. If a part has a child
// "hintAnchor", they point at this child. They point from above, unless the anchor is rotated. Each part has at most
// one visible arrow or bubble. On the main screen, they disappear when another window opens, except those without a
// time limit.
//     ui->GetShowed("MainWindow")->Hints().ShowArrow(*button, 3);  // For three seconds.
#pragma once
#include "engine/ui/label.h"

class HintArrow : public Behaviour {
public:
    static void Describe(Fields<HintArrow>& f);
    void Show(float seconds);  // `seconds` below 0: no time limit.
    void Hide();               // Fades out. The next Show() can reuse the arrow.
    void SetText(std::string text);
    void TurnAs(const SceneObject& part);  // Takes over the rotation of `part`. The text stays upright.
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
    // `seconds` below 0: no time limit. If the part has had an arrow (or bubble) before, the same one is shown again,
    // and `offset` and `scale` are ignored.
    Handle<HintArrow> ShowArrow(SceneObject& part, float seconds = -1, Vec2 offset = {}, float scale = 1) {
        return Show(part, "UIHintArrow", "", seconds, offset, scale);
    }
    Handle<HintArrow> ShowBubble(SceneObject& part, std::string text, float seconds = -1, Vec2 offset = {},
                                 float scale = 1) {
        return Show(part, "UIHintBubble", std::move(text), seconds, offset, scale);
    }
    void HideArrow(const SceneObject& part);
    void ClearArrows();  // Removes all arrows and bubbles at once.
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
