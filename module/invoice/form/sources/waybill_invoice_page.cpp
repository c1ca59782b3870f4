// A waybill becomes an invoice: a button opens the page that asks for its number, days and terms.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/posted_waybills.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/menus/exemption_commands.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/ui/controls/posting_day.h"
#include "module/ui/framework/programs.h"

// Leads a waybill to its invoice, its import or its posting in the ledger. ShowInvoiceButton
// decides which buttons can be used; Begin saves a changed waybill, has the user agree to foreign
// trade and checks that nothing is lacking, and then opens the page, for an invoice sometimes by
// way of the due dates. IrsFatlastirTSEnter fills the page, and IrsFatlastirBtnClick carries out
// what was begun. The field makes ties these steps together: it has to be set before the page
// opens, since the fields shown and the final action both go by it.
bool TIrsFatTab::Agrees(const QString& question) { return ShowMessageDialog(question, mkYesNo) == mrYes; }

TAltFat TIrsFatTab::InvoiceKind() const { return AltFat == afSIrs ? afSFat : afAFat; }

bool TIrsFatTab::MayBeInvoiced() const
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    if (KeptByForeignTrade(waybill) && waybill.Exporttype != ftIhrKayit && waybill.Exporttype != ftIhrKurFarki)
        return false;  // it makes its invoice, too
    // What follows concerns sales only; a purchase waybill that gets here may be invoiced.
    if (AltFat != afSIrs)
        return true;
    if (waybill.Faturalasmayacak == 'E' || !waybill.BillingInvoice().isEmpty())
        return false;
    // Stored as open but closed by now: with both settings on 'E' such a waybill gets no invoice.
    const bool isPaidSince = GnlFat->Onaylandimi() && GnlFat->EskiUst.Tipi == ftAcik && waybill.Tipi == ftKapali;
    return !(isPaidSince && GnlPrm->IRS_CARI == 'E' && GnlPrm->KAPALIFATURACARI == 'E');
}

void TIrsFatTab::ShowInvoiceButton(bool open)
{
    const TProgramNo program = KindProgram(InvoiceKind());
    // The right asked for is that to the invoice's program, not to the waybill's.
    FaturalastirBtn->SetVisible(WaybillKinds.contains(AltFat) && !form.IsBulkDocument()
        && CheckUserRight(program.module, program.program, poRecord, {}, {}, {}, nullptr));
    const bool approved = IsApproved(GnlFat->Ust.OnayTipi);
    FaturalastirBtn->SetEnabled(open && approved && MayBeInvoiced());
    // Both buttons for purchases hang on the visibility just given to FaturalastirBtn, so this has
    // to come after it.
    IthalatBtn->SetVisible(FaturalastirBtn->Visible() && AltFat == afAIrs && GnlFat->Totals.DovizliKalemVarMi());
    MuhKayitBtn->SetVisible(FaturalastirBtn->Visible() && AltFat == afAIrs && NeededSession().Company().MhHesEnt == 'E'
        && !IsIrsMuhLastir() && CheckUserRight(form.KorMdlNo, form.KorPrgNo, poDelete, {}, {}, {}, nullptr));
    IthalatBtn->SetEnabled(open && approved);
    MuhKayitBtn->SetEnabled(open && approved && form.FEnable);  // that changes the waybill
}

bool TIrsFatTab::IsEWaybill() const { return AltFat == afSIrs && GnlFat->Ust.EBelgeKont == 1; }

// Else the user has read why, or has answered so.
bool TIrsFatTab::IsReadyForInvoice()
{
    const auto refuse = [this](int why) {
        form.Report(why);
        return false;
    };
    const TUstBilgiler& waybill = GnlFat->Ust;
    // A single line without a price holds up the whole waybill, unless that line may cost nothing.
    if (std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(),
            [this](const TGnlKalemPtr& line) { return LacksPrice(*line) && !MayCostNothing(*GnlFat, *line); }))
        return refuse(PriceMissing);
    if (!IsEWaybill())
        return true;
    if (const int unsent = UnsentMessage(waybill.FatIrs_No, GnlFat->Prm))
        return refuse(unsent);
    // Asked only once the e-waybill is known to be sent. 0 lets the invoice go ahead, acceptance
    // in part is left to the user, and any other answer is shown as the reason for refusing.
    const int answer = AnswerMessage(waybill.FatIrs_No, waybill.Cari.Kod, *GnlPrm);
    if (answer == AcceptedInPart)
        return Agrees(Msg(5226, "The customer accepted only part of the"));
    return !answer || refuse(answer);
}

