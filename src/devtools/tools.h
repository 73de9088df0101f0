// What its makers can do with the running game. `./play --dev` has a panel of them (panel.cpp): F1 or three fingers
// open it, it finds them, and pieces, by what one types, and Return uses the first, unless that one destroys something.
//
// To add one, write a line into the table of tools.cpp. A tool with a sheet of its own is a window as any other
// (ui/window.h) whose template extends ui/tool_sheet. Their words are English and stand here: players never see them.
#pragma once
#include <functional>
#include <string>
#include <vector>

struct Tool {
    enum class Kind { Sheet, Board, Island, Danger };  // as they are coloured
    Kind What;
    std::string Name;
    std::function<void()> Use;
};
const std::vector<Tool>& Tools();
std::vector<Tool> FindTools(const std::string& typed);  // and pieces: each comes to the board

struct ToolSwitch {
    const char* Name;
    std::function<bool()> IsOn;
    std::function<void(bool)> Set;
};
const std::vector<ToolSwitch>& ToolSwitches();

// Is that the text, whatever the case? "?" stands for any character, "*" and a blank for any number of them.
bool IsLike(std::string mask, const std::string& text);
