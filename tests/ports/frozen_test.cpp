#include "base/file.h"
#include "base/folders.h"
#include "base/sha256.h"
#include <gtest/gtest.h>

// The day's exercise is set on these depths: on another grid another machine would sail another day.
TEST(Ports, KeepTheirDepths)
{
    // clang-format off
    const std::pair<const char*, const char*> grids[] = {
        {"manila.depth",     "7316ba0794709bdf597d9815bbba7f6716b189a68b8d891c9f4227db9508ec2c"},
        {"manila.depth2",    "f427be1a16e5409c015c1c9a04cf0acf4cff028b82aff2af3bd5da8f66cb2fbd"},
        {"cape.depth",       "cd61c5c55a641fec9f4a942d2c70c3694e57129304b290d1a3b0f50cac1cb88d"},
        {"cape.depth2",      "606b342ed351a7fe8c4c0eb19c309bb6296b7a88c64d52c15fa8cf5c03370f82"},
        {"singapore.depth",  "d14309649469355fe5b4ae966186476c9159a419072a6349b5d1070bc49c717a"},
        {"singapore.depth2", "2dce329932a77b9acf77de072c7c9d5dfe0778be9c026f8e021b42526c54ab0a"},
        {"batangas.depth",   "0d02903e681e8156a166d165615f9834e3727616bbb0dadb48a061eeb84cfbea"},
        {"batangas.depth2",  "cd51e25fb22677b45dd001ab5da4d9576f17bc05a92c0a2d0ca142b94e6d3cf6"},
        {"subic.depth",      "54cba406e493d7f4dcdf4f553af163d222c408008b41271466726bf1e666b902"},
        {"subic.depth2",     "803d66a9b45e7ca946a684f1953a30d3ad3f17103801c30824325806e5e50995"},
        {"cebu.depth",       "755cd85db3c9a9bfaaf440b30b0da639ec9d351348fe00ffc61bd63747bc76fb"},
        {"cebu.depth2",      "2d6c6ac48a8c02307048975e6dd69bc396362d01c79d48a87c2727da4175076e"},
    };
    // clang-format on
    for (auto [file, digest] : grids) {
        auto bytes = read_file(system_folders().data / "ports" / file);
        ASSERT_TRUE(bytes) << file;
        EXPECT_EQ(sha256(*bytes), digest) << file;
    }
}
