// The hub of all design data: one manager for each kind, made by the start-up step in a fixed order, once for each time
// that the board is loaded. Everybody finds a manager by its class:
//
//     GameData<PiecesDataManager>()->GetPiece(id)
#pragma once
#include "core/entity.h"
#include "core/service.h"

class ISequenceSaves;
class UserProfile;

class GameDataManager : public Component<GameDataManager, ECSEntity> {
public:
    // Set before any manager loads: some read them while they do.
    Handle<UserProfile> Profile;
    Handle<ISequenceSaves> SavedSequences;
};

class GameDataService : public QvService<GameDataManager> {};

// None before the hub stands, and for a kind that it lacks.
template <class Manager>
Handle<Manager> GameData() {
    const auto hub = GameDataService::Current();
    return hub ? hub->GetComponent<Manager>() : nullptr;
}

// The base of managers: class PiecesDataManager : public Component<PiecesDataManager, DataManager>.
// They load when they are registered on the hub and may use the managers registered before them.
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
