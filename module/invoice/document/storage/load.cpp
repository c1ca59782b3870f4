// The header of a stored document, and what hangs on it. Its lines: load_lines.cpp.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_refunds.h"
#include "module/conditions/conditions.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/posting_key.h"

// The quotes are part of the result, so callers join it to SQL text as it stands.
static QString CodeOf(TAltFat kind) { return QuotedSQLStr(QChar(AltFatKod[kind])); }

// A waybill is found under its number, %1, whichever kind of waybill it has become. %2 is the customer.
static QString HeaderCondition(const TGnlFat& fat, TAltFat kind, const TCariKodu& customer, bool byMark)
{
    // Each of the two waybill kinds accepts several codes, so the row found may be of another kind
    // than the one asked for. After the read, go by Ust.FtIrSip.
    QString condition = kind == afSIrs ? "FTIRSIP IN ('3','A','E','Z')"
        : kind == afAIrs               ? "FTIRSIP IN ('4','B','F')"
                                       : "FTIRSIP = " + CodeOf(kind);
    // A NULL mark is read as a blank. Compared directly, NULL <> 'X' would be unknown, and a
    // transfer without a mark would not be found.
    if (byMark && (IsSlip(kind) || IsTransfer(kind)))
        condition += QString(" AND COALESCE(YEDEK,' ') ") + (IsSlip(kind) ? "=" : "<>") + " 'X'";
    condition += " AND FATIRS_NO = %1";
    // Without a customer the text has no %2 and the number alone decides, though BulVeGetir hands
    // the empty code to Bind all the same.
    if (!customer.isEmpty())
        condition += " AND CARI_KODU = %2";
    if (!IsOrder(kind))  // orders are found in any branch
        condition += " AND SUBE_KODU = " + QString::number(fat.FSube_Kodu);
    return condition;
}

namespace {
// What hangs on a header that was just read.
struct THeaderLoad {
    // Has to stay the first member: u and q are initialised from it, in order of declaration. All
    // three are references, so the const methods below do change the document.
    TGnlFat& fat;
    TUstBilgiler& u = fat.Ust;
    // One query serves every step. Each Row replaces what the last one read, the header row
    // included, so take the fields you need before the next call.
    TXQuery& q = fat.FQuery;

    bool Row(const QString& sql) const { return q.RecSQL(TXQuery::SQLWithNoLock(sql)); }
    QString Document(const char* code, const char* number, const char* customer) const
    {
        // The tables name these columns differently, hence the parameters. A document without a
        // customer is matched by Is Null, since a comparison with an empty string would not find a
        // NULL. The text starts with a blank and can follow a table name directly.
        return QString(" Where %1 = ").arg(code) + CodeOf(u.FtIrSip) + " And " + number + " = "
            + QuotedSQLStr(u.FatIrs_No) + " And " + customer
            + (u.Cari.Kod.isEmpty() ? QString(" Is Null") : " = " + QuotedSQLStr(u.Cari.Kod))
            + " And SUBE_KODU = " + QString::number(u.Sube);
    }
    bool IsExport() const { return u.Tipi == ftIhracat || u.Tipi == ftYurtDisi; }
    bool WentStraightOn() const { return u.FtIrSip == afAIrs && u.Aciklama.startsWith("TRN:"); }

    void Notes() const
    {
        // Emptied before the query, so that a document without notes does not keep those of the
        // one loaded before it.
        fat.Ek = {};
        if (fat.EkAciklamalar() && Row("Select * From TBLFATUEK" + Document("FKOD", "FATIRSNO", "CKOD")))
            ReadFatuEkRecord(q, fat.Ek);
    }

    void Extras() const
    {
        if (fat.Prm.EIRSALIYE && u.EBelgeKont == 1
            && OneOf(u.FtIrSip, {afSIrs, afDepo, afLokalDepo, afAmbarC, afSSIrs, afSPSIrs})) {
            fat.EIrsEkBilgiler = {};
            // The second query runs only if the first finds nothing, and only for an export whose
            // reference contains '@'. Whichever succeeds leaves its row in q for the reader.
            if (Row("Select * From TBLEIRSEK Where GIB_FATIRS_NO = " + QuotedSQLStr(u.Gib_Fatirs_No))
                || (IsExport() && u.Exportrefno.contains('@')
                    && Row("Select * From TBLEIRSEK Where FATIRS_NO = " + QuotedSQLStr(u.FatIrs_No))))
                ReadEIrsEkRecord(q, fat.EIrsEkBilgiler);
        }
        if (fat.Prm.HALFATURASI && u.HalFaturasi == THalFatTip::ftHalKomisyon && fat.IsFatura()) {
            fat.FatHalEkBilgiler = {};
            if (Row("Select * From TBLHALMASRAFEK" + Document("FKOD", "FATIRSNO", "CKOD")))
                ReadHalEkRecord(q, fat.FatHalEkBilgiler);
        }
    }

