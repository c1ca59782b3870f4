// The page on which a waybill becomes an invoice or an import, and the buttons that lead there.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/form/form_part.h"

class TIrsFatTab : public TFormPart {
public:
    TIrsFatTab(TGnlFatFrm& entry, TWinControl* buttonPanel) : TFormPart(entry), buttons(buttonPanel)
    {
        form.IrsFatlastirTS->OnEnter = Method(this, &TIrsFatTab::IrsFatlastirTSEnter);
    }

    enum class TMakes { Invoice, Import, Posting };  // a posting leaves the waybill one
    TMakes makes = TMakes::Invoice;                  // what the page was opened for
    TWinControl* const buttons;                      // where those stand that open it
    QDateTime invoiceDay;                            // as FatTar was left: the day of posting follows a new one
    // The waybill of an export has been sent to customs as an e-invoice: its invoice bears that number.
    bool keepsNumber = false;

    // clang-format off
    Ctl<TButton> FaturalastirBtn{buttons, "FaturalastirBtn", {.msg = 2556, .click = ON(FaturalastirBtnClick)}};
    Ctl<TButton> IthalatBtn{buttons, "IthalatBtn", {.msg = 1811, .click = ON(IthalatBtnClick)}};
    Ctl<TButton> MuhKayitBtn{buttons, "MuhKayitBtn", {.text = "&Muhasebeleştir", .click = ON(MuhKayitBtnClick)}};

    Ctl<TGroupBox> YeniFatBilgiGrp{form.IrsFatlastirTS, "YeniFatBilgiGrp", {.msg = 1659}};
    Ctl<TEdit> YenFatNo{YeniFatBilgiGrp, "YenFatNo", {.text = "Yeni Fatura No", .chars = 17, .max = OfficialNumberLength,
        .exit = ON(YenFatNoExit), .change = ON(YenFatNoChange)}};
    Ctl<TKorMaskEdit> FatTar{YeniFatBilgiGrp, "FatTar", {.text = "Fatura Tarihi", .documentDay = true, .exit = ON(FatTarExit)}};
    Ctl<TKorMaskEdit> EntTar{YeniFatBilgiGrp, "EntTar", {.text = "Entegre Tarihi", .documentDay = true}};
    Ctl<TEdit> GibIrsFat{YeniFatBilgiGrp, "GibIrsFat", {.text = "Resmi Belge No", .chars = 17, .max = 16,
        .change = ON(YenFatNoChange)}};
    Ctl<TCheckBox> chbBForm{YeniFatBilgiGrp, "chbBForm", {.text = "B Formu"}};
    Ctl<TEdit> edtIstisna{YeniFatBilgiGrp, "edtIstisna", {.text = "İstisna Kodu", .chars = 8, .max = 7,
        .button = "rhbrIstisna", .exit = ON(edtIstisnaExit)}};
    Ctl<TCheckBox> chkEHODBSYeniFat{YeniFatBilgiGrp, "chkEHODBSYeniFat", {.text = "EHÖ DBS Kullanılsın"}};
    Ctl<TEdit> MuhKod{YeniFatBilgiGrp, "MuhKod", {.text = "Muhasebe Kodu", .chars = 20, .max = 30,
        .button = "MuhKodRehBtn"}};
    Ctl<TComboBox> KasaKodu{YeniFatBilgiGrp, "KasaKodu", {.text = "Kasa Kodu"}};
    Ctl<TCheckBox> Dov_Update{YeniFatBilgiGrp, "Dov_Update", {.text = "Döviz Fiyatları Güncellensin",
        .click = ON(Dov_UpdateClick)}};
    Ctl<TComboBox> grpkurtip{YeniFatBilgiGrp, "grpkurtip", {.text = "Döviz Kuru"}};

