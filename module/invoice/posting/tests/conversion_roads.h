// The roads on which documents are made out of others, from the stored source to the stored result.
#pragma once
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/risk.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/posting/tests/line_shares.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/supply/automatic_waybills.h"

// ---- Sources

// Ten lamps for 1,000 with a levy of 60, in two cases; with costs of 30 and 20, or 180 of its 200 VAT withheld. The
// second source has ten chairs for 500, a discount of a tenth, and costs of 10.
inline void SaveSource(
    TAltFat kind, const QString& number, bool withheld, const std::function<void(TGnlFat&)>& adapt = {})
{
    // The last digit of the number decides which source is made: an ending in 1 gives the lamps,
    // another ending gives the chairs. Callers have to choose the number with the contents in
    // mind.
    const bool first = number.endsWith('1');
    const ProgramScope program(KindProgram(kind));
    TSampleDocument d(kind);
    d.Head(qPrintable(number));
    d.fat.Ust.Siparis_Test = d.fat.Ust.FiiliTarih = d.fat.Ust.Tarih;
    if (kind == afSIrs)
        d.fat.Ust.Tipi = ftAcik;
    d.Line(first ? "STK-001" : "STK-002", 10, first ? 100 : 50);
    TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
    line.STra_testar = d.fat.Ust.Tarih;
    // The line number must be 1 here, because tests that add a second line to the same document
    // give that one the number 2.
    line.STra_SIPKONT = line.Stra_IrsKont = 1;
    line.STra_GCMIK2 = first ? 2 : 0;
    line.KalemDetay.GEKAPTutar = first ? 60 : 0;
    d.fat.Flagler += fgKalemDetay;
    d.fat.Ust.Gen_Isk[1].Oran = first ? 0 : 10;
    d.fat.Ust.Fat_AltM[1] = first ? 30 : 10;
    // Withheld VAT is stored as a negative second cost. Ten lamps at 100 bear 200 of VAT at 20 %,
    // and nine tenths of it make -180. The chairs get 0 in either case.
    d.fat.Ust.Fat_AltM[2] = !first ? 0 : withheld ? -180 : 20;
    // This runs before the totals are built, so what a test changes in lines, rates or costs
    // enters the stored totals.
    if (adapt)
        adapt(d.fat);
    d.fat.ToplamOlustur({.first = false});
    TFaturaDocNumber next(&d.errors);
    CHECK((d.fat.HesapOncesiKontroller() && d.fat.HesaplaraIsle(&next)) || d.Tell());
}

// The codes for costs are set in the memory of the session alone, while the one for the levy goes
// to the database. Once the settings are read again the former are lost, so WithholdByLine has to
// call this a second time.
inline void NameAccounts(TBasisClass& session)  // of costs and levy
{
    auto& accounts = const_cast<TG_VClass&>(session.Company()).Ent_F;
    accounts.SalesCostCode.items.fill("600-01-001");
    accounts.PurchaseCostCode.items.fill("600-01-001");
    Database().run("update tblparam set gekapsatishes='600-01-001', gekapalishes='600-01-001'");
}

// Sales, purchases and offers get the same titles, so that a source and its result agree on what
// each cost is. Only the title of the second one depends on the argument. A test that switches to
// withholding has to switch back, since later ones count on insurance.
inline void NameCosts(bool withheld)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        Database().run(std::string("update ") + table
            + " set irssaklansin='E', fat_altm1_varmi='E', fat_altm1_tanim='NAKLİYE', fat_altm2_varmi='E', "
              "fat_altm2_tanim='"
            + (withheld ? "TEVKİFAT'" : "SİGORTA'"));
    // The rows were changed by plain SQL, so the parameters held in memory have to be read again
    // before the next document is made.
    RefreshFatParams();
}

inline void WithholdByLine(bool on)  // half of the VAT of lamps, by a code of their card
{
    NameCosts(on);
    // This setting alone turns the withholding by line on or off. The code and the mark on the
    // card are written below in both cases.
    on ? WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1") : RemoveSetting("FATURA", "SATIRBAZITEVKIFAT");
    NameAccounts(NeededSession());  // its settings were read again
    // The old row goes first, so that repeated calls leave a single one. Its share is 5 of 10,
    // which is the half.
    Database().run("delete from tbltevkifatkod where ozelkod = 'A'");
    Database().run("insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu,"
                   " alis_hesap_kodu, pay, payda) values ('A', -1, -1, '600-01-001', '600-01-001', 5, 10)");
    Database().run("update tblstsabit set kod_1 = 'A' where stok_kodu = 'STK-001'");
}

