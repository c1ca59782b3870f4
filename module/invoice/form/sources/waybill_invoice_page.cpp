// A waybill becomes an invoice: its number, dates and terms are asked on a page of their own.
#include "module/core/messages/catalogue.h"
#include "module/core/containers/record_tree.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/menus/exemption_commands.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/ui/controls/posting_day.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/link_actions.h"
#include "platform/ui/screen.h"

static bool Agreed(const QString& question) { return ShowMessageDialog(question, mkYesNo) == mrYes; }

TAltFat TIrsFatTab::InvoiceKind() const { return AltFat == afSIrs ? afSFat : afAFat; }

bool TIrsFatTab::MayBeInvoiced() const
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    const bool sale = AltFat == afSIrs;
    if (sale && waybill.Faturalasmayacak == 'E')
        return false;
    if (KeptByForeignTrade(waybill) && waybill.Exporttype != ftIhrKayit && waybill.Exporttype != ftIhrKurFarki)
        return false;  // it makes its invoice, too
    if (sale && !waybill.BillingInvoice().isEmpty())
        return false;
    const bool closedSince = GnlFat->Onaylandimi() && GnlFat->EskiUst.Tipi == ftAcik && waybill.Tipi == ftKapali;
    return !(sale && closedSince && GnlPrm->IRS_CARI == 'E' && GnlPrm->KAPALIFATURACARI == 'E');
}

void TIrsFatTab::ShowInvoiceButton(bool open)
{
    const TProgramNo program = KindProgram(InvoiceKind());
    FaturalastirBtn->SetVisible(WaybillKinds.contains(AltFat) && !form.IsBulkDocument()
        && CheckUserRight(program.module, program.program, poRecord, {}, {}, {}, nullptr));
    const bool approved = IsApproved(GnlFat->Ust.OnayTipi);
    FaturalastirBtn->SetEnabled(open && approved && MayBeInvoiced());
    IthalatBtn->SetVisible(FaturalastirBtn->Visible() && AltFat == afAIrs && GnlFat->Totals.DovizliKalemVarMi());
    MuhKayitBtn->SetVisible(FaturalastirBtn->Visible() && AltFat == afAIrs && NeededSession().Company().MhHesEnt == 'E'
        && !IsIrsMuhLastir() && CheckUserRight(form.KorMdlNo, form.KorPrgNo, poDelete, {}, {}, {}, nullptr));
    IthalatBtn->SetEnabled(open && approved);
    MuhKayitBtn->SetEnabled(open && approved && form.FEnable);  // that changes the waybill
}

// What speaks against an invoice of this waybill; 0: nothing.
int TIrsFatTab::NotInvoicedBecause()
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    if (std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(),
            [this](const TGnlKalemPtr& line) { return LacksPrice(*line) && !MayCostNothing(*GnlFat, *line); }))
        return 1855;
    if (AltFat != afSIrs || waybill.EBelgeKont != 1)
        return 0;
    if (const int unsent = UnsentMessage(waybill.FatIrs_No, GnlFat->Prm))
        return unsent;
    const int answer = AnswerMessage(waybill.FatIrs_No, waybill.Cari.Kod, *GnlPrm);
    return answer != 5226 ? answer : Agreed(Msg(5226, "The customer accepted only part of the")) ? 0 : -1;
}

// The e-waybill that followed the save counts as one more change of the waybill. Its invoice may still be made; the
// waybill itself is closed from now on.
static void TakeNoteOfEWaybill(TGnlFatFrm& form)
{
    ++*form.GnlFat->FSurum;
    form.FisEfatura = true;
    form.FEnable = false;
    form.Toplamlar->EnableTotals();
}

void TIrsFatTab::FaturalastirBtnClick(TComponent*) { Begin(TMakes::Invoice); }

