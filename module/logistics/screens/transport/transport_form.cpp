// The record of a transport: opening, beginning, storing and deleting one, and the pages that it has.
#include "module/logistics/screens/transport/transport_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/writing/voucher_keys.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/logistics/rules/transport/transport_numbers.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/links/label_link.h"
#include "module/ui/pickers/own_codes.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"
#include <QScopedValueRollback>

// A picker lists the columns of a table with the message number of each heading, then the number
// of its title and, where needed, a restriction of the rows.
const TPickerDef TNakliye::Transports{"NAKLIYE",
    {{"NAKLIYENO", "#2381"}, {"NAKLIYETARIHI", "#2383"}, {"NAKCARKOD", "#2781"}, {"GIRISCIKIS", "#2514"}}, "#2996"};
const TPickerDef TNakliye::VehiclesWithDrivers{
    "ARAC", {{"ARACKODU", "#2358"}, {"PLAKA", "#2359"}, {"ISIM", "#2387"}}, "#2997"};
const TPickerDef TNakliye::Carriers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#497"};
// Lists the same table as Documents below, but the restriction keeps it to the purchases.
const TPickerDef TNakliye::PurchaseInvoices{"FATREHBER",
    {{"GIB_FATIRS_NO", "#3739"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}}, "#2999",
    "FTIRSIP = '2'"};
const TPickerDef TNakliye::Documents{
    "FATREHBER", {{"FATIRS_NO", "#2782"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}}, "#2999"};
const TPickerDef TNakliye::Provinces{
    "SEHIRSABITOTR", {{"SEHIRADI", "#37043"}, {"SEHIRKODU", "#30197"}}, "#37041", "SEHIRADI Is Not Null"};
const TPickerDef TNakliye::Districts{
    "ILCESABITOTR", {{"ILCEADI", "#37044"}, {"ILCEKODU", "#30197"}, {"SEHIRADI", "#37043"}}, "#37042"};
const TPickerDef TNakliye::Currencies{"KUR", {{"SIRA", "#2757"}, {"ISIM", "#2758"}, {"BIRIM", "#37048"}}, "#499"};
const TPickerDef TNakliye::CashRegisters{"KASAMAS", {{"KSMAS_KOD", "#37029"}, {"KSMAS_NAME", "#731"}}, "#37030"};
const TPickerDef TNakliye::LedgerAccounts{
    "MUPLAN", {{"HESAP_KODU", "#37039"}, {"HS_ADI", "#731"}}, "#37038", "AGM = 'M'"};
const TPickerDef TNakliye::WithholdingCodes{"TEVKIFATKOD",
    {{"OZELKOD", "#5291"}, {"ACIKLAMA", "#509"}, {"PAY", "#1856"}, {"PAYDA", "#1857"}, {"ALIS_HESAP_KODU", "#3286"}},
    "#5292", own_codes::Withholding};

// Sets up the dataset and its handlers without opening it; FormCreate opens it once the lists are
// filled. The handlers have to be in place by then, because opening begins a new record at once.
TNakliye::TNakliye(TComponent* owner) : TFormChild(owner, "Nakliye", {.tag = 37001, .width = 1180, .height = 700})
{
    xqNakliye->TableName = "NAKLIYE";
    xqNakliye->MasterFields.Add("NAKLIYENO");
    xqNakliye->LockDateFields = "NAKLIYETARIHI";
    xqNakliye->AfterOpenOpr = aoInsert;
    xqNakliye->AfterInsertOpr = aiNone;  // whoever posts says how it goes on
    xqNakliye->AfterUpdateOpr = auNone;
    xqNakliye->AfterDeleteOpr = adInsert;
    xqNakliye->AfterInsert = Method(this, &TNakliye::AfterInsert);
    xqNakliye->AfterCancel = Method(this, &TNakliye::AfterCancel);
    xqNakliye->AfterPost = Method(this, &TNakliye::AfterPost);
    // Storing and deleting are taken over in these two handlers, which do more than the dataset
    // would for its single row.
    xqNakliye->BeforePost = Method(this, &TNakliye::BeforePost);
    xqNakliye->BeforeDelete = Method(this, &TNakliye::BeforeDelete);
    dsNakliye->SetDataSet(xqNakliye);
    dsNakliye->OnStateChange = Method(this, &TNakliye::dsNakliyeStateChange);
    dsNakliye->OnDataChange = Method(this, &TNakliye::dsNakliyeDataChange);
    pcNakliye->OnChanging = Method(this, &TNakliye::pcNakliyeChanging);
    pcNakliye->OnChange = Method(this, &TNakliye::pcNakliyeChange);
    NakliyeNo->SetCharCase(ecUpperCase);
    for (const int width : {90, 140, 110, 100, 400})
        SbInfo->AddPanel(width);
    SetUpCosts();
    SetUpDocuments();
    LinkLabels();
    pcNakliye->SetTabOrder(0);  // what lies at the bottom was placed first
    sgTumBelgeler->SetTabOrder(pnlSorgu->TabOrder() + 1);
    pnlBelge->SetTabOrder(sgTumBelgeler->TabOrder() + 1);
}