inline void KeepDeleted()  // in the archive
{
    // Both statements allow for rows that are there already, so this may be called more than once
    // on one database.
    Database().run("insert into silinenkayitlarparam (sira, geri_alinabilsin) values (1, 'E') on conflict (sira) do"
                   " update set geri_alinabilsin = 'E'");
    Database().run("insert into silinenkayitlar_belgetipi values (1, 1, 'E', 30, 'E'), (1, 3, 'E', 30, 'E'),"
                   " (1, 4, 'E', 30, 'E') on conflict do nothing");
}

inline void Forget()
{
    // The shares are compared while the documents still exist. After the deletions below there
    // would be nothing left to add up.
    SharesAddUp("whatever was done");
    ForgetDocuments();
    for (const char* table : {"tblsevkmas", "tbltekliftra", "tblteklifmas"})
        Database().run(std::string("delete from ") + table);
}

// All that counts of slips and what was made of them.
inline QString BooksOfSlips()
{
    // Each table becomes one section of a single string, so a test can compare the books before
    // and after with one look. The rows are sorted and trailing zeros dropped, which makes equal
    // books give equal text. A section without rows is null, and concat_ws leaves it out. The
    // ledger sums absolute amounts, because its two sides would otherwise cancel each other.
    return Value(R"(select concat_ws(' | ',
        (select string_agg(concat_ws(' ', ftirsip, fatirs_no, trim_scale(geneltoplam), update_kodu, kapatilmis), ', ' order by ftirsip, fatirs_no)
            from (select * from tblfatuirs where ftirsip is not null) h),
        (select string_agg(concat_ws(' ', ftirsip, fatirs_no, trim_scale(geneltoplam), kapatilmis, tipi), ', ' order by ftirsip, fatirs_no) from tblsipamas),
        (select string_agg(concat_ws(' ', ftirsip, fatirs_no, trim_scale(geneltoplam), kapatilmis), ', ' order by ftirsip, fatirs_no) from tblteklifmas),
        (select string_agg(concat_ws(' ', sthar_ftirsip, fisno, stok_kodu, trim_scale(sthar_gcmik), sthar_sipnum, stra_sipkont, irsaliye_no), ', '
            order by sthar_ftirsip, fisno, stok_kodu, sthar_gcmik, irsaliye_no) from tblsthar),
        (select string_agg(concat_ws(' ', fisno, stok_kodu, trim_scale(sthar_gcmik), 'delivered', trim_scale(coalesce(firma_dovtut, 0)), sthar_htur), ', '
            order by fisno, stok_kodu, sthar_gcmik) from tblsipatra),
        (select string_agg(concat_ws(' ', fisno, stok_kodu, trim_scale(sthar_gcmik), 'taken', trim_scale(coalesce(firma_dovtut, 0))), ', '
            order by fisno, stok_kodu, sthar_gcmik) from tbltekliftra),
        (select string_agg(concat_ws(' ', tip, trim_scale(miktar), irsflag), ', ' order by tip, miktar) from tblsevktra),
        'links ' || (select count(*) from tblbelgebaglanti),
        'owes ' || (select trim_scale(coalesce(sum(borc - alacak), 0)) from tblcahar),
        'goods ' || (select trim_scale(coalesce(sum(top_giris_mik - top_cikis_mik), 0)) from tblstokph where depo_kodu <> 0),
        'ledger ' || (select trim_scale(coalesce(sum(abs(tutar)), 0)) from tblmuhagec where kayittipi in (1, 2))))");
}

// ---- Roads

struct TTaking {
    QStringList sources;
    double quantity = 0;  // of each line; 0: all that is open
    QString number;       // of what is made
    QString only{};       // the user keeps the lines of this source alone
    // Or he types pieces and free goods for each line that is open, with its own; none of either leaves it.
    std::function<std::pair<double, double>(const TGnlKalem&, double pieces, double free)> typed{};
    // Only TOrderPage::Make reads this day, and not for transfers. The other roads post under the
    // present date.
    QDateTime day = Today();
    QString customer = "120001";
};

