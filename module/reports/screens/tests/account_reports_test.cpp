// The VAT summary, profitability, the audits and the small lists, over documents that the real save wrote.
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/engine/price_difference/differences.h"
#include "module/invoice/form/tests/parcel.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/dialogs/incomplete_documents.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/accounts/price_difference_form.h"
#include "module/reports/screens/accounts/small_forms.h"
#include "module/reports/screens/accounts/profitability_forms.h"
#include "module/reports/screens/accounts/vat_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/base/tests/refusals.h"

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

// Both documents stay in the database. The VAT summary, the audits and the invoice list look for
// their numbers and amounts, so this runs before them.
static void SaveDocuments()
{
    for (const auto& [kind, number] : {std::pair{afSFat, "A00000000000001"}, {afSIrs, "I00000000000001"}}) {
        TSampleDocument document(kind);
        document.First(number);
        // Tell() is reached only when the save has failed.
        CHECK(document.Save() || document.Tell());
    }
}

// Gross 2,400 less 100 on the first line and 5 % on all; VAT 399.
static void VatSummary()
{
    IRaporBook& book = *RunReport(OpenReport<TKDV_icmali>(26)).RaporBook;
    QString total;
    // The amounts are taken from the row labelled "Toplam", wherever it stands. Without such a row
    // the text stays empty and the check fails.
    for (int row = 1; row <= book.LastRow(); row++)
        if (book.GetFormatedTextRC(row, 4) == u"Toplam")
            total = book.GetFormatedTextRC(row, 5).trimmed() + '|' + book.GetFormatedTextRC(row, 6).trimmed();
    CHECK_ROWS(QStringList{total}, "2.185,00|399,00");
}

static void Audits()
{
    const auto faults = [](int program, int column) {
        return ReportRows(RunReport(OpenReport<TOnSorguForm>(program)), {2, column});
    };
    // Without expected rows CHECK_ROWS wants an empty result: untouched documents must pass both
    // audits.
    CHECK_ROWS(faults(37, 7));
    CHECK_ROWS(faults(39, 5));
    // Lines and vouchers are doubled alike and still agree with each other, so program 37 can find
    // its one row only by comparing them with something else.
    Run("update tblmuhagec set tutar = tutar * 2");
    Run("update tblmuhfis set tutar = tutar * 2");
    CHECK(faults(37, 7).size() == 1);
    // One hundredth is already enough to be reported. Program 39 must stay silent about it, as the
    // stock movements are unchanged.
    Run("update tblcahar set borc = borc + 0.01 where ent_ref_key like '011A%'");
    CHECK_ROWS(faults(37, 7), "A00000000000001|Cari Bakiye");
    CHECK_ROWS(faults(39, 5));
    Run("update tblsthar set sthar_bf = sthar_bf + 1 where fisno = 'I00000000000001'");
    CHECK_ROWS(faults(39, 5), "I00000000000001|Stok Hareketleri");
}

