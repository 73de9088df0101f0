// Types of views on the board that aren't pieces. The ids are negative, because the renderer's table of templates also
// contains the types of pieces. In the template of a piece, "anchors" has the positions of these views by name.
#pragma once
#include <string_view>

// clang-format off
#define VIEW_TYPES(X) \
    X(AddResource, 1000) X(HintArrow, 1001) X(BoardTimer, 1002) X(ObstacleBubble, 1003) X(Bubble, 1004) \
    X(MergeParticle, 1005) X(Progress, 1006) X(Warning, 1007) X(Lock, 1008) X(OrderBubble, 1009) \
    X(FireflyCommon, 1010) X(DefaultWorker, 1011) X(ExtraWorker, 1012) X(TutorialMergeFinger, 1013) \
    X(PieceRemover, 1014) X(RewardsBubble, 1015) X(GodRay, 1016) X(UIContainer, 1017) X(FogProgress, 1018) \
    X(MineProgress, 1019) X(ObstacleProgress, 1020) X(WorkerProgress, 1021) X(DebugId, 1022) X(AirShip, 1023) \
    X(Bridge, 1024) X(FogBridge, 1025) X(BrokenBridge, 1026) X(Airbaloon, 1027) X(IslandTouch, 1028) \
    X(IslandFog, 1029) X(FireflyEvent, 1030) X(WarningEvent, 1031) X(Clonebaloon, 1032) X(InfinityBubble, 1034) \
    X(FireflyAd, 1035) X(WorkerBubble, 1036) X(WarningWorker, 1037) X(FireflyEnergyEvent, 1038) \
    X(BuildingBubble, 1039) X(FireflySeasonalEvent, 1040) X(MistProgress, 1041) X(UpgradeableProgress, 1042) \
    X(HarvestBubble, 1043) X(WarningWorkshop, 1045)
// clang-format on

enum class ViewType : int {
    None = 0,
#define VIEW_TYPE(name, id) name = -(id),
    VIEW_TYPES(VIEW_TYPE)
#undef VIEW_TYPE
};

constexpr std::string_view NameOf(ViewType type) {
    switch (type) {
#define VIEW_TYPE(name, id) \
    case ViewType::name:    \
        return #name;
        VIEW_TYPES(VIEW_TYPE)
#undef VIEW_TYPE
        case ViewType::None:
            break;
    }
    return {};
}