// Narrows the lines that were loaded to what the user wants, before a conversion is called. With
// no source named, nothing typed and a quantity of 0 the lines stay untouched, and the conversion
// takes what is open.
inline void Take(TGnlFat& source, const TTaking& wanted)
{
    if (!wanted.only.isEmpty())
        std::erase_if(source.FGnlKalemler.KlmList(),
            [&](const TGnlKalemPtr& line) { return line->STra_FATIRSNO != wanted.only; });
    if (wanted.typed)
        std::erase_if(source.FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) {
            // The callback is given what is still open, not what was ordered: of 10 pieces with 4
            // delivered it sees 6. Free goods are counted separately in the same way.
            const auto [pieces, free] = wanted.typed(
                *line, line->STra_GCMIK - line->TesMik, line->STra_MALFISK - line->TesMFMik);
            TakePieces(*line, pieces, free);
            // The line now holds just what is taken. Were the delivered 4 of 10 left in place, the
            // 6 that were taken would look like 2 open ones. A line with neither pieces nor free
            // goods is then dropped from the document.
            line->TesMik = line->TesMFMik = 0;
            return line->STra_GCMIK + line->STra_MALFISK <= 0;
        });
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        if (wanted.quantity > 0) {
            // The quantity counts paid pieces only. All free goods that are still open go along
            // with the first part, so a later part finds none.
            TakePieces(*line, wanted.quantity, line->STra_MALFISK - line->TesMFMik);
            line->TesMik = line->TesMFMik = 0;
        }
}

// An unfinished document is opened by the user, who confirms its totals; once more if somebody changed it meanwhile.
inline bool Confirm(TAltFat kind, const QString& number)
{
    const ProgramScope program(KindProgram(kind));
    // Each attempt builds and loads the document afresh, since saving the old copy again would
    // meet the same change. A number that cannot be loaded ends it at once, and two failed saves
    // give false.
    for (int attempt = 0; attempt < 2; attempt++) {
        TSampleDocument made(kind);
        if (!made.Load(qPrintable(number)))
            return false;
        if (made.fat.DueDates.CarideBolunsun) {  // the page of due dates shows what is stored
            FatuVadeOku(made.fat);
            VadeleriUsteYaz(made.fat);
        }
        if (made.Save())
            return true;
        made.Tell();
    }
    return false;
}

// The page that lists open orders and waybills. It may refuse to put them into one document.
class TOrderPage {
public:
    TOrderPage(TAltFat source, TAltFat target) : from(source), to(target), d(source), page(nullptr, target, d.fat, {})
    {}
    // Must come before Make, because it is the page that fills the document d with the lines of
    // the picked sources. A false means that the page refuses them, and nothing has been made yet.
    bool List(const TTaking& wanted)
    {
        std::vector<TPickedDocument> picks;
        for (const QString& number : wanted.sources)
            picks.push_back({number, wanted.customer, {}});
        return page.SipKalemleriYukle(picks);
    }
    bool Make(const TTaking& wanted)  // a transfer is finished, others wait for their confirmation
    {
        Take(d.fat, wanted);
        TFaturaDocNumber next(&d.errors);
        TXQuery q;
        TGnlFatNo number = wanted.number, slip;
        // A transfer has no customer, so it gets a code of zeros. Each line needs the warehouse it
        // goes to, which is 2 here, before the conversion is called.
        if (to == afLokalDepo) {
            d.fat.Ust.Cari.Kod = QString(15, '0');
            d.fat.Prm.MALIYET_TIPI = 'U';  // its goods keep the prices of the order
            for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
                line->Gir_Depo_Kodu = 2;
            return d.fat.Sip_DepTrans(to, number, &next, Today(), {}, true) || d.Tell();
        }
        // Waybills and orders have conversions of their own. Both work on the document of the
        // source and leave the result in the database under the wanted number, where Confirm finds
        // it.
        return (IsWaybill(from) ? d.fat.IrsParcali_Fat(to, number, &next, wanted.day, slip, q)
                                : d.fat.Sip_IrsFat(to, number, &next, wanted.day, {}, q, true))
            || d.Tell();
    }

private:
    const TAltFat from, to;
    // The page is built with a reference into this document, so d has to stay declared before it.
    // Members are initialised in the order of their declaration, whatever the constructor lists.
    TSampleDocument d;
    TSipOnaylama page;
};

