// Finding the source line: by the number that is typed, and by the picker beside it.
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/form/sources/order_line_picker.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include <QScopedValueRollback>

TLineSources::TLineSources(TGnlFatFrm& entry)
    : TFormPart(entry), GivenUp(new TGivenUpGoods(entry)), Orders(new TUnnamedOrders(entry))
{
    const auto picker = [&](const char* name) { return static_cast<TRehberBtn*>(form.FindComponent(name)); };
    form.SiparisNo->OnExit = Method(this, &TLineSources::SiparisNoExit);
    form.IrsaliyeNo->OnExit = Method(this, &TLineSources::IrsaliyeNoExit);
    form.IrsaliyeNo->MaxLength = OfficialNumberLength;
    form.IrsaliyeNo->Meaning = [this](const QString& typed) {
        return typed.size() < OfficialNumberLength ? typed : WholeDocumentNumber(typed, [this](const QString& number) {
            return CheckDocumentExists(*form.Query2, form.IrsAltFat, number, false, GnlFat->Ust.Cari.Kod);
        });
    };
    form.TalepNo->OnExit = Method(this, &TLineSources::TalepNoExit);
    form.SipKont->OnExit = Method(this, &TLineSources::SipKontExit);
    form.IrsKont->OnExit = Method(this, &TLineSources::IrsKontExit);
    form.TalepKont->OnExit = Method(this, &TLineSources::TalepKontExit);
    picker("SiparisNoRehBtn")->OnClick = Method(this, &TLineSources::SiparisNoRehBtnClick);
    picker("IrsaliyeNoRehBtn")->OnClick = Method(this, &TLineSources::IrsaliyeNoRehBtnClick);
    picker("TalepNoRehBtn")->OnClick = Method(this, &TLineSources::TalepNoRehBtnClick);
    ConnectReferences();
}

TLineSources::TFields TLineSources::FieldsOf(TSource source) const
{
    switch (source) {
    case Order: return {form.SiparisNo, form.SipKont, "STHAR_SIPNUM", "STRA_SIPKONT"};
    case Waybill: return {form.IrsaliyeNo, form.IrsKont, "IRSALIYE_NO", "STRA_IRSKONT"};
    case Request: return {form.TalepNo, form.TalepKont, "AMBAR_KABULNO", "STRA_IRSKONT"};
    default: return {nullptr, nullptr, "IRSALIYE_NO", "I_YEDEK8"};
    }
}

bool TLineSources::IadedeSaticiSipGetir() const
{
    return GnlPrm->IADETESMIK == 'E' && AltFat < afDepo && IsReturn(GnlFat->Ust.Tipi);
}

TAltFat TLineSources::OrderKind() const
{
    if (!IadedeSaticiSipGetir())
        return form.SipAltFat;
    return form.SipAltFat == afSSip ? afASip : afSSip;
}

TAltFat TLineSources::KindOf(TSource source) const
{
    switch (source) {
    case Order: return OrderKind();
    case Waybill: return form.IrsAltFat;
    case Request: return form.TalepAltFat;
    default: return GoesOut(AltFat) ? afSatTeklif : afAlTeklif;
    }
}

TLineSources::TLink TLineSources::LinkOf(TSource source, const TGnlKalem& line)
{
    switch (source) {
    case Order: return {line.STra_SIPNUM, line.STra_SIPKONT};
    case Waybill: return {line.Irsaliyeno, line.Stra_IrsKont};
    case Request: return {line.Ambarkabulno, line.Stra_IrsKont};
    default: return {line.Irsaliyeno, line.OfferLine()};
    }
}

// An order names the request behind its offer, too, and an invoice the order behind its waybill.
TLineSources::TSource TLineSources::SourceOf(const TGnlKalem& line) const
{
    if (IsOrder(AltFat))
        return line.Irsaliyeno.isEmpty() ? Request : Offer;
    return IsInvoice(AltFat) && GnlPrm->IrsaliyeParcalama == 'E' && !line.Irsaliyeno.isEmpty() ? Waybill : Order;
}

