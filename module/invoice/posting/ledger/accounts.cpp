#include "module/invoice/posting/ledger/accounts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

bool FormatAccountCode(QString& Kod)
{
    const TMuhRec& shape = NeededSession().Company().AccountRecord;
    if (!shape.FixedLevels)
        return !Kod.isEmpty();
    QStringList levels = Kod.split('-');
    if (levels.size() == 1) {
        levels.clear();
        for (int level = 1, start = 0; start < Kod.size() && level <= shape.LevelCount;
             start += shape.Seviyeler[level++])
            levels += Kod.mid(start, level == shape.LevelCount ? -1 : shape.Seviyeler[level]);
    }
    if (levels.isEmpty() || levels.size() > shape.LevelCount)
        return false;
    for (int i = 0; i < levels.size(); i++)
        if (levels[i].size() != shape.Seviyeler[i + 1])
            return false;
    Kod = levels.join('-');
    return true;
}

bool CheckAccountCode(QString& Kod, QString& Ad, TXQuery* q, bool CalisanHesap)
{
    Ad.clear();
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

QStringList MissingAccounts(const QStringList& Kodlar)
{
    const auto known = NeededSession().Connection().run(
        ("select hesap_kodu from muplan where agm='M' and hesap_kodu in " + MultiValueToSqlList(Kodlar)).toStdString());
    QStringList missing = Kodlar;
    missing.removeDuplicates();
    for (size_t i = 0; i < known->rows(); i++)
        missing.removeAll(QString::fromUtf8(known->text(i, 0).value_or("")));
    return missing;
}

bool StokHesDegVar(const QString& Hesap, TXQuery& q)
{
    return q.RecSQL("select * from stokhesdeg where hesapkodu=" + QuotedSQLStr(Hesap));
}

void GetMaliyetKodu(int Tur, QChar GC, bool Parametreden, QString& Kod)
{
    const TFatura_entegre& ent = NeededSession().Company().Ent_F;
    const int cost = Tur == 140 ? 3 : Tur - 2;
    if (cost < 1 || cost > 3)
        Kod.clear();
    else if (GC == 'G')
        Kod = Parametreden ? ent.PurchaseCostCode[cost] : ent.PurchaseReturnCostCode[cost];
    else
        Kod = Parametreden ? ent.SalesCostCode[cost] : ent.SalesReturnCostCode[cost];
}
