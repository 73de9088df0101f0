// Short vibrations that accompany what the player does: HapticFeedback::Merge(true). They work only in builds with
// HAPTIC defined, and on devices that can vibrate.
#pragma once
#include "engine/scene/scene.h"
#include "engine/scene/tween.h"
#include "engine/system/native.h"

struct HapticFeedback {
    static void Trigger(Haptic kind, double delay = 0) {
        if (delay > 0) Tween(&Scene::Root()).Wait(delay).Call([kind] { Native::Side().Vibrate(kind); });
        else Native::Side().Vibrate(kind);
    }

    static void OrderClaim() { Play(Haptic::Light); }
    static void CodexGiftOpen() { Play(Haptic::Medium); }
    static void ShowQuestCompleted() { Play(Haptic::Success); }
    static void NextLevel() { Play(Haptic::Success); }
    static void TapToPieceCurrency() { Play(Haptic::Light); }
    static void TapToPieceOrder() { Play(Haptic::Light); }
    static void OpenFirefly() { Play(Haptic::Selection); }
    static void TapToFirefly(bool isNoPlace) { Play(isNoPlace ? Haptic::Failure : Haptic::Light); }
    static void TapToAirship(bool isNoPlace) { Play(isNoPlace ? Haptic::Failure : Haptic::Medium); }
    static void Merge(bool isBonus) { Play(isBonus ? Haptic::Medium : Haptic::Light); }
    static void MergeCrystal() { Play(Haptic::Success); }
    static void UseCrystal() { Play(Haptic::Success); }
    static void SelectionPiece() { Play(Haptic::Selection); }
    static void UseMana(bool isLast) { Play(isLast ? Haptic::Success : Haptic::Medium); }
    static void AddPiece() { Play(Haptic::Light); }

private:
    static void Play([[maybe_unused]] Haptic kind) {
#ifdef HAPTIC
        Trigger(kind);
#endif
    }
};
