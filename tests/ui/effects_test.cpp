// Tests effects that are set up in templates: curved texts and scenarios.
#include <gtest/gtest.h>
#include "engine/scene/animator.h"
#include "engine/scene/frame.h"
#include "support/screens.h"
#include "support/texts.h"
#include "ui/curved_text.h"
#include "ui/scenario.h"

TEST(CurvedText, StaysCurvedWhenItsTextChanges) {
    LoadTexts();
    const Shown shown(R"({"Box": {"size": [800, 100]}, "children": {"text": {
        "Box": {"size": [800, 100]}, "Label": {"style": 1, "text": "nnnnnnnnn"}, "CurvedText": {"height": 40}}}})");
    auto& label = *shown["text"].Owner()->Get<Label>();
    const auto rise = [&] {
        Frame::Step(1 / 60.0);
        const auto& glyphs = label.Placed().glyphs;
        return glyphs[glyphs.size() / 2].corner[0].y - glyphs.front().corner[0].y;
    };
    // A new CurvedText bends its text only from the second frame on.
    rise();
    EXPECT_NEAR(rise(), 40, 12);
    EXPECT_NEAR(rise(), 40, 12) << "bent again, though nothing changed";
    label.SetText("uuuuuuuuuuuuu");
    EXPECT_NEAR(rise(), 40, 12);
}
TEST(CurvedText, AppearsLetterByLetterEachTimeItIsShown) {
    LoadTexts();
    const Shown shown(R"({"Box": {"size": [800, 100]}, "children": {"text": {
        "Box": {"size": [800, 100]}, "Label": {"style": 1, "text": "nnnnnnnnn"}, "CurvedText": {"seconds": 1}}}})");
    auto& label = *shown["text"].Owner()->Get<Label>();
    for (int times = 0; times < 2; ++times) {
        for (int i = 0; i < 20; ++i) Frame::Step(1 / 60.0);
        EXPECT_EQ(label.Placed().glyphs.front().color[0].a, 1);
        EXPECT_EQ(label.Placed().glyphs.back().color[0].a, 0);
        for (int i = 0; i < 70; ++i) Frame::Step(1 / 60.0);
        EXPECT_EQ(label.Placed().glyphs.back().color[0].a, 1);
        for (const bool on : {false, true}) label.Owner()->SetActive(on);
    }
}

TEST(Scenario, RunsItsStepsAtTheirTimes) {
    const Shown shown(R"({"Box": {}, "Scenario": {"steps": [
        {"at": 0.5, "part": "b", "show": true}, {"at": 0.2, "part": "a", "show": false}, {"at": 0.3, "part": "gone"}]},
        "children": {"a": {"Box": {}}, "b": {"Box": {}, "on": false}}})");
    auto& scenario = *shown.root->Get<Scenario>();
    int ended = 0;
    const auto seen = [&] { return std::pair(shown.root->Find("a")->IsActive(), shown.root->Find("b")->IsActive()); };
    scenario.Play(Always{[&] { ++ended; }});
    for (int i = 0; i < 20; ++i) Frame::Step(1 / 60.0);
    EXPECT_EQ(seen(), std::pair(false, false));
    EXPECT_TRUE(scenario.IsPlaying());
    scenario.Play();  // Ends the first run at once.
    EXPECT_EQ(seen(), std::pair(false, true));
    EXPECT_EQ(ended, 1);
}

TEST(Scenario, SetsAnimatorValuesAtTheirTimes) {
    const Shown shown(R"({"Box": {}, "Scenario": {"plays": true, "steps": [
        {"at": 0.1, "value": "Open"}, {"at": 0.5, "value": "Open", "is": false}]}, "Animator": {"motion": {
            "start": "Shut", "states": {"Shut": {"seconds": 1}, "Wide": {"seconds": 1}},
            "ways": [{"to": "Wide", "when": "Open"}, {"to": "Shut", "when": "Open", "least": 0, "most": 0}]}}})");
    const auto after = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.05) Frame::Step(0.05);
        return shown.root->Get<Animator>()->State();
    };
    EXPECT_EQ(after(0.3), "Wide");
    EXPECT_EQ(after(0.5), "Shut");
}
