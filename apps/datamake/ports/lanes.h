#pragma once
#include "apps/datamake/ports/source.h"

// Water in which someone sails, and how deep it must be there.
struct Lane {
    Shape shape;
    double depth = 0;
};

// Of the port's craft, ships, tide and exercises: coast and sea bed keep clear of them all.
std::vector<Lane> lanes(const PortSource&);

// Wherever a ship comes, and what she sees close by.
Box sailed_box(const PortSource&, const std::vector<Lane>&);

// How far the nearest of them passes a place, m.
class Passing {
public:
    explicit Passing(const std::vector<Lane>&);
    double operator()(dvec2 m) const;

private:
    struct Near {
        Shape shape;
        Box box;
    };
    std::vector<Near> ways;
};