void TIrsFatTab::Begin(TMakes what)
{
    GnlFat->Totals.InvoiceTraceLogWrite("MakeInvoice", "button click start");
    makes = what;
    if (!GnlFat->FGnlKalemler.KalemAdedi())
        return;
    if (form.FDegistirildi && AltFat == afAIrs && GnlFat->Ust.Yedek == 'F' && IsIrsMuhLastir())
        return form.Report(
            "Muhasebe kaydı yapılmış irsaliye üzerinde değişiklik yapıldığı için faturalaştırma işleminden "
            "önce irsaliye tekrar kaydedilmelidir.");
    if (TToplamTab& totals = *form.Toplamlar; totals.geneltoplam->Enabled())
        totals.geneltoplamExit(nullptr);
    const bool unsaved = form.FDegistirildi || !GnlFat->Onaylandimi();
    if (unsaved) {  // the invoice is made of what is stored
        form.Toplamlar->ToplamOKBtnClick(FaturalastirBtn);
        if (!form.Toplamlar->fToplamOkFinished)
            return;
        form.FDegistirildi = false;
        if (!form.FisEfatura && form.StoredEDocument() == ebEIrsaliye)
            TakeNoteOfEWaybill(form);
    }
    const bool unsent = IsIhracatKayitli(*GnlFat) && form.StoredEDocument() != ebEFatura;
    if (GnlFat->Ust.Tipi == ftIhracat
        && !Agreed((unsent ? Msg(22796, "The e-invoice for customs is made of the waybill") + '\n' : QString())
            + (AltFat == afAIrs ? Msg(5460, "An invoice will be made of an import")
                                : Msg(3267, "An invoice will be made of an export"))
            + '\n' + FormText(1427, 255)))
        return;
    if (const int why = NotInvoicedBecause()) {
        if (why > 0)
            form.Report(why);
        return;
    }
    if (!unsaved)  // told early; the invoice itself is checked when it is made
        GnlFat->HesapOncesiKontroller({.countsTotal = false, .serials = false, .showsReasons = true});
    GnlFat->Totals.InvoiceTraceLogWrite("MakeInvoice", "button click end");
    if (GnlFat->DueDates.CarideBolunsun && what == TMakes::Invoice)
        form.Vadeler->Open(TVadeTab::TThen::Invoice);
    else
        Open();
}

void TIrsFatTab::Open()
{
    if (TCariMas now; AltFat == afSIrs && CariBilgiGetir(GnlFat->Ust.Cari.Kod, now, *form.Query2)) {
        TCariMas& customer = GnlFat->Ust.Cari;  // he may have registered for e-invoices since the waybill was opened
        customer.EFaturaCari = now.EFaturaCari;
        customer.EFaturaTarih = now.EFaturaTarih;
    }
    form.IrsFatlastirTS->SetTabVisible(true);
    form.SayfaKontrol->SelectPage(form.IrsFatlastirTS);
}

bool TIrsFatTab::GoesElectronic() const
{
    return AltFat == afSIrs && (GnlFat->EFaturaCarisiMi() ? GnlFat->EFaturaVar : GnlPrm->EARSIVUYGULANSIN == 'E');
}

void TIrsFatTab::ShowInvoiceFields()
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    const bool invoice = makes != TMakes::Posting, paid = waybill.Tipi == ftKapali || waybill.Tipi == ftMuhtelIf;
    const bool foreign = makes == TMakes::Invoice && GnlFat->Totals.DovizliKalemVarMi();
    const bool withheld = GnlPrm->FAT_ALTM2_TANIM == "TEVKİFAT" && waybill.Fat_AltM[2] < 0;
    auto* codes = static_cast<TRehberBtn*>(form.FindComponent("rhbrIstisna"));
    codes->OnClick = Method(this, &TIrsFatTab::rhbrIstisnaClick);
    codes->SetVisible(GoesElectronic() && !withheld);
    if (auto* label = dynamic_cast<TKorLabel*>(LabelOf(edtIstisna))) {  // leads to the program of the codes
        label->KorFormLink().ModulNo = 1;
        label->KorFormLink().ProgramNo = GnlFat->EFaturaCarisiMi() ? 107 : 108;
        label->SetKorFormLinkEnabled(HasProgram(1, label->KorFormLink().ProgramNo));
    }
    for (const auto& [field, shown] : std::initializer_list<std::pair<TWinControl*, bool>>{{YenFatNo, invoice},
             {edtIstisna, codes->Visible()}, {chkEHODBSYeniFat, AltFat == afSIrs && waybill.Cari.EHODBSCarisi},
             {FatTar, invoice}, {GibIrsFat, invoice}, {chbBForm, invoice}, {Dov_Update, foreign}, {grpkurtip, foreign},
             {KasaKodu, invoice && paid}, {MuhKod, !invoice || (AltFat == afAIrs && waybill.Yedek == 'F')}})
        for (TControl* part : {static_cast<TControl*>(field), static_cast<TControl*>(LabelOf(field)),
                 field == MuhKod ? static_cast<TControl*>(form.FindComponent("MuhKodRehBtn")) : nullptr})
            if (part)
                part->SetVisible(shown);
    ApplyControlRight(EntTar, !invoice || GoesToLedger(InvoiceKind()), &form.NFDList);
    IrsFatlastirBtn->SetCaption(FormText(invoice ? 1799 : 1015));
    ShowImport();
}

