// For what plays the platform: what the game hears from the publisher's services. It waits until the game fetches it.
#pragma once
#include <string>
#include <string_view>

void SendNotice(const std::string& name, const std::string& argument);
void OpenLink(std::string_view link);  // that the player followed to the game

// Whoever this is signs in at the publisher's door when the game asks. Empty: nobody can, and no button offers it.
void SignInAs(std::string player);
