// The saved state of an island's fogs.
#pragma once
#include "core/entity.h"
#include "profile/save_component.h"

// How much was paid for a silver mist that is still on the board. In old saves, also for fogs.
struct FogSaveItem {
    std::string Uid;
    int AlreadyPaid = 0;
    std::string Serialize() const;  // Returns "25,Mist 3": the amount and the Uid.
    bool Deserialize(std::string_view text);
};

class FogSaveComponent : public Component<FogSaveComponent>, public IECSSerializeable, public IProfileSaveComponent {
public:
    // Ids of the cleared fogs: first those that the current table doesn't have, then those cleared before the island
    // was loaded (in table order), then those cleared since.
    const std::vector<std::string>& CompleteFogIds() const { return complete_; }
    void SetCompleteFogIds(std::vector<std::string> ids) { complete_ = std::move(ids); }
    // Only in saves of older versions: now the whole price of a fog is paid at once.
    std::vector<FogSaveItem> InProgress;
    void Describe(Members& m) override;
    void Collect() override;

private:
    std::vector<std::string> complete_;
};
