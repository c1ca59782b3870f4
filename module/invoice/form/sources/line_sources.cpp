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

// Connects the fields and picker buttons for orders, waybills and requests to the search for an
// open source line. A typed document number is completed, checked and looked up; a typed line
// number is looked up directly; a picker shows what is open and has the document of the chosen row
// checked, except for requests. These paths meet in TakeOver. They share taken, the links that the
// edited line holds by TSource: ShowLine fills it from the row and Unlink clears it, so ShowLine
// has to run before the exit handlers compare a field with it.
TLineSources::TLineSources(TGnlFatFrm& entry)
    : TFormPart(entry), GivenUp(new TGivenUpGoods(entry)), Orders(new TUnnamedOrders(entry))
{
    // The buttons are looked up by component name at run time, so one that is renamed on the form
    // has to be renamed here, too.
    const auto picker = [&](const char* name) { return static_cast<TRehberBtn*>(form.FindComponent(name)); };
    form.SiparisNo->OnExit = Method(this, &TLineSources::SiparisNoExit);
    form.IrsaliyeNo->OnExit = Method(this, &TLineSources::IrsaliyeNoExit);
    form.IrsaliyeNo->MaxLength = OfficialNumberLength;
    // A text shorter than an official number stays as typed. One of full length goes to
    // WholeDocumentNumber, with a callback that tells whether such a waybill exists for the
    // customer of this document.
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

// Columns are shared: waybills and offers both keep their number in IRSALIYE_NO, waybills and
// requests both keep their line in STRA_IRSKONT. What such a column means depends on the kind of
// document. An offer has no fields on the form, so its null pointers have to be tested before use.
TLineSources::TFields TLineSources::FieldsOf(TSource source) const
{
    switch (source) {
    case Order: return {form.SiparisNo, form.SipKont, "STHAR_SIPNUM", "STRA_SIPKONT"};
    case Waybill: return {form.IrsaliyeNo, form.IrsKont, "IRSALIYE_NO", "STRA_IRSKONT"};
    case Request: return {form.TalepNo, form.TalepKont, "AMBAR_KABULNO", "STRA_IRSKONT"};
    default: return {nullptr, nullptr, "IRSALIYE_NO", "I_YEDEK8"};
    }
}

// OrderKind and OpenOnOrders both follow this answer, so that the orders that are searched and the
// quantities that are counted belong to the same side.
bool TLineSources::IadedeSaticiSipGetir() const
{
    return GnlPrm->IADETESMIK == 'E' && AltFat < afDepo && IsReturn(GnlFat->Ust.Tipi);
}

// For such a return the side is turned round: afSSip becomes afASip, and whatever else the form
// has set becomes afSSip.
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

// Reads from a line in memory what FieldsOf names as columns of its row. The two have to agree, or
// goods that TakenBy counts from lines and goods that GiveBack reads from the table would be
// booked to different links.
TLineSources::TLink TLineSources::LinkOf(TSource source, const TGnlKalem& line)
{
    switch (source) {
    case Order: return {line.STra_SIPNUM, line.STra_SIPKONT};
    case Waybill: return {line.Irsaliyeno, line.Stra_IrsKont};
    case Request: return {line.Ambarkabulno, line.Stra_IrsKont};
    default: return {line.Irsaliyeno, line.OfferLine()};
    }
}

// An order names the request of its offer, too, and an invoice the order of its waybill.
TLineSources::TSource TLineSources::SourceOf(const TGnlKalem& line) const
{
    // In an order Irsaliyeno holds the number of the offer, so a line that names both an offer and
    // a request counts as taken from the offer.
    if (IsOrder(AltFat))
        return line.Irsaliyeno.isEmpty() ? Request : Offer;
    // An invoice line that has both numbers counts as taken from the waybill, not from the order.
    return IsInvoice(AltFat) && !line.Irsaliyeno.isEmpty() ? Waybill : Order;
}

void TLineSources::ShowLine()
{
    const TEditedRow row{*form.KalemQ};
    // A link belongs to the stock that it was made for. Once the stock code has changed, all four
    // entries are left empty and a source has to be found anew.
    const bool asStored = !form.LineCodeChanged(row.Text("STOK_KODU"));
    for (const TSource source : {Order, Waybill, Request, Offer}) {
        const TFields fields = FieldsOf(source);
        const QString number = row.Text(fields.numberColumn);        // lines of orders have the second column, too
        const bool isOwn = source == Waybill && !IsInvoice(AltFat);  // or that of an offer
        taken[source] =
            asStored && !isOwn && !number.isEmpty() ? TLink{number, row.Integer(fields.lineColumn)} : TLink();
    }
    // What a source had left is learnt when its line is taken, not from the row. With zero goods
    // here FreeGoodsOfRest gives no answer.
    rest = {};
    piecesPerPaid = PiecesPerPaidNow();
    Put(form.IrsKont, taken[Waybill].number.isEmpty() ? QString() : QString::number(taken[Waybill].lineNo));
}

// ---- Whether its lines may be taken

bool TLineSources::Refuse(TWinControl* field, const QString& why)
{
    // The fixed false lets a caller report, move the cursor back and return in one statement.
    form.Report(why);
    FocusAndSelect(field, true);
    return false;
}

// Gives the first reason that applies, or an empty text. SiparisBul leaves the order that it found
// in Query2, and contract and type are read from there, so Query2 must not be used for anything
// else in between.
TLineSources::TWhyNot TLineSources::WhyNotOrder(const QString& number) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    TXQuery& q = *form.Query2;
    if (AltFat == afSFat
        && !GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(*GnlPrm, header.FatIrs_No, number, QString()))
        return {Msg(5883, "Orders of a marketplace need a series for")};
    const bool anyCustomer = AltFat == afLokalDepo || SlipKinds.contains(AltFat);
    if (!GnlFat->Sources.SiparisBul(q, OrderKind(), number, header.Cari.Kod, false, {}, false, anyCustomer, nullptr))
        return {InvoiceText(WhyNoOrder(OrderKind(), number))};
    const TEditedRow order{q};
    const int contract = order.Integer("BAG_TUTAR");
    // The type isn't compared where a return gives back an order. The added blank gives at(0) a
    // character to read when TIPI is empty.
    if (!IadedeSaticiSipGetir())
        if (const QString why = GnlFat->Sources.WhyNotOfType((order.Text("TIPI") + ' ').at(0)); !why.isEmpty())
            return {why};
    // Contracts have to be equal: an order with 0 is refused in a document with contract 7, and
    // the reverse. The flag makes MayTakeFrom unlink the order, too.
    if (contract != header.BaglantiNo)
        return {Msg(2014, "The order line belongs to another contract."), true};
    return {};
}

