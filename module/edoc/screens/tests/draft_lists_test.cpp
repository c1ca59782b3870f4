// Saved invoices become drafts in bulk, and the drafts are shown, deleted and sent: e-invoices and e-archive invoices.
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/edoc/screens/drafts/code_form.h"
#include "module/edoc/screens/drafts/invoice_list.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/modal.h"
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

int main()
{
    const TTwoCompanies companies;
    TListUser user;
    EInvoices(user, companies);
    return failures;
}