void TLineSources::ShowLine()
{
    const TEditedRow row{*form.KalemQ};
    const bool asStored = !form.LineCodeChanged(row.Text("STOK_KODU"));
    for (const TSource source : {Order, Waybill, Request, Offer}) {
        const TFields fields = FieldsOf(source);
        const QString number = row.Text(fields.numberColumn);        // lines of orders have the second column, too
        const bool isOwn = source == Waybill && !IsInvoice(AltFat);  // or that of an offer
        taken[source] =
            asStored && !isOwn && !number.isEmpty() ? TLink{number, row.Integer(fields.lineColumn)} : TLink();
    }
    sharedBy = PiecesTyped();
    Put(form.IrsKont, taken[Waybill].number.isEmpty() ? QString() : QString::number(taken[Waybill].lineNo));
}

// ---- What is open

TLineSources::TWaiting TLineSources::WaitingOn(TSource source, bool saving) const
{
    const bool inParts = GnlFat->IsFatura() && GnlPrm->IrsaliyeParcalama == 'E';
    TWaiting waiting;
    QSet<int> replaced = GnlFat->FGnlKalemler.SilinenSatirlar;  // rows, by the save
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList()) {
        const bool edited = !saving && line.get() == form.FAktifKalem;
        if ((line->IncKeyNo > 0 && form.LinesAreStored() && !edited)
            || (inParts && !line->Irsaliyeno.isEmpty()))  // its waybill delivered it, and keeps the rest
            continue;
        if (line->IncKeyNo > 0)
            replaced += line->IncKeyNo;
        if (edited)
            continue;
        const TLink link = LinkOf(source, *line);
        if (link.number.isEmpty())
            continue;
        TPieces& pieces = waiting[{link.number, link.lineNo}];
        pieces.goods += line_editor::GoodsOf(*line);
        pieces.freeGoods += FreeGoods(*line);
    }
    if (replaced.isEmpty())
        return waiting;
    const TFields fields = FieldsOf(source);
    TXQuery q;
    q.RecSQL(Sql("Select %3, %4, Sum(Case When L_YEDEK9 = -1 Then STHAR_GCMIK2 -"
                 " Coalesce(KKMALF, 0) Else STHAR_GCMIK + Coalesce(EXPORTMIK, 0) - Coalesce(STHAR_MALFISK, 0) End),"
                 " Sum(Case When L_YEDEK9 = -1 Then KKMALF Else STHAR_MALFISK End) From %5 L"
                 " Where INCKEYNO In %1 And %3 > '' And Not Exists (Select 1 From TBLSTHAR Where"
                 " INCKEYNO = L.IRS_INCKEYNO And STHAR_FTIRSIP In %2) Group By %3, %4",
        SqlPiece{KeyList(replaced)}, QStringList{QChar(AltFatKod[afSPSIrs]), QChar(AltFatKod[afSPAIrs])},
        SqlPiece{fields.numberColumn}, SqlPiece{fields.lineColumn}, SqlPiece{KalemTablosu(AltFat)}));
    for (; !q.Eof(); q.Next()) {
        TPieces& pieces = waiting[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}];
        pieces.goods -= q.Fields(2).AsFloat();
        pieces.freeGoods -= q.Fields(3).AsFloat();
    }
    return waiting;
}

static const TSpecialParam slipsSeeOtherDeliveries{
    "FATURA", "SIPAMBARREHBER", 43543, "Where transfers are counted apart, warehouse slips are offered"};

