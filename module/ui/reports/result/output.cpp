// The ways on which a result leaves the program: paper, files, kept results, mail.
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/text/text.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/reports/book/book_files.h"
#include "module/ui/reports/result/base_report_form.h"
#include "module/ui/reports/result/print_log.h"
#include "module/ui/reports/result/saved_results.h"
#include "platform/base/errors.h"
#include "platform/system/office.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/attention.h"
#include "platform/ui/dialogs.h"
#include <QFileInfo>

template <class Signature> static Signature* Extension(const char* name)
{
    return GetModuleDLLProc<Signature>(ReportExtensionLibrary, name);
}

// The classic book is an .xls where LibreOffice can write one. An XLSX is never called so: spreadsheets warn of it.
static bool WritesXls(const IRaporBook& book) { return book.IsClassic() && OfficeWrites("xls"); }

static void HandToUser(const QString& file, const char* verb)
{
    if (Host)
        Host->Deliver(file, verb);
}

void TBasisRaporForm::CallExtension(const char* name)
{
    if (const auto call = Extension<void(TBasisClass&, TBasisRaporForm&)>(name))
        call(*session, *this);
}

// A form that was only opened to print closes, unless something went wrong: then the user still has the result.
void TBasisRaporForm::SendOut()
{
    if (incomplete || std::exchange(sentOut, true))
        return;
    RaporBook->SetSheet(1);
    try {
        const auto parameters = GetCachedParamQuery(PRM_GENEL);
        const bool mayExport = KorPrgNo <= 0 || HasExcelExportRight({KorMdlNo, KorPrgNo});
        if (parameters->IsOn("RAPORSONUCLARI") && parameters->Integer("RAPORSAYISI") > 0 && !ReportFileLoading
            && mayExport)
            SaveResult(DosyaAck);
        DigerDosyalariSakla();
        if (isDownload() || (Yazici() && IsWebStyleDesktop()))
            DownloadReportFile(!isDownload());
        else if (!Yazici())
            return CallUser(*this);
        else if (!YaziciyaGonder())
            return SetWindowState(wsNormal);
    } catch (const std::exception& error) {
        SetWindowState(wsNormal);
        ShowMessageDialog(QString::fromUtf8(error.what()), mkError);
        return;
    }
    Kapaniyor = true;
    PostMessage(Handle(), WM_CLOSE);
}

// --- paper

void TBasisRaporForm::PrintReport()
{
    if (IsWebStyleDesktop())
        return DownloadReportFile(true);
    YaziciAyar = false;  // by hand the user is asked again
    YaziciyaGonder();
}

static const TSpecialParam printerNotAsked{
    "RAPOR", "YAZICIAYARLARISORULMASIN", 44220, "Reports are printed without asking for the printer."};

bool TBasisRaporForm::YaziciyaGonder()
{
    if (KopyaSayisi < 1)
        return true;
    int pages = 0;
    try {
        if (Taslak && RaporBook->IsClassic())
            for (int copy = 0; copy < KopyaSayisi; copy++)
                DraftYaz(pages);
        else if (KacSayfaGoster())
            pages = KopyaSayisi * RaporBook->PageCount();
        else {
            RaporBook->PrintCopies = KopyaSayisi;
            if (!RaporBook->FilePrintEx(!YaziciAyar && !printerNotAsked.IsOn()))
                return false;
            LogPrint(RaporBook->PrinterName, KopyaSayisi);
        }
    } catch (const std::exception& error) {
        ShowMessageDialog(Msg(10, 1133, "The report could not be printed.") + '\n' + error.what(), mkError);
        return false;
    }
    if (const auto show = pages ? Extension<void(TBasisClass&, TBasisRaporForm&, int)>("ShowInformation") : nullptr)
        show(*session, *this, pages);
    else if (pages && HasSuiteLibrary(ReportExtensionLibrary))
        ShowMessageDialog(Msg(10, 1131, "The report extension cannot show"), mkNotice);
    if (session->State().RaporlarLogaYazilsin)
        WriteInternalLog("RAPOR-YAZICI", Caption());
    return true;
}

