/*
 * Changes the description or the salesperson of a saved document in place. A caller first gets the
 * document from FindCorrectedDocument and hands it to one of the two Change functions. These open
 * a transaction and let CorrectHeader write the header and check it afterwards, so a warning
 * leaves before the commit. A new salesperson is also carried to the lines and, for some types, to
 * the customer's movements in the same transaction.
 */
#include "module/bulk/engine/tools/corrections.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "platform/base/errors.h"

// ChangeSalesperson looks up movements by this text in ENT_REF_KEY, so the parts and their order
// must stay as they are stored.
QString TCorrectedDocument::PostingKey() const { return QString("01") + AltFatKod[kind] + number + customer; }

static SqlPiece CorrectedHeader(TAltFat kind, const QString& number)
{
    // Is Distinct From lets a null UPDATE_KODU through, which a plain <> would drop.
    return {Sql("SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And UPDATE_KODU Is Distinct From 'Y'",
        NeededSession().Branch(), AltFatKod[kind], number)};
}

std::optional<TCorrectedDocument> FindCorrectedDocument(TAltFat kind, const QString& typed, const QString& supplier)
{
    // Blanks are removed before the padding, so that they do not take up any of the 15 places: a
    // number of 42 is looked up as 000000000000042.
    const QString number = PadLeftChar(InSeries(kind, QString(typed).remove(' ')), 15, '0');
    TXQuery q;
    if (!q.RecSQL(Sql("Select CARI_KODU, ACIKLAMA, TARIH, TIPI From %1 Where %2 %3", SqlPiece{AltFatUstTablo[kind]},
            CorrectedHeader(kind, number), SqlPiece{GoesOut(kind) ? QString() : Sql("And CARI_KODU = %1", supplier)})))
        return {};
    return TCorrectedDocument{kind, number, q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsDateTime(),
        q.Fields(3).AsInteger()};
}

bool IsSalesperson(const QString& code)
{
    return TXQuery().RecSQL(Sql("Select 1 From CARIPLASIYER Where PLASIYER_KODU = %1", code));
}

// Writes first, which locks the header, and then looks at what it has become meanwhile.
static void CorrectHeader(const TCorrectedDocument& known, int program, const char* column, const QString& value)
{
    TXQuery().Execute(Sql("Update %1 Set %2 = NullIf(%3, ''), SURUM = SURUM + 1 Where %4 And CARI_KODU = %5",
        SqlPiece{AltFatUstTablo[known.kind]}, SqlPiece{column}, value, CorrectedHeader(known.kind, known.number),
        known.customer));
    // The update does not say whether it met a record, so the header is read again. For outgoing
    // kinds the search ignores the customer, which is why he is compared here.
    const auto stored = FindCorrectedDocument(known.kind, known.number, known.customer);
    if (!stored || stored->customer != known.customer)
        RaiseWarning(Msg(36003, "The document was not found."));
    QDateTime posted;
    const bool booked = IntegrationActive() && FindVoucherByKey(stored->IntegrationKey(), &posted);
    // A voucher may bear another day than its document, and both days must be open. Without a
    // voucher the document's day is simply checked twice.
    for (const QDateTime& day : {stored->date, booked ? posted : stored->date})
        for (const Verdict& verdict :
            {CheckDateLockForDate({1, program}, poChange, day), CheckOpenDay(KindProgram(stored->kind), day)})
            if (!verdict)
                RaiseWarning(verdict.reason);
    const QString key = JoinKeyValues({stored->number, stored->customer});
    if (const Verdict verdict = MayChange(KindProgram(stored->kind), key, poChange); !verdict)
        RaiseWarning(verdict.reason);
    QString reason;
    if (booked && !CheckLedgerPeriod(reason, posted))
        RaiseWarning(reason);
}

void ChangeDescription(const TCorrectedDocument& document, const QString& description)
{
    db::Transaction changing(Database());
    CorrectHeader(document, 19, "ACIKLAMA", description);
    changing.commit();
}

void ChangeSalesperson(const TCorrectedDocument& document, const QString& code)
{
    // An empty code passes, because it removes the salesperson; NullIf then stores null.
    if (!code.isEmpty() && !IsSalesperson(code))
        RaiseWarning(Msg(36004, "There is no salesperson with this code."));
    const int branch = NeededSession().Branch();
    db::Transaction changing(Database());
    CorrectHeader(document, 20, "PLA_KODU", code);
    const QStringList lines = document.kind == afSIrs ? QStringList{"3", "A", "E"} : QStringList{"1"};  // invoiced too
    TXQuery q;
    q.Execute(Sql("Update TBLSTHAR Set PLASIYER_KODU = NullIf(%1, '')"
                  " Where SUBE_KODU = %2 And STHAR_FTIRSIP In %3 And FISNO = %4 And STHAR_ACIKLAMA = %5",
        code, branch, lines, document.number, document.customer));
    // Other types leave the movements in TBLCAHAR as they are.
    if (document.type == FatTipKod[ftAcik] || document.type == FatTipKod[ftIhracat]) {
        // One condition serves both the hold and the update, so the movements that are held are
        // the ones that change.
        const SqlPiece movements{Sql("SUBE_KODU = %1 And CARI_KOD = %2 And HAREKET_TURU = 'B' And ENT_REF_KEY = %3",
            branch, document.customer, document.PostingKey())};
        HoldMovements(movements.text);
        q.Execute(Sql("Update TBLCAHAR Set PLASIYER_KODU = NullIf(%1, '') Where %2", code, movements));
    }
    changing.commit();
}
