#include "base/file.h"
#include "base/file_lock.h"
#include "base/key_file.h"
#include "base/random.h"
#include "tests/temp_folder.h"
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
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

// A bad line costs itself alone; the keys under a bad heading belong nowhere.
TEST_F(KeyFiles, ReadAllThatIsntDamaged)
{
    std::string deep = "a=" + std::string(200000, '[');
    for (std::string bad : {"no value", "a=", "a=1 2", "a=1e999", "a=nan", "a=\"cut", "a=\"\xff\"", "a\rb=1",
             "[s\na=1", "[s]t]\na=1", "[\na=1",
             "\x7f"
             "ELF",
             deep.c_str()}) {
        const KeyFile file = KeyFile::parse("\xEF\xBB\xBF[s]\nfirst=1\n" + bad + "\n[t]\nlast=2\n");
        EXPECT_TRUE(file.damaged) << bad.substr(0, 20);
        EXPECT_EQ(file.text(), "[s]\nfirst=1\n\n[t]\nlast=2\n") << bad.substr(0, 20);
    }
    EXPECT_TRUE(KeyFile::parse("no section=1").damaged);
    EXPECT_FALSE(KeyFile::parse("\xEF\xBB\xBF").damaged);
}

// Two windows of the program, each with runs to count.
TEST_F(KeyFiles, CountWhatSeveralProgramsWrite)
{
    pid_t children[4];
    for (pid_t& child : children) {
        child = fork();
        if (child) continue;
        for (int n = 0; n < 50; ++n) {
            const auto count = [](KeyFile& f) {
                f.set("s", "runs", f.get<int64_t>("s", "runs").value_or(0) + 1);
                return true;
            };
            int tries = 100;  // the others may take long
            while (!edit_local(path, count))
                if (!--tries) _exit(1);
        }
        _exit(0);
    }
    for (pid_t child : children) {
        int how = 0;
        waitpid(child, &how, 0);
        EXPECT_EQ(how, 0);
    }
    KeyFile file;
    file.load(path);
    EXPECT_EQ(file.get<int64_t>("s", "runs"), 200);
}

// One that another program doesn't let go is not waited for: whoever writes says so, and tries again.
TEST_F(KeyFiles, AreNotWaitedForLong)
{
    const auto change = [](KeyFile& f) {
        f.set("s", "runs", 1);
        return true;
    };
    auto other = std::make_unique<FileLock>(path);
    EXPECT_FALSE(edit_local(path, change));
    EXPECT_FALSE(fs::exists(path));
    other.reset();
    EXPECT_TRUE(edit_local(path, change));
}

// Nobody loses his scores because one byte of the file went bad.
TEST_F(KeyFiles, SetAnUnreadableOneAside)
{
    KeyFile file;
    EXPECT_EQ(file.load(path), KeyFile::Loaded::missing);
    for (std::string bad : {"first \xff", "second \xff"}) {
        ASSERT_TRUE(write_file(path, bad));
        EXPECT_EQ(file.load(path), KeyFile::Loaded::damaged);
        file.set("scores", "runs", 1);
        EXPECT_TRUE(commit_local(file, path));
        EXPECT_TRUE(commit_local(file, path));
        EXPECT_EQ(file.load(path), KeyFile::Loaded::read);
    }
    EXPECT_EQ(read_file(folder / "settings.cfg.bad"), "first \xff");
    EXPECT_EQ(read_file(folder / "settings.cfg.bad2"), "second \xff");
    EXPECT_FALSE(fs::exists(folder / "settings.cfg.bad3"));
}

// Or because the drive was away while his last one was to be added to them.
TEST_F(KeyFiles, AreNotReplacedUnread)
{
    const std::string scores = "[fog]\nscore=90\n";
    const auto add = [&](KeyFile& f) {
        fs::remove(path);
        EXPECT_TRUE(write_file(path, scores));  // it is back
        f.set("headon", "score", 70);
        return true;
    };
    for (const bool unreadable : {false, true}) {
        fs::remove(path);
        if (unreadable) fs::create_directories(path);
        EXPECT_FALSE(edit_local(path, add));
        EXPECT_EQ(read_file(path), scores);
    }
    EXPECT_TRUE(edit_local(path, add));
    KeyFile file;
    file.load(path);
    EXPECT_TRUE(file.find("fog", "score") && file.find("headon", "score"));
}

TEST_F(KeyFiles, LeaveTheOldOneWhenAWriteFails)
{
    fs::create_directories(path / "in the way");  // nothing can be renamed over a folder that isn't empty
    EXPECT_FALSE(commit(path, "new"));
    EXPECT_TRUE(fs::exists(path / "in the way"));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path), {}), 1);

    // A full disk, and a file of which only the beginning can be read
    const fs::path scores = folder / "scores.cfg";
    const std::string half = "[fog]\nscore=90\nda";
    ASSERT_TRUE(write_file(scores, half));
    rlimit most{};
    getrlimit(RLIMIT_FSIZE, &most);
    const rlimit full{0, most.rlim_max};
    const auto before = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const bool written = edit_local(scores, [](KeyFile& f) { return f.set("fog", "runs", 2), true; });
    setrlimit(RLIMIT_FSIZE, &most);
    std::signal(SIGXFSZ, before);
    EXPECT_FALSE(written);
    EXPECT_EQ(read_file(scores), half);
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
