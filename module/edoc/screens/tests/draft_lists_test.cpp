// Saved invoices become drafts in bulk, and the drafts are shown, deleted and sent: e-invoices and e-archive invoices.
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/edoc/dialogs/instant/code_form.h"
#include "module/edoc/screens/drafts/invoice_list.h"
#include "module/invoice/engine/export/export_data.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/modal.h"
#include "platform/system/files.h"
#include "platform/ui/questions.h"
#include "platform/ui/tests/form_check.h"

static void Save(const QString& number, const char* customer, int daysAgo = 0)
{
    TSampleDocument document;
    document.fat.Ust.Tarih = document.fat.Ust.Tarih.addDays(-daysAgo);
    document.First();
    document.Head(qPrintable(number), customer);
    // Three letters, the year and the last nine digits: DMF000000000001 becomes DMF, then the
    // year, then 000000001, sixteen characters in all. The year is that of the moved date.
    document.fat.Ust.Gib_Fatirs_No = number.left(3) + document.fat.Ust.Tarih.toString("yyyy") + number.right(9);
    // Tell is reached only when the save has failed.
    CHECK(document.Save() || document.Tell());
}

struct TListUser {
    QStringList asked;
    int answer = mrYes;
    std::function<void(TForm&)> inDialog;
    // The two handlers capture this, so a user must stay where it was made. They are declared last
    // because they use the members above.
    TPreparedAnswers answers{{.Form =
                                  [this](TForm& form) {
                                      // A test that expects no dialog leaves inDialog empty or as
                                      // it was; calling an empty one throws, so a dialog nobody
                                      // planned for shows up.
                                      inDialog(form);
                                      return true;
                                  },
        .Question =
            [this](const QString& text, int kind) {
                asked += text;
                // Only a real question gets the prepared answer; a plain message is just
                // acknowledged.
                return IsQuestion(kind) ? answer : int(mrOk);
            },
        .Dialog = {}}};

    // What he does in a list that a criteria screen has opened.
    template <class F> void In(const TBatchEDocParams& params, const std::function<void(F&)>& work)
    {
        const auto list = NewDialog<F>(nullptr, params);
        list->Show();
        // Lets the form finish what it put off while opening, before its layout and rows are
        // looked at.
        ProcessMessages();
        CHECK_SAME(FormFaults(*list).join('\n'), "");
        work(*list);
        list->Close();
    }
};

static void Press(TDraftListForm& list, TToolButton& button)
{
    list.Click(button);
    // The run works in the background but leaves its dialogs and its log to the form, so the
    // messages must be handled while waiting. Sleeping here would hold up both sides.
    while (list.Run->IsWorking())
        ProcessMessages();
    // What the run sent just before it ended is still in the queue.
    ProcessMessages();
}

// Compares the texts as the user sees them, not the stored values, hence Hayır and 800,00 in the
// expectations. An empty list gives an empty string.
static QString Shown(TKorvanGrid2& list, const QStringList& fields)
{
    QStringList rows;
    for (int record = 0; record < list.RowCount(); record++) {
        QStringList cells;
        for (const QString& field : fields)
            cells += list.View().Text(record, *list.View().FindCol(field));
        rows += cells.join(' ');
    }
    return rows.join('|');
}

static void Choose(TKorvanGrid2& list, std::initializer_list<int> records)
{
    list.ClearSelection();
    for (const int record : records)
        list.Select(record, true);
}

static TBatchEDocParams Today(TEBelge type)
{
    TBatchEDocParams params{.EDocType = type, .BasTarihi = ::Today(), .BitTarihi = ::Today()};
    params.SiparisBas = true;
    // The series decide which invoices an e-archive run takes; with DMA alone in the list, an
    // invoice numbered DMF is left out.
    if (type == ebEArsiv)
        params.SeriList = GetEDocumentSeriesList(false, false);
    return params;
}

