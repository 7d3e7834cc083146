#pragma once
#include "sim/speech/reading.h"
#include <filesystem>
#include <span>
#include <string>
#include <vector>

// A second opinion on a whole utterance: how well the words of each order fit its sound. A small net of
// convolutions, which has learnt from voices of many countries what these words sound like, and knows nothing
// else; assets/speech/README.md tells how it is made.
class OrderNet {
public:
    struct Opinion {
        std::string words;  // of the order that fits best
        HelmOrder order;
        double fit = -1e9;  // how far they fall short of whatever it would hear if it were free: 0 or less
        double lead = 0;    // before the next order that means something else
    };

    explicit OrderNet(const std::filesystem::path& file);
    bool ready() const { return !orders.empty(); }

    Opinion judge(std::span<const int16_t> sound) const;  // 16 kHz

    // A picture of the sound, or of what a layer sees in it: moments × bands × channels
    struct Grid {
        int moments = 0, bands = 0, channels = 0;
        std::vector<float> values;
        const float* at(int moment, int band) const
        {
            return &values[size_t((moment * bands + band) * channels)];
        }
    };

private:
    struct Layer {
        int moments = 0, bands = 0;  // that each output sees
        int in = 0, out = 0;         // channels
        int pool_moments = 1, pool_bands = 1;
        float slope = 0, least = 0;        // what becomes of negative values
        std::vector<float> weights, bias;  // blocks of outputs × moments × bands × in × a block
    };
    struct Order {
        std::string words;
        HelmOrder means;
        std::vector<int> sounds;  // the net's numbers for its words
    };
    std::vector<Layer> layers;
    std::vector<Order> orders;

    static Grid see(const Layer&, const Grid&);
    static double fit(const Order&, const Grid&);
};
