/*
 * Turns picked orders, offers or waybills into the lines and header of a new document. The
 * constructor prepares the fields for the target kind; SipKalemleriYukle then loads the picked
 * documents one after another through "source", collects their open lines and shows a row for each
 * that the user may change. On OK, TamamClick checks the number, writes the quantities into the
 * lines and fills in the warehouse or expense data. The rows point into the line list of "source",
 * so both have to be kept in step. AltFat is the kind being made, source.FAltFat the kind it is
 * made from.
 */
#include "module/invoice/form/sources/order_delivery_form.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/pickers.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/approval/process.h"
#include "module/ui/definitions/typed_fields.h"
#include "platform/base/errors.h"
#include <cmath>

// Read in two places that belong together: PrepareWarehouse changes the label of the warehouse
// field, and TakeWarehouse swaps the two warehouses of each line.
static const TSpecialParam typedWarehouseGives{
    "FATURA", "SIPARISDEPOKODU", 43522, "A local transfer that is made of an order takes the goods"};

// The grid is bound while "lines" is still empty; SipKalemleriYukle fills it later and ShowLines
// tells the grid. ProposeNumber comes last because PrepareWarehouse can already have changed
// AltFat and touched the number.
TSipOnaylama::TSipOnaylama(TComponent* owner, TAltFat kind, TGnlFat& from, const QString& deliveryCustomer)
    : TKorForm(owner, "SipOnaylama",
        {.tag = OfferKinds.contains(from.FAltFat)     ? 9846
                : WaybillKinds.contains(from.FAltFat) ? 2321
                                                      : 2320,
            .width = 900,
            .height = 520,
            .catalogue = 1}),
      AltFat(kind), source(from), delivery(deliveryCustomer)
{
    Position = poMainFormCenter;
    // Only the cancel button gets a modal result here. OK has to pass the checks in TamamClick,
    // which sets the result itself.
    Iptal->ModalResult = mrCancel;
    new TTypedFields(*this);
    Iptal->Cancel = true;
    PrepareHeader();
    PrepareExpense();
    PrepareWarehouse();
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnValidate = Method(this, &TSipOnaylama::CheckQuantity);
    SipKalemListesi->BindToList(lines);
    ProposeNumber(kind);
}

void TSipOnaylama::PrepareHeader()
{
    const bool invoice = InvoiceKinds.contains(AltFat), received = IsReceived();
    for (TControl* part : {static_cast<TControl*>(GibNo), static_cast<TControl*>(LabelOf(GibNo))})
        part->SetVisible(invoice || received);
    chbBForm->SetVisible(invoice);
    if (LinesOutliveHeaders(AltFat))  // orders have no official number
        UstNo->MaxLength = OfficialNumberLength;
    static_cast<TRehberBtn*>(FindComponent("YeniCariReh"))->Lookup(SlipUsePicker(4));
    for (const char* part : {"YeniCari", "YeniCari_L", "YeniCariReh"})  // a request may be for somebody else
        static_cast<TControl*>(FindComponent(part))->SetVisible(OfferKinds.contains(source.FAltFat));
    // On documents that we issue, only an administrator may change the official number.
    GibNo->SetEnabled(received || NeededSession().State().AdminKullanici);
    GibNo->TabStop = received;  // else it comes by itself: Tab goes from the date to the quantities
    chbBForm->TabStop = false;
    UstTarih->SetEditMask(GetDateEditMask());
    UstTarih->SetDate(GetWorkDate());
}