static void EInvoices(TListUser& user, const TTwoCompanies& companies)
{
    for (const char* number : {"DMF000000000001", "DMF000000000002", "DMF000000000003"})
        Save(number, "120100");
    // Twenty days old, so it must be missing from a list of today only.
    Save("DMF000000000004", "120100", 20);
    // This customer takes no e-invoices. The invoice stays out of the list here and is the first
    // one in EArchive.
    Save("DMA000000000001", "120101");
    // Makes the second invoice incomplete, so that the run has a failure in its middle.
    edoc::Run("update tblfatuirs set update_kodu = 'Y' where fatirs_no = 'DMF000000000002'");

    user.In<TFaturaListesiForm>(Today(ebEFatura), [&](TFaturaListesiForm& list) {
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO", "CARI_KODU", "DOVIZTIP"}),
            "DMF000000000001 120100 TL|DMF000000000002 120100 TL|DMF000000000003 120100 TL");
        list.Click(*list.tbSelectAll1);
        CHECK_SAME(list.stBarFatura->Panel(1), "Seçili Fatura Sayısı: 3");
        Press(list, *list.tbEFaturaOlustur);

        // the second is not complete: its reason stands in the log, and the others have their drafts
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), "DMF000000000002");
        const QString log = list.InvoiceLog->Text();
        CHECK(log.contains("DMF000000000001 taslağı oluşturuldu."));
        CHECK(log.contains("DMF000000000002 taslak oluşturulamadı:"));
        CHECK(log.contains("DMF000000000003 taslağı oluşturuldu."));
        // The failed invoice counts as done too; the progress must reach the end.
        CHECK_SAME(list.stBarFatura->Panel(2), "3/3");
        // The run had locked the form, and one failed document must not keep it so.
        CHECK(list.pc->Enabled() && list.tbEFaturaOlustur->Enabled());

        list.pc->SelectPage(list.tsTaslaklar);
        ProcessMessages();
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO", "YEDEK1"}), "DMF000000000001 Hayır|DMF000000000003 Hayır");

        user.asked.clear();
        Press(list, *list.tbTaslakSil);  // nothing is chosen
        // Just the one message: without a choice the question about deleting is not put.
        CHECK(user.asked.size() == 1 && user.asked[0].startsWith("Hiçbir belge seçilmedi."));
        // After the deletion the first draft's place is taken by the third invoice, so record 0
        // means another document below.
        Choose(*list.Taslaklar, {0});
        Press(list, *list.tbTaslakSil);
        CHECK_SAME(Cells("select fatirs_no from tblefatura"), "DMF000000000003");

        Choose(*list.Taslaklar, {0});
        Press(list, *list.tbZarfOlustur);
        // A draft that went out in an envelope is no longer listed as a draft.
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "");
        CHECK(list.EnvelopeLog->Text().contains("DMF000000000003"));
    });
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
}

// Another program's invoice becomes a draft, and waits again when the draft is deleted.
static void ApiRows(TListUser& user)
{
    TBatchEDocParams params = Today(ebEFatura);
    // The rows come from the table that other programs fill, which only a setup with WithApiRows
    // has.
    params.ApiAratabloMu = true;
    // State and link of the waiting row: 1 and true while a draft exists for it, 0 and false
    // before it is made and after it is deleted.
    const QString state = "select durum, efatinckeyno > 0 from tblefatmas where cari_isim like 'Ortak%' and "
                          "fatirs_no like 'DMW%'";
    user.In<TFaturaListesiForm>(params, [&](TFaturaListesiForm& list) {
        const QString number = "DMW" + QDate::currentDate().toString("yyyy") + "000000001";
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO", "GENELTOPLAM"}), number + " 800,00");
        list.Click(*list.tbSelectAll1);
        Press(list, *list.tbEFaturaOlustur);
        CHECK(list.InvoiceLog->Text().contains(number + " taslağı oluşturuldu."));
        CHECK_SAME(Cells(state), "1 t");

        list.pc->SelectPage(list.tsTaslaklar);
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), number);  // and no draft of our own documents
        list.Click(*list.tbSelectAll2);
        Press(list, *list.tbTaslakSil);
        CHECK_SAME(Cells(state), "0 f");
        list.pc->SelectPage(list.tsFaturalar);
        // Only because the row was set back does the invoice stand in the list again; otherwise it
        // would be lost with its draft.
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), number);
    });
}

