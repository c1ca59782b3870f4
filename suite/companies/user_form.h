// "Kullanıcılar ve Yetkiler": who works here, and what he may open.
#pragma once
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "suite/companies/accounts.h"
#include "suite/companies/record_form.h"

// Declares the screen where accounts and their program rights are kept, and the small form where a
// user changes a password. The record index that TYonetimFrm passes in is a position in
// `accounts`, which Count and KeyOf read and ShowRecord, Changed and Save build on. Rights live in
// `rights`, and `shownRights` points at those that pass the search, so the grid and the buttons
// work on a filtered view of the same rows. New users and new groups start through one method,
// Begin, told apart by a flag.
struct TRightRow : TProgramRights {
    QString Menu, Name, Posting, Reversal, Source;
    bool All = false, Edited = false;
};

class TKullaniciFrm : public TYonetimFrm {
public:
    explicit TKullaniciFrm(TComponent* owner);
    // clang-format off
    Ctl<TKorBitButton> btnKaydet{AltPnl, "btnKaydet", {.msg = 9710, .click = ON(SaveClick)}};  // where Enter leads from the last field
    Ctl<TKorBitButton> btnYeniKullanici{AltPnl, "btnYeniKullanici", {.msg = 42040, .click = ON(NewUser)}};
    Ctl<TKorBitButton> btnYeniGrup{AltPnl, "btnYeniGrup", {.msg = 42041, .click = ON(NewGroup)}};
    Ctl<TKorBitButton> btnSil{AltPnl, "btnSil", {.msg = 42042, .click = ON(DeleteClick)}};
    Ctl<TKorBitButton> btnKapat{AltPnl, "btnKapat", {.msg = 9712, .click = ON(CloseClick)}};

    // Members are built in the order they are declared, and a control takes its parent as first
    // argument. So Sayfalar must stand before BilgiTS, and BilgiTS before its group boxes; a child
    // moved above its parent would be handed an object not yet built.
    Ctl<TPageControl> Sayfalar{SagPnl, "Sayfalar", {.align = alClient}};
    Ctl<TTabSheet> BilgiTS{Sayfalar, "BilgiTS", {.msg = 42043}};
    Ctl<TGroupBox> KimlikGrp{BilgiTS, "KimlikGrp", {.msg = 42043}};
    Ctl<TKorEdit> Isim{KimlikGrp, "Isim", {.label = 42044, .chars = 16, .max = 12}};
    Ctl<TKorEdit> IsimSoyad{KimlikGrp, "IsimSoyad", {.label = 42045, .chars = 34, .max = 50}};
    Ctl<TKorEdit> EPosta{KimlikGrp, "EPosta", {.label = 30902, .chars = 34, .max = 100}};
    Ctl<TKorEdit> CepTel{KimlikGrp, "CepTel", {.label = 42046, .chars = 16, .max = 20}};
    Ctl<TKorComboBox> Grup{KimlikGrp, "Grup", {.label = 42047, .chars = 34, .click = ON(GroupChosen)}};
    // Ticking this runs the same handler as typing in Ara, so SearchChanged must cope with being
    // called when the search text has not changed.
    Ctl<TCheckBox> Yonetici{KimlikGrp, "Yonetici", {.msg = 42048, .click = ON(SearchChanged)}};
    Ctl<TCheckBox> Aktif{KimlikGrp, "Aktif", {.msg = 42049}};
    Ctl<TGroupBox> ParolaGrp{BilgiTS, "ParolaGrp", {.msg = 42050}};
    // The repeat field and the three fields of TParolaFrm have the same max of 72. Change them
    // together, or a password accepted in one place could not be typed in another.
    Ctl<TEdit> Parola{ParolaGrp, "Parola", {.label = 42051, .chars = 20, .max = 72}};
    Ctl<TEdit> ParolaTekrar{ParolaGrp, "ParolaTekrar", {.label = 42052, .chars = 20, .max = 72}};
    Ctl<TGroupBox> VekaletGrp{BilgiTS, "VekaletGrp", {.msg = 42096}};
    Ctl<TKorComboBox> Vekil{VekaletGrp, "Vekil", {.label = 42097, .chars = 34}};
    Ctl<TDateTimePicker> VekilIlk{VekaletGrp, "VekilIlk", {.label = 42080, .chars = 12}};
    Ctl<TDateTimePicker> VekilSon{VekaletGrp, "VekilSon", {.label = 42081, .chars = 12}};
    Ctl<TGroupBox> SubeGrp{BilgiTS, "SubeGrp", {.msg = 42053}};
    Ctl<TCheckListBox> Subeler{SubeGrp, "Subeler"};

