/*
 * Reads the settings that the receipt calculation works with from the database into plain structs,
 * so that the calculation itself needs no queries. ReadMustPrm takes the parameter row first,
 * putting in a default one when there is none, and the rest follows from that row: the fee bands
 * are read if it asks for them, then what the entry of receipts needs. The company's own
 * deductions and a farmer's duty to pay Bağkur are separate reads, because they depend on the
 * project and on the customer's card.
 */
#include "module/edoc/engine/producer/parameters.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"

static CachedRows ProducerParameterRow()
{
    if (CachedRows row = edoc::Read("select * from mustprm"); row.Found())
        return row;
    // If the row has come into being since the read, the insert does nothing instead of failing.
    // The divisor starts at 1 because BagkurPercent gives 0 for a divisor of 0, whatever the rate.
    edoc::Run("insert into tblmustprm (sube_kodu, mbaz_soran, zeytin, irsaliye, tutardan_birim_fiata, bagkur_ond) "
              "values ($1, 'H', 'H', 'H', 'H', 1) on conflict do nothing",
        {NeededSession().Branch()});
    return edoc::Read("select * from mustprm");
}

// A band's start is the upper limit of the one before it. With ALT_DEGER 10 and UST_DEGER 50 in
// the first row and UST_DEGER 10000 in the second, the bands begin above 10, 50 and 10000. A band
// without a row keeps a rate of 0 per cent.
static void ReadFeeBands(PARAM_Yapi& prm)
{
    const CachedRows rows = edoc::Read("select * from mustprmek where kesinti_tipi = '2'");
    for (int i = 0; i < rows.RowCount(); i++) {
        // ORAN_TIPI has to be numbered like TFeeBand::TKind, where per mille is 1; in the special
        // deductions per mille is 2.
        const TFeeBand band{rows.Integer("ORAN_TIPI", i), rows.Float("ORAN_DEGER", i)};
        switch (rows.Integer("SIRA", i)) {
        case 1:
            prm.Alt = band;
            prm.AltDeger = rows.Float("ALT_DEGER", i);
            prm.AraDeger = rows.Float("UST_DEGER", i);
            break;
        case 2:
            prm.Ara = band;
            prm.UstDeger = rows.Float("UST_DEGER", i);
            break;
        case 3: prm.Ust = band; break;
        }
    }
}

static void ReadEntryParameters(PARAM_Yapi& prm, const CachedRows& row)
{
    prm.STOPAJ_MUHASEBE_KODU = row.Text("STOPAJ_MUHASEBE_KODU");
    prm.FON_MUHASEBE_KODU = row.Text("FON_MUHASEBE_KODU");
    prm.BORSA_MUHASEBE_KODU = row.Text("BORSA_MUHASEBE_KODU");
    prm.BAGKUR_KODU = row.Text("BAGKUR_KODU");
    prm.mera_muhasebe_kodu = row.Text("MERA_MUHASEBE_KODU");
    prm.ZEYTIN = row.Flag("ZEYTIN");
    prm.IRSALIYE = row.Flag("IRSALIYE");
    prm.TUTARDAN_BIRIM_FIATA = row.Flag("TUTARDAN_BIRIM_FIATA");
    prm.Yedek7 = row.Flag("YEDEK7");
    prm.emanetsirano = row.Flag("EMANETSIRANO");
    prm.MALBAZSTOPAJMUHKOD = row.Integer("MALBAZSTOPAJMUHKOD");
    prm.FiyatSifirGecilsin = row.IsOn("FIYAT_SIFIR_GEC");
    // These three flags come from the parameters of purchases, not from the receipt's own row.
    const auto purchases = GetCachedParamQuery(PRM_AFATURA);
    prm.Irssakla = purchases->Flag("IRSSAKLANSIN");
    prm.Ekaciklama = purchases->Flag("ALISTAEK");
    prm.C_Yedek3 = purchases->Flag("C_YEDEK3");
}