static const TSpecialParam usualSeriesOffered{
    "FATURA", "FATSERIDEGER", 43532, "Invoices of waybills begin with a number of the usual series"};

QString TIrsFatTab::ProposedNumber()
{
    const TAltFat kind = InvoiceKind();
    const TUstBilgiler& waybill = GnlFat->Ust;
    const bool inSeries = GnlPrm->FATURADA_SERI_VARMI == 'E';
    QString next;
    if (inSeries && usualSeriesOffered.IsOn())
        GetDefaultSeri(kind, next);
    if (kind == afAFat)  // its supplier says the rest
        return next;
    if (next.isEmpty()) {
        TGnlFatNo number;
        GetLastFaturaNo(
            *form.Query2, inSeries ? QString(waybill.FatIrs_No)[0] : QChar('0'), inSeries, number, true, kind);
        next = number;
    }
    return InOwnSeries(*GnlPrm, kind, waybill.Cari.EFaturaCari, next);
}

void TIrsFatTab::OfferRates()
{
    if (!grpkurtip->Items.Count()) {
        grpkurtip->SetStyle(csDropDownList);
        for (int message = 3006; message <= 3009; message++)
            grpkurtip->Items.Add(FormText(message));
        const int ofCustomer = GetCariDovizCevrim(GnlFat->Ust.Cari.Kod);
        grpkurtip->SetItemIndex(std::max(ofCustomer > 0 ? ofCustomer - 2 : GnlPrm->DOVIZ_TAKIP_HANGISI - 1, 0));
    }
    Dov_UpdateClick(nullptr);
}

void TIrsFatTab::OfferCashCodes()
{
    if (!KasaKodu->Visible())
        return;
    QStringList codes;
    FillKasaList(*form.Query2, codes, nullptr);
    KasaKodu->SetStyle(csDropDownList);
    KasaKodu->Items.SetText(codes.join('\n'));
    KasaKodu->SetItemIndex(codes.isEmpty() ? -1 : std::max(0, int(codes.indexOf(GnlFat->Ust.KasaKodu))));
}

void TIrsFatTab::BeginPosting()
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    Put(MuhKod, waybill.AlisIrsKarsiKod.isEmpty() ? GetIrsMuhKod() : QString(waybill.AlisIrsKarsiKod));
    Put(EntTar, waybill.Yedek == 'F' ? waybill.Entegre_Trh : std::max(GetWorkDate(), waybill.Tarih));
    FocusAndSelect(MuhKod, true);
}

