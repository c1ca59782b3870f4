/*
 * Maintains delivery customers, which stand in TBLCASABIT beside the ordinary ones and are told
 * apart by their business unit. The constructor builds the controls that depend on settings, then
 * FormCreate opens the table and starts on a new record. Leaving the code box finds or begins a
 * record, ShowRecord fills the controls that are not bound to a field, and Check carries the
 * unbound delivery days back into the record. Saving and deleting take the separately stored
 * address along, then call the handler that stood in AfterPost before.
 */
#include "module/invoice/setup/delivery/delivery_customers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/setup/delivery/group_input.h"
#include "module/invoice/setup/delivery/loading_days.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

static const TPrograms deliveryCustomerProgram(
    110, {{5, 125, "Kartlar_Mi", "TeslimCari__5__125", -6624, OpenProgram<TfrmTeslimCariPage>}});

// clang-format off
const TPickerDef
    TfrmTeslimCariPage::DeliveryCustomers{"CASABITTESLIM", {{"CARI_KOD", "#30106"}, {"CARI_ISIM", "#30107"}}, "#-6624"},
    TfrmTeslimCariPage::Customers{"CASABIT", {{"CARI_KOD", "#30106"}, {"CARI_ISIM", "#30107"}}, "#30145"},
    TfrmTeslimCariPage::Districts{"ILCESABITOTR", {{"ILCEADI", "#30109"}, {"SEHIRADI", "#30110"}, {"ULKEKODU", "#30112"}}, "#23662"},
    TfrmTeslimCariPage::Cities{"SEHIRSABIT", {{"SEHIRADI", "#30110"}, {"SEHIRKODU", "#30197"}}, "#23661"},
    TfrmTeslimCariPage::Countries{"ULKESABIT", {{"ULKEKODU", "#30197"}, {"ULKEADI", "#30196"}}, "#23660"},
    TfrmTeslimCariPage::Plants{"URMSUBEDEPOFABRIKA", {{"FABRIKA_KODU", "#23677"}}, "#23677"};
// clang-format on

namespace {
// Marks the delivery customers in TBLCASABIT. Stored rows carry this number, so another value
// would lose them and make them count as ordinary customers.
constexpr int HiddenUnit = -3;

// Ties a code column of TBLCASABIT to the table that holds its names and to the program that its
// label opens.
struct TCustomerCode {
    const char* column;
    int label, program;
    TPickerDef list;
};
// Built on the first call and kept for good, since the pickers hold pointers to the lists in it.
// The order matters: CodeExit treats index 0, the group, in its own way. An index above 5 throws.
const TCustomerCode& CustomerCode(size_t i)
{
    const auto list = [](const char* table) {
        return TPickerDef{table, {{"GRUP_KOD", "#30197"}, {"GRUP_ISIM", "#30196"}}, "#30147"};
    };
    static const std::vector<TCustomerCode> codes{{"GRUP_KODU", 30148, 3, list("CAGRUP")},
        {"RAPOR_KODU1", 30149, 4, list("CARIKOD1")}, {"RAPOR_KODU2", 30150, 5, list("CARIKOD2")},
        {"RAPOR_KODU3", 30151, 89, list("CARIKOD3")}, {"RAPOR_KODU4", 30152, 90, list("CARIKOD4")},
        {"RAPOR_KODU5", 30153, 91, list("CARIKOD5")}};
    return codes.at(i);
}

// An ordinary customer has this code, in whatever branch.
bool CaSabitKontrol(const QString& code)
{
    // Without COALESCE a customer with a null unit would be missed, because null <> -3 is not true
    // in SQL.
    return TXQuery().RecSQL(
        Sql("SELECT 1 FROM TBLCASABIT WHERE CARI_KOD = %1 AND COALESCE(ISLETME_KODU, 0) <> %2", code, HiddenUnit));
}

bool FabrikaKullaniliyor()
{
    // The table need not exist in each database, so the catalogue is asked before the query names
    // it. Rows with '00000' alone do not count as use of plants.
    return db::CatalogueOf("URMSUBEDEPO")
        && TXQuery().RecSQL("SELECT 1 FROM URMSUBEDEPO WHERE FABRIKA_KODU <> '00000'");
}
}

