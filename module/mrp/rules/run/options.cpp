/*
 * Turns the options of a planning run into JSON text and back, and fills a new set of them from
 * the company's settings. The JsonFields templates pair each key with its member once, for writing
 * as well as for reading, and the JsonNames functions give the enums their words in the text. Load
 * and Deserialize are separate ways to begin: one takes defaults and lays the production settings
 * over them, the other takes defaults and lays the remembered text over them, without asking the
 * settings again.
 */
#include "module/mrp/rules/run/options.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/params/json_fields.h"
#include "module/mrp/rules/production/parameters.h"
#include "platform/base/errors.h"
#include <QJsonDocument>
#include <array>

// The unnamed parameter only selects the overload by its type. The words stand in the order of the
// enum's values, so a new value needs its word at the same place and a larger array.
static constexpr std::array<const char*, 3> JsonNames(TCumulationType) { return {"ctDay", "ctWeek", "ctMonth"}; }

static constexpr std::array<const char*, 2> JsonNames(TIsemriPolitika)
{
    return {"prmMiktarDegistirme", "prmMiktarDusme"};
}

static constexpr std::array<const char*, 3> JsonNames(TMrpProcessSourceType)
{
    return {"mpstMrp", "mpstIUP", "mpstDorbex"};
}

// The order of the members is part of the text.

template <class F> static void JsonFields(TMRPProcessBaseOptions& options, F&& field)
{
    field("newDocCumulationType", options.NewDocCumulationType);
    field("newDocCumulationLength", options.NewDocCumulationLength);
    field("ihtiyacTarihiBuyuklerideGetir", options.IhtiyacTarihiBuyuklerideGetir);
    field("belgeEslesmedeKumulasyonKontrol", options.BelgeEslesmedeKumulasyonKontrol);
}

template <class F> static void JsonFields(TMRPProcessIsemriOptions& options, F&& field)
{
    // The cast selects the overload for the base. Without it this template would match its own
    // argument again and call itself without end. The shared fields come first in the text.
    JsonFields(static_cast<TMRPProcessBaseOptions&>(options), field);
    field("isemriTarihPolitika", options.IsemriTarihPolitika);
    field("isemriMiktarPolitika", options.IsemriMiktarPolitika);
    field("rezervasyonBakiyeTakip", options.RezervasyonBakiyeTakip);
    field("yayimlandiIsemrMiktarDegismesin", options.YayimlandiIsemrMiktarDegismesin);
    field("yayimlandiIsemrTarihDegismesin", options.YayimlandiIsemrTarihDegismesin);
    field("isemriList", options.IsemriList);
    field("isemirleriListedenGetirilsin", options.IsemirleriListedenGetirilsin);
}

template <class F> static void JsonFields(TMRPProcessOptions& options, F&& field)
{
    // Orders and requests add no members to the base, so the overload for the base covers them;
    // work orders have their own.
    field("siparisOptions", options.SiparisOptions);
    field("talepOptions", options.TalepOptions);
    field("isemriOptions", options.IsemriOptions);
    field("mamulIsemriMusSipKontrol", options.MamulIsemriMusSipKontrol);
    field("mamulSiparisMusSipKontrol", options.MamulSiparisMusSipKontrol);
    field("mamulTalepMusSipKontrol", options.MamulTalepMusSipKontrol);
    field("yariMamulIsemriMusSipKontrol", options.YariMamulIsemriMusSipKontrol);
    field("yariMamulSiparisMusSipKontrol", options.YariMamulSiparisMusSipKontrol);
    field("yariMamulTalepMusSipKontrol", options.YariMamulTalepMusSipKontrol);
    field("hammaddeIsemriMusSipKontrol", options.HammaddeIsemriMusSipKontrol);
    field("hammaddeSiparisMusSipKontrol", options.HammaddeSiparisMusSipKontrol);
    field("hammaddeTalepMusSipKontrol", options.HammaddeTalepMusSipKontrol);
    field("mevcutYariMamulIsemriGuncelle", options.MevcutYariMamulIsemriGuncelle);
    field("mevcutMamulIsemriGuncelle", options.MevcutMamulIsemriGuncelle);
    field("mevcutSiparisGuncelle", options.MevcutSiparisGuncelle);
    field("mevcutTalepGuncelle", options.MevcutTalepGuncelle);
    field("siparisDengelemeVar", options.SiparisDengelemeVar);
    field("isEmriDengelemeVar", options.IsEmriDengelemeVar);
    field("eslesenMevcutBelgeMiktarlariArtirilsin", options.EslesenMevcutBelgeMiktarlariArtirilsin);
    field("isEmriRecKontrolEdilsin", options.IsEmriRecKontrolEdilsin);
    field("isemriRecMiktarArttirilsin", options.IsemriRecMiktarArttirilsin);
    field("baslangicTarihiOncesiBelgelerDahilEdilsin", options.BaslangicTarihiOncesiBelgelerDahilEdilsin);
    field("planliMusSip", options.PlanliMusSip);
    field("preprocessMrp", options.PreprocessMrp);
    field("mrpId", options.MrpId);
    field("mrpPlanlariListedenGetirilsin", options.MrpPlanlariListedenGetirilsin);
    field("mrpProcessSourceType", options.MrpProcessSourceType);
    // The key differs from the member's name, and the value is a switch, not a code. Texts that
    // were remembered earlier hold this key, so renaming it would lose their choice.
    field("supplierCode", options.CheckSupplierCode);
    field("bastar", options.BasTar);
    field("bittar", options.Bittar);
    field("secSirketListText", options.SecSirketListText);
    field("detayliRapor", options.DetayliRapor);
    field("minStokBak", options.MinStokBak);
    field("maxStokTamamla", options.MaxStokTamamla);
    field("bakKont", options.BakKont);
    field("mamKont", options.MamKont);
    field("sipKont", options.SipKont);
    field("isEmKontrolCB", options.IsEmKontrolCB);
    field("talepKontrol", options.TalepKontrol);
    field("isEmNo__1", options.IsEmNo__1);
    field("isEmNo__2", options.IsEmNo__2);
    field("isEmHaricNo__1", options.IsEmHaricNo__1);
    field("isEmHaricNo__2", options.IsEmHaricNo__2);
    field("hasFamilySupport", options.HasFamilySupport);
    field("yapKodKontrolEdilmesin", options.YapKodKontrolEdilmesin);
    field("plantCode", options.PlantCode);
    field("hammaddeNdsMiktarValueDikkateAlinsin", options.HammaddeNdsMiktarValueDikkateAlinsin);
}

