/*
 * Builds the carrier's part of a window at run time and moves its values in and out. The
 * constructor fills a map of edits keyed by column name, and the methods find their edits through
 * it. Without a data source the edits are plain, and Show and Read carry a whole record to and
 * from them. With one they are bound to its dataset, and Put writes to the dataset instead. Both
 * pickers end in Put, so they need not know which of the two it is.
 */
#include "module/edoc/dialogs/carrier/carrier_fields.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/tax_number.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/links/link_actions.h"

// A const object at namespace scope is local to its file unless declared extern before; the
// declaration in the header is what lets other files use this one.
const TPickerDef CarrierTemplates{"EIRSABLON",
    {{"TEMPLATEID", "Şablon İsmi"}, {"ACIKLAMA", "#509"}, {"LICENSEPLATEID", "#2386"}, {"CARRIERVKN", "#1108"},
        {"CARRIERNAME", "Ünvan"}},
    "#4951"};
static const TPickerDef Cities{"SEHIRSABIT", {{"SEHIRADI", "#32256"}, {"SEHIRKODU", "#1590"}}, "#32256"};
static const TPickerDef Countries{"ULKESABIT", {{"ULKEADI", "Ülke Adı"}, {"ULKEKODU", "#1590"}}, "Ülke Adı"};

TCarrierFields::TCarrierFields(TKorForm& form, TWinControl* head, TWinControl* parent, TDataSource* source)
    : TComponent(&form, "Carrier"), source(source)
{
    // Starts as the head, so what is added before the first begin() lands there; each begin() then
    // moves the target to a new group.
    TWinControl* group = head;
    const auto begin = [&](const QByteArray& name, int caption) {
        group = new TGroupBox(&form, name);
        SetupControl(static_cast<TGroupBox*>(group), parent, {.msg = caption}, nullptr);
    };
    // The definition is taken by value because width, source and field are filled in here. A width
    // of zero becomes 16.
    const auto add = [&](const QByteArray& name, const QByteArray& column, TDef def) {
        def.chars = def.chars ? def.chars : 16;
        if (source) {
            def.source = source;
            def.field = column;
            auto* edit = new TDBKEdit(&form, name);
            SetupControl(edit, group, def, nullptr);
            // The key must be spelled as CarrierColumns spells it: looking up an unknown key in a
            // QHash yields a null pointer, which Show and Read would use at once.
            edits[column] = edit;
        } else {
            auto* edit = new TKorEdit(&form, name);
            SetupControl(edit, group, def, nullptr);
            edits[column] = edit;
        }
    };
    // Concerns the names and titles of the drivers only: 25 characters in a template's row, 50 in
    // plain edits.
    const short longest = source ? 25 : 50;
    const auto addDriver = [&](const QByteArray& number) {
        // For "2" this gives the control Driver2Name on column DPERSON2FIRSTNAME, in the group
        // grpDrv2 with caption 4815 + 2 = 4817.
        const QByteArray driver = "Driver" + number, person = "DPERSON" + number;
        begin("grpDrv" + number, 4815 + number.toInt());
        add(driver + "Name", person + "FIRSTNAME", {.text = "Adı", .max = longest});
        add(driver + "Surname", person + "FAMILYNAME", {.text = "Soyadı", .max = longest});
        add(driver + "Title", person + "TITLE", {.label = 509, .max = longest});
        add(driver + "ID", person + "NID", {.text = "T.C. Kimlik No", .max = 20});
    };
    add("PlakaNo", "LICENSEPLATEID", {.label = 2386, .max = 20});
    addDriver("1");  // with the plate all that most waybills need
    begin("grpCarrier", 4814);
    add("CarrierVKN", "CARRIERVKN", {.label = 1108, .max = 15, .button = "rhbrVKNo"});
    add("CarrierName", "CARRIERNAME", {.text = "Ünvan", .chars = 28, .max = 100});
    add("CarrierCity__1", "CARRIERSUBCITY", {.label = 4815, .chars = 12, .max = 50, .button = "rhbrIlce"});
    add("CarrierCity__2", "CARRIERCITY", {.chars = 12, .max = 50, .button = "RehberBtn1", .lookup = &Cities});
    add("CarrierCountry", "CARRIERCOUNTRY",
        {.text = "Ülke Adı", .max = 50, .button = "rhbrUlke", .lookup = &Countries});
    add("CarrierPostal", "CARRIERPOSTAL", {.label = 1099, .chars = 8, .max = 8});
    begin("grpDorse", 4819);
    // The labels are the messages 4820 to 4822, one for each plate.
    for (int i = 1; i <= 3; i++)
        add("DorsePlate" + QByteArray::number(i), "DORSEPLAKA" + QByteArray::number(i), {.label = 4819 + i, .max = 20});
    addDriver("2");
    addDriver("3");
    // Has to come last: it looks up buttons and labels that exist only after the calls above.
    Connect(form);
}

