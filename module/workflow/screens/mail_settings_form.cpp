// "E-Posta Ayarları": whether the branch mails its documents, and through which server.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/programs.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include "platform/system/secrets.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"
#include <QRegularExpression>
#include "module/ui/services/service_call.h"

namespace {
class TEPostaAyarFrm : public TKorForm {
public:
    explicit TEPostaAyarFrm(TComponent* owner) : TKorForm(owner, "EPostaAyarFrm", {.tag = 26040})
    {
        for (const QString& way : {QString("STARTTLS"), QString("SSL/TLS"), Msg(26045, "None (not enciphered)")})
            Guvenlik->Items.Add(way);
        Parola->SetPasswordChar('*');
        Kapat->Cancel = true;
        Load();
    }
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> SunucuGrp{this, "SunucuGrp", {.msg = 26041, .align = alClient}};
    Ctl<TCheckBox> Acik{SunucuGrp, "Acik", {.msg = 26042}};
    Ctl<TEdit> Sunucu{SunucuGrp, "Sunucu", {.label = 26041, .chars = 32, .max = 50}};
    Ctl<TEdit> Port{SunucuGrp, "Port", {.label = 26043, .chars = 6, .max = 5}};
    Ctl<TRadioGroup> Guvenlik{SunucuGrp, "Guvenlik", {.msg = 26044}};
    Ctl<TEdit> Kullanici{SunucuGrp, "Kullanici", {.label = 26046, .chars = 32, .max = 50}};
    Ctl<TEdit> Parola{SunucuGrp, "Parola", {.label = 26047, .chars = 32, .max = 100}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> Kaydet{DugmePnl, "Kaydet", {.msg = 26048, .click = ON(KaydetClick)}};
    Ctl<TKorBitButton> Dene{DugmePnl, "Dene", {.msg = 26049, .click = ON(DeneClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    // clang-format on
private:
    void Load()
    {
        const CachedRows stored(
            Database().run("Select * From TBLPARAM Where SUBE_KODU = $1", {std::to_string(NeededSession().Branch())}));
        Acik->SetChecked(stored.IsOn("EPOSTAVAR"));
        Sunucu->SetText(loadedServer = stored.Text("SMTPSNAME"));
        Port->SetText(stored.Text("SMTPPORT"));
        loadedPort = stored.Integer("SMTPPORT");
        Guvenlik->SetItemIndex(loadedSafety = stored.Integer("SMTPGUVENLIK"));
        Kullanici->SetText(stored.Text("SMTPUNAME"));
        Parola->SetText(stored.IsNull("SMTPSIFRE") ? QString() : kStoredSecret);
        typed->Begin();
    }

    void Save()
    {
        if (!typed->Typed())
            return;
        static const QRegularExpression host(R"(\A[\w.-]+\z)");
        if (const Verdict right = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange); !right)
            RaiseWarning(right.reason);
        const QString server = Sunucu->Text().trimmed();
        const int port = LocalStrToInt(Port->Text());
        if (((Acik->Checked() || !server.isEmpty()) && !server.contains(host)) || port < 0 || port > 65535)
            RaiseWarning(Msg(26050, "Enter the name of the server and a port"));
        const bool keep = Parola->Text() == kStoredSecret;
        // or anybody could have it sent to a server of his own, or in clear for all to read
        if (keep && (server != loadedServer || port != loadedPort || Guvenlik->ItemIndex() != loadedSafety))
            RaiseWarning(Msg(26053, "Enter the password again for another server, port or security."));
        const QString password = keep ? QString() : Sql(", SMTPSIFRE = NullIf(%1, '')", EncipherSecret(Parola->Text()));
        TXQuery().Execute(
            Sql("Update TBLPARAM Set EPOSTAVAR = %1, SMTPSNAME = NullIf(%2, ''), SMTPPORT = NullIf(%3, 0),"
                " SMTPGUVENLIK = %4, SMTPUNAME = NullIf(%5, '')%6 Where SUBE_KODU = %7",
                Acik->Checked() ? 'E' : 'H', server, port, Guvenlik->ItemIndex(), Kullanici->Text().trimmed(),
                SqlPiece{password}, NeededSession().Branch()));
        RefreshParamQuery(PRM_GENEL);
        NeededSession().ParamDoldur();
        Load();
    }

    void KaydetClick(TComponent*)
    {
        Save();
        Close();
    }

    void DeneClick(TComponent*)
    {
        Save();
        const QString own = GetUserMailInfo(NeededSession().User()).ToAdr;
        if (own.isEmpty())
            RaiseWarning(Msg(-1906, "The user has no e-mail address."));
        const MailScope on(true);
        if (SendEPosta({.To = own, .Subject = Caption(), .Body = Msg(26052, "This is a test mail.")}))
            ShowMessageDialog(Msg(-6786, "E-mail sent") + ": " + own, mkNotice);
    }

    void KapatClick(TComponent*) { Close(); }
    TTypedFields* const typed = new TTypedFields(*this);
    QString loadedServer;
    int loadedPort = 0, loadedSafety = 0;
};

const TPrograms mailPrograms(
    260, {{1, 961, "Islemler_Mi", "EPostaAyarlari__1__961", 26040, OpenProgram<TEPostaAyarFrm>}});
}