void TSipOnaylama::PrepareExpense()
{
    pnlAmbar->SetVisible(SlipKinds.contains(AltFat));
    // The first letter of each entry is the code that TakeExpense stores, so every translation
    // must keep it. The position of an entry in cmbCikis also chooses the picker in
    // cmbCikisChange. The drop-down style keeps users from typing a text without a valid letter.
    for (const auto& [list, items] : std::initializer_list<std::pair<TComboBox*, QStringList>>{
             {cmbCikis,
                 {"M " + Msg(1038, "Expense"), "S " + Msg(500, "Stock code"), "A " + Msg(3227, "Main group"),
                     "G " + Msg(3228, "Group"), "F " + Msg(1042, "Customer")}},
             {cmbHareketTuru,
                 {Msg(2290, "A Carried over"), Msg(2291, "B Between warehouses"), Msg(2292, "C Production"),
                     Msg(2293, "D Miscellaneous"), "F " + Msg(1182, "Subcontract")}}}) {
        list->SetStyle(csDropDownList);
        list->Items.AddStrings(items);
        list->SetItemIndex(0);
    }
    cmbCikisChange(nullptr);
}

void TSipOnaylama::PrepareWarehouse()
{
    const bool transfer = TransferKinds.contains(AltFat);
    pnlDepo->SetVisible(transfer);
    if (typedWarehouseGives.IsOn())
        LabelOf(girisdepokodu)->Tag = 508;
    GidDepo->SetStyle(csDropDownList);
    for (query.RecSQL("Select SUBE_KODU,UNVAN From SUBELER Where AKTIF = 'E' And SUBE_KODU <> "
             + QString::number(NeededSession().Branch()) + " Order By SUBE_KODU");
         !query.Eof(); query.Next()) {
        // "branches" and the entries of GidDepo are filled side by side: TargetBranch uses the
        // selected index of one to read the other, so neither may be sorted or filtered alone.
        branches.push_back(query.Fields(0).AsInteger());
        GidDepo->Items.Add(query.Fields(0).AsString() + '-' + query.Fields(1).AsString());
    }
    GidDepo->SetItemIndex(branches.empty() ? -1 : 0);
    // Ticked means a transfer within the own branch. Without another active branch that is the
    // only choice, so the box is ticked and locked.
    TransDepoSube->ShowState(AltFat == afLokalDepo || branches.empty() ? cbChecked : cbUnchecked);
    TransDepoSube->SetEnabled(!branches.empty() && NeededSession().Company().LocalDepo == 'E');
    DCariKodu->SetText(transfer ? delivery : QString());
    static_cast<TRehberBtn*>(FindComponent("DCariKoduReh"))->Lookup(SlipUsePicker(4));
    // Called by hand so that AltFat, the branch list and the warehouse picker agree with the box
    // from the start.
    TransDepoSubeClick(nullptr);
}

