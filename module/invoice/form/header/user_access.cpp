#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "platform/ui/layout/layout.h"

enum { Everybody, Group, User };

TUserAccess::TUserAccess(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.cbKulSecim->OnChange = Method(this, &TUserAccess::cbKulSecimChange);
    form.KullaniciNo->OnExit = Method(this, &TUserAccess::KullaniciNoExit);
    form.KulGrupKod->OnExit = Method(this, &TUserAccess::KulGrupKodExit);
}

void TUserAccess::Arrange()
{
    const auto picker = [this](const char* name) { return static_cast<TControl*>(form.FindComponent(name)); };
    ArrangeTable(*form.gbKullanici,
        {{LabelOf(form.cbKulSecim), form.cbKulSecim},
            {LabelOf(form.KullaniciNo), form.KullaniciNo, picker("KullaniciNoRehBtn"), form.kulkodACK},
            {LabelOf(form.KulGrupKod), form.KulGrupKod, picker("NRKulGrupKod"), form.grKodAck}});
    form.GrupKulNo->SetVisible(false);  // the group's number, for the document
    for (TEdit* name : {form.kulkodACK.get(), form.grKodAck.get()}) {
        name->SetReadOnly(true);
        name->TabStop = false;
    }
}

// The user's or group's name for its number, or the group's for its code. False: there is none.
bool TUserAccess::Read(const QString& column, const QString& value)
{
    const bool group = column == "kullanici_isim" || value.startsWith('-');
    const auto row = form.session->Connection().run(
        ("select kullanici_no, kullanici_isim, coalesce(isim_soyad, kullanici_isim) from tblkullanp where " + column
            + "::text=$1 and " + (group ? "kullanici_no<-1" : "kullanici_no>0"))
            .toStdString(),
        {value.toStdString()});
    const auto cell = [&](int i) {
        return row->rows() ? QString::fromUtf8(row->text(0, size_t(i)).value_or("")) : QString();
    };
    if (group) {
        Put(form.GrupKulNo, cell(0));
        if (row->rows())
            Put(form.KulGrupKod, cell(1));
    }
    Put(group ? form.grKodAck : form.kulkodACK, cell(2));
    return row->rows();
}

void TUserAccess::cbKulSecimChange(TComponent*)
{
    const int who = ChoiceOf(form.cbKulSecim);
    for (const auto& [field, on] :
        {std::pair<TEdit*, bool>{form.KullaniciNo, who == User}, {form.KulGrupKod, who == Group}}) {
        ApplyControlRight(field, on, &form.NFDList);
        form.OpenPicker(field, on);
        Allow(LabelOf(field), on);
    }
    for (TEdit* field : {form.KullaniciNo.get(), form.kulkodACK.get()})
        if (who != User)
            Put(field, QString());
    for (TEdit* field : {form.KulGrupKod.get(), form.grKodAck.get(), form.GrupKulNo.get()})
        if (who != Group)
            Put(field, QString());
}

void TUserAccess::KullaniciNoExit(TComponent*)
{
    if (form.ControlOrderCheck(form.KullaniciNo) && !TextOf(form.KullaniciNo).isEmpty()
        && !Read("kullanici_no", TextOf(form.KullaniciNo)))
        form.Refuse(form.KullaniciNo, 9260);
}

void TUserAccess::KulGrupKodExit(TComponent*)
{
    if (form.ControlOrderCheck(form.KulGrupKod) && !TextOf(form.KulGrupKod).isEmpty()
        && !Read("kullanici_isim", TextOf(form.KulGrupKod)))
        form.Refuse(form.KulGrupKod, 9266);
}

int TUserAccess::Chosen() const
{
    const int who = ChoiceOf(form.cbKulSecim);
    return who == Everybody ? -1 : StrToIntNoSeparators(TextOf(who == Group ? form.GrupKulNo : form.KullaniciNo));
}

static const TSpecialParam requestsForOneself{
    "FATURA", "KULLANICIADIKILITLI", 43116, "Everybody writes requests for himself alone."};

void TUserAccess::Show(bool stored)
{
    if (!form.gbKullanici)
        return;
    const bool own = requestsForOneself.IsOn();  // everybody writes requests for himself
    const int number = own ? form.session->User() : stored ? GnlFat->Ust.KullaniciNo : 0;
    form.gbKullanici->SetEnabled(!own);
    Choose(form.cbKulSecim, number > 0 ? User : number < -1 ? Group : Everybody);
    cbKulSecimChange(nullptr);
    if (number > 0)
        Put(form.KullaniciNo, QString::number(number));
    if (number > 0 || number < -1)
        Read("kullanici_no", QString::number(number));
}

bool TUserAccess::Check()
{
    const int who = form.gbKullanici ? ChoiceOf(form.cbKulSecim) : Everybody;
    if (who == User && !Read("kullanici_no", TextOf(form.KullaniciNo)))
        return form.Refuse(form.KullaniciNo, 9260);
    return who != Group || Read("kullanici_isim", TextOf(form.KulGrupKod)) || form.Refuse(form.KulGrupKod, 9266);
}