// The ledger keeps what was corrected, and its reversal; both may still wait for it. Only the last posting counts.
static void CorrectedWhereTheLedgerReverses()
{
    const char* number = "V00000000000001";
    // The settings are written straight to the table, so the session has to load them again and
    // drop its cached parameter queries before the next save can follow them.
    const auto post = [](int integration, int atOnce, int reversed) {
        NeededSession().Connection().run(
            QString("update tblparam set muhenteg=%1, muhcevrimici=%2, muhterskayit=%3")
                .arg(integration)
                .arg(atOnce)
                .arg(reversed)
                .toStdString());
        CurrentSession()->ParamDoldur();
        ForgetParamQueries();
    };
    post(1, 1, 1);
    TSampleDocument typed;
    typed.Head(number);
    typed.Line("STK-001", 10, 100);
    CHECK(typed.Save() || typed.Tell());
    // The ten pieces are corrected four times, twice with posting at once and twice without, so
    // that the last two corrections are left waiting. After each one the audit must find nothing.
    for (const auto& [pieces, atOnce] : {std::pair{9, 1}, {8, 1}, {7, 0}, {6, 0}}) {
        post(1, atOnce, 1);
        TSampleDocument again;
        CHECK(again.Load(number));
        again.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = pieces;
        CHECK(again.Save() || again.Tell());
        CHECK_ROWS(ReportRows(RunReport(OpenReport<TOnSorguForm>(37)), {2, 7}));
    }
    TSampleDocument last;
    // Cancelling frees the number, which the waybill test uses again, and the settings go back to
    // zero for the tests that follow.
    CHECK(last.Load(number) && last.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    post(0, 0, 0);
}

// January: 10 come at 10, 5 leave, 10 come at 20. February: 5 leave, 10 come at 40 (gross 50), and 2 are sold at 100.
static void Profitability()
{
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu, alis_fiat1) values ('KAR', 'Kâr', -1, "
        "-1, 7)");
    // Only the sale K gets a header. The other movements exist just to form the cost, and
    // HalfTypedInvoice later uses this header again.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values (0, '1', 'K', '120001', "
        "'2019-02-20', 2)");
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama, "
        "sthar_bgtip, fisno,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf)"
        " select 0, 1, 'KAR', 'J', '1', '120001', 'F', n, d::date, g, m, nf, bf from (values"
        " ('1', '2019-01-01', 'G', 10, 10, 10), ('2', '2019-01-02', 'C', 5, 99, 99), ('3', '2019-01-03', 'G', 10, 20, "
        "20),"
        " ('4', '2019-02-01', 'C', 5, 99, 99), ('5', '2019-02-02', 'G', 10, 40, 50), ('K', '2019-02-20', 'C', 2, 100, "
        "100),"
        " ('6', '2019-03-01', 'G', 10, 900, 900)) v(n, d, g, m, nf, bf)");
    // weighted 700/30; moving (10 x 250/15 + 400)/20; LIFO sold those at 40, FIFO those at 20; monthly (225 + 400)/25
    const char* costs[] = {"80,00", "100,00", "46,67", "56,67", "14,00", "80,00", "40,00", "50,00"};
    // The other costs in the table, again for two pieces: 80 is 2 x 40 and 100 is 2 x 50, the net
    // and gross price of the February purchase, and 14 is 2 x 7 from the stock card. The purchase
    // at 900 in March lies after the period and must not count in any of them.
    for (const auto& [program, column] : {std::pair{33, 5}, {34, 9}}) {
        TKarlilikForm& form = OpenReport<TKarlilikForm>(program);
        form.xTrh__1->SetDate(DateOf(2019, 2, 1));
        form.xTrh__2->SetDate(DateOf(2019, 2, 28));
        for (int method = 0; method < 8; method++) {
            form.Maliyet_tipi->SetItemIndex(method);
            const QString row = QString(costs[method]) + "|200,00";
            CHECK_ROWS(ReportRows(RunReport(form), {column, column + 1}), row, row);
        }
    }
    // A freight adds 3 to a piece of the last purchase, and takes 5 off a piece that was sold.
    Run("insert into tblhizmetmaliyetfistra (inckeyno, masinckeyno, dagitimtipi) values (1, 1, 0)");
    // The amounts hang on the keys of the two movements: 3 on purchase 5 and -5 on sale K.
    Run("insert into tblhizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar)"
        " select 1, inckeyno, 'E', case fisno when '5' then 3 else -5 end from tblsthar"
        " where stok_kodu = 'KAR' and fisno in ('5', 'K')");
    for (const auto& [program, column] : {std::pair{33, 5}, {34, 9}}) {
        TKarlilikForm& form = OpenReport<TKarlilikForm>(program);
        form.xTrh__1->SetDate(DateOf(2019, 2, 1));
        form.xTrh__2->SetDate(DateOf(2019, 2, 28));
        // With the extra costs two pieces cost 2 x (40 + 3) = 86 and bring 2 x (100 - 5) = 190.
        // With the box cleared the plain 80 and 200 come back.
        CHECK_ROWS(ReportRows(RunReport(form), {column, column + 1}), "86,00|190,00", "86,00|190,00");
        form.cbEkMaliyet->SetChecked(false);
        CHECK_ROWS(ReportRows(RunReport(form), {column, column + 1}), "80,00|200,00", "80,00|200,00");
    }
}

// Two pieces of that stock are ordered at 150; it last came at 900.
static void OrderProfitability()
{
    Run("insert into tblstsabitek (stok_kodu, tur) values ('KAR', 'M')");
    TSampleDocument order(afSSip);
    order.Head("S00000000000001");
    order.Line("KAR", 2, 150);
    CHECK(order.Save() || order.Tell());
    auto& form = OpenReport<TFatura_Siparis_Karlilik>(74);
    // Cost 2 x 900 = 1,800 against 2 x 150 = 300 leaves -1,500. The second row repeats the amounts
    // without a number.
    CHECK_ROWS(ReportRows(RunReport(form), {2, 5, 6, 7}), "S00000000000001|1.800,00|300,00|-1.500,00",
        "|1.800,00|300,00|-1.500,00");
    TSampleDocument toSupplier(afASip);
    toSupplier.Head("P00000000000001", "320001");
    toSupplier.Line("KAR", 3, 1000);
    CHECK(toSupplier.Save() || toSupplier.Tell());
    // Index 1 shows the orders to suppliers. Three pieces at 900 are 2,700 against 3,000 ordered,
    // and the difference is again the order less the cost.
    form.xBelgeTipi->SetItemIndex(1);
    CHECK_ROWS(ReportRows(RunReport(form), {2, 5, 6, 7}), "P00000000000001|2.700,00|3.000,00|300,00",
        "|2.700,00|3.000,00|300,00");
    form.xBelgeTipi->SetItemIndex(0);
    // The same form is used throughout, so the document type was set back first. A report without
    // matching lines still gives its two rows, with zeros.
    form.Tipi->SetItemIndex(0);  // it has no closed lines
    CHECK_ROWS(ReportRows(RunReport(form), {6}), "0,00", "0,00");
}

static void Lists()
{
    // The code holds an apostrophe, so the text typed into the field has to be quoted on its way
    // into the statement, or this search would break it.
    Run("insert into tblmasraf (mkod, aciklama) values ('M''1', 'Nakliye')");
    auto& centres = OpenReport<TMasrMerk_Tanim_Form>(41);
    centres.Masraf_kodu->SetText("M'1");
    CHECK_ROWS(ReportRows(RunReport(centres), {1, 3}), "M'1|Nakliye");

    auto& list = OpenReport<TFatura_irsaliye_izleme>(24);
    list.Event([&] { list.RaporBtn1->Click(); });
    // The total is the 2,185.00 and 399.00 VAT of the VAT summary added up.
    CHECK_ROWS(QStringList{list.FaturaListesi->Cells(6, 1)}, "2.584,00");
    QString viewed;
    // The double click opens a form that would wait for a user. This answer reads its number and
    // cancels it; if no form opens, the text stays empty and the check below fails.
    const TPreparedAnswers viewer({.Form = [&](TForm& form) {
        viewed = static_cast<TCustomEdit*>(form.FindComponent("Numara"))->Text();
        form.ModalResult = mrCancel;
        return true;
    }});
    list.FaturaListesi->DblClick();
    CHECK(viewed == u"A00000000000001");
}