void TCarrierFields::Connect(TKorForm& form)
{
    // The cast is unchecked and the result is used at once, so the names asked for here must stay
    // equal to the .button names in the constructor.
    const auto button = [&](const char* name) { return static_cast<TRehberBtn*>(form.FindComponent(name)); };
    button("rhbrVKNo")->OnClick = Method(this, &TCarrierFields::PickCustomer);
    button("rhbrIlce")->OnClick = Method(this, &TCarrierFields::PickDistrict);
    LabelOf(*edits["CARRIERVKN"])->OnDblClick = Method(this, &TCarrierFields::OpenCarrierCard);
    // The city has no caption of its own, so the link on the district's label serves both;
    // AimAtPlace decides between them.
    for (const char* column : {"CARRIERSUBCITY", "CARRIERCOUNTRY"}) {
        LabelOf(*edits[column])->SetKorFormLinkEnabled(true);
        LabelOf(*edits[column])->OnKorlinkExecute = Method(this, &TCarrierFields::AimAtPlace);
    }
}

void TCarrierFields::Show(const TEIrsEkBilgiler& record)
{
    CarrierColumns(record, [this](const char* column, const auto& value) { edits[column]->SetText(value); });
}

// The same walk over the columns as in Show, but with a writable reference. Values are trimmed,
// and an emptied field overwrites what the record held.
void TCarrierFields::Read(TEIrsEkBilgiler& record) const
{
    CarrierColumns(record, [this](const char* column, auto& value) { value = edits[column]->Text().trimmed(); });
}

// Asks about one number at a time. Yes goes on to the next driver; any other answer puts the focus
// on the doubtful field and returns false, so later numbers are not looked at. An empty field
// passes, since a driver may be left out.
bool TCarrierFields::DriversFit()
{
    for (const char* column : {"DPERSON1NID", "DPERSON2NID", "DPERSON3NID"}) {
        const QString number = edits[column]->Text().trimmed();
        // The check digits are tested only when the length fits, and the same flag picks the
        // wording: "12345" is told that 11 digits are needed, a full number with a wrong digit
        // that its check digits do not fit.
        const bool whole = HasTaxDigits(number, 11);
        if (number.isEmpty() || (whole && TaxNumberIsValid(number)))
            continue;
        const QString doubt = whole ? Msg(30900, "Its check digits do not fit: a digit is wrong.")
                                    : Msg(4905, "An identity number has 11 digits.");
        if (ShowMessageDialog(number + ": " + doubt + ' ' + Msg(3044, "Do you want to continue?"), mkYesNo) == mrYes)
            continue;
        edits[column]->Form()->FocusLater(edits[column]);
        return false;
    }
    return true;
}

void TCarrierFields::Put(const QString& column, const QString& text)
{
    if (!source)
        return edits[column]->SetText(text);
    // A dataset has to be in an editing state before its fields accept a value.
    source->DataSet()->Edit();
    source->DataSet()->FieldByName(column).Set(text);
}

