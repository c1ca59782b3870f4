#include "module/invoice/form/windows/key_dialog.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/rename_copy.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/params/param_record.h"

namespace {
struct TAccounts {
    const char *table, *key, *name;
    TPickerDef lookup;
};

// Slips are made out to what their exit place says, all other documents to customers.
const TAccounts& AccountsOf(const TGnlFat& fat)
{
    static const TAccounts customers{"CASABIT", "CARI_KOD", "CARI_ISIM",
        {"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#9241"}}, "#1804"}};
    static const std::pair<char, TAccounts> ofSlips[] = {
        {'M', {"MASRAF", "MKOD", "ACIKLAMA", {"MASRAF", {{"MKOD", "#9255"}, {"ACIKLAMA", "#731"}}, "#1805"}}},
        {'S',
            {"STSABIT", "STOK_KODU", "STOK_ADI", {"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#1910"}}},
        {'A', {"MALIANAG", "ANAKOD", "ANAISMI", {"MALIANAG", {{"ANAKOD", "#1937"}, {"ANAISMI", "#1938"}}, "#1807"}}},
        {'G', {"MALIGRUP", "GRUPKOD", "ISIM", {"MALIGRUP", {{"GRUPKOD", "#862"}, {"ISIM", "#9250"}}, "#1808"}}}};
    if (fat.FAltFat == afAmbarG || fat.FAltFat == afAmbarC)
        for (const auto& [place, accounts] : ofSlips)
            if (fat.Ust.CikisYeri == place)
                return accounts;
    return customers;
}
}

TGnlFatExt::TGnlFatExt(TComponent* owner, TGnlFat& document, TGnlFatIslem islem)
    : TKorForm(owner, "GnlFatExt",
        {.tag = islem == fiNoDegis    ? 2727
                : islem == fiKodDegis ? 2728
                                      : 9756,
            .border = bsDialog,
            .catalogue = 1}),
      fat(document), operation(islem)
{
    Position = poScreenCenter;
    Numara->SetCharCase(ecUpperCase);
    ResmiBelgeNo->SetCharCase(ecUpperCase);
    Tarih->SetEditMask(GetDateEditMask());
    RdgYurtIci->SetColumns(2);
    for (const int side : {544, 545})
        RdgYurtIci->Items.Add(GetModuleMessageText(side, 1));
    TamamBtn->SetKorButtonType(kbtnOk);
    TamamBtn->Default = true;
    IptalBtn->SetKorButtonType(kbtnCancel);
    IptalBtn->Cancel = true;
    IptalBtn->ModalResult = mrCancel;
    CariIsim->SetEnabled(false);
    Arrange();
    for (const auto& [button, field] : {std::pair{"DCariKoduReh", CariKod.get()}, {"TesKodReh", edtTesKod.get()}}) {
        auto* lookup = static_cast<TRehberBtn*>(FindComponent(button));
        lookup->Lookup(AccountsOf(fat).lookup);
        lookup->SetVisible(field->Visible() && field->Enabled());
    }
}

// What the operation asks for, filled with what is likely.
void TGnlFatExt::Arrange()
{
    const TUstBilgiler& u = fat.Ust;
    const bool copy = operation == fiKopyala, order = fat.IsSiparis(), ordered = order || fat.IsTalepTeklif(),
               customer = operation == fiKodDegis, delivery = fat.Prm.FARKLI_TESLIM_YERI == 'E' && !fat.IsDepoBelgesi();
    const auto show = [](TControl* control, bool on) { control->SetVisible(on); };
    show(edtTesKod, customer && delivery);
    show(chbTesCariDegismesin, (customer || copy) && delivery);
    for (TControl* option :
        {static_cast<TControl*>(TeslimMik), static_cast<TControl*>(cbEksiAktar), static_cast<TControl*>(EskiSip)})
        show(option, copy && order);
    show(ekalan, customer && IsSlip());
    show(chbBForm, copy && fat.IsFatura());
    show(RdgYurtIci, copy && fat.IsTalepTeklif());
    show(Tarih, copy);
    show(ResmiBelgeNo,
        !customer && (fat.IsFatura() || IsIhracatKayitli(fat) || u.EBelgeKont == 1) && u.Gib_Fatirs_No != u.FatIrs_No);
    Numara->SetEnabled(!customer);
    CariKod->SetEnabled(operation != fiNoDegis && fat.FAltFat != afDepo && fat.FAltFat != afLokalDepo);

    TGnlFatNo number = u.FatIrs_No;
    if (!customer)
        GetLastFaturaNo(*Query, number.isEmpty() ? QChar() : number[0], fat.Prm.FATURADA_SERI_VARMI == 'E', number,
            true, fat.FAltFat);
    Numara->SetText(number);
    CariKod->SetText(IsSlip() && !u.TempUzunKod.isEmpty() ? QString(u.TempUzunKod) : QString(u.Cari.Kod));
    CariIsim->SetText(NameOfAccount());
    Tarih->SetDate(u.Tarih);
    RdgYurtIci->SetItemIndex(u.Tipi == ftYurtDisi);
    TeslimMik->SetChecked(copy && ordered && order);
    chbTesCariDegismesin->SetChecked(ReadSettingBool("FATURA", "TESLIMCARIKODDEGISMESIN"));
    SetActiveControl(customer ? CariKod : Numara);
}

