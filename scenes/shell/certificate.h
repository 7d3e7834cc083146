#pragma once
#include "engine/ui/control.h"

// What a certificate says.
struct CertificateData {
    struct Leg {
        std::string title, conditions, time;
        int score = 0;
        std::string grade;
    };
    std::string name, date;
    int seed = 0;
    std::vector<Leg> legs;
    int overall = 0;
    std::string grade, result;
};

std::string certificate_pdf(const CertificateData&);

// The same page on the screen, as large as fits.
struct CertificateView : Control {
    explicit CertificateView(CertificateData);
    void draw(Canvas&) override;

    CertificateData data;
};
