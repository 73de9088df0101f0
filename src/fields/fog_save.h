// What the profile keeps of an island's fogs.
#pragma once
#include "core/entity.h"
#include "profile/save_component.h"

struct FogSaveItem {  // what was paid for an area that isn't open yet
    std::string Uid;
    int AlreadyPaid = 0;
    std::string Serialize() const;  // "25,Mist 3"
    bool Deserialize(std::string_view text);
};

class FogSaveComponent : public Component<FogSaveComponent>, public IECSSerializeable, public IProfileSaveComponent {
public:
    // Cleared: those that today's table lacks, then those of earlier visits, as it lists them, then those of the last
    // one in their order.
    const std::vector<std::string>& CompleteFogIds() const { return complete_; }
    void SetCompleteFogIds(std::vector<std::string> ids) { complete_ = std::move(ids); }
    std::vector<FogSaveItem> InProgress;  // as older games left them: none since fogs are paid at once
    void Describe(Members& m) override;
    void Collect() override;

private:
    std::vector<std::string> complete_;
};
