/*
 * Saves documents and picture sequences into a temporary set of folders and checks where they end
 * up and what the user is told. Saving tries the shared folder first and falls back to the app's
 * own storage, where ok stays true but shared turns false; only when both refuse does it fail. The
 * tests close these ways one by one.
 */
#include "base/file.h"
#include "scenes/kit/device_save.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

namespace fs = std::filesystem;

class DeviceSaveTest : public testing::Test {
protected:
    // Only Documents is made beforehand, so that a test can put a plain file where Pictures would
    // be.
    DeviceSaveTest() { fs::create_directories(root / "Documents"); }

    TempFolder root;
    Folders folders{root / "data", root / "user", root / "Documents", root / "Pictures"};
};

TEST_F(DeviceSaveTest, PutsFilesWhereTheyAreFound)
{
    using namespace DeviceSave;
    auto saved = save_bytes(folders, "c.pdf", "%PDF", Kind::documents, {"", "certificates", {}});
    EXPECT_TRUE(saved.ok && saved.shared);
    EXPECT_EQ(saved.where, "Documents / TARNE / c.pdf");
    // A name already taken gets a number, and the first file keeps its bytes.
    EXPECT_EQ(save_bytes(folders, "c.pdf", "%PDF of another", Kind::documents).where,
        "Documents / TARNE / c_2.pdf");
    EXPECT_EQ(read_file(saved.path), "%PDF");
    EXPECT_EQ(where_text("/home/a/Pictures/x.png", true), "Pictures / x.png");
    EXPECT_EQ(stamp().size(), 15u);

    // a file in the way of our folder: it refuses every write
    ASSERT_TRUE(write_file(root / "Pictures", ""));
    folders.documents.reset();
    for (Kind kind : {Kind::documents, Kind::pictures}) {
        saved = save_bytes(folders, "c.pdf", "%PDF", kind, {"", "certificates", {}});
        EXPECT_TRUE(saved.ok && !saved.shared);
        EXPECT_EQ(saved.where, "the app's own storage: " + (root / "user/certificates/c.pdf").string());
        // Removed so that the second round finds the name free and isn't given c_2.pdf.
        fs::remove(saved.path);
    }
    // Now the app's own storage lies beneath a plain file too, and no place is left.
    folders.user = root / "Pictures";
    saved = save_bytes(folders, "c.pdf", "%PDF", Kind::documents);
    EXPECT_FALSE(saved.ok);
    EXPECT_EQ(saved.where, "nowhere — the file could not be written");
}

TEST_F(DeviceSaveTest, KeepsASequenceTogether)
{
    using namespace DeviceSave;
    Image image(64, 36, 3, {20, 60, 120});
    auto s = begin_sequence(folders, image, "frame_000.jpg", "20310409_173005");
    EXPECT_TRUE(s.ok && s.shared);
    EXPECT_EQ(s.where, "Pictures / TARNE / 20310409_173005");
    EXPECT_TRUE(save_jpg(image, s, "frame_001.jpg"));
    EXPECT_TRUE(read_jpeg(read_file(s.dir / "frame_001.jpg").value_or("")));
    // An empty image is refused before a file of that name is left behind.
    EXPECT_FALSE(save_jpg(Image(), s, "frame_002.jpg"));
    EXPECT_FALSE(fs::exists(s.dir / "frame_002.jpg"));
    fs::remove_all(s.dir);
    // With its folder gone the sequence fails; a later frame is not put elsewhere, which would
    // tear it apart.
    EXPECT_FALSE(save_jpg(image, s, "frame_002.jpg"));

    // Nothing can be made beneath /dev/null, so the sequence begins in the app's own storage.
    s = begin_sequence(folders, image, "frame_000.jpg", "x", "/dev/null");
    EXPECT_TRUE(s.ok && !s.shared);
    EXPECT_EQ(s.dir, root / "user/replays/x");
}