TLineSources::TWhyNot TLineSources::WhyNotWaybill(const QString& number) const
{
    // GivenUp is asked first, and where it says yes the search is skipped. OpenOnWaybills later
    // adds the pieces that GivenUp has open again.
    const bool isThere = GivenUp->WaitFrom(number)
        || GnlFat->Sources.SiparisBul(
            *form.Query2, form.IrsAltFat, number, GnlFat->Ust.Cari.Kod, true, {}, false, false, nullptr);
    return {isThere ? QString() : Msg(2155, "There is no such waybill.")};
}

TLineSources::TWhyNot TLineSources::WhyNotRequest(const QString& number) const
{
    const bool isThere = GnlFat->Sources.TalepBul(*form.Query2, form.TalepAltFat, number, GnlFat->Ust.Cari.Kod, false);
    return {isThere ? QString() : FormText(140, 40)};
}

TLineSources::TWhyNot TLineSources::WhyNot(TSource source, const QString& number) const
{
    // Requests skip the test for a locked customer. For orders and waybills it comes before the
    // search, and an empty customer code passes it.
    if (source == Request)
        return WhyNotRequest(number);
    if (const QString customer = GnlFat->Ust.Cari.Kod;
        !customer.isEmpty() && IsCariKilitli(*form.Query2, customer, 1, KindOf(source), 0))
        return {customer + ' ' + FormText(1369, 255)};
    return source == Order ? WhyNotOrder(number) : WhyNotWaybill(number);
}

// Unlike IsUsable, this one speaks to the user and may change the line: an order of another
// contract is unlinked before the message appears. After any other reason the line keeps the link
// that it had.
bool TLineSources::MayTakeFrom(TSource source, const QString& number)
{
    TWinControl* field = FieldsOf(source).number;
    if (const TWhyNot whyNot = WhyNot(source, number); !whyNot.text.isEmpty()) {
        if (whyNot.isOtherContract)
            Unlink(source);
        return Refuse(field, whyNot.text);
    }
    // Asked for afSIrs waybills alone, and 0 means that there is nothing to tell. The false from
    // Refuse is dropped, so the answer is still true, though the cursor was sent back to the
    // number.
    const int unsent = source == Waybill && form.IrsAltFat == afSIrs ? UnsentMessage(number, GnlFat->Prm) : 0;
    if (unsent)  // told, and taken all the same
        Refuse(field, InvoiceText(unsent));
    return true;
}