inline bool OnOrderPage(TAltFat from, TAltFat to, const TTaking& wanted)
{
    TOrderPage page(from, to);
    // Each step runs only if the one before succeeded. A refusal by the page therefore leaves no
    // document, and transfers skip the confirmation.
    return page.List(wanted) && page.Make(wanted) && (to == afLokalDepo || Confirm(to, wanted.number));
}

// Binds the two kinds at compile time, so that the result fits the plain function pointer in
// TRoad.
template <TAltFat from, TAltFat to> bool OrderPage(const TTaking& wanted) { return OnOrderPage(from, to, wanted); }

inline bool WholeWaybill(const TTaking& wanted)
{
    // A part of a waybill can only go over the order page. When a test takes 4 and then the rest,
    // the first call ends here and the second one converts the open remainder whole.
    if (wanted.quantity > 0)
        return OnOrderPage(afSIrs, afSFat, wanted);
    // One waybill is converted at a time. The false tells AddUp to offer the sources one after the
    // other.
    if (wanted.sources.size() > 1)
        return false;
    TSampleDocument d(afSIrs);
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = wanted.number;
    return (d.Load(qPrintable(wanted.sources[0])) && d.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || d.Tell();
}

inline bool AllOrders(TAltFat to, const QString& number)
{
    // The run is told no source numbers. What it takes depends on what is stored, so a test has to
    // leave nothing else open. Its answer counts as a success when it contains the sign '>', and
    // is printed otherwise.
    TSampleRun run(to, qPrintable(number));
    run.options.MergeOrders = true;
    run.options.TevkifatCalculationType = tctCalcWithOrderValue;
    const QString result = run.All();
    return result.contains('>') || (std::printf("%s\n", qPrintable(result)), false);
}

inline bool BulkOrders(const TTaking& wanted)
{
    return wanted.quantity > 0 ? OnOrderPage(afSSip, afSIrs, wanted) : AllOrders(afSIrs, wanted.number);
}

inline bool AllWaybills(TAltFat to, const QString& number)
{
    TSampleInvoicing run(to);
    run.options.FatNo = number;
    run.options.IrsBir = true;
    run.options.Tevkifat = tctCalcWithOrderValue;
    // As with AllOrders, the sources are not named. One document made is enough, and it is the
    // sums that show whether something was left behind.
    return run.All() > 0;
}

inline bool BulkInvoicing(const TTaking& wanted)
{
    return wanted.quantity > 0 ? OnOrderPage(afSIrs, afSFat, wanted) : AllWaybills(afSFat, wanted.number);
}

inline bool AutomaticWaybills(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return OnOrderPage(afSSip, afSIrs, wanted);
    const ProgramScope program(1, 51);
    const TDateBounds today{Today(), Today()};
    THataForm errors;
    const TWaybillRun run = MakeAutomaticWaybills(
        {.orderDates = today, .deliveryDates = today, .firstNumber = wanted.number}, errors);
    // One waybill is expected for each order, so two sources have to give two. Fewer or more count
    // as a failure, and the messages are printed.
    return run.made.size() == wanted.sources.size()
        || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false);
}

inline bool SingleOffer(const TTaking& wanted)
{
    if (wanted.sources.size() > 1)
        return false;
    TSampleDocument d(afSatTeklif);
    if (!d.Load(qPrintable(wanted.sources[0])))
        return d.Tell();
    Take(d.fat, wanted);
    TFaturaDocNumber next(&d.errors);
    return d.fat.TalepTeklifDonustur(afSSip, wanted.number, &next, Today(), {}, true) || d.Tell();
}

