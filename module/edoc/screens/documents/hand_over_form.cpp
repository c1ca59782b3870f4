/*
 * Hands chosen e-invoices over to another user and mails them if wanted. The receiving user is
 * kept in one field, which ShowUser sets together with the edits, whether the number was typed or
 * picked. Button1Click brings that field up to date, checks it and the address, hands the invoices
 * over and only then sends the mails.
 */
#include "module/edoc/screens/documents/hand_over_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/modal.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/base/errors.h"

bool ShowHandOverForm(TComponent* owner, const std::vector<TEDocumentRow>& invoices)
{
    const ProgramScope program(1, 90);
    return !invoices.empty() && ShowModalForm<TKullaniciBilgiVer>(owner, invoices) == mrOk;
}

TKullaniciBilgiVer::TKullaniciBilgiVer(TComponent* owner, const std::vector<TEDocumentRow>& invoices)
    : TKorForm(owner, "KullaniciBilgiVer", {.tag = 31526, .width = 480, .height = 480, .catalogue = 1}),
      selectedList(invoices)
{
    Position = poScreenCenter;
    lblNote->SetCaption(QString::number(invoices.size()) + ' ' + Msg(4610, "e-invoices are chosen."));
    lblFatList->SetReadOnly(true);
    lblFatList->TabStop = false;
    for (const TEDocumentRow& invoice : invoices)
        lblFatList->Lines.Add(invoice.GibFatirsNo);
    chkSubelerDahil->SetVisible(NeededSession().Company().MerkezMi);
    // The name only shows who was found; it is not a way to search.
    txtIsimSoyad->SetEnabled(false);
    // The button is looked up by name, so this text has to match the name it was created with.
    static_cast<TRehberBtn*>(FindComponent("RehberBtn1"))->OnClick = Method(this, &TKullaniciBilgiVer::RehberBtn1Click);
    MakeCancelButton(*btnIptal);
    SetActiveControl(txtKullaniciNo);
}

// Called without a user, it also empties the number, so the edits do not keep a number that
// belongs to nobody.
void TKullaniciBilgiVer::ShowUser(const std::optional<TReceivingUser>& found)
{
    user = found;
    txtKullaniciNo->SetText(found ? QString::number(found->KullaniciNo) : QString());
    txtIsimSoyad->SetText(found ? found->IsimSoyad : QString());
    txtEPosta->SetText(found ? found->EPosta : QString());
}

void TKullaniciBilgiVer::txtKullaniciNoExit(TComponent*)
{
    const int number = txtKullaniciNo->Text().toInt();
    // Stopping at an unchanged number also protects the address: ShowUser would overwrite one that
    // the user has edited. Text that is no number is read as 0 and looked up as such.
    if (txtKullaniciNo->Text().trimmed().isEmpty() || (user && user->KullaniciNo == number))
        return;
    ShowUser(FindReceivingUser(number, chkSubelerDahil->Checked()));
    if (!user)
        FocusLater(txtKullaniciNo);
}

void TKullaniciBilgiVer::RehberBtn1Click(TComponent*)
{
    const bool everyBranch = chkSubelerDahil->Checked();
    // The picker keeps to the current branch unless chkSubelerDahil is ticked, the same choice
    // that txtKullaniciNoExit passes on for a typed number.
    TTableCondition users{"KULLANICI_NO > 0", {}};
    if (!everyBranch)
        users.And("SUBE_KODU = $1", {QString::number(NeededSession().Branch())});
    const auto row = ShowTablePicker({.table = "REHKULLANP",
        .columns = {{"KULLANICI_NO", "#31519"}, {"KULLANICI_ISIM", "#-580"}, {"ISIM_SOYAD", "#31520"},
            {"GRUP_KODU", "#-244"}, {"GRUP_ISIM", "#-1536"}, {"EMAIL", "#31521"}, {"SUBE_KODU", "#1111"}},
        .restriction = users,
        .caption = Msg(-546, "User")});
    // Closing the picker without a choice leaves the present user in place.
    if (row)
        ShowUser(TReceivingUser{row->Key().toInt(), (*row)["SUBE_KODU"].toInt(), (*row)["ISIM_SOYAD"].trimmed(),
            (*row)["EMAIL"].trimmed()});
}

void TKullaniciBilgiVer::Button1Click(TComponent*)
{
    // Makes sure that the user belongs to the number now in the field, even if its exit handler
    // has not run for it.
    txtKullaniciNoExit(this);
    if (!user)
        RaiseWarning(Msg(3753, "There is no such user."));
    const QString address = txtEPosta->Text().trimmed();
    // Checked before the hand-over, so that a missing address stops the whole step and nothing has
    // been changed yet.
    if (cbEPostaGonder->Checked() && address.isEmpty())
        RaiseWarning(Msg(3754, "There is no e-mail address."));
    HandOverInvoices(selectedList, *user);
    ModalResult = mrOk;  // whatever becomes of the mails
    if (!cbEPostaGonder->Checked())
        return;
    // A failed mail does not undo the hand-over: the warning names the invoices concerned, and the
    // form still closes with mrOk.
    if (const QStringList failed = MailInvoices(selectedList, address, memoNotGirisi->Text()); !failed.isEmpty())
        ShowMessageDialog(
            Msg(31527, "%1 was handed over, but its e-mail was not sent.").arg(failed.join(", ")), mkWarning);
}
