// All design data, such as pieces, fogs and quests. GameDataManager (the "hub") has one manager for each kind of data,
// which is found by its class:
//
//     GameData<PiecesDataManager>()->GetPieceDef(id)
//
// A start-up step creates the managers in a fixed order, and creates them again when the game is reloaded.
#pragma once
#include "core/entity.h"
#include "core/service.h"

class ISequenceSaves;
class UserProfile;

class GameDataManager : public Component<GameDataManager, ECSEntity> {
public:
    // Set before any manager is registered: some managers use these members while they load.
    Handle<UserProfile> Profile;
    Handle<ISequenceSaves> SavedSequences;
};

class GameDataService : public QvService<GameDataManager> {};

// Null if there is no such manager, or if the hub doesn't exist yet.
template <class Manager>
Handle<Manager> GameData() {
    const auto hub = GameDataService::Current();
    return hub ? hub->GetComponent<Manager>() : nullptr;
}

// Base class of managers: class PiecesDataManager : public Component<PiecesDataManager, DataManager>. A manager loads
// its data when it is registered in the hub, and can use the managers registered earlier.
class DataManager : public ECSEntity {
public:
    void OnRegisterEntity(ECSEntity& entity) override {
        hub_ = dynamic_cast<GameDataManager*>(&entity);
        Reload();
    }
    void OnUnRegisterEntity(ECSEntity&) override { hub_ = nullptr; }
    virtual void Reload() = 0;

protected:
    Handle<GameDataManager> Hub() const { return hub_; }

private:
    Handle<GameDataManager> hub_;
};