// ---- Typing

// The general discount that was agreed there. The line has that of the document from now on.
void TLineSources::LeaveDiscountOfSource()
{
    // The rate stands in two places of the line, and both have to be emptied together.
    TGnlKalem& line = form.FGnlKalem;
    line.KalemGenIskOran = line.KalemDetay.GenIskOran = {};
}

void TLineSources::Unlink(TSource source)
{
    const TEditedRow row{*form.KalemQ};
    const TFields fields = FieldsOf(source);
    // Gets the old links while they are still there, so it has to come before taken is cleared
    // below.
    SellFreeGoodsOf(taken);
    row.Set(fields.numberColumn, QString());
    row.Set(fields.lineColumn, 0);
    // The inner call runs while taken still names the waybill. It goes one level deep, since an
    // order doesn't meet this condition.
    if (source == Waybill && taken[Waybill].lineNo > 0) {  // the order came with the waybill
        Put(form.IrsKont, QString());
        Unlink(Order);
    }
    taken[source] = {};
    rest = {};
    if (!line_editor::ReturnsInvoice(form))  // goods that come back have that of their invoice
        LeaveDiscountOfSource();
    TakeWithheldShare(source, {});
    if (source != Order)
        return;
    // I_YEDEK8 is the line column of offers in FieldsOf, so for kinds before afDepo the offer's
    // line number goes with the order.
    if (AltFat < afDepo)
        row.Set("I_YEDEK8", 0);
    LockOrderedPrices(false);
}

void TLineSources::ListLineNumbers(TSource source, const std::vector<TOpenLine>& openLines)
{
    TComboBox* list = FieldsOf(source).lineNo;
    if (!list)
        return;
    list->Items.Clear();
    for (const TOpenLine& openLine : openLines)
        list->Items.Add(QString::number(openLine.line.KontNo));
    list->SetItemIndex(0);
    TEditedRow{*form.KalemQ}.Set(FieldsOf(source).lineColumn, openLines.front().line.KontNo);
}

void TLineSources::LeaveWithoutNumber(TSource source)
{
    // Comes before the test for a link, so GivenUp hears of the emptied field even if no line was
    // taken.
    GivenUp->Forget(source, taken[source]);
    if (taken[source].lineNo <= 0)
        return;
    // AgreedWith goes by the link, so the agreed terms are read before Unlink clears it.
    // TakeOwnTerms needs them afterwards.
    const std::optional<TGnlKalem> agreed = AgreedWith(source);
    Unlink(source);
    if (agreed)
        TakeOwnTerms(*agreed);
}

// The open lines of that document: only the first where the company doesn't let its users choose among them.
std::vector<TLineSources::TOpenLine> TLineSources::LinesToChoose(TSource source, const QString& number) const
{
    const TSipKalanSorgu query = QueryOf(source, number);
    std::vector<TOpenLine> openLines = OpenLines(source, query);
    // The second search, with tolerance, runs if nothing is open without it. With 100 ordered, 100
    // delivered and 5 percent allowed, it finds 5 that may still be taken.
    if (openLines.empty() && source == Order && GnlPrm->FAZTESORANKONT)
        openLines = OpenLines(source, query, true);
    // Requests may be chosen from without a parameter. For the others one line is kept, and since
    // OpenLines puts lines with paid goods first, it is such a line if there is one.
    const bool chooses = source == Request || (source == Order ? GnlPrm->SIPKN : GnlPrm->IRSKN) == 'E';
    if (!chooses && !openLines.empty())
        openLines.resize(1);
    return openLines;
}

// With the line before, and nobody has typed over it.
bool TLineSources::IsProposed(TSource source, const QString& number) const
{
    // The field must still hold the number that the form remembers, and Modified must be unset.
    // LeaveNumber drops such a number without a message if it doesn't fit, but reports one that
    // was typed.
    const auto* field = dynamic_cast<const TTextControl*>(FieldsOf(source).number);
    return source != Waybill && number == (source == Request ? form.FTalepNo : form.FSipNo) && field
        && !field->Modified;
}

