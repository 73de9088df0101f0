#include <gtest/gtest.h>
#include "core/audio_service.h"
#include "core/data_mapper.h"
#include "core/entity.h"
#include "core/game_data.h"
#include "core/localization.h"
#include "core/sequence.h"
#include "core/system_processor.h"
#include "core/timer.h"
#include "engine/base/json.h"
#include "engine/scene/frame.h"

namespace {

std::vector<std::string> told;  // what the components were told, in order

class Named : public Component<Named> {
public:
    explicit Named(std::string name) : name(std::move(name)) {}
    void OnRegisterEntity(ECSEntity&) override { told.push_back("+" + name); }
    void OnUnRegisterEntity(ECSEntity&) override { told.push_back("-" + name); }
    std::string name;
};
class SameKey : public Named { using Named::Named; };
class OwnKey : public Component<OwnKey, Named> { using Component::Component; };

class Group : public Component<Group, ECSEntity> {
public:
    void OnUnRegisterEntity(ECSEntity&) override { told.push_back("-group"); }
};

class Worker : public Component<Worker>, public IECSSystem {
public:
    explicit Worker(std::string name, std::function<void(Worker&)> work = {}) : name(std::move(name)), work(std::move(work)) {}
    bool IsExecuteable() const override { return on; }
    void Execute() override {
        told.push_back(name);
        if (work) work(*this);
    }
    std::string name;
    std::function<void(Worker&)> work;
    bool on = true;
};

struct EntityTest : testing::Test {
    void SetUp() override { told.clear(); }
    std::shared_ptr<Group> entity = New<Group>();
};

TEST_F(EntityTest, KeepsTheFirstComponentOfAKey) {
    entity->Add<Named>("first");
    EXPECT_FALSE(entity->Add<SameKey>("second"));
    entity->Add<OwnKey>("third");
    EXPECT_EQ(told, (std::vector<std::string>{"+first", "+third"}));
    EXPECT_EQ(entity->GetComponent<Named>()->name, "first");
    EXPECT_EQ(entity->GetComponent<OwnKey>()->name, "third");
    EXPECT_EQ(entity->GetComponentsBy<Named>().size(), 2);
    EXPECT_FALSE(entity->GetComponent<SameKey>());
}

}  // namespace
