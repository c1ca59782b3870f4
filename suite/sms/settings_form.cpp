// "SMS Ayarları": whether the branch sends SMS and with which account; its credit, and what became of its messages.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/definitions/branches_follow.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/programs.h"
#include "module/ui/services/service_call.h"
#include "module/ui/sms/sms_session.h"
#include "platform/system/secrets.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"

// Builds the form where a branch switches SMS on, keeps the account it sends with and looks
// through its messages. Load fills the fields from the parameter rows, the session and the two
// service settings; Save writes them back in one transaction and loads them again. The credit and
// delivery buttons go through SavedAccount, which saves first, so the service is asked with the
// account on the screen. ListMessages reads the message tables afresh for the two dates, also when
// one of them changes and after delivery reports have come in.
static const TSpecialParam serviceAddress{"SMS", "ENDPOINT", 1, 972}, serviceNamespace{"SMS", "NAMESPACE", 1, 972};

namespace {
class TSmsAyarFrm : public TKorForm {
public:
    explicit TSmsAyarFrm(TComponent* owner) : TKorForm(owner, "SmsAyarFrm", {.tag = 33550, .width = 960, .height = 640})
    {
        Parola->SetPasswordChar('*');
        Kapat->Cancel = true;
        // Both end days count in full, so a week back gives eight calendar days: on the 10th, from
        // the 3rd at 00:00 to the end of the 10th.
        Ilk->SetDateTime(Today().addDays(-7));
        Son->SetDateTime(Today());
        Liste->SetFixedCols(0);
        Liste->RowSelect = true;
        // In the order of the headings in ListMessages. The column count comes from this array, so
        // a new column needs a width here and a cell in both SetRows calls there.
        constexpr int widths[] = {125, 125, 130, 250, 150, 125};
        Liste->SetColCount(int(std::size(widths)));
        for (int col = 0; col < Liste->ColCount(); col++)
            Liste->SetColWidths(col, widths[col]);
        Liste->SetLeftCol(0);
        Load();
        ListMessages(this);
    }
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> HesapGrp{this, "HesapGrp", {.msg = 33551, .align = alTop}};
    Ctl<TCheckBox> Acik{HesapGrp, "Acik", {.msg = 33552}};
    Ctl<TEdit> Adres{HesapGrp, "Adres", {.label = 33553, .chars = 40, .max = 254}};
    Ctl<TEdit> AdAlani{HesapGrp, "AdAlani", {.label = 33554, .chars = 40, .max = 254}};
    Ctl<TEdit> Kullanici{HesapGrp, "Kullanici", {.label = 26046, .chars = 20, .max = 50}};
    Ctl<TEdit> Parola{HesapGrp, "Parola", {.label = 26047, .chars = 20, .max = 60}};
    Ctl<TEdit> Baslik{HesapGrp, "Baslik", {.label = 33555, .chars = 20, .max = 50}};
    Ctl<TEdit> Msisdn{HesapGrp, "Msisdn", {.label = 33556, .chars = 20, .max = 20}};
    Ctl<TEdit> Kredi{HesapGrp, "Kredi", {.label = 33557, .chars = 10}};
    Ctl<TGroupBox> MesajGrp{this, "MesajGrp", {.msg = 33558, .align = alClient}};
    Ctl<TPanel> TarihPnl{MesajGrp, "TarihPnl", {.align = alTop}};
    Ctl<TDateTimePicker> Ilk{TarihPnl, "Ilk", {.label = 33559, .change = ON(ListMessages)}};
    Ctl<TDateTimePicker> Son{TarihPnl, "Son", {.label = 33560, .change = ON(ListMessages)}};
    Ctl<TStringGrid> Liste{MesajGrp, "Liste", {.align = alClient}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> Kaydet{DugmePnl, "Kaydet", {.msg = 26048, .click = ON(KaydetClick)}};
    Ctl<TKorBitButton> KrediSor{DugmePnl, "KrediSor", {.msg = 33561, .click = ON(KrediSorClick)}};
    Ctl<TKorBitButton> DurumSor{DugmePnl, "DurumSor", {.msg = 33562, .click = ON(DurumSorClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    // clang-format on
private:
    // Pairs the ANAHTAR of a parameter row with its field. Load and Save both run over these
    // pairs, so a further account value needs one more pair and a larger array, and no other
    // change in those two.
    std::array<std::pair<const char*, TEdit*>, 4> AccountFields() const
    {
        return {{{"SMSUSERNAME", Kullanici}, {"PASSWORD", Parola}, {"DEFAULTORIGINATOR", Baslik}, {"MSISDN", Msisdn}}};
    }

    void Load()
    {
        const CachedRows rows(Database().run(
            "Select ANAHTAR, DEGER From TBLPRGPRM Where PRGID = 0 And SUBE_KODU = $1", {WholeCell(session->Branch())}));
        // A key without a row leaves its field as it was. A password that has a value shows as
        // kStoredSecret, so the stored one does not reach the screen.
        for (const auto& [key, field] : AccountFields())
            for (int i = 0; i < rows.RowCount(); i++)
                if (rows.Text("ANAHTAR", i) == key)
                    field->SetText(field == Parola && !rows.IsNull("DEGER", i) ? kStoredSecret : rows.Text("DEGER", i));
        Acik->SetChecked(session->State().SmsAcik);
        Adres->SetText(serviceAddress.Value());
        AdAlani->SetText(serviceNamespace.Value());
        Kredi->SetReadOnly(true);
        Kredi->TabStop = false;
        // Comes after the fields are filled, since Save asks the same object whether anything was
        // typed.
        typed->Begin();
    }

    // RaiseWarning throws, so a refusal leaves Save before its question and its transaction, with
    // nothing written.
    void Check() const
    {
        if (const Verdict right = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange); !right)
            RaiseWarning(right.reason);
        // Trimmed as Save stores it; otherwise a blank beside an unchanged address would count as
        // another server in the password check below.
        const QString address = Adres->Text().trimmed();
        CheckServiceAddress(address, true);
        // An incomplete account may be saved while SMS is switched off.
        if (Acik->Checked() && (address.isEmpty() || AdAlani->Text().isEmpty() || Kullanici->Text().isEmpty()))
            RaiseWarning(Msg(33502, "Enter the address, the namespace and the user"));
        // or anybody could have it sent to a server of his own
        if (Parola->Text() == kStoredSecret && address != serviceAddress.Value())
            RaiseWarning(Msg(26051, "Enter the password again for another server."));
    }

    void Save()
    {
        // With nothing typed, neither the right to change nor the fields are checked, so the
        // credit and delivery buttons also work for a user who changed nothing.
        if (!typed->Typed())
            return;
        Check();
        const db::Cell branch = WholeCell(session->Branch());
        // Asked before the transaction begins, so that none stays open while the user thinks.
        const bool follow = AskWhetherBranchesFollow();
        db::Transaction transaction(Database());
        // Made before the first write, with Follow() after the last one, both inside the
        // transaction. If the answer was no, the list of tables is empty.
        const TFollowingBranches others(
            follow ? std::vector<std::string>{"TBLPARAM", "TBLPRGPRM"} : std::vector<std::string>());
        for (const auto& [key, field] : AccountFields())
            if (field->Text() != kStoredSecret)
                Database().run("insert into tblprgprm (prgid, sube_kodu, anahtar, deger) values (0, $1, $2, $3)"
                               " on conflict (prgid, sube_kodu, anahtar) do update set deger = excluded.deger",
                    {branch, key, TextCell(field == Parola ? EncipherSecret(field->Text()) : field->Text().trimmed())});
        Database().run("Update TBLPARAM Set SMSACIK = $1 Where SUBE_KODU = $2", {Acik->Checked() ? "E" : "H", branch});
        WriteSetting("SMS", "ENDPOINT", Adres->Text().trimmed());
        WriteSetting("SMS", "NAMESPACE", AdAlani->Text().trimmed());
        others.Follow();
        transaction.commit();
        RefreshParamQuery(PRM_GENEL);
        // Load takes the SMS switch from the session's state, so the session has to read its
        // parameters again before the fields are filled.
        session->ParamDoldur();
        Load();
    }

    // If Save throws, no message session is opened. After it, the new session works with the
    // account just written.
    SMSKopru SavedAccount()
    {
        Save();
        SMSKopru account(KorMdlNo, KorPrgNo, {});
        account.yeniMesajOturumu();
        return account;
    }

    // The list and the delivery query share these two limits, so the reports are asked for the
    // same days that are shown.
    QDateTime First() const { return Ilk->Date().startOfDay(); }
    QDateTime Last() const { return Son->Date().endOfDay(); }

    // DURUM decides first: -10 gives "Not delivered (-10)", a positive one "Accepted" without a
    // delivery date and "Delivered" with one. Only at 0 does the newest log row count.
    static QString StateOf(const CachedRows& rows, int i)
    {
        const int state = rows.Integer("DURUM", i);
        const QString error = rows.Text("ERRORCODE", i);
        if (state)
            return state < 0 ? Msg(33570, "Not delivered") + QString(" (%1)").arg(state)
                : rows.IsNull("ILETILMETARIHI", i)
                ? Msg(33571, "Accepted")
                : Msg(33572, "Delivered");
        // An unreadable answer does not say whether the message was taken, so it is not shown as
        // refused but falls through to the queue number.
        if (!error.isEmpty() && error != TSMSResponseData::Unreadable)
            return Msg(33573, "Refused") + ": " + rows.Text("RESPMESSAGE", i);
        return rows.Integer("QUEUEID", i) ? Msg(33574, "Waiting") : Msg(33575, "Not confirmed");
    }

    void ListMessages(TComponent*)  // the newest thousand
    {
        // The lateral join takes the newest log row of each message, so one that was tried twice
        // is listed once, with its last answer; being a left join, it keeps messages that have no
        // log row. The second sort key fixes the order of messages sent at the same time.
        const CachedRows rows(Database().run(R"(
            select m.gonderildigitarih, t.*, l.errorcode, l.respmessage, l.queueid
            from smsmas m join smstra t on t.masinckeyno = m.inckeyno
            left join lateral (select * from smslog where trainckeyno = t.inckeyno order by inckeyno desc limit 1) l on true
            where m.sube_kodu = $1 and m.gonderildigitarih between $2 and $3
            order by m.gonderildigitarih desc, t.inckeyno desc limit 1000)",
            {WholeCell(session->Branch()), TextCell(First().toString(Qt::ISODate)),
                TextCell(Last().toString(Qt::ISODate))}));
        // One row more for the headings in row 0, so message i stands in row i + 1.
        Liste->SetRowCount(rows.RowCount() + 1);
        Liste->SetRows(0,
            {Msg(151, "Date"), Msg(33576, "Number"), Msg(33577, "Receiver"), Msg(33452, "Message"), Msg(33483, "State"),
                Msg(33578, "Delivered on")});
        for (int i = 0; i < rows.RowCount(); i++)
            Liste->SetRows(i + 1,
                {DateTimeText(rows.Date("GONDERILDIGITARIH", i)), rows.Text("TELNO", i), rows.Text("ISIM", i),
                    rows.Text("MESAJ", i).simplified(), StateOf(rows, i),
                    DateTimeText(rows.Date("ILETILMETARIHI", i))});
    }

    void KaydetClick(TComponent*)
    {
        // A refused save throws past Close, so the form stays open with what was typed.
        Save();
        Close();
    }

    void KrediSorClick(TComponent*)
    {
        // Emptied first, so that a failed query does not leave the old credit standing as if it
        // were the answer.
        Kredi->Clear();
        Kredi->SetText(QString::number(SavedAccount().KontorSayisiAl()));
    }

    void DurumSorClick(TComponent*)
    {
        const int reports = SavedAccount().MesajDurumSorgulaEx(First(), Last());
        // The reports may have changed the states, so the list is read again before the count is
        // told.
        ListMessages(this);
        ShowMessageDialog(Msg(33503, "Delivery reports received: %1").arg(reports), mkNotice);
    }

    void KapatClick(TComponent*) { Close(); }
    // Declared after the controls because members are initialised in this order: they exist when
    // it is given the form, and it exists when the constructor body calls Load.
    TTypedFields* const typed = new TTypedFields(*this);
};

// 1 and 972 are the same pair as in the two service settings at the top, and 33550 is also the
// form's tag.
const TPrograms smsPrograms(262, {{1, 972, "Islemler_Mi", "SmsAyarlari__1__972", 33550, OpenProgram<TSmsAyarFrm>}});
}
