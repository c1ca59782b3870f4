/*
 * Translates the module number of a kind into table names, log types and movement letters, and
 * builds the keys of postings with the SQL conditions that find them again. Keys and conditions
 * depend on the same layout, so a change to one must be made in the others too.
 */
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"

QString CekSenetTabloAdi(int mdl)
{
    switch (mdl) {
    case mdMusteriSenet: return "MSEN";
    case mdBorcSenet: return "BSEN";
    case mdMusteriCek: return "MCEK";
    case mdBorcCek: return "BCEK";
    }
    return {};
}

QString ParcalamaTabloAdi(int mdl)
{
    const QString table = CekSenetTabloAdi(mdl);
    return table.isEmpty() ? table : table + "PARCA";
}

QString CekSenetTablosu(const QString& ModulNo)
{
    const QString table = CekSenetTabloAdi(ModulNo.toInt());
    return table.isEmpty() ? table : "TBL" + table;
}

int CekSenLogTuru(int mdl)
{
    switch (mdl) {
    case mdMusteriCek: return 1;
    case mdMusteriSenet: return 2;
    case mdBorcCek: return 3;
    case mdBorcSenet: return 4;
    }
    return 0;
}

// Counts on from the module: 7 gives E and 9 gives G. The module is not checked.
QChar CariHareketTuru(int mdl) { return QChar('E' + mdl - mdMusteriSenet); }

QString IslemTipiAciklama(int IslemTipi, const QString& Yoksa)
{
    return IslemTipi >= 1 && IslemTipi <= 8 ? GetModuleMessageText(1244 + IslemTipi, 9) : Yoksa;
}

QString BordroAnahtarBasi(int mdl, const QString& BordroNo)
{
    // Two characters of module, the letter and 15 of slip number, filled with blanks on the left,
    // make 18.
    return ModulNoText(mdl) + 'A' + BordroNo.rightJustified(15);
}

SqlPiece BordroAnahtariGibi(int mdl, const QString& BordroNo)
{
    QString key = BordroAnahtarBasi(mdl, BordroNo);
    // The escape character itself goes first, or the ones added for _ and % would be doubled.
    key.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    return {Sql("Like %1 Escape '!'", key + '%')};
}

SqlPiece BordroHareketKosulu(int mdl, const QString& BordroNo)
{
    return {Sql("SUBE_KODU = %1 And ENT_REF_KEY %2", NeededSession().Branch(), BordroAnahtariGibi(mdl, BordroNo))};
}

SqlPiece AlacakYazmisKosulu(int mdl, const QString& CariKod)
{
    // Rebuilds the key of BordroAnahtari in SQL, including the cut at 50. Without any movement the
    // sum is null, so the condition does not hold.
    return {Sql("(Select Sum(H.ALACAK) From TBLCAHAR H Where H.SUBE_KODU = P.SUBE_KODU And H.CARI_KOD = %1"
                " And H.ENT_REF_KEY = Left(%2 || LPad(P.SC_ALB_NO, 15) || P.SC_VERENK, 50)"
                " And H.BELGE_NO In (P.SC_NO, P.SC_ALB_NO) And H.ONAYTIPI Is Distinct From 'I')"
                " >= Round((Case When P.YEDEK3 > 0 Then P.FIRMADOVTUT Else P.TUTAR End)::numeric, %3)",
        CariKod, ModulNoText(mdl) + 'A', int(GetNDSVal()[ndstTutar]))};
}

QString BordroAnahtari(int mdl, const QString& BordroNo, const QString& VerenKod)
{
    return (BordroAnahtarBasi(mdl, BordroNo) + VerenKod).left(50);
}

QString CekSenetAnahtari(int mdl, const QString& ScNo, const QString& VerenKod)
{
    return (ModulNoText(mdl) + 'K' + ScNo + VerenKod).left(50);
}
