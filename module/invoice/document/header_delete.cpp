/*
 * Deletes a document's header together with its notes, its instalment rows and the attachments of
 * header and lines. UstBilgileriSil checks the right, builds all statements as text and hands them
 * over in one call, so a failure is handled in one place. The attachment keys come from
 * BelgeEvrakKodu, and KalemEvrakTipi tells under which type those of the lines are kept.
 */
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"
#include "module/invoice/document/document_checks.h"
#include "module/invoice/document/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/params/param_record.h"

int KalemEvrakTipi(TAltFat AltFat)
{
    switch (AltFat) {
    case afSFat: case afAFat: return 29;
    case afSIrs: case afAIrs: return 28;
    case afASip: case afSSip: return 27;
    case afAmbarG: case afAmbarC: return 30;
    case afAlTalep: case afAlTeklif: case afSatTalep: case afSatTeklif: return 26;
    case afSProforma: case afAProforma: case afAKProforma: return 34;
    default: return 0;
    }
}

QString BelgeEvrakKodu(const TUstBilgiler& Ust) { return QChar(AltFatKod[Ust.FtIrSip]) + Ust.FatIrs_No + Ust.Cari.Kod; }

// The text itself, followed by anything: "_" and "%" in it stand for themselves.
static QString BeginsWith(QString text)
{
    // The escape sign has to be doubled first, or the signs put before "_" and "%" would be
    // doubled too: A_1! becomes A!_1!!.
    text.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    return " like " + QuotedSQLStr(text + '%') + " escape '!'";
}

bool TGnlFat::UstBilgileriSil(bool Transaction, TUstBilgiler* UstBilgi)
{
    // A header passed in replaces the document's own, but whether the right is checked still
    // depends on the document itself.
    const TUstBilgiler& u = UstBilgi ? *UstBilgi : Ust;
    if (!IsYeni() && !CheckUserRight(-1, 0, poDelete, {}, {}, u.Tarih, FHata))
        return false;
    // With Transaction set, this method begins one and rolls it back on failure. After success it
    // stays open here, and the caller has to end it.
    if (Transaction && !BeginDocTransaction(FQuery))
        return false;

    const QString code = QChar(AltFatKod[u.FtIrSip]), number = QuotedSQLStr(u.FatIrs_No), key = BelgeEvrakKodu(u);
    const bool isOrder = u.FtIrSip == afASip || u.FtIrSip == afSSip, isOffer = u.FtIrSip >= afAlTalep && u.FtIrSip <= afSatTeklif;
    // An empty customer code is looked for as null, which a comparison with = would not find.
    const QString customer = u.Cari.Kod.isEmpty() ? QString(" is null") : " = " + QuotedSQLStr(u.Cari.Kod), branch = " and sube_kodu = " + QString::number(u.Sube);
    const QString ofDocument = " where fkod = '" + code + "' and fatirsno = " + number + " and ckod" + customer + branch;

    QStringList statements;
    statements += "delete from " + QString(AltFatUstTablo[u.FtIrSip]) + " where ftirsip = '" + code + "' and fatirs_no = " + number + " and cari_kodu" + customer
                + (u.Yedek > ' ' ? " and yedek = " + QuotedSQLStr(u.Yedek) : QString()) + branch;
    statements += "delete from tblfatuek" + ofDocument;
    statements += "delete from tblfatuvade" + ofDocument;
    statements += "delete from evrak where kod = " + QuotedSQLStr(key) + " and tablotipi = " + (isOrder ? "12" : isOffer ? "13" : "11");
    // The key ends in the customer code. The "_" after it keeps a document of C1 from taking the
    // line attachments of C10.
    if (const int files = KalemEvrakTipi(u.FtIrSip))
        statements += "delete from evrak where kod" + BeginsWith(key + '_') + " and tablotipi = " + QString::number(files);

    std::vector<std::string> texts;
    for (const QString& sql : statements)
        texts.push_back(sql.toStdString());
    try {
        FQuery.DataBase().runMany(texts);
        return true;
    } catch (const std::exception& error) {
        if (Transaction)
            RollbackTransaction(&FQuery.DataBase());
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