// The e-waybill that followed the save counts as one more change of the waybill. Its invoice may still be made; the
// waybill itself is closed from now on.
static void TakeNoteOfEWaybill(TGnlFatFrm& form)
{
    ++*form.GnlFat->FSurum;
    // SaveWaybill looks at this flag, so a later save doesn't count the same e-waybill again.
    form.FisEfatura = true;
    form.FEnable = false;
    form.Toplamlar->EnableTotals();
}

void TIrsFatTab::FaturalastirBtnClick(TComponent*) { Begin(TMakes::Invoice); }

// The invoice is made of what is stored.
bool TIrsFatTab::SaveWaybill()
{
    form.Toplamlar->ToplamOKBtnClick(FaturalastirBtn);
    if (!form.Toplamlar->fToplamOkFinished)
        return false;
    // With this cleared, the next Begin takes the waybill as stored, provided Onaylandimi agrees,
    // and doesn't save it again.
    form.FDegistirildi = false;
    if (!form.FisEfatura && form.StoredEDocument() == ebEIrsaliye)
        TakeNoteOfEWaybill(form);
    return true;
}

bool TIrsFatTab::AgreesToForeignTrade()
{
    if (GnlFat->Ust.Tipi != ftIhracat)
        return true;
    // The hint about customs is put in front only while a registered export has no e-invoice
    // stored; the user has to agree in either case.
    const bool isUnsent = IsIhracatKayitli(*GnlFat) && form.StoredEDocument() != ebEFatura;
    const QString hint = isUnsent ? Msg(22796, "The e-invoice for customs is made of the waybill") + '\n' : QString(),
                  what = AltFat == afAIrs
        ? Msg(5460, "An invoice will be made of an import")
        : Msg(3267, "An invoice will be made of an export");
    return Agrees(hint + what + '\n' + FormText(1427, 255));
}

void TIrsFatTab::Begin(TMakes what)
{
    GnlFat->Totals.InvoiceTraceLogWrite("MakeInvoice", "button click start");
    makes = what;
    if (!GnlFat->FGnlKalemler.KalemAdedi())
        return;
    // Ends before SaveWaybill is reached: a posted waybill that was changed has to be saved by the
    // user himself.
    if (form.FDegistirildi && IsPostedWaybill(GnlFat->Ust) && IsIrsMuhLastir())
        return form.Report(
            "Muhasebe kaydı yapılmış irsaliye üzerinde değişiklik yapıldığı için faturalaştırma işleminden "
            "önce irsaliye tekrar kaydedilmelidir.");
    // The total's exit handler runs before isStored is worked out, so that whatever it changes is
    // in place before the save.
    if (TToplamTab& totals = *form.Toplamlar; totals.geneltoplam->Enabled())
        totals.geneltoplamExit(nullptr);
    const bool isStored = !form.FDegistirildi && GnlFat->Onaylandimi();
    // Saving comes first, then the question, then the checks. The first that fails ends the click,
    // but a save already made stays.
    if ((!isStored && !SaveWaybill()) || !AgreesToForeignTrade() || !IsReadyForInvoice())
        return;
    if (isStored)  // told early; the invoice itself is checked when it is made
        GnlFat->HesapOncesiKontroller({.countsTotal = false, .serials = false, .showsReasons = true});
    GnlFat->Totals.InvoiceTraceLogWrite("MakeInvoice", "button click end");
    // Only an invoice goes by way of the due dates; an import opens the page directly.
    if (GnlFat->DueDates.CarideBolunsun && what == TMakes::Invoice)
        form.Vadeler->Open(TVadeTab::TThen::Invoice);
    else
        Open();
}

void TIrsFatTab::Open()
{
    // Only the two fields on e-invoices are taken over; the rest of the customer stays as the
    // waybill has it. If he can't be read, the old values stand.
    if (TCariMas now; AltFat == afSIrs && CariBilgiGetir(GnlFat->Ust.Cari.Kod, now, *form.Query2)) {
        TCariMas& customer = GnlFat->Ust.Cari;  // he may have registered for e-invoices since the waybill was opened
        customer.EFaturaCari = now.EFaturaCari;
        customer.EFaturaTarih = now.EFaturaTarih;
    }
    form.IrsFatlastirTS->SetTabVisible(true);
    form.SayfaKontrol->SelectPage(form.IrsFatlastirTS);
}

// A customer with e-invoices goes by EFaturaVar, any other by the e-archive setting; a purchase is
// never sent from here.
bool TIrsFatTab::GoesElectronic() const
{
    return AltFat == afSIrs && (GnlFat->EFaturaCarisiMi() ? GnlFat->EFaturaVar : GnlPrm->EARSIVUYGULANSIN == 'E');
}

static void ShowWithLabel(TWinControl* field, bool shown)
{
    field->SetVisible(shown);
    if (TControl* label = LabelOf(field))
        label->SetVisible(shown);
}