TSipKalanSorgu TLineSources::QueryOf(TSource source, const QString& number) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool anyCustomer = AltFat == afLokalDepo || SlipKinds.contains(AltFat)
        || IsOrder(AltFat);  // whoever was offered something may order it under another code
    TSipKalanSorgu query{.GnlSipNo = number,
        .StokKod = TEditedRow{*form.KalemQ}.Text("STOK_KODU"),
        .SipAltFat = KindOf(source),
        .HTurControl = !IsOrder(AltFat),  // an offer may be closed once it is ordered
        .BaglantiNo = source == Order || IsOrder(AltFat) ? 0 : header.BaglantiNo,  // else refused by name
        .CariKod = anyCustomer ? TCariKodu() : header.Cari.Kod,
        .Local_Depo = TransferKinds.contains(AltFat) || (SlipKinds.contains(AltFat) && !slipsSeeOtherDeliveries.IsOn()),
        .SipIhrTipKont = source == Order && AltFat >= afDepo};
    if (source != Waybill && AltFat != afDepo && !anyCustomer && GnlPrm->SATIRBAZITESLIMCARI == 'E')
        query.TesCariKod = header.Cari_Kod2.isEmpty() ? QString(header.Cari.Kod) : QString(header.Cari_Kod2);
    return query;
}

std::vector<TLineSources::TOffer> TLineSources::OpenOnOrders(
    TSource source, const TSipKalanSorgu& query, bool tolerance) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool givesBack = source == Order && IadedeSaticiSipGetir();
    const double beyond = tolerance && source == Order && GnlPrm->FAZTESORANKONT && !givesBack
        ? GetFazTesOran(*form.Query2, header.Cari.Kod, query.StokKod, *GnlPrm, header.Tarih) / 100
        : 0;
    const TWaiting waiting = WaitingOn(source, false);
    std::vector<TOffer> offers;
    for (const TSipKalanKalem& line : GnlFat->Sources.SipTesKalMikGetir(query)) {
        TOffer offer{line, line.Acik() + line.Miktar * beyond, line.AcikMalFazlasi() + line.MalFazlasi * beyond};
        if (givesBack)
            offer = {line, line.KalanMiktar - line.SevkKalanMiktar, line.KalanMalFazlasi};
        if (const auto taken = waiting.find({line.FisNo, line.KontNo}); taken != waiting.end()) {
            offer.goods -= taken->second.goods;
            offer.freeGoods -= taken->second.freeGoods;
        }
        offers.push_back(offer);
    }
    return offers;
}

static void AddPieces(TSipKalanListe& lines, const TSipKalanListe& pieces)
{
    for (const TSipKalanKalem& piece : pieces) {
        const auto rest = std::ranges::find_if(lines,
            [&](const TSipKalanKalem& line) { return line.FisNo == piece.FisNo && line.KontNo == piece.KontNo; });
        if (rest == lines.end()) {
            lines.push_back(piece);
            continue;
        }
        rest->Miktar += piece.Miktar;
        rest->MalFazlasi += piece.MalFazlasi;
    }
}

// Waybills know what stored lines of invoices have set aside. The document in the form knows better: what its deleted
// lines held is open again, what its new ones hold is taken, and the line in the editor may have its own piece again.
std::vector<TLineSources::TOffer> TLineSources::OpenOnWaybills(const TSipKalanSorgu& query) const
{
    TSipKalanListe lines = GnlFat->Sources.SipTesKalMikGetir(query);
    AddPieces(lines, GivenUp->OpenAgain(query));
    const TGnlKalem& old = form.FEskiKalem;
    std::vector<TOffer> offers;
    for (const TSipKalanKalem& line : lines) {
        const TLink link{line.FisNo, line.KontNo};
        TOffer& offer = offers.emplace_back(TOffer{line, line.Acik(), line.AcikMalFazlasi()});
        for (const TGnlKalemPtr& other : GnlFat->FGnlKalemler.KlmList())
            if ((other->Irs_Inckeyno <= 0 || other->IncKeyNo <= 0) && other.get() != form.FAktifKalem
                && LinkOf(Waybill, *other) == link) {
                offer.goods -= other->STra_GCMIK;
                offer.freeGoods -= other->STra_MALFISK;
            }
        if (old.IncKeyNo <= 0 || LinkOf(Waybill, old) != link)
            continue;
        offer.goods += old.KoliStok ? old.STra_GCMIK2
                                    : StoredGoods(form, "STHAR_GCMIK - Coalesce(STHAR_MALFISK, 0)", old.STra_GCMIK);
        offer.freeGoods +=
            old.KoliStok ? old.KKMalF : StoredGoods(form, "Coalesce(STHAR_MALFISK, 0)", old.STra_MALFISK);
    }
    return offers;
}

