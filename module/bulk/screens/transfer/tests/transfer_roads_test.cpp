// Invoices go through a file into the other company; they are cancelled in bulk, and come back from the archive.
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/bulk/screens/deleted/archive_settings_form.h"
#include "module/bulk/screens/transfer/transfer_forms.h"
#include "module/core/settings/param_rows.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/stock/serials/serial_records.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include <QTemporaryDir>

// Puts the books into one line: the totals of finished documents in ascending order, the sum of
// debits, and the quantity that went out. Unfinished documents are left out of the first part
// only. Without any finished document the whole value is null.
static const QString kBooks =
    "select (select string_agg(trim_scale(geneltoplam)::text, ' ' order by geneltoplam) from tblfatuirs"
    " where update_kodu is null) || '|' || (select trim_scale(sum(borc)) from tblcahar)"
    " || '|' || (select trim_scale(sum(sthar_gcmik)) from tblsthar where sthar_gckod = 'C')";

// The second invoice is 3 pieces at 10 with 20 percent VAT, which is 36. The sample's own lines
// make up 2584 and 19 of the 22 pieces.
static void SaveInvoices()
{
    TSampleDocument first, second;
    first.First();
    first.Head("A00000000000001", "120100");
    first.fat.Ust.ExternalRefId = "TIHR";  // as bulk invoicing marks an export
    CHECK(first.Save() || first.Tell());
    second.Head("A00000000000002", "120100");
    second.Line("STK-001", 3, 10);
    CHECK(second.Save() || second.Tell());
    Expect("saved", kBooks, "36 2584|2620|22");
}

// Exports both invoices through the form, imports them in the partner company under new numbers,
// and imports the same file again after one of them was cancelled there.
static void ThroughAFile(TTwoCompanies& companies, TMenuUser& user, const QString& file)
{
    auto& form = user.Open<TfrmFatImportExport>(141);
    form.edtExpFilePath->SetText(file);
    // Takes away the limit on dates, so the list doesn't depend on the day of the test.
    form.Invoices->dtBasTar.SetDates({});

    // By the number that the customer reads on his e-invoice, too. An unknown one ends a range like its neighbours.
    Database().run("update tblfatuirs set gib_fatirs_no='GIB2026000000123' where fatirs_no='A00000000000002'");
    TCodeRangeFields& numbers = form.Invoices->edtFatNo;
    // The first is found, in small letters too, and replaced by the invoice's own number. The
    // second is unknown: its year drops out and the rest is padded to 15 characters, from
    // GIB2026000000999 to GIB000000000999. The third is taken as it is.
    for (const auto& [typed, number] : {std::pair{"gib2026000000123\t", "A00000000000002"},
             {"GIB2026000000999\t", "GIB000000000999"}, {"A00000000000001\t", "A00000000000001"}}) {
        form.FocusControl(numbers.From);
        numbers.From->SelectAll();
        form.Type(typed);
        CHECK(numbers.From->Text() == number);
    }
    // The last number typed would otherwise still limit the list as the start of the range.
    numbers.From->SetText({});
    // The order counts: fetch, tick, then run on what is ticked.
    for (auto* button : {&form.Invoices->btnKayitGetir, &form.Invoices->btnSelectAll, &form.Invoices->btnRun})
        form.Click(**button);
    CHECK(form.memExport->Text().contains(" 2 belge"));
    form.Close();
    // Everything in here runs in the other company's session and database.
    companies.InPartner([&] {
        auto& there = user.Open<TfrmFatImportExport>(141);
        there.pcImportExport->SetActivePage(there.tsImport);
        there.edtImportEdit->SetText(file);
        // The import asks for a series for the new numbers. B turns A00000000000002 into
        // B00000000000002.
        user.inDialog = [](TForm& series) { series.Type("B\n"); };
        for (auto* button : {&there.btnImpKayitGetir, &there.btnImpSelectAll, &there.btnImpDosyaKaydet})
            there.Click(**button);
        CHECK(there.ImportMan.FaturaImportList[1]->KorvanBelgeNo == "B00000000000002");
        // The import has taken away the ticks, so a second click must not book anything twice. The
        // unchanged figures prove it.
        there.Click(*there.btnImpDosyaKaydet);  // nothing is chosen any more
        Expect("imported", kBooks, "36 2584|2620|22");

        // Again: one of them was cancelled meanwhile.
        TSampleDocument cancelled;
        // Cancelling the second one makes it importable again, while the first is still there.
        CHECK(cancelled.Load("B00000000000002") && cancelled.fat.Iptal(nullptr, false, false, true, fiFromDorbex));
        there.Click(*there.btnImpKayitGetir);
        // Reading the file again finds the first invoice by what is in the books, with the number
        // it got, and shows the second as waiting.
        CHECK(there.ImportMan.FaturaImportList[0]->KorvanBelgeNo == "B00000000000001"
            && there.ImportMan.FaturaImportList[0]->StatusFlag == ieAktarildi
            && there.ImportMan.FaturaImportList[1]->StatusFlag == ieBeklemede);
        // Everything is ticked, also the one that is already there. The program asks once about
        // it, and No means that only the other is imported.
        int questions = 0;
        TAnswers justTheRest = TAnswers::Mine();
        justTheRest.Question = [&](const QString&, int) { return questions++, int(mrNo); };
        // In force until the end of this block, so later questions get the usual answers again.
        const TPreparedAnswers answers(justTheRest);
        there.Click(*there.btnImpSelectAll);
        there.Click(*there.btnImpDosyaKaydet);
        CHECK(questions == 1);
        // One time 36 and one time 2584: a repeated import of the first would show here.
        Expect("just the rest", kBooks, "36 2584|2620|22");
        there.Close();
        ProcessMessages();
        // The partner's session has to be cleared of its document form before InPartner leaves it.
        TFaturaMainForm::End(NeededSession());
    });
}

