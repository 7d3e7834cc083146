#include "scenes/shell/boards/order_row_keys.h"
#include "scenes/kit/palette.h"

using Act = RowKey::Act;

constexpr double GAP = 4;  // units

OrderRowKeys::OrderRowKeys()
{
    name = "order_row", visible = false;
    hand = Hand::pass;
}

static Color ink_of(const RowKey& k)
{
    if (k.act != Act::correct) return k.act == Act::undo ? ShellUI::GOLD_LIGHT : ShellUI::INK;
    return k.angle < 0 ? hex(0xFFB2A7) : hex(0x8AF5C8);
}

// Rebuilt only when other keys are offered: none goes from under a finger.
void OrderRowKeys::show(const OrderRow* row)
{
    const auto wanted = row ? row_keys(*row) : std::vector<std::vector<RowKey>>{};
    if (wanted == shown) return;
    shown = wanted;
    clear(), taps.clear();
    need = {0, 0};
    for (const auto& line : shown) {
        double x = 0;
        for (const RowKey& k : line) {
            HudKey& key = make<HudKey>(k.text, k.size, k.act == Act::type ? 14 : 10);
            key.name = k.text, key.ink = ink_of(k);
            key.lit = key.solid = k.act == Act::confirm;
            if (k.act == Act::none) key.hand = Hand::ignore;
            key.place({x, need.y, k.size.x, k.size.y});
            taps.push_back(key.tapped.connect([this, k] { pressed(RowKey(k)); }));
            x += k.size.x + GAP;
        }
        need = {std::max(need.x, x - GAP), need.y + line[0].size.y + GAP};
    }
    need.y -= GAP;
}

void OrderRowKeys::set_day_night(TimeOfDay hour)
{
    for (auto& key : children()) static_cast<HudKey&>(*key).set_day_night(hour);
}
