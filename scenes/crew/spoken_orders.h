#pragma once
#include "scenes/crew/crew_voice.h"
#include "scenes/crew/mic_key.h"
#include "scenes/crew/order_row.h"
#include "scenes/kit/desk.h"
#include "sim/speech/speech_input.h"

// From the MIC key to the helmsman: a clear order is carried out at once and can be taken back, a doubtful
// one is offered first. Runs on the program's time. Without a recogniser it does nothing.
class SpokenOrders : public SpeechInput::Listener {
public:
    // What it asks of the bridge that it stands on
    struct Bridge {
        virtual bool can_listen() const = 0;   // she is worked, and nothing stands before the windows
        virtual bool can_review() const = 0;   // and neither radar nor chart is open
        virtual bool orders_open() const = 0;  // the panel of orders by touch
        virtual void open_orders(bool to_engine) = 0;
        virtual bool give(const HelmOrder&) = 0;  // false: the helmsman can't
        virtual void practise() = 0;              // the voice set-up comes before the first order

    protected:
        ~Bridge() = default;
    };

    SpokenOrders(Desk&, Bridge&, CrewVoice&, MicKey&);

    void start();     // an exercise begins
    void settings();  // have changed
    void tick(double dt);
    void end();  // whatever is heard or offered

    bool on() const;  // there is a MIC key
    const OrderRow* row() const { return standing ? &*standing : nullptr; }
    void press(const RowKey&);
    void edit();               // the row's order by hand
    std::string hint() const;  // read in place of the crew's words

private:
    // How she is steered and driven: an order heard holds only for what the officer saw when he gave it.
    struct Basis {
        Telegraph lever{};
        HelmMode mode{};
        double course = 0, rudder = 0;
        size_t given = 0;  // orders so far, while the helmsman moves the wheel for one
        bool operator==(const Basis&) const = default;
    };

    Desk& desk;
    Bridge& bridge;
    CrewVoice& voice;
    MicKey& mic;
    std::unique_ptr<SpeechInput> input;
    const Recogniser* engine = nullptr;  // that it listens through
    std::vector<Connection> keys;

    double now = 0;         // s
    double restart_at = 0;  // s, hands-free: not before
    bool armed = false;     // it listens again and again
    bool told_offline = false;
    Basis heard_at;  // when listening began

    std::optional<OrderRow> standing;
    Basis row_at;
    double until = 0, not_before = 0;  // s: the row goes, and its main key acts
    Phrasebook phrases{1};

    Basis basis() const;
    Basis ordered() const;        // the same once what was ordered before is carried out
    bool may(bool review) const;  // listen, or offer
    HelmOrder before(const HelmOrder&) const;

    void mic_down();
    void listen();
    void arm();
    void watch();  // hands-free
    void stand(OrderRow, double wait = 0);
    void offer(const HelmOrder&, bool tentative, double wait = 0);
    void clear();
    void give_at_once(const HelmOrder&);
    void confirm();
    void retry();
    void type(int digit);  // -1 takes the last one away
    void correct(const HelmOrder&);
    void tip(std::string_view);
    void say(Speaker, Phrasebook::Phrase, SpokenLine::Family);
    bool offered(SpeechReading::Why, const std::string& text);  // what was half understood

    void order(const HelmOrder&, const std::string&) override;
    void not_understood(SpeechReading::Why, const std::string&) override;
    void offline_missing() override;
    void denied() override;
    void failed(int code, const std::string& why) override;
    void state_changed(SpeechInput::State) override;
    void pack(Recogniser::Pack) override;
};