QString TGnlFatExt::NameOfAccount() const
{
    const TAccounts& accounts = AccountsOf(fat);
    TXQuery q;
    return q.RecSQL(TXQuery::SQLWithNoLock(
               QString("Select %1 From %2 Where %3 = ").arg(accounts.name, accounts.table, accounts.key)
               + QuotedSQLStr(CariKod->Text())))
        ? q.Fields(0).AsString().isEmpty() ? CariKod->Text() : q.Fields(0).AsString()
        : QString();
}

void TGnlFatExt::NumaraChange(TComponent*)
{
    if (fat.Prm.FATURADA_SERI_VARMI == 'E' && Numara->Text().size() == 1)
        GetNextFaturaNo(*Numara, fat.Prm.FATURADA_SERI_VARMI, *Query, fat.FAltFat);
}

void TGnlFatExt::NumaraExit(TComponent*)
{
    if (const QString number = Numara->Text().trimmed(); !number.isEmpty())
        Numara->SetText(PadLeftChar(number, 15, '0'));
}

void TGnlFatExt::CariKodExit(TComponent*) { CariIsim->SetText(NameOfAccount()); }

bool TGnlFatExt::Change()
{
    TKeyChange change{.official = ResmiBelgeNo->Visible() ? ResmiBelgeNo->Text().trimmed() : QString(),
        .delivery = edtTesKod->Visible() ? edtTesKod->Text().trimmed() : QString(),
        .keepDelivery = chbTesCariDegismesin->Visible() && chbTesCariDegismesin->Checked(),
        .allLineTexts = ekalan->Visible() && ekalan->Checked()};
    if (operation == fiNoDegis)
        change.number = Numara->Text();
    else
        change.customer = CariKod->Text();
    if (!ChangeDocumentKey(fat, change))
        return false;
    Sonuc = {.GnlFatNo = operation == fiNoDegis ? change.number : TGnlFatNo(fat.Ust.FatIrs_No),
        .CariKod = operation == fiNoDegis ? TCariKodu(fat.Ust.Cari.Kod) : change.customer};
    return true;
}

bool TGnlFatExt::Copy()
{
    TDocumentCopy copy{.number = Numara->Text(),
        .customer = CariKod->Text(),
        .date = Tarih->Date(),
        .official = ResmiBelgeNo->Visible() ? ResmiBelgeNo->Text().trimmed() : QString(),
        .onlyOpen = TeslimMik->Visible() && TeslimMik->Checked(),
        .emptyLines = cbEksiAktar->Checked(),
        .closeSource = EskiSip->Visible() && EskiSip->Checked(),
        .keepDelivery = chbTesCariDegismesin->Visible() && chbTesCariDegismesin->Checked()};
    if (RdgYurtIci->Visible())
        copy.domestic = RdgYurtIci->ItemIndex() == 0;
    if (chbBForm->Visible())
        copy.formB = chbBForm->Checked();
    if (!CopyDocument(fat, copy))
        return false;
    Sonuc = {.GnlFatNo = copy.number, .CariKod = copy.customer, .IslemFlag = {fgKopyalama}};
    return true;
}

// Refused: the dialog stays, with what was typed.
void TGnlFatExt::TamamBtnClick(TComponent*)
{
    NumaraExit(nullptr);
    const auto refuse = [&](TWinControl* field, int message) {
        fat.FHata->Ekle(true, 0, 0, THataTip::htIkaz, GetModuleMessageText(message, 1));
        FocusControl(field);
    };
    if (Numara->Text().isEmpty())
        return refuse(Numara, 9757);
    if (CariKod->Enabled() && NameOfAccount().isEmpty())
        return refuse(CariKod, 3179);
    const bool done = operation == fiKopyala ? Copy() : Change();
    fat.FHata->Kontrol();
    if (done)
        ModalResult = mrOk;
    else
        FocusControl(Numara->Enabled() ? Numara : CariKod);
}

// ---- From the open document

void ChangeDocumentKey(TGnlFatFrm& form, TGnlFatIslem operation)
{
    TGnlFat& document = *form.GnlFat;
    const auto refuse = [&](int message) {
        form.HataForm->Ekle(true, 0, 0, THataTip::htAcik, GetModuleMessageText(message, 1));
    };
    if (!document.FSurum || document.Ust.FatIrs_No.isEmpty())
        return refuse(2830);
    if (form.FDegistirildi || form.YeniKalemEklendi)  // the stored document changes: what was typed since would be lost
        return refuse(9781);
    if (document.Flagler.contains(fgKurFarkiFat) && operation != fiKopyala)
        return refuse(5399);
    if (operation == fiKopyala && form.HasLockedStockLines()
        && !ReadSettingBool("FATURA", "KILITLI_STOKLAR_KOPYALANSIN"))
        return refuse(5936);
    const bool byCompany = document.FirmaKrediKartiVar();
    if (bool bound = false; operation != fiKopyala && !document.IsKasayaIslemeFlagSet()
        && (byCompany || document.KrediKartiVar()) && IadeEslemeKontrol(document, *form.GnlPrm, bound))
        return refuse(!byCompany ? 5676 : bound ? 5679 : 5675);
    auto* dialog = TForm::New<TGnlFatExt>(&form, document, operation);
    const bool done = dialog->ShowModal() == mrOk;
    const TFormAcInfo made = dialog->Sonuc;
    dialog->Free();
    if (done)
        form.FormReFresh(&made);
}
