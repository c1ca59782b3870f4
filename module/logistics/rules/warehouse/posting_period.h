// What a run is told that posts stock movements to the ledger: the days, the stocks, and the accounts that these have.
#pragma once
#include "module/core/sql/literals.h"
struct TUstBilgiler;

enum THesapTipi : uint8_t { htAlHes, htSatHes, htSatDiger1, htSatDiger2, htSatDiger3 };  // of a stock's ledger detail
enum TTurKisitlamasi : uint8_t {
    tkHamAmbTicMal,    // raw materials, packaging and trade goods
    tkMamYarMamYarUr,  // what the company makes: finished, half finished, by-products
    tkHepsi
};
enum TMuhasebelestirmeTipi : uint8_t { mtDetayli, mtKumule };  // a line a document, or all together
enum TOrtam : uint8_t { otInternal, otExternal };              // a user at a form, or nobody: then nothing is asked

SqlPiece AccountColumn(THesapTipi HesapTipi);           // of STMUHDETAY
SqlPiece StockKindCondition(TTurKisitlamasi TurKisit);  // " And ...", on STSABITEK as E
// Captions by THesapTipi, and by TTurKisitlamasi.
inline constexpr std::initializer_list<int> kAccountTypeCaptions{37220, 37221, 37222, 37223, 37224};
inline constexpr std::initializer_list<int> kStockKindCaptions{4443, 4444, 1175};

// How the keys of such postings end.
QString SlipsOf(int branch);
QString TransfersOf(TTurKisitlamasi TurKisit);
// Whoever posts a period holds it until his commit; whoever asks for posted periods waits for him.
void HoldPeriod(const QString& key);

// A month, or one day of it, in the calendar of the session. Vouchers stand on its last day.
struct TPostingPeriod {
    QString Yil, Ay, Gun;  // as keys hold them: 4 and 2 digits; no day for a whole month
    QDateTime Ilk, Son;

    // as typed, blanks of a mask included; day 0 is the whole month. EKorvanWarning: there is no such day
    static TPostingPeriod Of(QString year, QString month, int day = 0);
    static TPostingPeriod At(const QDateTime& day, bool wholeMonth);
    static TPostingPeriod LastMonth();  // the one that has ended
    // The same period, as many months or days later as lie between the two moments.
    TPostingPeriod MovedBy(const QDateTime& from, const QDateTime& to) const;

    QString Name() const { return (Gun.isEmpty() ? QString() : Gun + '.') + Ay + '.' + Yil; }  // "03.2026"
    // Under these a posting of the period may stand. The first is the one that is written; the other has the month
    // without its zero, as it was once typed.
    QStringList Keys(const QString& ending) const;
    // Under these stand postings that have some of the period's movements, too: of its days, or of its whole month.
    QStringList KeysBeside(const QString& ending) const;
    SqlPiece Condition() const;  // on STHAR as H
};

// The periods with the day of one of these documents that stand in the ledger with those of its kind and branch.
std::vector<TPostingPeriod> PostedPeriods(const std::vector<const TUstBilgiler*>& documents);
QString PostAgain(const TPostingPeriod& period);  // what the user is told who changes something in one
// The same for all periods that have a saved slip or transfer, each after a line break; not if it was posted by
// itself.
QString PostPeriodsAgain(const TUstBilgiler& document);
