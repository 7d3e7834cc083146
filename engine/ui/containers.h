#pragma once
#include "engine/ui/control.h"

// These give their children places; hidden ones take no room. Their own empty parts let the hand through.
struct Container : Control {
    Container() { hand = Hand::pass; }
};

// Side by side. Free room goes to those with a share_x, in proportion.
struct Row : Container {
    double gap;

    explicit Row(double gap_ = 0)
        : gap(gap_)
    {
    }

protected:
    void mark(Mark& m) const override { m.add(gap); }
    double content_width() const override;
    double content_height(double width) const override;
    void arrange() override;

private:
    std::vector<double> widths(double whole) const;
};

// One below the other. Free room goes to those with a share_y.
struct Column : Container {
    double gap;

    explicit Column(double gap_ = 0)
        : gap(gap_)
    {
    }

protected:
    void mark(Mark& m) const override { m.add(gap); }
    double content_width() const override;
    double content_height(double width) const override;
    void arrange() override;
};

// Row by row; each column as wide as its widest needs, and wider where something in it has a share_x.
struct Grid : Container {
    int columns;
    dvec2 gap;

    explicit Grid(int columns_, dvec2 gap_ = {0, 0})
        : columns(columns_)
        , gap(gap_)
    {
    }

protected:
    void mark(Mark& m) const override { m.add(columns, gap); }
    double content_width() const override;
    double content_height(double width) const override;
    void arrange() override;

private:
    struct Lines;
    Lines lines(double width) const;
};

// Keeps a distance around what it holds.
struct Margin : Container {
    Sides sides;

    explicit Margin(Sides s = {})
        : sides(s)
    {
    }

protected:
    void mark(Mark& m) const override { m.add(sides); }
    double content_width() const override;
    double content_height(double width) const override;
    void arrange() override;
};

// A face with something on it. The hand ends here.
struct Panel : Margin {
    BoxStyle style;

    explicit Panel(const BoxStyle& s = {}, double padding = 0)
        : Margin({padding, padding, padding, padding})
        , style(s)
    {
        hand = Hand::stop;
    }
    void draw(Canvas& c) override { c.box({0, 0, size().x, size().y}, style); }

protected:
    void mark(Mark& m) const override;
};

// In the middle, no larger than needed.
struct Middle : Container {
protected:
    double content_width() const override;
    double content_height(double width) const override;
    void arrange() override;
};
