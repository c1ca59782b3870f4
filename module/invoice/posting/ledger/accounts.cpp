/*
 * Reads ledger accounts from the chart muplan, picks the accounts of extra costs from the company
 * settings and tells which kinds of documents are posted. Both name lookups put the code through
 * FormatAccountCode before it reaches the SQL, and empty the name first, so it stays empty on
 * every refusal.
 */
#include "module/invoice/posting/ledger/accounts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

bool CheckAccountCode(QString& Kod, QString& Ad, TXQuery* q, bool CalisanHesap)
{
    Ad.clear();
    // Without FixedLevels a code must contain '-' to be accepted at all; with them that test is
    // skipped.
    if ((!NeededSession().Company().AccountRecord.FixedLevels && !Kod.contains('-')) || !FormatAccountCode(Kod))
        return false;
    TXQuery own;
    TXQuery& account = q ? *q : own;
    if (!account.RecSQL("select hs_adi, calis_bag from muplan where agm='M' and hesap_kodu=" + QuotedSQLStr(Kod)))
        return false;
    if (CalisanHesap && account.FieldByName("CALIS_BAG").AsString() == "E") {
        ShowMessageDialog(GetModuleMessageText(216, 11), 2);
        return false;
    }
    Ad = account.FieldByName("HS_ADI").AsString();
    return true;
}

bool GetAccountName(QString& Kod, QString& Ad)
{
    Ad.clear();
    TXQuery account;
    if (!FormatAccountCode(Kod) || !account.RecSQL("select hs_adi from muplan where hesap_kodu=" + QuotedSQLStr(Kod)))
        return false;
    Ad = account.FieldByName("HS_ADI").AsString();
    return true;
}

bool StokHesDegVar(const QString& Hesap, TXQuery& q)
{
    return q.RecSQL("select * from stokhesdeg where hesapkodu=" + QuotedSQLStr(Hesap));
}

void GetMaliyetKodu(int Tur, QChar GC, bool Parametreden, QString& Kod)
{
    const TFatura_entegre& ent = NeededSession().Company().Ent_F;
    // Tur 3, 4 and 140 become index 1, 2 and 3.
    const int cost = Tur == 140 ? 3 : Tur - 2;
    if (cost < 1 || cost > 3)
        Kod.clear();
    else if (GC == 'G')
        Kod = Parametreden ? ent.PurchaseCostCode[cost] : ent.PurchaseReturnCostCode[cost];
    else
        Kod = Parametreden ? ent.SalesCostCode[cost] : ent.SalesReturnCostCode[cost];
    // The sides cross here: for GC 'G' an empty PurchaseReturnCostCode is replaced by
    // SalesCostCode, not by PurchaseCostCode.
    if (Kod.isEmpty() && !Parametreden && cost >= 1 && cost <= 3)  // it goes back to where its invoice put it
        Kod = GC == 'G' ? ent.SalesCostCode[cost] : ent.PurchaseCostCode[cost];
}

bool GoesToLedger(TAltFat kind)
{
    // MhHesEnt must be 'E' before any switch counts; the four warehouse kinds share one switch,
    // and a kind not named here is not posted.
    const TG_VClass& company = NeededSession().Company();
    const TFatura_entegre& ent = company.Ent_F;
    return company.MhHesEnt == 'E'
        && (kind == afSFat ? ent.SalesInvoiceIntegration
                : kind == afAFat
                ? ent.PurchaseInvoiceIntegration
                : OneOf(kind, {afDepo, afLokalDepo, afAmbarG, afAmbarC}) && ent.WarehouseTransferIntegration);
}
