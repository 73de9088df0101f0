// Start-up steps of accounts and cloud saves. Stand-ins until these features are built: the player is alone.
#pragma once
#include "core/start_steps.h"

class SocialServiceInitComponent : public StepLater {};
class SnapshotServiceInitComponent : public StepAtOnce {};
class SyncServiceInitComponent : public StepAtOnce {};
