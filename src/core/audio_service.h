// Sounds and music by id, as in PlaySound(SoundId::ChestOpen). The table qv/audio.data tells file and volume of each.
// Volumes follow the player's settings, which are kept by tag: "Sound" for effects, "Music" for music.
#pragma once
#include "core/service.h"

namespace SoundId {
#define SOUND(name) inline constexpr std::string_view name = #name;
SOUND(Ambient1Music) SOUND(MergeChest) SOUND(BuildCastle) SOUND(CrystalUse) SOUND(DropObject) SOUND(CrystalDrag)
SOUND(BuyEnergy) SOUND(FireflyFall) SOUND(FireflyTap) SOUND(MergeCrystalDone) SOUND(MergeCrystalParts) SOUND(MergeMain)
SOUND(MergeHardCurr) SOUND(FogOpen) SOUND(BuySoftCurr) SOUND(WorkerHarvest) SOUND(MergeSoftCurr) SOUND(ChestOpen)
SOUND(ObjectRelease) SOUND(ObjectTap) SOUND(GetEnergy) SOUND(OrderAppear) SOUND(PopupClose) SOUND(OrderComplete)
SOUND(PopupNewLevel) SOUND(GetHardCurr) SOUND(WorkerChop) SOUND(PopupNewRecipe) SOUND(PopupOpen) SOUND(PopupTabs)
SOUND(GetMagic) SOUND(QuestNew) SOUND(QuestCompleted) SOUND(RemoverTake) SOUND(WorkerBuild) SOUND(ButtonClick)
SOUND(GetSoftCurr) SOUND(WorkerFinish) SOUND(GetXp) SOUND(WorkerMine) SOUND(RemoverUse) SOUND(BuildMain) SOUND(QuestHint)
SOUND(TimeBoost) SOUND(GiftOpen) SOUND(BuyMarket) SOUND(OrderClaim) SOUND(CastleMagic) SOUND(GetCurrency)
SOUND(GetIngredients) SOUND(EventStep) SOUND(HideAirship) SOUND(SpawnAirship) SOUND(IslandPurchased) SOUND(IslandUnlock)
SOUND(FogManaHint) SOUND(UseMana)
#undef SOUND
}  // namespace SoundId

class JxAudioManager : public Object {
public:
    // limit: does nothing while that many of this sound are playing. No file, no sound: false.
    virtual bool Play(std::string_view id, bool looped = false, int limit = -1) = 0;
    virtual void Stop(std::string_view id) = 0;
    virtual bool IsPlaying(std::string_view id) const = 0;
    virtual void SetVolume(std::string_view id, float volume, float fade_seconds = 0) = 0;  // on top of the settings
    virtual void UpdateVolumeByTag(std::string_view tag) = 0;                               // the player changed it
    virtual void Mute(std::string_view tag, bool on) = 0;                                   // leaves the settings alone
};

class JxAudioService : public QvService<JxAudioManager> {};

inline void PlaySound(std::string_view id) { if (auto audio = JxAudioService::Current()) audio->Play(id); }
