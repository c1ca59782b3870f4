// The lines of the dispatch order: what their editor and their grid have beyond those of a loading order.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/dialogs/quick_delete_form.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/dispatch_form.h"
#include "module/invoice/document/module_settings.h"
#include "platform/ui/questions.h"

// Shows the lines of the document in a grid, fills the editor from the current line and checks
// what was typed before it is accepted. SetUpLines prepares the boxes and columns once, according
// to the settings. After that ShowLine and ShowDetails carry data from Kalem and Source to the
// screen, and TakeLine carries it back. Belge holds the accepted lines, Kalem the one being
// edited, and Source the open order line it comes from, which may be absent. TakeLine relies on
// its order of checks, because the risk check at the end needs a source, a customer and a
// quantity.
GRID_FIELDS(TDispatchGridLine, GRID_FIELD(SIRA, .msg = 1928, .width = 48), GRID_FIELD(SIPNO, .msg = 1621, .width = 140),
    GRID_FIELD(SIPKONT, .msg = 996, .width = 54), GRID_FIELD(STOKKODU, .msg = 500, .width = 96),
    GRID_FIELD(StokAdi, .msg = 1575, .width = 150), GRID_FIELD(TESCARI, .msg = 2589, .width = 100),
    GRID_FIELD(TesTar, .msg = 519, .width = 108), GRID_FIELD(F_YEDEK1, .msg = 3135, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Kullanilabilir, .msg = 1626, .width = 130, .nds = ndstMiktar),
    GRID_FIELD(MIKTAR, .msg = 501, .width = 84, .nds = ndstMiktar),
    GRID_FIELD(MALFISK, .msg = 3136, .width = 96, .nds = ndstMiktar), GRID_FIELD(TesCariAdi, .msg = 1122, .width = 180),
    GRID_FIELD(YAPKOD, .msg = 3129, .width = 140), GRID_FIELD(YapAcik, .msg = 3130, .width = 180),
    GRID_FIELD(Nakliye, .msg = 2171, .width = 110), GRID_FIELD(TeslimYeri, .msg = 2172, .width = 110),
    GRID_FIELD(KosulKodu, .msg = 1907, .width = 100), GRID_FIELD(ACIK1, .msg = 731, .width = 160))

static QString DeliveryCustomerTable()
{
    // IsTeslimCariGosterme writes the name of the table into its argument, and that name is what
    // counts here. It goes into the picker as well as into the query below, so both look in the
    // same place.
    QString table;
    IsTeslimCariGosterme(table);
    return table;
}

// An order without a delivery customer goes to its own customer, who is not among them where they stand apart.
static std::optional<QString> DeliveryCustomerName(const QString& code)
{
    TXQuery q;
    // The table of delivery customers is asked first, so its name wins when a code stands in both.
    // No value comes back when neither table has the code.
    for (const QString& table : {DeliveryCustomerTable(), QString("CASABIT")})
        if (q.RecSQL(Sql("Select CARI_ISIM From %1 Where CARI_KOD = %2", SqlPiece{table}, code)))
            return q.Fields(0).AsString();
    return std::nullopt;
}

// Read in two places that belong together: SetUpLines shows the unit box by it, and EditorFactor
// converts by it.
static const TSpecialParam dispatchInOrderedUnit{
    "SEVKYUKLEME", "CEVRIMYAP", 44319, "Dispatches take quantities in the unit of the order."};

void TfrmSevk::SetUpLines()
{
    const bool variants = NeededSession().Company().EsnekYap;
    // The position in the box is the value stored in the line, so the order of the entries must
    // match the wording in ShowLines: 0 is the company, 1 is the customer for the carrier and the
    // warehouse for the place.
    for (const auto& [box, second] : {std::pair{ncNakliyeSekli.get(), 1447}, {ncTesYeri.get(), 668}}) {
        box->SetStyle(csDropDownList);
        box->Items.Add(Msg(2793, "Company"));
        box->Items.Add(InvoiceText(second));
    }
    dbTesCari->SetCharCase(ecUpperCase);
    // The button is found by the name given as .button of dbTesCari in the header. The cast checks
    // nothing, so the two names must be changed together.
    static_cast<TRehberBtn*>(FindComponent("rhbrTesCari"))->LUTableName = DeliveryCustomerTable();
    ShowField(*cmbOlcuBr, dispatchInOrderedUnit.IsOn());
    ShowField(*neYapKod, variants);
    xgKalem->BindToList(gridLines);
    OfferColumns(*xgKalem, {"YAPKOD", "YapAcik"}, variants);
    OfferColumns(*xgKalem, {"F_YEDEK1", "Kullanilabilir"}, IsStoktanAyirmaSevkte());
    OfferColumns(*xgKalem, {"KosulKodu"}, Belge.Prm.Kosul_Uygula == 'E');
}

