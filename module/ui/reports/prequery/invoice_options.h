// What the first page of an invoice report says beyond its restrictions, as plain values for the report's thread.
#pragma once
#include <QDateTime>
#include <QString>

struct TFaturaRaporSecenekleri {
    int BelgeTipi = 0;    // place in the list of document kinds
    QChar FtIrSip = '1';  // the letter of that kind
    QDateTime firstDay{}, lastDay{};
    QString projekod1{}, projekod2{};    // empty where the company has no projects
    bool SubeDahil = false;              // all branches that the session may see, not only its own
    bool ResmiBelgeGosterilsin = false;  // official numbers in the place of the documents' own
};