void TIrsFatTab::IrsFatlastirTSEnter(TComponent*)
{
    const TUstBilgiler& waybill = GnlFat->Ust;
    // an electronic export keeps its number
    const bool ownNumber = InvoiceKind() == afSFat && waybill.EBelgeKont != 1 && form.StoredEDocument() != ebYok;
    if (ownNumber) {
        Put(YenFatNo, waybill.FatIrs_No);
        Put(GibIrsFat, waybill.Gib_Fatirs_No);
    }
    ShowInvoiceFields();
    if (makes == TMakes::Posting)
        return BeginPosting();
    YenFatNo->SetReadOnly(ownNumber);
    GibIrsFat->SetReadOnly(ownNumber);
    if (DateOf(FatTar).isValid())  // he comes back to it
        return;
    if (!ownNumber)
        Put(YenFatNo, ProposedNumber());
    invoiceDay = std::max(GetWorkDate(), waybill.Tarih);
    for (TKorMaskEdit* date : {FatTar.get(), EntTar.get()})
        Put(date, invoiceDay);
    Put(MuhKod,
        waybill.AlisIrsKarsiKod.isEmpty() && IsIrsMuhLastir() ? GetIrsMuhKod() : QString(waybill.AlisIrsKarsiKod));
    OfferRates();
    OfferCashCodes();
    YenFatNoExit(nullptr);
    FocusAndSelect(YenFatNo, true);
}

void TIrsFatTab::Dov_UpdateClick(TComponent*) { grpkurtip->SetEnabled(Dov_Update->Checked()); }
void TIrsFatTab::YenFatNoChange(TComponent* sender)  // also of the official number
{
    GetNextFaturaNo(*static_cast<TEdit*>(sender), GnlPrm->FATURADA_SERI_VARMI, *form.Query2, InvoiceKind());
}

void TIrsFatTab::YenFatNoExit(TComponent*)
{
    if (TextOf(YenFatNo).isEmpty() || YenFatNo->ReadOnly())
        return;
    const TUstBilgiler& waybill = GnlFat->Ust;
    const QString typed = TextOf(YenFatNo).toUpper();
    if (typed.size() > 15 && InvoiceKind() == afAFat)  // the supplier's official number; ours follows from the number
        TakeOfficialNumber(GibIrsFat, typed);
    Put(YenFatNo, NumberOfNew(typed, InvoiceKind(), waybill.Cari.Kod));
    if (InvoiceKind() == afAFat)  // the supplier gave the official number
        return;
    QString official;
    GetGibFatIrsNo(afSFat, *GnlPrm, waybill.Cari, official, chbBForm->Checked(), waybill.Exporttype, waybill.Tipi,
        TextOf(YenFatNo), DateOf(FatTar));
    Put(GibIrsFat, official);
    GibIrsFat->SetReadOnly(EfatNumaraKontrol(
        afSFat, *GnlPrm, waybill.Cari, waybill.Exporttype, waybill.Tipi, TextOf(YenFatNo), DateOf(FatTar)));
}

void TIrsFatTab::FatTarExit(TComponent* sender)
{
    PostOnDay(*FatTar, *EntTar, invoiceDay);
    YenFatNoExit(sender);
}

void TIrsFatTab::ProposeNumber(const QString& number)
{
    if (YenFatNo->ReadOnly())
        return;
    Put(YenFatNo, number);
    YenFatNoExit(nullptr);
    FocusAndSelect(YenFatNo, true);
}

void TIrsFatTab::rhbrIstisnaClick(TComponent*)
{
    if (const int code = PickExemptionCode(&form, *GnlFat))
        Put(edtIstisna, QString::number(code));
}

void TIrsFatTab::edtIstisnaExit(TComponent*) { ExemptionFits(); }

bool TIrsFatTab::ExemptionFits()
{
    return TextOf(edtIstisna).isEmpty() || IsOzelKodIstisna(TextOf(edtIstisna), GnlFat->Ust.Exporttype, 0)
        || form.Refuse(edtIstisna, 22007);
}

bool TIrsFatTab::HasWhatIsSent(const TGnlFat& waybill)
{
    const TUstBilgiler& header = waybill.Ust;
    const QString missing = GoesElectronic() && header.Tipi == ftIhracat && header.Exporttype == ftIhrKayit
        ? MissingForRegisteredExport(waybill)
        : QString();
    if (missing.isEmpty())
        return true;
    form.Report(missing);
    FocusAndSelect(edtIstisna, true);
    return false;
}