std::vector<TLineSources::TOffer> TLineSources::OpenLines(
    TSource source, const TSipKalanSorgu& query, bool tolerance) const
{
    const bool answers = source == Request && !IsOrder(AltFat);  // whole, by any number of offers
    std::vector<TOffer> offers;
    if (answers)
        for (const TSipKalanKalem& line : GnlFat->Sources.SipTesKalMikGetir(query))
            offers.push_back({line, line.Miktar, line.MalFazlasi});
    else
        offers = source == Waybill ? OpenOnWaybills(query) : OpenOnOrders(source, query, tolerance);
    for (TOffer& offer : offers) {
        offer.goods = std::max(RoundToDecimals(offer.goods, 8), 0.0);
        offer.freeGoods = std::max(RoundToDecimals(offer.freeGoods, 8), 0.0);
    }
    const QString variant = TEditedRow{*form.KalemQ}.Text("YAPKOD");
    std::erase_if(offers, [&](const TOffer& offer) {
        const bool isOther = !variant.isEmpty() && offer.line.YapKod != variant;
        return isOther || (!answers && offer.goods + offer.freeGoods <= 0);
    });
    std::ranges::stable_sort(offers, {}, &TOffer::OnlyFree);  // what is paid goes first
    return offers;
}

std::optional<TLineSources::TOffer> TLineSources::Linked() const
{
    const TSource source = GnlPrm->IrsaliyeParcalama == 'E' && taken[Waybill].lineNo > 0 ? Waybill : Order;
    const TLink& link = taken[source];
    if (link.lineNo <= 0)
        return {};
    TSipKalanSorgu query = QueryOf(source, link.number);
    query.SipKontNo = link.lineNo;
    const std::vector<TOffer> offers = OpenLines(source, query);
    return offers.empty() ? TOffer() : offers.front();
}

double TLineSources::FreeGoodsLeft() const
{
    const std::optional<TOffer> source = Linked();
    return source ? source->freeGoods : std::numeric_limits<double>::infinity();
}

double TLineSources::FreeGoodsUpTo(double wanted, double had) const
{
    return wanted > had ? std::max(had, std::min(wanted, FreeGoodsLeft())) : wanted;
}

// ---- Whether the document may be drawn on. These tell why not.

bool TLineSources::Refuse(TWinControl* field, const QString& why)
{
    if (quiet)
        return false;
    form.Report(why);
    FocusAndSelect(field, true);
    return false;
}

bool TLineSources::CustomerFree(TSource source)
{
    const QString customer = GnlFat->Ust.Cari.Kod;
    return customer.isEmpty() || !IsCariKilitli(*form.Query2, customer, 1, KindOf(source), 0)
        || Refuse(FieldsOf(source).number, customer + ' ' + FormText(1369, 255));
}

