/*
 * Rebuilds a saved receipt for printing and turns it into the named values and lists that designs
 * read. The stored header and lines are calculated again by today's rules, which gives the totals
 * and the split of the special deductions, and then the amounts that must not change are put back
 * from a copy taken beforehand. The income tax of the lines comes from a second reading through
 * TEMustGenelItem. The payment plan comes last, since it divides the final net amount. DesignData
 * then joins the stored columns with the calculated ones.
 */
#include "module/edoc/engine/producer/print_record.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/producer/receipt.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"

// Loading

namespace {
// Copies the named columns of one row into design fields, texts first, then numbers, then dates.
// The column's name is also the field's name, so a design depends on the spelling in these lists.
// Numbers get -1 where amounts and prices carry their count of decimals.
struct TShownColumns {
    QStringList Texts, Numbers, Dates;

    TDesignRow Of(const CachedRows& rows, int row) const
    {
        TDesignRow fields;
        for (const QString& name : Texts)
            fields.push_back({name.toStdString(), rows.Text(name, row)});
        for (const QString& name : Numbers)
            fields.push_back({name.toStdString(), TDesignNumber{rows.Float(name, row), -1}});
        for (const QString& name : Dates)
            fields.push_back({name.toStdString(), rows.Date(name, row)});
        return fields;
    }
};

// Fills the typed fields for the calculation and, beside them, the columns that are merely shown.
// BRUTTUTAR, STOPAJ and the other amounts are left out of the shown lists because DesignData adds
// them after the calculation; a name in both places would reach the design twice.
MustFis_Yapi ReadMustahsiHeader(const CachedRows& row)
{
    // clang-format off
    static const TShownColumns shown{
        {"FATIRS_NO", "GIB_FATIRS_NO", "CARI_KODU", "CARI_ISIM", "CARI_SOYAD", "CARI_ADRES", "CARI_IL", "CARI_ILCE",
            "CARI_VERGI_DAIRE", "CARI_VERGI_NO", "TCNO", "BAGKUR", "BABA_ADI", "DOGUMYT", "CEK_NO", "BANKA", "URUN_KODU",
            "URUN_ISMI", "TESMNO", "KASA_KODU", "PROJE_KODU", "ODEKOD", "BFORM", "ACIKLAMA4", "ACIKLAMA5", "ACIKLAMA6"},
        {"TIPI", "I_YEDEK8", "KESINTI_DAHIL", "EBELGE", "ODEMEGUNU", "CEK_TUTAR", "MIKTAR", "URUN_FIATI"},
        {"TARIH", "CEK_TARIH"}};
    // clang-format on
    return {.FATIRS_NO = row.Text("FATIRS_NO"),
        .cari_kodu = row.Text("CARI_KODU"),
        .Proje_Kodu = row.Text("PROJE_KODU"),
        .ODEKOD = row.Text("ODEKOD"),
        .tarih = row.Date("TARIH"),
        .odemegunu = row.Integer("ODEMEGUNU"),
        .I_YEDEK8 = row.Integer("I_YEDEK8"),
        .KESINTI_DAHIL = row.Integer("KESINTI_DAHIL"),
        .BRUTTUTAR = row.Float("BRUTTUTAR"),
        .stopaj = row.Float("STOPAJ"),
        .FON = row.Float("FON"),
        .borsa = row.Float("BORSA"),
        .avans = row.Float("AVANS"),
        .BAGKURno = row.Float("BAGKURNO"),
        .mera = row.Float("MERA"),
        .OZELKESTOP = row.Float("OZELKESTOP"),
        .Columns = shown.Of(row, 0)};
}

// Gross less the deductions and the advance, unrounded: 10000 - 200 - 20 - 20 - 0 - 150 - 10 - 0 =
// 9600. It serves twice, before the calculation to find what the farmer was to get, and after it
// for the net amount that is printed.
double StoredNetAmount(const MustFis_Yapi& h)
{
    return double((long double)h.BRUTTUTAR - h.stopaj - h.FON - h.borsa - h.avans - h.BAGKURno - h.mera - h.OZELKESTOP);
}

// What was taken for the state stays. The exchange fee and the social insurance are calculated anew, unless the
// settings below keep them. Of the company's own deductions the sum is stored: today's rates only share it out.
void KeepSavedAmounts(MustFis_Yapi& h, const MustFis_Yapi& saved, int decimals)
{
    // The exchange fee and Bağkur are missing here on purpose: they stay as calculated, so the net
    // amount can differ from the stored one. With a stored fee of 7 and a calculated one of 20,
    // the net falls by 13.
    for (const auto amount : {&MustFis_Yapi::BRUTTUTAR, &MustFis_Yapi::stopaj, &MustFis_Yapi::FON, &MustFis_Yapi::mera})
        h.*amount = saved.*amount;
    if (h.OZELKESTOP != saved.OZELKESTOP) {
        // Calculated amounts of 60 and 40 against a stored sum of 50 give a part of 0.5: the
        // amounts become 30 and 20, and a rate of 1 becomes 0.5. A calculated sum of 0 gives
        // nothing to share by, so the part is 0 and no division takes place.
        const long double part = h.OZELKESTOP == 0 ? 0 : (long double)saved.OZELKESTOP / h.OZELKESTOP;
        for (OzelKesinti_Yapi& special : h.OzelKesintiler) {
            special.Tutar = RoundToDecimals(special.Tutar * part, decimals);
            special.Oran = double(special.Oran * part);
        }
        h.OZELKESTOP = saved.OZELKESTOP;
    }
    // Has to follow the lines above, because it sums the amounts that they put back.
    h.OdenecekTutar = RoundToDecimals(StoredNetAmount(h), decimals);
}

// Builds a line for the calculation from a stock movement. The unit is the one of the card's three
// that was chosen at entry; a number outside 1 to 3 falls back to the first, so that a column
// OLCU_BR1 to OLCU_BR3 is always named.
MustKalem_Yapi ReadStharLine(const CachedRows& rows, int i)
{
    // clang-format off
    static const TShownColumns shown{
        {"STOK_KODU", "FISNO", "STHAR_GCKOD", "STHAR_ACIKLAMA", "STHAR_FTIRSIP", "STHAR_HTUR", "STHAR_BGTIP", "STHAR_KOD1",
            "STHAR_KOD2", "STHAR_SIPNUM", "STHAR_CARIKOD", "STHAR_SIP_TURU", "PLASIYER_KODU", "EKALAN_NEDEN", "EKALAN",
            "AMBAR_KABULNO", "UPDATE_KODU", "IRSALIYE_NO", "KOSULKODU", "LISTE_NO", "PROJE_KODU", "GRUP_KODU", "OLCU_BR2", "KILIT"},
        {"INCKEYNO", "SIRA", "STHAR_GCMIK2", "CEVRIM", "STHAR_IAF", "STHAR_KDV", "DEPO_KODU", "STHAR_SATISK", "STHAR_SATISK2",
            "LISTE_FIAT", "STHAR_DOVTIP", "STHAR_DOVFIAT", "PROMASYON_KODU", "STHAR_ODEGUN", "REDMIK", "REDNEDEN", "STRA_SIPKONT",
            "STRA_IRSKONT", "FIRMA_DOVTIP", "FIRMA_DOVTUT", "FIRMA_DOVMAL", "ECZA_FAT_TIP", "BAGLANTI_NO", "MUH_DETAYKODU", "SAT_DOV_TIP",
            "PAY_1", "PAYDA_1", "PAY2", "PAYDA2"},
        {"STHAR_TARIH", "IRSALIYE_TARIH", "STHAR_TESTAR", "VADE_TARIHI"}};
    // clang-format on
    const int entered = rows.Integer("OLCUBR", i), unit = entered >= 1 && entered <= 3 ? entered : 1;
    // The stored quantity includes the free goods, while the calculation wants the two apart: 20
    // stored with 2 free become 18 that are paid for. A negative free quantity is not subtracted,
    // as that would raise the paid one.
    const double free = rows.Float("STHAR_MALFISK", i);
    MustKalem_Yapi line{.Stok_Kodu = rows.Text("STOK_KODU", i),
        .KalemAdi = ProducerLineName(rows, i),
        .Birim = rows.Text(QString("OLCU_BR%1").arg(unit), i),
        .StHar_GCMik = rows.Float("STHAR_GCMIK", i) - std::max(free, 0.0),
        .StHar_MalFisk = free,
        .StHar_BF = rows.Float("STHAR_BF", i),
        .StHar_NF = rows.Float("STHAR_NF", i),
        .BirimAgirlik = rows.Float("BIRIM_AGIRLIK", i),
        .NakliyetTut = rows.Float("NAKLIYET_TUT", i),
        .Columns = shown.Of(rows, i)};
    // A factor is the quotient of two columns of the card: 1 over 4 gives 0.25. Both parts pass
    // through RateOrOne before the division.
    const auto factor = [&](const char* above, const char* below) {
        return TDesignNumber{double(RateOrOne(rows.Float(above, i)) / RateOrOne(rows.Float(below, i))), -1};
    };
    // OLCUBR is the unit after the fallback, not the stored number, so that it agrees with Birim.
    line.Columns.insert(line.Columns.end(),
        {{"OLCUBR", TDesignNumber{double(unit), 0}}, {"Carpan2", factor("PAY_1", "PAYDA_1")},
            {"Carpan3", factor("PAY2", "PAYDA2")}});
    return line;
}

// The plans are those of invoices.
std::vector<VadeBolum_Yapi> BuildPaymentPlanSplit(const MustFis_Yapi& header, const TNDSVal& decimals)
{
    // The net amount stands in for an invoice's total, so the header must have its final
    // OdenecekTutar by now. The days are narrowed to 16 bits.
    TUstBilgiler terms;
    terms.Cari.Kod = header.cari_kodu;
    terms.Tarih = header.tarih;
    terms.OdeKod = header.ODEKOD;
    terms.OdemeGunu = int16_t(header.odemegunu);
    terms.GenelToplam = header.OdenecekTutar;
    TXQuery q;
    std::vector<VadeBolum_Yapi> split;
    for (const TVadeSatiri& row : OdemePlaniOku(q, terms, PARAM(), decimals))
        split.push_back(
            {.Gun = row.Gun, .Proje_Kodu = header.Proje_Kodu, .Tutar = row.Tutar, .Oran = row.Oran, .Vade = row.Tarih});
    // Instalments that fall on the same day keep the order of the plan.
    std::ranges::stable_sort(split, {}, &VadeBolum_Yapi::Gun);
    return split;
}
}

