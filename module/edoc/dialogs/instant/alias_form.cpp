/*
 * Lets the user pick one of a receiver's mailboxes or type another. ChooseAlias is the way in: it
 * gathers the aliases and opens the window only when there are at least two. The customer's code
 * and name are shown but cannot be edited.
 */
#include "module/edoc/dialogs/instant/alias_form.h"
#include "module/edoc/engine/instant/instant_sending.h"
#include "module/edoc/engine/records/rows.h"
#include "module/ui/framework/modal.h"

TfrmAliasList::TfrmAliasList(TComponent* owner, const QString& cariKod, const QStringList& aliases)
    : TKorForm(owner, "frmAliasList", {.tag = 4930, .catalogue = 1})
{
    Position = poMainFormCenter;
    btntamam->Default = true;
    MakeCancelButton(*btnIptal);
    txtCariKodu->SetText(cariKod);
    txtCariIsim->SetText(
        edoc::Read("select cari_isim from tblcasabit where cari_kod = $1", {cariKod}).Text("cari_isim"));
    txtCariKodu->SetEnabled(false);
    txtCariIsim->SetEnabled(false);
    cmbCariAlias->SetStyle(csDropDown);  // one that no list has yet may be typed
    cmbCariAlias->Items.AddStrings(aliases);
    cmbCariAlias->SetItemIndex(0);
}

QString ChooseAlias(
    TComponent* owner, const QString& vergiNo, const QString& cariKod, const QString& tesCariKod, bool irsaliye)
{
    const QStringList aliases = ReceiverAliases(vergiNo, cariKod, tesCariKod, irsaliye);
    // QStringList::value returns an empty string for a missing index, so no alias and a single
    // alias share this line.
    if (aliases.size() < 2)
        return aliases.value(0);
    const auto list = NewDialog<TfrmAliasList>(owner, cariKod, aliases);
    return list->ShowModal() == mrOk ? list->cmbCariAlias->Text().trimmed() : QString();
}
