/*
 * Describes for each kind of line code the table, columns and restriction it is chosen from, and
 * checks typed codes against the same source. IsKnownLineCode builds its query from the request
 * that LineCodeLookup returns, so the pick list and the check cannot drift apart.
 */
#include "module/invoice/dialogs/lines/line_codes.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"

TPickerRequest LineCodeLookup(TLineCode kind, const TGnlFat& document)
{
    const auto list =
        [](const char* table, const char* key, const char* title, const char* name, const QString& only = {}) {
            // The key column must stay first, because IsKnownLineCode compares the code with
            // columns[0].
            return TPickerRequest{
                .table = table, .columns = {{key, title}, {name, "#731"}}, .restriction = {only, {}}, .caption = title};
        };
    // Only a document of type afDepo takes its entry depots from the receiving branch; others use
    // the session's branch.
    const int branch = NeededSession().Branch(),
              receiving = document.Ust.FtIrSip == afDepo ? document.Ust.GirisCikisKod.Giris : branch;
    switch (kind) {
    case TLineCode::Stock: return list("STSABIT", "STOK_KODU", "#500", "STOK_ADI");
    case TLineCode::Customer: return list("CASABIT", "CARI_KOD", "#943", "CARI_ISIM");
    case TLineCode::Salesperson: return list("CARIPLASIYER", "PLASIYER_KODU", "#518", "PLASIYER_ACIKLAMA");
    case TLineCode::Condition: return list("KOSULMAS", "KOSUL_KOD", "#1907", "ACIKLAMA");
    case TLineCode::Reference: return list("MUHAREF", "GRUP_KOD", "#1344", "GRUP_ISIM");
    case TLineCode::Project: return list("PROJE", "PROJE_KODU", "#1588", "PROJE_ACIKLAMA", "TUR = 'M'");
    case TLineCode::Depot: return list("TBLSTOKDP", "DEPO_KODU", "#508", "DEPO_ISMI", Sql("SUBE_KODU = %1", branch));
    case TLineCode::EntryDepot:
        return list("TBLSTOKDP", "DEPO_KODU", "#666", "DEPO_ISMI", Sql("SUBE_KODU = %1", receiving));
    case TLineCode::None: break;
    }
    return {};
}

bool IsKnownLineCode(TLineCode kind, const QString& code, const TGnlFat& document)
{
    const bool depot = kind == TLineCode::Depot || kind == TLineCode::EntryDepot;
    // None has to leave here, as its lookup has no columns to read below.
    if (kind == TLineCode::None || code.isEmpty() || (depot && code == "0"))
        return true;
    const TPickerRequest list = LineCodeLookup(kind, document);
    // Depot codes are compared as numbers, so "007" looks for 7. The "1 = 1" keeps the And
    // complete where a list has no restriction.
    return TXQuery().RecSQL(Sql("Select 1 From %1 Where %2 = %3 And %4", SqlPiece{list.table},
        SqlPiece{list.columns[0].field}, SqlPiece{depot ? Sql("%1", code.toInt()) : Sql("%1", code)},
        SqlPiece{list.restriction.text.isEmpty() ? "1 = 1" : list.restriction.text}));
}
