// The frame in which the stock movements of a period go to the ledger, for warehouse slips and depot transfers alike. A
// posting is known by its key. In one transaction, and one user after the other, what stands under the key is taken
// back and the new vouchers are written, so that a run replaces the one before it.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/posting_record.h"
#include <functional>
struct TPostingPeriod;
struct TProgramNo;

struct TEntFisRec {  // a voucher that was written
    QString FisNo;
    int Yil = 0, Ay = 0;
    QDateTime Tarih;
    QString Aciklama;
};

Enteg_rec NewPeriodLine(const QDateTime& Tarih);  // of the session's branch; a debit is positive

// Where no form has asked before. EKorvanWarning: the user may not post on that day in this program.
void NeedUnlockedPeriod(TProgramNo program, const QDateTime& day);
std::vector<int> PeriodBranches(bool all);  // the session's, and after it the others of the business unit

// Other postings with the same movements stay when a period is posted, and these would count twice: the user is told,
// and may give up (EAbort). Where nobody can be asked nothing is posted (EKorvanWarning).
void CheckPostingsBeside(const QStringList& keys, const std::vector<int>& branches, bool asks);

// Slips and transfers go to the ledger with their period unless they were posted as they were saved, or wait for their
// approval. The statement begins with the first, which asks once a document, and has the second among its conditions on
// STHAR as H.
QString WithPostedDocuments(const TPostingPeriod& period);
SqlPiece GoWithPeriod();
// Mostly none was posted as it was saved. A statement with this condition in their place is read in half the time; it
// finds nothing where one was.
SqlPiece AllGoWithPeriod();
// A sentence that names the slips, or the transfers, of the period that are left out until they are approved.
enum class Moved : bool { Slips, Transfers };
QString WaitingForApproval(Moved which, const std::vector<int>& branches, const TPostingPeriod& period);

class TPeriodPosting {
public:
    struct TVoucher {
        int Sube = 0;  // of whose ledger it is
        std::vector<Enteg_rec> Satirlar{};
    };
    enum TWay : bool { AsCompanyPosts, RowsOnly };
    // keys: the first is written, all are taken back, in the ledgers of these branches
    TPeriodPosting(QStringList keys, std::vector<int> branches, TWay way = AsCompanyPosts);

    bool WasPosted() const { return seen != "0/0"; }
    bool KeepsEarlier = false;  // the new posting stands beside the earlier one

    // The movements are read under the lock. EKorvanWarning, and everything is as it was: an account is missing, the
    // vouchers do not balance, or somebody else has posted the period since this object was made.
    std::vector<TEntFisRec> Replace(const std::function<std::vector<TVoucher>()>& read);
    // What the user reads when nothing was written. Empty: there was nothing to do.
    QString WhyNothing(bool moved) const;
private:
    QString State() const;
    const QStringList keys;
    const std::vector<int> branches;
    const TWay way;
    const QString seen;
    bool replaced = false;
};

// The first day of the year before the posted period, as far back as it may still be posted again: its goods take costs
// that have changed.
QDate OpenSince(TProgramNo program, const TPostingPeriod& posted);

// Months of a year around the posted one that stand under keys with this ending, and whose movements come to other
// amounts by now: a document that was put right or dated anew stands there as it was, until its month is posted again.
// None of those that are locked.
std::vector<TPostingPeriod> ChangedMonths(TProgramNo program, const TPostingPeriod& posted, const QString& ending,
    const std::vector<int>& branches,
    const std::function<std::vector<TPeriodPosting::TVoucher>(const TPostingPeriod&)>& read);
bool ArePostedAgain(const std::vector<TPostingPeriod>& months);  // there are some, and the user wants it