// The grid rows are copies, so a change to one of them does not reach Belge; after a change to the
// document this has to run again.
void TfrmSevk::ShowLines()
{
    long double quantity = 0;
    gridLines.clear();
    for (const TSevkTra& line : Belge.Lines()) {
        const QString carrier = line.NAKLIYESEKLI ? Msg(1447, "Customer") : Msg(2793, "Company");
        const QString place = line.TESLIMATYERI ? Msg(668, "Warehouse") : Msg(2793, "Company");
        gridLines.push_back(std::make_unique<TDispatchGridLine>(line, carrier, place));
        quantity += line.MIKTAR;
    }
    // The earlier rows were destroyed by clear, so the grid must be told before it draws again.
    xgKalem->ApplyChanges();
    const TLoad load = LoadOfLines(Belge.Lines());
    ShowFacts(*SbInfo2,
        {{997, QuantityText(double(quantity))}, {2363, QuantityText(load.weight)}, {2792, QuantityText(load.volume)}});
}

// With CEVRIMYAP quantities are typed in the unit that was ordered.
double TfrmSevk::EditorFactor() const
{
    // A missing source, a conversion of zero or less, or the parameter being off each give 1,
    // which leaves quantities as typed. With the parameter on, a Cevrim of 12 gives 12.
    return Source && Source->line.Cevrim > 0 && dispatchInOrderedUnit.IsOn() ? Source->line.Cevrim : 1;
}

void TfrmSevk::ShowLine()
{
    dbTesCari->SetText(Kalem.TESCARI);
    // The stored numbers serve as positions in the boxes, the reverse of what TakeLine does.
    ncNakliyeSekli->SetItemIndex(Kalem.NAKLIYESEKLI);
    ncTesYeri->SetItemIndex(Kalem.TESLIMATYERI);
    TShippingForm::ShowLine();
}

void TfrmSevk::ShowDetails()
{
    // Without a source an empty one takes its place, so the boxes below show default values and no
    // empty optional is read.
    const TSourceLine source = Source.value_or(TSourceLine());
    TXQuery order;
    // A line can carry an order number while no source is loaded. The customer is then read by
    // that number, and if the order is not found the empty source is shown instead.
    if (!Source && !Kalem.SIPNO.isEmpty()
        && order.RecSQL(
            Sql("Select CARI_KODU, CARI_ISIM From SIPREHBER Where FTIRSIP = '6' And FATIRS_NO = %1", Kalem.SIPNO)))
        neCAdi->SetText(CodeAndName(order.Fields(0).AsString(), order.Fields(1).AsString()));
    else
        neCAdi->SetText(CodeAndName(source.customer, source.customerName));
    neTesCari->SetText(CodeAndName(Kalem.TESCARI, Kalem.TesCariAdi));
    neSAdi->SetText(CodeAndName(source.line.STOKKODU, source.line.StokAdi));
    neYapKod->SetText(CodeAndName(source.line.YAPKOD, source.line.YapAcik));
    neMik->SetText(QuantityInBothUnits(source.quantity));
    neTesMik->SetText(QuantityInBothUnits(source.delivered));
    neSevkMik->SetText(QuantityInBothUnits(source.passedOn));
    // The balance is asked for only with a source; otherwise the box shows zero.
    neStokMik->SetText(QuantityText(Source ? Belge.Balance(Kalem, !IsStoktanAyirmaSevkte()) : 0));
}

