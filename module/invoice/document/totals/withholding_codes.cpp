#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/posting/journal/document_ledger.h"

static bool HasDatabase() { return CurrentSession() && !CurrentSession()->Login().database.empty(); }

const std::vector<TTevkifatKod>& TTevkifatManager::Rows()
{
    if (!rows) {
        std::vector<TTevkifatKod> read;
        TXQuery q;
        if (HasDatabase())
            for (q.RecSQL("SELECT * FROM TEVKIFATKOD"); !q.Eof(); q.Next())
                read.push_back({.FKod = q.FieldByName("OZELKOD").AsString(),
                    .FSatisHesapKodu = q.FieldByName("SATIS_HESAP_KODU").AsString(),
                    .FAlisHesapKodu = q.FieldByName("ALIS_HESAP_KODU").AsString(),
                    .FPay = q.FieldByName("PAY").AsFloat(),
                    .FPayda = q.FieldByName("PAYDA").AsFloat(),
                    .FIsletmeKodu = q.FieldByName("ISLETME_KODU").AsInteger(),
                    .FSubeKodu = q.FieldByName("SUBE_KODU").AsInteger(),
                    .FBitisTarihi = q.FieldByName("D_YEDEK7").AsDateTime(),
                    .FEDevletTevKod = q.FieldByName("I_YEDEK3").AsInteger()});
        rows = std::make_shared<const std::vector<TTevkifatKod>>(std::move(read));
    }
    return *rows;
}

bool TTevkifatManager::Find(int branch, const QDateTime& day, const std::function<bool(const TTevkifatKod&)>& isWanted)
{
    const int unit = CurrentSession() ? CurrentSession()->Company().IsletmeKodu : 0;
    if (branch == -1 && CurrentSession())  // of an order for several branches
        branch = CurrentSession()->Branch();
    for (const auto& [ofBranch, ofUnit] : {std::pair(branch, unit), {-1, unit}, {-1, -1}})
        for (const TTevkifatKod& code : Rows())
            if (code.FSubeKodu == ofBranch && code.FIsletmeKodu == ofUnit && isWanted(code)
                && (!code.FBitisTarihi.isValid() || day.date() <= code.FBitisTarihi.date())) {
                FAktifTevKod = code;
                return true;
            }
    return false;
}

bool TTevkifatManager::FindKey(int SubeKodu, const QString& OzelKod, const QDateTime& BelgeTarih)
{
    return Find(SubeKodu, BelgeTarih,
        [&](const TTevkifatKod& code) { return code.FKod.compare(OzelKod, Qt::CaseInsensitive) == 0; });
}

bool TTevkifatManager::FindOfEDocument(int branch, int code, const QDateTime& day)
{
    return code > 0 && Find(branch, day, [&](const TTevkifatKod& row) { return row.FEDevletTevKod == code; });
}

void GetTevkifatHesapKodu(const QString& Kod, QChar GC, QString& Hesap)
{
    TXQuery q;
    const bool found = q.RecSQL(TXQuery::SQLWithNoLock(
        "SELECT ALIS_HESAP_KODU, SATIS_HESAP_KODU FROM TEVKIFATKOD WHERE OZELKOD = " + QuotedSQLStr(Kod)));
    Hesap = found ? q.Fields(GC == 'G' ? 0 : 1).AsString() : QString();
}

void GetTevkifatHesapFromDoc(
    const QString& Kod, QString& Hesap, QChar GC, const QString& Varsayilan, const TGnlFat& Fat)
{
    Hesap = Fat.Withholding.TevkifatQ.FindKey(Fat.Ust.Sube, Kod, Fat.Ust.Tarih)
        ? Fat.Withholding.TevkifatQ.FAktifTevKod.Hesap(GC)
        : Varsayilan;
}

void GetTevkifatKdvHesapKodu(const QString& Taraf, int Modul, const QString& TevKod, QString& Hesap, double KdvOrani)
{
    if (!HasDatabase())
        return;
    TXQuery q;
    const QString code = TevKod.isEmpty() ? QString("-1") : TevKod;
    if (q.RecSQL(TXQuery::SQLWithNoLock("SELECT ALIS_HESAP_KODU FROM TEVKIFATKDVKOD WHERE KDVORAN = "
            + KdvOranMetni(KdvOrani) + " AND SUBE_KODU = " + QString::number(NeededSession().Branch())
            + " AND MODULNO = " + QString::number(Modul) + " AND SATIS_HESAP_KODU = " + QuotedSQLStr(Taraf)
            + " AND TEVKOD IN ('-1', " + QuotedSQLStr(code) + ") ORDER BY CASE TEVKOD WHEN '-1' THEN 1 ELSE 0 END")))
        Hesap = q.Fields(0).AsString();
}

void GetTecilTerkinMuhKod(TXQuery& q, bool Satis, const QString& BorcAlacak, QString& Hesap, double KdvOrani)
{
    const bool found = q.RecSQL(
        TXQuery::SQLWithNoLock("SELECT MUH_KOD FROM TECILTERKIN WHERE ALISSATIS = " + QuotedSQLStr(Satis ? "S" : "A")
            + " AND BORCALACAK = " + QuotedSQLStr(BorcAlacak) + " AND KDVORAN = " + KdvOranMetni(KdvOrani)));
    Hesap = found ? q.Fields(0).AsString() : QString();
}

void TDocumentLedger::OzelKod2KdvHesapKodDictDoldur()
{
    TOzelKod2KdvSozluk& accounts = OzelKod2KdvHesapKodDict;
    accounts.clear();
    if (!HasDatabase() || !CurrentSession()->Company().Ent_F.SpecialCode2BasedVAT)
        return;
    TXQuery q;
    for (q.RecSQL(TXQuery::SQLWithNoLock("SELECT * FROM OZELKOD2KDVHESAP WHERE " + WhereXValue())); !q.Eof();
         q.Next()) {
        TOzelKod2KdvHesap& row = accounts[q.FieldByName("OZELKOD2DEGERI").AsString()];
        for (int i = 1; i <= 7; i++) {
            row.kod2_ind_kdv_hes_kod[i] = q.FieldByName("IND_KDV_" + QString::number(i)).AsString();
            row.kod2_tahed_kdv_hes_kod[i] = q.FieldByName("HESAP_KDV_" + QString::number(i)).AsString();
            row.kod2_iade_kdv_ind[i] = q.FieldByName("IADE_IND_KDV_" + QString::number(i)).AsString();
            row.kod2_iade_kdv_ode[i] = q.FieldByName("ODE_KDV_" + QString::number(i)).AsString();
        }
    }
}
