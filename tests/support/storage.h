// For tests that need a temporary folder. Saves and preferences have a folder of their own in every test.
#pragma once
#include <gtest/gtest.h>
#include "engine/system/files.h"
#include "engine/system/preferences.h"
#include "support/temp_folder.h"

class Storage : public testing::Test {
protected:
    TempFolder temp;
};
