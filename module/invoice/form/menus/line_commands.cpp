// The menus of the lines page: that of the list works on its chosen line, that of the editor on the line in it.
#include "module/banking/dialogs/vouchers/journal_voucher.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/variants/configuration.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/menus/exemption_commands.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/form/windows/attachments_form.h"
#include "module/invoice/form/windows/date_dialog.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/stock/risky_material.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/link_actions.h"
#include "platform/system/suite_libraries.h"

// ---- Rules

static bool HasRow(TMenuContext& d) { return d.line && d.line->IncKeyNo > 0; }
// A code that is typed in the editor is enough; no line has to be chosen.
static bool HasStock(TMenuContext& d) { return !d.Stock().isEmpty(); }
// Leans on the order of the kinds: those up to and including afLokalDepo count, and so would a new
// kind put before it.
static bool MovesStock(const TMenuContext& d) { return d.kind <= afLokalDepo || d.Is(SlipKinds); }
static bool IsPromised(const TMenuContext& d) { return d.Is(OrderKinds) || d.Is(OfferKinds); }  // delivered later
// The context is not used, but the parameter stays so that the function fits TMenuRule and can
// stand in the tables.
static bool TracksSerials(TMenuContext&) { return NeededSession().Company().SeriTakibi == 'E'; }
static bool IsBeingAdded(const TMenuContext& d)
{
    // Holds for a new line only. A line that is opened again for a change is not in the insert
    // state, and a new one without a stock code does not count yet.
    return d.form.KalemQ->State() == dsInsert && !TextOf(d.form.Kod).isEmpty();
}
// The configurator belongs to the production library.
static bool IsConfigured(TMenuContext& d) { return HasSuiteLibrary("Uretim") && BelgedeKonfigurasyonVarmi(d.kind); }

static bool HasSerialLine(TMenuContext& d)
{
    // One such line anywhere in the document is enough, whichever line is chosen.
    return std::ranges::any_of(
        d.document.FGnlKalemler.KlmList(), [](const TGnlKalemPtr& line) { return line->SeriTakibi == 'E'; });
}

static bool IsRisky(TMenuContext& d)
{
    // The kind is tested first, so the stock is looked up only for the five kinds that can carry
    // such material.
    return d.Is({afSIrs, afAIrs, afLokalDepo, afAmbarG, afAmbarC}) && GetRiskliMalzInfo(d.Stock(), TRiskliBelge::Any);
}

static bool TakesManyStocks(TMenuContext& d)
{
    // A slip with CikisYeri M needs its account in the field before many stocks can be entered at
    // once; the other slips do not.
    const bool needsAccount = d.Is(SlipKinds) && d.header.CikisYeri == 'M' && TextOf(d.form.MuhasebeKodu).isEmpty();
    return !d.Is(TransferKinds) && !needsAccount && LinesMayChange(d);
}

static bool TakesRecipe(TMenuContext& d)
{
    // The recipe is offered only for a new line with a quantity. An empty or zero quantity gives
    // nothing to work from.
    return d.prm.URET_RECETE == 'E' && IsBeingAdded(d) && ParseAmount(TextOf(d.form.Miktar)) != 0;
}

static bool HasGroupConditions(TMenuContext& d)
{
    // A document without lines fails at the last test, since a count of 0 reads as false.
    return d.form.ConditionsApply() && d.Is(TradeKinds) && TakesGroupConditions(d.document) && d.LineCount();
}

// Legislation classes of a stock: 7 medicine, 8 medical device, 9 machine under an investment incentive.
static bool Shows(const TCheckBox* box) { return box && box->Visible(); }
static bool IsMedicine(TMenuContext& d)
{
    // Wants a stored line, since HasRow asks for a key above 0; a line that was only typed does
    // not pass.
    return IsTicked(d.form.chbIlac) && HasRow(d) && (d.line->StokMevzuat == 7 || d.line->StokMevzuat == 8);
}
// Narrower than IsMedicine: a medical device of class 8 on a sales invoice opens the heading of
// the details, but the PTS row below it stays hidden.
static bool SellsMedicine(TMenuContext& d) { return HasRow(d) && d.line->StokMevzuat == 7 && d.Is({afSFat, afSIrs}); }
static bool IsMachine(TMenuContext& d)
{
    // Asks for a line but not for a stored one, so ShowMachineDetails has to handle a line without
    // a key.
    return IsTicked(d.form.chbYatirimTesvik) && d.line && d.line->StokMevzuat == 9;
}

