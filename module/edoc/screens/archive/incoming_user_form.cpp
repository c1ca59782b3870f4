/*
 * Loads the stored user into four fields and writes them back on saving, once none of them is
 * blank. The stored password does not go into its field: kStoredSecret is shown there instead, and
 * the member password carries the real value from the constructor to btnSaveClick.
 */
#include "module/edoc/screens/archive/incoming_user_form.h"
#include "module/edoc/engine/archive/incoming_manager.h"

TEArsivGelenParametreForm::TEArsivGelenParametreForm(TComponent* owner)
    : TKorForm(owner, "EArsivGelenParametreForm", {.tag = 30427, .border = bsToolWindow, .catalogue = 1})
{
    Position = poMainFormCenter;
    dbEdtMukellefSifre->SetPasswordChar('*');
    btnSave->Default = true;
    const auto user = StoredIncomingUser();
    if (!user)
        return;
    dbEdtMukellefVKN->SetText(user->fUserVkn);
    dbEdtMukellefTCKN->SetText(user->fUserTckn);
    dbEdtMukellefKulKodu->SetText(user->fUsername);
    dbEdtMukellefSifre->SetText(kStoredSecret);
    password = user->fPassword;
}

void TEArsivGelenParametreForm::btnSaveClick(TComponent*)
{
    for (TEdit* field :
        {dbEdtMukellefVKN.get(), dbEdtMukellefTCKN.get(), dbEdtMukellefKulKodu.get(), dbEdtMukellefSifre.get()})
        if (field->Text().trimmed().isEmpty()) {
            field->SelectAll();
            return FocusLater(field);
        }
    // The placeholder still in the field means that nobody typed a new password, so the loaded one
    // is stored again.
    if (dbEdtMukellefSifre->Text() != kStoredSecret)
        password = dbEdtMukellefSifre->Text();
    StoreIncomingUser({dbEdtMukellefKulKodu->Text().trimmed(), password, dbEdtMukellefVKN->Text().trimmed(),
        dbEdtMukellefTCKN->Text().trimmed()});
    ModalResult = mrOk;
}
