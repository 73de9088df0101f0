#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/scene/animator.h"
#include "engine/scene/frame.h"

namespace {
struct Note : Behaviour {
    std::string text;
    int size = 24;
    float glow = 1;
    int moved = 0;
    void OnFieldsAnimated() override { ++moved; }
    static void Describe(Fields<Note>& f) {
        f.Field("text", &Note::text).Field("size", &Note::size).Field("glow", &Note::glow);
    }
};
struct Press : Behaviour {
    Signal<int> OnClick;
    static void Describe(Fields<Press>& f) { f.Field("OnClick", &Press::OnClick); }
};
struct Anchor {
    enum class Kind { Coin, Star };
    Kind kind = Kind::Coin;
    Handle<SceneObject> at;
    static void Describe(Fields<Anchor>& f) { f.Field("kind", &Anchor::kind).Field("at", &Anchor::at); }
};
struct Popup : Behaviour {
    float fade = 0.2F;
    int closed = 0;
    std::vector<Anchor> anchors;
    Handle<SceneObject> back;
    void Close() { ++closed; }
    static void Describe(Fields<Popup>& f) {
        f.Field("fade", &Popup::fade)
            .Field("anchors", &Popup::anchors)
            .BindIfAny("#back", &Popup::back)
            .Handler("Close", &Popup::Close);
    }
};
struct Quest : Popup {
    int tab = -1;
    Handle<Note> title;
    Handle<Press> hint;
    void OpenTab(int n) { tab = n; }
    static void Describe(Fields<Quest>& f) {
        f.Bind("#title", &Quest::title).Field("hint", &Quest::hint).Handler("OpenTab", &Quest::OpenTab);
    }
};
const InTemplates<Note> note("Note");
const InTemplates<Press> press("Press");
const InTemplates<Popup> popup("Popup");
const InTemplates<Quest, Popup> quest("Quest");

const std::map<std::string, std::string> files = {
    {"popup", R"({"layer": 5, "children": {"panel": {"Note": {}, "children": {
        "#title": {"Note": {"text": "Popup", "size": 40}}, "close": {"Press": {"OnClick": "Popup.Close"}}}}}})"},
    {"quest", R"({"extends": "popup", "name": "Quest window",
        "Quest": {"fade": 0.5, "hint": "panel/tab2", "anchors": [{"kind": "Star", "at": "panel"}, {"at": "#title"}]},
        "children": {"panel": {"Note": null, "position": [1, 2], "children": {
            "#title": {"Note": {"text": "Quest"}},
            "tab2": {"Press": {"OnClick": ["Quest.OpenTab", 2]}},
            "tabs": {"on": false, "Press": {"OnClick": "Quest.OpenTab"}}}}}})"},
    {"two", R"({"children": {"first": {"extends": "quest"}, "second": {"extends": "quest"}}})"},
    {"jumping", R"({"children": {"body": {"Note": {}}, "glow": {}},
        "Animator": {"motion": {"start": "Idle", "states": {
            "Idle": {"seconds": 1, "loop": true},
            "Show": {"seconds": 0.4, "ease": "Linear", "ways": [{"to": "Idle"}],
                     "tracks": {"body/scale": [[0, 0], [0.2, 2, 1], [0.4, 1]], "body/Note.glow": [[0, 0], [0.4, 1]], "glow/on": [[0, 0], [0.2, 1]]}},
            "Tired": {"seconds": 1}},
          "ways": [{"to": "Show", "when": "Show"}, {"to": "Tired", "when": "level", "least": 2, "most": 3}]}}})"}};

Templates NewTemplates(std::string own = {}) {
    Templates t;
    t.read = [own](const std::string& name) { return Json::parse(name == "own" ? own : files.at(name)); };
    return t;
}
void Click(SceneObject& o, const char* path, int finger) { o.Find(path)->Get<Press>()->OnClick(finger); }
}  // namespace

