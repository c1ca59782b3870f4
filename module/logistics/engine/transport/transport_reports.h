// What the two reports of transports read: the costs by goods, and the transports themselves.
#pragma once
#include "module/ui/reports/prequery/prequery_model.h"
#include <QDateTime>

struct TNakliyeSecimi {  // an empty text restricts nothing
    QChar GirisCikis = 'C';
    QString account1{}, account2{};  // of the documents, or of the carriers
    QString transport1{}, transport2{};
    QDateTime firstDay{}, lastDay{};
    QString vehicle{}, plate{};
};

enum class TTasinanBelge : uint8_t { Waybills, Transfers, Invoices, All };

struct TDagilimSecimi : TNakliyeSecimi {
    TTasinanBelge kind = TTasinanBelge::Waybills;
    QString document1{}, document2{};
    bool byStock = false;  // ordered so; else by document
};
QString FreightSharesStatement(const TDagilimSecimi& wanted);  // of NAKLIYEVIEW

struct TNakliyePayi {  // what a movement weighs, and its part of the transport's costs; 0 where that has no weight
    double weight = 0, freight = 0, extra = 0, total = 0;
    TNakliyePayi& operator+=(const TNakliyePayi& more);
};
TNakliyePayi FreightShare(double lineWeight, double transportWeight, const TNakliyePayi& costs);

// Its first eleven columns are those of the report.
inline constexpr const char* TransportListSelect = R"(SELECT NAKLIYE.* FROM (
    SELECT N.NAKLIYETARIHI, N.NAKLIYENO, N.ARACKODU, N.PLAKANO, N.NAKCARKOD, N.NAKFATNO, A.ISTIHABADEDI, N.TOPLAMAGIRLIK,
        N.TASIMANETMALIYET, COALESCE(N.EKMALIYET1, 0) + COALESCE(N.EKMALIYET2, 0) + COALESCE(N.EKMALIYET3, 0)
        + COALESCE(N.EKMALIYET4, 0) AS EXTRAMALIYET, N.TOPLAMMALIYET, N.GIRISCIKIS, N.NAKCARKOD AS CARI_KODU
    FROM NAKLIYE N LEFT JOIN ARAC A ON A.ARACKODU = N.ARACKODU) NAKLIYE)";
QString TransportListStatement(const TPreQuery& data, const TNakliyeSecimi& wanted);