// --- the window

TfrmTeslimCariPage::TfrmTeslimCariPage(TComponent* owner)
    : TTanimFrm(owner, "frmTeslimCariPage", {.tag = -6624, .width = 1100, .height = 640, .catalogue = 1}, "TBLCASABIT",
        {"CARI_KOD"})
{
    // These steps create controls that later code relies on: ShowCodeName reads codeFields, and
    // Begun looks for PlantControl by name.
    AddCodeFields();
    AddPlantField();
    KullaniciSahalariniAyarla();
    ConnectAddress();
    CARI_KOD->OnKeyDown = Method(this, &TfrmTeslimCariPage::CARI_KODKeyDown);
    LinkLabelOf(*CARI_KOD, {5, 9}, "CARI_KODU");
    LinkLabelOf(*CARI_ILCE, {22, 26}, "dbneIlce");
    LinkLabelOf(*CARI_IL, {22, 8}, "SehirKodu");
    LinkLabelOf(*UlkeKodu, {22, 7}, "UlkeKodu");
    CARI_KOD->SetPopupMenu(KodPopUp);
    POSTAKODU->MaxDistincts = 80;
    lblEFatura->SetFontColor(TColor(3290492));
    static_cast<TControl*>(FindComponent("NRCariILCE"))->OnClick = Method(this, &TfrmTeslimCariPage::DistrictPicked);
    pgTeslimCari->OnChanging = Method(this, &TfrmTeslimCariPage::pgTeslimCariChanging);

    TeslimatGunu__1->SetStyle(csDropDownList);
    TeslimatGunu__2->SetStyle(csDropDownList);
    // Items and Values grow together, so a position means the same in both. H and A take one day,
    // C and X several. G comes first because ShowPeriod falls back on position 0.
    for (const auto& [code, text] : {std::pair{"G", 1527}, {"H", 1528}, {"A", 1529}, {"C", 2351}, {"X", 2357}}) {
        TeslimatGunu__1->Items.Add(GetModuleMessageText(text, 4));
        TeslimatGunu__1->Values.Add(code);
    }
}

void TfrmTeslimCariPage::AddCodeFields()
{
    for (size_t i = 0; i < 6; i++) {
        const TCustomerCode& code = CustomerCode(i);
        // The table name is part of the field name, because the dataset also has fields of
        // CASABITEK.
        const QByteArray name = code.column, button = name + "RehBtn", field = "TBLCASABIT." + name;
        const TCodeField parts{new TDBKEdit(this, name), new TLabel(this, name + "_ISIM")};
        SetupControl(parts.edit, KodGrp,
            {.label = code.label,
                .chars = 12,
                .button = button,
                .lookup = &code.list,
                .source = TanimDS,
                .field = field},
            nullptr);
        SetupControl(parts.name, KodGrp, {.chars = 24}, nullptr);
        parts.edit->OnExit = Method(this, &TfrmTeslimCariPage::CodeExit);
        LinkLabelOf(*parts.edit, {5, code.program}, "grup_kod");
        // The position here must equal the index in CustomerCode: ShowCodeName and CodeExit use
        // one number for both.
        codeFields.push_back(parts);
    }
}

void TfrmTeslimCariPage::AddPlantField()
{
    // Where plants are not used the control does not exist at all, and Begun takes its absence as
    // the sign for that.
    if (FabrikaKullaniliyor())
        SetupControl(new TDBKEdit(this, "PlantControl"), TeslimGrp,
            {.label = 23677,
                .chars = 8,
                .button = "PlantRehBtn",
                .lookup = &Plants,
                .source = TanimDS,
                .field = "TBLCASABIT.FABRIKA_KODU"},
            nullptr);
}