// Serial numbers may stand for the machines.
static bool ShowsMachines(TMenuContext& d)
{
    // A lambda, so that the parameter row is read only after all the cheaper tests below have
    // passed.
    const auto namedBySerial = [&] {
        // Sales invoices and sales waybills have their own parameter row; the other kinds share
        // that of purchases.
        const auto row = GetCachedParamQuery(d.Is({afSFat, afSIrs}) ? PRM_SFATURA : PRM_AFATURA);
        return row->HasField("YTBMAKINEID") && !row->Text("YTBMAKINEID").isEmpty();
    };
    // The row is hidden only when everything in the bracket holds: the kind is not afAFat, the
    // company and the line track serials, and the parameter names a field. For afAFat it shows
    // whenever the box does.
    return Shows(d.form.chbYatirimTesvik)
        && !(d.kind != afAFat && TracksSerials(d) && d.line && d.line->SeriTakibi == 'E' && namedBySerial());
}

static TKorFormLink FifoReport(const TMenuContext& d)
{
    // Both the rule and the action build their link here, so the program whose presence is tested
    // is the one that is started.
    return TKorFormlinkFactory::GetKorLink(ActFIFORapor, {d.Stock()});
}
static bool HasFifoReport(TMenuContext& d)
{
    // Tests the program and not the stock, so the item can show without a stock code; HasStock
    // then keeps it disabled.
    const TKorFormLink link = FifoReport(d);
    return HasProgram(link.ModulNo, link.ProgramNo);
}

static auto* PlanningWindow()
{
    // The function is looked up in a library by name. The result serves as the rule for showing
    // too: when it is null the item is hidden and its action cannot be reached from the menu.
    return GetModuleDLLProc<void(TBasisClass&, const QString& stock, const QString& customer)>(
        "MusteriStokPlanlama", "ShowPlanlamaBilgileri");
}

// ---- Actions

static const TSpecialParam copyKeepsLinks{
    "FATURA", "TEKLIFBAGLANTI", 43521, "Copied lines of orders, requests and offers stay linked"};

// A line like the chosen one, ordered and delivered by nobody yet.
static void CopyLine(TMenuContext& d)
{
    // Counted before the editor is left, to tell afterwards whether the typed line was really
    // added.
    const int lines = d.form.KalemSayisi();
    // It is the typed line that is copied only while the cursor stands in the editor; otherwise it
    // is the line chosen in the list.
    const bool typing = IsBeingAdded(d) && d.form._KalemGrp->Contains(d.form.ActiveControl());
    // With 3 lines and a fourth being typed, leaving the editor should bring the count to 4. If it
    // is still 3, there is no new line to copy and nothing is done.
    if (!d.form.LeaveLine() || (typing && d.form.KalemSayisi() == lines))  // it lacks its quantity
        return;
    // Lines are counted from 0, so the old count is the index of the line just added: 3 in the
    // case above. The copy is taken by value, and the changes below do not touch the line it came
    // from.
    TGnlKalem line = typing ? *d.document.FGnlKalemler.GetKalem(lines) : *d.line;
    // The link to an order and the serials belong to the first line. Kept in the copy, they would
    // count the same ordered goods and the same pieces twice.
    line.STra_SIPNUM.clear();
    line.STra_SIPKONT = 0;
    line.Seriler.reset();
    // An order or offer line loses its deliveries and becomes open again, while its source links
    // go only if the parameter is off. For the other kinds the links to the waybill are cleared in
    // each case.
    if (IsPromised(d)) {
        line.ForgetDeliveries();
        line.STra_HTUR = QChar(AltFatHTur[d.kind]);  // open, also where the other one is closed
        ForgetTransferOfOrder(line.KalemDetay);
        if (!copyKeepsLinks.IsOn()) {
            line.Ambarkabulno.clear();
            line.Irsaliyeno.clear();
            // OfferLine gives a reference, so this one statement sets both fields to 0.
            line.Stra_IrsKont = line.OfferLine() = 0;
        }
    } else {
        line.STra_SIP_TURU = QChar();
        line.Irsaliyeno.clear();
        line.Irsaliyetar = {};
        line.Stra_IrsKont = line.Irs_Inckeyno = 0;
    }
    if (d.form.Kosullar->GiveBackTurnover(line)) {  // the budget may be used up
        // Key and position are cleared before the turnover is taken again, or it would be counted
        // under the line that was copied.
        line.IncKeyNo = line.Sira = 0;
        d.form.Kosullar->TakeTurnover(line);
    }
    // The list commits the copy like any line that comes in whole, so it is not typed through the
    // editor again.
    d.form.Feed->AddComplete({line});
}

