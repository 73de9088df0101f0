// Safe actions: queued actions that interrupt the player, such as opening a window. They wait until no window is open
// except the main screen, no fog is being cleared, no merge is running, and the player hasn't touched the screen for a
// moment (see RestingHandsConditionProcessor).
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

// Yes: the action waits until the player hasn't touched the screen for a moment.
// No: the action doesn't wait for this. For tutorial steps and camera moves, and for actions with a
// LookedAtQueueCondition (trade/looked_at.h), which waits by itself.
enum class WaitForRest { Yes, No };

struct DefaultSafeQueueBuilder {
    static std::shared_ptr<QueueActionComponent> Build(std::string id, int priority, Later<> action,
                                                       WaitForRest wait_for_rest = WaitForRest::Yes);
    static std::shared_ptr<QueueActionComponent> Build(std::string id, int priority,
                                                       std::vector<std::string> ignoredWindows, Later<> action,
                                                       WaitForRest wait_for_rest = WaitForRest::Yes);
    static void BuildAndRun(std::string id, int priority, bool replaceIfExists, Later<> action,
                            WaitForRest wait_for_rest = WaitForRest::Yes);
    static void BuildAndRun(Later<> action) { BuildAndRun("", SafeQueuePriority::DEFAULT, false, std::move(action)); }
};
