// Safe actions: what may interrupt the player only at a calm moment, with no window open but the main screen's, no fog
// lifting, no merge under way, and her hands at rest.
//
//     DefaultSafeQueueBuilder::BuildAndRun("", SafeQueuePriority::OFFER, false, {this, &Offers::Show});
#pragma once
#include "core/queue.h"

namespace SafeQueuePriority {
inline constexpr int OFFER = -20, FIRST_TIME_HINT = -19, DEEPLINK_PROMOCODE_ERROR = -11,
                     DEEPLINK_PROMOCODE_REWARD = -10, DEFAULT = 0, CAMERA_MOVE_DEFAULT = DEFAULT,
                     CAMERA_MOVE_REWARD = 1, CAMERA_MOVE_ISLAND = 2, CAMERA_MOVE_HINT = 3, COMPENSATION_SCREEN = 10,
                     DEEPLINK_ONELINK_ERROR = 20;
}

// Lessons and the camera don't wait for her hands; what trade/looked_at.h holds back does so by its own condition.
enum class Hands { Rest, MayPlay };

struct DefaultSafeQueueBuilder {
    static std::shared_ptr<QueueActionComponent> Build(std::string id, int priority, Later<> action,
                                                       Hands hands = Hands::Rest);
    static std::shared_ptr<QueueActionComponent> Build(std::string id, int priority,
                                                       std::vector<std::string> ignoredWindows, Later<> action,
                                                       Hands hands = Hands::Rest);
    static void BuildAndRun(std::string id, int priority, bool replaceIfExists, Later<> action,
                            Hands hands = Hands::Rest);
    static void BuildAndRun(Later<> action) { BuildAndRun("", SafeQueuePriority::DEFAULT, false, std::move(action)); }
};
