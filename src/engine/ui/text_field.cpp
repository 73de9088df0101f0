#include "engine/ui/text_field.h"
#include <SDL.h>
#include "engine/base/utf8.h"

static const InTemplates<TextField, TouchPart> text_field("TextField");

void TextField::Describe(Fields<TextField>& f) {
    f.Field("OnChange", &TextField::OnChange)
        .Field("OnEnd", &TextField::OnEnd)
        .Field("OnReturn", &TextField::OnReturn)
        .Field("accepts", &TextField::accepts)
        .Field("most", &TextField::most)
        .Field("label", &TextField::label)
        .Field("caret", &TextField::caret_)
        .Field("marked", &TextField::marked_)
        .Field("hint", &TextField::hint_);
}

std::string TextField::Text() const { return Utf8(text_); }
std::string TextField::Selected() const {
    const auto [a, b] = std::minmax(from_, caret_at_);
    return Utf8(std::u32string_view(text_).substr(static_cast<std::size_t>(a), static_cast<std::size_t>(b - a)));
}
void TextField::SetText(std::string_view text) {
    text_ = Characters(text);
    from_ = caret_at_ = static_cast<int>(text_.size());
    composing_.clear();
    Refresh();
}

void TextField::OnFocus(bool has_it) {
    composing_.clear();
    return_pressed_ = false;
    from_ = caret_at_ = static_cast<int>(text_.size());
    if (has_it) from_ = 0;
    Refresh();
    if (!has_it) {
        SDL_StopTextInput();
        OnEnd(Text());
        return;
    }
    if (const Camera* eye = Touch::CameraOf(*Owner())) {  // Keeps the on-screen keyboard from covering the field.
        const Vec2 low = eye->ToScreen(Owner()->box->InWorld({0, 0}).Flat());
        const Vec2 high = eye->ToScreen(Owner()->box->InWorld({1, 1}).Flat());
        const SDL_Rect field{static_cast<int>(low.x), static_cast<int>(Drawing::screen.y - high.y),
                             static_cast<int>(high.x - low.x), static_cast<int>(high.y - low.y)};
        SDL_SetTextInputRect(&field);
    }
    SDL_StartTextInput();
}

bool TextField::Fits(const std::u32string& text) const {
    if (most > 0 && text.size() > static_cast<std::size_t>(most)) return false;
    if (accepts == Accepts::Anything) return true;
    int points = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool is_digit = text[i] >= '0' && text[i] <= '9', is_sign = i == 0 && text[i] == '-';
        if (text[i] == '.') ++points;
        else if (!is_digit && !is_sign) return false;
    }
    return points <= (accepts == Accepts::WholeNumbers ? 0 : 1);
}
void TextField::Write(std::u32string_view text) {
    const auto [a, b] = std::minmax(from_, caret_at_);
    std::u32string next = text_;
    next.replace(static_cast<std::size_t>(a), static_cast<std::size_t>(b - a), text);
    std::erase_if(next, [](char32_t c) { return c < ' '; });  // Removes line breaks, which pasted text may have.
    if (!Fits(next)) return;
    caret_at_ = from_ = a + static_cast<int>(next.size() + static_cast<std::size_t>(b - a) - text_.size());
    if (next != text_) {
        text_ = std::move(next);
        OnChange(Text());
    }
    Refresh();
}
void TextField::MoveCaret(int to, bool select) {
    caret_at_ = std::clamp(to, 0, static_cast<int>(text_.size()));
    if (!select) from_ = caret_at_;
    Refresh();
}