void TBasisRaporForm::LogPrint(const QString& printer, int copies)
{
    if (GetCachedParamQuery(PRM_LOG)->IsOn("BASIMLOG"))
        WriteDznBasimLog({.printer = printer, .pages = RaporBook->PageCount(), .copies = copies});
}

void TBasisRaporForm::Preview()
{
    RaporBook->FilePrintPreview();
    LogPrint("RAPOR-YAZICI", 1);
}

void TBasisRaporForm::DraftYaz(int& pages)
{
    if (!RaporBook->IsClassic())
        return;
    if (SaklanmisTaslak) {
        CallExtension("PrintDraftReport");
        if (const auto count = KacSayfaGoster() ? Extension<int(TBasisRaporForm&)>("NumberOfPage") : nullptr)
            pages += count(*this);
        else if (KacSayfaGoster())
            ShowMessageDialog(Msg(10, 1129, "The report extension cannot count"), mkNotice);
        return;
    }
    if (DraftLayout.ColWidthArr.size() < size_t(RaporBook->LastCol()))
        RapFormat_Draft({-1, 1, 0, RaporBook->MaxCol});
    const TDraftText draft = DraftOf(*RaporBook, DraftLayout, {Perfore, AltSatSifirla, HeaderTimeStamp()});
    if (KacSayfaGoster())
        pages += draft.pages;
    else
        PrintRaw(RaporBook->PrinterName, Caption(), draft.bytes);
}

void TBasisRaporForm::TaslakOku(TDraftParam& settings)
{
    settings = {};
    const auto read = Extension<void(TBasisClass&, TBasisRaporForm&, TDraftParam&)>("TaslakParamOku");
    if (read && SaklanmisTaslak && !ReportUnqId.isEmpty())
        read(*session, *this, settings);
}

// --- files

void TBasisRaporForm::DownloadReportFile(bool showPreview)
{
    QString name = TurkishToAscii(ReplaceFileNameChars(DownloadReportFileName)).replace('&', '_');
    name = name.isEmpty() ? NewGuidText() : name;
    const QString file = GetTempFolder() + name + (showPreview ? ".pdf" : WritesXls(*RaporBook) ? ".xls" : ".xlsx");
    if (RaporBook->Write(file, showPreview ? bfPdf : bfExcel))
        HandToUser(file, showPreview ? "print" : "download");
}

QStringList TBasisRaporForm::txtKaydet(const QString& file)
{
    QStringList written;
    if (!RaporBook->OnExcelExportRightCheck())
        return written;
    for (const TBookSheet& sheet : RaporBook->Sheets) {
        written += RaporBook->NumSheets() == 1 ? file : file + '_' + QString::number(written.size() + 1) + ".txt";
        WriteSheetText(*RaporBook, sheet, written.last(), '\t');
    }
    return written;
}

void TBasisRaporForm::DigerDosyalariSakla()
{
    RaporBook->PdfPassWord = PdfPassWord;
    SaveOtherFile(ExcelFileName, bfExcel, OfficeWrites("xls") ? ".XLS" : ".xlsx");
    SaveOtherFile(TextFileName, bfText, ".TXT");
    SaveOtherFile(HTMLFileName, bfHtml, ".HTM");
    SaveOtherFile(PdfFileName, bfPdf, ".PDF");
}

static void SignReportFile(const QString& file)
{
    try {
        const auto sign = GetModuleDLLProc<void(TBasisClass&, const QString&)>("EImza", "SignFile");
        if (!sign)
            RaiseWarning(Msg(27011, "The e-signature component is not installed."));
        sign(NeededSession(), file);
    } catch (const std::exception& error) {
        RaiseWarning("Rapor dosyası\n" + file + " dosyası imzalanamadı \n" + error.what());
    }
}

void TBasisRaporForm::SaveOtherFile(const QString& name, TBookFileType type, const char* ending)
{
    if (name.trimmed().isEmpty())
        return;
    const QString file = name.trimmed() + (QFileInfo(name.trimmed()).suffix().isEmpty() ? ending : "");
    const QStringList written = type == bfText ? txtKaydet(file)
        : RaporBook->Write(file, type)
        ? QStringList(file)
        : QStringList();
    for (const QString& each : SignFiles ? written : QStringList())
        SignReportFile(each);
}

