/*
 * Connects document lines with configured products: whether a kind of document uses
 * configurations, which stock a line may carry, and the storing of the link. A link is addressed
 * by the key of the line together with the AltFatKod of its kind, since the key alone does not
 * tell the kind of document.
 */
#include "module/conditions/variants/configuration.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"

bool BelgedeKonfigurasyonVarmi(TAltFat kind)
{
    const TProfiled timing("Korvan.Uretim.BelgedeKonfigurasyonVarmi");
    // Other kinds have no column and answer false before any parameter is read.
    const char* column = kind == afSSip ? "SIPARIS_KONFIG"
        : kind == afSatTalep            ? "TALEP_KONFIG"
        : kind == afSatTeklif           ? "TEKLIF_KONFIG"
                                        : nullptr;
    return column && !IsOracleOrAS400Database() && GetCachedParamQueryBySQL("TBLCONFIGPARAMS")->IsOn(column);
}

int KonfigBelgeTipi(TAltFat kind) { return kind == afSatTeklif ? 1 : kind == afSatTalep ? 3 : 2; }

bool KonfigKodDegisimAktif() { return NeededSession().Company().EsnekYap; }

int CompareCodes(const QString& a, const QString& b)
{
    // Texts that are equal for the database are told apart on Oracle by their letters. The
    // operands are swapped on purpose: "AB" compared with "ab" is negative, so a = "ab" comes
    // before b = "AB".
    int order = CompareTextForDB(a, b);
    if (order == 0 && SessionDatabase() == dtOracle)
        order = b.trimmed().compare(a.trimmed());  // small letters first
    return (order > 0) - (order < 0);
}

bool FitsConfiguration(TAltFat kind, int lineKey, const QString& stock)
{
    TXQuery q;
    if (!q.RecSQL(
            Sql("SELECT BAZ_MAMUL_KODU,YENI_STOK_KODU FROM CONFIGBELGELIST WHERE BELGE_ID = %1 AND BELGE_TIPI = %2",
                lineKey, AltFatKod[kind])))
        return true;
    const QString base = q.Fields(0).AsString(), made = q.Fields(1).AsString();
    // The text YENI in the new code stands for the stock KONFIG, an empty one for the base
    // product; otherwise the new code itself must match.
    return CompareCodes(stock, CompareCodes(made, "YENI") == 0 ? "KONFIG" : made.isEmpty() ? base : made) == 0;
}

void SaveConfigDocumentLink(TAltFat kind, int lineKey, int configuration)
{
    // The old link has to go first: in the other order the DELETE would take the new row as well.
    const std::string replace[] = {
        Sql("DELETE FROM TBLCONFIGBELGELER WHERE BELGE_ID = %1 AND BELGE_TIPI = %2", lineKey, AltFatKod[kind])
            .toStdString(),
        Sql("INSERT INTO TBLCONFIGBELGELER (CONFIGMAS_ID,BELGE_ID,BELGE_TIPI) VALUES (%1,%2,%3)", configuration,
            lineKey, AltFatKod[kind])
            .toStdString()};
    Database().runMany(replace);
}