    bool Customer(const QString& code, TCariMas& card, const TCariRead& how) const
    {
        // An empty code counts as not found, without a query.
        return !code.isEmpty() && CariBilgiGetir(code, card, q, how);
    }

    void Customers(bool byRelation) const
    {
        if (IsSlip(u.FtIrSip)) {
            // Slips return before the check below, so one whose account or customer can't be found
            // still opens.
            if (u.CikisYeri == 'F')  // made out to an account
                Customer(u.Cari.Kod, u.Cari, {.keepRecord = true});
            else
                Customer(u.Cari_Kod2, u.TesCari = {}, {});
            return;
        }
        // A copy, because the lookup writes to the card that this code is part of, and the message
        // needs the code as the document had it.
        const TCariKodu code = u.Cari.Kod;
        // A transfer may go on without its customer. Any other document gets as far as Abort, with
        // the reason in the error list if the caller gave one.
        if (!Customer(code, u.Cari, {.baseTables = fat.EkrGoster, .singleTable = byRelation})
            && !IsTransfer(u.FtIrSip)) {
            if (fat.FHata)
                fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, code + " kodlu cari bulunamadı. Belge açılamıyor.");
            Abort();
        }
        TakeTermsOfContract(u);
        const bool delivered = fat.Prm.FARKLI_TESLIM_YERI == 'E' || fat.Prm.TRANSIT_IRS == 'E'
            || IsSalesWaybillOption(fat.Prm, u.FtIrSip) || WentStraightOn();
        // The assignment empties the card and passes on that same card. The test below relies on
        // this: a Kod that is still empty means that nothing was found yet.
        if (delivered)
            Customer(u.Cari_Kod2, u.TesCari = {}, {.singleTable = byRelation, .deliveryCustomer = true});
        // Goods in transit, and those from before delivery customers were kept apart, go to an ordinary customer.
        if (u.TesCari.Kod.isEmpty() && !u.Cari_Kod2.isEmpty()
            && (delivered || (u.FtIrSip == afLokalDepo && u.EBelgeKont == 1)))
            Customer(u.Cari_Kod2, u.TesCari = {}, {.singleTable = byRelation});
        // Comes after the ordinary lookup, because the details stored with the document replace
        // those of the shared card.
        if (u.Cari.Kod == kWalkIn)
            WalkInCustomer();
    }

    void WalkInCustomer() const
    {
        if (!fat.Prm.MuhtelifCariKaydet
            || !Row("Select * From TBLMUHTELIFCASABIT Where SUBE_KODU = " + QString::number(u.Sube)
                + " And FTIRSIP = " + CodeOf(u.FtIrSip) + " And FATIRS_NO = " + QuotedSQLStr(u.FatIrs_No)))
            return;
        ReadMuhtelifCari(q, u.Cari);
        // The details just read may belong to somebody else than the card did, so this is worked
        // out again, as of the document's date: by the tax number first, then by the identity
        // number.
        u.Cari.EFaturaCari = GetEfatVergiTarih(u.Cari.Vergi_Numarasi, u.Tarih)
            || GetEfatVergiTarih(u.Cari.TCKimlikNo, u.Tarih);
    }

    void OrderSubAccount() const
    {
        if (u.Yedek != 'S' || !IsOrder(u.FtIrSip))
            return;
        // Two steps through one table, in opposite directions. With Cari.Kod "A1", a row of TIP 3
        // may lead to "A", and the row of TIP 4 for "A" to "A2", which is what remains in ChKod.
        // If the first step finds nothing, the second starts from the ChKod that was already
        // there.
        if (Row("Select CARI_KOD From CARIALTKOD Where CALTKOD = " + QuotedSQLStr(u.Cari.Kod) + " And TIP = 3"))
            u.Siparis.ChKod = q.Fields(0).AsString();
        if (Row("Select CALTKOD From CARIALTKOD Where CARI_KOD = " + QuotedSQLStr(u.Siparis.ChKod) + " And TIP = 4")) {
            u.Siparis.ChKod = q.Fields(0).AsString();
            QString account;
            // This call is handed q as well, so ChKod is taken from the row before it.
            GetCariMuhKod(q, u.Siparis.ChKod, account);
            u.Siparis.ChKodMKod = account;
        }
    }