// Whoever goes back from a number that he has typed takes its line over, too: the fields that he types into next may
// lie before this one. Only what is wrong with it waits until he goes on.
void TLineSources::LeaveNumber(TSource source)
{
    const TFields fields = FieldsOf(source);
    // An order number is passed over while the waybill field is filled, because the order then
    // comes with the waybill.
    if (form.KalemQ->State() < dsEdit || form.FGnlKalem.STra_KOD.isEmpty()
        || (source == Order && !TextOf(form.IrsaliyeNo).isEmpty()))
        return;
    if (TextOf(fields.number).isEmpty())
        return LeaveWithoutNumber(source);
    // Numbers are filled up with zeros to 15 characters: if InSeries leaves 123 as it is, the row
    // gets 000000000000123.
    const QString number = PadLeftChar(InSeries(KindOf(source), TextOf(fields.number), GnlFat->Ust.Cari.Kod), 15, '0');
    const bool goesOn = form.ControlOrderCheck(fields.number);
    TEditedRow{*form.KalemQ}.Set(fields.numberColumn, number);
    const bool isTaken = taken[source].number == number && taken[source].lineNo > 0;
    // Whoever goes back gets the quiet test, which neither shows a message nor unlinks the order.
    if (isTaken || !(goesOn ? MayTakeFrom(source, number) : IsUsable(source, number)))
        return;
    const std::vector<TOpenLine> openLines = LinesToChoose(source, number);
    if (!openLines.empty()) {
        ListLineNumbers(source, openLines);
        // With several open lines and the cursor already in the list of line numbers, the takeover
        // waits for LeaveLineNumber, when the user has chosen. Otherwise the first line is taken.
        if (openLines.size() == 1 || !fields.lineNo || form.ActiveControl() != fields.lineNo)  // else when that is left
            TakeOver(source, openLines.front());
    } else if (IsProposed(source, number))  // these goods are not of it
        Unlink(source);
    else if (goesOn)
        Refuse(fields.number,
            source == Request ? FormText(141, 40) : Msg(1795, "The document has no open line of this stock."));
}

void TLineSources::TakeProposed()
{
    const TEditedRow row{*form.KalemQ};
    // The order is tried before the request. Stored rows, sources that are already linked and
    // hidden fields are passed over.
    for (const TSource source : {Order, Request})
        if (const TFields fields = FieldsOf(source);
            row.IsNew() && taken[source].lineNo == 0 && fields.number && fields.number->Visible())
            LeaveNumber(source);
    // Comes after the loop because a proposed number that was just taken goes before given-up
    // goods: these are tried if the stock has changed and all links are still empty.
    if (form.LineCodeChanged(row.Text("STOK_KODU"))
        && std::ranges::none_of(taken, [](const TLink& link) { return link.lineNo > 0; }))
        GivenUp->Take();
}

// Looks in the same document for a line that covers the whole quantity. With 10 typed and open
// lines of 6 and 12, the 6 is passed over and the 12 is taken. If none is large enough, the link
// is removed; the early return leaves it as it was.
bool TLineSources::StayWithSource(const TGnlKalem& before)
{
    const TSource source = NamesItsSource(AltFat, before.Irsaliyeno) ? Waybill : Order;
    const QString number = source == Waybill ? before.Irsaliyeno : before.STra_SIPNUM;
    if (number.isEmpty() || IsOrder(AltFat) || GnlFat->IsTalepTeklif())
        return false;
    // The search below reads stock and variant from the row, so the row has to hold the new ones
    // by now.
    form.QuantityTyped = form.Line->Goods();
    if (IsUsable(source, number))
        for (const TOpenLine& openLine : OpenLines(source, QueryOf(source, number)))
            if (openLine.goods >= form.QuantityTyped) {
                ListLineNumbers(source, {openLine});
                return TakeOver(source, openLine);
            }
    Unlink(source);
    return false;
}

void TLineSources::LeaveLineNumber(TSource source)
{
    const TFields fields = FieldsOf(source);
    // A text that isn't a number becomes 0 through toInt. If number and line equal the pair in
    // taken, the method ends below without a search.
    const TLink wanted{TextOf(fields.number), TextOf(fields.lineNo).toInt()};
    if (form.KalemQ->State() < dsEdit || wanted.number.isEmpty() || wanted == taken[source]
        || (source == Order && !TextOf(form.IrsaliyeNo).isEmpty()))
        return;
    const bool goesOn = form.ControlOrderCheck(fields.lineNo);  // else he hears nothing, as of its document
    TSipKalanSorgu query = QueryOf(source, wanted.number);
    // Narrows the search to one line; a negative entry is searched as 0.
    query.SipKontNo = std::max(wanted.lineNo, 0);
    query.PlasKod = GnlFat->Ust.Pla_Kodu;
    const std::vector<TOpenLine> openLines = OpenLines(source, query);
    // TakeOver can still answer false for a line that the search has found, so both have to
    // succeed, or the user is told.
    const bool isTaken = !openLines.empty() && TakeOver(source, openLines.front());
    if (!isTaken && goesOn)
        Refuse(fields.lineNo,
            source == Waybill ? Msg(2329, "The waybill has no such open line.")
                              : Msg(1796, "The document has no such open line."));
}