// Exports and sales over the internet have series of their own.
bool TIrsFatTab::SeriesFits()
{
    const auto refuse = [this](const QString& text) {
        form.Report(text);
        FocusAndSelect(YenFatNo, true);
        return false;
    };
    const QString number = TextOf(YenFatNo);
    const bool ofExports = GnlPrm->EFATIHRACAT && IsEfatIhracatSeri(number.left(3)), sent = YenFatNo->ReadOnly();
    if (sent && !ofExports && GnlFat->EFaturaVar && IsIhracatKayitli(*GnlFat))
        return refuse("Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılamaz!");
    if (!sent && ofExports && !ExportNumbersFree.IsOn())
        return refuse("Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılmaktadır!");
    QStringList orders;
    GnlFat->FGnlKalemler.NumaraListesi(orders, false, nullptr);
    return GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(*GnlPrm, number, orders, {})
        || refuse(Msg(5883, "Orders of a marketplace need a series for"));
}

bool TIrsFatTab::CustomerHasEInvoices() const
{
    const auto& customer = GnlFat->Ust.Cari;
    return customer.EFaturaCari && DateOf(FatTar) >= customer.EFaturaTarih;
}

// Its supplier has given the official number; one who sends e-invoices sends this one, too.
bool TIrsFatTab::PurchaseFits()
{
    if (TextOf(GibIrsFat).isEmpty())
        return form.Refuse(GibIrsFat, 4752);
    return !CustomerHasEInvoices() || NoWarningOnPurchases.IsOn()
        || Agreed(Msg(4751, "The customer or supplier is registered for e-invoices.") + '\n'
            + Msg(3044, "Do you want to continue?"));
}

// E-invoices have series of their own.
bool TIrsFatTab::SeriesFitsCustomer(const TGnlFatNo& number, bool electronic)
{
    if (!GnlFat->EFaturaVar || IsNumaraKontrolYapma() || YenFatNo->ReadOnly()
        || electronic == IsEfatSeri(*GnlPrm, number, nullptr, false, false, false, false))
        return true;
    if (!electronic)
        return form.Refuse(YenFatNo, 4038);
    TGnlFatNo next;  // the next number of its series is proposed
    GetLastEfatNo(*form.Query2, GnlPrm->EFATBIRIMKOD, afSFat, next, true);
    if (!next.isEmpty())
        Put(YenFatNo, next);
    return form.Refuse(YenFatNo, 4040);
}

// Numbers of electronic documents follow each other: the company has its users asked about a gap, or refused.
bool TIrsFatTab::LeavesNoGap(const TGnlFatNo& number, bool electronic)
{
    const bool archive = !electronic && GnlPrm->EARSIVUYGULANSIN == 'E' && CheckEArchiveSeries(QString(number).left(3));
    const int mode = electronic ? GnlPrm->EFatBelgeKont : archive ? GnlPrm->EARSIVBELGEKONT : 0;
    const bool asks = mode == 1, refuses = mode == 2;
    QString missing;
    if ((!asks && !refuses)
        || BelgeTarihKontrol(number, missing, electronic ? ebEFatura : ebEArsiv, afSFat, DateOf(FatTar)))
        return true;
    const QString gap = Msg(5302, "The series lacks the number %s").replace("%s", missing) + '\n';
    if (asks && Agreed(gap + Msg(3044, "Do you want to continue?")))
        return true;
    if (refuses)
        form.Report(gap + FormText(6808, 255));
    FocusAndSelect(YenFatNo, true);
    return false;
}

// The new number, against other documents and the rules of electronic ones.
bool TIrsFatTab::InvoiceNumberFits()
{
    const TAltFat kind = InvoiceKind();
    const TGnlFatNo number = TextOf(YenFatNo);
    if (QString(number).remove('0').isEmpty())
        return form.Refuse(YenFatNo, 9233);
    for (TKorMaskEdit* field : {FatTar.get(), EntTar.get()})
        if (!field->Date().isValid())
            return form.Refuse(field, 9256);
    if (CheckDocumentExists(*form.Query2, kind, number, false, kind == afSFat ? TCariKodu() : GnlFat->Ust.Cari.Kod))
        return form.Refuse(YenFatNo, 2003);
    if (kind == afAFat)
        return PurchaseFits();
    if (const int taken = NumberTakenMessage(afSFat, number))
        return form.Refuse(YenFatNo, taken);
    const bool electronic = GnlFat->EFaturaVar && CustomerHasEInvoices();
    return SeriesFits() && SeriesFitsCustomer(number, electronic) && LeavesNoGap(number, electronic);
}