void TNakliye::BeforeDestruction()
{
    dsNakliye->OnDataChange = {};  // the fields go before the dataset
    dsNakliye->OnStateChange = {};
    TFormChild::BeforeDestruction();
}

// The keys of vouchers are brought up to date before the form is built. If that fails, the user
// sees the reason and the form does not open.
void TNakliye::FormCreate(TComponent* sender)
{
    try {
        EnsureDekontRefKeyUpdate(true);
    } catch (const std::runtime_error& refusal) {
        ShowMessageDialog(
            Msg(-4453, "The keys of vouchers were not updated") + ".\n" + QString::fromUtf8(refusal.what()), mkError);
        Abort();
    }
    TFormChild::FormCreate(sender);
    typed = new TTypedRecord(*this, *xqNakliye);
    // The lists are filled before the dataset opens, since the new record it begins goes through
    // AfterInsert to ShowRecord, which selects entries in them.
    FillLists();
    const QDateTime today = Today();
    neTar.SetDates({today.addDays(-1), today});
    neVadeTarih->SetDate(today);
    xqNakliye->SQL.SetText("SELECT * FROM NAKLIYE");
    xqNakliye->Open();
    // Called by hand, as nobody has left the list yet, so that the fields depending on the kind of
    // posting match the empty choice.
    cmbkayitSecimExit(nullptr);
    FocusLater(rgGirisCikis);
}

// The order of the entries is part of the logic, since other methods go by their index. In the
// direction, for instance, 0 is incoming and 1 outgoing.
void TNakliye::FillLists()
{
    const auto fill = [](TStrings& items, std::initializer_list<int> texts) {
        for (const int text : texts)
            items.Add(InvoiceText(text));
    };
    fill(rgGirisCikis->Items, {1290, 2734});
    fill(rgNakliyeTipi->Items, {2735, 2736, 2737});
    // The letters that are stored, in the order of the three texts above.
    for (const char* kind : {"G", "T", "R"})
        rgNakliyeTipi->Values.Add(kind);
    fill(BelgeTip->Items, {2484, 2485, 685, 2486});
    fill(HesSekGrp->Items, {3164, 3165, 3166, 3167});
    cmbkayitSecim->Items.Add(GetModuleMessageText(-2084));
    fill(cmbkayitSecim->Items, {3323, 3324});
    // One entry for each cost column, so an index here is an index there too. The texts lie in two
    // runs: entries 0 to 6 use 770 to 776, and from entry 7 on the number is 1814 plus the index,
    // so 7 uses 1821.
    for (int account = 0; account < int(std::size(GiderHesapKolonlari)); account++)
        cmbalishesabi->Items.Add(GetModuleMessageText(account < 7 ? 770 + account : 1814 + account, 4));
    fill(cmbDagitim->Items, {3332, 3333, 3058});
    for (TComboBox* list : {cmbkayitSecim.get(), cmbalishesabi.get(), cmbDagitim.get()})
        list->SetStyle(csDropDownList);
    // As many columns as entries put each of these groups on one line.
    for (TRadioGroup* group : {rgGirisCikis.get(), static_cast<TRadioGroup*>(rgNakliyeTipi)})
        group->SetColumns(group->Items.Count());
    BelgeTip->SetColumns(2);
    for (TRadioGroup* group : {BelgeTip.get(), HesSekGrp.get()})
        group->ShowItemIndex(0);
    cmbkayitSecim->SetItemIndex(pcNone);
}