// The company names the fields that it uses. Its sixteen titles stand in fours: numbers, texts, numbers, texts.
void TfrmTeslimCariPage::KullaniciSahalariniAyarla()
{
    const auto parameters = GetCachedParamQuery(PRM_CARI);
    for (int i = 0; i < 16; i++) {
        const QByteArray title = parameters->Text(QString("BASLIK%1").arg(i + 1)).toUtf8();
        if (title.isEmpty())
            continue;
        // Titles 1 to 4 and 9 to 12 name numbers, the others texts. For i = 9, the title BASLIK10,
        // 9 / 4 is 2, so it is a number, and 9 / 8 * 4 + 9 % 4 + 1 gives 6: KULL6N. For i = 13 the
        // same sum gives KULL6S.
        const bool number = i / 4 % 2 == 0;
        const QByteArray name = "KULL" + QByteArray::number(i / 8 * 4 + i % 4 + 1) + (number ? 'N' : 'S'),
                         field = "CASABITEK." + name;
        TWinControl* control =
            number ? static_cast<TWinControl*>(new TDBNumber(this, name)) : new TDBDistCombo(this, name);
        SetupControl(control, TsKullTnm,
            {.text = title, .chars = 20, .nds = number ? ndstTutar : ndstNone, .source = TanimDS, .field = field},
            nullptr);
    }
    // Without a single title the page would be empty, so its tab is hidden.
    TsKullTnm->SetTabVisible(TsKullTnm->ControlCount() > 0);
}

void TfrmTeslimCariPage::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    EnsureHiddenIsletme();
    OpenTable();
    // The window opens on a new record and not on the first stored one, ready for a code.
    Tanim->Insert();
    StartAtKey();
}

void TfrmTeslimCariPage::OpenTable()
{
    Tanim->SuppTableName = "CASABITEK";
    Tanim->DefDBValExceptions = "TBLCASABIT.ISLETME_KODU;TBLCASABIT.SUBE_KODU";
    // The handlers are set before the table is opened and the first record is inserted, so that
    // this one gets its unit and branch from Begun too.
    Tanim->AfterInsert = Method(this, &TfrmTeslimCariPage::Begun);
    Tanim->BeforeDelete = Method(this, &TfrmTeslimCariPage::Deleting);
    Tanim->AfterDelete = Method(this, &TfrmTeslimCariPage::Deleted);
    // The former handler is kept, and Posted and Deleted call it last. This method may run only
    // once: a second time written would hold Posted itself, which would then call itself without
    // end.
    written = std::exchange(Tanim->AfterPost, Method(this, &TfrmTeslimCariPage::Posted));
    Columns({{30106, "CARI_KOD", 120}, {30107, "CARI_ISIM", 220}, {30108, "CARI_ADRES", 220}, {30109, "CARI_ILCE", 100},
        {30110, "CARI_IL", 100}, {30113, "CARI_TEL", 110}, {30114, "FAX", 110}, {30126, "VERGI_DAIRESI", 110},
        {30127, "VERGI_NUMARASI", 120}, {30148, "GRUP_KODU", 90}, {30149, "RAPOR_KODU1", 100},
        {30150, "RAPOR_KODU2", 100}, {30115, "ACIK1", 140}, {30116, "ACIK2", 140}, {30117, "ACIK3", 140}});
    // The rows of CASABITTESLIM. They are written to the table, which has the key and the stamps.
    Open(Sql("SELECT * FROM TBLCASABIT WHERE ISLETME_KODU = %1 AND SUBE_KODU IN (-1, %2)", HiddenUnit,
             NeededSession().Branch()),
        "TBLCASABIT.CARI_KOD");
}