TEST(Templates, CopiesInheritFieldsAndReferToTheirOwnParts) {
    auto templates = NewTemplates();
    const auto one = templates.Copy("quest"), other = templates.Copy("quest");
    auto* q = one->Get<Quest>();
    EXPECT_EQ(one->name, "Quest window");
    EXPECT_EQ(one->Find("panel/close")->Layer(), 5);
    EXPECT_EQ(one->Find("panel")->Position(), Vec3(1, 2, 0));
    EXPECT_FALSE(one->Find("panel")->Get<Note>());
    EXPECT_FALSE(one->Find("panel/tabs")->IsOn());
    EXPECT_EQ(q->fade, 0.5F);
    EXPECT_EQ(q->title->text, "Quest");
    EXPECT_EQ(q->title->size, 40);
    EXPECT_EQ(q->hint->Owner()->Parent(), one->Find("panel"));
    ASSERT_EQ(q->anchors.size(), 2U);
    EXPECT_EQ(q->anchors[0].kind, Anchor::Kind::Star);
    EXPECT_EQ(q->anchors[0].at, one->Find("panel"));

    Click(*one, "panel/close", 0);
    Click(*one, "panel/tab2", 7);
    EXPECT_EQ(q->tab, 2);
    Click(*one, "panel/tabs", 7);
    EXPECT_EQ(q->tab, 7);
    EXPECT_EQ(q->closed, 1);
    EXPECT_EQ(other->Get<Quest>()->closed, 0);

    q->title->text = "Done";
    const auto live = Templates::Copy(*one);
    EXPECT_EQ(live->Get<Quest>()->title->text, "Done");
    EXPECT_EQ(live->Get<Quest>()->title->Owner()->Parent(), live->Find("panel"));
    Click(*live, "panel/close", 0);
    EXPECT_EQ(live->Get<Quest>()->closed, 1);
    EXPECT_EQ(q->closed, 1);
}

TEST(Templates, ReferencesBindToTheNearestPartOfThatName) {
    const auto both = NewTemplates().Copy("two");
    EXPECT_EQ(both->Find("second")->Get<Quest>()->title->Owner()->Parent(), both->Find("second/panel"));
}

TEST(Templates, InvalidTemplatesReturnNullAndLogWhereTheErrorIs) {
    const struct {
        const char *json, *says;
    } kBroken[] = {
        {R"({"Note": {"txt": "x"}})", "/Note: there is no field 'txt'"},
        {R"({"children": {"a": {"Nota": {}}}})", "/a/: there is no class Nota"},
        {R"({"children": {"a": {"Note": {"size": 1.5}}}})", "/a/Note: size: must be a whole number"},
        {R"({"Note": {"size": 3000000000}})", "/Note: size: must be a whole number, not 3000000000"},
        {R"({"children": {"a": {"Image": {}}}})", "/a/Image: needs a Box beside it"},
        {R"({"children": {"a": {"colour": 1}}})", "/a/colour: objects have no such field"},
        {R"({"extends": "quest", "Quest": {"hint": "panel/gone"}})", "there is no object 'panel/gone'"},
        {R"({"extends": "quest", "Quest": {"hint": "panel"}})", "'panel' has no "},
        {R"({"extends": "quest", "Quest": {"anchors": [{"kind": "Moon"}]}})", "one of Coin, Star, not \"Moon\""},
        {R"({"Press": {"OnClick": "Popup.Close"}})", "neither this object nor its parents have a Popup"},
        {R"({"Popup": {}, "Press": {"OnClick": "Popup.Clsoe"}})", "there is no handler 'Clsoe'"},
        {R"({"Quest": {}})", "there is no object '#title'"},
        {R"({"extends": "own"})", "it extends itself"},
        {R"({"extends": "jumping", "children": {"glow": null}})", "there is no object 'glow'"},
        {R"({"Note")", "parse error"}};
    for (auto& broken : kBroken) {
        EXPECT_FALSE(Scene::Add(NewTemplates(broken.json).Copy("own"))) << broken.json;
        EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
        EXPECT_NE(LogBook::last.find("template own: "), std::string::npos);
        EXPECT_NE(LogBook::last.find(broken.says), std::string::npos) << LogBook::last;
    }
}

TEST(Animators, ChangeStateByTriggersAndValuesAndAnimateParts) {
    auto templates = NewTemplates();
    auto* object = Scene::Add(templates.Copy("jumping"));
    auto* a = object->Get<Animator>();
    auto *body = object->Find("body"), *glow = object->Find("glow");
    std::string heard;
    a->OnEnter.Connect(a, [&](const std::string& state) { heard += "+" + state; });
    a->OnExit.Connect(a, [&](const std::string& state) { heard += "-" + state; });
    EXPECT_EQ(a->State(), "Idle");
    a->SetTrigger("Show");
    a->ResetTrigger("Show");
    Frame::Step(0.1);
    EXPECT_EQ(a->State(), "Idle");

    a->SetTrigger("Show");
    Frame::Step(0.1);
    EXPECT_EQ(body->Scale(), Vec3(0, 0, 0));
    EXPECT_FALSE(glow->IsOn());
    Frame::Step(0.1);
    EXPECT_NEAR(body->Scale().x, 1, 1e-5);
    EXPECT_NEAR(body->Get<Note>()->glow, 0.25, 1e-5);
    Frame::Step(0.1);
    EXPECT_TRUE(glow->IsOn());
    Frame::Step(0.2);
    EXPECT_EQ(body->Scale(), Vec3(1, 1, 1));
    EXPECT_EQ(heard, "-Idle+Show-Show+Idle");
    EXPECT_GT(body->Get<Note>()->moved, 0);

    a->SetValue("level", 4);
    Frame::Step(0.1);
    EXPECT_EQ(a->State(), "Idle");
    a->SetValue("level", 3);
    Frame::Step(0.1);
    EXPECT_EQ(a->State(), "Tired");

    a->Play("Show", 0.5);  // Takes effect at once, without a frame.
    EXPECT_NEAR(body->Scale().x, 2, 1e-5);
    EXPECT_EQ(a->Seconds("Show"), 0.4F);
    EXPECT_FALSE(a->Has("Sing"));
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(a->State(), "Idle");
}