void TNakliye::LinkLabels()
{
    LinkLabelOf(*NakFatNo, {1, 2}, "Numara");
    LinkLabelOf(*AracKodu, {1, 66}, "AracKodu");
    LinkLabelOf(*NakCarKod, {5, 2}, "CARI_KOD");
    for (TDBKEdit* province : {NeredenIl.get(), NereyeIl.get()})
        LinkLabelOf(*province, {22, 8}, "SehirKodu");
    for (TDBKEdit* district : {NeredenIlce.get(), NereyeIlce.get()})
        LinkLabelOf(*district, {22, 26}, "dbneIlce");
    LinkLabelOf(*DovTip, {18, 1}, "dov_sira");
    LinkLabelOf(*neKasaKod, {6, 1}, "ks_kod");
    neCari.LinkLabel(5, 2, "CARI_KOD");
}

// Finds the button of a field by its name, the field's name followed by RehBtn. Renaming either
// one breaks the pair, and the field must have such a button.
TRehberBtn& TNakliye::PickerOf(const TWinControl& field)
{
    return dynamic_cast<TRehberBtn&>(*FindComponent(field.Name() + "RehBtn"));
}

// An equal value is not written, so that merely showing a record does not turn it into a changed
// one. If the dataset refuses to be edited, nothing is written.
void TNakliye::SetAmount(const char* column, double value)
{
    if (value != Amount(column) && xqNakliye->Edit())
        xqNakliye->FieldByName(column).Set(value);
}

// ---- Which record is shown

void TNakliye::DropChanges()
{
    // The flag tells AfterCancel that this cancel is the form's own and must not begin a new
    // transport. It gets its former value back even when the cancel throws.
    const QScopedValueRollback<bool> own(writing, true);
    xqNakliye->Cancel();
}

// The changes are dropped before the insert, so that nothing of the former record is stored on the
// way.
void TNakliye::BeginNew()
{
    pcNakliye->SetActivePage(tsSabit);
    DropChanges();
    xqNakliye->Insert();
    ShowPages();
    FocusLater(NakliyeNo);
}

// These defaults apply to each new record, incoming and dated today. OpenNumber overwrites the
// direction afterwards with the one that was chosen.
void TNakliye::AfterInsert(TXKorSet& set)
{
    set.FieldByName("NAKLIYETARIHI").Set(Today());
    set.FieldByName("GIRISCIKIS").Set("G");
    set.FieldByName("NAKLIYETIPI").Set("G");
    ShowRecord();
}

void TNakliye::AfterCancel(TXKorSet&)
{
    // When the user cancels, the form goes on with a new transport; when DropChanges cancels, its
    // caller decides what comes next.
    if (!writing)
        BeginNew();
}

// A stored number shows its transport, as it is now; another one begins a transport that keeps the chosen direction.
void TNakliye::OpenNumber(const QString& number)
{
    // Read before anything else, because the insert below sets the direction back to incoming.
    const QString direction = Value("GIRISCIKIS");
    // The number of the transport that is already shown counts as a wish to start again from what
    // is stored.
    if (IsStored() && number == Number())
        DropChanges();
    if (xqNakliye->FindKey({number}))
        xqNakliye->ReFresh();  // another user may have changed or deleted it
    // Asked again after the refresh: if the transport was deleted meanwhile, the number no longer
    // counts as stored and begins a new one.
    if (IsStored() && number == Number())
        xqNakliye->Edit();
    else {
        DropChanges();
        xqNakliye->Insert();
        xqNakliye->FieldByName("NAKLIYENO").Set(number);
        xqNakliye->FieldByName("GIRISCIKIS").Set(direction);
    }
    // AfterInsert has shown the record already, but before number and direction were set, so it
    // has to be shown once more.
    ShowRecord();
    typed->Begin();
}

