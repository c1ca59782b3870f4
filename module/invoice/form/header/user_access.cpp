// Who may see a request: everybody, the users of a group, or one user. Groups stand among the users, with numbers below
// -1.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "platform/ui/layout/layout.h"

enum { Everybody, Group, User };

void TGnlFatFrm::ArrangeUserAccess()
{
    const auto picker = [this](const char* name) { return static_cast<TControl*>(FindComponent(name)); };
    ArrangeTable(*gbKullanici,
        {{LabelOf(cbKulSecim), cbKulSecim}, {LabelOf(KullaniciNo), KullaniciNo, picker("KullaniciNoRehBtn"), kulkodACK},
            {LabelOf(KulGrupKod), KulGrupKod, picker("NRKulGrupKod"), grKodAck}});
    GrupKulNo->SetVisible(false);  // the group's number, for the document
    for (TEdit* name : {kulkodACK.get(), grKodAck.get()}) {
        name->SetReadOnly(true);
        name->TabStop = false;
    }
}

// The user's or group's name for its number, or the group's for its code. False: there is none.
bool TGnlFatFrm::ReadUserOrGroup(const QString& column, const QString& value)
{
    const bool group = column == "kullanici_isim" || value.startsWith('-');
    const auto row = session->Connection().run(
        ("select kullanici_no, kullanici_isim, coalesce(isim_soyad, kullanici_isim) from tblkullanp where " + column
            + "::text=$1 and " + (group ? "kullanici_no<-1" : "kullanici_no>0"))
            .toStdString(),
        {value.toStdString()});
    const auto cell = [&](int i) {
        return row->rows() ? QString::fromUtf8(row->text(0, size_t(i)).value_or("")) : QString();
    };
    if (group) {
        Put(GrupKulNo, cell(0));
        if (row->rows())
            Put(KulGrupKod, cell(1));
    }
    Put(group ? grKodAck : kulkodACK, cell(2));
    return row->rows();
}

void TGnlFatFrm::cbKulSecimChange(TComponent*)
{
    const int who = ChoiceOf(cbKulSecim);
    EnableUserSelectionFields(who == User, who == Group);
    for (TEdit* field : {KullaniciNo.get(), kulkodACK.get()})
        if (who != User)
            Put(field, QString());
    for (TEdit* field : {KulGrupKod.get(), grKodAck.get(), GrupKulNo.get()})
        if (who != Group)
            Put(field, QString());
}

void TGnlFatFrm::KullaniciNoExit(TComponent*)
{
    if (ControlOrderCheck(KullaniciNo) && !TextOf(KullaniciNo).isEmpty()
        && !ReadUserOrGroup("kullanici_no", TextOf(KullaniciNo)))
        Refuse(KullaniciNo, 9260);
}

void TGnlFatFrm::KulGrupKodExit(TComponent*)
{
    if (ControlOrderCheck(KulGrupKod) && !TextOf(KulGrupKod).isEmpty()
        && !ReadUserOrGroup("kullanici_isim", TextOf(KulGrupKod)))
        Refuse(KulGrupKod, 9266);
}

// -1 and 0: everybody.
int TGnlFatFrm::ChosenUserOrGroup() const
{
    const int who = ChoiceOf(cbKulSecim);
    return who == Everybody ? -1 : StrToIntNoSeparators(TextOf(who == Group ? GrupKulNo : KullaniciNo));
}

static const TSpecialParam requestsForOneself{
    "FATURA", "KULLANICIADIKILITLI", 43116, "Everybody writes requests for himself alone."};

void TGnlFatFrm::FillUserAccessGroup(bool fill)
{
    if (!gbKullanici)
        return;
    const bool own = requestsForOneself.IsOn();  // everybody writes requests for himself
    const int number = own ? session->User() : fill ? GnlFat->Ust.KullaniciNo : 0;
    gbKullanici->SetEnabled(!own);
    Choose(cbKulSecim, number > 0 ? User : number < -1 ? Group : Everybody);
    cbKulSecimChange(nullptr);
    if (number > 0)
        Put(KullaniciNo, QString::number(number));
    if (number > 0 || number < -1)
        ReadUserOrGroup("kullanici_no", QString::number(number));
}

bool TGnlFatFrm::CheckUserAccess()
{
    const int who = gbKullanici ? ChoiceOf(cbKulSecim) : Everybody;
    if (who == User && !ReadUserOrGroup("kullanici_no", TextOf(KullaniciNo)))
        return Refuse(KullaniciNo, 9260);
    return who != Group || ReadUserOrGroup("kullanici_isim", TextOf(KulGrupKod)) || Refuse(KulGrupKod, 9266);
}
