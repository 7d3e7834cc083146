#pragma once
#include "scenes/crew/order_row.h"
#include "scenes/instruments/hud_key.h"

// The keys of an order row, in their own design units; the HUD's plan scales them.
class OrderRowKeys : public Control {
public:
    OrderRowKeys();

    std::function<void(const RowKey&)> pressed;

    void show(const OrderRow*);  // none: nothing stands there
    void set_day_night(TimeOfDay);
    dvec2 needs() const { return need; }

private:
    std::vector<std::vector<RowKey>> shown;
    std::vector<Connection> taps;
    dvec2 need{0, 0};
};
