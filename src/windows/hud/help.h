// Opens help for the player. If the support team has prepared a patch for the player's save (online/client_support.h),
// offers to apply it. Otherwise opens the support page, or shows the player's support id if there is no such page.
#pragma once

void AskForHelp();
