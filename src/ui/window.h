// Window: base class of all windows. A new window needs a template and a class of about twenty lines. Example: a letter
// with a button to answer it.
//
//     // What the window shows: a struct, defined in the lowest module that opens the window.
//     struct LetterModel {
//         static constexpr auto kWindow = "LetterWindow";
//         std::string text;
//         Later<> on_answer;
//     };
//
//     class LetterWindow : public Showing<LetterModel, Popup> {
//     public:
//         static void Describe(Fields<LetterWindow>& f) {
//             f.Bind("#text", &LetterWindow::text_).Handler("OnClickAnswer", &LetterWindow::OnClickAnswer);
//         }
//         void OnShow() override { text_->SetText(Model().text); }
//         void OnClickAnswer() {
//             answered_ = true;
//             Close();
//         }
//         void OnClosed() override {  // The window is hidden by now, so the callback may open another one.
//             if (std::exchange(answered_, false)) Model().on_answer.Once();
//         }
//
//     private:
//         Handle<Label> text_;
//         bool answered_ = false;
//     };
//     static const InTemplates<LetterWindow, Popup> registered("LetterWindow");
//
//     resources/templates/windows/LetterWindow.json:
//     {"extends": "ui/popup", "LetterWindow": {}, "children": {"panel": {"children": {"content": {"children": {
//       "#text": {"Box": {"size": [900, 300]}, "Label": {"style": 0, "size": 38}},
//       "answer": {"extends": "ui/button_green", "Button": {"OnClick": "LetterWindow.OnClickAnswer"},
//         "Box": {"size": [380, 104], "at": [0, -290]}, "children": {"face": {"children": {
//           "label": {"Label": {"size": 50}, "JxLocalizationText": {"uid": "window.letter.answer"}}}}}}}}}}}}
//
//     UIService::Current()->ShowWindow(LetterModel{"Dear you", {this, &Garden::OnAnswer}});
//
// A window is created once and opened many times, so OnShow must set everything that the last use may have changed.
// Touches and the back key have no effect during the opening and closing animations.
#pragma once
#include <any>
#include "engine/scene/fields.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"

class HintArrows;

class Window : public Behaviour {
public:
    static void Describe(Fields<Window>& f);

    static Window* Of(const SceneObject& part);        // Null if `part` isn't in a window.
    const std::string& Name() const { return name_; }  // Name of its template.
    enum class State { Hidden, Opening, Open, Closing };
    State GetState() const { return state_; }
    bool IsOpen() const { return state_ == State::Open; }

    // Closes with the animation, even while the window is still opening. While the window is closing, another call only
    // adds its callback.
    void Close(Later<> on_closed = {});
    void CloseNow();  // Without the animation.

    // Override these in derived classes, without calling the base version. They are called in this order.
    virtual void OnShow() {}                // Fill the window here; it isn't visible yet.
    virtual void OnOpened() {}              // The opening animation has ended.
    virtual void OnRefresh() { OnShow(); }  // ShowWindow() was called while the window is open.
    virtual void OnClose() {}               // The closing animation begins.
    virtual void OnClosed() {}              // The window is hidden. It may open other windows now.
    virtual void OnBack() { Close(); }      // Called for the back key, the close button or a tap on the shade.

    bool passes_back = false;   // True: the back key goes to the window behind.
    bool hides_others = false;  // True: other windows are hidden while this one is open.
    // Lengths of the animations, in seconds. A closing window still blocks touches, so that a quick second tap doesn't
    // hit anything behind.
    float show_seconds = 0.35F, close_seconds = 0.4F;
    // How the window is scaled to the screen. `x`: a screen's ratio of width to height. `y`: FitScreen::match on such a
    // screen. `wide` is for wide screens, `square` for nearly square ones. For ratios in between, `match` is
    // interpolated.
    Vec2 wide{1.78F, 1}, square{1.33F, 1};
    // Darkens everything behind the window; only the frontmost shade is visible. A tap on the shade calls OnBack().
    Handle<Box> shade;
    Handle<Button> close;    // A click calls OnBack().
    Signal<> OnAfterClosed;  // Raised after each OnClosed(), so that parts of the window can reset themselves.

    HintArrows& Hints();  // Arrows and speech bubbles at parts of this window.

protected:
    virtual void AnimateShow() {}
    virtual void AnimateClose() {}
    virtual void EndAnimation() {}  // Called after each animation: puts the window in its normal place.
    std::any model_;

private:
    friend class QvUIManager;
    void Made(SceneObject& holder);
    bool Begin();  // Returns false if OnShow() has closed the window.
    void Opened();
    void Gone();
    Routine WaitOpening();
    Routine WaitClosing();

    void SetInteractive(bool on);

    std::string name_;
    // The first canvas has the window itself, the others have its WindowLayers.
    std::vector<Handle<SceneObject>> canvases_;
    State state_ = State::Hidden;
    bool hidden_ = false;  // True while another open window has `hides_others`.
    // False until OnShow() has returned. If the window closes earlier, there is no closing animation.
    bool seen_ = false;
    Started waiting_;
    std::vector<Later<>> on_closed_;
};

// A part of a window that is always in front of all other windows: `height` is its render layer, 28 to 30. Each of
// these layers is for one part only. The part must be a direct child of the window's top object.
class WindowLayer : public Behaviour {
public:
    static void Describe(Fields<WindowLayer>& f) { f.Field("height", &WindowLayer::height); }
    int height = 28;
};

// A window that slides in from below and out again, with the sounds of popups. Its template extends ui/popup.
class Popup : public Window {
public:
    static void Describe(Fields<Popup>& f);
    void SetTitle(std::string text);
    bool silent = false;

protected:
    void AnimateShow() override;
    void AnimateClose() override;
    void EndAnimation() override;

private:
    Vec2 Below() const;
    Handle<Box> panel_;
    Handle<Label> title_;
    std::optional<Vec2> place_;  // The panel's normal position.
};

// Base class of windows that show a model: the struct with which the window was last opened. `Base` is Window or Popup.
// The window must also work with an empty model `M{}`, because windows can be opened by name alone.
template <class M, class Base>
class Showing : public Base {
public:
    M& Model() {
        if (!std::any_cast<M>(&this->model_)) this->model_ = M{};
        return *std::any_cast<M>(&this->model_);
    }
};
