#include "module/orders/engine/offers/offer_closing.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/request_to_order.h"

static const SqlPiece kLineOfHeader = LinesOfHeader("L", "TBLTEKLIFMAS");

static SqlPiece HeadersOfOfferLines(const QString& lines)
{
    return {Sql("Exists (Select 1 From TBLTEKLIFTRA L Where %1 And (%2))", kLineOfHeader, SqlPiece{lines})};
}

TOfferClosing::TOfferClosing(TAltFat kind, const QStringList& taken, TRivalOffers rivals, const QStringList& spared)
    : takenLines(Sql("L.INCKEYNO In %1", taken))
{
    if (rivals == TRivalOffers::Stay || IsRequest(kind))
        return;
    const SqlPiece sameLine{rivals == TRivalOffers::OfTheLine ? "And T.STRA_IRSKONT = L.STRA_IRSKONT" : ""};
    // One that is being typed is left to its typist.
    rivalLines = Sql("Exists (Select 1 From TBLTEKLIFTRATAMAM F Where F.INCKEYNO = L.INCKEYNO) And L.SUBE_KODU = %1 "
                     "And L.STHAR_FTIRSIP = %2 And L.STHAR_HTUR = 'H' "
                     "And Coalesce(L.FIRMA_DOVTUT, 0) + Coalesce(L.FIRMA_DOVMAL, 0) = 0 "
                     "And L.INCKEYNO Not In %3 And Coalesce(L.L_YEDEK9, 0) Not In %3 And Exists (Select 1 From "
                     "TBLTEKLIFTRA T Where T.INCKEYNO In %4 And T.AMBAR_KABULNO = L.AMBAR_KABULNO %5)",
        NeededSession().Branch(), AltFatKod[kind], spared, taken, sameLine);
}

void TOfferClosing::LockHeaders() const
{
    if (rivalLines.isEmpty())  // the sources are locked one by one, in this order too
        return;
    TXQuery().RecSQL(Sql("Select 1 From TBLTEKLIFMAS Where %1 Or %2 Order By FATIRS_NO, CARI_KODU For Update",
        HeadersOfOfferLines(takenLines), HeadersOfOfferLines(rivalLines)));
}

// The headers come first: afterwards the lines are no rivals any more. Whoever has one of them on his screen learns
// from SURUM that it changed.
void TOfferClosing::Close(const QString& lines) const
{
    if (lines.isEmpty())
        return;
    TXQuery q;
    q.Execute(Sql("Update TBLTEKLIFMAS Set SURUM = SURUM + 1, TIPI = Case When TIPI In (2, 6) And Not Exists (Select 1 "
                  "From TBLTEKLIFTRA L Where %1 And L.STHAR_HTUR <> 'K' And Not (%2)) Then 1 Else TIPI End Where %3",
        kLineOfHeader, SqlPiece{lines}, HeadersOfOfferLines(lines)));
    q.Execute(Sql("Update TBLTEKLIFTRA Set STHAR_HTUR = 'K' Where INCKEYNO In (Select L.INCKEYNO From TBLTEKLIFTRA L "
                  "Where %1)",
        SqlPiece{lines}));
}