bool TLineSources::OrderUsable(const QString& number)
{
    const TUstBilgiler& header = GnlFat->Ust;
    TXQuery& q = *form.Query2;
    if (!CustomerFree(Order))
        return false;
    if (AltFat == afSFat
        && !GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(*GnlPrm, header.FatIrs_No, number, QString()))
        return Refuse(form.SiparisNo, Msg(5883, "Orders of a marketplace need a series for"));
    const bool anyCustomer = AltFat == afLokalDepo || SlipKinds.contains(AltFat);
    if (!GnlFat->Sources.SiparisBul(q, OrderKind(), number, header.Cari.Kod, false, {}, false, anyCustomer, nullptr))
        return Refuse(form.SiparisNo, InvoiceText(WhyNoOrder(OrderKind(), number)));
    const TEditedRow order{q};
    const int contract = order.Integer("BAG_TUTAR");
    if (!IadedeSaticiSipGetir() && !GnlFat->Sources.SiparisKontrol(true, (order.Text("TIPI") + ' ').at(0), !quiet)) {
        if (!quiet)
            FocusAndSelect(form.SiparisNo, true);
        return false;
    }
    if (contract == header.BaglantiNo)
        return true;
    if (!quiet)
        Unlink(Order);
    return Refuse(form.SiparisNo, Msg(2014, "The order line belongs to another contract."));
}

bool TLineSources::WaybillUsable(const QString& number)
{
    if (!CustomerFree(Waybill))
        return false;
    if (!GivenUp->WaitFrom(number)
        && !GnlFat->Sources.SiparisBul(
            *form.Query2, form.IrsAltFat, number, GnlFat->Ust.Cari.Kod, true, {}, false, false, nullptr))
        return Refuse(form.IrsaliyeNo, Msg(2155, "There is no such waybill."));
    if (form.IrsAltFat != afSIrs)
        return true;
    if (const int unsent = UnsentMessage(number, GnlFat->Prm))  // told, and taken all the same
        Refuse(form.IrsaliyeNo, InvoiceText(unsent));
    return true;
}

bool TLineSources::RequestUsable(const QString& number)
{
    return GnlFat->Sources.TalepBul(*form.Query2, form.TalepAltFat, number, GnlFat->Ust.Cari.Kod, false)
        || Refuse(form.TalepNo, FormText(140, 40));
}

bool TLineSources::Usable(TSource source, const QString& number)
{
    return source == Order ? OrderUsable(number) : source == Waybill ? WaybillUsable(number) : RequestUsable(number);
}

// ---- Typing

// The general discount that was agreed there. The line has that of the document from now on.
void TLineSources::LeaveDiscountOfSource()
{
    TGnlKalem& line = form.FGnlKalem;
    line.KalemGenIskOran = line.KalemDetay.GenIskOran = {};
}

void TLineSources::Unlink(TSource source)
{
    const TEditedRow row{*form.KalemQ};
    const TFields fields = FieldsOf(source);
    LeaveFree();
    row.Set(fields.numberColumn, QString());
    row.Set(fields.lineColumn, 0);
    if (source == Waybill && taken[Waybill].lineNo > 0) {  // the order came with the waybill
        Put(form.IrsKont, QString());
        Unlink(Order);
    }
    taken[source] = {};
    if (!line_editor::ReturnsInvoice(form))  // goods that come back have that of their invoice
        LeaveDiscountOfSource();
    TakeWithheldShare(source, {});
    if (source != Order)
        return;
    if (AltFat < afDepo)
        row.Set("I_YEDEK8", 0);
    LockOrderedPrices(false);
}

void TLineSources::ListLineNumbers(TSource source, const std::vector<TOffer>& offers)
{
    TComboBox* list = FieldsOf(source).lineNo;
    if (!list)
        return;
    list->Items.Clear();
    for (const TOffer& offer : offers)
        list->Items.Add(QString::number(offer.line.KontNo));
    list->SetItemIndex(0);
    TEditedRow{*form.KalemQ}.Set(FieldsOf(source).lineColumn, offers.front().line.KontNo);
}

void TLineSources::LeaveWithoutNumber(TSource source)
{
    GivenUp->Forget(source, taken[source]);
    if (taken[source].lineNo > 0)
        Unlink(source);
}

