#include "base/folders.h"
#include "tests/temp_folder.h"
#include <fstream>
#include <gtest/gtest.h>

TEST(Folders, FollowTheDesktopsOwnFile)
{
    TempFolder folder;
    auto file = folder / "user-dirs.dirs";
    auto read = [&](const char* text) {
        std::ofstream(file) << text;
        Folders f;
        read_user_dirs(f, file, "/home/anna");
        return f;
    };
    auto f = read("# comment\nXDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\nXDG_PICTURES_DIR=\"/srv/pictures\"\n");
    EXPECT_EQ(f.documents, "/home/anna/Dokumente");
    EXPECT_EQ(f.pictures, "/srv/pictures");
    f = read("XDG_DOCUMENTS_DIR=\"$HOME/\"\nXDG_PICTURES_DIR=\n");
    EXPECT_FALSE(f.documents || f.pictures);
    EXPECT_EQ(system_folders().data.filename(), "data");
}
