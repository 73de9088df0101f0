// Simulates the publisher's services on desktops and in tests.
#pragma once
#include <string>
#include <string_view>

// Queues a notification (notification_center.h). The game receives it in one of the next frames.
void SendNotification(const std::string& name, const std::string& argument);
void OpenLink(std::string_view link);  // Simulates that the player opens this link to the game.

// Simulates a sign-in: when the game opens the publisher's sign-in screen, the player is signed in under this name. If
// the name is empty, sign-in isn't possible, and the game shows no button for it.
void SignInAs(std::string player);