// Today's may be in somebody's hands, and are not offered.
static void HalfTypedInvoice()
{
    const TPreparedAnswers user({.Form = [](TForm& form) {
        static_cast<TKorBitButton*>(form.FindComponent("Tamam"))->Click();
        return true;
    }});
    // The sale K from Profitability is marked as still being typed. A save time of tomorrow must
    // keep it off the list, and one in 2019 must bring it on.
    Run("update tblfatuirs set update_kodu = 'Y', kayittarihi = now() + interval '1 day' where fatirs_no = 'K'");
    CHECK(!ShowFaturaOnayReh(afSFat));
    Run("update tblfatuirs set kayittarihi = '2019-02-20' where fatirs_no = 'K'");
    // The empty default makes a declined dialog fail the check instead of reading an empty
    // optional. K is a sale, so the list for purchase invoices below has nothing to offer.
    CHECK(ShowFaturaOnayReh(afSFat).value_or(TChosenDocument()).number == u"K");
    CHECK(!ShowFaturaOnayReh(afAFat));
}

static void SpecialCode()
{
    auto* form = TForm::New<TOzelKod1Form>(nullptr);
    form->Show();
    form->ozelkod->SetText("Q");
    // Setting the text moves no focus, so the event for leaving the field is raised by hand before
    // saving. No price is chosen here: the stored 1 has to come from the form.
    form->ozelkod->DoExit();
    form->btnKaydet->Click();
    Expect("first price", "select hangifiyat::text from ozelkod1 where ozelkod = 'Q'", "1");
    CHECK(form->HANGIFIYAT->Items[0] == u"1");
    form->Free();
}

// Ten pieces went at 100 less 10 % and 5 %, and cost 110 now. A second user with the same list makes nothing. The cost
// of what is left stays, though the customer sold some of it.
static void PriceDifferences()
{
    // This purchase gives the stock a moving cost to compare before and after. It is deleted at
    // the end so that later tests do not count it.
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_ftirsip, sthar_htur, sthar_aciklama, fisno,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf)"
        " values (0, 1, 'STK-001', '2', 'J', '120001', 'ALIS', current_date, 'G', 1000, 60, 60)");
    const auto cost = [] {
        return TStockCosts({.stock = "STK-001"}).Cost(TCostMethod::Moving, QDate::currentDate()).price;
    };
    const double before = cost();
    // Goods other than STK-001 get the price 0, so that only this one can have risen. The 110
    // stays in force for the tests after this one, which therefore depend on it.
    Run("update tblstsabit set satis_fiat1 = case stok_kodu when 'STK-001' then 110 else 0 end");
    Run("update tblstokfiat set fiyat1 = case stokkodu when 'STK-001' then 110 else 0 end");
    const QDateTime today = QDate::currentDate().startOfDay();
    TFiyatFarkiSecenekleri options{.Tarih = today, .FiyatTarihi = today, .Numara = "F00000000000001"};
    // The range takes in the sale A00000000000001 and also the F numbers made below, but not the
    // waybill under I.
    options.ranges.push_back({"FATIRS_NO", "A", "G"});
    const auto sources = PriceDifferenceSources(options);
    CHECK(sources.size() == 1);
    // Customers who take e-invoices are listed apart, but where numbers are not checked nobody can choose them.
    Run("create temp table registered as select * from tblefatprm");
    // The temporary table holds the rows as they were, and the settings are put back from it
    // further down. The cached query has to be refreshed after both changes.
    Run("update tblefatprm set efatenteg = 'E'");
    Run("insert into tblefatcari (identifier, alias, tarih) select vergi_numarasi, 'pk', '2020-01-01' from tblcasabit"
        " where cari_kod = '120001' and vergi_numarasi not in (select identifier from tblefatcari)");
    RefreshParamQuery(PRM_EFAT);
    CHECK(PriceDifferenceSources(options).empty());
    WriteSetting("EFATURA", "NUMARAKONTROLYAPMA", NeededSession().State().DatabaseName);
    CHECK(PriceDifferenceSources(options).size() == 1);
    RemoveSetting("EFATURA", "NUMARAKONTROLYAPMA");
    Run("update tblefatprm p set efatenteg = r.efatenteg from registered r where r.sube_kodu = p.sube_kodu");
    RefreshParamQuery(PRM_EFAT);
    CHECK_ROWS(QStringList{MakePriceDifferences(options, sources).at(0).failure}, "");
    // After both discounts 100 becomes 85.50 and 110 becomes 94.05. The 8.55 between them, times
    // ten pieces, is 85.50, and 102.60 with 20 % VAT.
    Expect("posted", "select round(borc, 2)::text from cahar where ent_ref_key like '011F%'", "102.60");
    CHECK(PriceDifferenceSources(options).empty());
    options.Numara = "F00000000000002";
    // This list was read before the first document was made, so the sale still stands in it.
    // Making the differences must check again and fail, and the count below proves that nothing
    // was stored.
    CHECK(!MakePriceDifferences(options, sources).at(0).failure.isEmpty());
    Expect("once", "select count(*) from fatuirs where fatirs_no like 'F%'", "1");
    // The difference bills money and no pieces, so the moving cost has to be what it was.
    CHECK(before > 0 && std::abs(cost() - before) < 1e-9);
    Run("delete from tblsthar where fisno = 'ALIS'");
}

