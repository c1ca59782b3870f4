#include "module/reports/screens/print/bulk_print_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>

static const TPrograms bulkPrintPrograms(
    250, {{1, 962, "Islemler_Mi", "TopluFaturaBasimi__1__962", 26064, OpenProgram<TfrmFatTopBas>}});

const TPickerDef TfrmFatTopBas::Customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#1592"};

TfrmFatTopBas::TfrmFatTopBas(TComponent* owner)
    : TKorForm(owner, "frmFatTopBas", {.tag = 26064, .width = 720, .height = 520})
{
    for (const int kind : {1746, 1747, 1748, 1749, 1750, 1751, 1754})
        xBelgeTipi->Items.Add(InvoiceText(kind));
    for (const int type : {538, 539, 540, 541, 542, 543, 1175})
        Tipi->Items.Add(InvoiceText(type));
    for (TComboBox* box : {xBelgeTipi.get(), Tipi.get()})
        box->SetStyle(csDropDownList);
    xBelgeTipi->SetItemIndex(0);
    Tipi->SetItemIndex(6);
    const QDate today = NeededSession().WorkDate().date();
    xTrh__1->SetDate(today.addDays(1 - today.day()));
    xTrh__2->SetDate(today);
    chk_subeler_dahil->SetEnabled(NeededSession().Company().MerkezMi);
    for (const char* button : {"xBelge_No_1", "xBelge_No_2"})
        static_cast<TControl*>(FindComponent(button))->OnClick = Method(this, &TfrmFatTopBas::xBelge_No_1Click);
    RaporBtn1->SetKorButtonType(kbtnPrint);
    PdfBtn->SetKorButtonType(kbtnExportDoc);
    Sonuc->SetReadOnly(true);
    SetRunning(false);
}

TAltFat TfrmFatTopBas::Kind() const
{
    constexpr TAltFat kinds[] = {afSFat, afAFat, afSIrs, afAIrs, afSSip, afASip, afDepo};
    return kinds[std::max(0, xBelgeTipi->ItemIndex())];
}

void TfrmFatTopBas::xBelge_No_1Click(TComponent* sender)
{
    TPickerRequest request{.table = IsOrder(Kind()) ? "SIPREHBER" : "FATREHBER",
        .columns = {{"FATIRS_NO", "#1142"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {"FTIRSIP = $1", {QString(AltFatKod[Kind()])}},
        .caption = Msg(1047, "Document picker")};
    if (!IsOrder(Kind()))
        request.columns.push_back({"GIB_FATIRS_NO", "#3739"});
    if (!chk_subeler_dahil->Checked())
        request.restriction.And("SUBE_KODU = $1", {QString::number(NeededSession().Branch())});
    if (const auto picked = ShowTablePicker(request))
        (sender == FindComponent("xBelge_No_1") ? xBelge_no__1 : xBelge_no__2)->SetText(picked->Key());
}

// Documents that somebody is still typing are left out.
QString TfrmFatTopBas::KolayKisitlar() const
{
    QStringList all{Sql("FTIRSIP = %1 And Coalesce(UPDATE_KODU, ' ') <> 'Y'", AltFatKod[Kind()]),
        Sql("TARIH >= %1 And TARIH < %2", xTrh__1->DateTime(), xTrh__2->DateTime().addDays(1))};
    const auto given = [](const TKorEdit* edit) { return !edit->Text().trimmed().isEmpty(); };
    const auto restrict = [&](const char* condition, const TKorEdit* edit) {
        if (given(edit))
            all += Sql(condition, edit->Text().trimmed());
    };
    restrict("FATIRS_NO >= %1", xBelge_no__1);
    if (given(xBelge_no__1))
        restrict("FATIRS_NO <= %1", xBelge_no__2);
    restrict("PROJE_KODU >= %1", xProje__1);
    if (given(xProje__1))
        restrict("PROJE_KODU <= %1", xProje__2);
    if (given(xCari__1) && given(xCari__2)) {
        restrict("CARI_KODU >= %1", xCari__1);
        restrict("CARI_KODU <= %1", xCari__2);
    }
    restrict("KOD1 = %1", xKod1);
    restrict("KOD2 = %1", xkod2);
    restrict("CARI_KODU In (Select CARI_KOD From TBLCASABIT Where GRUP_KODU = %1)", xCari_group);
    if (Tipi->ItemIndex() < 6)
        all += Sql("TIPI = %1", Tipi->ItemIndex() + 1);
    if (!chk_subeler_dahil->Checked())
        all += Sql("SUBE_KODU = %1", NeededSession().Branch());
    return all.join(" And ");
}

std::vector<TStoredDocument> TfrmFatTopBas::Documents() const
{
    const CachedRows rows(
        Database().run(Sql("Select FATIRS_NO, CARI_KODU, SUBE_KODU From %1 Where %2 Order By SUBE_KODU, FATIRS_NO",
            SqlPiece{AltFatUstTablo[Kind()]}, SqlPiece{KolayKisitlar()})
                           .toStdString()));
    std::vector<TStoredDocument> documents;
    for (int i = 0; i < rows.RowCount(); i++)
        documents.push_back({rows.Text("FATIRS_NO", i), rows.Text("CARI_KODU", i), rows.Integer("SUBE_KODU", i)});
    return documents;
}

void TfrmFatTopBas::SetRunning(bool on)
{
    RaporBtn1->SetEnabled(!on);
    PdfBtn->SetEnabled(!on);
    DurdurBtn->SetEnabled(on);
}

void TfrmFatTopBas::PdfBtnClick(TComponent*)
{
    TSaveDialog dialog(this);
    dialog.FileName = xBelgeTipi->Text() + ".pdf";
    dialog.Filter = "PDF (*.pdf)|*.pdf";
    dialog.DefaultExt = "pdf";
    dialog.Options += ofOverwritePrompt;
    if (dialog.Execute())
        Run(dialog.FileName);
}

void TfrmFatTopBas::Run(const QString& pdfFile)
{
    if (const Verdict right = CheckDateLockForDate(KindProgram(Kind()), poView); !right)
        RaiseWarning(right.reason);
    TBulkPrintRequest request{.Kind = Kind(), .Documents = Documents(), .PdfFile = pdfFile};
    if (request.Documents.empty())
        return Sonuc->SetText(Msg(26065, "No document fits."));
    const TRef<TfrmFatTopBas> self = this;  // the window may be closed while it runs
    request.GoOn = [&](size_t done) {
        if (self && done % 10 == 0) {
            Sonuc->SetText(QString("%1 / %2").arg(done).arg(request.Documents.size()));
            Application().ProcessMessages();
        }
        return self && DurdurBtn->Enabled();
    };
    const auto ended = qScopeGuard([&] {
        if (self)
            SetRunning(false);
    });
    SetRunning(true);
    const TBulkPrintResult result = PrintStoredDocuments(request);
    const QString end = result.Stopped
        ? Msg(26066, "Stopped: nothing was printed.")
        : Msg(2841, "Bulk printing has ended.")
            + QString(" (%1 / %2)").arg(result.Documents).arg(request.Documents.size());
    if (self)
        Sonuc->SetText((QStringList(end) + result.Failures).join("\r\n"));
}