static void ChangeActualDate(TMenuContext& d)
{
    // The kind changes only the wording; in both cases the day goes into Stra_FiiliTar.
    const QDateTime day = IsPromised(d)
        ? TfrmTesTarDeg::Ask(&d.form, Msg(3377, "Change the agreed date"), Msg(2055, "Agreed date"))
        : TfrmTesTarDeg::Ask(&d.form, Msg(3378, "Change the actual date"), Msg(2056, "Actual date"));
    // The day goes into every line of the document, not just the chosen one. A dialog left without
    // a valid day changes nothing.
    if (day.isValid())
        d.ChangeLines([&](TGnlKalem& line) { line.Stra_FiiliTar = day; });
}

static void ChangeDeliveryDate(TMenuContext& d)
{
    if (const QDateTime day = TfrmTesTarDeg::Ask(&d.form); day.isValid())
        d.ChangeLines([&](TGnlKalem& line) { line.STra_testar = day; });
}

static void ChangeLoadingDate(TMenuContext& d)
{
    const QDateTime day = TfrmTesTarDeg::Ask(&d.form, Msg(3683, "Change the loading date"), Msg(3056, "Loading date"));
    // The loading date is kept in Irsaliyetar. CopyLine empties that field for kinds that are
    // neither order nor offer, so a copy there starts without a loading date.
    if (day.isValid())
        d.ChangeLines([&](TGnlKalem& line) { line.Irsaliyetar = day; });
}

static void ToggleCostOfExport(TMenuContext& d)
{
    // Only the chosen line is switched, and the rule for showing has made sure that there is one.
    // The caption reads the same flag, so after the switch the menu offers the way back.
    d.Change([&] {
        d.line->KalemDetay.SetCostOfExport(!d.line->KalemDetay.IsCostOfExport());
        return true;
    });
}

static void ToggleWithholding(TMenuContext& d)
{
    d.Change([&] {
        // The flag says the opposite of the command: true means that nothing is withheld from this
        // line.
        d.line->KalemDetay.SetNotWithheld(!d.line->KalemDetay.IsNotWithheld());
        return true;
    });
}

template <TDocScreen screen> static void ChangeLineIn(TMenuContext& d)
{
    // The answer of the screen is also the answer of the work, so Change learns whether the screen
    // brought a change. The screen is a template argument because an action is a plain function
    // pointer and cannot carry a value with it.
    d.Change([&] { return d.Open(screen); });
}

// Also of a stock that is typed and has no line yet.
static void ShowOrderFulfilment(TMenuContext& d)
{
    // The chosen line is used only if its stock is the one that is typed; otherwise the line in
    // the editor serves as the base. Either way it is a copy, so the stock and depot set below do
    // not reach the document.
    TGnlKalem asked = d.line && d.line->STra_KOD == d.Stock() ? *d.line : d.form.FGnlKalem;
    asked.STra_KOD = d.Stock();
    // A depot in the field goes before that of the line: with 12 typed, depot 12 is asked for. An
    // empty field leaves the depot of the line.
    if (const QString depot = TextOf(d.form.DepoKod); !depot.isEmpty())
        asked.DEPO_KODU = int16_t(StrToIntNoSeparators(depot));
    // Opened directly, because the Open of the context would hand over the chosen line and not the
    // copy prepared here.
    OpenScreen(TDocScreen::OrderFulfilment, {.owner = &d.form, .document = d.document, .line = &asked});
}

static void ShowMachineDetails(TMenuContext& d)
{
    // The details hang on a stored line, and a line without a key gets the message instead.
    if (HasRow(d))
        d.Open(TDocScreen::MachineDetails);
    else
        ShowMessageDialog("Kalemi kaydettikten sonra tekrar deneyin.", mkError);
}

