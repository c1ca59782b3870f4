/*
 * Adds to a design's values what is the same for each document of a branch: the company's and
 * branch's details, the user, the time of printing and the currency. One query brings the database
 * part in a single row; plain columns are copied by a table of names, and the few values that need
 * shaping or a fallback follow by hand. The session supplies what is not read.
 */
#include "module/ui/designs/design_data.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/one_run.h"
#include <QRegularExpression>

void AddCompanyFields(TDesignRow& values, int branch)
{
    const TSessionState& state = NeededSession().State();
    // SUBE is null when the branch has the company's own name, so a design does not show it twice.
    // IL falls back to the city's code where no name is found. The left joins keep the branch's
    // row when it has no account that qualifies.
    const auto company = ReadOnce(Bind(
        "Select S.*, I.ADI, I.LOGO, Nullif(S.UNVAN, I.ADI) SUBE, Coalesce(C.SEHIRADI, S.SEHIRKODU) IL, H.IBANNO,"
        " B.BANKAADI From TBLSUBELER S"
        " Left Join TBLISLETMELER I On I.ISLETME_KODU = S.ISLETME_KODU"
        " Left Join SEHIRSABIT C On C.SEHIRKODU = S.SEHIRKODU"
        " Left Join TBLBNKHESSABIT H On H.SUBE_KODU = S.SUBE_KODU And H.KORHESKODU ="
        " (Select Min(KORHESKODU) From TBLBNKHESSABIT Where SUBE_KODU = S.SUBE_KODU And IBANNO Is Not Null"
        " And Coalesce(DOVIZTIPI, 0) = 0 And HESAPTIPI = 0 And DURUM = 0)"
        " Left Join TCMBANASABIT B On B.BANKAKODU = H.TCMBBANKAKODU Where S.SUBE_KODU = %1",
        branch));
    const CachedRows& card = *company;
    static constexpr std::pair<const char*, const char*> columns[] = {{"Firma.Sube", "SUBE"}, {"Firma.Adres", "ADRES"},
        {"Firma.Ilce", "ILCE"}, {"Firma.Il", "IL"}, {"Firma.VergiDairesi", "VDAIRE"}, {"Firma.VKN", "VNO"},
        {"Firma.TCKN", "TCNO"}, {"Firma.Telefon", "TELEFON"}, {"Firma.EPosta", "EMAIL"}, {"Firma.Web", "WEBADRESI"},
        {"Firma.SicilNo", "TICARETSICILINO"}, {"Firma.SicilYeri", "TICARETSICILIADRESI"}, {"Firma.Logo", "LOGO"},
        {"Firma.Banka", "BANKAADI"}};
    for (const auto& [field, column] : columns)
        values.push_back({field, card.Text(column)});
    // The lookahead leaves the last group without a space: "TR123456" becomes "TR12 3456".
    static const QRegularExpression groups("(.{4})(?=.)");  // as banks print it
    values.insert(values.end(),
        {{"Firma.IBAN", card.Text("IBANNO").remove(' ').replace(groups, "\\1 ")},
            {"Firma.Unvan", card.IsNull("ADI") ? state.SirketAdi : card.Text("ADI")},
            {"Kullanici", state.KorvanUserName}, {"BasimZamani", QDateTime::currentDateTime()},
            {"ParaBirimi", state.TamParaBr}});
}