static void EArchive(TListUser& user)
{
    Save("DMA000000000002", "120101");
    Save("DMA000000000003", "120101");
    user.In<TEArsivListesiForm>(Today(ebEArsiv), [&](TEArsivListesiForm& list) {
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), "DMA000000000001|DMA000000000002|DMA000000000003");
        list.Click(*list.tbSelectAll1);
        Press(list, *list.tbEFaturaOlustur);
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), "");

        list.pc->SelectPage(list.tsTaslaklar);
        // Record 2 is DMA000000000003. Deleting its draft makes it an undrafted invoice again,
        // which Portal then counts on.
        Choose(*list.Taslaklar, {2});
        Press(list, *list.tbTaslakSil);
        Choose(*list.Taslaklar, {0, 1});
        Press(list, *list.tbZarfOlustur);
        // Both have gone out together, with the same state and answer.
        CHECK_SAME(Cells("select fatirs_no, durum, responsecode from tblearsiv order by 1"),
            "DMA000000000001 2 30|DMA000000000002 2 30");
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "");
    });
}

// Each goes out with a code of its own. A wrong one leaves its draft, a missing one ends the run.
static void Portal(TListUser& user, const TTwoCompanies& companies)
{
    // With the one that EArchive left over, these make three, one for each code below.
    Save("DMA000000000004", "120101");
    Save("DMA000000000005", "120101");
    TBatchEDocParams params = Today(ebEArsiv);
    params.EArsivBelgeTip = eaGIB;
    // One entry for each document in turn: the right code, a wrong one, and one that is a digit
    // short. The word code is only a mark and is replaced by what the authority has sent.
    QStringList typed{"code", "000000", "12345"};
    user.inDialog = [&](TForm& form) {
        auto& dialog = dynamic_cast<TTwoFactorAuthPasswordInput&>(form);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        CHECK_SAME(dialog.lblCountDown->Caption(), "Kalan süre: 03:00");
        QString code = typed.takeFirst();
        // Read only now, while the dialog is open, because the code for this document was not
        // there when the test began.
        if (code == "code")
            code = ReadWholeFile(companies.authority.filePath("sms/" + DemoTax + ".txt"));
        dialog.Type(qPrintable(code));  // each box hands the focus on
        dialog.Click(*dialog.btnOk);
    };
    user.In<TEArsivListesiForm>(params, [&](TEArsivListesiForm& list) {
        list.Click(*list.tbSelectAll1);
        Press(list, *list.tbEFaturaOlustur);
        list.pc->SelectPage(list.tsTaslaklar);
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "DMA000000000003|DMA000000000004|DMA000000000005");
        list.Click(*list.tbSelectAll2);
        Press(list, *list.tbZarfOlustur);
        const QString log = list.EnvelopeLog->Text();
        // The portal numbers the invoice itself, so its number begins with GIB and not with the
        // series it was saved under.
        CHECK_SAME(
            Cells("select responsecode, left(gib_fatirs_no, 3) from tblearsiv where fatirs_no = 'DMA000000000003'"),
            "40 GIB");
        CHECK(log.contains("Doğrulama kodu") && log.contains("DMA000000000005 gönderilmedi"));
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "DMA000000000004|DMA000000000005");
        // Three dialogs for three documents: none was skipped, and none was asked twice.
        CHECK(typed.isEmpty());
    });
    // Takes away the rows that never got an id, the two drafts left above among them.
    edoc::Run("delete from tblearsiv where earsivid is null");
}