// Even when these are on, a stored amount holds only while the lines still yield the stored
// receipt; the test that takes a line away gets both amounts calculated anew.
static const TSpecialParam keepsExchangeFee{
    "MUSTAHSIL", "BORSA", 43922, "A producer's receipt is printed with the exchange fee that was"},
    keepsInsurance{"MUSTAHSIL", "BAGKUR", 43923, "A producer's receipt is printed with the social insurance"};

TProducerPrintRecord ReadMustahsilPrintRecord(const QString& FatirsNo)
{
    const CachedRows header = ReadProducerHeaderRow(FatirsNo);
    if (!header.Found())
        return {{.FATIRS_NO = FatirsNo.left(15)}};
    // The stored amounts have to be used for DahilMatrah before the calculation, which writes its
    // own results over them in the same header.
    TProducerPrintRecord record{ReadMustahsiHeader(header)};
    if (record.Header.KESINTI_DAHIL == 1)  // the gross amount is found from what the farmer is to get
        record.Header.DahilMatrah = StoredNetAmount(record.Header);
    const CachedRows lines = ReadProducerLineRows(header);
    for (int i = 0; i < lines.RowCount(); i++)
        record.Lines.push_back(ReadStharLine(lines, i));

    const TNDSVal decimals = GetNDSVal();
    const TProducerRules rules{.Prm = ReadMustPrm(),
        .SpecialDeductions = ReadSpecialDeductions(record.Header.Proje_Kodu),
        .AmountDecimals = decimals[ndstTutar],
        .PriceDecimals = decimals[ndstFiyat],
        .BagkurApplies = IsBagkurApplicable(record.Header.cari_kodu),
        .KeepsBorsa = keepsExchangeFee.IsOn(),
        .KeepsBagkur = keepsInsurance.IsOn()};
    // A full copy, taken before the header is overwritten; KeepSavedAmounts restores from it.
    const MustFis_Yapi saved = record.Header;
    CalculateProducerReceipt(record.Header, record.Lines, true, rules);
    KeepSavedAmounts(record.Header, saved, rules.AmountDecimals);
    // Both lists are built from all the rows of ReadProducerLineRows in its fixed order, so the
    // same index means the same movement. Skipping or sorting rows on one side would put the tax
    // on the wrong line. If nothing is found, Kalemler is empty and the loop does not run.
    TEMustGenelItem receipt(FatirsNo);
    receipt.BulVeGetir();
    for (size_t i = 0; i < receipt.Kalemler.size(); i++)
        record.Lines[i].KalemStopaj = receipt.MalBazStopaj ? receipt.Kalemler[i].StokStopaj : 0;
    // Placed after KeepSavedAmounts, or the instalments would add up to the calculated net amount
    // instead of the printed one.
    if (rules.Prm.CARIDE_BOLUNSUN == 'E')
        record.Header.VadeAgaci = BuildPaymentPlanSplit(record.Header, decimals);
    return record;
}