// Brings everything that is not bound to a column in line with the current record: the number, the
// direction, the rate, the carrier, the permitted choices and the pages.
void TNakliye::ShowRecord()
{
    NakliyeNo->SetText(Number());
    numberEntered = false;
    if (!Value("ENTEGREFKEY").isEmpty()) {  // what was chosen for another one would post it another way
        cmbkayitSecim->SetItemIndex(pcNone);
        cmbkayitSecimExit(nullptr);
    }
    rgGirisCikis->ShowItemIndex(Value("GIRISCIKIS") == "C" ? 1 : 0);
    const double total = Amount("TOPLAMMALIYET"), inCurrency = Amount("TOPLAMDOVMALIYET");
    // The rate is not read from a column but worked out from the two totals: 3500 against 100 in
    // currency gives 35. Without a currency or with a currency total of 0 it is 0, and then no
    // rated amounts are kept either.
    neKur->SetFloat(InCurrency() && inCurrency != 0 ? total / inCurrency : 0);
    rated = neKur->AsFloat() > 0 ? Rated() : TRated();
    ShowCarrier();
    OfferMatching(nullptr);
    AllowWithholding();
    ShowInCurrency();
    btnTamam->SetEnabled(total > 0);
    ShowPages();
}

// Documents and totals hang on a stored transport, so their pages appear only then. From that
// moment the direction is fixed as well.
void TNakliye::ShowPages()
{
    const bool stored = IsStored();
    tsBelge->SetTabVisible(stored);
    tsToplamlar->SetTabVisible(stored);
    rgGirisCikis->SetEnabled(!stored);
    // The picker offers transports of the current direction alone, so the restriction is set anew
    // whenever the record changes.
    PickerOf(*NakliyeNo).LURestriction = {"GIRISCIKIS = $1", {Incoming() ? "G" : "C"}};
    SbInfo->SetPanel(0, Msg(2381, "Transport"));
    SbInfo->SetPanel(1, Number());
    SbInfo->SetPanel(2, Msg(2383, "Transport date"));
    SbInfo->SetPanel(3, NakliyeTarihi->Text());
    SbInfo->SetPanel(4, {});
}

// No field means that the record as a whole changed. Of the single fields only the total matters,
// since a transport can be confirmed only with a cost above 0.
void TNakliye::dsNakliyeDataChange(TComponent*, TField* field)
{
    if (!xqNakliye->Active())
        return;
    if (!field || field->FieldName().compare("TOPLAMMALIYET", Qt::CaseInsensitive) == 0)
        btnTamam->SetEnabled(Amount("TOPLAMMALIYET") > 0);
}

// ---- The navigator

void TNakliye::Activate()
{
    TFormChild::Activate();
    BindNavigator();
}

// The navigator works on the first page alone and is released on the others. The two sets of
// buttons differ in two places: the sixth is on for a stored transport, the seventh for a new one.
void TNakliye::BindNavigator()
{
    if (!xqNakliye->Active())
        return;
    if (pcNakliye->ActivePage() != tsSabit)
        return Record.ResetDS();
    Record.SetDS(dsNakliye);
    Record.DBButonlari(IsStored() ? TButtonSet{0, 0, 0, 0, 0, 1, 0, 1} : TButtonSet{0, 0, 0, 0, 0, 0, 1, 1});
}

// ---- Storing and deleting

void TNakliye::SendBack(TTabSheet& page, TWinControl& field)
{
    // Shows the field that stopped the work and then ends it by an exception. It does not return
    // to its caller, which is why BeforePost can go from one check to the next without leaving.
    pcNakliye->SetActivePage(&page);
    BindNavigator();
    FocusLater(&field);
    Abort();
}

// What was posted is changed by a confirmation alone, which posts it anew; it gives the row another key first.
void TNakliye::CheckPosted()
{
    // Finds the row only if it still has the key that the form knows and something posted differs:
    // the date, either total by more than 0.004, or, for keys that begin with 11, the carrier. A
    // total of 360 against a stored 350 is refused. A confirmation has changed the key in the row
    // by then, so the query finds nothing and the post goes through.
    if (!TXQuery().RecSQL(
            Sql("Select 1 From NAKLIYE Where NAKLIYENO = %1 And ENTEGREFKEY = %2 And (NAKLIYETARIHI <> %3"
                " Or Abs(Coalesce(TOPLAMMALIYET, 0) - %4) > 0.004 Or Abs(Coalesce(TOPLAMDOVMALIYET, 0) - %5) > 0.004"
                " Or (Left(ENTEGREFKEY, 2) = '11' And NAKCARKOD Is Distinct From %6))",
                Number(), Value("ENTEGREFKEY"), xqNakliye->FieldByName("NAKLIYETARIHI").AsDateTime(),
                Amount("TOPLAMMALIYET"), Amount("TOPLAMDOVMALIYET"), Value("NAKCARKOD"))))
        return;
    NakliyeNo->SetText(Number());
    ShowMessageDialog(Msg(37050, "The cost of this transport was posted"), mkWarning);
    SendBack(*tsToplamlar, *cmbkayitSecim);
}

