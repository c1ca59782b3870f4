#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/writing/deleted_records.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/checks/taken_back_goods.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/attached_files.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

int KalemEvrakTipi(TAltFat AltFat)
{
    switch (AltFat) {
    case afSFat:
    case afAFat: return 29;
    case afSIrs:
    case afAIrs: return 28;
    case afASip:
    case afSSip: return 27;
    case afAmbarG:
    case afAmbarC: return 30;
    case afAlTalep:
    case afAlTeklif:
    case afSatTalep:
    case afSatTeklif: return 26;
    case afSProforma:
    case afAProforma:
    case afAKProforma: return 34;
    default: return 0;
    }
}

QString BelgeEvrakKodu(const TUstBilgiler& Ust) { return QChar(AltFatKod[Ust.FtIrSip]) + Ust.FatIrs_No + Ust.Cari.Kod; }

std::vector<db::Bound> THeaderRows::HeaderGone(const TUstBilgiler& u) const
{
    if (WasOpened(document) && !CheckDocumentRight(document, u, poDelete, {}, FHata))
        return {};
    const bool isOrder = IsOrder(u.FtIrSip);
    std::vector<db::Bound> statements;
    const auto remove = [&](const char* table, const char* key, const QString& more = {}) {
        const QString customer = u.Cari.Kod.isEmpty() ? " is null" : "=%3";
        statements.push_back(Bind("delete from " + QString(table) + " where " + key + customer + " and sube_kodu"
                + HeaderBranches(document, u) + more,
            AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod, u.Yedek));
    };
    static const char header[] = "ftirsip=%1 and fatirs_no=%2 and cari_kodu",
                      beside[] = "fkod=%1 and fatirsno=%2 and ckod";
    remove(AltFatUstTablo[u.FtIrSip], header, u.Yedek > ' ' ? " and yedek=%4" : "");
    remove("tblfatuek", beside);
    remove("tblfatuvade", beside);
    if (KulTanimSahaBelgeler(u.FtIrSip))
        remove(isOrder ? "tblsipamassahaek" : "tblfatuirssahaek", header,
            IsSlip(u.FtIrSip) ? " and coalesce(yedek,'')='X'" : " and coalesce(yedek,'')<>'X'");
    statements.push_back(FilesGone(u));
    return statements;
}

bool THeaderRows::UstBilgileriSil(bool Transaction, TUstBilgiler* UstBilgi)
{
    const std::vector<db::Bound> statements = HeaderGone(UstBilgi ? *UstBilgi : Ust);
    if (statements.empty() || (Transaction && !BeginDocTransaction(FQuery)))
        return false;
    try {
        FQuery.DataBase().runMany(statements);
        return true;
    } catch (const std::exception& error) {
        if (Transaction)
            RollbackTransaction(&FQuery.DataBase());
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}

// Documents of suppliers are found by their supplier, too.
void THeaderRows::SilinenKayitYaz(const QString& Json)
{
    const bool purchase = IsCariKeyedKind(Ust.FtIrSip);
    const QString customer = Ust.Cari.Kod;
    const int archived = ArchiveDeletedRecord({.program = KindProgram(Ust.FtIrSip),
        .keys = {Ust.FatIrs_No, purchase ? customer : QString()},
        .infos = {DateText(Ust.Tarih), Ust.Gib_Fatirs_No, purchase ? QString() : customer},
        .json = Json});
    FQuery.DataBase().run(ArchiveFiles(Ust, archived));
}

bool THeaderRows::GirisIptalBakiyeKontrol(bool FormGoster)
{
    QString shortfalls;
    const bool allowed = TTakenBackGoods(document, true).MayGo(Flagler.contains(fgFromGFatFrm), shortfalls);
    if (FHata && !shortfalls.isEmpty())
        FHata->Ekle(FormGoster, 0, 0, THataTip::htAcik, shortfalls);
    return allowed;
}
