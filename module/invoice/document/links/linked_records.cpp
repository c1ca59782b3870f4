// Records that hang on a saved document and follow it: work orders, serials, marketplaces, the register of reduced VAT.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/one_run.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/linked_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_list.h"
#include "module/stock/reservations.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

// Each order is updated once, however many lines name it: the list remembers those already done.
void TLinkedRecords::IsEmriStatusGuncelle()
{
    QStringList orders;
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
        if (const QString order = line->Irsaliyeno; !order.isEmpty() && !orders.contains(order))
            UpdateIsEmriStatus(orders.emplace_back(order));
}

// Copies the document's approval to its serial rows, found by branch, kind and number. Kinds
// before afDepo are also told apart by direction and customer.
bool TLinkedRecords::SeriOnayGuncelle()
{
    const bool withSide = Ust.FtIrSip < afDepo;
    // Seven values are bound either way, so both forms of the statement have to use $6 and $7.
    // Without a side the last condition merely compares the direction letter with "-".
    NeededSession().Connection().run(std::string("update tblseritra set onaytipi=$1, onaynum=$2 where sube_kodu=$3 and "
                                                 "kayit_tipi='A' and belgetip=$4 and belgeno=$5")
            + (withSide ? " and gckod=$6 and haracik=$7" : " and $6<>$7"),
        {Ust.OnayTipi.isNull() ? db::Cell() : QString(Ust.OnayTipi).toStdString(), std::to_string(Ust.OnayNum),
            std::to_string(NeededSession().Branch()), std::string(1, AltFatHTur[Ust.FtIrSip]),
            Ust.FatIrs_No.toStdString(), std::string(1, AltFatGC[Ust.FtIrSip]),
            withSide ? Ust.Cari.Kod.toStdString() : std::string("-")});
    return true;
}

// Sales that a marketplace sends abroad in small parcels carry the code of exports.
void TDocumentTotals::SetExemptionCodeForPayerMarketPlace()
{
    // The first line speaks for the document: if it has a code already, nothing is asked or
    // changed.
    const TGnlKalem* first = FGnlKalemler.GetKalem(0);
    if (!first || first->KalemDetay.ExemptionCode >= 1 || !GetKullaniciSifre())
        return;
    QStringList orders;
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
        orders += line->STra_SIPNUM;
    // One order that is found is enough, be it stored under this branch or under -1.
    if (!NeededSession()
             .Connection()
             .run("select 1 from pazaryerisiparisler where subekodu in (-1,$1) and micro=1 and korvanfisno in "
                     + MultiValueToSqlList(orders).toStdString(),
                 {std::to_string(Ust.Sube)})
             ->rows())
        return;
    // Lines of other orders get the code too, and it replaces codes that later lines had.
    for (const TKalemListesi* list : {&FGnlKalemler.KlmList(), &FGnlKalemler.YedKlmList()})
        for (const TGnlKalemPtr& line : *list)
            line->KalemDetay.ExemptionCode = 301;
}

// ---- Reduced VAT

bool IndKDVParametreVarMi(bool Dekont, bool Satis, bool IhrKayitli)
{
    const bool exported = !Dekont && Satis && IhrKayitli;
    return ReadOnce(Bind(QString("select 1 from indkdvprm where c_yedek1='E' and modultipi=%1 and indtip=%2")
                            + (exported ? " and ihrkayitligetir='E'" : ""),
                        Dekont ? "D" : "F", Satis ? "A" : "B"))
        ->Found();
}

void IndKDVYokUyarisi()
{
    ShowMessageDialog("IndKDV: "
            + (HasSuiteLibrary("IndKDV") ? Msg(11, 1361, "The library lacks this entry")
                                         : Msg(11, 1362, "The library could not be loaded")),
        mkNotice);
}

// The kind is checked before the parameters are read. An export invoice passes only with
// Exporttype ftIhrKayit, and then needs a parameter row that allows for it.
static bool IsWanted(const TUstBilgiler& u)
{
    const bool exported = u.FtIrSip == afSFat && u.Tipi == ftIhracat;
    if ((u.FtIrSip != afSFat && u.FtIrSip != afAFat) || (exported && u.Exporttype != ftIhrKayit))
        return false;
    return IndKDVParametreVarMi(false, u.FtIrSip == afSFat, exported);
}

