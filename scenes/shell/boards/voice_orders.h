#pragma once
#include "scenes/crew/spoken_orders.h"
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/exercise_module.h"
#include "scenes/shell/boards/order_row_keys.h"

// The MIC key on the wheel's corner, and the row above it that checks or takes back what was said.
class VoiceOrders : SpokenOrders::Bridge {
public:
    VoiceOrders(Desk&, CrewVoice&);

    std::function<void(bool to_engine)> open_panel;  // of the orders by touch
    bool panel_open = false;
    bool held = false;  // a card or the VHF stands before the windows

    void build(Overlay&);
    void start() { spoken.start(); }
    void settings() { spoken.settings(); }
    void frame(double dt) { spoken.tick(dt); }
    void end() { spoken.end(); }
    void tell(HudState&, double size);
    void place(const HudPlan&, TimeOfDay, Color light, double size);

    std::string hint() const { return spoken.hint(); }
    bool listens() const
    {
        return mic->state() == MicKey::State::listening || mic->state() == MicKey::State::thinking;
    }
    bool armed() const { return mic->armed; }

    const OrderRow* row() const { return spoken.row(); }
    void edit() { spoken.edit(); }

private:
    Desk& desk;
    std::unique_ptr<MicKey> made = std::make_unique<MicKey>();  // until it stands on the bridge
    MicKey* mic = made.get();
    Handle<Control> keys;
    SpokenOrders spoken;
    bool steers = false, view = false;  // the wheel is at hand; radar or chart is open

    bool can_listen() const override;
    bool can_review() const override { return can_listen() && !view; }
    bool orders_open() const override { return panel_open; }
    void open_orders(bool to_engine) override { open_panel(to_engine); }
    bool give(const HelmOrder& o) override { return desk.sim->order(SayOrder{o}).empty(); }
    void practise() override;
};