// The special price is the price without its VAT.
static void TakeSpecialPrice(TMenuContext& d)
{
    const TEditedRow row{*d.form.KalemQ};
    // With a price of 120 and a VAT rate of 20 this gives 120 / (20 / 100 + 1) = 100. The rate is
    // a percentage, and a rate of 0 leaves the price as it is. STHAR_BF itself is not changed.
    row.Set("OTVFIYAT", row.Number("STHAR_BF") / (row.Number("STHAR_KDV") / 100 + 1));
}

static void ShowStockCard(TMenuContext& d) { ShowStokKart(d.Stock()); }
// Passes no place for a price, so this is for looking only; ShowCustomersPrices opens the same
// window and may bring one back.
static void ShowCustomersMovements(TMenuContext& d) { ShowStokHareket(d.Stock(), d.header.Cari.Kod); }

// A price that the user chooses there goes into the line that is being typed, where he may type one.
static void TakePriceOfMovement(TMenuContext& d, const QString& customer)
{
    TDBNumber* field = d.form.Fiyat;
    // Relies on the order of the states, where those that take input start at dsEdit. The field
    // must also exist, be writable and be able to take the cursor, as it gets it at the end.
    const bool open = d.form.KalemQ->State() >= dsEdit && field && !field->ReadOnly() && field->CanFocus();
    double price = 0;
    // Without an open price field the window gets null and cannot hand back a price. The value
    // then stays 0, which is also how a window closed without a choice is recognised.
    ShowStokHareket(d.Stock(), customer, open ? &price : nullptr);
    if (price == 0)
        return;
    d.form.AfterLeaving(*d.form.Kod, [&] {  // what follows from the field in use comes first
        // The price is converted to the terms of the document with the VAT rate of the line. The
        // rate is read only here, after the stock field has been left, since leaving it can still
        // set the rate.
        d.form.KalemQ->FieldByName("STHAR_BF")
            .Set(AmountInTermsOf(d.document, price, false, d.form.KalemQ->FieldByName("STHAR_KDV").AsFloat()));
        field->SetFocus();
    });
}
// An empty customer leaves the movements unrestricted, while the next function limits them to the
// customer of the document.
static void ShowMovements(TMenuContext& d) { TakePriceOfMovement(d, {}); }
static void ShowCustomersPrices(TMenuContext& d) { TakePriceOfMovement(d, d.header.Cari.Kod); }
// Calls the looked up function without a test for null, which is sound because the item shows only
// when PlanningWindow found it.
static void ShowPlanningRecords(TMenuContext& d) { PlanningWindow()(NeededSession(), d.Stock(), d.header.Cari.Kod); }
static void ShowJournalVoucher(TMenuContext& d)
{
    // The key ties the document to its vouchers. If one exists, its year and month are needed
    // along with the key to open the entries, so the newest is looked up first.
    const QString key = GetIntegrationKey(&d.form);
    if (const auto voucher = NewestVoucherOf(key))
        YevmiyeFisKayitlariGoster({.Yil = voucher->Yil, .Ay = voucher->Ay, .Anahtar = key});
    else
        ShowIntegrationLines(d.form);  // it waits to become one
}
// Builds the link again, so it carries the stock that is current at the click.
static void ShowFifoReport(TMenuContext& d) { FifoReport(d).LinkExecute(); }

// One of several conditions for the exemption rows of the list menu. When it is off their heading
// is hidden, and the two items below it go with it.
static const TSpecialParam exemptionByLine{
    "EFATURA", "COKLU_ISTISNA", 43978, "Lines of a waybill for export can each have their own exemption"};

