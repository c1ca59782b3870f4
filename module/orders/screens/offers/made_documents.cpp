/*
 * Shows the user what a conversion has just made, in one of two ways. TfrmGridListe lists the
 * documents with a tick for each and prints the ticked ones in one request. ReportMadeDocuments
 * instead passes their numbers to a report thread, which reads the documents from the database
 * again and shows them in a report form. Both take the same list of made documents and copy what
 * they need from it, so the caller may drop it afterwards.
 */
#include "module/orders/screens/offers/made_documents.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/kind_rules.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/reports/screens/module_report.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TBasilacakBelge, GRID_FIELD(Selected, .msg = 32786, .width = 56, .editable = true),
    GRID_FIELD(No, .msg = 1114, .width = 140), GRID_FIELD(Tarih, .msg = 503, .width = 96),
    GRID_FIELD(CariKod, .msg = 943, .width = 130), GRID_FIELD(CariIsim, .msg = 1122, .width = 260))

static QString MadeDocumentsCaption(TAltFat kind)
{
    return IsOrder(kind) ? Msg(40, 556, "Orders that were made") : Msg(40, 557, "Offers that were made");
}

// Each document is copied into a row of its own that starts unticked. The grid is bound last, when
// the rows are complete.
TfrmGridListe::TfrmGridListe(TComponent* owner, TAltFat kind, const std::vector<TOlusanBelge>& made)
    : TKorForm(owner, "frmGridListe", {.width = 720, .height = 360, .catalogue = 1}), kind(kind)
{
    Position = poMainFormCenter;
    SetCaption(MadeDocumentsCaption(kind));
    MakeCancelButton(*btnKapat);
    for (const TOlusanBelge& document : made)
        documents.push_back(std::make_unique<TBasilacakBelge>(TBasilacakBelge{document}));
    xgGosterim->SaveLayoutEnable = false;
    xgGosterim->OnCellDblClick = Method(this, &TfrmGridListe::RowDblClick);
    xgGosterim->BindToList(documents);
}

// Serves both buttons: btnHepsi ticks every row, and the other one, being a different sender,
// clears them.
void TfrmGridListe::MarkAll(TComponent* button)
{
    xgGosterim->CheckAll(*xgGosterim->GetColumnByPropName("Selected"), button == btnHepsi);
}

// A double click anywhere else in a row turns its tick. The tick column is left out because it is
// editable itself, and a negative record means that no row was hit.
void TfrmGridListe::RowDblClick(TComponent*, int record, TGridCol* column)
{
    if (TGridCol* tick = xgGosterim->GetColumnByPropName("Selected"); record >= 0 && column != tick)
        xgGosterim->Toggle(record, *tick);
}

static const TSpecialParam printLeavesOpen{
    "TEKLIF", "DIZAYNPENCERESINIKAPATMA", 44209, "The window stays open after the documents of an offer were"};

void TfrmGridListe::btnBasimClick(TComponent*)
{
    TBulkPrintRequest request{.Kind = kind, .Documents = {}};
    for (const auto& document : documents)
        if (document->Selected)
            request.Documents.push_back({document->No, document->CariKod, NeededSession().Branch()});
    // With nothing ticked the window stays open, so the user can tick lines and try again.
    if (request.Documents.empty())
        return void(ShowMessageDialog(Msg(40, 308, "No line is ticked."), mkWarning));
    // Printing runs under the program that belongs to the kind of document, not under the one that
    // opened this list.
    const ProgramScope program(KindProgram(kind));
    if (const QStringList failures = PrintStoredDocuments(request).Failures; !failures.isEmpty())
        ShowMessageDialog(failures.join('\n'), mkWarning);
    // Failures have been shown by now and do not hold the window; only the setting does.
    if (!printLeavesOpen.IsOn())
        ModalResult = mrOk;
}

namespace {
// The numbers are held by value, since the thread may still be working when the caller's list is
// gone.
class TMadeDocumentsReport : public TFaturaRaporThread {
public:
    TMadeDocumentsReport(TRaporForm& form, TAltFat kind, QStringList numbers)
        : TFaturaRaporThread(form), kind(kind), numbers(std::move(numbers))
    {}
private:
    QString Statement() const override
    {
        // The table depends on the kind. The branch is part of the condition because a number
        // alone does not tell whose document it is, and the left join keeps a document whose
        // customer has no card.
        return Sql("Select M.FTIRSIP, M.YEDEK, M.FATIRS_NO, M.TARIH, M.CARI_KODU, C.CARI_ISIM From %1 M Left Join "
                   "TBLCASABIT C On C.CARI_KOD = M.CARI_KODU Where M.SUBE_KODU = %2 And M.FTIRSIP = %3 And "
                   "M.FATIRS_NO In %4 Order By M.FATIRS_NO",
            SqlPiece{AltFatUstTablo[kind]}, NeededSession().Branch(), AltFatKod[kind], numbers);
    }
    void DeclareColumns() override
    {
        RapFrm.SetCaption(MadeDocumentsCaption(kind));
        TextColumn(InvoiceText(IsOrder(kind) ? 525 : 32756), TextOf("FATIRS_NO"), DocumentLink());
        TextColumn(Msg(503, "Date"), DateOf("TARIH"));
        TextColumn(Msg(943, "Customer code"), TextOf("CARI_KODU"), CardLink(ActCasabit, "CARI_KODU"));
        TextColumn(Msg(1122, "Customer name"), CustomerName());
    }
    // The columns hold no amounts to add up.
    bool HasTotalLine() const override { return false; }
    const TAltFat kind;
    const QStringList numbers;
};
}

void ReportMadeDocuments(TOnSorguForm& prequery, TAltFat kind, const std::vector<TOlusanBelge>& made)
{
    QStringList numbers;
    for (const TOlusanBelge& document : made)
        numbers += document.No;
    // The new form belongs to the prequery form and takes over its report structure. The choices
    // can be cleared only after that move, and the thread starts last, when the form is ready for
    // it.
    auto* result = TForm::New<TRaporForm>(&prequery);
    prequery.MoveRaporYapi(*result);
    result->Data.ClearChoices();  // they were about the lines
    TRaporThread::Start(std::make_unique<TMadeDocumentsReport>(*result, kind, numbers));
}