void TfrmTeslimCariPage::pgTeslimCariChanging(TComponent*, bool& allowed)
{
    // The code may have been typed without leaving its box, so it is looked up here first. The
    // field is tested and not the box, because a code that was refused never reaches the record.
    CARI_KODExit(nullptr);
    allowed = !Field("CARI_KOD").AsString().trimmed().isEmpty();
}

// --- the record

void TfrmTeslimCariPage::CARI_KODKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    // Ctrl+Down shows the name and address of the delivery customer whose code is typed. The key
    // is set to 0 so that it is not handled further.
    if (key != VK_DOWN || shift != ssCtrl || CARI_KOD->Text().trimmed().isEmpty())
        return;
    key = 0;
    ShowTablePicker({.table = "CASABITTESLIM",
        .columns = {{"CARI_KOD", "#30106"}, {"CARI_ISIM", "#30107"}, {"CARI_ADRES", "#30108"}, {"CARI_ILCE", "#30109"},
            {"CARI_IL", "#30110"}},
        .restriction = {"CARI_KOD = $1", {CARI_KOD->Text().trimmed()}},
        .caption = "#-6624"});
}

void TfrmTeslimCariPage::ShowRecord()
{
    // The code box is not bound to a field and would otherwise keep the code of the record before.
    CARI_KOD->SetText(Field("CARI_KOD").AsString());
    // A record that was never saved cannot be deleted, nor can one from an empty table.
    btnSil->SetEnabled(Tanim->State() != dsInsert && !Tanim->IsEmpty());
    ShowCountry();
    ShowEInvoiceUser(nullptr);
    BagliCariAyarla();
    for (size_t i = 0; i < codeFields.size(); i++)
        ShowCodeName(i);
    ShowPeriod();
}

void TfrmTeslimCariPage::CARI_KODExit(TComponent*)
{
    const QString code = CARI_KOD->Text().trimmed();
    if (code.isEmpty())
        return;
    // The code of an ordinary customer is never looked up or begun here. After the message
    // ShowRecord puts the code of the current record back into the box.
    if (!CaSabitKontrol(code))
        return FindOrBegin({{"TBLCASABIT.CARI_KOD", code}});
    ShowMessageDialog(Msg(23678, "This is the code of a customer."), mkNotice);
    ShowRecord();
    StartAtKey();
}

void TfrmTeslimCariPage::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // Kept for chkBagliCariClick, which enters it when the user links the record to a customer.
    for (const TControlValue& value : values)
        if (value.Name == "BAGLICARIKOD")
            invoiceCustomer = value.Value;
    CARI_KODExit(nullptr);
}

void TfrmTeslimCariPage::TakeLastCode(TComponent*)
{
    TXQuery q;
    // With T1 typed and T100 and T107 stored, the box gets T107. MAX compares text, so T19 would
    // beat T107. If nothing matches, MAX still returns one row, holding null, and the box stays as
    // it was.
    q.RecSQL(Sql("SELECT MAX(CARI_KOD) FROM CASABITTESLIM WHERE CARI_KOD LIKE %1", CARI_KOD->Text() + '%'));
    if (!q.Fields(0).IsNull())
        CARI_KOD->SetText(q.Fields(0).AsString());
    StartAtKey();
}

void TfrmTeslimCariPage::Begun(TXKorSet&)
{
    Field("SUBE_KODU").Set(NeededSession().Branch());
    Field("ISLETME_KODU").Set(HiddenUnit);
    // '00000' stands for no plant where plants are used; elsewhere the column stays null.
    Field("FABRIKA_KODU").Set(FindComponent("PlantControl") ? QVariant("00000") : QVariant());
}

