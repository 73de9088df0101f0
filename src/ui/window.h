// Windows. One is a template and a class of about twenty lines. A letter, with a button that answers it:
//
//     // What it shows: a plain record, which stands in the lowest room that opens this window.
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
//         void OnClosed() override {  // it is gone: the answer may open the next window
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
// A window is made once and shown many times, so OnShow sets all that a former use may have left. Fingers and the back
// key reach it only while it is open: not as it comes, nor as it goes.
#pragma once
#include <any>
#include "engine/scene/fields.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"

class HintArrows;

class Window : public Behaviour {
public:
    static void Describe(Fields<Window>& f);

    static Window* Of(const SceneObject& part);        // none for what is in no window
    const std::string& Name() const { return name_; }  // that of its template
    enum class State { Hidden, Opening, Open, Closing };
    State GetState() const { return state_; }
    bool IsOpen() const { return state_ == State::Open; }

    // With its animation. While it still opens, that is cut short; while it closes already, only the call is kept.
    void Close(Later<> on_closed = {});
    void CloseNow();  // at once

    // For windows to say what they do, in the order in which it happens. None calls that of its base.
    virtual void OnShow() {}                // fill it: nothing of it was seen yet
    virtual void OnOpened() {}              // it stands
    virtual void OnRefresh() { OnShow(); }  // shown again, with another model, while it is on the screen
    virtual void OnClose() {}               // it begins to go
    virtual void OnClosed() {}              // it is gone, and others may be shown; also from here
    virtual void OnBack() { Close(); }      // the back key, the close button, a tap beside it

    bool passes_back = false;   // the back key goes to the window below
    bool hides_others = false;  // all others fade while it is there
    // As it goes, no hasty second tap reaches what lies behind.
    float show_seconds = 0.35F, close_seconds = 0.4F;
    Vec2 wide{1.78F, 1}, square{1.33F, 1};  // ratio of the screen, and FitScreen::match there; between both: between
    Handle<Box> shade;     // darkens all behind it, of several windows only the front one's; a tap on it closes
    Handle<Button> close;  // as does this
    Signal<> OnGone;       // for its parts: each time, after OnClosed

    HintArrows& Hints();  // that point at its parts

protected:
    virtual void AnimateShow() {}
    virtual void AnimateClose() {}
    virtual void Rest() {}  // stands as it does between the two
    std::any model_;

private:
    friend class QvUIManager;
    void Made(SceneObject& holder);
    bool Begin();  // false: it is gone again
    void Opened();
    void Gone();
    Routine WaitOpening();
    Routine WaitClosing();

    void SetInteractive(bool on);

    std::string name_;
    std::vector<Handle<SceneObject>> canvases_;  // the first carries the window, the others its WindowLayers
    State state_ = State::Hidden;
    bool hidden_ = false;  // by one that hides others
    bool seen_ = false;    // since it was shown last
    Started waiting_;
    std::vector<Later<>> on_closed_;
};

// A part of a window, directly below its top, that always lies at this height, whatever is shown before or after it: 28
// to 30, each taken by one part only. All other windows lie below; what flies across the screen lies above.
class WindowLayer : public Behaviour {
public:
    static void Describe(Fields<WindowLayer>& f) { f.Field("height", &WindowLayer::height); }
    int height = 28;
};

// Slides up from below, and falls again, with the sounds of popups. Its template extends ui/popup.
class Popup : public Window {
public:
    static void Describe(Fields<Popup>& f);
    void SetTitle(std::string text);
    bool silent = false;

protected:
    void AnimateShow() override;
    void AnimateClose() override;
    void Rest() override;

private:
    Vec2 Below() const;
    Handle<Box> panel_;
    Handle<Label> title_;
    std::optional<Vec2> place_;  // of the panel
};

// A window of either kind, with its model: what it was opened with last. It must bear an empty one, as windows are also
// opened by name alone.
template <class M, class Base>
class Showing : public Base {
public:
    M& Model() {
        if (!std::any_cast<M>(&this->model_)) this->model_ = M{};
        return *std::any_cast<M>(&this->model_);
    }
};
