// The frame of the module's list reports. A report is its options, its query and its columns; titles, lines, breaks,
// totals, links, stopping and failures are the frame's. See ../README.md.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/reports/result/report_thread.h"

class TFaturaRaporThread : public TRaporThread {
public:
    using TRaporThread::TRaporThread;
protected:
    // The steps of a report, in their order. The first two run in the report's thread, and only they may read the
    // database; the others run in the form's.
    virtual QString Statement() const = 0;              // by TReportQuery, from RapFrm.Data and the options
    virtual void ReadMore() {}                          // what else the lines need: once a report, never once a row
    virtual void DeclareColumns() = 0;                  // none: the report writes its titles itself
    virtual void WriteOpening() {}                      // above the titles
    virtual void WriteRecord() { WriteLine(); }         // for each row of the statement: no line, one, or several
    virtual void WriteClosing() {}                      // below the totals
    virtual bool HasTotalLine() const { return true; }  // false: sums serve the breaks alone

    // For DeclareColumns. A value is asked for whenever a line is written.
    using TTextValue = std::function<QString()>;
    using TNumberValue = std::function<double()>;
    using TLinkValue = std::function<TBasisRaporForm::TLinkMaker()>;
    void TextColumn(const QString& title, TTextValue value, TLinkValue link = {});
    void NumberColumn(const QString& title, TNDSType kind, TNumberValue value, TLinkValue link = {});
    // With subtotals and a grand total; these may count something else than the line shows.
    void SumColumn(const QString& title, TNDSType kind, TNumberValue value, TNumberValue summed = {});
    static constexpr double Blank = std::numeric_limits<double>::quiet_NaN();  // a number that leaves its cell empty
    size_t ColumnCount() const { return columns.size(); }
    // Values and links out of the current row.
    TField& Field(const char* name) const { return StQuery->FieldByName(name); }
    TTextValue TextOf(const char* field) const;
    TTextValue DateOf(const char* field) const;
    TNumberValue NumberOf(const char* field) const;
    TTextValue DocumentNumber(bool official) const;
    TTextValue CustomerName() const;
    TLinkValue DocumentLink() const;  // by FTIRSIP, FATIRS_NO, CARI_KODU and YEDEK
    TLinkValue CardLink(TKorLinkAction card, const char* keyField) const;
    void BranchColumns();  // the branch, and for the holding its business unit

    // For WriteRecord and WriteClosing.
    void WriteLine();  // all columns, with the values that they have now
    struct TFreeCell {
        QVariant value;  // a text or a number
        TNDSType kind = ndstNone;
        TBasisRaporForm::TLinkMaker link{};
        int sumSlot = 0;  // of RapFrm.Agg_Genel, which the report itself reads
    };
    // Outside breaks and totals. Sections have fonts of their own.
    void WriteFreeLine(const std::vector<TFreeCell>& cells, TReportLine style = rlLine, int section = 0);
    virtual void CompleteTotals(std::vector<TFreeCell>&) {}  // the line of totals, before it is written
    void SkipLine() { RapFrm.NewSheetControl(SatirNo, true); }
    static TBasisRaporForm::TLinkMaker LinkTo(TKorLinkAction record, const QString& key);

    TXQuery* StQuery = nullptr;  // from ReadMore to the last WriteRecord
    int SatirNo = 1;             // the row of the book that is written next

    void DoWork() override;
    void ModifyColumns() override;
    void FormatReport() override;
private:
    struct TColumn {
        QString title;
        TTextValue text{};
        TNumberValue number{};
        TLinkValue link{};
        TNDSType kind = ndstNone;
        int sumSlot = 0;
        TNumberValue summed{};
    };
    void WriteHeading();
    void WriteTotals();
    std::vector<TColumn> columns;
    int sumSlots = 0;
};
