#pragma once
#include "base/random.h"
#include "scenes/kit/shell_ui.h"
#include "sim/crew/smcp.h"

// A message on the VHF, put together from standard phrases: the station, then five steps among right and
// wrong ones, read through, and sent.
class VhfPanel : public Panel {
public:
    VhfPanel(uint64_t seed, bool low);  // low: for a phone, where it stands above the helm

    std::function<void(const Smcp::Situation&, const Smcp::Pick&)> sent;
    std::function<void()> closed;
    std::function<Smcp::Context(const std::string& station)> around;  // what there is to say to it now

    void fit(bool low);  // to another window, in the middle of a message, too
    void open(std::vector<Smcp::Situation>, const Smcp::Context&, std::string last_answer = "");
    void choose_station(size_t);
    void choose(size_t);  // an option of the step, as shown
    void back();
    std::array<dvec2, 6> needs(double view);  // the widest first
    void take(double width);                  // that it gets
    void tick(double dt) override;
    int step() const { return at; }  // -1 the station, then Smcp::Step, Smcp::STEPS: ready
    const std::vector<Smcp::Options>& options() const { return offered; }

private:
    std::vector<Smcp::Situation> stations;
    Smcp::Context context;
    std::string answer;  // to the call before, to be read again
    std::optional<Smcp::Situation> station;
    std::vector<Smcp::Options> offered;                     // in the order shown
    std::array<std::vector<size_t>, Smcp::STEPS> shuffled;  // which phrases those are
    std::array<size_t, Smcp::STEPS> chosen{};               // of those offered, in the steps done
    Smcp::Pick pick;
    int at = -1;
    Random random;
    bool low = false;
    double made_for = 0;  // the scale of its parts
    std::array<dvec2, 6> measured{};
    double measured_for = 0;             // units of the view; 0: what it shows is new
    std::array<double, 6> call_needs{};  // units high, through all of its steps
    double call_for = 0;                 // units of the view for which that holds
    double wide = 0;                     // units that it has
    double shown_for = 0;                // s, the step
    double renewed = 0;                  // s ago

    Label *preview = nullptr, *title = nullptr, *hint = nullptr;
    Grid* choices = nullptr;
    std::vector<std::string*> written;  // on them
    Button *back_key = nullptr, *send = nullptr;

    void offer();
    void renew();
    bool settled() const;
    void show();
    void show_message();
    void show_step();
    std::array<dvec2, 6> measure(double view);
    void measure_call(double view);
    int columns(double width) const;  // of the choices
};