// What the run asks is asked by the form; an error there is that document's, and nobody can close the list meanwhile.
static void DialogsOfARun(TListUser& user)
{
    for (const char* number : {"DMF000000000031", "DMF000000000032"})
        Save(number, "120100");
    // The first of the two is now in a foreign currency, which brings a question of its own before
    // the run.
    edoc::Run("update tblfatuirs set doviztip = 1 where fatirs_no = 'DMF000000000031'");
    TBatchEDocParams params = Today(ebEFatura);
    // With attachments the run opens a dialog for each document.
    params.EklentilerDahil = true;
    // Keeps the invoices of the earlier tests out of the list.
    params.BasBelgeNo = "DMF000000000031";
    user.In<TFaturaListesiForm>(params, [&](TFaturaListesiForm& list) {
        int shown = 0;
        user.inDialog = [&](TForm& form) {
            // Tried from inside the dialog, while the run is waiting for it; the list has to stay
            // open.
            list.Close();
            CHECK(list.Visible() && form.Caption().contains(shown ? "DMF000000000032" : "DMF000000000031"));
            form.ModalResult = mrCancel;
            // Tests and counts in one step: the first dialog fails, the second is merely
            // cancelled. A cancelled one still lets its document become a draft, a failed one does
            // not.
            if (!shown++)
                throw std::runtime_error("no such folder");
        };
        CHECK_SAME(Shown(*list.cxFaturalar, {"DOVIZTIP"}), "USD|TL");
        list.Click(*list.tbSelectAll1);
        user.asked.clear();
        Press(list, *list.tbEFaturaOlustur);
        CHECK(user.asked.size() == 2 && user.asked[1].startsWith("Dövizli belgelerde"));
        // The text of the exception ends up in the log, and the second document was asked about
        // all the same.
        CHECK(shown == 2 && list.InvoiceLog->Text().contains("'no such folder'"));
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), "DMF000000000031");

        // with Ctrl nobody is asked about the currency; without a background the form does the work itself
        WriteSetting("THREAD", "EBELGEOLUSTUR", "E");
        user.inDialog = [](TForm& form) { form.ModalResult = mrCancel; };
        list.Click(*list.tbSelectAll1);
        user.asked.clear();
        // A click carries no state of the keyboard, so Ctrl has to come with the press of the
        // mouse before it.
        list.tbEFaturaOlustur->MouseDown(mbLeft, ssCtrl, 5, 5);
        list.Click(*list.tbEFaturaOlustur);
        // Without a wait the run is over already, because the click returned only after the work.
        // Of the two questions of the first run, the one about the currency is gone.
        CHECK(user.asked.size() == 1 && !list.Run->IsWorking());
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO"}), "");
        // The tests after this one need the background again, ClosingInTheMiddle above all.
        RemoveSetting("THREAD", "EBELGEOLUSTUR");

        // a draft that is left of an envelope sent again: only an administrator may delete it, and he is asked
        edoc::Run("update tblefatura set yedek12 = 'R' where fatirs_no = 'DMF000000000032'");
        list.pc->SelectPage(list.tsTaslaklar);
        list.Click(*list.tbSelectAll2);
        user.asked.clear();
        Press(list, *list.tbTaslakSil);
        // The second question names the document. value gives an empty string when there was no
        // such question, so the check fails instead of reading past the end.
        CHECK(user.asked.value(1).contains("Emin misiniz") && user.asked.value(1).endsWith("DMF000000000032"));
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "");
    });
}

// Only the last three digits, so that the cases below stay short.
static QString Numbers(const QString& sql)
{
    const CachedRows rows = edoc::Read(sql);
    QStringList numbers;
    for (int row = 0; row < rows.RowCount(); row++)
        numbers += rows.Text("FATIRS_NO", row).right(3);
    return numbers.join(' ');
}

