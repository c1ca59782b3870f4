// Taxes and levies beside VAT, gathered from the calculated lines of a document. Groups stand in the order in which
// they first appear.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

struct TKalemOSBInfo {  // a levy of an industrial zone, or a sub-cost
    QString fKod;
    double fOran = 0, fTutar = 0;
};
std::vector<TKalemOSBInfo> CollectOsbLevies(const TGnlFat& document, const TEDocSettings& settings);
QString OsbLevyName(const QString& code);

struct TKalemOIVInfo {  // what falls on one rate
    double fOIVPercent = 0, fOIVTutar = 0;
};
std::vector<TKalemOIVInfo> CollectStopaj(const TGnlFat& document);             // withheld income tax
std::vector<TKalemOIVInfo> CollectTobaccoInvoiceVat(const TGnlFat& document);  // of the lines that are no tobacco

struct TKalemOtvInfo {  // special consumption tax
    QString fOtvTip;    // the tax's code: which list the goods are on
    double fOTVTutar = 0, fOTVMatrah = 0;
    int fKalemIstisna = 0;
    double fKalemOTVPercent = 0;
    double Gekap = 0;  // packaging contribution of its lines
};
struct TOtvGroups {                      // the first of each takes what they lack of the document's total
    std::vector<TKalemOtvInfo> Groups;   // by code, exemption and rate
    std::vector<TKalemOtvInfo> PerLine;  // one for each line
};
TOtvGroups CollectOtvGroups(const TGnlFat& document, const TEDocSettings& settings);
std::vector<TKalemOtvInfo> CollectOtvByTaxCode(const TGnlFat& document, const TEDocSettings& settings);
bool HasOtv(const TGnlFat& document);
bool IsLineOtvWritten(const TGnlFat& document, const TGnlKalem& line, const TEDocSettings& settings);
QString OtvTypeName(const QString& code, const TEDocSettings& settings);

struct TKonaklamaInfo {  // accommodation tax
    double FKonOran = 0, FKonMatrah = 0, FKonVerTutar = 0;
};
TKonaklamaInfo AccommodationOfLine(const TGnlFat& document, const TGnlKalem& line);  // not rounded
std::vector<TKonaklamaInfo> BuildAccommodationList(const TGnlFat& document);         // by rate
double AccommodationTaxAmount(const TGnlFat& document);                              // the extra cost that holds it

template <class Group> long double SumOfGroups(const std::vector<Group>& groups, double Group::*amount)
{
    long double sum = 0;
    for (const Group& group : groups)
        sum += group.*amount;
    return sum;
}
// The group that `fits`; `fresh` becomes the last one when there is none.
template <class Group> Group& GroupAmong(std::vector<Group>& groups, const Group& fresh, const auto& fits)
{
    const auto found = std::ranges::find_if(groups, fits);
    return found != groups.end() ? *found : groups.emplace_back(fresh);
}
