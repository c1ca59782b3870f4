// One dispatch order or one loading order of the session's branch. Every operation that writes is one transaction: it
// reads its state again under locks, does all or nothing, reads the lines anew, and sends its notices after the commit.
// Inside a transaction of the caller it joins that one. A header is stored with its first line, and goes with its last
// one. Refusals are raised as EKorvanWarning.
#pragma once
#include "module/dispatch/engine/source_lines.h"
#include "module/dispatch/rules/quantities.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

class TRiskListesi;

struct EQuantityRefused : EKorvanWarning {
    explicit EQuantityRefused(TKontrolHataTipi why);
    TKontrolHataTipi kind;
};
struct ESourceNotOpen : EKorvanWarning {  // there is no such order line or dispatch line, or it is closed
    ESourceNotOpen();
};
struct ENotInStock : EKorvanWarning {  // the company cuts no line to the balance, but refuses it
    explicit ENotInStock(const QString& stock);
};

struct TAddedLines {  // what came of marked rows
    int written = 0;
    QStringList notOpen;     // "number / line" of what is taken or closed by now; of whole orders the number
    QStringList notInStock;  // stocks that were left out, with EKSIDE_ISLEM_YAPMA
    struct TRisky {
        QString customer;
        double amount = 0;
    };
    std::vector<TRisky> risky;  // lines that were left out for their customer's risk
};

class TShippingOrder {
public:
    TShippingOrder(TSevkTip tip, const PARAM& prm) : Tip(tip), Prm(prm) {}
    const TSevkTip Tip;
    const PARAM Prm;
    TSevkMas Ust;                                                 // the caller fills it
    const std::vector<TSevkTra>& Lines() const { return lines; }  // by SIRA
    bool Stored() const { return stored; }

    QString NextNumber(QChar series = '0') const;  // of a letter's series, or of the one without
    enum class TOpened : uint8_t { New, Found, OfOtherBranch };
    TOpened Open(const QString& number);  // New: an empty document of today with that number
    void Clear();
    // Not empty after a write: the number that was asked for. Somebody had taken it, and Ust has the next free one.
    QString TakeLostNumber() { return std::exchange(lostNumber, {}); }

    double Balance(const TSevkTra& line, bool withSetAside) const;  // of its stock in its warehouse
    // A new line (INCKEYNO 0) or a changed one; stock and variant are those of its source. Where the balance is
    // checked, it is cut to that. Answers its key.
    int SaveLine(TSevkTra line);
    // A line for all that is open of each source (TSourceLine::key), in their order, cut to the stock and left out
    // for the risk. `cumulative`: whole orders were marked. Without any line a new document is not stored.
    TAddedLines AddLines(const std::vector<int>& sources, TRiskListesi& risk, bool cumulative = false);
    void DeleteLines(const std::vector<int>& keys);
    void Delete();      // with all its lines
    void SaveHeader();  // of a stored document
    void Complete();    // stores the header as completed: the next step may now take its lines

private:
    QString Where() const;
    void ReadLines();
    void Write(const std::function<bool()>& work);
    void LockOrStoreHeader();
    void StoreNewHeader();
    QString FreeNumber(const QString& wanted) const;
    void KeepLastNumber();
    void UpdateHeader(QChar state);
    int NextLineNumber() const;
    QHash<int, TLineFacts> LockOwnLines(const QString& condition) const;
    void Remove(const QString& condition);
    void FitToStock(TSevkTra& line) const;
    void InsertLines(const std::vector<TSevkTra>& fresh) const;
    void UpdateLine(const TSevkTra& line) const;

    std::vector<TSevkTra> lines;
    bool stored = false;
    QString lostNumber;
};
