// "E-Posta Ayarları": whether the branch mails its documents, and through which server.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/branches_follow.h"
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
// The form keeps what it loaded as SQL literals by column, and Save writes just the columns that
// differ. Both sides of that comparison come from Shown, so an untouched field is equal whatever
// its value looks like in the row.
class TEPostaAyarFrm : public TKorForm {
public:
    explicit TEPostaAyarFrm(TComponent* owner) : TKorForm(owner, "EPostaAyarFrm", {.tag = 26040})
    {
        // Filled before Load, which selects by position. The position is what SMTPGUVENLIK stores:
        // 0 for STARTTLS, 1 for SSL/TLS, 2 for none. A new way has to go to the end, or stored
        // rows change their meaning.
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
    // Each column as a statement has it.
    std::map<QString, QString> Shown() const
    {
        // Empty text and port 0 become Null; port 587 becomes 587. The password stands here as the
        // control has it, plain or as the placeholder, so Save has to encipher it before it is
        // written.
        const auto text = [](const QString& value) { return value.isEmpty() ? QString("Null") : QuotedSQLStr(value); };
        const int port = LocalStrToInt(Port->Text());
        return {{"EPOSTAVAR", Acik->Checked() ? "'E'" : "'H'"}, {"SMTPSNAME", text(Sunucu->Text().trimmed())},
            {"SMTPPORT", port ? QString::number(port) : "Null"},
            {"SMTPGUVENLIK", QString::number(Guvenlik->ItemIndex())}, {"SMTPUNAME", text(Kullanici->Text().trimmed())},
            {"SMTPSIFRE", text(Parola->Text())}};
    }

    void Load()
    {
        const CachedRows stored(
            Database().run("Select * From TBLPARAM Where SUBE_KODU = $1", {std::to_string(NeededSession().Branch())}));
        Acik->SetChecked(stored.IsOn("EPOSTAVAR"));
        Sunucu->SetText(stored.Text("SMTPSNAME"));
        Port->SetText(stored.Text("SMTPPORT"));
        Guvenlik->SetItemIndex(stored.Integer("SMTPGUVENLIK"));
        Kullanici->SetText(stored.Text("SMTPUNAME"));
        // The placeholder only tells that a password is stored; the password itself is not put
        // into the control.
        Parola->SetText(stored.IsNull("SMTPSIFRE") ? QString() : kStoredSecret);
        // Taken after the last control is filled, or the next Save would find differences that
        // nobody typed.
        loaded = Shown();
        typed->Begin();
    }

    void Save()
    {
        // Where nothing was typed, no right to change is demanded, so a user without it can still
        // send a test mail.
        if (!typed->Typed())
            return;
        static const QRegularExpression host(R"(\A[\w.-]+\z)");
        DemandRight({KorMdlNo, KorPrgNo}, poChange);
        const QString server = Sunucu->Text().trimmed();
        const int port = LocalStrToInt(Port->Text());
        // With mail switched off an empty server is accepted, but one that is typed must be a
        // valid name either way: mail-1.local passes, mail-1.local:25 does not. Port 0 passes and
        // is stored as Null.
        if (((Acik->Checked() || !server.isEmpty()) && !server.contains(host)) || port < 0 || port > 65535)
            RaiseWarning(Msg(26050, "Enter the name of the server and a port"));
        std::map<QString, QString> changed = Shown();  // what another administrator has changed meanwhile stays
        std::erase_if(changed, [&](const auto& column) { return loaded.at(column.first) == column.second; });
        // or anybody could have it sent to a server of his own, or in clear for all to read
        if (Parola->Text() == kStoredSecret
            && (changed.contains("SMTPSNAME") || changed.contains("SMTPPORT") || changed.contains("SMTPGUVENLIK")))
            RaiseWarning(Msg(26053, "Enter the password again for another server, port or security."));
        // An untouched password has already left the map, so the placeholder is not enciphered; a
        // cleared one stays Null. This must follow the comparison, which works on the text of the
        // control.
        if (const auto password = changed.find("SMTPSIFRE"); password != changed.end() && !Parola->Text().isEmpty())
            password->second = QuotedSQLStr(EncipherSecret(Parola->Text()));
        if (!changed.empty())
            Write(changed);
        // Reads the row back, so that a typed password gives way to the placeholder and a second
        // Save, possible after a test mail, compares with what is stored.
        Load();
    }

    static void Write(const std::map<QString, QString>& changed)
    {
        // An unchanged column is set to itself, as in SMTPPORT = SMTPPORT, which keeps the present
        // value of the row. A changed one is already a literal and goes in as it is.
        const auto value = [&](const QString& column) {
            const auto found = changed.find(column);
            return SqlPiece{found == changed.end() ? column : found->second};
        };
        // Asked before the transaction begins, so that none stays open while the user makes up his
        // mind.
        const bool follow = AskWhetherBranchesFollow();
        db::Transaction whole(Database());
        const TFollowingBranches others(follow ? std::vector<std::string>{"TBLPARAM"} : std::vector<std::string>());
        TXQuery().Execute(Sql("Update TBLPARAM Set EPOSTAVAR = %1, SMTPSNAME = %2, SMTPPORT = %3, SMTPGUVENLIK = %4,"
                              " SMTPUNAME = %5, SMTPSIFRE = %6 Where SUBE_KODU = %7",
            value("EPOSTAVAR"), value("SMTPSNAME"), value("SMTPPORT"), value("SMTPGUVENLIK"), value("SMTPUNAME"),
            value("SMTPSIFRE"), NeededSession().Branch()));
        others.Follow();
        whole.commit();
        NeededSession().ParamDoldur();
    }

    // When Save raises, Close is not reached and the form keeps what was typed.
    void KaydetClick(TComponent*)
    {
        Save();
        Close();
    }

    // Saves first, because SendEPosta is given no server, port or password from the form. The
    // settings stay stored even if the mail then fails.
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
    // Literals by column as of the last Load. The keys are the same six that Shown gives, so at()
    // in Save finds each of them.
    std::map<QString, QString> loaded;
};

const TPrograms mailPrograms(
    260, {{1, 961, "Islemler_Mi", "EPostaAyarlari__1__961", 26040, OpenProgram<TEPostaAyarFrm>}});
}
