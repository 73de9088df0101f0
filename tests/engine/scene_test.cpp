#include <gtest/gtest.h>
#include "core/entity.h"
#include "engine/scene/fields.h"
#include "engine/scene/frame.h"

struct Probe : Behaviour {
    std::string heard;
    void OnCreated() override { heard += 'c'; }
    void OnEnabled() override { heard += 'e'; }
    void OnDisabled() override { heard += 'd'; }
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
