// From the pre-query to the result form: everything that the user chose.
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/prequery/last_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/reports/result/report_form.h"
#include "module/ui/reports/result/user_columns.h"
#include <QScopeGuard>

TRaporForm* TOnSorguForm::ActiveRaporForm() const { return static_cast<TRaporForm*>(activeResult.get()); }

void TOnSorguForm::RunWithBook(bool classic, const std::function<void()>& run)
{
    const auto restore = qScopeGuard([before = UseFormulaOneReport()] { UseFormulaOneReport() = before; });
    UseFormulaOneReport() = classic;
    run();
}

void TOnSorguForm::ReportStyleClick(TComponent* item)
{
    RunWithBook(item == btnRaporTuru ? UseFormulaOneReport() : item == FormulaOne1, [this] { RaporBtn1->Click(); });
}

void TOnSorguForm::MoveRaporYapi(TRaporForm& result)
{
    activeResult = &result;
    ncOlcek->ClearActiveControl();
    result.Data = Data;
    // A cumulative report has a row for each group of its last order field, and nothing but totals to write there.
    if (Data.Kumule && !Data.order.empty())
        result.Data.order.back().sum = true;
    result.ReportUnqId = ReportUnqId;
    result.ProgNo = KorPrgNo;
    result.Unattended = FromRaporCalistir;
    result.SetCaption(Caption());
    result.DosyaAck = result.DownloadReportFileName = result.RaporBook->Title = Baslik->Text();
    result.RaporBook->ShowZeroValues = !SifirBasma->Checked();
    MoveDraft(result);
    MovePrintSettings(result);
    MovePageHeader(result);
    if (!FromRaporCalistir) {
        MoveOutputOptions(result);
        if (result.Yazici() || result.isDownload())
            result.SetWindowState(wsMinimized);
        result.Show();
        if (IsWebStyleDesktop())
            result.ShowWaitingDialog(Caption(), "Rapor Hazırlanıyor..");
    }
    TPreQuery chosen = Data;
    chosen.quickRows.clear();  // each run adds its own
    ClearRestrictionData();
    SetData(RanWith, QVariant::fromValue(chosen));
}

void TOnSorguForm::MoveOutputOptions(TRaporForm& result) const
{
    const bool downloads = EkranYazici->ItemIndex() == 2 && IsWebStyleDesktop() && AllowWebStylePrintLayout();
    result.YaziciIslemi = downloads ? yiDownload : TYaziciIslemi(EkranYazici->ItemIndex());
    result.YaziciAyar = YaziciAyar->Checked();
    if (result.YaziciAyar)
        result.RaporBook->FilePrintSetupDlg();

    // A field that holds no more than the user's folder names no file.
    const auto file = [&](const TKorEdit& edit) {
        return edit.Text().compare(RapSvDir, Qt::CaseInsensitive) == 0 ? QString() : edit.Text().trimmed();
    };
    result.ExcelFileName = file(*ExcelDosya);
    result.TextFileName = file(*TextDosya);
    result.HTMLFileName = file(*HTMLDosya);
    result.PdfFileName = file(*PdfDosya);
    result.PdfPassWord = PdfPassWordEdit->Text();
    result.SignFiles = cbSignFiles->Enabled() && cbSignFiles->Checked();
}

void TOnSorguForm::MovePrintSettings(TRaporForm& result) const
{
    IRaporBook& book = *result.RaporBook;
    book.PrintLandscape = LandScape->ItemIndex() == 1;
    book.PrintGridLines = false;
    book.PrintLeftMargin = 0.5;
    book.PrintScaleFitToPage = true;
    book.PrintScaleFitHPages = 1;
    book.PrintTitles = "A1:IV1";
    book.PrintCopies = result.KopyaSayisi = std::max(Kopya->AsInteger(), 1);
    result.Taslak = TaslakCB->Checked();
    result.SaklanmisTaslak = cbSakTas->Enabled() && cbSakTas->Checked();
    if (Perfore->AsInteger() > 0)
        result.Perfore = Perfore->AsInteger();
}

// 0: nothing; 1: the name; 2: with what the law asks for on a company's papers.
static QString CompanyHeading(int choice)
{
    const QString name = NeededSession().State().SirketAdi;
    TXQuery branch;
    if (choice == 1)
        return name.left(40);
    if (choice != 2 || !branch.RecSQL(Sql("Select * From TBLSUBELER Where SUBE_KODU = %1", NeededSession().Branch())))
        return {};
    const auto text = [&](const char* column) { return branch.FieldByName(column).AsString(); };
    return name.left(50) + ' ' + text("WEBADRESI").left(30) + '\n' + Msg(-5209, "Trade register:")
        + text("TICARETSICILINO") + '/' + text("TICARETSICILIADRESI");
}

void TOnSorguForm::MovePageHeader(TRaporForm& result) const
{
    IRaporBook& book = *result.RaporBook;
    const QString left = CompanyHeading(SirketAdi->ItemIndex());
    const QString centre = BaslikYaz->Checked() ? Baslik->Text() : QString();
    const QString right = TarihSaat->Checked() ? TBasisRaporForm::HeaderTimeStamp() : QString();
    const auto coded = [](const char* code, QString text) {
        return text.isEmpty() ? "" : code + text.replace('&', "&&");
    };
    const QString below = centre.isEmpty() ? "" : QString(" \n").repeated(left.count('\n'));  // the company's lines
    book.SetPrintHeader(coded("&L", left) + coded("&C", below + centre) + coded("&R", right));
    book.PrintHeaderLeft = left;
    book.PrintHeaderCenter = centre;
    book.PrintHeaderRight = right;
    book.PrintFooter = SayfaNo->Checked() ? "&R&P" : "";
    result.PrintHeaderNS = book.PrintHeader();
    result.PrintFooterNS = book.PrintFooter;
}

// A damaged definition must not keep the draft from running, nor its owner from the wizard that replaces it.
static std::shared_ptr<TUserDefinedReportFieldsManager> ColumnsOf(const TRaporTaslakBilgi& draft, bool unattended)
{
    const QString stored = draft.CustomColumn();
    try {
        if (const auto columns = TUserDefinedReportFieldsManager::Deserialize(stored, true))
            return columns;
    } catch (const EKorvanWarning& damage) {
        if (unattended)
            throw;
        ShowMessageDialog(damage.what(), mkWarning);
    }
    return std::make_shared<TUserDefinedReportFieldsManager>();
}

// The user-defined columns belong to the draft. They are a query that runs for all who use it, so only its owner's
// changes are kept.
void TOnSorguForm::MoveDraft(TRaporForm& result) const
{
    const std::optional<TRaporTaslakBilgi> draft = TRaporTaslakEngine::FindRaporTaslakBilgi(ReportIncKeyNo);
    if (!draft)
        return;
    const auto columns = ColumnsOf(*draft, FromRaporCalistir);
    const auto store = [draft](const QString& text) {
        if (!draft->IsMine())
            RaiseWarning(Msg(27559, "Only its owner can change the columns of a draft."));
        draft->SaveCustomColumn(text);
    };
    columns->OnSaveItem = [store, set = columns.get()] { store(set->Serialize(true)); };
    columns->OnDeleteItem = [store] { store({}); };
    result.SetRapForDataSiraNo(ReportIncKeyNo, columns);
}