inline bool OfferRun(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return SingleOffer(wanted);
    // Whole offers are taken from all open lines of that kind, without a look at wanted.sources.
    // Parts go to SingleOffer, because this run has no place for a quantity.
    TChosenOfferLines lines;
    for (const auto& line : ReadOpenOfferLines({.kind = afSatTeklif}))
        lines.push_back(*line);
    THataForm errors;
    const TOfferRun run{.way = fromSatTeklifToSiparis, .number = wanted.number, .date = Today(), .delivery = Today()};
    return !ConvertOfferLines(run, lines, errors).empty()
        || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false);
}

// Takes an SQL condition and gives the keys of shipping lines that no waybill has used yet, in the
// order in which they were stored.
inline std::vector<int> Keys(const char* of)
{
    std::vector<int> keys;
    TXQuery q;
    for (q.RecSQL(QString("select inckeyno from tblsevktra where irsflag=0 and ") + of + " order by inckeyno");
         !q.Eof(); q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

inline bool Loadings(const TTaking& wanted)
{
    const ProgramScope program(1, 7);
    const auto ship = [](TSevkTip kind, const std::vector<int>& lines, double quantity) {
        TShippingOrder order(kind, GetFatParam(afSSip));
        order.Open(order.NextNumber());
        TRiskListesi noRisk({}, order.Prm, kind);
        order.AddLines(lines, noRisk);
        // The loop works on copies, so a changed quantity counts only once SaveLine has stored it.
        // This has to happen before the order is completed.
        for (TSevkTra line : order.Lines())
            if (quantity > 0) {
                line.MIKTAR = quantity;
                order.SaveLine(line);
            }
        order.Complete();
    };
    // The shipping order is made once, for everything. When the second part comes its lines are
    // still open, so only another loading is added: 4 lamps first, then the rest.
    if (Keys("tip=1").empty())
        ship(stSevk, LinesOfOrders(wanted.sources, nullptr), 0);
    ship(stYukleme, Keys("tip=1"), wanted.quantity);
    return MakeDocumentsOfLoadings(
               Keys("tip=3"), {.kind = afSIrs, .number = wanted.number, .date = Today(), .postingDate = Today()})
               .documents
        > 0;
}

inline bool Copied(const TTaking& wanted)
{
    TSampleDocument d(afSIrs);
    TDocumentCopy copy{.number = wanted.number};
    // The copy is stored first and then opened and saved like any unfinished document, so Confirm
    // looks it up by its new number.
    return (d.Load(qPrintable(wanted.sources[0])) && CopyDocument(d.fat, copy) && Confirm(afSIrs, wanted.number))
        || d.Tell();
}

template <TAltFat kind> bool Revised(const TTaking& wanted)
{
    TSampleDocument d(kind);
    return (d.Load(qPrintable(wanted.sources[0])) && ReviseOrder(d.fat, {.number = wanted.number})) || d.Tell();
}

// A road added to the table below is tried by AddUp at once, and by the other tests that walk
// through it if its kinds and flags fit.
struct TRoad {
    const char* name;
    TAltFat from, to;
    bool (*take)(const TTaking&);               // false: these cannot go together
    bool inParts = true, keepsWithheld = true;  // the run may decide on it
};
// Copies and revisions take a document whole, so they are marked as not going in parts. Loadings
// are left out where VAT is withheld, which their last flag says.
inline const TRoad kRoads[] = {{"order page", afSSip, afSIrs, OrderPage<afSSip, afSIrs>},
    {"transfer", afSSip, afLokalDepo, OrderPage<afSSip, afLokalDepo>}, {"bulk orders", afSSip, afSIrs, BulkOrders},
    {"automatic waybills", afSSip, afSIrs, AutomaticWaybills}, {"loadings", afSSip, afSIrs, Loadings, true, false},
    {"waybill lines", afSIrs, afSFat, OrderPage<afSIrs, afSFat>}, {"whole waybill", afSIrs, afSFat, WholeWaybill},
    {"bulk invoicing", afSIrs, afSFat, BulkInvoicing}, {"single offer", afSatTeklif, afSSip, SingleOffer},
    {"offer run", afSatTeklif, afSSip, OfferRun}, {"copy", afSIrs, afSIrs, Copied, false},
    {"revision", afSSip, afSSip, Revised<afSSip>, false},
    {"offer's revision", afSatTeklif, afSatTeklif, Revised<afSatTeklif>, false}};
