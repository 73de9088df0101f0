// Developer tools, which change the running game. `./play --dev` has a panel with all of them (panel.cpp): open it with
// F1 or three fingers, and type to find a tool or a piece. Return starts the first result, but never a Danger tool.
//
// To add a tool, write a line into the table in tools.cpp. The window of a tool is written like any other window
// (ui/window.h), but its template extends ui/tool_sheet. The texts of tools are English and stand in the code: players
// never see them.
#pragma once
#include <functional>
#include <string>
#include <vector>

struct Tool {
    // Decides the colour of the button. The panel stays open after a Board tool, and closes after all others.
    enum class Kind { Sheet, Board, Island, Danger };
    Kind What;
    std::string Name;
    std::function<void()> Use;
};
const std::vector<Tool>& Tools();
// Finds tools and pieces by name. For a piece, the tool adds it to the board.
std::vector<Tool> FindTools(const std::string& typed);

struct ToolSwitch {
    const char* Name;
    std::function<bool()> IsOn;
    std::function<void(bool)> Set;
};
const std::vector<ToolSwitch>& ToolSwitches();

// True if `text` matches `mask`, ignoring case. In the mask, "?" stands for any character; "*" or a space stands for
// any number of characters.
bool IsLike(std::string mask, const std::string& text);