QString TMRPProcessOptions::Serialize() const { return json_fields::WrittenFields(*this).Text(); }

std::optional<TMRPProcessOptions> TMRPProcessOptions::Deserialize(const QString& AJsonString)
{
    if (AJsonString.trimmed().isEmpty())
        return {};
    // A JSON document of Qt has an object or an array at its top, so a bare null could not be told
    // from broken text. In brackets, null becomes [null] with one null value, and an object
    // becomes the only element.
    const QJsonArray values = QJsonDocument::fromJson('[' + AJsonString.toUtf8() + ']').array();
    if (values.size() == 1 && values[0].isNull())
        return {};
    // Broken text gives an empty array, and two objects with a comma between them give a size of
    // 2. Both end here, as does a single number or string.
    if (values.size() != 1 || !values[0].isObject())
        RaiseWarning(Msg(39230, "The options of the planning run cannot be read."));
    // Begins with the defaults of the struct. CapacityOptions stays null, and whoever plans
    // capacity has to set it again after reading.
    TMRPProcessOptions options;
    json_fields::ReadFields(options, values[0].toObject());
    return options;
}

TMRPProcessIsemriOptions TMRPProcessIsemriOptions::Load()
{
    const auto row = GetCachedParamQuery(PRM_URETIM);
    const TUrmPar production = InitUrmPar();
    TMRPProcessIsemriOptions options;
    options.IsemriTarihPolitika = row->Flag("ISEMRI_TARIH_POLITIKASI", 'H') == 'E';  // a small letter leaves it off
    // Only 'R' chooses prmMiktarDusme. With another letter the struct's default stays,
    // prmMiktarDegistirme.
    if (row->Flag("ISEMRI_MIKTARI_POLITIKASI", 'R') == 'R')
        options.IsemriMiktarPolitika = prmMiktarDusme;
    // These three come from the production parameters, not from the row above. The members for
    // cumulation and the list of work orders keep their defaults.
    options.RezervasyonBakiyeTakip = production.USKdaIsEmrineAitMalzemelerinBakiyeTakibi;
    options.YayimlandiIsemrMiktarDegismesin = production.YayimlandiIsemrMiktarDegismesin;
    options.YayimlandiIsemrTarihDegismesin = production.YayimlandiIsemrTarihDegismesin;
    return options;
}

// Only the work order options and one switch come from settings. Dates stay invalid and the
// switches for balances and open documents stay off until the caller sets them.
TMRPProcessOptions TMRPProcessOptions::Load()
{
    TMRPProcessOptions options;
    options.IsemriOptions = TMRPProcessIsemriOptions::Load();
    options.HammaddeNdsMiktarValueDikkateAlinsin = IsHmNdsMiktarDikkateAl();
    return options;
}