// Goods are in the ledger before their invoice: what it will be answered on is an account of its own.
void TIrsFatTab::MuhKayitBtnClick(TComponent*)
{
    if (!GnlFat->FGnlKalemler.KalemAdedi())
        return;
    makes = TMakes::Posting;
    Open();
}

void TIrsFatTab::PostWaybill()
{
    QString account = TextOf(MuhKod), name;
    if (!CheckAccountCode(account, name, form.Query2, false))
        return void(form.Refuse(MuhKod, 1801));
    if (!EntTar->Date().isValid())
        return void(form.Refuse(EntTar, 9256));
    GnlFat->Ust.AlisIrsKarsiKod = account;
    GnlFat->Ust.Entegre_Trh = EntTar->Date();
    GnlFat->Flagler += fgAlisIrsMuh;
    form.Toplamlar->ToplamOKBtnClick(MuhKayitBtn);
}

void TIrsFatTab::TakePage(TGnlFat& waybill)
{
    TUstBilgiler& header = waybill.Ust;
    header.Gib_Fatirs_No = TextOf(GibIrsFat);
    header.BForm = chbBForm->Checked() ? "E" : "H";
    if (MuhKod->Visible())
        header.AlisIrsKarsiKod = TextOf(MuhKod);
    if (KasaKodu->Visible())
        header.KasaKodu = KasaKodu->ItemIndex() >= 0 ? KasaKodu->Text() : QString("00");
    header.EHODBS = chkEHODBSYeniFat->Checked();
    int code = TextOf(edtIstisna).toInt();
    if (!code && AltFat == afSIrs && GetKullaniciSifre() && CheckEArchiveSeries(TextOf(YenFatNo).left(3)))
        waybill.Totals.SetExemptionCodeForPayerMarketPlace();
    if (!code && edtIstisna->Visible() && GetLineExemptionCode(waybill, -1) <= 0 && IstisnaGerekli(waybill))
        code = ProposedExemptionCode(waybill);
    if (code) {
        for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList())
            line->KalemDetay.ExemptionCode = code;
        waybill.Flagler += fgKalemDetay;
    }
    if (GnlFat->DueDates.CarideBolunsun && makes == TMakes::Invoice) {  // as the page before has split it
        form.Vadeler->VadeIslemleri(true, DateOf(FatTar));
        waybill.DueDates.VadeTop = GnlFat->DueDates.VadeTop;
    }
}

// The closing of an import file starts from the prices that its invoice had.
static void KeepImportPrices(TXQuery& q, const TGnlFat& invoice)
{
    q.Execute(Sql("Update TBLSTHAR Set F_YEDEK3 = STHAR_DOVFIAT, F_YEDEK4 = STHAR_BF"
                  " Where SUBE_KODU = %1 And STHAR_FTIRSIP = %2 And FISNO = %3 And STHAR_ACIKLAMA = %4",
        invoice.FSube_Kodu, AltFatKod[afAFat], QString(invoice.Ust.FatIrs_No), QString(invoice.Ust.Cari.Kod)));
}