    Ctl<TTabSheet> YetkiTS{Sayfalar, "YetkiTS", {.msg = 42054}};
    Ctl<TPanel> YetkiPnl{YetkiTS, "YetkiPnl", {.align = alTop}};
    Ctl<TEdit> Ara{YetkiPnl, "Ara", {.label = 42055, .chars = 30, .change = ON(SearchChanged)}};
    Ctl<TKorBitButton> btnHepsi{YetkiPnl, "btnHepsi", {.msg = 42056, .click = ON(AllowShown)}};
    Ctl<TKorBitButton> btnHicbiri{YetkiPnl, "btnHicbiri", {.msg = 42057, .click = ON(ForbidShown)}};
    Ctl<TKorBitButton> btnGruptan{YetkiPnl, "btnGruptan", {.msg = 42058, .click = ON(RightsOfGroup)}};
    Ctl<TKorvanCxGrid> Yetkiler{YetkiTS, "Yetkiler", {.align = alClient}};
    // clang-format on
protected:
    int Count() const override { return int(accounts.size()); }
    // Does no range check: `record` must lie between 0 and Count() - 1, so an empty list has no
    // valid argument.
    int KeyOf(int record) const override { return accounts[size_t(record)]->Number; }
    void ShowRecord(int record) override;
    bool Changed() override;
    void Save() override;
private:
    void Read();
    void Begin(bool group);
    void NewUser(TComponent*) { Begin(false); }
    void NewGroup(TComponent*) { Begin(true); }
    void DeleteClick(TComponent*);
    void GroupChosen(TComponent*);
    void ShowAccount(const TAccount& account);
    // Builds a new account and returns it by value; being const, it leaves `shown` as it was.
    TAccount Typed() const;

    void ReadRightsOf(const TAccount& account);  // what was ticked and not saved stays
    void SearchChanged(TComponent*);
    void RightEdited(TComponent*, int record, TGridCol* col);
    void SetShown(bool on);
    void AllowShown(TComponent*) { SetShown(true); }
    void ForbidShown(TComponent*) { SetShown(false); }
    void RightsOfGroup(TComponent*);
    // The result holds the base type, so Menu, Name and the other members that TRightRow adds do
    // not travel with it.
    std::vector<TProgramRights> EditedRights() const;

    std::vector<std::unique_ptr<TAccount>> accounts;
    // Rows are held by pointer so that their addresses stay the same when the vector grows;
    // `shownRights` depends on that.
    std::vector<std::unique_ptr<TRightRow>> rights;  // a program each, as the menu has them
    // Owns nothing. Whenever `rights` is cleared or refilled this must be rebuilt, or it points at
    // destroyed rows.
    std::vector<TRightRow*> shownRights;             // that fit the search
    std::vector<std::pair<int, QString>> branches;
    // A copy by value, so it outlives a refill of `accounts`.
    TAccount shown;
};

class TParolaFrm : public TFormChild {  // everybody's own
public:
    explicit TParolaFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TEdit> Eski{this, "Eski", {.label = 42060, .chars = 24, .max = 72}};
    Ctl<TEdit> Yeni{this, "Yeni", {.label = 42051, .chars = 24, .max = 72}};
    Ctl<TEdit> Tekrar{this, "Tekrar", {.label = 42052, .chars = 24, .max = 72}};
    Ctl<TKorBitButton> btnKaydet{this, "btnKaydet", {.msg = 9710, .click = ON(SaveClick)}};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = 9712, .click = ON(CloseClick)}};
private:
    void SaveClick(TComponent*);
    void CloseClick(TComponent*) { Close(); }
};
