// A test's own place for saves and preferences, so that it neither finds nor leaves anything on the device.
#pragma once
#include <gtest/gtest.h>
#include "engine/system/files.h"
#include "engine/system/preferences.h"
#include "support/temp_folder.h"

class Storage : public testing::Test {
protected:
    Storage() { Files::SetDataFolder(temp.path / "data"); Preferences::Reload(); }
    ~Storage() override { Files::SetDataFolder({}); Preferences::Reload(); }
    TempFolder temp;
};