// Which documents a run takes, by its bounds and kind; and what it makes without a form.
static void WhatFits()
{
    const auto set = [](const char* number, const char* change) {
        // Both places are filled in one call, so a percent sign in the change would not be taken
        // for a place.
        edoc::Run(QString("update tblfatuirs set %1 where fatirs_no = 'DMF000000000%2'").arg(change, number));
    };
    // Dated yesterday, which keeps them apart from the invoices of today that the other tests have
    // left.
    for (int i = 21; i <= 26; i++)
        Save(QString("DMF0000000000%1").arg(i), "120100", 1);
    set("022", "proje_kodu = 'P2', kod1 = 'X'");
    set("023", "tipi = 6, exporttype = 5");                 // sold to an exporter
    set("024", "tipi = 6, exporttype = 1, ftirsip = '3'");  // an export waybill
    set("025", "cari_kodu = '120101'");                     // he takes no e-invoices
    // Listed as invalid, 026 may not turn up in any case below.
    edoc::Run("insert into tblgecersizbelge (ftirsip, cari_kodu, fatirs_no) values ('1', '120100', 'DMF000000000026')");
    // Works whether or not the series has a row of its own already.
    edoc::Run(
        "insert into tblefatseri (seri, c_yedek2) values ('DMF', 'I') on conflict (seri) do update set c_yedek2 = "
        "'I'");

    // Each case changes one thing in the same starting bounds. Without a change only 021 and 022
    // fit: 023 is for an exporter, 024 an export, 025 for a customer without e-invoices and 026
    // invalid.
    const struct {
        const char* found;
        std::function<void(TBatchEDocParams&)> wish;
    } cases[] = {
        {"021 022", {}},
        {"022", [](auto& p) { p.BasProjeKodu = p.BitProjeKodu = "P2"; }},
        {"022", [](auto& p) { p.Kod1 = "X"; }},
        {"021", [](auto& p) { p.BitBelgeNo = "DMF000000000021"; }},
        {"", [](auto& p) { p.BasCariKod = "120101"; }},
        {"", [](auto& p) { p.CariGrupKodu = "NONE"; }},
        {"", [](auto& p) { p.BasCariKodlar[3] = "Z"; }},
        {"023", [](auto& p) { p.EFatBelgeTip = efIhracKayitli; }},
        {"024", [](auto& p) { p.EFatBelgeTip = efIhracat; }},
        {"", [](auto& p) { p.EFatBelgeTip = efIhracat, p.DisTicaretModulunden = true; }},
        {"025", [](auto& p) { p.EDocType = ebEArsiv, p.EArsivBelgeTip = eaGIB; }},
        {"", [](auto& p) { p.EDocType = ebEArsiv, p.SeriList = {"DMA"}; }},
    };
    for (const auto& [expected, wish] : cases) {
        // Made anew for each case, so that no wish is still there in the next.
        TBatchEDocParams params = Today(ebEFatura);
        params.BasTarihi = params.BitTarihi = ::Today().addDays(-1);
        // The first case has no wish, and calling an empty function would throw.
        if (wish)
            wish(params);
        CHECK_SAME(Numbers(CandidatesSql(params)), expected);
    }

    TBatchEDocParams params = Today(ebEFatura);
    params.BasTarihi = params.BitTarihi = ::Today().addDays(-1);
    const QString line = TDraftRun{.Params = params}.MakeAll();
    CHECK(line.startsWith("2 belgeden 2 tanesinin"));
    CHECK_SAME(Numbers(DraftsSql(params)), "021 022");
    // Both have drafts now, so a second run finds nothing and returns no line.
    CHECK(TDraftRun{.Params = params}.MakeAll().isEmpty());
    // The bounds miss the drafts by a day: none is listed, but the form can still learn that there
    // are others.
    params.BasTarihi = params.BitTarihi = ::Today().addDays(-2);
    CHECK(HasDraftsOfOtherDates(params) && Numbers(DraftsSql(params)).isEmpty());
    // Wide enough for all the drafts made so far, so none lies outside.
    params.BasTarihi = ::Today().addDays(-30), params.BitTarihi = ::Today();
    CHECK(!HasDraftsOfOtherDates(params));
}

