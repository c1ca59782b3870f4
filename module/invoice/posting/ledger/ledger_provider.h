// What all providers do alike with lines on their way to the ledger.
#pragma once
#include "module/invoice/posting/ledger/provider_factory.h"
class CachedRows;
class TKorvanBaseDbConnection;

class TLedgerProvider : public TBaseARProvider {
protected:
    explicit TLedgerProvider(const TProviderOptions& options) : options(options), way(options.Way) {}
    TKorvanBaseDbConnection& Connection() const;
    // " where ...": the postings of a record, for Bind. %1 is its KeyValue
    QString KeyCondition(const QString& EntegrefKey) const;
    QString KeyValue(const QString& EntegrefKey) const;
    // Rows that wait for the ledger, or went there. What is asked after it is answered in the same trip.
    std::vector<std::unique_ptr<db::Result>> TakeBackRows(
        const QString& EntegrefKey, const std::vector<db::Bound>& questions = {});
    // Of the last such call, apart from messages. What reversals answer stands in the ledger.
    bool linesWaited = false, reversalsWaited = false;
    // The lines to be written, without those that have no amount: rounded, on the accounts of their operation types. A
    // closed month or a missing account raises.
    std::vector<Enteg_rec> TakeLines();
    bool Reverses();  // what the ledger holds, instead of deleting it
    const TProviderOptions options;
private:
    std::optional<TPostingWay> way;
};

// By the index of the groups, whatever the server believes of a ledger that has grown since it was analyzed.
inline constexpr char kLinesOfGroup[] = "lateral (select * from tblmuhfis where guid=n.guid offset 0) f";
// Selects the lines of a record's postings that stand in the ledger, those of other branches too, by its KeyCondition.
QString StandingLines(const QString& key);
Enteg_rec ReversalOf(const CachedRows& Fis, int Satir);  // of a line of MUHFIS: the caller gives it its side
QString ProgramText();                                   // of the session's program, as rows name it
// codes that were never set are blanks; projects only where the company keeps them
void NormalizeAccRecord(Enteg_rec& Satir);
// EKorvanWarning: the branch, or the company for all, has handed in the electronic ledger of the month
void NeedOpenPeriod(const QDateTime& Tarih, int Sube = -1);

enum : uint8_t {     // what a row is for the making of vouchers (KayitTipi)
    ktYeni = 1,      // new
    ktDegisen = 2,   // takes the place of an earlier posting, or reverses it
    ktIptal = 3,     // replaced
    ktIslenmis = 4,  // the ledger has this record already
    ktLog = 5
};  // a message without amounts
