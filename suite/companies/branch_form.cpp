/*
 * Lets the user choose a branch from the list, change its card and store it. Read fills the list
 * from the database, ShowBranch puts one branch into the controls and keeps a copy in "shown", and
 * Typed makes a branch of the controls again. The difference between the two tells whether
 * anything was changed, and "shown" also goes to SaveBranch as the state that was read. After
 * saving, the list is read anew and the stored branch is chosen by its number.
 */
#include "suite/companies/branch_form.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/screen.h"
#include "suite/companies/new_company.h"

GRID_FIELDS(TBranchCard, GRID_FIELD(Number, .msg = 42115, .width = 45), GRID_FIELD(Title, .msg = 42107, .width = 185),
    GRID_FIELD(HeadOffice, .msg = 42112, .width = 60))

TSirketFrm::TSirketFrm(TComponent* owner)
    : TYonetimFrm(owner, "SirketFrm", {.tag = 42010, .width = 1180, .height = 640, .catalogue = 1})
{
    Isletme->TypeOfField = taInteger;
    Logo->SetWidth(160);
    Logo->SetHeight(48);
    Logo->SetProportional(true);
    Logo->SetStretch(true);
    btnKaydet->SetKorButtonType(kbtnSaveRap);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
    Read();
    // The list is bound to the vector that Read refills, so a later Read needs no new binding.
    Liste->BindToList(branches);
    Choose(0);
}

void TSirketFrm::Read()
{
    branches.clear();
    for (const TBranchCard& branch : ReadBranches())
        branches.push_back(std::make_unique<TBranchCard>(branch));
    Liste->ApplyChanges();
}

void TSirketFrm::ShowRecord(int record)
{
    if (record >= 0)
        ShowBranch(*branches.at(size_t(record)));
}

void TSirketFrm::ShowLogo(const QString& base64)
{
    // Typed takes the logo from this text, not from the picture.
    logo = base64;
    Logo->SetPicture(QByteArray::fromBase64(base64.toLatin1()));
    btnLogoSil->SetEnabled(!logo.isEmpty());
}

void TSirketFrm::ShowBranch(const TBranchCard& branch)
{
    shown = branch;
    SirketUnvan->SetText(branch.UnitTitle);
    Isletme->SetText(QString::number(branch.Unit));
    // UnitExit asks "passed" whether the number is new; one that is merely shown here is made
    // known first.
    passed.Know(*Isletme);
    ShowLogo(branch.Logo);
    Alanlar.Show(branch);
    Web->SetText(branch.Website);
    SicilNo->SetText(branch.RegisterNo);
    SicilAdresi->SetText(branch.RegisterAddress);
    Merkez->SetChecked(branch.HeadOffice);
    Aktif->SetChecked(branch.Active);
    // The unit can be typed only while the branch is not stored, and only then is sharing the
    // cards offered, ticked at first.
    const bool begins = branch.Number < 0;
    Isletme->SetEnabled(begins);
    KartlarOrtak->SetVisible(begins);
    KartlarOrtak->SetChecked(begins);
}

TBranchCard TSirketFrm::Typed() const
{
    const auto text = [](const Ctl<TKorEdit>& field) { return field->Text().simplified(); };
    TBranchCard branch{.Number = shown.Number,
        .Unit = Isletme->AsInteger(),
        .UnitTitle = text(SirketUnvan),
        .Logo = logo,
        .Website = text(Web),
        .RegisterNo = text(SicilNo),
        .RegisterAddress = text(SicilAdresi),
        .HeadOffice = Merkez->Checked(),
        .Active = Aktif->Checked()};
    Alanlar.Take(branch);
    return branch;
}

// It begins as the branch that was shown, whose company it belongs to.
void TSirketFrm::NewBranch(TComponent*)
{
    if (!MayLeave())
        return;
    TBranchCard branch = shown;
    branch.Number = -1;
    branch.HeadOffice = false;
    branch.Active = true;
    for (QString* own : {&branch.Title, &branch.Address, &branch.District, &branch.City, &branch.Phone})
        own->clear();
    Choose(-1);
    ShowBranch(branch);
    FocusLater(Alanlar.Unvan);
}

void TSirketFrm::UnitExit(TComponent*)
{
    if (!passed.IsNew(*Isletme))
        return;
    // Title and logo belong to the unit, so the number of a known one brings both. With another
    // number the typed ones stay, for a new unit.
    for (const auto& branch : branches)
        if (branch->Unit == Isletme->AsInteger()) {
            SirketUnvan->SetText(branch->UnitTitle);
            return ShowLogo(branch->Logo);
        }
}

void TSirketFrm::LogoClick(TComponent*)
{
    TOpenDialog dialog(this);
    dialog.Filter = "Resim (*.png;*.jpg;*.jpeg)|*.png;*.jpg;*.jpeg";
    if (dialog.Execute())
        ShowLogo(QString::fromLatin1(ReadLogo(dialog.FileName).toBase64()));
}

void TSirketFrm::Save()
{
    // A new branch is stored even when nothing was typed after NewBranch filled the card.
    if (shown.Number >= 0 && !Changed())
        return;
    if (shown.Number >= 0 && shown.Active && !Aktif->Checked() && HasGoods(shown.Number)
        && ShowMessageDialog(
               Msg(42398, "The branch has goods in its warehouse") + "\r\n" + Msg(1777, "Go on?"), mkYesNoLoss)
            != mrYes)
        return;
    const TBusyCursor busy;
    const int number = SaveBranch(Typed(), shown, KartlarOrtak->Checked());
    // Taken before Read and ChooseKey, since "shown" is replaced then. SaveBranch makes the only
    // branch of a unit its head office again, and the user is told why his tick came back.
    const bool stays = shown.HeadOffice && !Merkez->Checked();
    Read();
    ChooseKey(number);
    if (stays && shown.HeadOffice)
        ShowMessageDialog(Msg(42038, "The only branch is the head office."), mkNotice);
}