    Ctl<TGroupBox> IthalatGrp{form.IrsFatlastirTS, "IthalatGrp", {.msg = 9682}};
    Ctl<TKorEdit> IthalatDov{IthalatGrp, "IthalatDov", {.text = "Fatura Tutarı", .chars = 12, .nds = ndstDovTutar}};
    Ctl<TKorEdit> IthalatKur{IthalatGrp, "IthalatKur", {.text = "Döviz Kuru", .chars = 12, .nds = ndstKur,
        .exit = ON(IthalatKurExit)}};
    Ctl<TEdit> IthalatBedel__1{IthalatGrp, "IthalatBedel__1", {.text = "Mal Bedeli", .chars = 16, .max = 35,
        .button = "IthalatBedelRehBtn"}};
    Ctl<TKorEdit> IthalatBedel__2{IthalatGrp, "IthalatBedel__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TCheckBox> IthalatSatHes{IthalatGrp, "IthalatSatHes", {.text = "Satıcı Hesabına Yazılsın",
        .click = ON(IthalatSatHesClick)}};
    Ctl<TEdit> MasrafKod1__1{IthalatGrp, "MasrafKod1__1", {.text = "1. Masraf Hesabı", .chars = 16, .max = 35,
        .button = "MasrafKod1RehBtn"}};
    Ctl<TKorEdit> MasrafKod1__2{IthalatGrp, "MasrafKod1__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TEdit> MasrafKod2__1{IthalatGrp, "MasrafKod2__1", {.text = "2. Masraf Hesabı", .chars = 16, .max = 35,
        .button = "MasrafKod2RehBtn"}};
    Ctl<TKorEdit> MasrafKod2__2{IthalatGrp, "MasrafKod2__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TEdit> MasrafKod3__1{IthalatGrp, "MasrafKod3__1", {.text = "3. Masraf Hesabı", .chars = 16, .max = 35,
        .button = "MasrafKod3RehBtn"}};
    Ctl<TKorEdit> MasrafKod3__2{IthalatGrp, "MasrafKod3__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TEdit> MasrafKod4__1{IthalatGrp, "MasrafKod4__1", {.text = "4. Masraf Hesabı", .chars = 16, .max = 35,
        .button = "MasrafKod4RehBtn"}};
    Ctl<TKorEdit> MasrafKod4__2{IthalatGrp, "MasrafKod4__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TEdit> MasrafKod5__1{IthalatGrp, "MasrafKod5__1", {.text = "5. Masraf Hesabı", .chars = 16, .max = 35,
        .button = "MasrafKod5RehBtn"}};
    Ctl<TKorEdit> MasrafKod5__2{IthalatGrp, "MasrafKod5__2", {.chars = 12, .nds = ndstTutar}};
    Ctl<TButton> IrsFatlastirBtn{form.IrsFatlastirTS, "IrsFatlastirBtn", {.msg = 1799, .click = ON(IrsFatlastirBtnClick)}};
    // clang-format on

    enum TWhyNot {  // messages
        AccountMissing = 1801,
        PriceMissing = 1855,
        NumberExists = 2003,
        SeriesOfEInvoices = 4038,
        NextNumberProposed = 4040,
        OfficialNumberMissing = 4752,
        AcceptedInPart = 5226,
        NumberMissing = 9233,
        NoDate = 9256,
        WrongExemption = 22007
    };

    // waybill_invoice_page.cpp
    TAltFat InvoiceKind() const;  // that a waybill of this form becomes
    void ShowInvoiceButton(bool open);
    bool MayBeInvoiced() const;
    void FaturalastirBtnClick(TComponent*);
    void Begin(TMakes what);  // saves the waybill before, where it was changed
    bool SaveWaybill();
    bool AgreesToForeignTrade();
    bool IsReadyForInvoice();
    void Open();
    bool GoesElectronic() const;
    void IrsFatlastirTSEnter(TComponent*);
    bool IsEWaybill() const;
    bool IsSentAsInvoice() const;
    void ShowInvoiceFields();
    void ShowExemptionCode();
    void OfferRates();
    void OfferCashCodes();
    void Dov_UpdateClick(TComponent*);
    void FatTarExit(TComponent*);
    void rhbrIstisnaClick(TComponent*);
    void edtIstisnaExit(TComponent*);
    bool ExemptionFits();
    void MuhKayitBtnClick(TComponent*);
    void BeginPosting();
    void PostWaybill();
    void IrsFatlastirBtnClick(TComponent*);
    static bool Agrees(const QString& question);

    // waybill_invoice_number.cpp
    QString ProposedNumber();
    void ProposeNumber(const QString& number);
    void YenFatNoChange(TComponent*);
    void YenFatNoExit(TComponent*);
    bool HasNumber();
    bool NumberFits();  // and those below: false, and the user has read why
    bool SuppliersNumberFits();
    bool CustomerHasEInvoices() const;  // on the day of the invoice; so may its supplier
    bool SeriesFitsGoods();
    bool SeriesFitsCustomer(const TGnlFatNo& number, bool getsEInvoice);
    bool LeavesNoGap(const TGnlFatNo& number, bool getsEInvoice);
    bool RefuseNumber(const QString& why);

    // waybill_invoice_making.cpp
    TGnlFatFrm* MakeInvoice();  // the form that shows it; null: it wasn't made
    void MakeAndSend();
    bool HasDays();
    bool MayBePosted();                 // on its days, to its account
    bool ReadStored(TGnlFat& waybill);  // false: it is no longer there
    void TakePage(TGnlFat& waybill);
    void TakeExemption(TGnlFat& waybill);
    bool HasWhatIsSent(const TGnlFat& waybill);  // else its e-invoice could never be made
    bool Convert(TGnlFat& waybill);
    void AfterInvoice(TGnlFat& invoice);

    // import_page.cpp
    void IthalatBtnClick(TComponent*);
    void ShowImport();
    void IthalatKurExit(TComponent*);
    void IthalatSatHesClick(TComponent*);
    bool TakeImport(TGnlFat& waybill);  // false: a field is to be mended
};
