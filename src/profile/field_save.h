// The saved state of one island. Its components are the board, the fogs, the quests and so on.
#pragma once
#include <string>
#include "core/entity.h"
#include "profile/field_names.h"
#include "profile/save_component.h"

class FieldSaveComponent : public Component<FieldSaveComponent, ECSEntity>,
                           public IECSSerializeable,
                           public IProfileSaveComponent {
public:
    std::string_view Name() const { return name_; }
    void SetAllowDataCollect(bool allow) override {  // Passes `allow` on to all components.
        IProfileSaveComponent::SetAllowDataCollect(allow);
        for (auto& part : GetComponentsBy<IProfileSaveComponent>()) part->SetAllowDataCollect(allow);
    }
    void Collect() override {
        for (auto& part : GetComponentsBy<IProfileSaveComponent>()) part->Collect();
    }
    void Describe(Members& m) override {
        std::string name(name_);
        // The name is written only for people who read the save. When a save is loaded, the class determines the name.
        if (!m.Reading()) m("Name", name);
        DescribeComponents(m);
    }

protected:
    explicit FieldSaveComponent(std::string_view name) : name_(name) {}

private:
    std::string_view name_;
};

struct MainFieldSaveComponent : Component<MainFieldSaveComponent, FieldSaveComponent> {
    MainFieldSaveComponent() : Component(GameFieldNames::MAIN_FIELD_NAME) {}
};
struct EventGame1SaveComponent : Component<EventGame1SaveComponent, FieldSaveComponent> {
    EventGame1SaveComponent() : Component(GameFieldNames::EVENT1_FIELD_NAME) {}
};
struct EventGame2SaveComponent : Component<EventGame2SaveComponent, FieldSaveComponent> {
    EventGame2SaveComponent() : Component(GameFieldNames::EVENT2_FIELD_NAME) {}
};
struct EventGame3SaveComponent : Component<EventGame3SaveComponent, FieldSaveComponent> {
    EventGame3SaveComponent() : Component(GameFieldNames::EVENT3_FIELD_NAME) {}
};
