#include "sim/mission/light_quiz.h"
#include "sim/mission/scene.h"
#include <fmt/format.h>

namespace {

struct Entry {
    const char* question;
    const char* answers[4];  // the right one first
    std::string_view iala = "";
};

// clang-format off
constexpr Entry LIGHT_BANK[] = {
    {"Two all-round red lights in a vertical line, and no anchor lights:",
        {"A vessel not under command", "A vessel aground", "A vessel engaged in fishing", "A vessel constrained by her draught"}},
    {"All-round lights in a vertical line, red, white, red:",
        {"A vessel restricted in her ability to manoeuvre", "A vessel not under command", "A pilot vessel on duty", "A vessel aground"}},
    {"Three all-round red lights in a vertical line, with masthead lights and sidelights:",
        {"A vessel constrained by her draught", "A vessel restricted in her ability to manoeuvre", "A vessel towing", "A vessel not under command"}},
    {"An all-round white light forward, a lower one aft, and her decks lit:",
        {"A vessel of 50 m or more at anchor", "A power-driven vessel coming towards you", "A vessel aground", "A pilot vessel on duty"}},
    {"Ahead you see two masthead lights in line, one above the other, and both sidelights:",
        {"She meets you head-on: alter course to starboard", "She crosses from starboard: slow down", "You are overtaking her: pass on either side", "She is at anchor: keep your course"}},
    {"A red sidelight and masthead lights on your starboard bow, on a steady bearing:",
        {"You give way: she crosses from your starboard side", "She gives way: keep your course and speed", "You are overtaking her", "She moves away from you: no action"}},
    {"One white light ahead and no sidelights; you come closer:",
        {"You are overtaking her: keep out of her way", "She meets you head-on: alter course to starboard", "She crosses from port: she gives way", "She is not under command"}},
    {"Three masthead lights in a vertical line, and sidelights:",
        {"A power-driven vessel with a tow longer than 200 m", "A vessel constrained by her draught", "A vessel engaged in trawling", "A vessel restricted in her ability to manoeuvre"}},
    {"All-round lights in a vertical line, green over white:",
        {"A vessel engaged in trawling", "A vessel fishing other than by trawling", "A sailing vessel", "A pilot vessel on duty"}},
    {"All-round lights in a vertical line, red over white:",
        {"A vessel fishing other than by trawling", "A vessel engaged in trawling", "A pilot vessel on duty", "A vessel not under command"}},
    {"All-round lights in a vertical line, white over red:",
        {"A pilot vessel on duty", "A vessel fishing other than by trawling", "A vessel at anchor", "A sailing vessel"}},
    {"Anchor lights, and two all-round red lights in a vertical line:",
        {"A vessel aground", "A vessel not under command", "A vessel constrained by her draught", "A vessel at anchor that is fishing"}},
    {"All-round lights at the masthead, red over green, and sidelights:",
        {"A sailing vessel under way", "A vessel engaged in trawling", "A power-driven vessel under 50 m", "A vessel towing"}},

    {"A white light, Morse A (a short flash and a long one):",
        {"Safe water mark: deep water all round it", "Isolated danger mark: keep clear of it", "North cardinal mark: pass north of it", "Special mark"}},
    {"A white light that flashes quickly without a break:",
        {"North cardinal mark: pass north of it", "South cardinal mark: pass south of it", "Safe water mark", "Isolated danger mark"}},
    {"A white light, groups of 3 quick flashes:",
        {"East cardinal mark: pass east of it", "West cardinal mark: pass west of it", "North cardinal mark: pass north of it", "Isolated danger mark"}},
    {"A white light, groups of 6 quick flashes followed by a long one:",
        {"South cardinal mark: pass south of it", "West cardinal mark: pass west of it", "East cardinal mark: pass east of it", "Safe water mark"}},
    {"A white light, groups of 9 quick flashes:",
        {"West cardinal mark: pass west of it", "South cardinal mark: pass south of it", "East cardinal mark: pass east of it", "Special mark"}},
    {"A white light, groups of 2 flashes:",
        {"Isolated danger mark: keep clear of it", "Safe water mark: deep water all round it", "East cardinal mark: pass east of it", "A lateral mark"}},
    {"A yellow light:",
        {"Special mark", "A lateral mark", "Isolated danger mark", "Safe water mark"}},

    {"Entering harbour, on which side do you leave a red light?",
        {"To starboard", "To port", "On either side", "Well clear: it marks a danger"}, "B"},
    {"Entering harbour, on which side do you leave a green light?",
        {"To port", "To starboard", "On either side", "Well clear: it marks a danger"}, "B"},
    {"Leaving harbour, which colour should the lights on your port side have?",
        {"Red", "Green", "Yellow", "White"}, "B"},
    {"Entering harbour, on which side do you leave a red light?",
        {"To port", "To starboard", "On either side", "Well clear: it marks a danger"}, "A"},
    {"Entering harbour, on which side do you leave a green light?",
        {"To starboard", "To port", "On either side", "Well clear: it marks a danger"}, "A"},
    {"Leaving harbour, which colour should the lights on your port side have?",
        {"Green", "Red", "Yellow", "White"}, "A"},
};
// clang-format on

template <class List> void shuffle(Random& random, List& list)
{
    for (int i = int(std::size(list)) - 1; i > 0; i--) std::swap(list[i], list[random.range(0, i)]);
}

}

void LightQuiz::draw(Random& random, int n, std::string_view iala)
{
    std::vector<const Entry*> pool;
    for (const Entry& e : LIGHT_BANK)
        if (e.iala.empty() || iala.empty() || e.iala == iala) pool.push_back(&e);
    shuffle(random, pool);
    pool.resize(std::min(size_t(n), pool.size()));
    questions.clear();
    for (const Entry* e : pool) {
        int order[] = {0, 1, 2, 3};
        shuffle(random, order);
        Question q{e->question, {}, 0};
        for (int k = 0; k < 4; k++) {
            q.answers[k] = e->answers[order[k]];
            if (order[k] == 0) q.right = k;
        }
        questions.push_back(std::move(q));
    }
}

const LightQuiz::Question* LightQuiz::ask(double t)
{
    if (open || t < next_t || asked >= int(questions.size())) return nullptr;
    open = true;
    return &questions[asked++];
}

bool LightQuiz::answer(int k, double t)
{
    open = false;
    next_t = t + 90;
    bool right = k == current().right;
    correct += right;
    return right;
}

CheckRow LightQuiz::row() const
{
    int n = int(questions.size());
    return {Check::lights, 30, share(30, double(correct) / std::max(n, 1)),
        fmt::format("Light identification: {} of {} correct.", correct, n)};
}