void TfrmTeslimCariPage::Check()
{
    const QString code = Field("CARI_KOD").AsString();
    if (code.isEmpty())
        Refuse(CARI_KOD, 23658);
    // CARI_KODExit tests this too, but an ordinary customer may have been given the code since.
    if (CaSabitKontrol(code))
        Refuse(CARI_KOD, 23678);
    // The link may be empty, but it must not lead to another delivery customer.
    if (const QString linked = Extension("BAGLICARIKOD").AsString(); !linked.isEmpty() && !CaSabitKontrol(linked))
        Refuse(txtBagliCari, 23679);
    // The row in CASABITEK has its own key column, which has to hold the same code.
    Extension("CARI_KOD").Set(code);
    Field("TESLIMAT_PERIYOD_TIPI").Set(TeslimatGunu__1->Value());
    // Days are stored from 1 and the list counts from 0: the third entry is stored as 3. With
    // nothing chosen the index is -1 and 0 is stored.
    Field("TESLIMAT_GUNU").Set(TeslimatGunu__2->ItemIndex() + 1);
}

void TfrmTeslimCariPage::Posted(TXKorSet& set)
{
    // The address is saved only after the record itself has been written.
    Adres_L->SaveAddressInformation();
    pgTeslimCari->SetActivePage(TsCari);
    written(set);
}

void TfrmTeslimCariPage::Deleting(TXKorSet&)
{
    const QString code = Field("CARI_KOD").AsString();
    // Each kind of document is searched in its headers and its lines. The table and column names
    // are constants put into the statement as they are, while the code goes in as a value.
    for (const auto& [table, column] :
        {std::pair{"TBLFATUIRS", "CARI_KOD2"}, {"TBLSIPAMAS", "CARI_KOD2"}, {"TBLTEKLIFMAS", "CARI_KOD2"},
            {"TBLSTHAR", "STHAR_CARIKOD"}, {"TBLSIPATRA", "STHAR_CARIKOD"}, {"TBLTEKLIFTRA", "STHAR_CARIKOD"}})
        if (TXQuery().RecSQL(
                Sql("SELECT 1 FROM TBLCASABIT WHERE CARI_KOD = %1 AND EXISTS (SELECT 1 FROM %2 WHERE %3 = %1)", code,
                    SqlPiece{table}, SqlPiece{column})))
            RaiseWarning(Msg(23686, "%1 cannot be deleted: documents name it.").arg(code));
}

void TfrmTeslimCariPage::Deleted(TXKorSet& set)
{
    TXQuery().Execute(
        Sql("DELETE FROM TBLADRESMAS WHERE KODTIPI = %1 AND KOD = %2", int(adtCari), Field("CARI_KOD").AsString()));
    // The handler taken from AfterPost serves for deletions as well.
    written(set);
}

// --- address and tax

bool TfrmTeslimCariPage::ShowCountry()
{
    // False only for a code that is filled in but unknown. An empty one is accepted and clears the
    // name, so UlkeKoduExit lets the user go on.
    const QString code = Field("ULKE_KODU").AsString().trimmed();
    TXQuery q;
    const bool known = !code.isEmpty() && q.RecSQL(Sql("SELECT ULKEADI FROM ULKESABIT WHERE ULKEKODU = %1", code));
    UlkeAdi->SetCaption(known ? q.Fields(0).AsString() : QString());
    return known || code.isEmpty();
}

void TfrmTeslimCariPage::UlkeKoduExit(TComponent*)
{
    if (!ShowCountry())
        FocusLater(UlkeKodu);
}

void TfrmTeslimCariPage::DistrictPicked(TComponent* button)
{
    const std::optional<TPickedRow>& row = static_cast<TRehberBtn*>(button)->Row;
    // The row is empty when nothing was picked. It is tested before Edit, so that closing the list
    // does not start an edit.
    if (!row || !Tanim->Edit())
        return;
    Field("CARI_ILCE").Set((*row)["ILCEADI"]);
    Field("CARI_IL").Set((*row)["SEHIRADI"]);
    Field("ULKE_KODU").Set((*row)["ULKEKODU"]);
    // The name of the country is only a caption and does not follow its field by itself.
    ShowCountry();
}