    // Of a sales waybill the carrier's amount stands on his account alone, with its VAT. One that was posted without
    // such a carrier may have credited the customer, with what he gave back beyond what he took.
    void Freight() const
    {
        // An unfinished document takes its amount from WaitingFreight and not from postings.
        if (u.Update_Kodu == 'Y') {
            u.OzelNakTutar = WaitingFreight(u);
            return;
        }
        // A Sum without grouping gives one row even where nothing was posted, so a true Row does
        // not prove that there is a posting.
        if (!IsSalesWaybillOption(fat.Prm, u.FtIrSip)
            || !Row("Select Sum(ALACAK) From CAHAR Where ENT_REF_KEY = " + QuotedSQLStr(fat.BelgeEntegrefkey())))
            return;
        const double credit = q.Fields(0).AsFloat();
        // With a total of -120, a credit of 120 is the customer's own and no freight. Any other
        // credit includes VAT: 118 at a rate of 18 gives 118 / 1.18 = 100.
        if (credit != RoundToDecimals(-u.GenelToplam, fat.NDSVal[ndstTutar]))
            u.OzelNakTutar = RoundToDecimals(credit / (1 + fat.Prm.NAKLIYE_KDV_ORANI / 100.0L), fat.NDSVal[ndstTutar]);
    }

    // How it was paid, where the company asks for no such payments any more.
    void Payment() const
    {
        // Cleared before any return, so that the marks of a document loaded earlier don't stay.
        fat.Cards.FKKObject.Kayitli = fat.Cards.FirmaKKObject.Kayitli = fat.Cards.FirmaKKIadeObject.Kayitli = false;
        const bool returned = IsReturn(u.Tipi);
        // Only returns and the two kinds ftKapali and ftMuhtelIf get past this, and only if none
        // of the three card checks holds. One query then brings all three counts.
        if (!fat.IsFatura() || !(returned || u.Tipi == ftKapali || u.Tipi == ftMuhtelIf) || fat.Cards.KrediKartiVar()
            || fat.Cards.FirmaKrediKartiVar() || fat.Cards.FirmaKrediKartiIadeVar()
            || !Row(
                Sql("Select (Select Count(*) From TAHSILAT Where ENTEGREFKEY = %1), (Select Count(*) From ODEME Where "
                    "ENTEGREFKEY = %1), (Select Count(*) From FATIADEESLEME Where FATTIP = '1' And FATNO = %2 And "
                    "CARI_KODU = %3 And IADEFATNO Is Not Null)",
                    fat.BelgeEntegrefkey(), u.FatIrs_No, u.Cari.Kod)))
            return;
        fat.Cards.FKKObject.Kayitli = q.Fields(0).AsInteger() > 0;
        fat.Cards.FirmaKKObject.Kayitli = q.Fields(1).AsInteger() > 0;
        fat.Cards.FirmaKKIadeObject.Kayitli = u.FtIrSip == afSFat && q.Fields(2).AsInteger() > 0;
    }

    void ForeignCurrency() const
    {
        if (!IsExport() && !IsSlip(u.FtIrSip))
            return;
        // The default, set before the query so that it stands when there is no row or S_YEDEK1 is
        // empty. For a slip with lines, KalemleriGetir later puts the text of the first line here.
        u.TempUzunKod = u.Cari.Kod;
        if (!Row("Select * From TBLFATUIRSDOVINFO" + Document("FTIRSIP", "FATIRS_NO", "CARI_KODU")))
            return;
        // Counts from 1, as the columns do: GEN_ISK1T to GEN_ISK3T.
        for (int i = 1; i <= 3; i++)
            u.DovGen_Isk[i].Tutar = q.FieldByName(QString("GEN_ISK%1T").arg(i)).AsFloat();
        if (const QString code = q.FieldByName("S_YEDEK1").AsString(); !code.isEmpty())
            u.TempUzunKod = code;
    }
};
}

