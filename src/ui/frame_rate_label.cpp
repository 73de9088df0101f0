// Writes into the label beside it how many frames there are in a second, on average: {"FrameRateLabel": {"every": 0.5}}
#include "engine/base/clock.h"
#include "engine/ui/label.h"

namespace {
class FrameRateLabel : public Behaviour {
public:
    static void Describe(Fields<FrameRateLabel>& f) { f.Field("every", &FrameRateLabel::every_); }
    void OnEnabled() override { frames_ = 0, since_ = Clock::RealNow(); }
    void Update() override {
        ++frames_;
        const double passed = Clock::RealNow() - since_;
        if (passed < every_) return;
        Where()->Get<Label>()->SetText(std::to_string(std::lround(frames_ / passed)));
        frames_ = 0, since_ = Clock::RealNow();
    }

private:
    float every_ = 0.5F;  // seconds
    int frames_ = 0;
    double since_ = 0;
};
const InTemplates<FrameRateLabel> registered("FrameRateLabel");
}  // namespace