bool TextField::Key(int key, bool shift, bool command) {
    const auto [a, b] = std::minmax(from_, caret_at_);
    const int end = static_cast<int>(text_.size());
    if (command) {
        if (key == SDLK_a) {
            from_ = 0;
            MoveCaret(end, true);
        }
        if ((key == SDLK_c || key == SDLK_x) && a < b) SDL_SetClipboardText(Selected().c_str());
        if (key == SDLK_x) Write({});
        if (key == SDLK_v) {
            const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
            if (text) Write(Characters(text.get()));
        }
        return key == SDLK_a || key == SDLK_c || key == SDLK_x || key == SDLK_v;
    }
    switch (key) {
        case SDLK_LEFT:
            MoveCaret(a < b && !shift ? a : caret_at_ - 1, shift);
            return true;
        case SDLK_RIGHT:
            MoveCaret(a < b && !shift ? b : caret_at_ + 1, shift);
            return true;
        case SDLK_HOME:
            MoveCaret(0, shift);
            return true;
        case SDLK_END:
            MoveCaret(end, shift);
            return true;
        case SDLK_BACKSPACE:
            if (a == b) from_ = std::max(0, caret_at_ - 1);
            Write({});
            return true;
        case SDLK_DELETE:
            if (a == b) from_ = std::min(end, caret_at_ + 1);
            Write({});
            return true;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return_pressed_ = true;
            return true;
        default:
            return false;
    }
}
bool TextField::Type(const SDL_Event& e) {
    if (e.type == SDL_TEXTINPUT) {
        composing_.clear();
        Write(Characters(e.text.text));
    } else if (e.type == SDL_TEXTEDITING) {
        composing_ = Characters(e.edit.text);
        Refresh();
    } else if (e.type == SDL_KEYUP) {
        const int key = e.key.keysym.sym;
        if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
            Unfocus();
            return true;
        }
        if ((key != SDLK_RETURN && key != SDLK_KP_ENTER) || !std::exchange(return_pressed_, false)) return false;
        Unfocus();
        OnReturn(Text());
    } else if (composing_.empty()) {  // Otherwise, the input method is composing text, and handles the keys itself.
        return Key(e.key.keysym.sym, e.key.keysym.mod & KMOD_SHIFT, e.key.keysym.mod & (KMOD_CTRL | KMOD_GUI));
    }
    return true;
}

int TextField::Nearest(const Finger& f) const {
    const float x = Touch::PointIn(*label->Owner(), f.at).x;
    int gap = 0;
    while (gap < static_cast<int>(text_.size()) && (X(gap) + X(gap + 1)) / 2 < x) ++gap;
    return gap;
}
bool TextField::WantsDrag(const Finger& f) {
    const Vec2 way = f.at - f.from;
    return HasFocus() && std::abs(way.x) > std::abs(way.y);
}
void TextField::Down(const Finger& f) {
    if (HasFocus()) MoveCaret(Nearest(f), false);
    else Focus();
}
void TextField::Drag(const Finger& f) { MoveCaret(Nearest(f), true); }

float TextField::X(int gap) const {
    const auto& all = label->Placed().Characters();
    if (all.empty()) return label->Owner()->box->Inside().left;
    return gap < static_cast<int>(all.size()) ? all[static_cast<std::size_t>(gap)].box.left : all.back().box.right;
}
void TextField::Refresh() {
    if (!label) return;
    std::u32string shown = text_;
    shown.insert(static_cast<std::size_t>(caret_at_), composing_);
    label->SetText(Utf8(shown));
    const bool here = HasFocus();
    if (hint_) hint_->SetActive(shown.empty() && !here);

    // Moves a long text so that the caret stays visible.
    const int caret = caret_at_ + static_cast<int>(composing_.size());
    Box& text = *label->Owner()->box;
    const Rect view = text.Inside();
    text.SetAt({std::min(0.0F, view.right - X(caret)), text.At().y});
    const auto place = [&](const Handle<Box>& box, float left, float width, bool on) {
        if (!box) return;
        box->Owner()->SetActive(on);
        box->SetSize({width, box->Size().y});
        box->Owner()->SetPosition(
            {text.Owner()->Position().x + left + width * box->Pivot().x, box->Owner()->Position().y});
    };
    const auto [a, b] = std::minmax(from_, caret_at_);
    if (caret_) place(caret_, X(caret), caret_->Size().x, here);
    place(marked_, X(a), X(b) - X(a), here && a < b);
}
