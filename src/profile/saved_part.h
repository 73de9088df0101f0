// How a feature saves its data in the player's profile. A complete example:
//
//     struct MarketSaveComponent : SavedPart<MarketSaveComponent> {              // market_save.h
//         std::vector<MarketSaveItem> Items;
//         void Describe(Members& m) override { m("Items", Items); }              // Only these members are saved.
//         void Collect() override;
//     };
//
//     const InRecords<MarketSaveComponent> registered("MarketSaveComponent");    // market_save.cpp
//     void MarketSaveComponent::Collect() {                                      // Called before each save.
//         if (const auto market = Market()) Items = market->ItemsToSave();
//     }
//
//     "MarketSaveComponent"                                                      // Listed in fresh_profile.cpp.
//
//     if (const auto save = Saved<MarketSaveComponent>()) Restore(save->Items);  // When the market is created.
//     MarkUnsaved();                                                             // After each change.
//
// Collect() isn't needed if the feature changes the members directly. Every profile has all components that are listed
// in fresh_profile.cpp, for the player or for each island. If you remove a feature, add the name of its component to
// kept_saves.cpp: otherwise, saves that contain the component count as damaged.
#pragma once
#include "core/unsaved.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

class SavedComponent : public IECSComponent, public IECSSerializeable, public IProfileSaveComponent {};

template <class Self>
using SavedPart = Component<Self, SavedComponent>;

// Finds a component of the player, or else of the island that is played. Null until the profile is loaded.
template <class T>
Handle<T> Saved() {
    const auto manager = ProfileService::Current();
    const auto profile = manager ? manager->CurrentProfile() : nullptr;
    if (!profile) return nullptr;
    if (const auto part = profile->template GetComponent<T>()) return part;
    const auto field = profile->Field();
    return field ? field->template GetComponent<T>() : nullptr;
}