void TfrmTeslimCariPage::ConnectAddress()
{
    Adres_L->AddressDataType = adtCari;
    Adres_L->OnGetAddress = Method(this, &TfrmTeslimCariPage::GiveAddress);
    Adres_L->OnSetAddress = Method(this, &TfrmTeslimCariPage::TakeAddress);
    Adres_L->OnGetADOConnection = Method(this, &TfrmTeslimCariPage::GiveConnection);
    Adres_L->SetDataFields(TanimDS, "TBLCASABIT.CARI_KOD", "TBLCASABIT.CARI_ADRES");
}

void TfrmTeslimCariPage::GiveAddress(bool forHtml, QString& text, bool& handled)
{
    // Taken from the boxes and not from the record, so it includes what was typed but not saved.
    text = QStringList{CARI_ADRES->Text(), CARI_ILCE->Text(), CARI_IL->Text()}.join(' ');
    if (forHtml)
        text = text.toHtmlEscaped();
    handled = true;
}

// Street, district and city; what is left empty stays as it was.
void TfrmTeslimCariPage::TakeAddress(const QStringList& items, bool& taken)
{
    taken = Tanim->Edit();
    // The position moves on for empty texts too, which keeps items and columns in step: {"",
    // "Centre", ""} changes only CARI_ILCE. A shorter list gives empty texts for the rest. Longer
    // texts are cut to the size of the field.
    for (qsizetype i = 0; const char* column : {"CARI_ADRES", "CARI_ILCE", "CARI_IL"})
        if (const QString text = items.value(i++); taken && !text.isEmpty())
            Field(column).Set(text.left(Field(column).Size()));
}

void TfrmTeslimCariPage::ShowEInvoiceUser(TComponent*)
{
    TXQuery q;
    const auto registered = [&](const TField& number) {
        return !number.AsString().isEmpty()
            && q.RecSQL(Sql("SELECT PROFILEID FROM EFATCARIEKR WHERE EFATVERGI = %1", number.AsString()));
    };
    // The second number is tried only when the first finds nothing, so q is left on the row that
    // matched and the profile can be read from it. Profile 0 adds "(Temel)", 1 adds "(Ticari)",
    // any other number nothing.
    const bool user = registered(Field("VERGI_NUMARASI")) || registered(Extension("TCKIMLIKNO"));
    lblEFatura->SetCaption(
        user ? "E-Fatura Mükellefi " + QStringList{"(Temel)", "(Ticari)"}.value(q.Fields(0).AsInteger()) : QString());
}

void TfrmTeslimCariPage::BagliCariAyarla()
{
    txtBagliCari->SetEnabled(chkBagliCari->Checked());
    static_cast<TControl*>(FindComponent("RehberBtn1"))->SetEnabled(chkBagliCari->Checked());
}

void TfrmTeslimCariPage::chkBagliCariClick(TComponent*)
{
    const bool linked = chkBagliCari->Checked();
    if (!Tanim->Edit())
        return;
    // Ticking the box fills in the customer from ApplyLinkValues only if none is entered yet.
    // Clearing it empties the field.
    if (TField& customer = Extension("BAGLICARIKOD"); !linked || customer.AsString().isEmpty())
        customer.Set(linked ? invoiceCustomer : QString());
    BagliCariAyarla();
}

// --- group and report codes

bool TfrmTeslimCariPage::ShowCodeName(size_t i)
{
    const QString code = Field(CustomerCode(i).column).AsString().trimmed();
    TXQuery q;
    // False only for a code that is filled in but missing from its table, which CodeExit takes as
    // a new one. An empty code is accepted and clears the name.
    const bool known = !code.isEmpty()
        && q.RecSQL(Sql("SELECT GRUP_ISIM FROM %1 WHERE GRUP_KOD = %2", SqlPiece{CustomerCode(i).list.table}, code));
    codeFields[i].name->SetCaption(known ? q.Fields(0).AsString() : QString());
    return known || code.isEmpty();
}

