#include "base/file.h"
#include "base/pdf.h"
#include "base/text.h"
#include "tests/temp_folder.h"
#include <cstdio>
#include <gtest/gtest.h>

namespace {

// What other people's tools read in it
std::string read_with(const std::string& command)
{
    std::string text;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; pipe && (c = std::fgetc(pipe)) != EOF;) text += char(c);
    EXPECT_EQ(pipe ? pclose(pipe) : -1, 0) << command;
    return text;
}

}

TEST(Pdf, AnEmptyPage)
{
    const std::string file = PdfWriter().bytes();
    EXPECT_EQ(file.size(), 832u);
    int n = 0;
    for (size_t at : {15, 64, 121, 257, 306, 403, 505})
        EXPECT_EQ(file.find(std::to_string(++n) + " 0 obj\n"), at);
    EXPECT_EQ(file.find("xref\n"), 597u);
    EXPECT_NE(file.find("/Length 0 >>\nstream\n\nendstream"), file.npos);
}

TEST(Pdf, Operations)
{
    PdfWriter page;
    page.text(100, 50, "Hi", 10, BLACK);
    page.text(724, 283, "SCORE", 8.5, WHITE, true, PdfWriter::Align::right);
    page.rect(10, 20, 30, 40);
    page.rect(10, 20, 30, 40, {}, BLACK, 0.567);
    const glm::dvec2 two[] = {{1, 1}, {2, 2}};
    page.polygon(two, WHITE);
    page.polyline({two, 1}, WHITE);
    const glm::dvec2 ends[] = {{1.10, 0}, {297.5, 595.004}};
    page.polyline(ends, BLACK);
    EXPECT_EQ(page.ops,
        (std::vector<std::string>{"0 0 0 rg", "BT /F1 10 Tf 1 0 0 1 100 545 Tm (Hi) Tj ET", "1 1 1 rg",
            "BT /F2 8.5 Tf 1 0 0 1 693.77 312 Tm (SCORE) Tj ET", "10 535 30 40 re S", "0 0 0 RG", "0.57 w",
            "10 535 30 40 re S", "0 0 0 RG", "1 w 1.1 595 m 297.5 0 l S"}));

    const std::pair<const char*, const char*> texts[] = {{"a (b) \\", "a \\(b\\) \\\\"},
        {"é°·—", "\\351\\260\\267\\227"}, {"Łukasz Žižka-Ñúñez", "Lukasz \\216i\\236ka-\\321\\372\\361ez"},
        {"Nguyễn Ștefan e\u0301", "Nguyen Stefan e"}, {"Œ™€→李", "\\214\\231\\200??"}};
    for (auto [text, escaped] : texts) EXPECT_EQ(PdfWriter::escape(text), escaped);
    EXPECT_DOUBLE_EQ(PdfWriter::text_width("WÖ", 10, true), 17.22);
}

TEST(Pdf, OtherProgramsReadIt)
{
    TempFolder folder;
    PdfWriter page;
    page.title = "A (title) - of one";
    page.circle(100, 100, 50, hex(0xB8912A), BLACK, 2);
    page.text(421, 300, "Łukasz Žižka-Ñúñez · 5 € (all)", 24, BLACK, true, PdfWriter::Align::centre);
    const std::string path = (folder / "page.pdf").string();
    ASSERT_TRUE(write_file(path, page.bytes()));
    EXPECT_EQ(
        trim(read_with("pdftotext -enc UTF-8 '" + path + "' - 2>&1")), "Lukasz Žižka-Ñúñez · 5 € (all)");
    const std::string about = read_with("pdfinfo -enc UTF-8 '" + path + "' 2>&1");
    for (auto line : {"A (title) - of one", "842 x 595 pts", "Pages:           1"})
        EXPECT_NE(about.find(line), about.npos) << about;
}
