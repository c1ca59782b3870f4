// The result form that reports fill cell by cell: groups with their subtotals, grand totals, the closing format.
//     TRaporForm* form = TForm::New<TRaporForm>(owner);
// Everything here runs in the form's thread; a report reaches it through TRaporThread (report_thread.h).
#pragma once
#include "module/ui/reports/result/base_report_form.h"
#include <QMap>
class TRaporThread;
class TXQuery;

// Where a value goes, and what it counts for.
struct TRaporHucre {
    int col = 1;
    TNDSType nds = ndstNone;
    int sumPos = 0;            // above 0: it feeds subtotals and grand total; 1 to 20: that slot of Agg_Genel too
    TXQuery* query = nullptr;  // on the record being written; without one nothing breaks
    TBasisRaporForm::TLinkMaker link{};
    bool countsRecord = true;        // false in titles and the like
    bool onLastSheet = true;         // false: on the current one
    std::optional<double> summed{};  // what the sums count, where that is not the number shown
};

class TRaporForm : public TBasisRaporForm {
public:
    explicit TRaporForm(TComponent* owner);

    // The order fields of Data make groups.
    bool BreakInfoFieldByName = false;  // their values are found in the query by name, not by place
    bool GetOrderSum(int level) const { return Data.GetOrderSum(level); }
    // These three only read Data: the report's thread may call them.
    void SetWhereClause(TXQuery& query) const;
    void SetOrderByClause(TXQuery& query) const;
    void SetFieldTableMatchInnerJoin(TXQuery& query, const QMap<QString, QString>& keys) const;

    // One cell. Rows of groups that end and begin at this record come before it, and move `row` on.
    void RaporBas(const QString& text, int& row, const TRaporHucre& cell);
    void RaporBas(double number, int& row, const TRaporHucre& cell);
    // The same for scripts. reserved: 255 stay on the current sheet, 254 no record. fieldType: 0 text, 1 number.
    void RaporBas(int reserved, const QString& fieldVal, int fieldType, int& row, int col, int sumPos, TXQuery* query,
        TNDSType nds = ndstNone, TLinkMaker link = {});
    void RaporTarihBas(const QString& date, int row, int col, const QString& prefix = {});
    void NewSheetControl(int& row)
    {
        NewSheetControl(row, !Data.Kumule);
    }  // the next row, on a new sheet after the last
    void NewSheetControl(int& row, bool advance);
    void StyleRow(int row, TReportLine line, int section = 0);  // by FRaporYapisi, up to the last column
    void Box(int row1, int col1, int row2, int col2);
    void RenkAyari(int row1, int col1, int row2, int col2, TColor color);  // as a break row: bold and underlined

    std::array<std::array<long double, 5>, 21> Agg_Genel{};  // running totals; RaporBas adds to [sumPos][0]
    double GetToplam_Genel(int col) const { return double(grandTotals.at(size_t(col))); }
    bool RaporIlk = true;  // no group has begun

    // Closing: open groups, grand total, widths. It may be called again after more was written. Paper and files follow
    // when the run has ended.
    void RapFormat();
    void RapFormat_Duzenlemesiz();                                                 // widths stay
    void RapFormat_Kisitli(int firstCol, int firstRow, int lastCol, int lastRow);  // widths by this range; goes on

    TRaporThread* Thread() const { return thread.get(); }  // of its run, also after the end; null without one
    void WaitForReport();                                  // answers messages until the run has ended
    bool CloseQuery() override;
    void WndProc(TMessage& message) override;
protected:
    ~TRaporForm() override;
    void BeforeDestruction() override;
    void DoClose(TCloseAction& action) override;
    void WriteUserColumns(TUserDefinedReportFieldsManager& columns) override;
private:
    static constexpr unsigned RunEnded = 1175;  // posted by the thread
    using TTotals = std::array<long double, TWorkbook::MostColumns + 1>;
    struct TGroup {
        QString value;
        TTotals totals{};
        int records = 0;
    };
    struct TRecordPlace {
        const TXQuery* query = nullptr;
        int index = -1, row = 0;
        bool operator==(const TRecordPlace&) const = default;
    };
    int Levels() const;
    bool BeginCell(int& row, const TRaporHucre& cell);
    void WriteNumber(int row, int col, double number, TNDSType kind);
    void FollowGroups(int& row, TXQuery& query);
    QString BreakValue(TXQuery& query, int field) const;
    void WriteGroupHeader(int level, int& row, TXQuery& query);
    void WriteTotals(const TTotals& totals, int row, TColor color);
    void WriteCount(int level, int row);
    void CloseGroups();
    void FitColumns();
    void Ended();
    std::array<TGroup, 3> groups;
    TTotals grandTotals{};
    TRecordPlace compared, counted;
    bool groupsClosed = false, runEnded = false;
    const bool roundsSums;
    std::unique_ptr<TRaporThread> thread;
    friend class TRaporThread;
};