// A new code is defined on the spot; the company may want a name for a new group.
void TfrmTeslimCariPage::CodeExit(TComponent* sender)
{
    // The sender must be one of the edits in codeFields. For another control the index would lie
    // past the end and CustomerCode would throw.
    const size_t i = size_t(std::ranges::find(codeFields, sender, &TCodeField::edit) - codeFields.begin());
    if (ShowCodeName(i))
        return;
    const QString code = Field(CustomerCode(i).column).AsString().trimmed();
    const char* table = CustomerCode(i).list.table;
    // Report codes are added without a name at once, and so are groups unless GRUP_ISIMG is on.
    // Otherwise a window asks for the name, and cancelling it leads back to the box with the code
    // still undefined.
    if (i > 0 || !GetCachedParamQuery(PRM_CARI)->IsOn("GRUP_ISIMG"))
        TXQuery().Execute(Sql("INSERT INTO %1 (GRUP_KOD) VALUES (%2)", SqlPiece{table}, code));
    else if (const TGrInput_Form::TCaptions captions{
                 Msg(5, 383, "New group"), Msg(5, 317, "Group code"), Msg(5, 384, "Group name")};
             ShowModalForm<TGrInput_Form>(this, captions, table, code) != mrOk)
        return FocusLater(codeFields[i].edit);
    ShowCodeName(i);
}

// --- days of delivery: daily, a day of the week or month, or several of either

void TfrmTeslimCariPage::ShowPeriod()
{
    const QString kind = Field("TESLIMAT_PERIYOD_TIPI").AsString();
    const bool oneDay = kind == "H" || kind == "A";
    // A kind that is empty or unknown has index -1, which becomes 0, the daily entry.
    TeslimatGunu__1->SetItemIndex(std::max(TeslimatGunu__1->Values.IndexOf(kind), 0));
    TeslimatGunu__2->Items.Clear();
    if (oneDay)
        TeslimatGunu__2->Items.AddStrings(DayNames(kind == "H"));
    // The list has to be filled before this. A stored day 3 selects index 2; for the other kinds
    // -1 selects nothing.
    TeslimatGunu__2->SetItemIndex(oneDay ? Field("TESLIMAT_GUNU").AsInteger() - 1 : -1);
    TeslimatGunu__2->TComboBox::SetEnabled(oneDay);  // not the label, which it shares
}

void TfrmTeslimCariPage::TeslimatGunu__1Change(TComponent*)
{
    const QString kind = TeslimatGunu__1->Value();
    // Only a real change of kind resets the day to the first and clears the several days, which
    // would mean something else under the new kind. If the record cannot be edited, ShowPeriod
    // puts the stored kind back.
    if (kind != Field("TESLIMAT_PERIYOD_TIPI").AsString() && Tanim->Edit()) {
        Field("TESLIMAT_PERIYOD_TIPI").Set(kind);
        Field("TESLIMAT_GUNU").Set(1);
        Field("TESLIMAT_EXTRAINFO").Set({});
    }
    ShowPeriod();
}

void TfrmTeslimCariPage::TeslimatGunu__2Change(TComponent*)
{
    if (const int day = TeslimatGunu__2->ItemIndex() + 1; Tanim->Edit())
        Field("TESLIMAT_GUNU").Set(day);
    // Sets the box back to the stored day if the record could not be edited.
    ShowPeriod();
}

void TfrmTeslimCariPage::TeslimatGunu__1Exit(TComponent*)
{
    // Only C and X have several days. They are asked for on leaving the box, so moving through the
    // kinds opens no window.
    const QString kind = Field("TESLIMAT_PERIYOD_TIPI").AsString(), before = Field("TESLIMAT_EXTRAINFO").AsString();
    if (kind != "C" && kind != "X")
        return;
    // An unchanged answer does not start an edit.
    if (const QString days = CokluYuklemeGunuGirisi(this, kind, before, true); days != before && Tanim->Edit())
        Field("TESLIMAT_EXTRAINFO").Set(days);
}
