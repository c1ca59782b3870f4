// "Servis Ayarları": where the branch finds the suite's services, and their keys. One without an address is off.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/programs.h"
#include "module/ui/services/document_service.h"
#include "module/ui/services/service_call.h"
#include "platform/system/secrets.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include <QRegularExpression>

namespace {
// Settings() is the table that drives the form: hints, loading, change detection, checks and
// storing go through it by kind, so a new field needs a control and a row there. BelgeAdresi is
// the exception, being a column of TBLPARAM and not a setting; Shown and KaydetClick pick it out
// by its control.
class TServisAyarFrm : public TKorForm {
public:
    explicit TServisAyarFrm(TComponent* owner) : TKorForm(owner, "ServisAyarFrm", {.tag = 33650})
    {
        Kapat->Cancel = true;
        for (const TSetting& setting : Settings()) {
            setting.field->SetHint(QString("%1 / %2").arg(setting.group, setting.key));  // as messages name it
            setting.field->SetText(Shown(setting));
            // Secrets are masked, though the control holds at most the placeholder until somebody
            // types a new one.
            if (setting.kind == Secret)
                setting.field->SetPasswordChar('*');
        }
        SetShowHint(true);
    }
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> AyarPnl{this, "AyarPnl", {.align = alClient}};
    Ctl<TEdit> GuvenAnahtari{AyarPnl, "GuvenAnahtari", {.label = 33651, .chars = 40, .max = 60}};
    Ctl<TEdit> Sure{AyarPnl, "Sure", {.label = 33652, .chars = 6, .max = 3}};
    Ctl<TEdit> RaporAdresi{AyarPnl, "RaporAdresi", {.label = 33653, .chars = 40, .max = 254}};
    Ctl<TEdit> RaporAnahtari{AyarPnl, "RaporAnahtari", {.label = 33654, .chars = 40, .max = 60}};
    Ctl<TEdit> MobilAdresi{AyarPnl, "MobilAdresi", {.label = 33655, .chars = 40, .max = 254}};
    Ctl<TEdit> BildirimSunucusu{AyarPnl, "BildirimSunucusu", {.label = 33656, .chars = 40, .max = 100}};
    Ctl<TEdit> BildirimPortu{AyarPnl, "BildirimPortu", {.label = 33657, .chars = 6, .max = 5}};
    Ctl<TEdit> TahminSunucusu{AyarPnl, "TahminSunucusu", {.label = 33658, .chars = 40, .max = 100}};
    Ctl<TEdit> TahminPortu{AyarPnl, "TahminPortu", {.label = 33659, .chars = 6, .max = 5}};
    Ctl<TEdit> TahsilatAdresi{AyarPnl, "TahsilatAdresi", {.label = 34621, .chars = 40, .max = 254}};
    Ctl<TEdit> TahsilatKimligi{AyarPnl, "TahsilatKimligi", {.label = 34622, .chars = 40, .max = 140}};
    Ctl<TEdit> HesapOzetiAdresi{AyarPnl, "HesapOzetiAdresi", {.label = 34623, .chars = 40, .max = 254}};
    Ctl<TEdit> EArsivAdresi{AyarPnl, "EArsivAdresi", {.label = 30436, .chars = 40, .max = 254}};
    Ctl<TEdit> EArsivKimligi{AyarPnl, "EArsivKimligi", {.label = 30437, .chars = 40, .max = 100}};
    Ctl<TEdit> EArsivAnahtari{AyarPnl, "EArsivAnahtari", {.label = 30438, .chars = 40, .max = 100}};
    Ctl<TEdit> KullaniciListesiAdresi{AyarPnl, "KullaniciListesiAdresi", {.label = 30439, .chars = 40, .max = 254}};
    Ctl<TEdit> YurticiAdresi{AyarPnl, "YurticiAdresi", {.label = 37414, .chars = 40, .max = 254}};
    Ctl<TEdit> YurticiAlani{AyarPnl, "YurticiAlani", {.label = 37415, .chars = 40, .max = 100}};
    Ctl<TEdit> UpsAdresi{AyarPnl, "UpsAdresi", {.label = 37416, .chars = 40, .max = 254}};
    Ctl<TEdit> PazaryeriAdresi{AyarPnl, "PazaryeriAdresi", {.label = 37530, .chars = 40, .max = 254}};
    Ctl<TEdit> PazaryeriKimligi{AyarPnl, "PazaryeriKimligi", {.label = 37531, .chars = 40, .max = 100}};
    Ctl<TEdit> PazaryeriAnahtari{AyarPnl, "PazaryeriAnahtari", {.label = 37532, .chars = 40, .max = 100}};
    Ctl<TEdit> PazaryeriDenemeAdresi{AyarPnl, "PazaryeriDenemeAdresi", {.label = 37533, .chars = 40, .max = 254}};
    Ctl<TEdit> PazaryeriDenemeAnahtari{AyarPnl, "PazaryeriDenemeAnahtari", {.label = 37534, .chars = 40, .max = 100}};
    Ctl<TEdit> BelgeAdresi{AyarPnl, "BelgeAdresi", {.label = 33660, .chars = 40, .max = 254}};
    Ctl<TEdit> BelgeAnahtari{AyarPnl, "BelgeAnahtari", {.label = 33661, .chars = 40, .max = 16}};
    Ctl<TEdit> BelgeVektoru{AyarPnl, "BelgeVektoru", {.label = 33662, .chars = 40, .max = 32}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> Kaydet{DugmePnl, "Kaydet", {.msg = 26048, .click = ON(KaydetClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    // clang-format on
private:
    // The kind decides how a value is treated: Secret is enciphered in storage and shown as a
    // placeholder, both address kinds go through CheckServiceAddress, HostName must match a
    // pattern, and Number must lie between 1 and 65535.
    enum TKind : uint8_t { Secret, Address, SafeAddress, HostName, Number };  // a safe one takes passwords
    struct TSetting {
        TEdit* field;
        // For BelgeAdresi the group serves only the hint, and the key is the name of the column.
        const char *group, *key;
        TKind kind;
    };
    // The order is also that of the checks: of two bad values, the one that stands first here gets
    // the focus and the warning.
    std::vector<TSetting> Settings() const
    {
        return {{GuvenAnahtari, "SERVICES", "TRUSTED_KEY", Secret}, {Sure, "SERVICES", "TIMEOUT", Number},
            {RaporAdresi, "RAPOR", "WEBNAVIGATORURL", Address}, {RaporAnahtari, "RAPOR", "WEBNAVIGATORAPIKEY", Secret},
            {MobilAdresi, "INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", Address},
            {BildirimSunucusu, "NOTIFICATION", "HOST", HostName}, {BildirimPortu, "NOTIFICATON", "PORT", Number},
            {TahminSunucusu, "AISERVICE", "SERVER", HostName}, {TahminPortu, "AISERVICE", "PORT", Number},
            {TahsilatAdresi, "ETAHSILAT", "URL", SafeAddress}, {TahsilatKimligi, "ETAHSILAT", "CREDENTIAL", Secret},
            {HesapOzetiAdresi, "ONLINEBANKA", "HESAPOZETIURL", Address},
            {EArsivAdresi, "GELENEARSIV", "URL", SafeAddress}, {EArsivKimligi, "GELENEARSIV", "CLIENT_ID", Secret},
            {EArsivAnahtari, "GELENEARSIV", "CLIENT_SECRET", Secret},
            {KullaniciListesiAdresi, "EFATURA", "KULLANICILISTEURL", Address},
            {YurticiAdresi, "KARGO", "YURTICI_URL", SafeAddress}, {YurticiAlani, "KARGO", "YURTICI_DOMAIN", HostName},
            {UpsAdresi, "KARGO", "UPS_URL", SafeAddress}, {PazaryeriAdresi, "PAZARYERI", "PAYERURL", SafeAddress},
            {PazaryeriKimligi, "PAZARYERI", "PAYERCLIENTID", Secret},
            {PazaryeriAnahtari, "PAZARYERI", "PAYERCLIENTSECRET", Secret},
            {PazaryeriDenemeAdresi, "PAZARYERI", "PAYERTESTURL", SafeAddress},
            {PazaryeriDenemeAnahtari, "PAZARYERI", "PAYERTESTCLIENTSECRET", Secret},
            {BelgeAdresi, "TBLPARAM", "DOKUMANSERVISADRES", Address},
            {BelgeAnahtari, DocumentServiceSettings, "ANAHTAR", Secret},
            {BelgeVektoru, DocumentServiceSettings, "VEKTOR", Secret}};
    }

    // Gives the text that the control has for the stored value. KaydetClick compares with it, so
    // an untouched secret, placeholder against placeholder, counts as unchanged.
    QString Shown(const TSetting& setting) const
    {
        const QString stored = setting.field == BelgeAdresi
            ? GetCachedParamQuery(PRM_GENEL)->Text(setting.key)
            : NeededSession().Settings().Text(setting.group, setting.key);
        return setting.kind == Secret && !stored.isEmpty() ? kStoredSecret : stored;
    }

    static void Check(const TSetting& setting)
    {
        static const QRegularExpression host(R"(\A[\w.-]+\z)");
        const QString text = setting.field->Text().trimmed();
        if (setting.kind == Address || setting.kind == SafeAddress)
            CheckServiceAddress(text, setting.kind == SafeAddress);
        // Empty passes here, since clearing a field is how its setting is removed. toUShort gives
        // 0 for text that is no number or is too large, so abc, 0 and 70000 are refused while 9009
        // passes.
        if (!text.isEmpty()
            && ((setting.kind == HostName && !text.contains(host)) || (setting.kind == Number && !text.toUShort()))) {
            setting.field->SetFocus();
            RaiseWarning(Msg(33605, "Not a valid value here").arg(text));
        }
    }

    // An empty value removes the setting and leaves no empty text behind.
    static void Store(const char* group, const char* key, const QString& value)
    {
        value.isEmpty() ? RemoveSetting(group, key) : WriteSetting(group, key, value);
    }

    // Files of records are kept there while it has an address, else in the database.
    void StoreDocumentService(const QString& address) const
    {
        // With an address, dokuman becomes 3. Without one, the address becomes null and a dokuman
        // of 3 goes back to 0, while another value such as 1 stays. One statement sets both, so
        // that they cannot disagree.
        Database().run("update tblparam set dokumanservisadres = nullif($1, ''),"
                       " dokuman = case when $1 <> '' then 3 when dokuman = 3 then 0 else dokuman end"
                       " where sube_kodu = $2",
            {address.toStdString(), std::to_string(session->Branch())});
    }

    void KaydetClick(TComponent*)
    {
        if (const Verdict right = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange); !right)
            RaiseWarning(right.reason);
        std::vector<TSetting> changed = Settings();
        // Compared with what is stored now, not with a copy from the opening of the form. Only
        // what remains in the list is checked and written, so an old value that nobody touched
        // cannot block the saving of another.
        std::erase_if(
            changed, [this](const TSetting& setting) { return setting.field->Text().trimmed() == Shown(setting); });
        // This and the test of the keys below run before the transaction opens, so a refused value
        // leaves the database as it was.
        std::ranges::for_each(changed, Check);
        // The pairs below join an address with a secret that goes with it; an address with two
        // secrets stands there twice. A pair is refused when its address has changed to another
        // one while the secret still shows the placeholder. Clearing an address needs no new
        // secret, nor does changing a secret alone.
        const auto isChanged = [&](TEdit* field) { return std::ranges::count(changed, field, &TSetting::field) > 0; };
        // or anybody could have it sent to a server of his own
        for (const auto& [address, key] :
            {std::pair<TEdit*, TEdit*>{RaporAdresi, RaporAnahtari}, {TahsilatAdresi, TahsilatKimligi},
                {EArsivAdresi, EArsivKimligi}, {EArsivAdresi, EArsivAnahtari}, {PazaryeriAdresi, PazaryeriKimligi},
                {PazaryeriAdresi, PazaryeriAnahtari}, {PazaryeriDenemeAdresi, PazaryeriDenemeAnahtari}})
            if (isChanged(address) && !address->Text().isEmpty() && key->Text() == kStoredSecret)
                RaiseWarning(Msg(33606, "Enter the key again for another address."));

        // Forgotten accounts and new addresses are committed together. The loop over the accounts
        // has to stay ahead of the one that stores, because Shown(*found) must still give the old
        // address: where none was stored before, nothing is forgotten. Each statement already has
        // a condition, if need be 1 = 1, so that the branch can be added with And.
        db::Transaction transaction(Database());
        // The accounts with a service belong to the server that they were stored for.
        for (const auto& [address, forget] :
            {std::pair<TEdit*, const char*>{YurticiAdresi, "Delete From TBLKARGOKULLANICI Where KARGOSIRKET = 0"},
                {UpsAdresi, "Delete From TBLKARGOKULLANICI Where KARGOSIRKET = 1"},
                {PazaryeriAdresi, "Update TBLPAZARYERIPARAM Set SIFRE = Null Where 1 = 1"},
                {PazaryeriDenemeAdresi, "Update TBLPAZARYERIPARAM Set SIFRE = Null Where 1 = 1"},
                {EArsivAdresi,
                    "Update TBLEARSIVPRM Set MALIMUSVKN = Null, MALIMUSTCKN = Null, MALIMUSKULKODU = Null,"
                    " MALIMUSSIFRE = Null Where 1 = 1"}})
            if (const auto found = std::ranges::find(changed, address, &TSetting::field);
                found != changed.end() && !Shown(*found).isEmpty())
                Database().run(std::string(forget) + " And SUBE_KODU = $1", {std::to_string(session->Branch())});
        // Untouched secrets are no longer in this list, so a placeholder does not replace the
        // stored value.
        for (const TSetting& setting : changed) {
            const QString text = setting.field->Text().trimmed();
            setting.field == BelgeAdresi
                ? StoreDocumentService(text)
                : Store(setting.group, setting.key, setting.kind == Secret ? EncipherSecret(text) : text);
        }
        // MOBILE_ERP_SYSTEM has no field of its own and follows the mobile address: 1 while there
        // is one, removed when it is cleared.
        if (isChanged(MobilAdresi))
            Store("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM", MobilAdresi->Text().trimmed().isEmpty() ? "" : "1");
        transaction.commit();
        // Refreshed after the commit, so that the committed values are read. PRM_GENEL is the one
        // from which Shown takes the document address, which would otherwise stay the old one.
        for (const int parameters : {PRM_GENEL, PRM_EARSIV, PRM_PAZARYERI})
            RefreshParamQuery(parameters);
        session->ParamDoldur();
        // Starts the watch on typing anew before the form closes, so that saved values no longer
        // count as typed.
        typed->Begin();
        Close();
    }

    void KapatClick(TComponent*) { Close(); }
    TTypedFields* const typed = new TTypedFields(*this);
};

// Puts the form into the program table under 1 and 973, the numbers that the parameters of the
// prediction service name too.
const TPrograms servicePrograms(
    263, {{1, 973, "Islemler_Mi", "ServisAyarlari__1__973", 33650, OpenProgram<TServisAyarFrm>}});
}