void TIrsFatTab::ShowExemptionCode()
{
    // Withholding shows as a negative amount under this name: -50 hides the exemption code, 0
    // leaves it to GoesElectronic.
    const bool isWithheld = GnlPrm->FAT_ALTM2_TANIM == "TEVKİFAT" && GnlFat->Ust.Fat_AltM[2] < 0;
    // Found by the name that edtIstisna gives its button in the header, so the two names have to
    // change together.
    auto* codes = static_cast<TRehberBtn*>(form.FindComponent("rhbrIstisna"));
    codes->OnClick = Method(this, &TIrsFatTab::rhbrIstisnaClick);
    codes->SetVisible(GoesElectronic() && !isWithheld);
    ShowWithLabel(edtIstisna, codes->Visible());
    if (auto* label = dynamic_cast<TKorLabel*>(LabelOf(edtIstisna))) {  // leads to the program of the codes
        label->KorFormLink().ModulNo = 1;
        label->KorFormLink().ProgramNo = GnlFat->EFaturaCarisiMi() ? 107 : 108;
        label->SetKorFormLinkEnabled(HasProgram(1, label->KorFormLink().ProgramNo));
    }
}

void TIrsFatTab::ShowInvoiceFields()
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    // An import counts as an invoice here, yet it is offered no rates. The ledger account is
    // needed for a posting, and for an invoice whose waybill is already posted.
    const bool isInvoice = makes != TMakes::Posting, isPaid = waybill.Tipi == ftKapali || waybill.Tipi == ftMuhtelIf,
               getsRates = makes == TMakes::Invoice && GnlFat->Totals.DovizliKalemVarMi(),
               needsAccount = !isInvoice || IsPostedWaybill(waybill);
    for (TWinControl* field : std::initializer_list<TWinControl*>{YenFatNo, FatTar, GibIrsFat, chbBForm})
        ShowWithLabel(field, isInvoice);
    ShowWithLabel(chkEHODBSYeniFat, AltFat == afSIrs && waybill.Cari.EHODBSCarisi);
    ShowWithLabel(Dov_Update, getsRates);
    ShowWithLabel(grpkurtip, getsRates);
    ShowWithLabel(KasaKodu, isInvoice && isPaid);
    ShowWithLabel(MuhKod, needsAccount);
    if (auto* accounts = static_cast<TControl*>(form.FindComponent("MuhKodRehBtn")))
        accounts->SetVisible(needsAccount);
    ShowExemptionCode();
    ApplyControlRight(EntTar, !isInvoice || GoesToLedger(InvoiceKind()), &form.NFDList);
    IrsFatlastirBtn->SetCaption(FormText(isInvoice ? 1799 : 1015));
    ShowImport();
}

void TIrsFatTab::OfferRates()
{
    // The list is filled only once, so a rate the user has chosen outlasts another visit to the
    // page.
    if (!grpkurtip->Items.Count()) {
        grpkurtip->SetStyle(csDropDownList);
        for (int message = 3006; message <= 3009; message++)
            grpkurtip->Items.Add(FormText(message));
        const int ofCustomer = GetCariDovizCevrim(GnlFat->Ust.Cari.Kod);
        // The customer's own setting goes before the company's, and nothing falls below the first
        // entry: 3 for the customer selects index 1, while 0 there and 4 in DOVIZ_TAKIP_HANGISI
        // select index 3.
        grpkurtip->SetItemIndex(std::max(ofCustomer > 0 ? ofCustomer - 2 : GnlPrm->DOVIZ_TAKIP_HANGISI - 1, 0));
    }
    Dov_UpdateClick(nullptr);
}

void TIrsFatTab::OfferCashCodes()
{
    // Relies on ShowInvoiceFields having run, which shows this field only for an invoice paid at
    // once.
    if (!KasaKodu->Visible())
        return;
    QStringList codes;
    FillKasaList(*form.Query2, codes, nullptr);
    KasaKodu->SetStyle(csDropDownList);
    KasaKodu->Items.SetText(codes.join('\n'));
    // A code that isn't in the list gives -1, which becomes the first entry; only an empty list
    // leaves nothing selected.
    KasaKodu->SetItemIndex(codes.isEmpty() ? -1 : std::max(0, int(codes.indexOf(GnlFat->Ust.KasaKodu))));
}

void TIrsFatTab::BeginPosting()
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    Put(MuhKod, waybill.AlisIrsKarsiKod.isEmpty() ? GetIrsMuhKod() : QString(waybill.AlisIrsKarsiKod));
    // A posted waybill keeps its day. Otherwise the later day counts, so that a posting doesn't
    // precede its waybill: work date 3 May and waybill 5 May give 5 May.
    Put(EntTar, IsPostedWaybill(waybill) ? waybill.Entegre_Trh : std::max(GetWorkDate(), waybill.Tarih));
    FocusAndSelect(MuhKod, true);
}

