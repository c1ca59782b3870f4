#include "module/logistics/engine/warehouse/transfer_approval.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/taken_back_goods.h"
#include "module/invoice/document/header_record.h"
#include "module/logistics/rules/warehouse/posting_period.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"

// Letters of FTIRSIP: a transfer as it is sent, and the receipt that it makes.
static constexpr char kSent = '8', kReceived = '9';

// Documents here that take part. YEDEK: D marks local transfers, X ordinary slips.
static QString Approvable(bool local)
{
    return Sql("SUBE_KODU = %1 And FTIRSIP = %2 And EXPORTTYPE = 1 And Coalesce(YEDEK, ' ') %3",
        NeededSession().Branch(), local ? kSent : kReceived, SqlPiece{local ? "= 'D'" : "Not In ('X', 'D')"});
}

QString TransfersToApprove(bool local, bool approve)
{
    return Approvable(local) + " And Coalesce(UPDATE_KODU, ' ') " + (approve ? "Not In ('X', 'Y')" : "= 'X'");
}

std::optional<QString> AccountOfTransfer(bool local, const QString& number, bool approve)
{
    TXQuery q;
    for (const QString& transfers : {TransfersToApprove(local, approve), Approvable(local)}) {
        q.RecSQL(Sql(
            "Select Coalesce(CARI_KODU, '') From TBLFATUIRS Where %1 And FATIRS_NO = %2", SqlPiece{transfers}, number));
        if (q.RowCount() == 1)
            return q.Fields(0).AsString();
    }
    return {};
}

static QString HeaderOf(const TReceivedTransfer& transfer)
{
    return Approvable(transfer.local)
        + Sql(" And FATIRS_NO = %1 And Coalesce(CARI_KODU, '') = %2", transfer.number, transfer.account);
}

static QString LinesOf(const TReceivedTransfer& transfer)
{
    const QString lines = Sql(
        "SUBE_KODU = %1 And STHAR_FTIRSIP = %2 And FISNO = %3", NeededSession().Branch(), kReceived, transfer.number);
    // Other receipts may have the same number.
    return lines
        + (transfer.local ? QString(" And C_YEDEK6 = 'D'")
                          : Sql(" And Coalesce(C_YEDEK6, ' ') Not In ('X', 'D') And Coalesce(STHAR_ACIKLAMA, '') = %1",
                              transfer.account));
}

// The header that the sending branch has of it: same number, and the two accounts change places.
static QString SendersHeader(const TReceivedTransfer& transfer, TXQuery& received)
{
    return transfer.local
        ? QString("1 = 2")
        : Sql("SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And Coalesce(CARI_KODU, '') = %4"
              " And EXPORTTYPE = 1",
            received.FieldByName("GELSUBE_KODU").AsInteger(), kSent, transfer.number,
            received.FieldByName("CARI_KOD2").AsString());
}

static void Check(TXQuery& header, bool approve)
{
    if (header.Eof())
        RaiseWarning(Msg(1896, "There is no such transfer that needs an approval."));
    const QString state = header.FieldByName("UPDATE_KODU").AsString().trimmed();
    if (approve && !state.isEmpty())
        RaiseWarning(Msg(1898, "The transfer is approved already."));
    if (!approve && state != "X")  // Y: somebody is still typing it
        RaiseWarning(Msg(37300, "The transfer is only saved"));
    const TBasisClass& session = NeededSession();
    if (const Verdict verdict = CheckDateLockForDate(
            {session.Module(), session.Program()}, poChange, header.FieldByName("TARIH").AsDateTime());
        !verdict)
        RaiseWarning(verdict.reason);
}

static QString Read(const QString& condition) { return "Select * From TBLFATUIRS Where " + condition; }

void CheckTransferApproval(const TReceivedTransfer& transfer, bool approve)
{
    TXQuery header;
    header.RecSQL(TXQuery::SQLWithNoLock(Read(HeaderOf(transfer))));
    Check(header, approve);
}

QString SetTransferApproval(const TReceivedTransfer& transfer, bool approve)
{
    db::Transaction whole(Database());
    TXQuery header;
    header.RecSQL(Read(HeaderOf(transfer)));
    const QString headers =
        header.Eof() ? "1 = 2" : "(" + HeaderOf(transfer) + ") Or (" + SendersHeader(transfer, header) + ")";
    // The sent transfer first, as a save of it takes them.
    Database().run(("Select 1 From TBLFATUIRS Where " + headers + " Order By FTIRSIP For Update").toStdString());
    header.RecSQL(Read(HeaderOf(transfer)));
    Check(header, approve);
    QList<int> rows;  // of goods that go back on their way
    if (TXQuery q; !approve)
        for (q.RecSQL("Select INCKEYNO From TBLSTHAR Where " + LinesOf(transfer)); !q.Eof(); q.Next())
            rows += q.Fields(0).AsInteger();
    TTakenBackGoods takenBack(rows, NeededSession().Branch(), header.FieldByName("TARIH").AsDateTime());
    // An earlier version let free goods come in at once: they stay.
    const char* const moved = approve
        ? "STHAR_GCMIK = Coalesce(STHAR_GCMIK, 0) + EXPORTMIK, EXPORTMIK = 0"
        : "EXPORTMIK = STHAR_GCMIK, STHAR_GCMIK = 0";
    TXQuery().Execute(Sql("Update TBLSTHAR Set %1 Where %2 And Coalesce(%3, 0) <> 0", SqlPiece{moved},
        SqlPiece{LinesOf(transfer)}, SqlPiece{approve ? "EXPORTMIK" : "STHAR_GCMIK"}));
    takenBack.CheckGone();
    if (!rows.isEmpty() && NeededSession().Company().SeriTakibi == 'E')
        CheckReceiptsThatWaitAgain(KeyList(rows));
    TXQuery().Execute(Sql("Update TBLFATUIRS Set UPDATE_KODU = %1, SURUM = Coalesce(SURUM, 0) + 1 Where %2",
        SqlPiece{approve ? "'X'" : "Null"}, SqlPiece{headers}));
    QString periods;
    if (!transfer.local) {
        TUstBilgiler sent;
        sent.FtIrSip = afDepo;
        sent.FatIrs_No = transfer.number;
        sent.Cari.Kod = header.FieldByName("CARI_KOD2").AsString();
        sent.Tarih = header.FieldByName("TARIH").AsDateTime();
        periods = PostPeriodsAgain(sent);
    }
    whole.commit();
    return periods;
}