// Runs before each post, whether the user or the form asked for it. The form's own posts pass at
// once; others are checked first, and a new record is then stored here.
void TNakliye::BeforePost(TXKorSet&)
{
    if (writing)
        return;
    // An empty code is not missing, as carrier and vehicle may be left out. A code that was
    // entered must exist.
    const auto missing = [&](const char* statement, const char* column) {
        return !Value(column).isEmpty() && !TXQuery().RecSQL(Sql(statement, Value(column)));
    };
    if (Number().trimmed().isEmpty())
        SendBack(*tsSabit, *NakliyeNo);
    if (missing("Select 1 From CASABIT Where CARI_KOD = %1", "NAKCARKOD"))
        SendBack(*tsSabit, *NakCarKod);
    if (missing("Select 1 From ARAC Where ARACKODU = %1", "ARACKODU"))
        SendBack(*tsSabit, *AracKodu);
    if (xqNakliye->State() != dsInsert)
        return CheckPosted();

    // A new one takes its number and is stored in one transaction. The post that asked finds the work done.
    const QScopedValueRollback<bool> own(writing, true);
    const QString wanted = Number();
    TTransportNumber free(wanted);
    // The transaction opens before the number is drawn. If the post fails, number and record are
    // undone together.
    db::JoinedTransaction whole(Database());
    const QString number = free.GetUniqueNumber();
    xqNakliye->FieldByName("NAKLIYENO").Set(number);
    // This post calls the handler again, which returns at once because the flag is set.
    xqNakliye->Post();
    whole.commit();
    // The user hears of another number only after the commit, when it is certain. If 6 was typed
    // and taken meanwhile, the record may be stored as 7.
    if (number != wanted)
        ShowMessageDialog(Msg(3223, "Number %1 was taken meanwhile;").arg(wanted, number), mkError);
}

// The dataset would delete its row alone. Here everything that hangs on the transport goes with it, or nothing.
void TNakliye::BeforeDelete(TXKorSet&)
{
    if (writing)
        return;
    {
        const QScopedValueRollback<bool> own(writing, true);
        // The dataset's own question is switched off for the inner deletion, so that the user is
        // not asked a second time.
        const QScopedValueRollback<bool> asked(xqNakliye->DeleteWarning, false);
        db::JoinedTransaction whole(Database());
        // The postings and links are taken back while the record still exists, and its deletion
        // follows in the same transaction.
        TakeBackTransport(Number(), Caption());
        xqNakliye->Delete();
        whole.commit();
    }
    // Begun after the commit and outside the block, where the flag has its former value again. The
    // focus goes to the direction, which is chosen before the number.
    BeginNew();
    FocusLater(rgGirisCikis);
    Abort();  // it is done
}

// ---- Pages

void TNakliye::pcNakliyeChanging(TComponent*, bool& allowed)
{
    // The right is asked for only when a stored record without changes is left from the first
    // page; in other cases the change of page is not held up here.
    if (pcNakliye->ActivePage() != tsSabit || xqNakliye->State() != dsBrowse)
        return;
    const QDateTime date = xqNakliye->FieldByName("NAKLIYETARIHI").AsDateTime();
    // The right depends on the date of the transport, so after a refusal the user is led to the
    // date.
    allowed = CheckUserRight(-1, 0, poRecord, Number(), {}, date, &HataForm);
    if (!allowed) {
        HataForm.Kontrol();
        FocusLater(NakliyeTarihi);
    }
}

// The documents are read each time a page of a stored transport is opened, so the lists show what
// is there now. The pages come before the navigator, whose buttons depend on the one that is
// active.
void TNakliye::pcNakliyeChange(TComponent*)
{
    if (IsStored())
        ListDocuments();
    ShowPages();
    BindNavigator();
}