// The open lines of that document: only the first where the company doesn't let its users choose among them.
std::vector<TLineSources::TOffer> TLineSources::LinesToChoose(TSource source, const QString& number) const
{
    const TSipKalanSorgu query = QueryOf(source, number);
    std::vector<TOffer> offers = OpenLines(source, query);
    if (offers.empty() && source == Order && GnlPrm->FAZTESORANKONT)
        offers = OpenLines(source, query, true);
    const bool chooses = source == Request || (source == Order ? GnlPrm->SIPKN : GnlPrm->IRSKN) == 'E';
    if (!chooses && !offers.empty())
        offers.resize(1);
    return offers;
}

// With the line before, and nobody has typed over it.
bool TLineSources::IsProposed(TSource source, const QString& number) const
{
    const auto* field = dynamic_cast<const TTextControl*>(FieldsOf(source).number);
    return source != Waybill && number == (source == Request ? form.FTalepNo : form.FSipNo) && field
        && !field->Modified;
}

// Whoever goes back from a number that he has typed takes its line over, too: the fields that he types into next may
// lie before this one. Only what is wrong with it waits until he goes on.
void TLineSources::LeaveNumber(TSource source)
{
    const TFields fields = FieldsOf(source);
    if (form.KalemQ->State() < dsEdit || form.FGnlKalem.STra_KOD.isEmpty()
        || (source == Order && !TextOf(form.IrsaliyeNo).isEmpty()))
        return;
    if (TextOf(fields.number).isEmpty())
        return LeaveWithoutNumber(source);
    const QString number = PadLeftChar(InSeries(KindOf(source), TextOf(fields.number), GnlFat->Ust.Cari.Kod), 15, '0');
    const QScopedValueRollback heard(quiet, !form.ControlOrderCheck(fields.number));
    TEditedRow{*form.KalemQ}.Set(fields.numberColumn, number);
    const bool isTaken = taken[source].number == number && taken[source].lineNo > 0;
    if (isTaken || !Usable(source, number))
        return;
    const std::vector<TOffer> offers = LinesToChoose(source, number);
    if (!offers.empty()) {
        ListLineNumbers(source, offers);
        if (offers.size() == 1 || !fields.lineNo || form.ActiveControl() != fields.lineNo)  // else when that is left
            TakeOver(source, offers.front());
    } else if (IsProposed(source, number))  // these goods are not of it
        Unlink(source);
    else
        Refuse(fields.number,
            source == Request ? FormText(141, 40) : Msg(1795, "The document has no open line of this stock."));
}

void TLineSources::TakeProposed()
{
    const TEditedRow row{*form.KalemQ};
    for (const TSource source : {Order, Request})
        if (const TFields fields = FieldsOf(source);
            row.IsNew() && taken[source].lineNo == 0 && fields.number && fields.number->Visible())
            LeaveNumber(source);
    if (form.LineCodeChanged(row.Text("STOK_KODU"))
        && std::ranges::none_of(taken, [](const TLink& link) { return link.lineNo > 0; }))
        GivenUp->Take();
}

bool TLineSources::StayWithSource(const TGnlKalem& before)
{
    const TSource source = NamesItsSource(AltFat, before.Irsaliyeno) ? Waybill : Order;
    const QString number = source == Waybill ? before.Irsaliyeno : before.STra_SIPNUM;
    if (number.isEmpty() || IsOrder(AltFat) || GnlFat->IsTalepTeklif())
        return false;
    const QScopedValueRollback heard(quiet, true);
    form.QuantityTyped = form.Line->Goods();
    if (Usable(source, number))
        for (const TOffer& offer : OpenLines(source, QueryOf(source, number)))
            if (offer.goods >= form.QuantityTyped) {
                ListLineNumbers(source, {offer});
                return TakeOver(source, offer);
            }
    Unlink(source);
    return false;
}

