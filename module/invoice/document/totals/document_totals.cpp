// What the document is charged, as others ask for it.
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include <QJsonDocument>
#include <QJsonObject>

double TDocumentTotals::IskDusulmusTop(bool MaliyetVarmi, bool AraToplam) const
{
    long double total = (long double)Ust.BrutTutar - Ust.MFaz_IskT - Ust.Sat_IskT;
    for (const TGenIsk& discount : Ust.Gen_Isk.items)
        total -= discount.Tutar;
    if (!AraToplam)
        total += (long double)Ust.OTV + Ust.OTVTevTutar + Ust.GekapTutar;
    if (MaliyetVarmi)
        for (const double cost : Ust.Fat_AltM.items)
            total += cost;
    return double(total);
}

bool TDocumentTotals::HasStopaj() const
{
    if (const bool withheld = IncomeTaxCost(document); !withheld || IsStopajTumStoklar())
        return withheld;
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++)
        if (IsHizmetKodu(FGnlKalemler.GetKalem(i)->STra_KOD))
            return true;
    return false;
}

bool TDocumentTotals::KonaklamaVergisiSatiriVar() const
{
    if (!AccommodationTax(document).cost)
        return false;
    const bool calculated = FGnlKalemler.GetYedekKalem(0);
    for (int i = 0; const TGnlKalem* line = calculated ? FGnlKalemler.GetYedekKalem(i) : FGnlKalemler.GetKalem(i); i++)
        if (line->Stra_OTVFiyat > 0 && line->STra_BF == 0)
            return true;
    return false;
}

bool TDocumentTotals::EkMaliyetYeniMi(const QString& fEkMalStr) const
{
    return fEkMalStr.isEmpty() || QJsonDocument::fromJson(fEkMalStr.toUtf8()).object().value("fYeni").toBool();
}