// ---- Picking

static TSipRehSatir PickerRowOf(const TSipKalanKalem& line, double goods, double freeGoods)
{
    // Kalan and KalanMalFazlasi show what this document may still take, as OpenLines has counted
    // it, while Siparis and Teslim are the source's own figures.
    return {.FisNo = line.FisNo,
        .KontNo = line.KontNo,
        .Tarih = line.Tarih,
        .TeslimTarihi = line.TeslimTarihi,
        .Siparis = line.Miktar,
        .Teslim = line.Delivered(),
        .Kalan = goods,
        .KalanMalFazlasi = freeGoods,
        .BirimFiyat = line.BirimFiyat,
        .DepoKodu = line.DepoKodu,
        .IncKeyNo = line.IncKeyNo,
        .YapKod = line.YapKod,
        .YapAcik = line.YapAcik,
        .MalFazlasi = line.MalFazlasi,
        .TeslimMalFazlasi = line.DeliveredFree(),
        .SipTuru = line.SipTuru > ' ' ? QString(line.SipTuru) : QString(),
        .BaglantiNo = line.BaglantiNo,
        .ProjeKodu = line.ProjeKodu,
        .Sira = line.Sira};
}

// By the user. None: he has closed the window.
std::optional<TLineSources::TOpenLine> TLineSources::Chosen(TSource source, const std::vector<TOpenLine>& openLines)
{
    std::vector<std::unique_ptr<TSipRehSatir>> rows;
    for (const auto& [line, goods, freeGoods] : openLines)
        rows.push_back(std::make_unique<TSipRehSatir>(PickerRowOf(line, goods, freeGoods)));
    const QString stock = form.FGnlKalem.STra_KOD;
    auto* dialog = TForm::New<TSipRehFrm>(&form, *GnlFat, QueryOf(source, {}).SipAltFat,
        source == Order && IadedeSaticiSipGetir(), stock, std::move(rows));
    // The window is released through Free, on every way out. The chosen row is read before that
    // happens, and what is returned is a copy from openLines.
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* window) { window->Free(); });
    const TSipRehSatir* row = dialog->ShowModal() == mrOk ? dialog->Secilen() : nullptr;
    if (!row)
        return {};
    // Each row was made from one of openLines, so its IncKeyNo is found there as long as the
    // dialog returns one of the rows that it was given.
    return *std::ranges::find(
        openLines, row->IncKeyNo, [](const TOpenLine& openLine) { return openLine.line.IncKeyNo; });
}

void TLineSources::Pick(TSource source)
{
    TWinControl* field = FieldsOf(source).number;
    // Without a stock there is nothing to search by, so the cursor goes to the stock code instead.
    if (form.KalemQ->State() < dsEdit || form.FGnlKalem.STra_KOD.isEmpty())
        return FocusAndSelect(form.Kod, true);
    // Unlike LinesToChoose, the picker counts the tolerance from the start.
    std::vector<TOpenLine> openLines = OpenLines(source, QueryOf(source, {}), true);
    if (source == Order && OrderKind() == afSSip)  // orders of a marketplace need a series of internet sales
        std::erase_if(openLines, [&](const TOpenLine& openLine) {
            return !GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(
                *GnlPrm, GnlFat->Ust.FatIrs_No, openLine.line.FisNo, QString());
        });
    // The number of erased lines serves as the flag. It lets the message below name the contract
    // as the reason when this step has emptied the list.
    const bool hasOtherContract = source == Order && std::erase_if(openLines, [&](const TOpenLine& openLine) {
        return openLine.line.BaglantiNo != GnlFat->Ust.BaglantiNo;
    });
    if (openLines.empty()) {
        Refuse(field,
            source == Request       ? FormText(140, 40)
                : source == Waybill ? Msg(2155, "There is no such waybill.")
                : hasOtherContract  ? Msg(2014, "The order line belongs to another contract.")
                                    : FormText(1783));
        return;
    }
    const std::optional<TOpenLine> chosen = Chosen(source, openLines);
    // Orders and waybills get the same checks as a typed number. A request is taken as picked,
    // since the list already comes from the customer's search.
    if (!chosen || (source != Request && !MayTakeFrom(source, chosen->line.FisNo)))
        return;
    ListLineNumbers(source, {*chosen});
    if (TakeOver(source, *chosen))
        FocusAndSelect(form.Miktar, true);
}
