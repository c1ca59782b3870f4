/*
 * Reads the waybills that can be invoiced and divides the chosen ones into invoices. ListWaybills
 * builds one SQL statement from the filter and the options and turns each record into a
 * TIrsaliyeBilgi. SortWaybills then brings together those that may share an invoice, and
 * FirstGroup cuts one invoice's worth from the front, with ShareAnInvoice as the common rule.
 * Since the cut looks at neighbours alone, the sorting has to come before it. CheckStillOpen and
 * ImportValue go back to the database for waybills that were listed earlier.
 */
#include "module/bulk/engine/invoicing/waybill_list.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/database/schema.h"

namespace bulk_invoicing {

// ---- The list

static void AddRanges(TFilterConditions& where, const TWaybillFilter& f, bool sales)
{
    where.Within("M.TARIH", f.Dates)
        .Within("M.CARI_KODU", f.Customers)
        .Within("M.FATIRS_NO", f.Numbers)
        .Within("M.KOSULKODU", f.Conditions)
        .Equal("M.PLA_KODU", f.PlaKod)
        .Equal(OwnText("M", "KOD1").text, f.Kod1)
        .Equal(OwnText("M", "KOD2").text, f.Kod2)
        .Equal(OwnText("M", "ACIKLAMA").text, f.Aciklama)
        .Add(Sql("M.TIPI Between %1 And %2", int(f.Types.from), int(f.Types.to)));
    if (sales)  // a linked one stays open, and is billed
        where.Add("Coalesce(M.S_YEDEK1,'') = ''");
    // The index is also the end of the column's name, so note 3 is compared with ACIK3. Blank
    // notes add no condition.
    for (int i = 1; i <= 8; i++)
        if (const QString note = f.EkAciklamalar[i].trimmed(); !note.isEmpty())
            where.Add(Sql("Exists (Select 1 From TBLFATUEK E Where E.SUBE_KODU = M.SUBE_KODU And E.FKOD = M.FTIRSIP"
                          " And E.FATIRSNO = M.FATIRS_NO And E.CKOD = M.CARI_KODU And E.ACIK%1 = %2)",
                i, note));
}

static SqlPiece Where(const PARAM& prm, const TWaybillFilter& filter, const TInvoicingOptions& options)
{
    // With no branches in the options, the session's own branch is used, so the In list is not
    // empty.
    QStringList branches;
    for (const int branch : options.Subeler.isEmpty() ? QList{int(NeededSession().Branch())} : options.Subeler)
        branches += QString::number(branch);
    TFilterConditions where;
    where.Add(Sql("M.SUBE_KODU In (%1) And M.FTIRSIP = %2", SqlPiece{branches.join(',')}, AltFatKod[options.IrsTip()]));
    where.Add("M.TIPI <> 6 Or M.EXPORTTYPE = 5");  // other exports are invoiced by their file
    where.Add(Approved("M").text);
    // A null counts as 'H' here, so waybills that never had the field filled are still listed.
    if (options.FatTip == afSFat)
        where.Add("Coalesce(M.FATURALASMAYACAK,'H') = 'H'");
    if (OnlyFinishedWaybills.IsOn())
        where.Add("Coalesce(M.UPDATE_KODU,' ') <> 'Y'");
    // With EFatCari the list holds customers who have a record in EFATCARIEKR, otherwise those who
    // have none. A record counts only from its EFATTARIH on, and one without a date counts at
    // once. For an invoice of 10 March, a customer whose date is 15 March is still among the
    // others.
    if (prm.EFATUYGULANSIN == 'E' && !IsNumaraKontrolYapma())  // then one list serves all
        where.Add(Sql("%1 Exists (Select 1 From EFATCARIEKR Where KORCARI = M.CARI_KODU"
                      " And Coalesce(EFATTARIH,%2) <= %2)",
            SqlPiece{options.EFatCari ? "" : "Not"}, options.FatTar));
    // The restriction is put in as SQL and not as a value. Its parentheses keep an Or inside it
    // from escaping the four key comparisons, which tie FATANA to this waybill.
    if (!filter.Advanced.isEmpty())
        where.Add(Sql("Exists (Select 1 From FATANA Where FATANA.SUBE_KODU = M.SUBE_KODU And FATANA.FTIRSIP = M.FTIRSIP"
                      " And FATANA.FATIRS_NO = M.FATIRS_NO And FATANA.CARI_KODU = M.CARI_KODU And (%1))",
            SqlPiece{filter.Advanced}));
    // A vehicle takes the place of the ranges only. The conditions added above, such as branch,
    // approval and Advanced, still hold.
    if (filter.PlakaNo.isEmpty())
        AddRanges(where, filter, options.FatTip == afSFat);
    else
        where.Add(Sql("M.FATIRS_NO In (Select IRSNO From DAGDISPATCH Where VASITAKOD = %1)", filter.PlakaNo));
    return where.Text();
}

static TIrsaliyeBilgi RowOf(TXQuery& q)
{
    // Text is trimmed because ShareAnInvoice compares these fields with ==, and trailing blanks
    // would keep like waybills apart.
    const auto text = [&](const char* field) { return q.FieldByName(field).AsString().trimmed(); };
    const auto number = [&](const char* field) { return q.FieldByName(field).AsInteger(); };
    const TFatTip type = TFatTip(number("TIPI"));
    return {.CARI_KODU = text("CARI_KODU"),
        .CARI_ISIM = text("CARI_ISIM"),
        .FATIRS_NO = text("FATIRS_NO"),
        .TARIH = q.FieldByName("TARIH").AsDateTime(),
        .Durum = text("UPDATE_KODU") == u"Y" ? "-" : "+",
        .TIPI = type,
        .TipAdi = type == ftIhracat ? Msg(5843, "Export") : InvoiceText(537 + type),
        .Miktar = q.FieldByName("MIKTAR").AsFloat(),
        .GenelToplam = q.FieldByName("GENELTOPLAM").AsFloat(),
        .KalAdet = number("KALADET"),
        .CARI_KOD2 = text("CARI_KOD2"),
        .KOD1 = text("KOD1"),
        .KOD2 = text("KOD2"),
        .KDV_DAHILMI = text("KDV_DAHILMI"),
        .PLA_KODU = text("PLA_KODU"),
        .KosulKodu = text("KOSULKODU"),
        .Yedek = text("YEDEK"),
        .OdeKod = text("ODEKOD"),
        .ACIKLAMA = text("ACIKLAMA"),
        .PROJE_KODU = text("PROJE_KODU"),
        .BAG_TUTAR = number("BAG_TUTAR"),
        .GenIsk1Tip = number("GENISK1TIP"),
        .GenIsk2Tip = number("GENISK2TIP"),
        .GenIsk3Tip = number("GENISK3TIP"),
        .Sube_Kodu = number("SUBE_KODU"),
        .EXPORTTYPE = number("EXPORTTYPE"),
        .ILACFAT = number("ILACFAT"),
        .HALFAT = number("HALFAT"),
        .SARJFAT = number("SARJFAT"),
        .EBELGETIP = number("EBELGETIP"),
        .EBelge = number("EBELGE") == 1,
        .Refused = q.FieldByName("REFUSED").AsBoolean()};
}

TWaybillRows ListWaybills(const PARAM& prm, const TWaybillFilter& filter, const TInvoicingOptions& options)
{
    // Indexed by Kirilim, so the entries must stay in the order of TKirilim: byProject is 5 and
    // takes the last one. A new kind of order needs its entry here.
    static constexpr const char* kOrders[] = {"M.FATIRS_NO,M.CARI_KODU",  // without "M.": as the list shows them
        "M.CARI_KODU,KOD1,KOD2,M.BAG_TUTAR,M.KOSULKODU", "M.CARI_KOD2,M.CARI_KODU,KOD1,KOD2,M.BAG_TUTAR,M.KOSULKODU",
        "M.CARI_KODU,M.KOSULKODU,KOD1,KOD2,M.BAG_TUTAR", "ACIKLAMA,M.FATIRS_NO,M.CARI_KODU",
        "M.CARI_KODU,M.PROJE_KODU,M.KOSULKODU"};
    TXQuery q;
    static constexpr const char* refused =
        "M.EBELGE = 1 And M.FTIRSIP = '3' And Exists (Select 1 From TBLEFATURA E Join TBLEFATYANIT Y On Y.REFZARFID = "
        "E.UUID Where E.FTIRSIP = '3' And E.FATIRS_NO = M.FATIRS_NO And E.CARI_KODU = M.CARI_KODU"
        " And E.SUBE_KODU = M.SUBE_KODU And EIRSDURUM(E.ZARFID,E.UUID,E.FTIRSIP) = '1')";
    // The lateral query has no Group By and so gives one row even for a waybill without lines,
    // which stays in the list with a KALADET of 0. The join to TBLCASABIT does drop a waybill
    // whose customer is not there. The number is added to each order to settle ties. The arguments
    // follow the numbers of the placeholders, not their places in the text.
    q.RecSQL(Sql("Select M.CARI_KODU,C.CARI_ISIM,M.FATIRS_NO,M.TARIH,M.UPDATE_KODU,M.TIPI,M.GENELTOPLAM,M.CARI_KOD2,"
                 "%4 KOD1,%5 KOD2,M.KDV_DAHILMI,M.PLA_KODU,M.KOSULKODU,M.YEDEK,M.ODEKOD,%6 ACIKLAMA,M.PROJE_KODU,"
                 "M.BAG_TUTAR,M.GENISK1TIP,M.GENISK2TIP,M.GENISK3TIP,M.SUBE_KODU,M.EXPORTTYPE,M.ILACFAT,M.HALFAT,"
                 "M.SARJFAT,M.EBELGETIP,M.EBELGE,L.MIKTAR,L.KALADET,%3 REFUSED From TBLFATUIRS M Join TBLCASABIT C On "
                 "C.CARI_KOD = M.CARI_KODU"
                 " Cross Join Lateral (Select Sum(STHAR_GCMIK) MIKTAR,Count(*) KALADET From TBLSTHAR"
                 " Where SUBE_KODU = M.SUBE_KODU And STHAR_FTIRSIP = M.FTIRSIP And FISNO = M.FATIRS_NO"
                 " And STHAR_ACIKLAMA = M.CARI_KODU) L Where %1 Order By %2,M.FATIRS_NO",
        Where(prm, filter, options), SqlPiece{kOrders[options.Kirilim]}, SqlPiece{refused}, OwnText("M", "KOD1"),
        OwnText("M", "KOD2"), OwnText("M", "ACIKLAMA")));
    TWaybillRows rows;
    for (; !q.Eof(); q.Next())
        rows.push_back(std::make_unique<TIrsaliyeBilgi>(RowOf(q)));
    return rows;
}

bool HasVehicleTrips()
{
    // The catalogue is asked first, because a query on a table that does not exist would fail.
    return db::CatalogueOf("dagdispatch") && TXQuery().RecSQL("Select 1 From DAGDISPATCH Limit 1");
}

QSet<int> DepotsWithCells()
{
    QSet<int> depots;
    TXQuery q;
    // Without LocalDepo 'E' nothing is queried, and the set stays empty.
    if (NeededSession().Company().LocalDepo == 'E')
        for (q.RecSQL("Select DEPO_KODU From STOKDP Where C_YEDEK1 = 'E'"
                      " And SUBE_KODU In (Select SUBE_KODU From RAPORSUBELER)");
             !q.Eof(); q.Next())
            depots += q.Fields(0).AsInteger();
    return depots;
}

// ---- Groups

static TSharedTerms TermsOf(const TIrsaliyeBilgi& waybill)
{
    // Puts the header fields into the form that MayMerge compares. A term that has to keep
    // waybills apart in all cases belongs here; one that the user can switch off belongs in
    // ShareAnInvoice.
    return {.type = waybill.TIPI,
        .exportType = waybill.EXPORTTYPE,
        .vatIncluded = waybill.KDV_DAHILMI == "E",
        .contract = waybill.BAG_TUTAR,
        .code1 = waybill.KOD1,
        .code2 = waybill.KOD2,
        .plan = waybill.OdeKod,
        .discountKinds = {waybill.GenIsk1Tip, waybill.GenIsk2Tip, waybill.GenIsk3Tip},
        .posted = waybill.Yedek,
        .invoice = {waybill.ILACFAT, waybill.HALFAT, waybill.SARJFAT, waybill.EBELGETIP}};
}

static bool ShareAnInvoice(const TIrsaliyeBilgi& a, const TIrsaliyeBilgi& b, const TInvoicingOptions& options)
{
    // Each Birlestir option, when on, lets waybills merge although that field differs. With the
    // default options two waybills of a customer may differ in PROJE_KODU and still share an
    // invoice, but not in PLA_KODU. The description counts only when the list is ordered by it.
    return a.CARI_KODU == b.CARI_KODU && MayMerge(TermsOf(a), TermsOf(b))
        && (options.TesCariBirlestir || a.CARI_KOD2 == b.CARI_KOD2)
        && (options.PlasiyerKodBirlestir || a.PLA_KODU == b.PLA_KODU)
        && (options.KosulKoduBirlestir || a.KosulKodu == b.KosulKodu)
        && (options.ProjeKodBirlestir || a.PROJE_KODU == b.PROJE_KODU)
        && (options.Kirilim != byDescription || a.ACIKLAMA == b.ACIKLAMA);
}

static const TSpecialParam keepsListOrder{
    "FATURA", "TOPLUFATSIRALAMA", 43508, "Bulk invoicing takes waybills in the order of its list"};

void SortWaybills(std::vector<TIrsaliyeBilgi>& waybills, const TInvoicingOptions& options)
{
    // The order of the list is left alone when neither waybills nor goods are merged, when the
    // user ordered by number, or when the parameter asks for it. Then only waybills that happen to
    // be neighbours can share an invoice.
    if ((!options.MallarBir && !options.IrsBir) || options.Kirilim == byNumber || keepsListOrder.IsOn())
        return;
    // The second customer code is filled with zeros on the left, so that 9 comes before 10. The
    // condition is blanked when it may differ within an invoice, as it would otherwise pull apart
    // waybills that belong together. The number comes last and orders those that are equal so far.
    std::ranges::stable_sort(waybills, {}, [&](const TIrsaliyeBilgi& w) {
        return std::tuple(SortKey(w.CARI_KODU), SortKey(w.CARI_KOD2.rightJustified(15, '0')), w.TIPI,
            options.KosulKoduBirlestir ? QString() : w.KosulKodu, w.FATIRS_NO);
    });
    // The sort key lacks some of what ShareAnInvoice compares, such as PLA_KODU and PROJE_KODU.
    // Waybills that fit together may thus still have another between them, where FirstGroup would
    // stop.
    GatherAlike(
        waybills, [&](const TIrsaliyeBilgi& a, const TIrsaliyeBilgi& b) { return ShareAnInvoice(a, b, options); });
}

TWaybillGroup FirstGroup(TWaybillGroup waybills, const TInvoicingOptions& options)
{
    // The count starts at 1, so the group must not be empty. Each waybill is compared with the
    // first one, and the search stops at the first that does not fit: of A A B A it takes two. The
    // result is a view of the caller's waybills and lives no longer than they do.
    size_t count = 1;
    while (options.IrsBir && count < waybills.size() && ShareAnInvoice(waybills[0], waybills[count], options))
        count++;
    return waybills.first(count);
}

int InvoiceCount(TWaybillGroup waybills, const TInvoicingOptions& options)
{
    // Makes the same cuts as the run of FirstGroup calls would, without saving anything: A A B A
    // gives 3, and 4 when IrsBir is off. Each step removes at least one waybill, so the loop ends,
    // and an empty list gives 0.
    int count = 0;
    for (; !waybills.empty(); count++)
        waybills = waybills.subspan(FirstGroup(waybills, options).size());
    return count;
}

// ---- Before the run

QString WaybillKeys(TWaybillGroup waybills)
{
    // The order of branch, customer and number must match the column names that CheckStillOpen
    // gives the table. At least one waybill is needed, since Values without a row is not valid
    // SQL.
    QStringList keys;
    for (const TIrsaliyeBilgi& w : waybills)
        keys += Sql("(%1,%2,%3)", w.Sube_Kodu, w.CARI_KODU, w.FATIRS_NO);
    return "(Values " + keys.join(',') + ')';
}

void CheckStillOpen(TWaybillGroup waybills, const TInvoicingOptions& options)
{
    TXQuery q;
    // A set, so that a customer with many waybills is asked about once.
    QSet<QString> customers;
    for (const TIrsaliyeBilgi& w : waybills)
        customers += w.CARI_KODU;
    // A lock on either kind stops the run, as it touches both the waybill and the invoice.
    for (const QString& customer : customers)
        if (IsCariKilitli(q, customer, 1, options.IrsTip(), 0) || IsCariKilitli(q, customer, 1, options.FatTip, 0))
            RaiseWarning(customer + ' ' + Msg(-1369, "is locked for documents of this kind."));
    // Refers to the columns of W, so it can stand only in a query that names the key table so.
    const auto stored = [](TAltFat kind) {
        return SqlPiece{Sql("Exists (Select 1 From TBLFATUIRS Where SUBE_KODU = W.SUBE And FTIRSIP = %1"
                            " And FATIRS_NO = W.NO And CARI_KODU = W.CARI)",
            AltFatKod[kind])};
    };
    // Finds waybills that are no longer stored under their open kind. The second column is 1 when
    // the waybill is now stored under the kind for invoiced ones, and 0 when it is under neither.
    // No row means that all are still open; otherwise the first row alone is reported.
    if (!q.RecSQL(Sql("Select W.NO,Case When %1 Then 1 Else 0 End From %2 W (SUBE,CARI,NO) Where Not %3",
            stored(options.FatTip == afSFat ? afSSIrs : afSAIrs), SqlPiece{WaybillKeys(waybills)},
            stored(options.IrsTip()))))
        return;
    QString text =
        q.Fields(1).AsInteger() ? Msg(5770, "Waybill %s was invoiced.") : Msg(5771, "There is no waybill %s.");
    RaiseWarning(text.replace("%s", q.Fields(0).AsString()));
}

TIthalat ImportValue(TWaybillGroup waybills)
{
    const auto refuse = [] {
        RaiseWarning(Msg(3159, "The lines of an import") + "\r\n" + Msg(3160, "Choose waybills of one currency."));
    };
    // Zero means that no line was seen yet. It cannot be mistaken for a currency, because lines
    // with a STra_DOVTIP of 0 or less are refused before the comparison.
    int currency = 0;
    long double foreign = 0, local = 0;
    TIthalat import;
    for (const TIrsaliyeBilgi& row : waybills) {
        THataForm trouble;
        TGnlFat waybill(&trouble, GetFatParam(afAIrs), afAIrs, false, nullptr, row.Sube_Kodu);
        if (!waybill.BulVeGetir(afAIrs, row.FATIRS_NO, row.CARI_KODU, false, false, false)
            || !waybill.KalemleriGetir(false))
            continue;  // the run tells why
        for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList()) {
            if (line->STra_DOVTIP <= 0)
                RaiseWarning(Msg(36056, "%1 has no foreign currency").arg(row.FATIRS_NO));
            if (currency && currency != line->STra_DOVTIP)
                refuse();
            currency = line->STra_DOVTIP;
            // Both sums are weighted by quantity, so the rate is an average over the goods. Ten
            // pieces at 5 foreign and 150 local and ten at 15 and 550 give 200 and 7000, a rate of
            // 35.
            foreign += (long double)line->STra_DOVFIAT * waybill.FGnlKalemler.HesMik(*line);
            local += (long double)line->STra_BF * waybill.FGnlKalemler.HesMik(*line);
        }
        waybill.ToplamOlustur({.first = false});
        import.Fob += ImportedValue(waybill);
    }
    // Also catches the case where no waybill could be loaded, and keeps the division below from
    // having a zero divisor.
    if (foreign <= 0 || import.Fob <= 0)
        refuse();
    import.Kur = double(local / foreign);
    return import;
}
}