// clang-format off
static const TFormCommands lineListCommands{TMenuOf::LineList, {
    {.name = "KalemKopyala", .text = "&Kalem kopyala", .shortCut = "Shift+F8",
        .enabled = WHEN(d.line && !d.line->IsInParcel() && !d.Is({afSatTalep, afSatTeklif}) && LinesMayChange(d)),
        .action = CopyLine},
    {.name = "StokKartzleme1", .text = "&Stok Kartı İzleme", .shown = WHEN(HasCardWindow("ShowStokKart")),
        .enabled = HasStock, .action = ShowStockCard},
    {.name = "CariKartzleme1", .text = "&Cari Kartı İzleme", .shown = ShowsCustomerCard, .action = ShowCustomerCard},
    {.name = "SeriIzle", .text = "Seri Bilgisi İzleme", .shown = TracksSerials,
        .enabled = WHEN(d.line && d.line->SeriTakibi == 'E'),
        .action = [](TMenuContext& d) { d.form.Extras->ShowSerials(*d.line); }},
    {.name = "YevmiyeDetay1", .text = "&Yevmiye Detay", .shown = WHEN(d.saved && MovesStock(d) && MayUse({12, 4}, poView)),
        .action = ShowJournalVoucher},
    {.name = "Stokhareketizle", .text = "Stok &Hareket İzleme", .shown = HasMovementsWindow,
        .enabled = HasStock, .action = ShowCustomersMovements},
    {.name = "RevizeKalemListesi1", .text = "Revize Kalem Listesi", .shown = WHEN(d.Is(OrderKinds)), .enabled = HasRow,
        .screen = TDocScreen::LineRevisions},
    {.name = "MteriStokPlanlamaKaytlar1", .text = "Müşteri / Stok Planlama Kayıtları", .shown = WHEN(PlanningWindow()),
        .enabled = HasStock, .action = ShowPlanningRecords},
    {.name = "BarkodBasm1", .text = "Barkod Basımı", .shown = WHEN(d.line)},
    {.name = "ekliBasm1", .text = "Tek Etiket Basımı", .parent = "BarkodBasm1"},
    {.name = "opluBasm1", .text = "Toplu Basım", .parent = "BarkodBasm1"},
    {.name = "SeriEtiketiBasm1", .text = "Seri Etiketi Basımı", .parent = "BarkodBasm1", .shown = TracksSerials,
        .enabled = WHEN(d.line->SeriTakibi == 'E')},
    {.name = "opluSeriEtiketiBasm1", .text = "Toplu Seri Etiketi Basımı", .parent = "BarkodBasm1", .shown = TracksSerials,
        .enabled = HasSerialLine},
    {.name = "RiskliMalzemeEtiketBasm1", .text = "Riskli Malzeme Etiket Basım", .parent = "BarkodBasm1",
        .shown = IsRisky},
    {.name = "FFOyagreseriolutur1", .text = "FIFO'ya Göre Seri Oluştur", .shown = WHEN(TracksSerials(d) && d.LinesOpen()),
        .enabled = WHEN(HasSerialLine(d) || d.form.FGnlKalem.SeriTakibi == 'E')},
    {.name = "HareketDetayGster1", .text = "Bağlantı Detay Listesi", .shown = WHEN(d.saved && d.line && IsLinked(d)),
        .screen = TDocScreen::LinkDetails},
    {.name = "SipariTeslimTarihiDeitir1", .text = "",
        .shown = WHEN(d.line && IsPromised(d) && d.prm.SIPHERTES == 'E' && LinesMayChange(d)),
        .caption = [](TMenuContext& d) { return d.Is(OfferKinds) ? FormText(585, 40) : "Sipariş Teslim Tarihi Değiştir"; },
        .action = ChangeDeliveryDate},
    {.name = "DinamikDepolemleri1", .text = "Dinamik Depo İşlemleri", .shown = WHEN(d.line && d.LinesOpen())},
    {.name = "DinamikDepoHcreYerletirme1", .text = "Hücre Yerleştirme - Toplama - Transfer",
        .parent = "DinamikDepolemleri1", .shown = WHEN(d.line && d.form.Extras->DynamicWarehouseAllowed(*d.line, false))},
    {.name = "DinamikDepoYerletirmeToplamaptali1", .text = "Dinamik Depo Yerleştirme/Toplama İptali",
        .parent = "DinamikDepolemleri1", .shown = WHEN(d.line && d.form.Extras->DynamicWarehouseAllowed(*d.line, true))},
    {.name = "FiiliTarihDeitir1", .text = "",
        .shown = WHEN(d.line && d.kind != afLokalDepo && (!d.Is(OrderKinds) || d.prm.SIPHERTES == 'E')),
        .enabled = LinesMayChange,
        .caption = [](TMenuContext& d) {
            // Splits the kinds just as ChangeActualDate does, so the item and the dialog that it
            // opens speak of the same date.
            return IsPromised(d) ? Msg(3375, "Change agreed date") : Msg(3376, "Change actual date"); },
        .action = ChangeActualDate},
    {.name = "KonfigurasyonKoduDegistir", .text = "Konfigürasyon Kodu Değiştirme",
        .shown = WHEN(d.line && d.line->STra_KOD == "KONFIG" && BelgedeKonfigurasyonVarmi(d.kind)
            && !d.form.Locks->HasLockedStocks()),
        .enabled = LinesMayChange},
    {.name = "YklemeTarihdeg", .text = "Yükleme Tarihi Değiştir", .shown = WHEN(d.line && LinesMayChange(d)),
        .action = ChangeLoadingDate},
    {.name = "KonfigurasyonIzleme", .text = "Konfigürasyon İzleme",
        .shown = WHEN(d.line && d.line->STra_HTUR == 'K' && IsConfigured(d) && !d.form.Locks->HasLockedStocks())},
    {.name = "EhracatAltMaliyetKalemi1", .text = "",
        .shown = WHEN(d.line && IsIhracatKayitli(d.document) && LinesMayChange(d)),
        .caption = [](TMenuContext& d) { return FormText(d.line->KalemDetay.IsCostOfExport() ? 4498 : 4497); },
        .action = ToggleCostOfExport},
    {.name = "evkifatSfrla2", .text = "",
        .shown = WHEN(d.line && d.Is(TradeKinds) && IsSatirBaziTevkifat(d.kind) && LinesMayChange(d)),
        .caption = [](TMenuContext& d) { return FormText(d.line->KalemDetay.IsNotWithheld() ? 4048 : 4047); },
        .action = ToggleWithholding},
    {.name = "CokluStokGiris", .text = "Çoklu Kalem Girişi", .shown = TakesManyStocks},
    {.name = "FIFORapor", .text = "FIFO Rapor", .shown = HasFifoReport, .enabled = HasStock, .action = ShowFifoReport},
    {.name = "GmrkTarifeKoduDeiiklii1", .text = "Gümrük Tarife Kodu Değişikliği",
        .shown = WHEN(d.line && (IsIhracatKayitli(d.document) || IsIhracatSiparisKayitli(d.document)) && !d.EInvoiced()
            && !d.form.FDisTicBelgesi && d.HasChangeRight()),
        .screen = TDocScreen::LineTariffCode, .action = ChangeLineIn<TDocScreen::LineTariffCode>},
    {.name = "DisTicKalemBilgileri1", .text = "Dış Ticaret Kalem Bilgileri",
        .shown = WHEN(d.line && (d.form.FDisTicBelgesi ? d.Is({afSSip, afSatTeklif})
            : IsIhracatKayitli(d.document) || IsIhracatSiparisKayitli(d.document)) && !d.EInvoiced() && d.HasChangeRight()),
        .screen = TDocScreen::LineTradeDetails, .action = ChangeLineIn<TDocScreen::LineTradeDetails>},
    {.name = "KalemDokmanEkleme1", .text = "Belge Ekleme",
        .shown = WHEN(HasRow(d) && (d.Is(TradeKinds) || d.Is(SlipKinds)) && d.HasChangeRight()),
        .action = [](TMenuContext& d) { ShowLineAttachments(&d.form, d.document, *d.line); }},
    {.name = "KalemSraDeitir1", .text = "Kalem Sıra Değiştir",
        .shown = WHEN(d.LineCount() > 1 && !d.Is(TransferKinds) && !KoliKalemVar(d.document.FGnlKalemler)
            && LinesMayChange(d))},
    {.name = "TopluKalemGuncelle", .text = "Toplu Kalem Güncelleme", .shown = WHEN(d.LineCount() > 1 && LinesMayChange(d)),
        .screen = TDocScreen::BulkUpdate},
    {.name = "Hzl1", .text = "Hızlı Kalem Getirme", .shown = LinesMayChange, .screen = TDocScreen::LinesOfOthers},
    {.name = "Gekap1", .text = "Gekap", .shown = WHEN(HasRow(d) && d.Is(InvoiceKinds) && KeepsPackaging(d) && LinesMayChange(d)),
        .screen = TDocScreen::LinePackaging, .action = ChangeLineIn<TDocScreen::LinePackaging>},
    {.name = "stisnaKoduAtamas1", .text = "İstisna Kodu Atama/İptali",
        .shown = WHEN(d.line && d.line->OtvFlag == 1 && d.kind == afSIrs && d.header.Exporttype == ftIhrKayit
            && d.prm.EFATUYGULANSIN == 'E' && exemptionByLine.IsOn() && LinesMayChange(d))},
    {.name = "stisnaKoduAtamas2", .text = "", .parent = "stisnaKoduAtamas1", .caption = LineExemptionCaption,
        .action = AssignLineExemption},
    {.name = "stisnaKoduGeriAlma1", .text = "İstisna Kodu İptali", .parent = "stisnaKoduAtamas1",
        .enabled = WHEN(d.line->KalemDetay.KALEMISTISNA), .action = ClearLineExemption},
    {.name = "KalemDetayIzle", .text = "Kalem Detay İzle", .shown = WHEN(d.LineCount() && MovesStock(d)),
        .action = [](TMenuContext& d) { d.form.KalemDetayIzleClick(nullptr); }},
    {.name = "mnIlac1", .text = "İlaç/Tıbbi Cihaz Detayları", .shown = WHEN(Shows(d.form.chbIlac)), .enabled = IsMedicine},
    {.name = "mnIlacDetayEkle1", .text = "Detay Ekle (PTS)", .parent = "mnIlac1", .shown = SellsMedicine,
        .enabled = WHEN(d.form.FEnable), .screen = TDocScreen::MedicineFromFile},
    {.name = "mnIlacDetayEkleExcel1", .text = "Detay Ekle (Excel)", .parent = "mnIlac1", .enabled = WHEN(d.form.FEnable),
        .screen = TDocScreen::MedicineFromTable},
    {.name = "mnIlacDetayIzleSil1", .text = "Detay İzle/Sil", .parent = "mnIlac1", .screen = TDocScreen::MedicineDetails},
    {.name = "mnYatirimTesvik1", .text = "Makine\\Teçhizat Detay Bilgileri", .shown = ShowsMachines, .enabled = IsMachine,
        .screen = TDocScreen::MachineDetails, .action = ShowMachineDetails},
    {.name = "mnIDISDetay", .text = "İDİS Detay Girişi", .shown = WHEN(Shows(d.form.chbIdis)),
        .enabled = WHEN(HasRow(d) && d.header.IDIS), .screen = TDocScreen::ShipmentDetails},
}, 10};

