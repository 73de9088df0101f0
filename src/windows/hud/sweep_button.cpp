// The broom on the main screen. The player drags it up onto the board to remove pieces; a tap explains this. The button
// is invisible while the broom is in use.
#include "board/first_board.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"
#include "merge/broom.h"
#include "ui/ui_manager.h"

namespace {
class SweepButton : public Behaviour {
public:
    static void Describe(Fields<SweepButton>& f) { f.Bind("face/label", &SweepButton::label_); }
    void OnCreated() override {
        auto* button = Owner()->Get<Button>();
        button->OnClick.Connect(this, [this] {
            if (broom_ && !UIService::Current()->IsAnyOpen()) broom_->Explain();
        });
        button->OnDrag.Connect(this, [this](int finger) {
            if (broom_ && !UIService::Current()->IsAnyOpen() && broom_->Take(finger)) PlaySound(SoundId::RemoverTake);
        });
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.remove"));
        broom_ = BoardPart<BroomComponent>();
        Owner()->box->SetAlpha(1);
        if (!broom_) return;
        taken_ = broom_->OnBegin.Connect(this, [this] { Fade(0); });
        put_ = broom_->OnEnd.Connect(this, [this] { Fade(1); });
    }
    void OnDisabled() override {
        taken_.Stop();
        put_.Stop();
    }

private:
    void Fade(float alpha) {
        Tween::Kill(this);
        Tween(this).Append(FadeTo(Owner()->box, alpha, 0.35));
    }
    Handle<Label> label_;
    Handle<BroomComponent> broom_;
    Connection taken_, put_;
};
const InTemplates<SweepButton> registered("SweepButton");
}  // namespace
