#include "base/unpack.h"
#include <memory>
#include <zstd.h>

// By parts, for a damaged header may claim any size.
std::optional<std::string> unpack(std::string_view packed, size_t most)
{
    std::unique_ptr<ZSTD_DStream, size_t (*)(ZSTD_DStream*)> stream(ZSTD_createDStream(), ZSTD_freeDStream);
    ZSTD_inBuffer in{packed.data(), packed.size(), 0};
    std::string bytes, part(ZSTD_DStreamOutSize(), 0);
    size_t more = 1;
    while (more) {
        ZSTD_outBuffer out{part.data(), part.size(), 0};
        more = ZSTD_decompressStream(stream.get(), &out, &in);
        if (ZSTD_isError(more) || bytes.size() + out.pos > most) return {};
        bytes.append(part, 0, out.pos);
        if (more && in.pos == in.size && out.pos < part.size()) return {};  // cut short
    }
    return bytes;
}

std::string pack(std::string_view bytes)
{
    std::string packed(ZSTD_compressBound(bytes.size()), 0);
    packed.resize(ZSTD_compress(packed.data(), packed.size(), bytes.data(), bytes.size(), 19));
    return packed;
}