void TLineSources::LeaveLineNumber(TSource source)
{
    const TFields fields = FieldsOf(source);
    const TLink wanted{TextOf(fields.number), TextOf(fields.lineNo).toInt()};
    if (form.KalemQ->State() < dsEdit || wanted.number.isEmpty() || wanted == taken[source]
        || (source == Order && !TextOf(form.IrsaliyeNo).isEmpty()))
        return;
    const QScopedValueRollback heard(quiet, !form.ControlOrderCheck(fields.lineNo));  // back, as from its document
    TSipKalanSorgu query = QueryOf(source, wanted.number);
    query.SipKontNo = std::max(wanted.lineNo, 0);
    query.PlasKod = GnlFat->Ust.Pla_Kodu;
    const std::vector<TOffer> offers = OpenLines(source, query);
    if (offers.empty() || !TakeOver(source, offers.front()))
        Refuse(fields.lineNo,
            source == Waybill ? Msg(2329, "The waybill has no such open line.")
                              : Msg(1796, "The document has no such open line."));
}

// ---- Picking

void TLineSources::Pick(TSource source)
{
    const TFields fields = FieldsOf(source);
    if (form.KalemQ->State() < dsEdit || form.FGnlKalem.STra_KOD.isEmpty())
        return FocusAndSelect(form.Kod, true);
    std::vector<TOffer> offers = OpenLines(source, QueryOf(source, {}), true);
    if (source == Order && OrderKind() == afSSip)  // orders of a marketplace need a series of internet sales
        std::erase_if(offers, [&](const TOffer& offer) {
            return !GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(
                *GnlPrm, GnlFat->Ust.FatIrs_No, offer.line.FisNo, QString());
        });
    const bool otherContract = source == Order
        && std::erase_if(offers, [&](const TOffer& offer) { return offer.line.BaglantiNo != GnlFat->Ust.BaglantiNo; });
    if (offers.empty()) {
        Refuse(fields.number,
            source == Request ? FormText(140, 40)
                              : FormText(source == Waybill ? 2155
                                      : otherContract      ? 2014
                                                           : 1783));
        return;
    }
    std::vector<std::unique_ptr<TSipRehSatir>> rows;
    for (const auto& [line, goods, freeGoods] : offers)
        rows.push_back(std::make_unique<TSipRehSatir>(TSipRehSatir{.FisNo = line.FisNo,
            .KontNo = line.KontNo,
            .Tarih = line.Tarih,
            .TeslimTarihi = line.TeslimTarihi,
            .Siparis = line.Miktar,
            .Teslim = line.KalanMiktar,
            .Kalan = goods,
            .KalanMalFazlasi = freeGoods,
            .BirimFiyat = line.BirimFiyat,
            .DepoKodu = line.DepoKodu,
            .IncKeyNo = line.IncKeyNo,
            .YapKod = line.YapKod,
            .YapAcik = line.YapAcik,
            .MalFazlasi = line.MalFazlasi,
            .TeslimMalFazlasi = line.KalanMalFazlasi,
            .SipTuru = line.SipTuru > ' ' ? QString(line.SipTuru) : QString(),
            .BaglantiNo = line.BaglantiNo,
            .ProjeKodu = line.ProjeKodu,
            .Sira = line.Sira}));
    const QString stock = form.FGnlKalem.STra_KOD;
    auto* dialog = TForm::New<TSipRehFrm>(&form, *GnlFat, QueryOf(source, {}).SipAltFat,
        source == Order && IadedeSaticiSipGetir(), stock, std::move(rows));
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* window) { window->Free(); });
    const TSipRehSatir* row = dialog->ShowModal() == mrOk ? dialog->Secilen() : nullptr;
    if (!row)
        return;
    const TOffer chosen = *std::ranges::find(
        offers, row->IncKeyNo, [](const TOffer& offer) { return offer.line.IncKeyNo; });
    if ((source == Order && !OrderUsable(chosen.line.FisNo))
        || (source == Waybill && !WaybillUsable(chosen.line.FisNo)))
        return;
    ListLineNumbers(source, {chosen});
    if (TakeOver(source, chosen))
        FocusAndSelect(form.Miktar, true);
}
