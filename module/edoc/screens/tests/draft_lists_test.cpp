// Saved invoices become drafts in bulk, and the drafts are shown, deleted and sent: e-invoices and e-archive invoices.
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/edoc/screens/drafts/code_form.h"
#include "module/edoc/screens/drafts/invoice_list.h"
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
    document.fat.Ust.Gib_Fatirs_No = number.left(3) + document.fat.Ust.Tarih.toString("yyyy") + number.right(9);
    CHECK(document.Save() || document.Tell());
}

struct TListUser {
    QStringList asked;
    int answer = mrYes;
    std::function<void(TForm&)> inDialog;
    TPreparedAnswers answers{{.Form =
                                  [this](TForm& form) {
                                      inDialog(form);
                                      return true;
                                  },
        .Question =
            [this](const QString& text, int kind) {
                asked += text;
                return IsQuestion(kind) ? answer : int(mrOk);
            },
        .Dialog = {}}};

    // What he does in a list that a criteria screen has opened.
    template <class F> void In(const TBatchEDocParams& params, const std::function<void(F&)>& work)
    {
        const auto list = NewDialog<F>(nullptr, params);
        list->Show();
        ProcessMessages();
        CHECK_SAME(FormFaults(*list).join('\n'), "");
        work(*list);
        list->Close();
    }
};

static void Press(TDraftListForm& list, TToolButton& button)
{
    list.Click(button);
    while (list.Run->IsWorking())
        ProcessMessages();
    ProcessMessages();
}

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
    if (type == ebEArsiv)
        params.SeriList = GetEDocumentSeriesList(false, false);
    return params;
}

static void EInvoices(TListUser& user, const TTwoCompanies& companies)
{
    for (const char* number : {"DMF000000000001", "DMF000000000002", "DMF000000000003"})
        Save(number, "120100");
    Save("DMF000000000004", "120100", 20);
    Save("DMA000000000001", "120101");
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
        CHECK_SAME(list.stBarFatura->Panel(2), "3/3");
        CHECK(list.pc->Enabled() && list.tbEFaturaOlustur->Enabled());

        list.pc->SelectPage(list.tsTaslaklar);
        ProcessMessages();
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO", "YEDEK1"}), "DMF000000000001 Hayır|DMF000000000003 Hayır");

        user.asked.clear();
        Press(list, *list.tbTaslakSil);  // nothing is chosen
        CHECK_SAME(user.asked.join('|'), "Hiçbir belge seçilmedi.");
        Choose(*list.Taslaklar, {0});
        Press(list, *list.tbTaslakSil);
        CHECK_SAME(Cells("select fatirs_no from tblefatura"), "DMF000000000003");

        Choose(*list.Taslaklar, {0});
        Press(list, *list.tbZarfOlustur);
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "");
        CHECK(list.EnvelopeLog->Text().contains("DMF000000000003"));
    });
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
}

// Another program's invoice becomes a draft, and waits again when the draft is deleted.
static void ApiRows(TListUser& user)
{
    TBatchEDocParams params = Today(ebEFatura);
    params.ApiAratabloMu = true;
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
        Choose(*list.Taslaklar, {2});
        Press(list, *list.tbTaslakSil);
        Choose(*list.Taslaklar, {0, 1});
        Press(list, *list.tbZarfOlustur);
        CHECK_SAME(Cells("select fatirs_no, durum, responsecode from tblearsiv order by 1"),
            "DMA000000000001 2 30|DMA000000000002 2 30");
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "");
    });
}

// Each goes out with a code of its own. A wrong one leaves its draft, a missing one ends the run.
static void Portal(TListUser& user, const TTwoCompanies& companies)
{
    Save("DMA000000000004", "120101");
    Save("DMA000000000005", "120101");
    TBatchEDocParams params = Today(ebEArsiv);
    params.EArsivBelgeTip = eaGIB;
    QStringList typed{"code", "000000", "12345"};
    user.inDialog = [&](TForm& form) {
        auto& dialog = dynamic_cast<TTwoFactorAuthPasswordInput&>(form);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        CHECK_SAME(dialog.lblCountDown->Caption(), "Kalan süre: 03:00");
        QString code = typed.takeFirst();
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
        CHECK_SAME(
            Cells("select responsecode, left(gib_fatirs_no, 3) from tblearsiv where fatirs_no = 'DMA000000000003'"),
            "40 GIB");
        CHECK(log.contains("Doğrulama kodu") && log.contains("DMA000000000005 gönderilmedi"));
        CHECK_SAME(Shown(*list.Taslaklar, {"FATIRS_NO"}), "DMA000000000004|DMA000000000005");
        CHECK(typed.isEmpty());
    });
    edoc::Run("delete from tblearsiv where earsivid is null");
}

static void ClosingInTheMiddle(TListUser& user)
{
    for (int i = 10; i < 18; i++)
        Save(QString("DMF0000000000%1").arg(i), "120100");
    user.In<TFaturaListesiForm>(Today(ebEFatura), [&](TFaturaListesiForm& list) {
        list.Click(*list.tbSelectAll1);
        list.Click(*list.tbEFaturaOlustur);
        CHECK(list.Run->IsWorking() && !list.pc->Enabled());
        user.answer = mrNo;
        list.Close();
        CHECK(list.Visible());
        user.answer = mrYes;
        list.Close();
        CHECK(!list.Run->IsWorking());
        const qsizetype told = list.InvoiceLog->Text().count("taslağı oluşturuldu");
        CHECK_SAME(Cells("select count(*) from tblefatura where durum = 1"), QString::number(told));
        CHECK(told < 8);
    });
}

int main()
{
    const TTwoCompanies companies(TTwoCompanies::WithApiRows);
    TListUser user;
    EInvoices(user, companies);
    ApiRows(user);
    EArchive(user);
    Portal(user, companies);
    ClosingInTheMiddle(user);
    return failures;
}