// A sale without a line below 18 % gives no record at all, while a purchase always gives one.
std::vector<TIndKDVKayit> IndKDVKayitlari(const TGnlFat& Fat)
{
    const TUstBilgiler& u = Fat.Ust;
    const QString number = u.Gib_Fatirs_No.isEmpty() ? QString(u.FatIrs_No) : QString(u.Gib_Fatirs_No);
    // With form "E" the first character is the series: "A000123" becomes "A" and "000123".
    // Otherwise the number stays whole and the series empty.
    const bool series = u.BForm == "E";
    TIndKDVKayit common{.Tarih = u.Tarih,
        .Seri = series ? number.left(1) : QString(),
        .No = series ? number.mid(1) : number,
        .CariIsim = u.Cari.Isim.left(100),
        .KimlikNo = u.Cari.TCKimlikNo.isEmpty() ? QString(u.Cari.Vergi_Numarasi) : QString(u.Cari.TCKimlikNo),
        .VergiDairesi = u.Cari.Vergi_Dairesi,
        .Donem = u.Tarih.toString("yyyyMM"),
        .EkDeger = RoundToDecimals(u.IndKDVEkDeger, Fat.NDSVal[ndstTutar]),
        .KkegMatrah = u.IndKdvKKEGMatrah,
        .Satis = u.FtIrSip == afSFat};
    // A purchase needs neither rate nor goods, so the common part is its whole record.
    if (!common.Satis)
        return {common};
    struct TGoods {
        QStringList names;
        std::vector<std::pair<QString, double>> quantities;
    };
    // The map sorts by rate, so the records come out from the lowest rate to the highest.
    std::map<double, TGoods> byRate;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList()) {
        if (line->STra_KDV >= 18)
            continue;
        TGoods& goods = byRate[line->STra_KDV];
        if (!goods.names.contains(line->MALADI))
            goods.names += line->MALADI;
        // The clamp keeps the index within the units 1 to 5, whatever the line holds.
        const QString unit = line->OBR[std::clamp<int>(line->Olcubr, 1, 5)];
        // Quantities add up by unit and stock: 3 and 2 pieces of one stock give 5, but another
        // unit or stock has its own entry. The unit stands first in the key because the text below
        // cuts it out again at the comma.
        const QString key = unit + ',' + line->STra_KOD;
        const auto known = std::ranges::find(goods.quantities, key, &std::pair<QString, double>::first);
        known == goods.quantities.end()
            ? void(goods.quantities.emplace_back(key, line->STra_GCMIK))
            : void(known->second += line->STra_GCMIK);
    }
    std::vector<TIndKDVKayit> records;
    for (const auto& [rate, goods] : byRate) {
        TIndKDVKayit& record = records.emplace_back(common);
        QStringList quantities;
        for (const auto& [key, quantity] : goods.quantities)
            quantities += FormatAmount(quantity, {.decimals = 2, .fixed = true}) + ' ' + key.section(',', 0, 0);
        record.KdvOrani = rate;
        record.Mallar = goods.names.join(',');
        record.Miktarlar = quantities.join(", ");
    }
    return records;
}

void TLinkedRecords::IndKDVBilgiGiris()
{
    if (!IsWanted(Ust))
        return;
    // The entry is looked up by name at run time, so the compiler can't check this signature: it
    // has to match what the library exports.
    const auto enter =
        IndKDVGirisi<bool(TBasisClass&, const QString& number, QChar kind, TIndKDVKayit&, const QString& customer)>(
            "IndKDVFatGiris");
    if (!enter)
        return;
    // The dialog opens once for each record, so a sale at two reduced rates asks twice.
    for (TIndKDVKayit& record : IndKDVKayitlari(document))
        enter(NeededSession(), Ust.FatIrs_No, QChar(AltFatKod[Ust.FtIrSip]), record, Ust.Cari.Kod);
}