TEST(Animators, CanChangeStateOrDisableThemselvesWhileAnimating) {
    struct Sender : Behaviour {
        void OnEnabled() override { Owner()->GetAbove<Animator>()->Play("Leave"); }
    };
    auto* object = Scene::Add(NewTemplates(R"({"Animator": {"motion": {"start": "Idle", "states": {
        "Idle": {"seconds": 1, "tracks": {"glow/on": [[0, 0], [0.1, 1]], "body/position": [[0, 0, 0], [1, 9, 9]]}},
        "Leave": {"seconds": 0.2, "tracks": {"on": [[0, 1], [0.2, 0]]}}}}}, "children": {"body": {}, "glow": {}}})")
                                  .Copy("own"));
    object->Find("glow")->Add<Sender>();
    object->Get<Animator>()->Play("Idle");
    Frame::Step(0.1);
    EXPECT_EQ(object->Get<Animator>()->State(), "Leave");
    EXPECT_EQ(object->Find("body")->Position(), Vec3()) << "the clip that it left moves nothing more";
    Frame::Step(0.2);
    EXPECT_FALSE(object->IsOn());
}

TEST(Animators, CopiesStartTheirLoopsAtDifferentMoments) {
    auto templates = NewTemplates(R"({"Animator": {"motion": {"start": "Idle", "states": {"Idle": {
        "seconds": 1, "loop": true, "anywhere": true, "ease": "Linear", "tracks": {"position": [[0, 0], [1, 1]]}}}}},
        "children": {"clip": {"ClipPlayer": {"clip": {
        "seconds": 1, "loop": true, "anywhere": true, "ease": "Linear", "tracks": {"position": [[0, 0], [1, 1]]}}}}}})");
    std::set<float> states, clips;
    for (int i = 0; i < 5; ++i) {
        auto* object = Scene::Add(templates.Copy("own"));
        Frame::Step(0.01);
        states.insert(object->Position().x);
        clips.insert(object->Find("clip")->Position().x);
    }
    EXPECT_EQ(states.size(), 5U);
    EXPECT_EQ(clips.size(), 5U);
}

TEST(ClipPlayers, DoNotUpdateFieldsThatNoLongerChange) {
    auto* object = Scene::Add(NewTemplates(R"({"Note": {}, "ClipPlayer": {"clip": {"seconds": 2, "ease": "Linear",
        "tracks": {"Note.glow": [[0, 0], [1, 1], [2, 1]]}}}})")
                                  .Copy("own"));
    for (int i = 0; i < 10; ++i) Frame::Step(0.1);
    const int moved = object->Get<Note>()->moved;
    EXPECT_GT(moved, 0);
    for (int i = 0; i < 9; ++i) Frame::Step(0.1);
    EXPECT_EQ(object->Get<Note>()->moved, moved) << "it would be drawn again";
}

TEST(ClipPlayers, PlayFromAnyMomentAndStopAtTheEnd) {
    auto* object = Scene::Add(NewTemplates(R"({"ClipPlayer": {"plays": false, "clip": {
        "seconds": 1, "ease": "Linear", "tracks": {"position": [[0, 0, 5], [1, 10, 5]]}}}})")
                                  .Copy("own"));
    auto* player = object->Get<ClipPlayer>();
    Frame::Step(0.5);
    EXPECT_EQ(object->Position().x, 0);
    player->Play();
    player->SetTime(0.5);
    Frame::Step(0.25);
    EXPECT_EQ(object->Position(), Vec3(7.5F, 5, 0));
    Frame::Step(0.5);
    EXPECT_EQ(object->Position(), Vec3(10, 5, 0));
    EXPECT_FALSE(player->Playing());
}