void TSipOnaylama::ProposeNumber(TAltFat kind)
{
    QString next;
    if (source.Prm.FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(AltFat, next);
    else if (!IsReceived())  // those are numbered by the supplier
        next = NextFaturaNo(kind);
    UstNo->SetText(next);
    // Read back from the field, so that OfferNumberInSeries compares with what the field really
    // holds when it asks whether the user has typed a number.
    offered = UstNo->Text();
}

// The work date stands in for an invalid date only while numbers are proposed; NumberFits refuses
// such a date before OK goes through.
QDateTime TSipOnaylama::YeniTarih() const { return UstTarih->Date().isValid() ? UstTarih->Date() : GetWorkDate(); }

// ---- Lines

bool TSipOnaylama::SipKalemleriYukle(const std::vector<TSecilenBelge>& picks)
{
    // Puts the text into the error list and gives false, so that a caller can return it directly.
    const auto refuse = [&](const QString& text) {
        return source.FHata->Ekle(true, 0, 0, THataTip::htAcik, text), false;
    };
    TKalemListesi taken;
    TSharedTerms terms;
    bool belowLimit = false;  // one of them withholds VAT however little it is
    lines.clear();
    // Each round loads a document over the previous one in "source", which is why lines, terms and
    // the VAT flag are collected in locals. A document that cannot be loaded is passed over
    // without stopping the rest.
    for (const TSecilenBelge& pick : picks) {
        if (!source.BulVeGetir(source.FAltFat, pick.BelgeNo, pick.CariKod, true, false, false)
            || !source.KalemleriGetir(false))
            continue;
        // Comparing with the previous document is enough, since that one already agreed with those
        // before it. While no line has been taken, there is nothing to compare: a first document
        // without open lines sets no condition for the second.
        if (const int why = taken.empty() ? 0 : WhyApart(terms, SharedTermsOf(source.Ust), AltFat < afDepo))
            return refuse(FormText(why) + '\n' + Msg(2002, "They cannot go into one document."));
        terms = SharedTermsOf(source.Ust);
        belowLimit |= source.Ek.LimitAltiTevkifatHesaplandi;
        TakeOpenLines(pick, taken);
    }
    // Moving the list leaves the line objects where they are, so the Kalem pointers in the rows
    // stay valid.
    source.FGnlKalemler.KlmList() = std::move(taken);
    source.Ek.LimitAltiTevkifatHesaplandi = belowLimit;
    YeniCari->SetText(source.Ust.Cari.Kod);
    OfferNumberInSeries();
    ShowLines();
    ProposeOfficialNumber();
    if (!lines.empty())
        return true;
    // Reached when no row could be offered. If the document loaded last carries an approval mark,
    // that is given as the reason, with its number.
    const QString approval = WFObjProcess::MarkOf(source.Ust.OnayTipi, source.Ust.OnayNum);
    return refuse(
        approval.isEmpty() ? Msg(2000, "No line is left to take over.") : source.Ust.FatIrs_No + ": " + approval);
}

// The user has picked it, or all, and nobody has locked its stock for what is made.
bool TSipOnaylama::MayGo(const TSecilenBelge& pick, const TGnlKalem& line) const
{
    const bool sale = AltFat == afSFat || AltFat == afSIrs, purchase = AltFat == afAFat || AltFat == afAIrs;
    // An empty list of picked lines means all of them. Koli_Inc is tested too, so that picking a
    // parcel also picks its contents.
    const bool picked = pick.Kalemler.isEmpty() || pick.Kalemler.contains(line.IncKeyNo)
        || pick.Kalemler.contains(line.Koli_Inc);
    const bool goesThere = pick.TeslimCariler.isEmpty() || pick.TeslimCariler.contains(line.STra_CARI_KOD);
    return picked && goesThere && line.Kilit != 'E' && !(sale && line.SatisKilit == 'E')
        && !(purchase && line.SatinAlmaKilit == 'E');
}

// What is left of each line of the document that was loaded. Waybills go as a whole.
void TSipOnaylama::TakeOpenLines(const TSecilenBelge& pick, TKalemListesi& taken)
{
    const bool waybills = WaybillKinds.contains(source.FAltFat);
    // Takes the lines out of "source" and leaves it an empty list. Those not moved on to "taken"
    // are freed with "all" at the end.
    TKalemListesi all = std::exchange(source.FGnlKalemler.KlmList(), {});
    QHash<int, TSipKalanKalem> open;
    if (!waybills)
        for (const TSipKalanKalem& line :
            source.Sources.SipTesKalMikGetir({.GnlSipNo = pick.BelgeNo,
            .SipAltFat = source.FAltFat,
            .MasterBilesen = true,
            .CariKod = pick.CariKod,
            .Local_Depo = TransferKinds.contains(AltFat) || SlipKinds.contains(AltFat)}))
            open[line.IncKeyNo] = line;
    // Tolerances matter only where the company allows more than was ordered. Waybills are never
    // exceeded, and a stock without an entry gets the rate 0.
    const bool mayExceed = source.Prm.c_yedek6 == 'E' && !waybills;
    QHash<QString, double> tolerances;
    if (mayExceed) {
        QStringList stocks;
        for (const TGnlKalemPtr& line : all)
            stocks += line->STra_KOD;
        tolerances = GetFazTesOranlari(query, source.Ust.Cari.Kod, stocks, source.Prm, source.Ust.Tarih);
    }
    for (TGnlKalemPtr& line : all) {
        if (!MayGo(pick, *line) || (!waybills && !open.contains(line->IncKeyNo)))
            continue;
        if (!waybills) {
            line->TesMik = open[line->IncKeyNo].KalanMiktar;  // delivered, whatever its name says
            line->TesMFMik = open[line->IncKeyNo].KalanMalFazlasi;
        }
        const double rate = tolerances.value(line->STra_KOD);
        // Three cases: exceeding not allowed passes 0, so the open rest is the limit; allowed with
        // a rate passes that rate; allowed without one passes nullopt, which means no limit.
        if (OfferRest(pick.BelgeNo, *line, mayExceed && rate == 0 ? std::nullopt : std::optional(rate)))
            taken.push_back(std::move(line));
    }
}

// False: nothing is left of it. "tolerance": by how many per cent the order may be exceeded; none: by any quantity. Of
// 100 ordered pieces 98 came, and 5 % more may: the rest is 2, at most 7 go. Once 102 have come, one more is proposed.
bool TSipOnaylama::OfferRest(const QString& number, TGnlKalem& line, std::optional<double> tolerance)
{
    // Two limits are worked out: "rest" up to the ordered quantity, "most" with the tolerance on
    // top. With 50 held, 50 delivered and 10 %, rest is 0 and most is 5. FAZTESORANKONT decides
    // whether the line is still open for those 5 or falls out, unless free goods are left.
    const double held = Goods(line), rest = RoundQuantity(held - line.TesMik),
                 most = RoundQuantity(held * (1 + tolerance.value_or(0) / 100) - line.TesMik),
                 left = source.Prm.FAZTESORANKONT ? most : rest,  // an order may stay open for that
        freeRest = std::max(FreeGoods(line) - line.TesMFMik, 0.0);
    if (left <= 0 && freeRest <= 0)
        return false;
    // Has to stand before the return for parcel contents, which need it as well but get no row.
    KeepDiscountRates(line, source.Ust);
    if (line.Koli_Inc > 0)  // what a parcel holds goes with it
        return true;
    // The open rest is proposed if there is one. Otherwise it is one piece, or less if the
    // tolerance leaves less: a "left" of 5 proposes 1, a "left" of 0.5 proposes 0.5.
    const double proposed = rest > 0 ? rest : std::clamp(left, 0.0, 1.0);
    // Acik and Miktar start equal. EnFazla is the limit that CheckQuantity applies; HUGE_VAL lets
    // any quantity through. Kalem points to the line without owning it.
    lines.push_back(std::make_unique<TAktarilanKalem>(TAktarilanKalem{.BelgeNo = number,
        .KN = WaybillKinds.contains(source.FAltFat) ? line.Stra_IrsKont : line.STra_SIPKONT,
        .StokKodu = line.STra_KOD,
        .StokAdi = line.MALADI,
        .YapKod = line.Yapkod,
        .Acik = proposed,
        .Miktar = proposed,
        .MalFazlasi = freeRest,
        .BirimFiyat = line.STra_BF,
        .SipTuru = line.STra_SIP_TURU > ' ' ? QString(line.STra_SIP_TURU) : QString(),
        .EnFazla = tolerance ? std::max(most, 0.0) : HUGE_VAL,
        .MalFazAcik = freeRest,
        .Kalem = &line}));
    return true;
}

void TSipOnaylama::ShowLines()
{
    TGridView& view = SipKalemListesi->View();
    // Both columns appear only if at least one row has something to show in them.
    view.FindCol("MalFazlasi")->Visible = std::ranges::any_of(
        lines, [](const auto& line) { return line->MalFazAcik > 0; });
    view.FindCol("YapKod")->Visible = std::ranges::any_of(
        lines, [](const auto& line) { return !line->YapKod.isEmpty(); });
    SipKalemListesi->ApplyChanges();
    SipKalemListesi->FocusRow(0);  // who comes with Tab types the first quantity
    SipKalemListesi->FocusCol(view.FindCol("Miktar"));
}

// Not more than is open, with what the company delivers beyond an order: whatever was weighed, where it names no rate.
void TSipOnaylama::CheckQuantity(TComponent*, int record, TGridCol* column, QVariant& value)
{
    TAktarilanKalem& line = *lines.at(size_t(record));
    // Miktar is held against the limit with tolerance, any other column against the open free
    // goods, for which there is no tolerance.
    const double typed = value.toDouble(), most = column->Field == "Miktar" ? line.EnFazla : line.MalFazAcik;
    if (typed < 0 || typed > most)
        RaiseWarning(
            Msg(9848, "At most %s can be taken over.").replace("%s", FormatNDSValue(most, source.NDSVal[ndstMiktar])));
    // Tells TakeQuantities that this row differs from what was loaded.
    line.Degisti = true;
    if (column->Field == "MalFazlasi")
        line.MalFazYazildi = true;
    else if (!line.MalFazYazildi)  // who leaves the goods out leaves out what comes with them
        line.MalFazlasi = typed > 0 ? line.MalFazAcik : 0;
}

bool TSipOnaylama::TakeQuantities()
{
    TKalemListesi& all = source.FGnlKalemler.KlmList();
    // Checked before the loop, so that a refusal leaves the line list as it was.
    if (std::ranges::none_of(lines, [](const auto& line) { return line->Miktar > 0 || line->MalFazlasi > 0; }))
        return Refuse(SipKalemListesi, Msg(2000, "No line is left to take over."));
    for (const auto& row : lines) {
        TGnlKalem& line = *row->Kalem;
        // Parcels that were partly delivered are worked through even if the row was not touched,
        // because their contents must be fitted to the rest. Other untouched lines keep their
        // loaded quantities and their TesMik.
        const bool restOfParcels = line.KoliStok && line.TesMik + line.TesMFMik > 0;  // they share their price anew
        if (!row->Degisti && !restOfParcels)
            continue;
        // Copied because the erase below frees the line, while the comparison still needs its key
        // for the contents of the parcel.
        const int key = line.IncKeyNo;
        if (row->Miktar <= 0 && row->MalFazlasi <= 0) {
            std::erase_if(
                all, [&](const TGnlKalemPtr& each) { return each->IncKeyNo == key || each->Koli_Inc == key; });
            continue;
        }
        if (line.KoliStok) {
            // FitContents needs the quantities from before the change, so the line is copied
            // before it is overwritten.
            const TGnlKalem ordered = line;
            line.STra_GCMIK2 = row->Miktar;
            line.KKMalF = row->MalFazlasi;
            FitContents(source, line, ordered);
            for (const TGnlKalemPtr& part : all)
                if (part->Koli_Inc == key)
                    part->TesMik = part->TesMFMik = 0;
        } else
            TakePieces(line, row->Miktar, row->MalFazlasi);
        // From here on the line holds just what is taken over. The delivered part, which OfferRest
        // subtracted from the ordered quantity, must not be subtracted a second time.
        line.TesMik = line.TesMFMik = 0;
    }
    return true;
}

// ---- Number and date

// What goes to a customer or to another branch leaves with an e-waybill, and all else has no number of that series. A
// typed one stays.
void TSipOnaylama::OfferNumberInSeries()
{
    const bool sale = AltFat == afSFat, waybill = OneOf(AltFat, {afSIrs, afDepo, afLokalDepo, afAmbarC});
    // A number that differs from the last one offered was typed by the user and is left alone.
    // Waybills get a series only if EIRSALIYE is set.
    if (UstNo->Text() != offered || !(sale || (waybill && source.Prm.EIRSALIYE)))
        return;
    // For sales the customer decides, so this has to run again once the header is loaded. A
    // transfer between branches counts as electronic, one within the branch does not.
    const bool electronic = sale ? source.Ust.Cari.EFaturaCari : OneOf(AltFat, {afSIrs, afDepo});
    UstNo->SetText(InOwnSeries(source.Prm, AltFat, electronic, offered));
    offered = UstNo->Text();
}

void TSipOnaylama::UstNoExit(TComponent*)
{
    const QString typed = UstNo->Text().trimmed().toUpper();
    // Done before NumberOfNew rewrites the number: 16 characters are copied to GibNo in full, 15
    // are not.
    if (typed.size() > 15 && IsReceived())  // the supplier's official number; ours follows from the number
        GibNo->SetText(typed);
    if (!typed.isEmpty())
        UstNo->SetText(NumberOfNew(typed, AltFat, source.Ust.Cari.Kod));
    ProposeOfficialNumber();
}

void TSipOnaylama::UstNoChange(TComponent*) { GetNextFaturaNo(*UstNo, source.Prm.FATURADA_SERI_VARMI, query, AltFat); }

void TSipOnaylama::ProposeOfficialNumber()
{
    if (AltFat != afSFat || UstNo->Text().trimmed().isEmpty())  // purchases have the number that the supplier gave
        return;
    QString official;
    GetGibFatIrsNo(AltFat, source.Prm, source.Ust.Cari, official, chbBForm->Checked(), source.Ust.Exporttype, ftAcik,
        UstNo->Text(), YeniTarih());
    GibNo->SetText(official);
    // Whether the official number may be edited depends on the number, the customer and the date,
    // so it is decided anew with each proposal.
    GibNo->SetReadOnly(EfatNumaraKontrol(
        AltFat, source.Prm, source.Ust.Cari, source.Ust.Exporttype, ftAcik, UstNo->Text(), YeniTarih()));
}

bool TSipOnaylama::Refuse(TWinControl* field, const QString& why)
{
    // The message comes first and the focus after it, so the user lands in the field at fault. The
    // result is false so that checks can end with it.
    ShowMessageDialog(why, mkNotice);
    FocusAndSelect(field, true);
    return false;
}

// The orders of a marketplace are invoiced in the series for internet sales.
bool TSipOnaylama::SeriesFitsOrders()
{
    QStringList orders;
    // Made from waybills, the order number stands in each line; otherwise it is the number of the
    // picked document itself.
    for (const auto& line : lines)
        orders += WaybillKinds.contains(source.FAltFat) ? QString(line->Kalem->STra_SIPNUM) : line->BelgeNo;
    orders.removeDuplicates();
    return source.GoodsChecks.CheckPayerInternetEArchiveSerial(source.Prm, UstNo->Text(), orders, {});
}

bool TSipOnaylama::NumberFits()
{
    const TUstBilgiler& header = source.Ust;
    const TGnlFatNo number = UstNo->Text();
    // A number of zeros only counts as missing: "000" becomes empty once the zeros are removed.
    if (QString(number).remove('0').isEmpty())
        return Refuse(UstNo, Msg(9233, "The document number is missing."));
    if (!UstTarih->Date().isValid())
        return Refuse(UstTarih, Msg(9256, "This is no date."));
    // For received documents the search includes the supplier's code, for our own it gets an empty
    // one.
    if (CheckDocumentExists(query, AltFat, number, false, IsReceived() ? header.Cari.Kod : TCariKodu()))
        return Refuse(UstNo, Msg(2003, "There is a document with this number."));
    if (const int taken = NumberTakenMessage(AltFat, number))
        return Refuse(UstNo, InvoiceText(taken));
    if (AltFat == afSFat) {
        if (!SeriesFitsOrders())
            return Refuse(UstNo, Msg(5883, "Orders of a marketplace need a series"));
        // The customer takes e-invoices only from EFaturaTarih on, so the document date counts
        // too. A mismatch is refused both ways: an ordinary series for such a customer and an
        // e-invoice series for any other.
        const bool electronic = header.Cari.EFaturaCari && YeniTarih() >= header.Cari.EFaturaTarih,
                   ofSeries = source.EFaturaVar && IsEfatSeri(source.Prm, number, nullptr, false, false, false, false);
        if (source.EFaturaVar && !IsNumaraKontrolYapma() && electronic != ofSeries) {
            QString series;
            GetDocumentSeri(source.Prm, series);
            return Refuse(UstNo,
                electronic ? Msg(4039, "The customer takes e-invoices. The") + ' ' + series
                           : Msg(4038, "An e-invoice series needs a customer who"));
        }
    }
    // The card is read only to see whether the code exists. The field is visible just for offers,
    // so other sources skip this.
    if (TCariMas card; YeniCari->Visible() && !CariBilgiGetir(YeniCari->Text().trimmed(), card, query))
        return Refuse(YeniCari, Msg(9231, "There is no customer with this code."));
    if (AltFat == afAFat && GibNo->Text().trimmed().isEmpty())
        return Refuse(GibNo, Msg(4752, "The number of the supplier's invoice is"));
    return true;
}

// ---- Where the goods go

int TSipOnaylama::TargetBranch() const
{
    // A transfer within the branch stays in the session's own branch, as it does when no other one
    // can be chosen.
    return TransDepoSube->Checked() || GidDepo->ItemIndex() < 0
        ? NeededSession().Branch()
        : branches[size_t(GidDepo->ItemIndex())];
}

void TSipOnaylama::TransDepoSubeClick(TComponent*)
{
    if (!pnlDepo->Visible())
        return;
    // This is where AltFat changes after construction; number checks, warehouse checks and
    // TakeWarehouse all follow it. The test above keeps other document kinds from being turned
    // into transfers.
    AltFat = TransDepoSube->Checked() ? afLokalDepo : afDepo;
    GidDepo->SetEnabled(AltFat == afDepo);
    auto* depots = static_cast<TRehberBtn*>(FindComponent("RhbDepo"));
    static const TPickerDef depotsOfBranch{"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}}, "#9244"};
    depots->Lookup(depotsOfBranch);
    depots->LURestriction.And("SUBE_KODU = $1", {QString::number(TargetBranch())});
    // The two kinds of transfer differ in being electronic or not, so an offered number may have
    // to change its series.
    OfferNumberInSeries();
}

void TSipOnaylama::cmbCikisChange(TComponent*)
{
    // ItemIndex is -1 while nothing is selected; the first picker is used then.
    static_cast<TRehberBtn*>(FindComponent("RehberBtn1"))->Lookup(SlipUsePicker(std::max(cmbCikis->ItemIndex(), 0)));
}

bool TSipOnaylama::WarehouseFits()
{
    const int depot = StrToIntNoSeparators(girisdepokodu->Text());
    // The warehouse may be left at 0 for a transfer to a branch whose parameters do not have
    // LOCAL_DEPO at 'E'.
    const bool oneDepot = AltFat == afDepo && !depot
        && !query.RecSQL(Sql("Select 1 From TBLPARAM Where SUBE_KODU = %1 And LOCAL_DEPO = 'E'", TargetBranch()));
    // The warehouse must belong to the target branch and must not be locked; a null DEPO_KILITLE
    // counts as open.
    if (!oneDepot
        && !query.RecSQL(Sql("Select 1 From TBLSTOKDP Where DEPO_KODU = %1 And SUBE_KODU = %2 And "
                             "Coalesce(DEPO_KILITLE, 'H') <> 'E'",
            depot, TargetBranch())))
        return Refuse(girisdepokodu, Msg(9849, "The branch has no such open warehouse."));
    const bool local = AltFat == afLokalDepo;
    QStringList same;
    // Within a branch, goods cannot go to the warehouse they come from. All stocks concerned are
    // gathered first, so that one message names them together.
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        if (local && line->DEPO_KODU == depot)
            same += line->STra_KOD;
    return same.isEmpty()
        || Refuse(girisdepokodu, Msg(3363, "These stocks leave from the same") + '\n' + same.join('\n'));
}

bool TSipOnaylama::DCariKoduKontrol()
{
    TCariMas card;
    return CariBilgiGetir(DCariKodu->Text().trimmed(), card, query)
        || Refuse(DCariKodu, Msg(9231, "There is no customer with this code."));
}

// The user may go back to name another branch, or give up.
void TSipOnaylama::girisdepokoduExit(TComponent*)
{
    const TWinControl* next = ActiveControl();
    // A warehouse of 0 is not questioned here; OK checks it through TakeWarehouse.
    if (girisdepokodu->AsInteger() && next != Iptal && next != GidDepo && next != TransDepoSube)
        WarehouseFits();
}

void TSipOnaylama::DCariKoduExit(TComponent*)
{
    if (!DCariKodu->Text().trimmed().isEmpty() && ActiveControl() != Iptal)
        DCariKoduKontrol();
}

bool TSipOnaylama::TakeWarehouse()
{
    const bool local = AltFat == afLokalDepo;
    const QString customer = DCariKodu->Text().trimmed();
    // A transfer to another branch needs a valid customer. Within the branch the field may stay
    // empty, but a code that was typed has to exist.
    if (!WarehouseFits() || ((!local || !customer.isEmpty()) && !DCariKoduKontrol()))
        return false;
    const int depot = StrToIntNoSeparators(girisdepokodu->Text());
    TUstBilgiler& header = source.Ust;
    header.Cari_Kod2 = customer;
    if (local)
        header.Cari.Kod = QString(15, '0');
    else {
        CariBilgiGetir(
            customer, header.Cari, query);  // who gets the goods owes them, and not whose order asks for them
        header.GirisCikisKod.Giris = int16_t(TargetBranch());
        header.GirisCikisKod.Cikis = int16_t(NeededSession().Branch());
    }
    const bool toOrdersDepot = local && typedWarehouseGives.IsOn();  // the typed one then gives the goods
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList()) {
        // With 5 typed and a line from warehouse 1, goods normally go from 1 to 5. With the
        // setting on, the swap makes it from 5 to 1.
        line->Gir_Depo_Kodu = int16_t(depot);
        if (toOrdersDepot)
            std::swap(line->Gir_Depo_Kodu, line->DEPO_KODU);
    }
    return true;
}

bool TSipOnaylama::TakeExpense()
{
    TUstBilgiler& header = source.Ust;
    QString account = edtMasraf->Text().trimmed(), name;
    const QChar place = cmbCikis->Text()[0];
    if (!FindExpense(query, place, account, true, name))
        return Refuse(edtMasraf, Msg(9232, "There is no account with this code."));
    header.CikisYeri = place;
    // The order matters: the customer's code is saved to Cari_Kod2 before the expense account
    // takes its place.
    header.Cari_Kod2 = header.Cari.Kod;
    header.Cari.Kod = account;
    header.AmbHarTur = cmbHareketTuru->Text()[0];
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList()) {
        // Looked up for each stock, starting from an empty text so that nothing carries over from
        // the line before.
        QString expense;
        GetMasrafKodu(query, line->STra_KOD, account, expense, QString(place));
        line->Ekalan = expense;
    }
    return true;
}

void TSipOnaylama::TamamClick(TComponent*)
{
    // Run here as well, so that the number is completed even if the field was not left before OK.
    UstNoExit(nullptr);
    // The checks stop at the first refusal and leave the form open. NumberFits comes first because
    // it does not change the lines, while the later steps write into "source".
    if (!NumberFits() || !TakeQuantities() || (pnlDepo->Visible() && !TakeWarehouse())
        || (pnlAmbar->Visible() && !TakeExpense()))
        return;
    // While the field is hidden, the header keeps the official number it has.
    if (GibNo->Visible())
        source.Ust.Gib_Fatirs_No = GibNo->Text().trimmed();
    source.Ust.BForm = chbBForm->Checked() ? "E" : "H";
    ModalResult = mrOk;
}
