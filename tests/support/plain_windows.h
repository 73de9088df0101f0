// Replaces all window templates by empty windows with the given names, for tests that only check which windows are
// open. They open and close without animations.
//     const PlainWindows windows{"MainWindow", "MarketWindow"};
#pragma once
#include <fstream>
#include "core/content.h"
#include "engine/system/resources.h"
#include "support/temp_folder.h"
#include "ui/ui_manager.h"

class PlainWindows {
public:
    PlainWindows(std::initializer_list<const char*> names) {
        for (const std::string name : names)
            std::ofstream(folder_.path / (name + ".json"))
                << R"({"Box": {}, "Window": {"show_seconds": 0, "close_seconds": 0}})";
        Resources::Mount("templates/windows", folder_.path);
        if (!ContentService::Current()) ContentService::SetManager(New<ContentManager>());
        UIService::SetManager(New<QvUIManager>());
    }
    ~PlainWindows() { Resources::Mount("templates/windows", {}); }

private:
    TempFolder folder_;
};