// Finds the header, reads it into Ust and then adds what other tables know of it. The lines are
// not read here: KalemleriGetir does that afterwards and takes kind, number and customer from Ust.
// If no header is found, the document is reset by Yenile and the result is false.
bool TGnlFat::BulVeGetir(TAltFat AltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKodu, bool Yedekkontrol,
    bool Ekr, bool CRMCariKontrol)
{
    // Can only be switched on here: a later call with false leaves it on. Customers reads it, so
    // it is set before.
    EkrGoster |= Ekr;
    FQuery.Close();
    FQuery.TableName.clear();
    // Of a waybill that was invoiced in part, what is open comes first, and of two orders with one number the own.
    const QString first = OneOf(AltFat, {afSIrs, afAIrs}) ? "FTIRSIP When " + CodeOf(AltFat)
        : IsOrder(AltFat)                                 ? "SUBE_KODU When " + QString::number(FSube_Kodu)
                                                          : QString();
    // The first row is the one that counts. For an order sought from branch 2 and present in
    // branches 1 and 2, the Case gives 1 and 0, so that of branch 2 leads.
    if (!FQuery.RecSQL(Bind(TXQuery::SQLWithNoLock("Select * From " + QString(AltFatUstTablo[AltFat]) + " Where "
                                + HeaderCondition(*this, AltFat, CariKodu, Yedekkontrol)
                                + (first.isEmpty() ? first : " Order By Case " + first + " Then 0 Else 1 End")),
            GnlFatNo, CariKodu))) {
        Yenile();
        return false;
    }
    // Emptied first, so that a field which the reader leaves alone does not keep the value of the
    // previous document.
    Ust = {};
    ReadUstRecord(FQuery, Ust, Yedekkontrol);
    // Read while FQuery still holds the header, as the steps below reuse that query. It is a new
    // int, so whoever shares the old pointer keeps the old version.
    FSurum = std::make_shared<int>(FQuery.FieldByName("SURUM").AsInteger());
    Ust.DisTicEkMalYeni = Totals.EkMaliyetYeniMi(Ust.ExternalAppId);

    const THeaderLoad load{*this};
    load.Customers(CRMCariKontrol);
    // If the header says so itself, the table is not asked. That query runs on the connection and
    // leaves FQuery alone.
    Ust.AcikFaturaTahsilat = Ust.FtIrSip == afSFat && Ust.Tipi == ftAcik
        && (HeaderJson(Ust).contains(CollectUntilConfirmed)
            || Database()
                   .run("select 1 from tahsilat where entegrefkey=$1", {BelgeEntegrefkey().toStdString()})
                   ->rows());
    load.Notes();
    load.Extras();
    load.OrderSubAccount();
    load.Freight();
    load.ForeignCurrency();

    // Copied because the next line drops the whole set. Two of the old flags are put back, and the
    // others below are derived again from the header and its notes, which is why Notes has to run
    // earlier.
    const TFlagler before = Flagler;
    Flagler = {fgDuzeltme};
    Save.Converts = Origin::ByHand;
    Save.StaysUnfinished = false;
    for (const TFlag wish : {fgIgnoreEPosta, fgKopyalama})  // of the caller, for what he is going to do
        if (before.contains(wish))
            Flagler += wish;
    if (EkAciklamalar() && !Ek.OKCSeriNo.isEmpty())
        Flagler += fgOkcBilgi;
    Waybills.FYeniIrsNo.clear();
    // The number is what follows the four characters that WentStraightOn tests: "TRN:A7" gives
    // "A7". For other documents it stays empty, as cleared above.
    if (load.WentStraightOn()) {
        Flagler += fgTransIrs;
        Waybills.FYeniIrsNo = Ust.Aciklama.mid(4);
        Ust.TesCari.NAKLIYE_KATSAYISI = TransitRise(Ust);
    }
    if (Ust.ExternalRefId.contains("fgKurFarkiFat"))
        Flagler += fgKurFarkiFat;
    if (Ust.ExternalRefId.contains("fgFiyatFarkiFaturasi"))
        Flagler += fgFiyatFarkiFaturasi;
    if (!OneOf(AltFat, {afSIrs, afAIrs, afDepo, afLokalDepo, afAmbarG, afAmbarC, afSSIrs, afSAIrs})
        && !IsZeroDate(Ust.Siparis_Test))
        Ust.Entegre_Trh = Ust.Siparis_Test;
    if (Ust.FtIrSip == afAIrs && Ust.Yedek == 'F')
        Ust.Entegre_Trh = PostedDay(PostingKey(Ust));
    load.Payment();
    GivenOf(*this) = {};
    DueDates.CarideBolunsun = IsOwedInInstalments(*this);
    if (Prm.vade_gun == 'E' && IsUnderCondition(Ust)) {
        TKosul condition(*this);
        condition.Hazirla(Ust.KosulKodu, *this);
        KosulFlag = condition.ChosenDays();
    }
    ReadWithheldShare(*this);
    ReadVatOfPaper(*this);
    // Taken after all steps that fill Ust and Ek. A step added below this would leave the document
    // and its stored state different from the start.
    EskiUst = Ust;
    EskiEk = Ek;
    HeaderRows.KulTanimSahaOku();
    fOnBulveGetirComplated(nullptr);
    return true;
}
