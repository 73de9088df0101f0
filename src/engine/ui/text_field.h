// TextField: one line of text, with caret, selection, clipboard and the system's input method (for Chinese, for
// example). The field with the focus receives the keyboard input. It loses the focus when the player touches something
// else, or releases Return, Escape or the back key.
#pragma once
#include "engine/ui/label.h"
#include "engine/ui/touch.h"

class TextField : public TouchPart {
public:
    enum class Accepts { Anything, WholeNumbers, Numbers };
    static void Describe(Fields<TextField>& f);

    Signal<std::string> OnChange;  // Raised when the player changes the text, but not by SetText().
    Signal<std::string> OnEnd;     // Raised when the field has lost the focus.
    Signal<std::string> OnReturn;  // Raised after OnEnd if Return was pressed.
    Accepts accepts = Accepts::Anything;
    int most = 0;         // Maximum number of characters; 0: no limit.
    Handle<Label> label;  // Shows the text. Its colour may be changed.

    std::string Text() const;
    void SetText(std::string_view text);
    std::string Selected() const;

    void Focus() { Touch::SetFocus(this); }  // Selects the whole text.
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
    void Write(std::u32string_view text);  // Replaces the selected text, or inserts at the caret.
    void MoveCaret(int to, bool select);
    int Nearest(const Finger& f) const;  // Index of the nearest gap between characters.
    float X(int gap) const;              // Position of a gap, in the label's coordinates.
    void Refresh();

    Handle<Box> caret_, marked_;  // The caret, and the background of the selected text.
    Handle<SceneObject> hint_;    // Visible while the field is empty and has no focus.
    // `composing_`: text of the input method that isn't confirmed yet, shown at the caret.
    std::u32string text_, composing_;
    int caret_at_ = 0, from_ = 0;  // The selected text is between these two positions.
    bool return_pressed_ = false;
};