// Ten went at 100 and four came back: ten lira more for each of the other six are 72 with VAT. Whoever cancels that
// document may bill it again, whatever number the sale has by then.
static void PriceDifferenceAgain()
{
    TSampleDocument sale;
    sale.Head("R00000000000001");
    // The sale has a code of its own. While a difference exists the stored code is F, and
    // cancelling the difference must bring this Z back.
    sale.fat.Ust.Kod2 = 'Z';
    sale.Line("STK-001", 10, 100);
    CHECK(sale.Save() || sale.Tell());
    TSampleDocument back(afAFat);
    back.Head("R00000000000002");
    back.fat.Ust.Tipi = ftIade;
    back.Line("STK-001", 4, 100);
    TGnlKalem& line = *back.fat.FGnlKalemler.KlmList().back();
    // The return names the sale it belongs to; this link is what brings the ten pieces down to
    // six.
    line.KalemDetay.IadeFaturaNo = "R00000000000001";
    line.STra_IAF = 40;
    CHECK(back.Save() || back.Tell());

    TFiyatFarkiSecenekleri options{.Tarih = Today(), .FiyatTarihi = Today(), .Numara = "T00000000000001"};
    options.ranges.push_back({"FATIRS_NO", "R", "S"});
    // In the first round the sale keeps its number, in the second it is renamed after the
    // difference was made. Both rounds begin with the sale under its old number and unbilled.
    for (const char* number : {"R00000000000001", "R00000000000009"}) {
        // Six pieces with a rise of 10 are 60, and 72 with 20 % VAT.
        const auto documents = MakePriceDifferences(options, PriceDifferenceSources(options));
        CHECK(documents.size() == 1 && documents[0].failure.isEmpty());
        Expect(
            "what was kept", "select trim_scale(geneltoplam) from fatuirs where fatirs_no = 'T00000000000001'", "72");
        Expect("its mark", "select kod2 from fatuirs where fatirs_no = 'R00000000000001'", "F");
        TSampleDocument billed;
        TKeyChange change{.number = number};
        // The key is changed only when the number differs, so the first round skips it through the
        // short circuit.
        CHECK(billed.Load("R00000000000001")
            && (billed.fat.Ust.FatIrs_No == change.number || ChangeDocumentKey(billed.fat, change)));
        // Loading gives the document its own code although the table holds F, so saving a loaded
        // sale cannot take the mark for its code.
        CHECK(billed.fat.Ust.Kod2 == 'Z');  // its own
        Expect("its mark stays", Sql("select kod2 from fatuirs where fatirs_no = %1", number), "F");
        // The agreed price is now 100 x 1.1 = 110. A return at 111 must be refused and the one at
        // 110 saved; the refused one comes first, while the six pieces are still open.
        for (const double price : {111, 110}) {  // the others may come back at what they cost by now
            TSampleDocument rest(afAFat);
            rest.Head("R00000000000003");
            rest.fat.Ust.Tipi = ftIade;
            rest.Line("STK-001", 6, price);
            TGnlKalem& goods = *rest.fat.FGnlKalemler.KlmList().back();
            goods.KalemDetay.IadeFaturaNo = number;
            goods.STra_IAF = 40;
            TGnlKalem sold = *billed.fat.FGnlKalemler.IlkKalem();
            sold.STra_FATIRSNO = number;
            CHECK(std::abs(PriceChangeSince(rest.fat, sold) - 1.1) < 1e-9);
            bool saved = false;
            // A refusal leaves saved false, because the assignment is never reached.
            Refusal([&] { saved = rest.Save(); });
            CHECK(saved == (price == 110));
            for (const char* kept :
                {number, "T00000000000001"}) {  // the difference keeps the sale, the return the difference
                TSampleDocument document;
                // While the return exists, neither the sale nor the difference may be cancelled.
                CHECK(!saved || (document.Load(kept) && !document.fat.Iptal(nullptr, true, false, true, fiFromDorbex)));
            }
            // The return goes first, which frees the difference to be cancelled after the loop.
            CHECK(!saved || rest.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
        }
        TSampleDocument made;
        CHECK(made.Load("T00000000000001") && made.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
        Expect("its code", Sql("select kod2 from fatuirs where fatirs_no = %1", number), "Z");
    }
    // The return R00000000000002 is of this kind and in the range, yet a return must not be
    // offered as a source.
    options.Altfat = afAFat;
    CHECK(PriceDifferenceSources(options).empty());
}

// Ten lira off each piece stay ten: the whole rise is billed.
static void PriceDifferenceBesideAmount()
{
    TSampleDocument sale;
    sale.Head("Q00000000000001");
    sale.Line("STK-001", 10, 100);
    TGnlKalem& line = *sale.fat.FGnlKalemler.KlmList().back();
    line.Isk_Flag = itTutar;
    line.STra_SatIsk = 10;
    CHECK(sale.Save() || sale.Tell());
    TFiyatFarkiSecenekleri options{.Tarih = Today(), .FiyatTarihi = Today(), .Numara = "U00000000000001"};
    options.ranges.push_back({"FATIRS_NO", "Q", "R"});
    CHECK(MakePriceDifferences(options, PriceDifferenceSources(options)).size() == 1);
    // The sale is 10 x (100 - 10) = 900, or 1,080 with VAT, and the difference 10 x 10 = 100, or
    // 120. Had the ten lira been taken as 10 %, only 108 would be billed.
    Expect("ten at ten more",
        "select string_agg(trim_scale(geneltoplam)::text, ' ' order by fatirs_no) from fatuirs where fatirs_no in"
        " ('Q00000000000001', 'U00000000000001')",
        "1080 120");
}

// Two and a half dollars stay, whatever lists ask in lira: those may have been worth more on the day of the sale.
static void PriceDifferenceInDollars()
{
    // The old rates of the day are deleted first, so that exactly one rate of 40 is in force. At
    // that rate 2.50 dollars are 100 lira, below the list price of 110, and still nothing may be
    // billed.
    Run("update tblcasabit set doviz_tipi = 1 where cari_kod = '120002';"
        "delete from doviz where tarih = current_date;"
        "insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values (current_date, 1, 40, 40, "
        "40, 40)");
    TSampleDocument sale;
    sale.Head("Z00000000000001", "120002");
    sale.Line("STK-001", 10, 100);
    TGnlKalem& line = *sale.fat.FGnlKalemler.KlmList().back();
    line.STra_DOVTIP = 1;
    line.STra_DOVFIAT = 2.5;
    CHECK(sale.Save() || sale.Tell());
    TFiyatFarkiSecenekleri options{.Tarih = Today(), .FiyatTarihi = Today(), .Numara = "Y00000000000001"};
    options.ranges.push_back({"FATIRS_NO", "Z", "ZZ"});
    MakePriceDifferences(options, PriceDifferenceSources(options));
    Expect("nothing is billed", "select count(*) from fatuirs where fatirs_no like 'Y%'", "0");
}

// Ten pieces cost 110 now. With the first invoice he owes what he would for ten at that price, and gets as much for
// those that come back.
static void PriceDifferenceWithSpecialTax()
{
    // The bands are triples of from, to and percent. The totals are the document and then its
    // difference, both with 20 % VAT. In the third case 10 x 100 x 1.1 x 1.2 is 1,320; at 110 the
    // higher band gives 10 x 110 x 1.2 x 1.2 = 1,584, so 264 are billed. In the last, 120 less 10
    // % is 108, which makes 1,620, while 110 gives 99 and 1,485, a difference of 135.
    const struct {
        const char *what, *code, *bands;
        double amount, price;
        bool vatIncluded;
        const char* totals;
        TAltFat kind = afSFat;
        double discount = 0;
    } cases[] = {
        {"70 lira a piece, as before", "", "", 70, 100, false, "2040 120"},
        {"25 %", "Z", "0 1000000 25", 0, 100, false, "1500 150"},
        {"10 %, and 20 % above 105", "Z", "0 105 10 105.01 1000000 20", 0, 100, false, "1320 264"},
        {"25 %, with VAT in the price", "Z", "0 1000000 25", 0, 100, true, "1000 100"},
        {"25 %, which the customer bills back", "Z", "0 1000000 25", 0, 120, false, "1800 150"},
        {"30 lira in the cost, billed back", "", "", 30, 120, false, "1800 120", afAFat},
        {"25 % in the cost, billed back", "Z", "0 1000000 25", 0, 120, false, "1800 150", afAFat},
        {"25 % of what a discount has left", "Z", "0 1000000 25", 0, 120, false, "1620 135", afAFat, 10},
    };
    // Sales take the new price from the sales list, purchases from this price on the card, so both
    // are now 110. The parameter is set back after the loop.
    Run("update tblafatuprm set c_yedek13 = 'E'; update tblstsabit set alis_fiat1 = 110 where stok_kodu = 'STK-001'");
    RefreshFatParams();
    for (int n = 0; const auto& c : cases) {
        // Source and difference share their digits and differ in the letter. N sorts before O,
        // which gives the order of the two totals in the query.
        const QString sold = QString("N%1").arg(++n, 14, 10, QChar('0')), made = QString(sold).replace('N', 'O');
        TSampleDocument sale(c.kind), back(c.kind == afSFat ? afAFat : afSFat);
        sale.Head(sold.toUtf8(), c.kind == afSFat ? "120001" : "320001");
        back.Head("B1", c.kind == afSFat ? "120001" : "320001");
        sale.fat.Ust.KDV_Dahilmi = c.vatIncluded;
        sale.Line("STK-001", 10, c.price);
        TGnlKalem& line = *sale.fat.FGnlKalemler.KlmList().back();
        line.OtvFlag = c.kind == afSFat ? 1 : 2;
        line.Otvtut = c.amount;
        line.OTVKod = c.code;
        line.OtvDilimleri = c.bands;
        line.STra_SatIsk = c.discount;
        CHECK(sale.Save() || sale.Tell());
        TSampleDocument stored(c.kind);
        CHECK(stored.Load(sold.toUtf8()));
        // For purchases the difference is also calculated directly, with and without net, and must
        // agree with the second total once VAT is added. Net is left out where there is a
        // discount.
        for (const bool net : {false, true})  // from the purchase itself
            if (c.kind == afAFat && !(net && c.discount != 0)) {
                const double more = TDifferences(stored.fat, {InPrice, net, Today(), true}).Rows.at(0).difference;
                CHECK_ROWS(QStringList{QString::number(more * 1.2)}, QString(c.totals).section(' ', 1));
            }
        // FiyatArtis is set where the document's price of 120 lies above today's 110, and left off
        // where 100 lies below it.
        TFiyatFarkiSecenekleri options{
            .Altfat = c.kind, .FiyatArtis = c.price > 110, .Tarih = Today(), .FiyatTarihi = Today(), .Numara = made};
        options.ranges.push_back({"FATIRS_NO", sold, sold});
        CHECK(MakePriceDifferences(options, PriceDifferenceSources(options)).size() == 1);
        Expect(c.what,
            Sql("select string_agg(trim_scale(geneltoplam)::text, ' ' order by fatirs_no) from fatuirs"
                " where fatirs_no in %1",
                QStringList{sold, made}),
            c.totals);
        TGnlKalem first = *sale.fat.FGnlKalemler.IlkKalem();
        first.STra_FATIRSNO = sold;
        // The special tax must not enter the ratio: 100 gives 1.1 and 120 gives about 0.917,
        // whatever the tax.
        CHECK(std::abs(PriceChangeSince(back.fat, first) - 110 / c.price) < 1e-9);
    }
    Run("update tblafatuprm set c_yedek13 = 'H'");
    RefreshFatParams();
}

// A waybill and its difference are billed in their turn.
static void PriceDifferenceOfWaybill()
{
    // W1 is the waybill with ten pieces at 100, and W2 is its difference of 200. The two invoices
    // under V bill them in turn, and the statements below tie the four together as billing would.
    TSampleDocument sale, difference, went, aside, back(afAFat);
    went.Head("W1");
    went.Line("STK-001", 10, 100);
    aside.Head("W2");
    aside.Line("STK-001", 1, 200);
    sale.Head("V00000000000001");
    sale.Line("STK-001", 10, 100);
    difference.Head("V00000000000002");
    difference.Line("STK-001", 1, 200);
    back.Head("V00000000000003");
    CHECK(went.Save() && aside.Save() && difference.Save() && sale.Save());
    // The invoice of the difference has no pieces in sthar_gcmik and its ten in sthar_gcmik2. W1
    // is stored short and W2 padded to 15 characters, so the way from one to the other has to work
    // with both forms.
    Run("update tblsthar set irsaliye_no = 'W1' where fisno = 'V00000000000001';"
        "update tblsthar set sthar_ftirsip = 'A', fisno = 'W1', irsaliye_no = 'V00000000000001' where fisno like '%W1';"
        "update tblsthar set irsaliye_no = 'W2', ekalan = stok_kodu, ekalan1 = 'W1', sthar_gcmik = 0, sthar_gcmik2 = 10"
        " where fisno = 'V00000000000002';"
        "update tblsthar set sthar_ftirsip = 'A', irsaliye_no = 'V00000000000002' where fisno like '%W2';"
        "update tblsthar set irsaliye_no = lpad('W2', 15, '0') where irsaliye_no = 'W2';"
        "insert into tblfiyfarkmas (sube_kodu, ftirsip, fatirs_no, cari_kodu, farkftirsip, farkfatno)"
        " values (0, '3', 'W1', '120001', '3', lpad('W2', 15, '0'))");
    TGnlKalem sold = *sale.fat.FGnlKalemler.IlkKalem();
    sold.STra_FATIRSNO = "V00000000000001";
    // The invoice bills 10 x 100 = 1,000 and the difference 200 more, so a piece has come to 1,200
    // / 1,000 = 1.2 of its price.
    CHECK(std::abs(PriceChangeSince(back.fat, sold) - 1.2) < 1e-9);
    // in dollars alike, in which a line without pieces is stored below 0
    Run("update tblsthar set sthar_dovtip = 1, sthar_dovfiat = 2.5 where fisno = 'V00000000000001';"
        "update tblsthar set sthar_dovtip = 1, sthar_dovfiat = -5, sthar_nf = -200 where fisno = 'V00000000000002'");
    // Ten pieces at 2.50 are 25 dollars, and the -5 counts as 5 more: 30 / 25 is again 1.2. Taken
    // with its sign it would give 0.8.
    CHECK(std::abs(PriceChangeSince(back.fat, sold) - 1.2) < 1e-9);
}

// Four of ten went at 100, the others at what all cost by now.
static void PriceDifferenceOfSecondLine()
{
    TSampleDocument sale, back(afAFat);
    sale.Head("X00000000000001");
    sale.Line("STK-001", 6, 110);
    sale.Line("STK-001", 4, 100);
    back.Head("X00000000000003");
    CHECK(sale.Save() || sale.Tell());
    TFiyatFarkiSecenekleri options{.Tarih = Today(), .FiyatTarihi = Today(), .Numara = "X00000000000002"};
    options.ranges.push_back({"FATIRS_NO", "X", "Y"});
    CHECK(MakePriceDifferences(options, PriceDifferenceSources(options)).size() == 1);
    std::vector<TGnlKalem> sold;
    // Each line is copied and only the copy gets the invoice number, so the sale itself stays as
    // it was saved.
    for (const TGnlKalemPtr& line : sale.fat.FGnlKalemler.KlmList())
        sold.emplace_back(*line).STra_FATIRSNO = "X00000000000001";
    // Only lines whose price has changed are in the result. The first line was sold at 110
    // already, so the one entry is that of the second, 110 / 100.
    const QHash<int, double> changes = PriceChangesSince(back.fat, sold);
    CHECK(changes.size() == 1 && std::abs(changes.value(sold[1].IncKeyNo) - 1.1) < 1e-9);
}

// Three parcels were sold at 100. Ten more were billed for each since, so that one comes back at 110: two lamps for a
// quarter of it, and three chairs.
static void PriceDifferenceOfParcel(const db::TestDatabase& database)
{
    AddParcel(database.login());
    // The price row of STK-001 serves as a pattern: all its columns are kept except the stock code
    // and the first price.
    Run("insert into tblstokfiat select (jsonb_populate_record(f,'{\"stokkodu\":\"KOLI\",\"fiyat1\":110}')).*"
        " from tblstokfiat f where stokkodu = 'STK-001' limit 1");
    NeededSession().ParamDoldur();
    // Adds parcels to a document and saves it. The type has to be set before the call, because
    // only a return gets the number of the sale and the amount of 350 that go with it.
    const auto add = [](TSampleDocument& document, double count, double price) {
        TGnlKalem parcel;
        CHECK(document.fat.KalemBulVeGetir("KOLI", 1, true, parcel, nullptr));
        parcel.STra_GCMIK2 = count;
        parcel.STra_BF = parcel.Yed_Bf = price;
        parcel.DEPO_KODU = 1;
        parcel.STra_IAF = document.fat.Ust.Tipi == ftIade ? 350 : 0;
        parcel.KalemDetay.IadeFaturaNo = document.fat.Ust.Tipi == ftIade ? "P00000000000001" : "";
        document.fat.Parcels.KarmaKoliIsle(parcel, true, afSSip);
        CHECK(document.Save() || document.Tell());
    };
    TSampleDocument sale, back(afAFat);
    sale.Head("P00000000000001");
    add(sale, 3, 100);
    TFiyatFarkiSecenekleri options{.Tarih = Today(), .FiyatTarihi = Today(), .Numara = "P00000000000002"};
    options.ranges.push_back({"FATIRS_NO", "P", "Q"});
    CHECK(MakePriceDifferences(options, PriceDifferenceSources(options)).at(0).failure.isEmpty());
    // Three parcels at 10 more are 30: a quarter for the lamps is 7.50, and the chairs get 22.50.
    // The 0 after each amount shows that the line belongs to no parcel.
    Expect("a difference holds no parcel",
        "select string_agg(trim_scale(sthar_bf) || ' ' || l_yedek9, ', ' order by sira) from sthar where fisno ="
        " 'P00000000000002'",
        "7.5 0, 22.5 0");
    const int key = sale.fat.FGnlKalemler.IlkKalem()->IncKeyNo;
    back.Head("P00000000000003");
    back.fat.Ust.Tipi = ftIade;
    // The agreed price is what was paid plus what was billed since, 100 + 10, before the return
    // has any line.
    CHECK(std::abs(AgreedParcel(back.fat, afSFat, key).lines.at(0).STra_BF - 110) < 1e-9);
    add(back, 1, 110);
    // One parcel at 110 splits into 27.50 for two lamps, 13.75 each, and 82.50 for three chairs,
    // 27.50 each.
    Expect("what it held",
        "select string_agg(trim_scale(sthar_gcmik) || ' at ' || trim_scale(sthar_bf), ', ' order by sira) from sthar"
        " where fisno = 'P00000000000003' and l_yedek9 > 0",
        "2 at 13.75, 3 at 27.5");
    // Parcels are switched off again and the parameters reloaded, so that the tests after this one
    // run without them.
    Run("update tblparam set karma_koli = 'H'");
    NeededSession().ParamDoldur();
}

// Twelve lira more on a price that includes VAT are twelve lira more to pay. The form does it, whatever the lines.
// Buyers without a card have documents of their own: however many there are, each is read once.
static void PriceDifferencesOfStrangers()
{
    for (const char* number : {"Y00000000000001", "Y00000000000002", "Y00000000000003"}) {
        TSampleDocument source;
        source.Head(number);
        source.Line("STK-001", 1, 100);
        CHECK(source.Save() || source.Tell());
    }
    // The three sales get the same customer code, so only their numbers can still tell them apart.
    Run("update tblfatuirs set cari_kodu = '000000000000000' where fatirs_no like 'Y%';"
        "update tblsthar set sthar_aciklama = '000000000000000' where fisno like 'Y%'");
    // A trial stores no document: the same number serves for the trials in the next test and is
    // then saved there by the form.
    TFiyatFarkiSecenekleri trial{
        .RaporAmacli = true, .Tarih = Today(), .FiyatTarihi = Today(), .Numara = "H00000000000001"};
    trial.ranges.push_back({"FATIRS_NO", "Y", "Z"});
    int read = 0;
    // The callback is called for each document read. Three sales must give three documents and
    // three calls; reading all documents of the shared code for each sale would give more.
    CHECK(MakePriceDifferences(trial, PriceDifferenceSources(trial), [&](const QString&) { read++; }).size() == 3);
    CHECK(read == 3);
    Run("delete from tblfatuirs where fatirs_no like 'Y%'; delete from tblsthar where fisno like 'Y%'");
}

static void PriceDifferenceForm()
{
    // With VAT the price rises from 120 to 132, which is 110 plus 20 %.
    Run("update tblstokfiat set fiyat1 = 132 where stokkodu = 'STK-001'");
    std::vector<size_t> reads;
    for (const auto& [number, lines] : {std::pair{"G00000000000001", 2}, {"G00000000000002", 20}}) {
        TSampleDocument source;
        source.Head(number);
        source.fat.Ust.KDV_Dahilmi = true;
        for (int i = 0; i < lines; i++)
            source.Line("STK-001", 1, 120);
        CHECK(source.Save() || source.Tell());
        TFiyatFarkiSecenekleri trial{
            .RaporAmacli = true, .Tarih = Today(), .FiyatTarihi = Today(), .Numara = "H00000000000001"};
        trial.ranges.push_back({"FATIRS_NO", number, number});
        // The counting starts after the sale is saved, so only reading the sources and making the
        // difference are counted.
        const db::ServerCalls heard;
        CHECK(int(MakePriceDifferences(trial, PriceDifferenceSources(trial)).at(0).lines.size()) == lines);
        reads.push_back(heard.texts.size());
    }
    // Twenty lines must not take more calls to the server than two, so nothing may be asked line
    // by line.
    CHECK(reads[1] <= reads[0]);

    // The official number and the short form "g2" both have to end as the full document number.
    // The tab leaves the field, and the second field must then follow the first.
    Run("update tblfatuirs set gib_fatirs_no = 'GIB2026000000007' where fatirs_no = 'G00000000000002'");
    auto* form = TForm::New<TFiyatFarkiOlusturma>(nullptr);
    for (const char* typed : {"GIB2026000000007\t", "g2\t"}) {
        form->FocusControl(form->edtNo1);
        form->edtNo1->SelectAll();
        form->Type(typed);
        CHECK(form->edtNo1->Text() == "G00000000000002" && form->edtNo2->Text() == form->edtNo1->Text());
    }
    // A start of G with an open end takes in both sales.
    form->edtNo2->SetText({});
    form->edtNo1->SetText("G");
    form->Numara->SetText("H00000000000001");
    // The buttons are clicked one after another, each as an event of the form, to lead from the
    // restriction to the saved document.
    for (TKorBitButton* button : {&*form->TamamBtn, &*form->btnTumu, &*form->BitBtn1})
        form->Event([&] { button->Click(); });
    // The 2 + 20 lines bring 12 lira each, 264 in all. VAT is already in the price and must not be
    // added again.
    Expect("22 lines", "select round(geneltoplam, 2)::text from fatuirs where fatirs_no = 'H00000000000001'", "264.00");
    Expect("marked", "select count(*) from fatuirs where fatirs_no like 'G%' and kod2 = 'F'", "2");
    form->Free();
    // Only the rows of the new document are looked at, because earlier tests changed postings by
    // hand and may have left rows of their own.
    CHECK_ROWS(ReportRows(RunReport(OpenReport<TOnSorguForm>(37)), {2}).filter("H0"));
}

static void DefaultSeries()
{
    // The Z belongs to branch 1 and must not show up in the form, which works for the branch of
    // the session.
    Run("insert into tblfatuseri (sube_kodu, tip, defseri) values (1, '0', 'Z')");
    for (const char* series : {"A", "B"}) {
        auto* form = TForm::New<TfrmSeriDuzenleme>(nullptr);
        CHECK(form->neSatFat->Text() != u"Z");
        form->neSatFat->SetText(series);
        form->btnTamam->Click();
    }
    // Saving twice has to replace the A with B in one row and leave the other branch alone; a
    // second row would give three letters.
    Expect("by branch", "select string_agg(defseri, '' order by sube_kodu) from tblfatuseri where tip = '0'", "BZ");
}

static void DiscountProcedure()
{
    // The procedure leaves a row behind as its trace. The form has to find its name in the setting
    // and call it once.
    RunAsProgram("create procedure yansit() language sql as $$ insert into tblmasraf (mkod) values ('YANSIDI') $$");
    WriteSetting("FATURA", "ISKONTO_YANSITMA_PROSEDURU", "yansit");
    TForm::New<TfrmIskYansit>(nullptr)->btnTamam->Click();
    Expect("it ran", "select count(*) from masraf where mkod = 'YANSIDI'", "1");
}

static void SeriesAndCounters()
{
    auto* counters = TForm::New<TSeriNoDuzFrm>(nullptr);
    // The second number has to replace the first in the same counter.
    for (const char* number : {"5", "70"}) {
        counters->FocusControl(counters->Numara);
        counters->Numara->SetText(number);
        counters->btnTamam->Click();
        Expect("counter", "select artan from serinum where baslangic = '0'", number);
    }
    counters->Free();
}

// The order matters, because the tests share one database: SaveDocuments feeds the first checks,
// Profitability creates the stock and the sale used by the next ones, and PriceDifferences sets
// the price of 110. The exit code is the number of failures, so 0 means that all passed.
int main()
{
    // Output is buffered by line, so that what was printed before a crash can still be seen.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    // The scope is declared after the session and the database, so it ends before them.
    const SessionScope inForce(session.get());
    SaveDocuments();
    VatSummary();
    CorrectedWhereTheLedgerReverses();
    Audits();
    Profitability();
    OrderProfitability();
    Lists();
    HalfTypedInvoice();
    SpecialCode();
    PriceDifferences();
    PriceDifferenceAgain();
    PriceDifferenceBesideAmount();
    PriceDifferenceInDollars();
    PriceDifferenceWithSpecialTax();
    PriceDifferenceOfWaybill();
    PriceDifferenceOfSecondLine();
    PriceDifferenceOfParcel(database);
    PriceDifferencesOfStrangers();
    PriceDifferenceForm();
    SeriesAndCounters();
    DefaultSeries();
    DiscountProcedure();
    TFaturaMainForm::End(*session);
    return failures;
}