// Many commands of the list stand here again under other names, since items are found by name
// across all menus. A new line is null in the context, so rules here go by the typed stock or by
// FGnlKalem, and those that need a stored line ask HasRow. Rows without action and screen, such as
// SeriBakIz, stay hidden until a TFormActions entry gives them an action. Place 10 puts the block
// before rows at the default place of 100.
static const TFormCommands lineEditorCommands{TMenuOf::LineEditor, {
    {.name = "MenuItem3", .text = "&Stok Kartı İzleme", .shown = WHEN(HasCardWindow("ShowStokKart")), .enabled = HasStock,
        .action = ShowStockCard},
    {.name = "MenuItem4", .text = "&Cari Kartı İzleme", .shown = ShowsCustomerCard, .action = ShowCustomerCard},
    {.name = "SeriBakIz", .text = "Seri Bakiye İzleme", .shown = TracksSerials, .enabled = HasStock},
    {.name = "CariStokReh", .text = "Cari Stok Rehberi", .shown = WHEN(d.Is(TradeKinds) && d.LinesOpen())},
    {.name = "stokhariz", .text = "Carinin Stok Hareketleri", .shown = HasMovementsWindow,
        .enabled = HasStock, .action = ShowCustomersPrices},
    {.name = "stokrehberi", .text = "", .shown = WHEN(d.LinesOpen()), .enabled = HasStock,
        .caption = [](TMenuContext& d) -> QString { return Msg(1879, "Stock picker") + " (" + d.Stock().left(8) + ')'; }},
    {.name = "ustkalemstokrehberi", .text = "Üst Kalem Stok Rehberi", .shown = WHEN(d.LinesOpen()),
        .enabled = WHEN(d.LineCount())},
    {.name = "UreticiKodReh", .text = "Üretici Kodu Rehberi", .shown = WHEN(d.LinesOpen())},
    {.name = "StokhareketIzleme", .text = "Stok Hareket İzleme", .shown = HasMovementsWindow,
        .enabled = HasStock, .action = ShowMovements},
    {.name = "FiyatListesi1", .text = "Fiyat Listesi", .shown = WHEN(NeededSession().Company().FiatSistemi == 'E'),
        .enabled = WHEN(!d.form.FGnlKalem.STra_KOD.isEmpty() && d.LinesOpen()),
        .action = [](TMenuContext& d) { d.form.Extras->ChooseListPrice(); }},
    {.name = "SipariKarlanmaDurumu2", .text = "Sipariş Karşılanma Durumu", .shown = WHEN(d.kind == afSSip),
        .enabled = HasStock, .screen = TDocScreen::OrderFulfilment, .action = ShowOrderFulfilment},
    {.name = "ReceteGetirme", .text = "Reçete Getirme", .shown = WHEN(d.LinesOpen()), .enabled = TakesRecipe,
        .screen = TDocScreen::Recipe},
    {.name = "eslimCariyiKalemlereYanst1", .text = "Teslim Cariyi Kalemlere Yansıt",
        .shown = WHEN(d.saved && IsLinked(d) && d.LinesOpen()), .enabled = WHEN(d.prm.FARKLI_TESLIM_YERI == 'E')},
    {.name = "GrupKoullarnaltr1", .text = "Grup Koşullarını Çalıştır", .shown = WHEN(HasGroupConditions(d) && d.LinesOpen())},
    {.name = "AnaretimPlanlamaBilgileri1", .text = "Ana Üretim Planlama Bilgileri", .shown = WHEN(d.kind == afSSip),
        .enabled = WHEN(d.prm.SIPHERTES == 'E' && IsBeingAdded(d)), .screen = TDocScreen::MasterPlan},
    {.name = "mnMaliyetDagitim", .text = "Maliyet Dağıtım", .shown = WHEN(d.saved && DistributesCosts(d)),
        .screen = TDocScreen::CostDistribution},
    {.name = "mnUrunKonfiguratoru", .text = "Ürün Konfigüratörü", .shown = IsConfigured},
    {.name = "mniSipUretPlanRap", .text = "Sipariş Üretim Planı Raporu",
        .shown = WHEN(d.kind == afSSip && MayUse({16, 97}, poView)),
        .screen = TDocScreen::ProductionPlan},
    {.name = "FIFORaporGenelPopup", .text = "FIFO Rapor", .shown = HasFifoReport, .enabled = HasStock,
        .action = ShowFifoReport},
    {.name = "mnOzelFiyatHesapla", .text = "Özel Fiyat Hesapla", .shown = WHEN(d.header.Konaklama == 1),
        .enabled = WHEN(d.header.KDV_Dahilmi && d.form.FEnable && HasStock(d)), .action = TakeSpecialPrice},
    {.name = "mnIlac", .text = "İlaç/Tıbbi Cihaz Detayları", .shown = WHEN(Shows(d.form.chbIlac)), .enabled = IsMedicine},
    {.name = "mnIlacDetayEkle", .text = "Detay Ekle (PTS)", .parent = "mnIlac", .shown = SellsMedicine,
        .enabled = WHEN(d.form.FEnable), .screen = TDocScreen::MedicineFromFile},
    {.name = "mnIlacDetayEkleExcel", .text = "Detay Ekle (Excel)", .parent = "mnIlac", .enabled = WHEN(d.form.FEnable),
        .screen = TDocScreen::MedicineFromTable},
    {.name = "mnIlacDetayIzleSil", .text = "Detay İzle/Sil", .parent = "mnIlac", .screen = TDocScreen::MedicineDetails},
    {.name = "mnYatirimTesvik", .text = "Makine\\Teçhizat Detay Bilgileri", .shown = ShowsMachines, .enabled = IsMachine,
        .screen = TDocScreen::MachineDetails, .action = ShowMachineDetails},
    {.name = "mnIDISDetayGiris", .text = "İDİS Detay Girişi", .shown = WHEN(Shows(d.form.chbIdis)),
        .enabled = WHEN(HasRow(d) && d.header.IDIS), .screen = TDocScreen::ShipmentDetails},
}, 10};
// clang-format on
