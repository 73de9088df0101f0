// What a feature keeps in the player's profile. All of it:
//
//     struct MarketSaveComponent : SavedPart<MarketSaveComponent> {              // market_save.h
//         std::vector<MarketSaveItem> Items;
//         void Describe(Members& m) override { m("Items", Items); }              // names what is kept, and only that
//         void Collect() override;
//     };
//
//     const InRecords<MarketSaveComponent> registered("MarketSaveComponent");    // market_save.cpp
//     void MarketSaveComponent::Collect() {                                      // before each save of a whole board
//         if (const auto market = Market()) Items = market->ItemsToSave();
//     }
//
//     "MarketSaveComponent"                                                      // fresh_profile.cpp: whose it is
//
//     if (const auto save = Saved<MarketSaveComponent>()) Restore(save->Items);  // where the market is made
//     SomethingToSave();                                                         // whenever it changed
//
// A part that is changed in place needs no Collect. Every profile has all parts that fresh_profile.cpp names, those of
// the player and those of each island, empty at first. One whose class isn't there is kept as it was read.
#pragma once
#include "core/unsaved.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

class SavedComponent : public IECSComponent, public IECSSerializeable, public IProfileSaveComponent {};

template <class Self>
using SavedPart = Component<Self, SavedComponent>;

// Of the player, or else of the island that is played. None before the profile is loaded.
template <class T>
Handle<T> Saved() {
    const auto manager = ProfileService::Current();
    const auto profile = manager ? manager->CurrentProfile() : nullptr;
    if (!profile) return nullptr;
    if (const auto part = profile->template GetComponent<T>()) return part;
    const auto field = profile->Field();
    return field ? field->template GetComponent<T>() : nullptr;
}
