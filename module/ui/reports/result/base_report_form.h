// The window of a report's result: its book, links from cells to documents, and every way out: paper, files, mail.
// Reports write into its descendant TRaporForm (report_form.h).
#pragma once
#include "module/ui/framework/base_form.h"
#include "module/ui/links/form_link.h"
#include "module/ui/reports/book/draft_print.h"
#include "module/ui/reports/book/report_book.h"
#include "module/ui/reports/prequery/prequery_model.h"
#include "platform/ui/controls/tool_bar.h"
class TUserDefinedReportFieldsManager;

enum TYaziciIslemi : uint8_t { yiYazMa, yiYaz, yiSayfaGoster, yiDownload };  // show, print, count pages, download

// Exports of the report extension library, all optional:
//     void RaporPostala, RaporSakla, RaporOku, PrintDraftReport, TaslakGoster (TBasisClass&, TBasisRaporForm&)
//     void ShowInformation(TBasisClass&, TBasisRaporForm&, int pages)      int NumberOfPage(TBasisRaporForm&)
//     void TaslakParamOku(TBasisClass&, TBasisRaporForm&, TDraftParam&)    and those of book/page_setup.h
class TBasisRaporForm : public TBasisKorForm {
public:
    explicit TBasisRaporForm(TComponent* owner, const char* name = "RaporForm");
    // clang-format off
    Ctl<TToolBar> tbRapor{this, "tbRapor", {.align = alTop}};
    Ctl<TPanel> Panel1{this, "Panel1", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TStatusBar> RaporStatus{pnlAlt, "RaporStatus", {.align = alClient}};
    Ctl<TProgressBar> frmOlcek{pnlAlt, "frmOlcek", {.align = alRight}};
    // clang-format on
    Own<TMainMenu> mnRaporMain{this, "mnRaporMain"};
    Own<TImageList> ilRapor{this, "ilRapor"};
    TMenuItem* Item(const char* name) const;  // "mnYaz", "mnKaydet", "mnEPosta"; null when this form has none
    const std::unique_ptr<IRaporBook> RaporBook;

    // What the pre-query hands over.
    TPreQuery Data;  // restrictions, order, groups and scales
    TRaporYapisi FRaporYapisi;
    QString ReportUnqId;  // empty: no private results, no draft settings
    int ProgNo = -1;      // whose right to change counts; -1: no check
    bool CheckRight = true;
    TYaziciIslemi YaziciIslemi = yiYazMa;
    int KopyaSayisi = 1;
    bool Taslak = false, SaklanmisTaslak = false;  // print as a text draft; by the stored settings
    int Perfore = 0;                               // lines of a draft's page
    bool AltSatSifirla = false;                    // no free lines at its foot
    bool YaziciAyar = false;                       // the printer was set up before the run: nobody is asked again
    QString PrintHeaderNS, PrintFooterNS;
    QString ExcelFileName, TextFileName, HTMLFileName, PdfFileName, PdfPassWord, DownloadReportFileName;
    bool SignFiles = false;
    QString DosyaAck;                // proposed description of a kept result
    bool ReportFileLoading = false;  // the book comes from a kept result
    bool NoSwapColumnPosition = false;
    bool Unattended = false;  // it runs for a caller, who is told of a failure in the place of a user
    // The draft that the result belongs to, with its user-defined columns.
    void SetRapForDataSiraNo(int draft, std::shared_ptr<TUserDefinedReportFieldsManager> columns = {});
    int RapForDataSiraNo() const { return draftNo; }

    // The run
    virtual void SetBitti(bool finished, bool raporModulu = false);
    bool Bitti = false, Kapaniyor = false;  // finished; closing
    bool HeaderWriting = false;             // titles are being written: rows do not advance, nothing breaks
    bool Incomplete() const { return incomplete; }
    void MarkIncomplete(const QString& reason);  // the book says so, and nothing goes out by itself
    std::function<void()> OnModifyColumns;       // gives a new sheet its column formats
    TNotifyEvent OnKorScrSys_RaporAcilis, OnKorScrSys_RaporKapanis;
    void ShowWaitingDialog(const QString& header, const QString& message);  // while it prints or downloads
    bool Yazici() const;
    bool KacSayfaGoster() const { return YaziciIslemi == yiSayfaGoster; }
    bool isDownload() const;
    bool DuzeltmeHakki() const;  // the right to change the result
    void KilitKontrol();
    int MaxRow() const { return RaporBook->MaxRow; }
    static QString HeaderTimeStamp();

    // Links from cells of the current sheet. A maker is asked only when the user points at its cell.
    using TLinkMaker = std::function<TKorFormLink()>;
    void SetLink(int row, int col, TLinkMaker link);
    std::optional<TKorFormLink> LinkAt(int row, int col) const;
    void RunLink(int row, int col);

    // Number formats and widths (layout_rules.cpp)
    void ColNDS(int col, TNDSType kind, int row = -1);  // -1: the whole column
    QString GetNumberFormat(const QString& pattern, TNDSType kind, int col);
    QSet<int> WholeColumns;  // of days, codes and the like
    TNDSType GetNDSKolon(int col) const { return columnKinds.at(size_t(col)); }
    void SetNDSKolon(int col, TNDSType kind) { columnKinds.at(size_t(col)) = kind; }
    double GetNDSOlcek(TNDSType kind) const { return Data.scales[kind]; }  // 1000: numbers are shown in thousands
    void SetNDSOlcek(TNDSType kind, double scale) { Data.scales[kind] = scale; }
    std::set<int> ExceptionalColumns;  // as wide as their usual text, not as their longest
    bool UseMaxColumnWidth = false;
    int HeaderTolerance = 15;
    void KirilimSatiriYap(int row) { KirilimSatiriHucresiYap(row, 1); }  // marks a break row
    void KirilimSatiriHucresiYap(int row, int col);
    void KolonlariDegistir();  // mirrors the columns, for those who read from the right
    void RapFormat_Draft(TCellRange range);
    TDraftLayout DraftLayout;

    // Ways out (output.cpp)
    virtual void PrintReport();
    bool YaziciyaGonder();  // false: given up, or failed with a word to the user
    void DraftYaz(int& pages);
    void TaslakOku(TDraftParam& settings);
    void DownloadReportFile(bool showPreview);
    void DigerDosyalariSakla();
    QStringList txtKaydet(const QString& file);  // one file a sheet
    QString ExcelKaydet(const QString& file);    // the name written; empty: the user may not export

    void KeyDown(uint16_t& key, unsigned shift) override;
    void DoClipboardCommand(int command) override;
    bool NeedsFormNavigator() const override { return false; }
protected:
    ~TBasisRaporForm() override;
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void DoClose(TCloseAction& action) override;
    virtual void WriteUserColumns(TUserDefinedReportFieldsManager&) {}
    void SendOut();  // what the run asked for: kept result, files, paper; once
    const TNDSVal& Decimals();
    bool isSerbestReport = true;  // a free report has the menus of a whole spreadsheet
private:
    void BuildMenus();
    void BuildFreeReportMenu(class TSheetMenus& menus, TMenuItem& report);
    void BuildResultMenu(TSheetMenus& menus, TMenuItem& report);
    void BuildWebReportMenu(TSheetMenus& menus, TMenuItem& report);
    void ShowCommands();
    void AskAndSaveResult();
    void PrepareChart();
    QJsonArray DescribeColumns(bool detailed) const;  // for the web report
    void Finish();
    static uint64_t LinkKey(int sheet, int row, int col);
    void MoveLinks(const std::function<bool(int sheet, int& row, int& col)>& move);  // false: its cell is gone
    void SaveResult(const QString& description);
    void SaveOtherFile(const QString& name, TBookFileType type, const char* ending);
    void LogPrint(const QString& printer, int copies);
    void SaveAs();
    void SendToExcel();
    void Preview();
    void CallExtension(const char* name);
    QHash<uint64_t, TLinkMaker> links;
    std::array<TNDSType, TWorkbook::MostColumns + 1> columnKinds{};
    std::optional<TNDSVal> decimals;
    std::array<QString, 9> patterns;  // by kind of number
    std::shared_ptr<TUserDefinedReportFieldsManager> customColumns;
    int draftNo = -1;
    bool fromReportModule = false, incomplete = false, finishedOnce = false, sentOut = false;
};
