#include <SDL.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <fstream>
#include "engine/base/object.h"
#include "engine/system/files.h"
#include "engine/system/preferences.h"
#include "engine/system/resources.h"
#include "support/storage.h"

namespace fs = std::filesystem;

TEST_F(Storage, WritesWholeFilesAndMakesTheirFolders) {
    const fs::path path = Files::DataFolder() / "deep" / "save.bin";
    ASSERT_TRUE(Files::Write(path, std::string_view("a\0b", 3)));
    ASSERT_TRUE(Files::Write(path, "new"));
    EXPECT_EQ(Files::Read(path), "new");
    ASSERT_TRUE(Files::Append(path, "er"));
    EXPECT_EQ(Files::Read(path), "newer");
    EXPECT_EQ(std::distance(fs::directory_iterator(path.parent_path()), {}), 1) << "a temporary file is left";
    EXPECT_EQ(Files::Read(Files::DataFolder()), std::nullopt) << "a folder is no file";
}

TEST_F(Storage, AFailedWriteReturnsAnErrorAndKeepsTheOldFile) {
    const fs::path path = Files::DataFolder() / "save.bin";
    ASSERT_TRUE(Files::Write(path / "inside", "x"));
    const Done done = Files::Write(path, "y");  // Fails: `path` is a folder.
    ASSERT_FALSE(done);
    EXPECT_NE(done.error().find("save.bin"), std::string::npos);
    EXPECT_EQ(Files::Read(path / "inside"), "x");
    EXPECT_FALSE(fs::exists(path.string() + ".new"));
}

TEST_F(Storage, AFolderCanBeLockedByOnlyOneGameAtATime) {
    EXPECT_TRUE(Files::Claim(Files::DataFolder() / "game"));
    EXPECT_FALSE(Files::Claim(Files::DataFolder() / "game"));
    EXPECT_TRUE(Files::Claim(Files::DataFolder() / "another"));
}

TEST_F(Storage, UsesThePlatformsDataFolderByDefault) {
    const std::string home = std::getenv("HOME") ?: "", named = std::getenv("XDG_DATA_HOME") ?: "";
    SDL_setenv("HOME", temp.path.c_str(), 1);  // Since version 3, SDL ignores what setenv() changes.
    SDL_setenv("XDG_DATA_HOME", "", 1);
    Files::SetDataFolder({});
    EXPECT_EQ(Files::DataFolder(), temp.path / ".local/share/engine_tests");

    unsetenv("HOME");
    SDL_setenv("XDG_DATA_HOME", "", 1);
    Files::SetDataFolder({});
    EXPECT_EQ(Files::DataFolder(), fs::current_path()) << "without a home folder";
    SDL_setenv("HOME", home.c_str(), 1);
    SDL_setenv("XDG_DATA_HOME", named.c_str(), 1);
}

TEST_F(Storage, FilesOutsideTheResourceFolderCannotBeRead) {
    Resources::SetFolder(temp.path / "resources");
    ASSERT_TRUE(Files::Write(temp.path / "resources/qv/a.res", "text"));
    ASSERT_TRUE(Files::Write(temp.path / "secret", "no"));
    EXPECT_EQ(Resources::Read("qv/a.res"), "text");
    for (const std::string name : {"qv/b.res", "qv", "", "../secret", "qv/../../secret", "/etc/hostname", "..\\secret"})
        EXPECT_EQ(Resources::Read(name), std::nullopt) << name;
    EXPECT_EQ(Resources::Read(std::string("qv/a.res\0.png", 13)), std::nullopt);
    Resources::SetFolder({});
}

TEST_F(Storage, PreferencesKeepTheirValuesAndTypesAfterAReload) {
    const std::string odd("\0\xEF\xBF\xBF\n\"\xF0\x9F\x8D\x84", 10);
    const std::string large(500'000, 'x');
    Preferences::Set("text", odd);
    Preferences::Set("large", large);
    Preferences::Set("empty", "");
    Preferences::Set("whole", -7);
    Preferences::Set("part", 0.1f);
    Preferences::Set("yes", true);
    Preferences::Set("gone", 1);
    Preferences::Delete("gone");
    Preferences::Flush();
    Preferences::Set("unsaved", 1);
    Preferences::Reload();
    EXPECT_EQ(Preferences::Text("text"), odd);
    EXPECT_EQ(Preferences::Text("large"), large);
    EXPECT_EQ(Preferences::Text("empty"), "");
    EXPECT_EQ(Preferences::Text("missing"), std::nullopt);
    EXPECT_EQ(Preferences::Int("whole"), -7);
    EXPECT_EQ(Preferences::Float("part"), 0.1f);
    EXPECT_TRUE(Preferences::Bool("yes"));
    EXPECT_EQ(Preferences::Int("text", 3), 3);
    EXPECT_FALSE(Preferences::Has("gone") || Preferences::Has("unsaved"));
}

TEST_F(Storage, SecretsAreUnreadableWithoutTheDevicesKey) {
    Preferences::SetSecret("token", "s3cret-token");
    Preferences::Flush();
    Preferences::Reload();
    EXPECT_EQ(Preferences::Secret("token"), "s3cret-token");
    EXPECT_EQ(Preferences::Text("token"), std::nullopt);

    const fs::path file = Files::DataFolder() / "preferences.json", key = Files::DataFolder().string() + ".key";
    EXPECT_EQ(Files::Read(file)->find("s3cret"), std::string::npos);
    for (const auto& path : {file, key}) {
        struct stat about{};
        ASSERT_EQ(stat(path.c_str(), &about), 0);
        EXPECT_EQ(about.st_mode & 0777, 0600u) << path;
    }
    ASSERT_TRUE(Files::Write(key, std::string(32, 'x'), Files::Access::Owner));
    EXPECT_EQ(Preferences::Secret("token"), std::nullopt);
}

TEST_F(Storage, DamagedPreferencesAreRestoredFromTheirBackupOrReset) {
    Preferences::Set("a", 7);
    Preferences::Flush();
    const fs::path file = Files::DataFolder() / "preferences.json",
                   backup = Files::DataFolder() / "preferences_backup.json";
    ASSERT_TRUE(Files::Write(file, "{\"a\": "));
    Preferences::Reload();
    EXPECT_EQ(Preferences::Int("a"), 7);

    ASSERT_TRUE(Files::Write(backup, "{"));
    Preferences::Reload();
    EXPECT_FALSE(Preferences::Has("a"));
    EXPECT_EQ(LogBook::errors, 1);
    LogBook::errors = 0;
    EXPECT_FALSE(fs::exists(file) || fs::exists(backup)) << "they are set aside";
    Preferences::Set("a", 1);
    Preferences::Flush();
    Preferences::Reload();
    EXPECT_EQ(Preferences::Int("a"), 1);
}