// The second branch has no card of the customer: its invoice is left with that reason, until it has one.
static void OtherBranches(TListUser& user, const TTwoCompanies& companies)
{
    AddBranch();
    // The new branch becomes a copy of the first one. Its own row goes first, or there would be
    // two of it.
    edoc::Run("delete from tblsubeler where sube_kodu = 1");
    for (const QString table : {"tblsubeler", "tblefatprm"}) {
        // Copying through a temporary table takes all columns without naming them. It is dropped
        // in each round because the next one uses the same name.
        edoc::Run("create temp table copied as select * from " + table + " where sube_kodu = 0");
        edoc::Run("update copied set sube_kodu = 1");
        edoc::Run("insert into " + table + " select * from copied");
        edoc::Run("drop table copied");
    }
    edoc::Run("update tblsubeler set merkezmi = 'H' where sube_kodu = 1");
    {
        // The setting is written for branch 1 only, and the scope ends with the block.
        const BranchScope there(1);
        WriteSetting("EFATURA", "TASIMAKLASORU", companies.authority.path());
    }
    // Two invoices that differ only in branch and number: 41 belongs to the second branch, 42 to
    // the first.
    for (const int branch : {1, 0}) {
        TSampleDocument document(afSFat, branch);
        document.First();
        document.Head(branch ? "DMF000000000041" : "DMF000000000042", "120100");
        CHECK(document.Save() || document.Tell());
    }
    TBatchEDocParams params = Today(ebEFatura);
    params.BasBelgeNo = "DMF000000000041";
    // Other branches are left out until they are asked for.
    CHECK_SAME(Numbers(CandidatesSql(params)), "042");
    params.SubelerDahil = true;
    user.In<TFaturaListesiForm>(params, [&](TFaturaListesiForm& list) {
        const auto make = [&] {
            list.Click(*list.tbSelectAll1);
            Press(list, *list.tbEFaturaOlustur);
            return Cells("select sube_kodu, fatirs_no from tblefatura where fatirs_no between 'DMF000000000041' and "
                         "'DMF9' order by 2");
        };
        CHECK_SAME(make(), "0 DMF000000000042");
        CHECK(list.InvoiceLog->Text().contains("120100 kodlu cari bulunamadı"));
        // With -1 the cards count for all branches, so the second branch finds the customer and
        // the goods too.
        edoc::Run("update tblcasabit set sube_kodu = -1");
        edoc::Run("update tblstsabit set sube_kodu = -1");
        // The invoice that failed was still in the list and gets its draft on the second try.
        CHECK_SAME(make(), "1 DMF000000000041|0 DMF000000000042");

        list.pc->SelectPage(list.tsTaslaklar);
        list.Click(*list.tbSelectAll2);
        Press(list, *list.tbZarfOlustur);
        // Each envelope has the branch of its invoice, so the two were not put together although
        // they were sent at once.
        CHECK_SAME(Cells("select e.sube_kodu, z.sube_kodu, z.durum from tblefatura e join tblefatzarf z using (zarfid) "
                         "where fatirs_no between 'DMF000000000041' and 'DMF9' order by 1"),
            "0 0 1200|1 1 1200");
    });
}