QString TBasisRaporForm::ExcelKaydet(const QString& file)
{
    const bool asNamed = !RaporBook->IsClassic() || file.endsWith(".xlsx", Qt::CaseInsensitive);
    const QString name = asNamed ? file : WithEnding(file, WritesXls(*RaporBook) ? ".xls" : ".xlsx");
    return RaporBook->Write(name, bfExcel) ? name : QString();
}

// The chosen name with the ending of the chosen filter, or of the filter that the typed ending names; empty: given up.
static QString AskFileName(const QString& proposed, const QString& filter)
{
    TSaveDialog dialog(nullptr);
    dialog.Filter = filter;
    dialog.FileName = ReplaceFileNameChars(proposed).replace('.', ' ');
    dialog.InitialDir = IsWebStyleDesktop() ? QString() : GetSpecialFolder(SpecialFolder::Documents);
    dialog.Options += ofOverwritePrompt;
    if (!dialog.Execute())
        return {};
    const auto filters = dialog.Filters();
    for (const TFileDialog::TFilter& each : dialog.FilterIndex == 1 ? filters : decltype(filters)())
        if (dialog.FileName.endsWith(each.patterns[0].mid(1), Qt::CaseInsensitive))
            return dialog.FileName;
    const size_t chosen = std::min(size_t(std::max(dialog.FilterIndex, 1)), filters.size()) - 1;
    return WithEnding(dialog.FileName, filters[chosen].patterns[0].mid(1).toLower());
}

void TBasisRaporForm::SaveAs()
{
    const QString excel = Msg(-1307, "Excel file"), oldExcel = excel + "|*.xls|";
    const QString classicFilter = Msg(-1306, "Text file") + "|*.txt|" + (WritesXls(*RaporBook) ? oldExcel : QString())
        + Msg(-1308, "Report file") + "|*.vts|HTML|*.html|PDF|*.pdf|" + excel + " (xlsx)|*.xlsx";
    const QString file = AskFileName(
        Caption(), RaporBook->IsClassic() ? classicFilter : RaporBook->GetSaveDialogFilter());
    if (file.isEmpty())
        return;
    if (file.endsWith(".xls", Qt::CaseInsensitive) && !OfficeWrites("xls"))
        RaiseWarning(Msg(27019, "The old .xls format needs LibreOffice. Choose .xlsx."));
    static const QHash<QString, TBookFileType> types{{"vts", bfVts}, {"html", bfHtml}, {"pdf", bfPdf}, {"txt", bfText}};
    const TBookFileType type = types.value(QFileInfo(file).suffix().toLower(), bfExcel);
    const QStringList written = type == bfText ? txtKaydet(file)
        : RaporBook->Write(file, type)
        ? QStringList(file)
        : QStringList();
    for (const QString& each : IsWebStyleDesktop() ? written : QStringList())
        HandToUser(each, "download");
    if (!written.isEmpty() && !IsWebStyleDesktop())
        RaporStatus->SetSimpleText("✓ " + Msg(20121, "%1 was saved.").arg(written.join(", ")));
}

void TBasisRaporForm::SendToExcel()
{
    const QString file = AskFileName(
        Caption(), Msg(-1307, "Excel file") + (WritesXls(*RaporBook) ? "|*.xls|Excel (xlsx)|*.xlsx" : "|*.xlsx"));
    if (const QString written = file.isEmpty() ? file : ExcelKaydet(file); !written.isEmpty())
        HandToUser(written, "open");
}

// --- kept results

void TBasisRaporForm::AskAndSaveResult()
{
    if (!RaporBook->MayExport())  // a kept result is a workbook that other programs read
        return;
    const QString description =
        ShowInputBox({.caption = Msg(27012, "Description of the result"), .initial = DosyaAck, .maxLength = 200})
            .toString();
    if (!description.isEmpty())
        SaveResult(description);
}

void TBasisRaporForm::SaveResult(const QString& description)
{
    if (TRaporSonucEng results(RaporBook.get(), draftNo); !results.SaveRapor(description))
        ShowMessageDialog(Msg(-6606, "The result of the report could not be kept.") + '\n' + results.Error, mkError);
}
