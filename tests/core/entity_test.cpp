#include "core/entity.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/system/json_text.h"

namespace {

// Calls to the components, in order: "+name" when registered, "-name" when unregistered, "name" when executed.
std::vector<std::string> calls;

class Named : public Component<Named> {
public:
    explicit Named(std::string name) : name(std::move(name)) {}
    void OnRegisterEntity(ECSEntity&) override { calls.push_back("+" + name); }
    void OnUnRegisterEntity(ECSEntity&) override { calls.push_back("-" + name); }
    std::string name;
};
class SameKey : public Named {
    using Named::Named;
};
class OwnKey : public Component<OwnKey, Named> {
    using Component::Component;
};

class Group : public Component<Group, ECSEntity> {
public:
    void OnUnRegisterEntity(ECSEntity&) override { calls.push_back("-group"); }
};

class Worker : public Component<Worker>, public IECSSystem {
public:
    explicit Worker(std::string name, std::function<void(Worker&)> work = {})
        : name(std::move(name)), work(std::move(work)) {}
    bool IsExecuteable() const override { return on; }
    void Execute() override {
        calls.push_back(name);
        if (work) work(*this);
    }
    std::string name;
    std::function<void(Worker&)> work;
    bool on = true;
};

struct EntityTest : testing::Test {
    void SetUp() override { calls.clear(); }
    std::shared_ptr<Group> entity = New<Group>();
};

TEST_F(EntityTest, KeepsOnlyTheFirstComponentWithTheSameKey) {
    entity->Add<Named>("first");
    EXPECT_FALSE(entity->Add<SameKey>("second"));
    entity->Add<OwnKey>("third");
    EXPECT_EQ(calls, (std::vector<std::string>{"+first", "+third"}));
    EXPECT_EQ(entity->GetComponent<Named>()->name, "first");
    EXPECT_EQ(entity->GetComponent<OwnKey>()->name, "third");
    EXPECT_EQ(entity->GetComponentsBy<Named>().size(), 2);
    EXPECT_FALSE(entity->GetComponent<SameKey>());
}

TEST_F(EntityTest, RejectsASingleComponentAndACollectionWithTheSameKey) {
    auto* a = entity->AddToCollection(New<Named>("a"));
    entity->AddToCollection(New<SameKey>("b"));
    EXPECT_FALSE(entity->GetComponent<Named>());
    EXPECT_FALSE(entity->Add<Named>("single"));
    entity->UnRegisterComponent(*a);
    ASSERT_EQ(entity->GetCollection<Named>().size(), 1);
    EXPECT_EQ(entity->GetCollection<Named>()[0]->name, "b");
    EXPECT_EQ(calls, (std::vector<std::string>{"+a", "+b", "-a"}));

    entity->Add<OwnKey>("single");
    EXPECT_THROW(entity->AddToCollection(New<OwnKey>("c")), std::logic_error);
}

TEST_F(EntityTest, UnregistersTheNewestComponentFirstAndChildrenBeforeParents) {
    auto outer = New<Group>();
    auto* inner = outer->RegisterComponent(entity);
    outer->Add<OwnKey>("last");
    inner->Add<Named>("first");
    inner->Add<OwnKey>("second");
    auto* member = inner->AddToCollection(New<Worker>("member"));
    const Handle kept(member);
    calls.clear();
    ECSEntity::UnregisterRecursive(*inner, outer.get());
    EXPECT_EQ(calls, (std::vector<std::string>{"-second", "-first", "-group"}));
    EXPECT_FALSE(outer->GetComponent<Group>());
    EXPECT_FALSE(kept) << "a member's listeners, tweens and frames end with its entity";
}

TEST_F(EntityTest, RunsSystemsInOrderWhileTheyAreRegistered) {
    Worker* second = nullptr;
    entity->AddToCollection(New<Worker>("first", [&](Worker&) {
        if (!second) second = entity->AddToCollection(New<Worker>("second"));
        else entity->UnRegisterComponent(*second);
    }));
    entity->AddToCollection(New<Worker>("broken", [](Worker&) { throw std::runtime_error("broken"); }));
    auto* resting = entity->AddToCollection(New<Worker>("resting"));
    resting->on = false;
    Frame::Step(0.1);
    EXPECT_EQ(calls, (std::vector<std::string>{"first", "broken", "second"})) << "one added meanwhile runs as well";
    calls.clear();
    entity.reset();
    ObjectDeleter::EndFrame();
    Frame::Step(0.1);
    EXPECT_TRUE(calls.empty()) << "a system that is gone leaves by itself";
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
}

class CodexSave : public Component<CodexSave>, public IECSSerializeable {
public:
    void Describe(Members& m) override { m("Data", data); }
    void OnRegisterEntity(ECSEntity&) override { calls.push_back("+codex"); }
    std::vector<int> data;
};
class FieldSave : public Component<FieldSave, ECSEntity>, public IECSSerializeable {
public:
    void Describe(Members& m) override {
        m("Name", name);
        DescribeComponents(m);
    }
    void OnRegisterEntity(ECSEntity&) override { calls.push_back("+field"); }
    std::string name;
};
const InRecords<CodexSave> codex_save("CodexSave");
const InRecords<FieldSave> field_save("FieldSave");

TEST_F(EntityTest, SavesComponentsByClassName) {
    auto profile = New<FieldSave>();
    profile->name = "profile";
    auto* field = profile->RegisterComponent(New<FieldSave>());
    field->name = "main";
    field->Add<CodexSave>()->data = {1, 2};
    field->Add<Named>("made by code, so it isn't saved");

    Json saved;
    WriteRecord(*profile, saved);
    EXPECT_EQ(JsonText::Write(saved),
              R"({"Name":"profile","ComponentsCache":{"FieldSave":{"Name":"main","ComponentsCache":)"
              R"({"CodexSave":{"Data":[1,2]}}}}})");
    calls.clear();
    auto read = New<FieldSave>();
    ASSERT_TRUE(ReadRecord(saved, *read));
    EXPECT_EQ(calls, (std::vector<std::string>{"+codex", "+field"}));
    EXPECT_EQ(read->GetComponent<FieldSave>()->GetComponent<CodexSave>()->data, (std::vector{1, 2}));

    for (const char* bad :
         {R"({"ComponentsCache":{"Nobody":{}}})", R"({"ComponentsCache":{"CodexSave":{},"CodexSave":7}})",
          R"({"ComponentsCache":{"CodexSave":{"Data":[1,"x"]}}})"})
        EXPECT_FALSE(ParseRecord(bad, *New<FieldSave>())) << bad;
}

}  // namespace
