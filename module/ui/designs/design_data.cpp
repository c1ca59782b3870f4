#include "module/ui/designs/design_data.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

void AddCompanyFields(TDesignRow& values, int branch)
{
    const TSessionState& state = NeededSession().State();
    const CachedRows card(Database().run(
        "Select S.*, I.ADI, I.LOGO, Nullif(S.UNVAN, I.ADI) SUBE, Coalesce(C.SEHIRADI, S.SEHIRKODU) IL From TBLSUBELER S"
        " Left Join TBLISLETMELER I On I.ISLETME_KODU = S.ISLETME_KODU"
        " Left Join SEHIRSABIT C On C.SEHIRKODU = S.SEHIRKODU Where S.SUBE_KODU = $1",
        {std::to_string(branch)}));
    static constexpr std::pair<const char*, const char*> columns[] = {{"Firma.Sube", "SUBE"}, {"Firma.Adres", "ADRES"},
        {"Firma.Ilce", "ILCE"}, {"Firma.Il", "IL"}, {"Firma.VergiDairesi", "VDAIRE"}, {"Firma.VKN", "VNO"},
        {"Firma.TCKN", "TCNO"}, {"Firma.Telefon", "TELEFON"}, {"Firma.EPosta", "EMAIL"}, {"Firma.Web", "WEBADRESI"},
        {"Firma.Logo", "LOGO"}};
    for (const auto& [field, column] : columns)
        values.push_back({field, card.Text(column)});
    values.insert(values.end(),
        {{"Firma.Unvan", card.IsNull("ADI") ? state.SirketAdi : card.Text("ADI")}, {"Kullanici", state.KorvanUserName},
            {"BasimZamani", QDateTime::currentDateTime()}, {"ParaBirimi", state.TamParaBr}});
}
