/*
 * Decides whether a stored document may still be changed or deleted once e-document records exist
 * for it. SentQuestion pairs a statement with the function that turns its rows into a verdict;
 * EfatDurumKontrol asks it for one document, and AgreesToSent puts an allowed verdict's question
 * to the user. For many documents at once WentOut expresses a similar test as an SQL condition,
 * which NeedRightToDeleteSent uses to find the rights that are needed. Both roads share the draft
 * conditions and the numbers of the rights, so a change to either must suit both.
 */
#include "module/invoice/document/checks/sent_document.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// With null columns the first condition can itself be null. Both users treat that as no draft:
// WentOut asks "is not true", and SentQuestion compares the text with "t".
static const SqlPiece kIsDraft{"(coalesce(zarfid,'')='' and durum=1 or yedek4=3 and (coalesce(zarfid,'')='' or durum "
                               "is distinct from 2))"},
    kIsArchiveDraft{"(durum is not null and earsivid is null)"};

// Slips and transfers went to their second customer, others perhaps to the one who gets the goods. The e-invoice of an
// export is the record of its waybill, whose number the invoice has. One that was cancelled, or refused by its buyer,
// is owed by nobody: its document may go.
static const char kRecords[] =
    "select case when yedek4=3 then 2 else 0 end kind, %6 draft,"
    " yedek7 is not null or case when yedek4=3 then eirsdurum(zarfid,uuid,ftirsip)='1' else exists (select from"
    " efatyanit y where y.refzarfid=e.uuid and y.durum=1) end ended from efatura e where (ftirsip=%1 or %1='1' and "
    "ftirsip='3' and coalesce(yedek4,0)<>3)"
    " and fatirs_no=%2 and cari_kodu in (%3,%4,%5)"
    " union all select 1, %7, exists (select from earsiv c where"
    " c.ftirsip='1' and c.fatirs_no=a.fatirs_no and c.tip='1') from earsiv a where %1='1' and ftirsip='1'"
    " and fatirs_no=%2 and coalesce(tip,'0') not in ('1','2') order by kind desc";

static bool WasReceived(TAltFat kind) { return OneOf(kind, {afAFat, afAIrs, afAmbarG}); }

static QString WhyItStays(const TUstBilgiler& u, int kind, bool draft, TProgramOperation operation)
{
    // This comes before the draft test, since a received document is held by its match and not by
    // the state of its record.
    if (operation == poDelete && WasReceived(u.FtIrSip))
        return u.FatIrs_No + ' ' + InvoiceText(4728) + "\r\n" + Msg(31493, "First undo the match: right click,");
    if (draft)
        return Msg(31407, "%1 has a draft of an e-document").arg(u.FatIrs_No);
    if (operation == poDelete)
        return kind == ebEArsiv   ? InvoiceText(4512)
            : kind == ebEIrsaliye ? u.FatIrs_No + ' ' + Msg(4840, "has an e-waybill. It cannot be deleted.")
                                  : u.FatIrs_No + ' ' + InvoiceText(u.FtIrSip == afSFat ? 4728 : 4729);
    return kind == ebEArsiv   ? Msg(5401, "A sent e-archive invoice cannot be")
        : kind == ebEIrsaliye ? Msg(31408, "A sent e-waybill cannot be changed.")
                              : Msg(5400, "A sent e-invoice cannot be changed.");
}

// The kind of record goes before the kind of document: 159 and 145 are reached only when the
// record is neither e-archive nor e-waybill. The case in NeedRightToDeleteSent repeats these four
// numbers.
static int RightFor(TAltFat document, int kind)
{
    return kind == ebEArsiv ? 146 : kind == ebEIrsaliye ? 147 : document == afSIrs ? 159 : 145;
}

