// A field for one line of text, with caret, selection, clipboard and the system's input of foreign scripts.
// The field with the focus hears the keyboard until something else is touched, or Return or the back key released.
#pragma once
#include "engine/ui/label.h"
#include "engine/ui/touch.h"

class TextField : public TouchPart {
public:
    enum class Accepts { Anything, WholeNumbers, Numbers };
    static void Describe(Fields<TextField>& f);

    Signal<std::string> OnChange;  // by the player, not by SetText
    Signal<std::string> OnEnd;     // the focus is gone
    Signal<std::string> OnReturn;  // after that, when it was by Return
    Accepts accepts = Accepts::Anything;
    int most = 0;         // characters; 0: no limit
    Handle<Label> label;  // shows the text; its colour is yours to change

    std::string Text() const;
    void SetText(std::string_view text);
    std::string Selected() const;

    void Focus() { Touch::SetFocus(this); }  // with all selected
    void Unfocus() {
        if (HasFocus()) Touch::SetFocus(nullptr);
    }
    bool HasFocus() const { return Touch::Focus() == this; }

    bool TakesPress() const override { return true; }
    bool WantsDrag(const Finger& f) override;
    void Down(const Finger& f) override;
    void Drag(const Finger& f) override;
    void OnFocus(bool has_it) override;
    bool Type(const SDL_Event& e) override;
    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnEnabled() override { Refresh(); }
    void OnDisabled() override { Unfocus(); }

private:
    bool Key(int key, bool shift, bool command);
    bool Fits(const std::u32string& text) const;
    void Write(std::u32string_view text);  // in place of what is selected
    void Go(int to, bool select);
    int Nearest(const Finger& f) const;  // the gap between characters
    float X(int gap) const;              // in the label
    void Refresh();

    Handle<Box> caret_, marked_;       // the caret, and what lies behind the selection
    Handle<SceneObject> hint_;         // seen while the field is empty
    std::u32string text_, composing_;  // composing_: not yet accepted, shown at the caret
    int caret_at_ = 0, from_ = 0;      // the selection reaches from one to the other
    bool returns_ = false;             // Return is down
};