// Whatever e-document is stored for a sales waybill that is no e-waybill counts as its invoice,
// already sent under the waybill's own number.
bool TIrsFatTab::IsSentAsInvoice() const
{
    return AltFat == afSIrs && !IsEWaybill() && form.StoredEDocument() != ebYok;
}

void TIrsFatTab::IrsFatlastirTSEnter(TComponent*)
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    const bool isSent = IsSentAsInvoice();
    if (isSent) {
        Put(YenFatNo, waybill.FatIrs_No);
        Put(GibIrsFat, waybill.Gib_Fatirs_No);
    }
    ShowInvoiceFields();
    if (makes == TMakes::Posting)
        return BeginPosting();
    keepsNumber = isSent;
    YenFatNo->SetReadOnly(keepsNumber);
    GibIrsFat->SetReadOnly(keepsNumber);
    // A valid day marks the page as filled before, so what the user entered is kept; only the
    // visibility of fields and the locks above are worked out anew.
    if (DateOf(FatTar).isValid())  // he comes back to it
        return;
    if (!keepsNumber)
        Put(YenFatNo, ProposedNumber());
    // The invoice isn't dated before its waybill either. The day is also remembered, as FatTarExit
    // compares with it later.
    invoiceDay = std::max(GetWorkDate(), waybill.Tarih);
    for (TKorMaskEdit* date : {FatTar.get(), EntTar.get()})
        Put(date, invoiceDay);
    Put(MuhKod,
        waybill.AlisIrsKarsiKod.isEmpty() && IsIrsMuhLastir() ? GetIrsMuhKod() : QString(waybill.AlisIrsKarsiKod));
    OfferRates();
    OfferCashCodes();
    // Has to follow the dates, because the official number depends on FatTar too; for a kept
    // number it does nothing.
    YenFatNoExit(nullptr);
    FocusAndSelect(YenFatNo, true);
}

void TIrsFatTab::Dov_UpdateClick(TComponent*) { grpkurtip->SetEnabled(Dov_Update->Checked()); }

void TIrsFatTab::FatTarExit(TComponent* sender)
{
    PostOnDay(*FatTar, *EntTar, invoiceDay);
    // A new day can change the official number and whether it may be edited, so the number is
    // worked through again.
    YenFatNoExit(sender);
}

void TIrsFatTab::rhbrIstisnaClick(TComponent*)
{
    // A pick of 0 leaves the code in the field as it was.
    if (const int code = PickExemptionCode(&form, *GnlFat))
        Put(edtIstisna, QString::number(code));
}

void TIrsFatTab::edtIstisnaExit(TComponent*) { ExemptionFits(); }

bool TIrsFatTab::ExemptionFits()
{
    // No code is accepted as well; one that is given has to suit the export type of the waybill.
    return TextOf(edtIstisna).isEmpty() || IsOzelKodIstisna(TextOf(edtIstisna), GnlFat->Ust.Exporttype, 0)
        || form.Refuse(edtIstisna, WrongExemption);
}

// Goods are in the ledger before their invoice: what it will be answered on is an account of its own.
void TIrsFatTab::MuhKayitBtnClick(TComponent*)
{
    if (!GnlFat->FGnlKalemler.KalemAdedi())
        return;
    // Goes past Begin, so nothing is saved or asked yet; PostWaybill saves the waybill once the
    // account and day are given.
    makes = TMakes::Posting;
    Open();
}

void TIrsFatTab::PostWaybill()
{
    QString account = TextOf(MuhKod), name;
    // Both the account and the day are checked before the waybill is touched, so a refusal leaves
    // it unchanged.
    if (!CheckAccountCode(account, name, form.Query2, false))
        return void(form.Refuse(MuhKod, AccountMissing));
    if (!EntTar->Date().isValid())
        return void(form.Refuse(EntTar, NoDate));
    GnlFat->Ust.AlisIrsKarsiKod = account;
    GnlFat->Ust.Entegre_Trh = EntTar->Date();
    // The flag, account and day have to be set before the save below, which stores the waybill by
    // the same route as SaveWaybill.
    GnlFat->Flagler += fgAlisIrsMuh;
    form.Toplamlar->ToplamOKBtnClick(MuhKayitBtn);
}

void TIrsFatTab::IrsFatlastirBtnClick(TComponent*)
{
    // Only a posting is dealt with here; an invoice and an import both go on to MakeInvoice.
    if (makes == TMakes::Posting)
        PostWaybill();
    else
        MakeInvoice();
}
