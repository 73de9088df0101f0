// For tests that need files: a folder of their own. Saves and preferences have one in every test.
#pragma once
#include <gtest/gtest.h>
#include "engine/system/files.h"
#include "engine/system/preferences.h"
#include "support/temp_folder.h"

class Storage : public testing::Test {
protected:
    TempFolder temp;
};