TQuestion<TSentVerdict> SentQuestion(const TGnlFat& document, TProgramOperation operation)
{
    const TUstBilgiler& old = document.EskiUst;
    // Records bear the number and customer the document was stored with, and the user may have
    // altered both in Ust. The old header is therefore used if it has a number and is of the same
    // kind.
    const bool known = old.FtIrSip == document.Ust.FtIrSip && !old.FatIrs_No.isEmpty();
    const TUstBilgiler u = known ? old : document.Ust;
    const bool received = WasReceived(u.FtIrSip);
    return {Bind(kRecords, QChar(u.FtIrSip == afAmbarG ? '4' : AltFatKod[u.FtIrSip]), u.FatIrs_No, u.Cari.Kod,
                u.TesCari.Kod, u.Cari_Kod2, kIsDraft, kIsArchiveDraft),
        [=](const CachedRows& records) {
            TSentVerdict verdict;
            // Stops at the first refusal. Rows come with the highest kind first, so that one
            // decides which reason is shown.
            for (int i = 0; i < records.RowCount() && verdict.allowed; i++) {
                const int kind = records.Integer("KIND", i);
                const bool draft = records.Text("DRAFT", i) == "t";
                // Received documents are held only against deletion. For the others a cancelled or
                // refused record is skipped on deletion, while a change still needs the right.
                if (received ? operation != poDelete : operation == poDelete && records.Text("ENDED", i) == "t")
                    continue;
                // Received documents and drafts are refused whatever right the user has. With the
                // right, the verdict stays allowed and its text becomes the question for
                // AgreesToSent.
                if (received || draft || !CheckDateLockForDate({1, RightFor(u.FtIrSip, kind)}, operation))
                    verdict = {false, WhyItStays(u, kind, draft, operation), draft};
                else
                    verdict.text = Msg(31409, "%1 has been sent as an e-document").arg(u.FatIrs_No);
            }
            return verdict;
        }};
}

TSentVerdict EfatDurumKontrol(const TGnlFat& Fat, TProgramOperation operation)
{
    static constexpr auto sent = {afSFat, afAFat, afSIrs, afAIrs, afDepo, afLokalDepo, afAmbarG, afAmbarC, afSProforma};
    return OneOf(Fat.Ust.FtIrSip, sent) && !Fat.Ust.FatIrs_No.isEmpty()
        ? Ask(SentQuestion(Fat, operation))
        : TSentVerdict();
}

// A waybill keeps its own when it is invoiced. The second customer may have got it.
static SqlPiece RecordsOf(const char* header)
{
    return {Sql("tblefatura e where (e.sube_kodu,e.ftirsip,e.fatirs_no)=(%1.sube_kodu,k_open_kind(%1.ftirsip),"
                "%1.fatirs_no) and e.cari_kodu in (%1.cari_kodu,%1.cari_kod2)",
        SqlPiece{header})};
}

SqlPiece WentOut(const char* header)
{
    // The outer brackets let callers join this with "and". A header of kind '1' may qualify by
    // either table, the other kinds by tblefatura alone.
    return {
        Sql("(%1.ftirsip in ('1','3','A','E','8') and exists (select from %4 and %2 is not true) or %1.ftirsip='1' and "
            "exists (select from tblearsiv where (sube_kodu,ftirsip,fatirs_no)=(%1.sube_kodu,%1.ftirsip,"
            "%1.fatirs_no) and coalesce(tip,'0') not in ('1','2') and not %3))",
            SqlPiece{header}, kIsDraft, kIsArchiveDraft, RecordsOf(header))};
}

void NeedRightToDeleteSent(const SqlPiece& table, const SqlPiece& chosen)
{
    // One row for each right, with the smallest number as its example, so a right is asked for
    // once however many documents need it. bool_or over no rows is null: such a header has no
    // record in tblefatura, so it got here by its e-archive record and needs 146.
    const CachedRows sent(Database().run(Sql(
        "select min(fatirs_no) numara, case when waybill is null then 146 when ftirsip = '1' then 145 when waybill then"
        " 147 else 159 end hak from (select h.ftirsip, h.fatirs_no, (select bool_or(coalesce(yedek4, 0) = 3) from %4)"
        " waybill from %1 h where %2 and %3) sent group by 2",
        table, chosen, WentOut("h"), RecordsOf("h"))
                                             .toStdString()));
    for (int i = 0; i < sent.RowCount(); i++)
        if (const Verdict may = CheckDateLockForDate({1, sent.Integer("HAK", i)}, poDelete); !may)
            RaiseWarning(sent.Text("NUMARA", i) + '\n' + may.reason);
}

bool AgreesToSent(const TSentVerdict& verdict)
{
    // A refused verdict gives false without showing its text.
    return verdict.allowed && (verdict.text.isEmpty() || ShowMessageDialog(verdict.text, mkYesNoLoss) == mrYes);
}