// What designs see

static TDesignRow JoinedFields(TDesignRow stored, const TDesignRow& calculated)
{
    stored.insert(stored.end(), calculated.begin(), calculated.end());
    return stored;
}

// Gathers the notes that are filled in, so that a design can print them as a list without gaps.
// std::get throws if the field is not a text, so a column whose name begins with ACIKLAMA must
// stand among the texts of the header.
static std::vector<TDesignRow> NotesAmong(const TDesignRow& columns)
{
    std::vector<TDesignRow> notes;
    for (const TDesignField& column : columns)
        if (column.Name.starts_with("ACIKLAMA") && !std::get<QString>(column.Value).isEmpty())
            notes.push_back({{"Not", column.Value}});
    return notes;
}

TDesignData TProducerPrintRecord::DesignData() const
{
    // The decimals are those in force at the time of printing. Quantities, weights and rates go
    // out with -1 instead.
    const TNDSVal decimals = GetNDSVal();
    const auto amount = [&](double value) { return TDesignNumber{value, decimals[ndstTutar]}; };
    const auto price = [&](double value) { return TDesignNumber{value, decimals[ndstFiyat]}; };
    const auto number = [](double value) { return TDesignNumber{value, -1}; };
    const MustFis_Yapi& h = Header;

    TDesignData data{.Title = h.FATIRS_NO};
    // clang-format off
    data.Values = JoinedFields(h.Columns, {{"BRUTTUTAR", amount(h.BRUTTUTAR)}, {"STOPAJ", amount(h.stopaj)}, {"FON", amount(h.FON)},
        {"BORSA", amount(h.borsa)}, {"BorsaFazlasi", amount(h.BorsaFazlasi)}, {"AVANS", amount(h.avans)}, {"BAGKURNO", amount(h.BAGKURno)},
        {"MERA", amount(h.mera)}, {"OZELKESTOP", amount(h.OZELKESTOP)}, {"OdenecekTutar", amount(h.OdenecekTutar)},
        {"ToplamMiktar", number(h.ToplamMiktar)}, {"ToplamAgirlik", number(h.ToplamAgirlik)}, {"FATKALEM_ADEDI", number(h.FATKALEM_ADEDI)}});
    // The four lists are created even when they stay empty, so a design finds each of them by
    // name.
    data.Lists = {{"Kalemler", {}}, {"OzelKesintiler", {}}, {"Vadeler", {}}, {"Notlar", NotesAmong(h.Columns)}};
    for (const MustKalem_Yapi& k : Lines)
        data.Lists["Kalemler"].push_back(JoinedFields(k.Columns, {{"KalemAdi", k.KalemAdi}, {"Birim", k.Birim},
            {"STHAR_GCMIK", number(k.StHar_GCMik)}, {"STHAR_MALFISK", number(k.StHar_MalFisk)}, {"STHAR_BF", price(k.StHar_BF)},
            {"STHAR_NF", price(k.StHar_NF)}, {"IlkFiyat", price(k.StHar_BF)}, {"BirimAgirlik", number(k.BirimAgirlik)}, {"NakliyetTut", number(k.NakliyetTut)},
            {"KalemStopaj", amount(k.KalemStopaj)}}));
    // Binde tells the design how to read Oran: a rate of 5 is 5 per mille with the flag and 5 per
    // cent without it.
    for (const OzelKesinti_Yapi& s : h.OzelKesintiler)
        data.Lists["OzelKesintiler"].push_back({{"Kesinti_Adi", s.Kesinti_Adi}, {"Muh_Kodu", s.Muh_Kodu}, {"Oran", number(s.Oran)},
            {"Binde", DesignFlag(s.Oran_Tipi == otBinde)}, {"Tutar", amount(s.Tutar)}, {"Tavan", amount(s.Kesinti_Tavan)}});
    for (const VadeBolum_Yapi& v : h.VadeAgaci)
        data.Lists["Vadeler"].push_back({{"Gun", number(v.Gun)}, {"Vade", v.Vade}, {"Oran", number(v.Oran)}, {"Tutar", amount(v.Tutar)}});
    // clang-format on
    AddCompanyFields(data.Values, NeededSession().Branch());
    return data;
}
