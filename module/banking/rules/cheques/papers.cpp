#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"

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

QChar CariHareketTuru(int mdl) { return QChar('E' + mdl - mdMusteriSenet); }

QString IslemTipiAciklama(int IslemTipi, const QString& Yoksa)
{
    return IslemTipi >= 1 && IslemTipi <= 8 ? GetModuleMessageText(1244 + IslemTipi, 9) : Yoksa;
}

QString BordroAnahtarBasi(int mdl, const QString& BordroNo)
{
    return ModulNoText(mdl) + 'A' + BordroNo.rightJustified(15);
}

SqlPiece BordroHareketKosulu(int mdl, const QString& BordroNo)
{
    QString key = BordroAnahtarBasi(mdl, BordroNo);
    key.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    return {Sql("SUBE_KODU = %1 And ENT_REF_KEY Like %2 Escape '!'", NeededSession().Branch(), key + '%')};
}

QString BordroAnahtari(int mdl, const QString& BordroNo, const QString& VerenKod)
{
    return (BordroAnahtarBasi(mdl, BordroNo) + VerenKod).left(50);
}

QString CekSenetAnahtari(int mdl, const QString& ScNo, const QString& VerenKod)
{
    return (ModulNoText(mdl) + 'K' + ScNo + VerenKod).left(50);
}