// Files that can't be read are refused as a whole, while a readable file with a wrong value is
// refused document by document with a status. Neither may leave anything in the books.
static void HostileFiles(const QString& file)
{
    const QByteArray good = ReadWholeFile(file);
    TImportFatManager manager;
    // Half a file, the start of a ZIP archive, brackets nested a hundred thousand deep, and an
    // empty object. Each must end in an ordinary warning.
    for (const QByteArray& text :
        {good.left(good.size() / 2), QByteArray("PK\3\4"), QByteArray(100'000, '['), QByteArray("{}")}) {
        WriteWholeFile(file, text);
        CHECK_RAISES(EKorvanWarning, manager.DosyaAl(file));
    }
    // Each case is a piece of the good file, its replacement and the status that must follow.
    // Where a value is to be displaced, the new text ends in a key such as "y":, which takes up
    // the old value and keeps the JSON well formed.
    const std::tuple<const char*, const char*, TExportImportStatus> cases[] = {{"120100", "12'001", ieCariBulunamadi},
        {R"("Cari_Kod2":"")", R"("Cari_Kod2":"QQ")", ieCariBulunamadi},
        {"STK-001", "x'; drop table tblsthar; --", ieHatali}, {R"("TopDepo":0)", R"("TopDepo":77)", ieDepoKoduTanimsiz},
        {R"("TopDepo":0)", R"("TopDepo":{})", ieHatali},
        {R"("Pla_Kodu":"")", R"("Pla_Kodu":"far too long a code")", ieHatali},
        {R"("CariKod":"120100")", R"("CariKod":"120001")", ieHatali}, {R"("Ftirsip":"1")", R"("Ftirsip":2)", ieHatali},
        {R"("Tarih":)", R"("Tarih":"x","y":)", ieHatali}, {R"("STra_GCMIK":)", R"("STra_GCMIK":1e300,"y":)", ieHatali},
        {R"("Kalem":)", R"("Other":)", ieHatali}};
    for (const auto& [from, to, status] : cases) {
        // Without this, a change in the file's format would make the replacement do nothing, and
        // the case would no longer try what it names.
        CHECK(good.contains(from));
        // Replaces every occurrence, so both documents may be touched. The status is checked on
        // the first.
        WriteWholeFile(file, QByteArray(good).replace(from, to));
        manager.DosyaAl(file);
        // Only ticks what the form would let the user tick; a document refused already while
        // reading stays unticked.
        for (const auto& row : manager.FaturaImportList)
            row->Secim = row->Secilebilir();
        CHECK(manager.ImportDoc({"C"}) == 0 && manager.FaturaImportList[0]->StatusFlag == status);
    }
    Expect("nothing of them", kBooks, "36 2584|2620|22");
}

// Reads the file and ticks all rows without asking Secilebilir(), so that the refusal has to come
// from the import itself. The outcomes are joined by a bar.
static QString ImportAll(const QString& file)  // the new numbers, or the reasons
{
    TImportFatManager manager;
    manager.DosyaAl(file);
    for (const auto& row : manager.FaturaImportList)
        row->Secim = true;
    manager.ImportDoc({"C", true});
    QStringList outcomes;
    // A number and the first reason stand side by side; value(0) gives an empty text when there is
    // no reason.
    for (const auto& row : manager.FaturaImportList)
        outcomes += row->KorvanBelgeNo + row->FatHataList.value(0);
    return outcomes.join('|');
}

static TFaturaDataList AllChosen(TAltFat kind)
{
    TFaturaDataList rows = ListInvoices({kind});
    for (const auto& row : rows)
        row->Secim = true;
    return rows;
}

// What the entry form refuses is refused here.
static void Locks(const QString& file)
{
    // Uses the name that the export gives back for the file it wrote.
    const QString written = ExportDoc(AllChosen(afSFat), file).name;
    const std::tuple<const char*, const char*, const char*> locks[] = {
        {"update tblcasabit set c_yedek1 = 'C'", "update tblcasabit set c_yedek1 = null", "kilitli"},
        {"update tblstsabit set satiskilit = 'E'", "update tblstsabit set satiskilit = 'H'", "STK-001"},
        {"insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E'); insert into korvan.tbledefter (sirket, "
         "isletme_kodu,"
         " sube_kodu, yil_kodu, ay_kodu) values ('DEMO', 1, 0, 2099, 12)",
            "delete from korvan.tbledefter", "e-defteri verilmiş"}};
    for (const auto& [lock, unlock, reason] : locks) {
        RunSql(lock);
        // The locks are set by plain SQL, so parameters that were read earlier have to be dropped
        // to make them count.
        ForgetParamQueries();
        // The reason must turn up twice, once for each of the two invoices.
        CHECK(ImportAll(written).count(reason) == 2);
        Expect(lock, kBooks, "36 2584|2620|22");
        RunSql(unlock);
    }
}

// A purchase brings serials. They go through a file, which came from another business unit, and through the archive.
static void Serials(TTwoCompanies& companies, const QString& file)
{
    // Turns on serial numbers in general and asks for them when STK-002 comes in. The session
    // below is opened after that.
    RunSql("update tblparam set seri_takibi = 'E'; update tblstsabit set giris_seri = 'E' where stok_kodu = 'STK-002'");
    const auto session = companies.LogInTo("DEMO");
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 2);
    TSampleDocument purchase(afAFat);
    purchase.Head("P00000000000001", "320100");
    purchase.Line("STK-002", 2, 10);
    const auto entered = std::make_shared<TSeriListesi>();
    // Two serials for two pieces. One has a quote and no expiry date, the other a letter outside
    // ASCII and a date, since both have to survive the file and the archive.
    entered->push_back({.SeriNo = "S'1", .Miktar = 1});
    entered->push_back({.SeriNo = "Ş2", .Miktar = 1, .SKT = QDate(2031, 2, 3).startOfDay()});
    purchase.fat.FGnlKalemler.SonKalem()->Seriler = entered;
    CHECK(purchase.Save() || purchase.Tell());
    // Joins each serial to its stock line, so that a serial that is attached to a wrong or missing
    // line would show. A missing expiry date leaves nothing between G and @.
    const QString serials =
        "select string_agg(concat(seri_no, gckod, son_kullanma_tarihi::date, '@', fisno), ' ' order by"
        " s.inckeyno) from tblseritra s join tblsthar l on l.inckeyno = s.stra_inc";
    // Exactly one purchase may be there to cancel; more or none would fail the check.
    const auto cancel = [] {
        TFaturaDataList rows = AllChosen(afAFat);
        CHECK(DeleteDocuments(rows, [](int) { return true; }).successfulCount == 1);
    };
    ExportDoc(AllChosen(afAFat), file);
    // Makes the file look as if it came from business unit 7. The import has to book it under the
    // present unit, 1.
    WriteWholeFile(file, ReadWholeFile(file).replace(R"("Isletme_Kodu":1)", R"("Isletme_Kodu":7)"));
    // The number must be free again, or the import below could not take the same one.
    cancel();
    CHECK(ImportAll(file) == "P00000000000001");
    Expect("from the file", serials, "S'1G@P00000000000001 Ş2G2031-02-03@P00000000000001");
    Expect("business unit", "select isletme_kodu from tblfatuirs where ftirsip = '2'", "1");
    cancel();
    // The second group of the archive holds the purchase invoices, the first the sales invoices.
    const TSilinenKayit row = *OpenArchive(1)[1].SilinenKayitList.at(0);
    const auto document = SilinenFaturaGetir(row);
    // The document gets new numbers before it is restored, and the serials have to follow to the
    // new one.
    document->Renumber("P00000000000002", "P2");
    RestoreDocument(row, *document);
    Expect("from the archive", serials, "S'1G@P00000000000002 Ş2G2031-02-03@P00000000000002");
}

// The company gives no discounts on the whole: the user learns that the total has changed.
static void OtherParameters(const QString& file)
{
    // Relies on the file that Locks has written. 2584 is 2720 less 5 percent, the discount that is
    // no longer allowed here.
    RunSql("update tblsfatuprm set iskonto3 = 'H'");
    // Loads the changed parameters, which were set behind the program's back.
    RefreshFatParams();
    CHECK(ImportAll(file).contains("2.584,00 yerine 2.720,00"));
}

// The other company takes VAT out of prices before discounts. This one doesn't, whether goods are sold or go back.
static void OwnRules(const QString& file)
{
    // One is a sale to a customer, the other a return to a supplier.
    for (const auto& [number, type, customer] :
        {std::tuple{"D00000000000050", ftAcik, "120100"}, {"D00000000000051", ftIade, "320100"}}) {
        TSampleDocument invoice;
        invoice.Head(number, customer);
        invoice.fat.Ust.Tipi = type;
        invoice.fat.Ust.KDV_Dahilmi = true;
        invoice.Line("STK-001", 1, 12, 1.2);
        // Makes the 1.2 an amount and not a percentage. The price includes VAT, so 12 less 1.2
        // gives 10.8. Taking out 20 percent VAT first would give 10, then 8.8, and 10.56 with VAT.
        invoice.fat.FGnlKalemler.SonKalem()->Isk_Flag = itTutar;
        CHECK(invoice.Save() || invoice.Tell());
        // The same number at both ends of the range picks just this invoice.
        TFaturaDataList rows = ListInvoices({.numbers = {number, number}});
        rows.at(0)->Secim = true;
        const QString written = ExportDoc(rows, file).name;
        // The invoice has to go so that its number is free for the import.
        DeleteDocuments(rows, [](int) { return true; });
        const QByteArray rules = invoice.fat.Ust.HesapKurali.toUtf8(), text = ReadWholeFile(written);
        // Makes sure that the rules are in the file and begin with H, so that the exchange for E
        // below really changes something.
        CHECK(rules.size() == 6 && rules[0] == 'H' && text.contains(rules));
        WriteWholeFile(written, QByteArray(text).replace(rules, 'E' + rules.mid(1)));
        CHECK(ImportAll(written) == number);
        // Still 10.8, though the file now carries the other rule: the importing company's own rule
        // decides.
        Expect(number,
            Sql("select trim_scale(geneltoplam)::text from tblfatuirs where fatirs_no = %1", QString(number)), "10.8");
    }
}

// Changes the number through the program's own routine and not by SQL, so that what refers to the
// document follows it.
static void Renumber(TAltFat kind, const QString& number, const char* to)
{
    TSampleDocument document(kind);
    TKeyChange change{.number = to};
    CHECK((document.Load(qPrintable(number)) && ChangeDocumentKey(document.fat, change)) || document.Tell());
}

// A deleted invoice had delivered 6 of the 10 that were ordered. The order has got another number since.
static void AgainstItsOrder()
{
    // Archives an invoice made from an order and tries to restore it against seven orders that no
    // longer fit, then against one that does.
    const QString order = SaveOrder("1", {{"STK-001", 10}}, "120100");
    TSampleDocument invoice;
    invoice.Head("D00000000000001", "120100");
    invoice.Line("STK-001", 6, 10);
    invoice.fat.FGnlKalemler.SonKalem()->STra_SIPNUM = order;
    invoice.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 1;
    CHECK(invoice.Save() || invoice.Tell());
    TFaturaDataList rows = ListInvoices({.numbers = {"D00000000000001", "D00000000000001"}});
    rows.at(0)->Secim = true;
    DeleteDocuments(rows, [](int) { return true; });
    const TSilinenKayit row = *OpenArchive(1)[0].SilinenKayitList.at(0);
    // In turn the order is unfinished, has another type (twice), has only 5 pieces where 6 are
    // needed, has other goods, another line number, or another customer.
    for (const char* change :
        {"update tblsipamas set update_kodu = 'Y'", "update tblsipamas set tipi = 1", "update tblsipamas set tipi = 3",
            "update tblsipatra set sthar_gcmik = 5", "update tblsipatra set stok_kodu = 'STK-002'",
            "update tblsipatra set stra_sipkont = 2",
            "with a as (update tblsipamas set cari_kodu = '120200') update tblsipatra set sthar_aciklama = '120200'"}) {
        RunSql(change);
        CHECK_RAISES(EKorvanWarning, RestoreDocument(row, *SilinenFaturaGetir(row)));
        // Puts the order right again, but with 6 pieces and not 10. That is just what the invoice
        // takes, so the restore below also tries the limit.
        RunSql("update tblsipamas set update_kodu = null, tipi = 2, cari_kodu = '120100'; update tblsipatra set"
               " sthar_gcmik = 6, stok_kodu = 'STK-001', stra_sipkont = 1, sthar_aciklama = '120100'");
    }
    // The archived invoice still knows the old number. It has to find its order under the new one.
    Renumber(afSSip, order, "A00000000000009");
    RestoreDocument(row, *SilinenFaturaGetir(row));
    Expect("delivered", "select trim_scale(firma_dovtut) from tblsipatra", "6");
    // The link is made again as well: source number and type 6, then target number and type 1, and
    // the source is the new order number.
    Expect("made from its order",
        "select ltrim(kaynak_belge_no, '0') || kaynak_belge_tipi || hedef_belge_no || hedef_belge_tipi from "
        "tblbelgebaglanti",
        "A000000000000096D000000000000011");
}

// Three of five go back to the supplier. That return is deleted, another takes them, and there is no way back.
static void AgainstItsInvoice()
{
    // A return can come back only while its purchase exists and still has enough pieces that were
    // not given back.
    TSampleDocument purchase(afAFat);
    purchase.Head("P00000000000020", "320100");
    purchase.Line("STK-001", 5, 10);
    CHECK(purchase.Save() || purchase.Tell());
    const auto giveBack = [](const char* number) {
        TSampleDocument back;
        back.Head(number, "320100");
        back.fat.Ust.Tipi = ftIade;
        back.Line("STK-001", 3, 10);
        // Ties the line to the purchase, which makes the returned quantity count against the 5
        // that were bought.
        back.fat.FGnlKalemler.SonKalem()->KalemDetay.IadeFaturaNo = "P00000000000020";
        CHECK(back.Save() || back.Tell());
    };
    const auto remove = [](const char* number, TAltFat kind = afSFat) {
        TFaturaDataList rows = ListInvoices({.kind = kind, .numbers = {number, number}});
        rows.at(0)->Secim = true;
        DeleteDocuments(rows, [](int) { return true; });
    };
    giveBack("D00000000000002");
    remove("D00000000000002");
    giveBack("D00000000000003");
    const TSilinenKayit row = *OpenArchive(1)[0].SilinenKayitList.at(0);
    // 3 of the 5 are taken by the second return, so only 2 are left for the 3 of the first.
    CHECK_RAISES(EKorvanWarning, RestoreDocument(row, *SilinenFaturaGetir(row)));
    remove("D00000000000003");
    // the purchase is deleted, too, and comes back under another number
    remove("P00000000000020", afAFat);
    // There is room again, but the purchase itself is missing now.
    CHECK_RAISES(EKorvanWarning, RestoreDocument(row, *SilinenFaturaGetir(row)));
    const TSilinenKayit bought = *OpenArchive(1)[1].SilinenKayitList.at(0);
    const auto purchased = SilinenFaturaGetir(bought);
    purchased->Renumber("P00000000000021", "P00000000000021");
    RestoreDocument(bought, *purchased);
    TSampleDocument again(afAFat);
    // A restored document is unfinished until it is saved once more.
    CHECK(again.Load("P00000000000021") && (again.Save() || again.Tell()));
    // The archived return names number 20, so the purchase must have it again before the return
    // can find it.
    Renumber(afAFat, "P00000000000021", "P00000000000020");
    RestoreDocument(row, *SilinenFaturaGetir(row));
    Expect("back again", "select count(*) from tblfatuirs where fatirs_no = 'D00000000000002'", "1");
    TSampleDocument back;
    TFaturaDataList rows = ListInvoices({.kind = afAFat, .numbers = {"P00000000000020", "P00000000000020"}});
    rows.at(0)->Secim = true;
    // The purchase can't be deleted as long as a return refers to it. The answer function would
    // agree to anything, yet the refusal stands.
    CHECK(DeleteDocuments(rows, [](int) { return true; }).failCount == 1);
    CHECK(rows[0]->FatHataList.value(0).contains("iade"));  // nobody was asked
    // Cleans up in the order that the rule demands: the return first, then the purchase.
    CHECK(back.Load("D00000000000002") && back.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    CHECK(again.Load("P00000000000020") && again.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
}

// Ten for 6 dollars each. Customs of 240 raise what the goods cost, and not what the supplier gets.
static void Imports(const QString& file)
{
    // Each piece costs 6 dollars at a rate of 40, so 240, and ten make 2400 or 60 dollars. The
    // customs of 240 add 24 to each piece, which gives a cost of 264, or 6.6 dollars.
    TSampleDocument import(afAFat);
    import.Head("P00000000000030", "320100");
    import.Line("STK-001", 10, 240);
    TGnlKalem& line = *import.fat.FGnlKalemler.SonKalem();
    line.STra_DOVTIP = 1;
    line.STra_DOVFIAT = 6;
    import.fat.ToplamOlustur();
    import.fat.Ust.Ithalat = {.Kur = 40, .Masraf = {{"770-01-010"}}, .Tutar = {{240}}};
    // Has to come before the costs are spread over the lines by Ithalat_Dagit.
    BeginImport(import.fat);
    import.fat.Totals.Ithalat_Dagit();
    CHECK(import.Save() || import.Tell());
    // The first four figures must be the same after every step; only the supplier's account
    // differs. concat_ws leaves out a null, so without account rows nothing follows the 6.6.
    const auto check = [](const char* step, const char* owed) {
        Expect(step,
            "select concat_ws(' ', trim_scale(geneltoplam), trim_scale(doviztut), trim_scale(sthar_nf),"
            " trim_scale(round(sthar_dovfiat, 4)), (select trim_scale(sum(alacak)) from tblcahar where belge_no ="
            " fatirs_no)) from tblfatuirs join tblsthar on fisno = fatirs_no where ftirsip = '2'",
            QString("2400 60 264 6.6") + owed);
    };
    const auto cancel = [] {
        TFaturaDataList rows = AllChosen(afAFat);
        CHECK(DeleteDocuments(rows, [](int) { return true; }).successfulCount == 1);
    };
    check("import", " 2400");
    ExportDoc(AllChosen(afAFat), file);
    cancel();
    CHECK(ImportAll(file) == "P00000000000030");
    check("import from the file", " 2400");
    cancel();
    const TSilinenKayit row = *OpenArchive(1)[1].SilinenKayitList.at(0);
    RestoreDocument(row, *SilinenFaturaGetir(row));
    // Restored but not confirmed: the document has its figures, and the supplier's account has
    // nothing yet.
    check("import from the archive", "");
    TSampleDocument again(afAFat);
    CHECK(again.Load("P00000000000030") && (again.Save() || again.Tell()));
    // Saving again books the 2400, and must not spread the customs over the lines a second time.
    check("import confirmed", " 2400");
    cancel();
}

// Cancels by keyboard, F5 to fetch and F7 to run, while one of the ticked invoices is removed
// behind the form's back.
static void CancelInBulk(TMenuUser& user)
{
    auto& form = user.Open<TfrmTopluBelgeSil>(148);
    form.Invoices->dtBasTar.SetDates({});
    form.Key(VK_F5);
    ProcessMessages();
    // After fetching, the focus is in the grid, so the user can go on ticking by keyboard.
    CHECK(form.ActiveControl() == form.Invoices->Grid);
    form.Click(*form.Invoices->btnSelectAll);
    // The range is open at its end, and its first row is the second invoice. The form's list still
    // shows it, ticked.
    TFaturaDataList another = ListInvoices({.numbers = {"A00000000000002", {}}});
    another[0]->Secim = true;
    CHECK(DeleteDocuments(another, [](int) { return true; }).successfulCount == 1);
    form.Key(VK_F7);
    // The deletion runs in a thread, so its result may be read only after this wait.
    form.Worker->WaitFor();
    // One is deleted. The one already gone is counted as failed and named, and does not stop the
    // rest.
    user.Heard("1 belge silindi. 1 belge silinemedi.\nA00000000000002: ");
    Expect("cancelled", "select count(*) from tblfatuirs", "0");
    form.Close();
}

static void FromTheArchive(TMenuUser& user)
{
    auto kinds = OpenArchive(1);
    // Row and document are read now and used again after the form has restored the document, as a
    // window left open by a second user would do.
    const TSilinenKayit stale = *kinds[0].SilinenKayitList.at(0);
    const auto staleDocument = SilinenFaturaGetir(stale);
    // Makes the program refuse what would push the stock below zero, which the restored sale would
    // do.
    RunSql(
        "update tblsfatuprm set eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'; update tblstokdp set eksibakiye = 'E'");
    RefreshFatParams();
    CHECK_RAISES(EKorvanWarning, RestoreDocument(stale, *SilinenFaturaGetir(stale)));  // there is no stock
    RunSql("update tblsfatuprm set ekside_cikma = 'H'");
    RefreshFatParams();

    auto& form = user.Open<TfrmSilinenBelgelerFatura>(136);
    // Nothing is ticked yet, so there is nothing to restore and the button is off.
    CHECK(form.ActiveGrid().RowCount() == 2 && !form.btnBelgeyiGeriAl->Enabled());
    form.ActiveGrid().ToggleMark(1);
    form.ActiveGrid().ToggleMark(0);
    TPageControl& kindPages = *form.pcgSilinenBelgeProgramlari;
    for (const int page : {1, 0}) {  // on another page nothing is ticked
        kindPages.SelectPage(kindPages.Pages(page));
        CHECK(form.btnBelgeyiGeriAl->Enabled() == (page == 0));
    }
    // The dialog proposes the old number, and the user chooses another.
    user.inDialog = [](TForm& dialog) {
        auto& numbers = dynamic_cast<TGnlFatGeriAl&>(dialog);
        CHECK(numbers.edtYeniBelgeNo->Text() == "A00000000000001");
        numbers.edtYeniBelgeNo->SetText("R00000000000009");
        numbers.Click(*numbers.TamamBtn);
    };
    form.Click(*form.btnBelgeyiGeriAl);
    // One row is left: although both were toggled, one document has come back and has left the
    // archive.
    CHECK(form.ActiveGrid().RowCount() == 1);
    // The invoice is marked Y as unfinished and no account rows exist. They come when the user
    // saves it.
    Expect("unfinished", "select update_kodu || (select count(*) from tblcahar) from tblfatuirs", "Y0");
    // The document read earlier is still complete in memory, so the restore has to notice that its
    // archive entry has been used.
    CHECK_RAISES(EKorvanWarning, RestoreDocument(stale, *staleDocument));

    // Deleted again before anybody has finished it, it can come back again.
    TSampleDocument wrong;
    CHECK(wrong.Load("R00000000000009") && wrong.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    // The archive has to be opened anew, because the second deletion made a new entry. It is found
    // by the number in the document.
    const auto archived = OpenArchive(1);
    for (const auto& row : archived[0].SilinenKayitList)
        if (const auto document = SilinenFaturaGetir(*row); document->Fat().Ust.FatIrs_No == "R00000000000009")
            RestoreDocument(*row, *document);

    TSampleDocument restored;
    CHECK(restored.Load("R00000000000009") && (restored.Save() || restored.Tell()));
    // Only the larger invoice is back: 2584, and 19 of the 22 pieces.
    Expect("confirmed", kBooks, "2584|2584|19");
    // Debit and credit are equal, so half of all amounts is the invoice's total.
    Expect("journal", "select trim_scale(sum(abs(tutar)) / 2) from tblmuhagec where kayittipi = 1", "2584");

    // One day more than the 30 that main has set for invoices. Opening the archive is itself what
    // purges old entries.
    RunSql("update tblsilinenkayitlar set kayittarihi = localtimestamp - interval '31 days'");
    CHECK(OpenArchive(1)[0].SilinenKayitList.empty());
    Expect("purged", "select count(*) from tblsilinenkayitlar", "0");
}

// Changes the archive settings through the form and checks what is stored, with one refused
// attempt in between.
static void Settings(TMenuUser& user)
{
    auto& form = user.Open<TSilinenBelgeAyarFrm>(988);
    // Four kinds are listed, though main has stored settings for only two of them.
    CHECK(form.chkSadeceSilen->Checked() && form.cgBelgeTipleri->RowCount() == 4);
    TArchivedKind& waybills = *form.cgBelgeTipleri->GetItem<TArchivedKind>(2);
    waybills.Aktif = true;
    // A kind that is switched on may not have a limit of 0 days. The values stay in the form, so
    // they can be corrected and saved.
    waybills.GunLimiti = 0;
    CHECK_RAISES(EKorvanWarning, form.Event([&] { form.TamamBtn->Click(); }));
    waybills.GunLimiti = 90;
    form.chkSadeceSilen->SetChecked(false);
    // Two log entries, 4 and 6 years old. The key is the time in seconds, which is how the age of
    // an entry can be told.
    RunSql(
        "insert into tblkorvanlog (sira, sube_kodu, tablo) select extract(epoch from localtimestamp - age), 0, 'ESKI'"
        " from unnest(array[interval '4 years', interval '6 years']) age");
    form.edtDegisiklikYili->SetText("5");
    form.Click(*form.TamamBtn);
    // With a limit of five years the older entry goes as the settings are saved.
    Expect("changes of five years", "select count(*) from tblkorvanlog where tablo = 'ESKI'", "1");
    // Each group is kind, active, days and whether old entries are deleted; the last H is the
    // cleared box. Kind 3 shows the new 90 days, and kind 4 is stored with 365 although nobody
    // touched it.
    Expect("kept",
        "select string_agg(program_no||aktif||gun_limiti||eski_kayitlar_silinsin, ' ' order by program_no)"
        "||(select sadece_silen_kul_isl_yap from silinenkayitlarparam) from silinenkayitlar_belgetipi",
        "1E30E 2E30E 3E90H 4H365HH");
}

// A supplier's invoice names his waybill by the number that he gave it.
static void WaybillOfASupplier(TMenuUser& user)
{
    // Changes the row that Settings has stored for the suppliers' waybills, without which the
    // cancelled waybill would not be archived.
    RunSql("update silinenkayitlar_belgetipi set aktif = 'E' where program_no = 4");
    ForgetParamQueries();
    TSampleDocument waybill(afAIrs);
    waybill.Head("EGI026000000007", "320100");
    // The supplier's number has 16 characters, while the document's own has 15. The long one can't
    // be worked out from the short one, so the archive has to keep it.
    waybill.fat.Ust.Gib_Fatirs_No = "EGI2026000000007";
    waybill.Line("STK-001", 1, 10);
    CHECK(waybill.Save() && waybill.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    auto& form = user.Open<TfrmSilinenBelgelerFatura>(136);
    form.pcgSilinenBelgeProgramlari->SelectPage(form.pcgSilinenBelgeProgramlari->Pages(3));
    form.ActiveGrid().ToggleMark(0);
    // Accepts the number as the dialog proposes it.
    user.inDialog = [](TForm& dialog) { dialog.Click(*dynamic_cast<TGnlFatGeriAl&>(dialog).TamamBtn); };
    form.Click(*form.btnBelgeyiGeriAl);
    Expect("of its supplier", "select gib_fatirs_no from tblfatuirs where fatirs_no = 'EGI026000000007'",
        "EGI2026000000007");
}

// It went with its invoice, which alone comes back. Whoever types it again may say that this has its goods.
static void WaybillOfARestoredPurchase(TMenuUser& user)
{
    // What came in less what went out, for goods that no other step here uses.
    const QString stock = "select sum(case sthar_gckod when 'G' then sthar_gcmik else -sthar_gcmik end) from tblsthar "
                          "where stok_kodu='STK-003'";
    const int before = Value(stock).toInt();
    // Enters the same waybill each time. Invoices that may hold the same goods are passed on as
    // answered, and on the first call there are none.
    const auto deliver = [] {
        TSampleDocument waybill(afAIrs);
        waybill.Head("EGI026000000008", "320100");
        waybill.Line("STK-003", 5, 10);
        for (const TOtherPaper& invoice : AskForSameGoods(waybill.fat))
            waybill.fat.Waybills.AnsweredPapers += invoice.number;
        CHECK(waybill.Save() || waybill.Tell());
    };
    deliver();
    TSampleDocument waybill(afAIrs), invoice(afAFat);
    CHECK(waybill.Load("EGI026000000008"));
    // Turns the waybill into an invoice under the number given here.
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "EGE026000000008";
    CHECK(waybill.fat.Irs_Fat(number, afAFat, &next, Today(), Today(), false, 0) || waybill.Tell());
    // With fiDeleteAll the waybill goes together with its invoice. From the archive only the
    // invoice is restored.
    CHECK(invoice.Load("EGE026000000008") && invoice.fat.Iptal(nullptr, true, false, true, fiDeleteAll));
    auto& form = user.Open<TfrmSilinenBelgelerFatura>(136);
    form.pcgSilinenBelgeProgramlari->SelectPage(form.pcgSilinenBelgeProgramlari->Pages(1));
    form.ActiveGrid().ToggleMark(0);
    user.inDialog = [](TForm& dialog) { dialog.Click(*dynamic_cast<TGnlFatGeriAl&>(dialog).TamamBtn); };
    form.Click(*form.btnBelgeyiGeriAl);
    TSampleDocument restored(afAFat);
    CHECK(restored.Load("EGE026000000008") && (restored.Save() || restored.Tell()));
    // Stands in for the dialog and accepts the ticks as proposed. It has to be set before the
    // second delivery, which is the one that finds the restored invoice.
    ChoosePapers = [](const QString&, std::vector<TOtherPaper>&) { return true; };  // as they are ticked
    deliver();
    // The restored invoice brings the 5 pieces. The waybill typed again must not add another 5.
    Expect("goods come once", stock, QString::number(before + 5));
}

// The order of the steps matters. Hostile files use the file of the first export, Locks needs the
// invoices still in place, and its own file is read again only after they are deleted. The two
// waybill steps need the archive settings that Settings has stored.
int main()
{
    // Without a buffer, what was printed is not lost if the test breaks off.
    std::setbuf(stdout, nullptr);
    TTwoCompanies companies;
    const QTemporaryDir folder;
    const ProgramScope program(1, 1);
    // Removes the e-invoice and e-archive settings, so that invoices are plain documents. It runs
    // in both companies, as the partner has a database of its own.
    const auto plainTrade = [] {
        RunSql("delete from tblefatprm; delete from tblearsivprm; delete from korvan.tblefatcari");
        RefreshFatParams();
    };
    plainTrade();
    companies.InPartner(plainTrade);
    // Turns on the archive for sales and purchase invoices, each for 30 days and with old entries
    // deleted. FromTheArchive counts on the 30 days.
    RunSql("insert into silinenkayitlarparam values (1, 'E', 'E');"
           "insert into silinenkayitlar_belgetipi values (1, 1, 'E', 30, 'E'), (1, 2, 'E', 30, 'E')");
    ForgetParamQueries();
    SaveInvoices();
    TMenuUser user;
    // The folder "new" does not exist yet, so the export has to create it.
    ThroughAFile(companies, user, folder.filePath("new/invoices.json"));
    HostileFiles(folder.filePath("new/invoices.json"));
    Locks(folder.filePath("locked.json"));
    CancelInBulk(user);
    FromTheArchive(user);
    AgainstItsOrder();
    AgainstItsInvoice();
    Imports(folder.filePath("import.json"));
    OtherParameters(folder.filePath("locked.json"));
    OwnRules(folder.filePath("rules.json"));
    Serials(companies, folder.filePath("serials.json"));
    Settings(user);
    WaybillOfASupplier(user);
    WaybillOfARestoredPurchase(user);
    // The document form is closed while the session it belongs to is still in force.
    TFaturaMainForm::End(NeededSession());
    return failures;
}
