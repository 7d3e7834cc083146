#include "base/file.h"
#include "base/key_file.h"
#include "base/random.h"
#include "tests/temp_folder.h"
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

class KeyFiles : public testing::Test {
protected:
    TempFolder folder;
    fs::path path = folder / "settings.cfg";
};

TEST_F(KeyFiles, KeepTypesAndOrder)
{
    KeyFile file;
    file.set("settings", "version", 8);
    file.set("settings", "music_vol", 1.0);
    file.set("settings", "name", "Ana \"B\" = Ω\n[x]");
    file.set("settings", "mute", true);
    file.set("settings", "soak", {{"z", 1}, {"a", 0.5}});
    file.set("a first", "at", {1.5, -2.0});
    ASSERT_TRUE(commit_local(file, path));

    KeyFile back;
    ASSERT_EQ(back.load(path), KeyFile::Loaded::read);
    EXPECT_EQ(back.text(), file.text());
    EXPECT_EQ(back.get<int64_t>("settings", "version"), 8);
    EXPECT_FALSE(back.get<double>("settings", "version"));
    EXPECT_EQ(back.get<double>("settings", "music_vol"), 1.0);
    EXPECT_FALSE(back.get<int64_t>("settings", "music_vol"));
    EXPECT_EQ(back.get<std::string>("settings", "name"), "Ana \"B\" = Ω\n[x]");
    EXPECT_EQ(back.get<bool>("settings", "mute"), true);
    EXPECT_FALSE(back.get<bool>("settings", "name") || back.get<bool>("other", "mute"));
    EXPECT_EQ(back.find("settings", "soak")->begin().key(), "z");
    EXPECT_EQ(back.sections[1].name, "a first");
}

TEST_F(KeyFiles, RefuseWhatTheyCantRead)
{
    std::string deep = "[s]\na=" + std::string(200000, '[');
    for (std::string bad : {"no section=1", "[s]\nno value", "[s]\na=", "[s]\na=1 2", "[s]\na=1e999",
             "[s]\na=nan", "[s]\na=\"cut", "[s\na=1", "[s]\na=\"\xff\"",
             "\x7f"
             "ELF",
             deep.c_str()})
        EXPECT_FALSE(KeyFile::parse(bad)) << bad.substr(0, 20);
    EXPECT_TRUE(KeyFile::parse(""));
}

// Nobody loses his scores because one byte of the file went bad.
TEST_F(KeyFiles, SetAnUnreadableOneAside)
{
    KeyFile file;
    EXPECT_EQ(file.load(path), KeyFile::Loaded::missing);
    for (std::string bad : {"first \xff", "second \xff"}) {
        ASSERT_TRUE(write_file(path, bad));
        EXPECT_EQ(file.load(path), KeyFile::Loaded::unreadable);
        file.set("scores", "runs", 1);
        EXPECT_TRUE(commit_local(file, path));
        EXPECT_TRUE(commit_local(file, path));
        EXPECT_EQ(file.load(path), KeyFile::Loaded::read);
    }
    EXPECT_EQ(read_file(folder / "settings.cfg.bad"), "first \xff");
    EXPECT_EQ(read_file(folder / "settings.cfg.bad2"), "second \xff");
    EXPECT_FALSE(fs::exists(folder / "settings.cfg.bad3"));
}

TEST_F(KeyFiles, LeaveTheOldOneWhenAWriteFails)
{
    fs::create_directories(path / "in the way");  // nothing can be renamed over a folder that isn't empty
    EXPECT_FALSE(commit(path, "new"));
    EXPECT_TRUE(fs::exists(path / "in the way"));
    EXPECT_FALSE(fs::exists(folder / "settings.cfg.next"));
}

TEST_F(KeyFiles, SurviveAHundredKills)
{
    auto content = [](int n) { return std::string(30000, char('a' + n % 26)); };
    ASSERT_TRUE(commit(path, content(0)));
    Random random(1);
    for (int kill = 0; kill < 100; ++kill) {
        pid_t child = fork();
        if (!child) {
            for (int n = 0;; ++n)
                if (!commit(path, content(n))) _exit(1);
        }
        usleep(random.range(200, 4000));
        ::kill(child, SIGKILL);
        int how = 0;
        waitpid(child, &how, 0);
        ASSERT_TRUE(WIFSIGNALED(how));
        auto left = read_file(path);
        ASSERT_TRUE(left && left->size() == 30000);
        ASSERT_EQ(left->find_first_not_of((*left)[0]), left->npos);
    }
}