// Exports go to the customs, as waybills or as the proformas of the foreign trade module.
static void Exports(TListUser& user)
{
    // An export needs a series that is marked for exports with I.
    edoc::Run("insert into tblefatseri (seri, c_yedek2) values ('IHR', 'I') on conflict do nothing");
    for (const auto& [kind, number] : {std::pair{afSIrs, "IHR000000000001"}, {afSProforma, "IHR000000000002"}}) {
        TSampleDocument document(kind);
        TUstBilgiler& header = document.fat.Ust;
        header.Tipi = ftIhracat;
        header.Exporttype = ftFob;
        header.EfatOzelKod = 301;
        document.Head(number, "120100");
        document.Line("STK-001", 10, 100);
        TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
        // The customs code of the goods and the reason for the exemption stand on the line; the
        // latter explains the rate of zero below.
        line.KalemDetay.STHAR_GTIP = "940529000000";
        line.KalemDetay.ExemptionCode = 301;
        line.STra_KDV = 0;
        CHECK(document.Save() || document.Tell());
        // The details of the export are kept beside the document, so they follow once it is saved.
        TIhracatEfatObj data(document.fat);
        data.OdemeTipi = 1;
        data.SaveAndUpdate();

        TBatchEDocParams params = Today(ebEFatura);
        params.EFatBelgeTip = efIhracat;
        // Proformas are found only through the foreign trade module, waybills only without it.
        params.DisTicaretModulunden = kind == afSProforma;
        user.In<TFaturaListesiForm>(params, [&](TFaturaListesiForm& list) {
            // Ten pieces at 100 make 1.000,00, and without tax the total is the same as the net.
            CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO", "NETTUTAR", "GENELTOPLAM"}),
                number + QString(" 1.000,00 1.000,00"));
            list.Click(*list.tbSelectAll1);
            Press(list, *list.tbEFaturaOlustur);
            list.pc->SelectPage(list.tsTaslaklar);
            list.Click(*list.tbSelectAll2);
            Press(list, *list.tbZarfOlustur);
        });
    }
    // Both envelopes carry the same receiver, the customs, though the documents name customer
    // 120100.
    CHECK_SAME(Cells("select e.ftirsip, e.profileid, z.durum, z.alicivno from tblefatura e join tblefatzarf z using "
                     "(zarfid) where "
                     "fatirs_no like 'IHR%' order by 1"),
        "3 2 1200 1460415308|P 2 1200 1460415308");
    // Nobody has said how the goods travel: 0.
    CHECK_SAME(Cells("select count(*) from tblefatura where fatirs_no like 'IHR%' and xmlveri like "
                     "'%<cbc:TransportModeCode>0</cbc:TransportModeCode>%'"),
        "2");
}

static void ClosingInTheMiddle(TListUser& user)
{
    // Eight invoices, so that the run is still busy when the list is closed.
    for (int i = 10; i < 18; i++)
        Save(QString("DMF0000000000%1").arg(i), "120100");
    TBatchEDocParams params = Today(ebEFatura);
    params.BasBelgeNo = "DMF000000000010";
    user.In<TFaturaListesiForm>(params, [&](TFaturaListesiForm& list) {
        list.Click(*list.tbSelectAll1);
        // Clicked directly: Press would wait until the whole run is over.
        list.Click(*list.tbEFaturaOlustur);
        CHECK(list.Run->IsWorking() && !list.pc->Enabled());
        // Waits for the first finished draft, so that there is something to count when the run is
        // cut short.
        while (!list.InvoiceLog->Text().contains("taslağı oluşturuldu"))
            ProcessMessages();
        // With no, the list stays and the run goes on; with yes, closing stops the run before it
        // returns.
        user.answer = mrNo;
        list.Close();
        CHECK(list.Visible());
        user.answer = mrYes;
        list.Close();
        CHECK(!list.Run->IsWorking());
        // How far the run got depends on timing, so no fixed number is expected. What must agree
        // is the log and the table: no draft is there untold, and none told is missing.
        const qsizetype told = list.InvoiceLog->Text().count("taslağı oluşturuldu");
        CHECK_SAME(Cells("select count(*) from tblefatura where fatirs_no between 'DMF000000000010' and "
                         "'DMF000000000017'"),
            QString::number(told));
    });
}

int main()
{
    const TTwoCompanies companies(TTwoCompanies::WithApiRows);
    TListUser user;
    EInvoices(user, companies);
    ApiRows(user);
    // Uses the invoice for customer 120101 that EInvoices has saved, and leaves one for Portal.
    EArchive(user);
    Portal(user, companies);
    DialogsOfARun(user);
    WhatFits();
    ClosingInTheMiddle(user);
    Exports(user);
    // Comes last, because it adds a branch and opens the cards to all of them, which would change
    // what the other tests find.
    OtherBranches(user, companies);
    return failures;
}
