#include <gtest/gtest.h>
#include "core/entity.h"
#include "engine/scene/fields.h"
#include "engine/scene/frame.h"

struct Probe : Behaviour {
    std::string heard;
    void OnCreated() override { heard += 'c'; }
    void OnEnabled() override { heard += 'e'; }
    void OnDisabled() override { heard += 'd'; }
    void OnStart() override { heard += 's'; }
    void Update() override { heard += 'u'; }
    void LateUpdate() override { heard += 'l'; }
};

TEST(Scene, HooksFollowTheSwitchesOfParents) {
    auto parent = New<SceneObject>("parent");
    auto* probe = parent->AddChild("child")->Add<Probe>();
    EXPECT_EQ(probe->heard, "");
    Scene::Add(parent);
    EXPECT_EQ(probe->heard, "ce");
    parent->SetActive(false);
    parent->SetActive(true);
    EXPECT_EQ(probe->heard, "cede");
    Handle<Probe> handle = probe;
    parent->Destroy();
    EXPECT_FALSE(handle);
    EXPECT_EQ(probe->heard, "ceded");
    Frame::Step(0.1);
}

TEST(Scene, BehavioursStartOnceAndAreUpdatedWhileTheyLive) {
    auto* object = Scene::Add("probe");
    auto* probe = object->Add<Probe>();
    Frame::Step(0.1);
    Frame::Step(0.1);
    object->SetActive(false);
    Frame::Step(0.1);
    object->SetActive(true);
    Frame::Step(0.1);
    EXPECT_EQ(probe->heard, "cesululdeul");
}