// An unknown code changes nothing. A known one replaces the fields even where the card is empty,
// except the country, which stays as it was if the card names none.
void TCarrierFields::TakeCustomer(const QString& code)
{
    // nullif turns an empty tax number into null, so coalesce falls back to the identity number.
    // The left joins keep a customer who has no additional row or no known country.
    const CachedRows card = edoc::Read(
        "select cari_isim, cari_ilce, cari_il, postakodu, coalesce(nullif(vergi_numarasi, ''), tckimlikno) vkn, ulkeadi"
        " from casabit left join tblcasabitek using (cari_kod) left join ulkesabit on ulkekodu = ulke_kodu"
        " where cari_kod = $1",
        {code});
    if (!card.Found())
        return;
    Put("CARRIERVKN", card.Text("vkn"));
    Put("CARRIERNAME", card.Text("cari_isim"));
    Put("CARRIERSUBCITY", card.Text("cari_ilce"));
    Put("CARRIERCITY", card.Text("cari_il"));
    Put("CARRIERPOSTAL", card.Text("postakodu"));
    if (!card.Text("ulkeadi").isEmpty())
        Put("CARRIERCOUNTRY", card.Text("ulkeadi"));
}

void TCarrierFields::PickCustomer(TComponent*)
{
    if (const auto chosen = ShowTablePicker({.table = "CASABIT",
            .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}},
            .caption = Msg(4814, "Carrier")}))
        TakeCustomer(chosen->Key());
}

void TCarrierFields::PickDistrict(TComponent*)
{
    const auto chosen = ShowTablePicker({.table = "ILCESABITOTR",
        .columns = {{"ILCEADI", "#32257"}, {"SEHIRADI", "#32256"}, {"ULKEADI", "Ülke Adı"}},
        .caption = Msg(4815, "District / city")});
    if (!chosen)
        return;
    // The indexes follow the order of .columns above: district, city, country. All three are set
    // together so that they belong to the same place.
    Put("CARRIERSUBCITY", chosen->Value(0));
    Put("CARRIERCITY", chosen->Value(1));
    Put("CARRIERCOUNTRY", chosen->Value(2));
}

void TCarrierFields::OpenCarrierCard(TComponent*)
{
    // Compares with the tax number only; a carrier found by no card opens nothing.
    const CachedRows card = edoc::Read(
        "select cari_kod from casabit where vergi_numarasi = $1", {edits["CARRIERVKN"]->Text().trimmed()});
    if (card.Found())
        TKorFormlinkFactory::GetKorLink(ActCasabit, {card.Text("cari_kod")}).LinkExecute();
}

// The fields hold names, and the cards of places are found by their codes.
void TCarrierFields::AimAtPlace(TComponent* label)
{
    // Each row ties the column of a field to the control that the link fills, the query that turns
    // the name into a code, and the program it opens.
    static constexpr struct {
        const char *column, *control, *code;
        int program;
    } country{"CARRIERCOUNTRY", "UlkeKodu", "select ulkekodu code from ulkesabit where ulkeadi = $1", 7},
        city{"CARRIERCITY", "SehirKodu", "select sehirkodu code from sehirsabit where sehiradi = $1", 8},
        district{"CARRIERSUBCITY", "dbneIlce", "select ilcekodu code from ilcesabit where ilceadi = $1", 26};
    const auto text = [this](const auto& place) { return edits[place.column]->Text().trimmed(); };
    // The country's label means the country. The other label means the district, or the city while
    // the district is empty: with only "Ankara" in the city field, the city query runs and program
    // 8 is aimed at.
    const auto& place = label == LabelOf(*edits[country.column]) ? country : text(district).isEmpty() ? city : district;
    const CachedRows known = edoc::Read(place.code, {text(place)});
    TKorFormLink& link = static_cast<TKorLabel*>(label)->KorFormLink();
    link.ModulNo = 22;
    link.ProgramNo = place.program;
    // A name without a known code is passed on as typed.
    link.Controls = {{.CtrlName = place.control, .CtrlValue = known.Found() ? known.Text("code") : text(place)}};
}