void TfrmSevk::PickSource()
{
    const std::optional<TPickedRow> row = ShowTablePicker({.table = OpenOrderView(),
        .columns = {{"FISNO", "#1621"}, {"SIPKONT", "#996"}, {"HARTESTAR", "#519"}, {"STOKKODU", "#500"},
            {"STOKADI", "#1575"}, {"HARTESTCARI", "#2589"}, {"HARTESTCARIADI", "#1122"}, {"STHAR_NF", "#505", true},
            {"STHAR_KDV", "#22319"}},
        .restriction = {OpenOrderCondition(Belge.Prm), {}},
        .caption = Msg(2985, "Open order lines")});
    // Closing the picker without a choice leaves the current source as it is. An order line is
    // identified by two values, the order's key and its SIPKONT.
    if (row)
        TakeSource(row->Key(), (*row)["SIPKONT"].toInt());
}

// ---- Checks

bool TfrmSevk::TakeDeliveryCustomer()
{
    // Kalem is written only after both checks have passed, so a refused code leaves the line's
    // earlier customer in place. A locked customer is reported here, an unknown one is not; the
    // caller has to deal with that.
    const QString code = dbTesCari->Text().trimmed();
    const std::optional<QString> name = DeliveryCustomerName(code);
    if (!name)
        return false;
    if (IsSevkCariKilitli(code, 59)) {
        ShowMessageDialog(code + ' ' + Msg(-1369, "is locked for documents"), mkNotice);
        return false;
    }
    Kalem.TESCARI = code;
    Kalem.TesCariAdi = *name;
    return true;
}

void TfrmSevk::dbTesCariExit(TComponent*)
{
    // The user may leave the field empty for the moment; TakeLine refuses the line if it is still
    // empty then.
    if (dbTesCari->Text().trimmed().isEmpty())
        return;
    if (TakeDeliveryCustomer())
        ShowDetails();
    else
        dbTesCari->SetFocus();
}

// A part of an order line lowers the customer's figure; the whole line raises it.
bool TfrmSevk::WithinRisk()
{
    // Source is read without a test, so this may run only once a source is known. With 10 on the
    // source, a line of 4 is passed on as -4, while 10 stays 10.
    const double quantity = Kalem.MIKTAR < Source->quantity ? -Kalem.MIKTAR : Kalem.MIKTAR;
    TRiskListesi risk({Kalem.TESCARI}, Belge.Prm, stSevk);
    return !risk.CariRiskAsildi(
        Kalem.TESCARI, GetSipKalemTutar(Source->price, Source->vat, quantity), Kalem.TESCARI == Source->customer);
}

// The first failed check ends the method. What was already written to Kalem by then stays, for
// example the delivery customer when the quantity is refused.
bool TfrmSevk::TakeLine()
{
    if (!TShippingForm::TakeLine())
        return false;
    // An order counts as approved when it has a header whose TIPI is something other than 3.
    const QString approved = "Select TIPI From SIPAMAS Where FTIRSIP = '6' And FATIRS_NO = %1 And TIPI <> 3";
    if (!TXQuery().RecSQL(Sql(approved, Kalem.SIPNO)))
        return Refuse(Msg(3427, "There is no such approved customer order."), dbSipNO);
    if (!Source || !Source->open)
        return Refuse(Msg(3217, "There is no such open order line.") + ' ' + Msg(3216, "Check the number"), dbSipNO);
    if (dbTesCari->Text().trimmed().isEmpty())
        return Refuse(Msg(3213, "Enter the delivery customer."), dbTesCari);
    // Looked up here as well because TakeDeliveryCustomer returns false for an unknown code
    // without a message.
    if (!DeliveryCustomerName(dbTesCari->Text().trimmed()))
        return Refuse(Msg(3215, "There is no such delivery customer.") + ' ' + Msg(3214, "Check the code."), dbTesCari);
    if (!TakeDeliveryCustomer())
        return false;
    if (Kalem.MIKTAR <= 0)
        return Refuse(Msg(3207, "The quantity is not valid."), dbMik);
    // With nothing chosen the box reports -1, which is stored as 0, the company.
    Kalem.NAKLIYESEKLI = std::max(ncNakliyeSekli->ItemIndex(), 0);
    Kalem.TESLIMATYERI = std::max(ncTesYeri->ItemIndex(), 0);
    return WithinRisk() || Refuse("Riskli Cari", dbSipNO);
}

void TfrmSevk::KayitsilClick(TComponent*)
{
    // With no lines in the document the question about the range is not asked at all.
    if (!Belge.Lines().empty())
        DeleteLines(CariKodAraligiSor(this, Belge.Lines()));
}