PARAM_Yapi ReadMustPrm()
{
    const CachedRows row = ProducerParameterRow();
    // The initializers must stay in the order of the struct's fields, or this does not compile.
    // Yedek6 is held at 'H' while MBAZ_SORAN is on, so the advance is freed of income tax only
    // under the single rate. The deductions are read without a project, which gives the general
    // list that included prices are reduced by.
    PARAM_Yapi prm{.STOPAJ = row.Float("STOPAJ"),
        .BORSA = row.Float("BORSA"),
        .FON = row.Float("FON"),
        .mera = row.Float("MERA"),
        .BAGKUR_ORANI = row.Float("BAGKUR_ORANI"),
        .BAGKUR_OND = row.Integer("BAGKUR_OND"),
        .MBAZ_SORAN = row.Flag("MBAZ_SORAN"),
        .Yedek6 = row.IsOn("MBAZ_SORAN") ? QChar('H') : row.Flag("YEDEK6"),
        .CARIDE_BOLUNSUN = row.Flag("CARIDE_BOLUNSUN"),
        .Borsa_Tavan_Deger = row.Float("YEDEK4"),
        .Yedek1 = row.Integer("YEDEK1"),
        .AralikBorsa = row.Integer("YEDEK2"),
        .OzelKesList = ReadSpecialDeductions()};
    if (prm.AralikBorsa == 1)
        ReadFeeBands(prm);
    ReadEntryParameters(prm, row);
    prm.EMustahsil = edoc::Read("select emustenteg from emustahsilprm").IsOn("EMUSTENTEG");
    if (prm.EMustahsil)
        prm.EMustBirimKod = edoc::Read("select seri from emusseri order by seri").Text("SERI");
    return prm;
}

static const TSpecialParam deductionsOfProject{
    "MUSTAHSIL", "PROJEOZELKESINTI", 43920, "A producer's receipt takes the special deductions"};

TOzelKesParams ReadSpecialDeductions(const QString& ProjeKodu)
{
    const QString project = deductionsOfProject.IsOn() ? ProjeKodu : QString();
    // A null project switches the filter off. The order by key keeps the deductions in the same
    // sequence from one read to the next.
    const CachedRows rows = edoc::Read(
        "select * from mustozelkesinti where oran > 0 and ($1::text is null or inckeyno in "
        "(select kesinti_no from mustozelkesproje where proje_kodu = $1)) order by inckeyno",
        {project});
    TOzelKesParams deductions;
    for (int i = 0; i < rows.RowCount(); i++)
        deductions.push_back({.Kesinti_Adi = rows.Text("KESINTI_ADI", i),
            .Kesinti_Inckeyno = rows.Integer("INCKEYNO", i),
            .Muh_Kodu = rows.Text("MUHASEBE_KODU", i),
            .Oran_Tipi = rows.Integer("ORANTIPI", i) == 2 ? otBinde : otYuzde,
            .Oran = rows.Float("ORAN", i),
            .Kesinti_Tipi = rows.Integer("KESINTI_TIPI", i) == 2 ? ktResmiKes : ktUrunBedel,
            .Kesinti_Tavan = rows.Float("KESINTI_TAVAN", i)});
    return deductions;
}

static const TSpecialParam insuranceColumn{"MUSTAHSIL", "BAGKURHESAPLAMA", 43921,
    "Column of CASABITEK that tells whether a producer pays social", TSpecialParam::Text};

bool IsBagkurApplicable(const QString& CariKod)
{
    if (!insuranceColumn.IsOn())
        return true;
    const QString column = insuranceColumn.Value().trimmed();
    // The column's name comes from a setting and is looked up in the result, so it never becomes
    // part of the SQL.
    const CachedRows card = edoc::Read("select * from casabitek where cari_kod = $1", {CariKod});
    if (!card.HasField(column))
        RaiseWarning(Msg(31610, "The setting BAGKURHESAPLAMA must name a column of CASABITEK.") + "\r\n" + column);
    // Just the value E frees the farmer; with other contents, a blank included, the insurance is
    // due.
    return card.Text(column) != "E";
}