void TIrsFatTab::AfterInvoice(TGnlFat& invoice)
{
    if (InvoiceKind() == afAFat && invoice.Ust.Tipi == ftIhracat)
        form.FollowUp("İthalat", [&] { KeepImportPrices(*form.Query2, invoice); });
    form.FollowUp("Muhasebe fişi", [&] { invoice.Ledger.PrintMuhFis(); });
    form.FollowUp("Özel hesap", [&] { invoice.Accounts.OzelHesapKapat(nullptr); });
    form.FollowUp("KDV", [&] { invoice.Links.IndKDVBilgiGiris(); });
    if (IsTicked(form.Toplamlar->Basim))
        form.FollowUp("Basım", [&] { BelgeYazdir(invoice, {}, -1, -1); });
    if (InvoiceKind() == afAFat && invoice.EFaturaCarisiMi() && !GnlPrm->ESLFATGOSTERME && !EInvoicesUnmatched.IsOn())
        form.FollowUp("E-Belge", [&] { form.Menus->LinkIncomingEDocument(invoice, false); });
    if (chkEHODBSYeniFat->Checked())
        form.FollowUp("EHÖ DBS", [&] { invoice.HeaderRows.SaveEHODBSInfo(); });
}

void TIrsFatTab::IrsFatlastirBtnClick(TComponent*)
{
    if (makes == TMakes::Posting)
        PostWaybill();
    else
        MakeInvoice();
}

void TIrsFatTab::MakeAndSend()
{
    if (makes == TMakes::Posting || !GoesElectronic())
        ShowMessageDialog(Msg(22351, "It cannot be sent as an e-document"), mkNotice);
    else if (TGnlFatFrm* made = MakeInvoice())
        made->Key(VK_F9);  // sends what is shown, or says why not
}

bool TIrsFatTab::MayBePosted()
{
    const TProgramNo program = KindProgram(InvoiceKind());
    for (TKorMaskEdit* date : {EntTar.get(), FatTar.get()})
        if (!CheckUserRight(program.module, program.program, poRecord, {}, {}, date->Date(), HataForm)) {
            HataForm->Kontrol();
            FocusAndSelect(date, true);
            return false;
        }
    return !MuhKod->Visible()
        || form.Query2->RecSQL("Select 1 From MUPLAN Where AGM = 'M' And HESAP_KODU = " + QuotedSQLStr(TextOf(MuhKod)))
        || form.Refuse(MuhKod, 1801);
}

// Somebody else may have made its invoice meanwhile.
bool TIrsFatTab::ReadStored(TGnlFat& waybill)
{
    const TUstBilgiler& shown = GnlFat->Ust;
    if (waybill.BulVeGetir(AltFat, shown.FatIrs_No, shown.Cari.Kod, true, false, false)
        && waybill.KalemleriGetir(false))
        return true;
    const TAltFat closed = AltFat == afSIrs ? afSSIrs : afSAIrs;
    form.Report(
        FormText(CheckDocumentExists(*form.Query2, closed, shown.FatIrs_No, false, shown.Cari.Kod) ? 5770 : 5771)
            .replace("%s", shown.FatIrs_No));
    return false;
}

TGnlFatFrm* TIrsFatTab::MakeInvoice()
{
    YenFatNoExit(nullptr);
    if (!InvoiceNumberFits() || !ExemptionFits() || !MayBePosted())
        return nullptr;
    const TAltFat kind = InvoiceKind();
    // Of the stored waybill: what a failure leaves behind is not what the form shows.
    TGnlFat invoice(HataForm, *GnlPrm, AltFat, false, nullptr);
    if (!ReadStored(invoice))
        return nullptr;
    if (makes == TMakes::Import && !TakeImport(invoice))
        return nullptr;
    TakePage(invoice);
    if (!HasWhatIsSent(invoice))
        return nullptr;
    OfferVatOfCards(invoice);
    TGnlFatNo number = TextOf(YenFatNo);
    bool done = false;
    {
        const TBusyCursor busy;
        TFaturaDocNumber next(HataForm);
        done = invoice.Irs_Fat(number, kind, &next, DateOf(FatTar), DateOf(EntTar), false,
            Dov_Update->Visible() && Dov_Update->Checked() ? grpkurtip->ItemIndex() + 1 : 0);
    }
    if (done)
        AfterInvoice(invoice);
    HataForm->Kontrol();
    if (!done)
        return nullptr;
    return &form.ShowMade(kind, invoice.Ust, Msg(9871, "Document %1 is saved.").arg(invoice.Ust.FatIrs_No));
}
