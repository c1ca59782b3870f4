// The order, request or offer after a line, and what was made of a document.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/params/param_record.h"

bool TDocumentSources::TalebeBagliTeklifVar(TXQuery& q, const QString& StokKod, int SipKont)
{
    QString sql = "Select 1 From TEKLIFTRA Where AMBAR_KABULNO = " + QuotedSQLStr(Ust.FatIrs_No)
        + " And STHAR_FTIRSIP = " + QuotedKindCode(Ust.FtIrSip == afSatTalep ? afSatTeklif : afAlTeklif);
    if (SipKont != -1)
        sql += " And STRA_IRSKONT = " + QString::number(SipKont);
    if (!StokKod.isEmpty())
        sql += " And STOK_KODU = " + QuotedSQLStr(StokKod);
    return q.RecSQL(TXQuery::SQLWithNoLock(sql));
}

bool TDocumentSources::SipariseBagliSevkVar(TXQuery& q, const QString& SipNo)
{
    return q.RecSQL(
        TXQuery::SQLWithNoLock("Select SIPNO From SEVKTRA Where SIPNO = " + QuotedSQLStr(SipNo) + " And TIP = 1"));
}

bool TDocumentSources::TalepBul(
    TXQuery& q, TAltFat TalepAltFat, const TGnlFatNo& GnlTalepNo, const TCariKodu& CariKod, bool TipControl)
{
    QString sql = "Select FATIRS_NO,TARIH,TIPI,BAG_TUTAR,SIPARIS_TEST From " + QString(AltFatUstKaynak[TalepAltFat])
        + " Where UPDATE_KODU Is Distinct From 'Y' And " + Approved().text
        + " And FTIRSIP = " + QuotedKindCode(TalepAltFat);
    if (TipControl)
        sql += " And TIPI <> 1";
    if (!GnlTalepNo.isEmpty())
        sql += " And FATIRS_NO = " + QuotedSQLStr(GnlTalepNo);
    if (!CariKod.isEmpty() && TalepAltFat != afAlTalep)  // a purchase request names no supplier yet
        sql += " And CARI_KODU = " + QuotedSQLStr(CariKod);
    return q.RecSQL(TXQuery::SQLWithNoLock(sql + " Order By TARIH"));
}

// An order that still has something of this stock to deliver.
static QString OpenLine(const TGnlFat& fat, TAltFat kind, const TGnlKalem& line)
{
    const TDeliveredColumns delivered = DeliveredColumns(DeliveriesSeenBy(fat.FAltFat, kind, fat.Prm));
    return " And Exists (Select 1 From SIPATRA L Where L.FISNO = H.FATIRS_NO And L.STHAR_FTIRSIP = H.FTIRSIP And "
           "L.STHAR_ACIKLAMA = H.CARI_KODU And L.STHAR_HTUR = 'H' And L.STOK_KODU = "
        + QuotedSQLStr(line.STra_KOD) + " And (Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 Else L.STHAR_GCMIK End <> "
        + delivered.goods + " Or Coalesce(Case When L.L_YEDEK9 = -1 Then L.KKMALF Else L.STHAR_MALFISK End,0) <> "
        + delivered.free + "))";
}

bool TDocumentSources::SiparisBul(TXQuery& q, TAltFat SipAltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod,
    bool Irsaliyemi, const QString&, bool TipControl, bool Lokal, const TGnlKalem* Kalem)
{
    QString sql = "Select H.FATIRS_NO,H.TARIH,H.TIPI,H.BAG_TUTAR,H.SIPARIS_TEST,H.UPDATE_KODU From "
        + QString(Irsaliyemi ? "FATUIRS" : "SIPAMAS") + " H Where H.FTIRSIP = " + QuotedKindCode(SipAltFat);
    if (TipControl && !Irsaliyemi)
        sql += " And H.TIPI <> 1";
    if (!GnlFatNo.isEmpty())
        sql += " And H.FATIRS_NO = " + QuotedSQLStr(GnlFatNo);
    if (!CariKod.isEmpty() && !Lokal)
        sql += " And H.CARI_KODU = " + QuotedSQLStr(CariKod);
    sql += " And " + Approved("H").text;
    if (Irsaliyemi)
        sql += " And Coalesce(H.FATURALASMAYACAK,'H') = 'H' And H.UPDATE_KODU Is Distinct From 'Y'";
    else if (Kalem)
        sql += OpenLine(document, SipAltFat, *Kalem);
    return q.RecSQL(TXQuery::SQLWithNoLock(sql + " Order By H.TARIH"));
}

int WhyNoOrder(TAltFat kind, const QString& number)
{
    const bool waits = TXQuery().RecSQL(Sql("Select 1 From SIPAMAS Where FTIRSIP = %1 And FATIRS_NO = %2 And Not (%3)",
        QString(QChar(AltFatKod[kind])), number, Approved()));
    return waits ? 947 : 1783;
}

QString TDocumentSources::WhyNotOfType(QChar type) const
{
    const bool isClosed = type == '1', waits = type == '3', isOffer = OneOf(Ust.FtIrSip, {afAlTeklif, afSatTeklif});
    if (!isClosed && !waits)
        return {};
    return isOffer ? GetModuleMessageText(isClosed ? 122 : 123, 40) : GetModuleMessageText(isClosed ? 946 : 947, 1);
}

bool TDocumentSources::SiparisKontrol(bool Header, QChar Tipi, bool MesajVer)
{
    const QString why = Header ? WhyNotOfType(Tipi) : QString();
    if (!why.isEmpty() && MesajVer && FHata)
        FHata->Ekle(true, 0, 0, THataTip::htAcik, why);
    return why.isEmpty();
}

// A revision names the document that it revises in S_YEDEK1.
static bool RevisionExists(TAltFat kind, const char* column, const QString& number)
{
    return IsSiparisVeyaTeklif(kind) && !number.isEmpty()
        && TXQuery().RecSQL(TXQuery::SQLWithNoLock(Sql("Select FATIRS_NO From %1 Where %2 = %3 And FTIRSIP = %4",
            SqlPiece{AltFatUstKaynak[kind]}, SqlPiece{column}, number, AltFatKod[kind])));
}

bool IsRevised(const TGnlFat& document)
{
    return RevisionExists(document.Ust.FtIrSip, "S_YEDEK1", document.Ust.FatIrs_No);
}

bool TDocumentSources::SonRevizyonluSip()
{
    return RevisionExists(Ust.FtIrSip, "FATIRS_NO", Ust.RevisedOrder()) && !IsRevised(document);
}
