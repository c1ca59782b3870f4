/*
 * Leads the window from a first page, where customers and filters are checked, to the lists of
 * debits and credits, and out again. btnIleriClick is the main path: it checks the customers,
 * takes their in-use marks through FlagKontrolIleri, has HareketleriGetir fill both sides, then
 * turns to the second page. Marks are taken before rows are read, and ReleaseMarks gives them back
 * on return to the first page, on closing and when FormGoster ends. A refusal is an Abort, which
 * stops the caller's remaining steps. The functions registered at the end open the same form for a
 * saved document.
 */
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/engine/open_items/in_use_marks.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/value_lists.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/links/label_link.h"
#include "module/ui/pickers/column_values.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include <QScopeGuard>

// A code typed by hand does not pass through the picker's condition, so TakeCustomer checks
// KeepsItems for itself.
const TPickerDef TCOzelFormEx::Customers{
    "CASABIT", {{"CARI_KOD", "#34540"}, {"CARI_ISIM", "#34502"}}, "#34528", "HESAPTUTMASEKLI = 'K'"};
// The first column of this picker and of the next two has to be the key, since KnownFilter looks a
// typed value up in columns[0].
const TPickerDef TCOzelFormEx::Currencies{"KUR", {{"SIRA", "#-193"}, {"ISIM", "#-201"}}, "#-193"};
const TPickerDef TCOzelFormEx::Projects{"PROJE", {{"PROJE_KODU", "#-1851"}, {"PROJE_ACIKLAMA", "#-201"}}, "#-1851"};
const TPickerDef TCOzelFormEx::Salespeople{
    "CARIPLASIYER", {{"PLASIYER_KODU", "#-4257"}, {"PLASIYER_ACIKLAMA", "#-201"}}, "#-4257"};

// SetUpRestriction reads and DoClose writes under this key; with another key the restrictions that
// users have kept would not be found.
static const QString kRestrictionKey = "KorvanOzelHesapKisit.4.0";

// ---- Setting up

TCOzelFormEx::TCOzelFormEx(TComponent* owner, std::optional<TDocumentRows> ofDocument)
    : TKorForm(owner, "COzelFormEx", {.tag = 34500, .width = 1320, .height = 660, .catalogue = 1}),
      document(std::move(ofDocument))
{}

void TCOzelFormEx::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    SetUpChoices();
    SetUpFilters();
    SetUpRestriction();
    for (TSide* side : {&Borc, &Alacak})
        SetUpGrid(*side);
    for (TEdit* name : {CariIsim_Edit1.get(), CariIsim_2.get(), CariKod_Edit2.get(), CariIsim_Edit2.get()})
        name->SetEnabled(false);
    for (TKorEdit* total : {CM_BORCT.get(), CM_ALACT.get(), BakiyeEdit.get()}) {
        total->SetReadOnly(true);
        total->TabStop = false;
    }
    // A credit document has its own side, the credits, on top; a debit document and the menu have
    // the debits there.
    const bool creditsFirst = document && !document->Debit;
    TGroupBox &upper = creditsFirst ? *GroupBox4 : *GroupBox3, &lower = creditsFirst ? *GroupBox3 : *GroupBox4;
    upper.SetAlign(alTop);
    upper.SetHeight(document ? 150 : 205);
    lower.SetAlign(alClient);
    // The upper box takes the smaller tab order, so that Tab still runs from top to bottom after a
    // swap: with orders 0 and 1 and credits first, GroupBox4 gets 0.
    upper.SetTabOrder(std::min(upper.TabOrder(), lower.TabOrder()));
    pnlAlt->SetHeight(46);
    pnlAlt2->SetHeight(142);
    GroupBox1->SetWidth(Width() / 2);
    BATSheet->SetTabVisible(false);
    OzelHesapPControl->OnChange = Method(this, &TCOzelFormEx::OzelHesapPControlChange);
    KaydetBtn->SetKorButtonType(kbtnOk);
    btnIleri->SetKorButtonType(kbtnNext);
}

// The place of an item is its value: Filter and ListDocument cast ItemIndex to TRowDate and
// TBalanceState, and RateOf compares it with TParityDate. Captions moved without the enums would
// filter, sort or convert by something else.
void TCOzelFormEx::SetUpChoices()
{
    const auto offer = [](TRadioGroup& group, const QStringList& items, int chosen) {
        for (const QString& item : items)
            group.Items.Add(item);
        group.SetColumns(int(items.size()));
        group.SetItemIndex(chosen);
    };
    offer(*VadeKayit_Tar, {Msg(5, 366, "Due date"), Msg(5, 353, "Date of record")}, 0);
    offer(*grpFIFO, {Msg(5, 366, "Due date"), Msg(5, 2518, "Date of record")}, 0);
    offer(*AcKapHepsi, {Msg(5, 594, "Open"), Msg(5, 741, "Closed"), Msg(5, 595, "All")},
        int(document ? TBalanceState::Open : TBalanceState::All));
    cmbParite->SetStyle(csDropDownList);
    for (const QString& day : {Msg(-6342, "Date of the debit"), Msg(-6343, "Date of the credit"), Msg(-6344, "Today")})
        cmbParite->Items.Add(day);
    cmbParite->SetItemIndex(0);
    // When ClosesByCurrency() holds, the list is locked with its first item, the date of the
    // debit, chosen.
    cmbParite->SetEnabled(!ClosesByCurrency());
}

// A document has chosen its rows: no filter counts.
void TCOzelFormEx::SetUpFilters()
{
    const TG_VClass& company = NeededSession().Company();
    // Switches field, picker button and label together, so that a filter ruled out by the
    // company's settings or by a document can be reached in neither way.
    const auto offer = [&](TWinControl& field, const char* picker, bool used, bool several) {
        auto& button = dynamic_cast<TRehberBtn&>(*FindComponent(picker));
        button.MultipleChoice = several;
        button.SetEnabled(used && !document);
        field.SetEnabled(used && !document);
        EnableLabelOf(field);
    };
    offer(*CariKod_Edit1, "CariRehberBtn", true, false);
    offer(*Carikod_2, "SpeedButton1", true, false);
    offer(*edtDov, "RehbDovKisit", company.DovizTakibi == 'E', true);
    offer(*edtProje, "rehProje", NeededSession().State().ProjeUygulamasiVar == 'E', true);
    offer(*edtPlas, "PlasKodRehBtn", company.PlasiyerVar == 'E', true);
    edtRKod2->SetEnabled(company.Crapkod == 'E' && !document);
    for (TKorMaskEdit* date : {Tar__1.get(), Tar__2.get()})
        date->SetEditMask(GetDateEditMask());
    grpTarih->SetEnabled(!document);
    ViewKisitSiralaKisit->SetEnabled(!document);
    LinkLabelOf(*CariKod_Edit1, {5, 2}, "CARI_KOD");
    LinkLabelOf(*Carikod_2, {5, 2}, "CARI_KOD");
    LinkLabelOf(*edtDov, {18, 1}, "SIRA");
}

void TCOzelFormEx::SetUpRestriction()
{
    // A document names its rows by key and never comes to Filter(), so the restriction frame is
    // left without columns.
    if (document)
        return;
    // Each column stands beside the number of its caption; the loop below splits them into two
    // lists whose places must match.
    static const std::pair<const char*, int> columns[] = {{"SUBE_KODU", 1051}, {"CARI_KOD", 1014}, {"TARIH", 362},
        {"VADE_TARIHI", 366}, {"BELGE_NO", 2319}, {"ACIKLAMA", 365}, {"HKA", 2320}, {"BORC", 367}, {"ALACAK", 368},
        {"DOVIZ_TURU", 392}, {"DOVIZ_TUTAR", -1691}, {"RAPOR_KODU", 2321}, {"HAREKET_TURU", 394}, {"MIKTAR", 1886},
        {"KAPATILMIS_TUTAR", 423}, {"ODEME_GUNU", 397}, {"FIRMA_DOVIZ_TIPI", 2617}, {"FIRMA_DOVIZ_TUTARI", 2618},
        {"PLASIYER_KODU", 316}, {"ENT_REF_KEY", 2324}, {"INC_KEY_NUMBER", 401}, {"RAPOR_KODU2", 399},
        {"PROJE_KODU", 1052}};
    QStringList names, captions;
    for (const auto& [name, caption] : columns) {
        names += name;
        captions += GetModuleMessageText(caption, 5);
    }
    TXQuery fields;
    // 1 = 2 holds for no row, so the query brings the description of the columns without any
    // movement.
    fields.RecSQL("Select " + names.join(", ") + " From CAHAR Where 1 = 2");
    ViewKisitSiralaKisit->Activate(&fields, captions, "CAHAR");
    ViewKisitSiralaKisit->OnNeedGuide = Method(this, &TCOzelFormEx::ViewKisitSiralaKisitNeedGuide);
    if (const QString kept = TUserValues::Read(kRestrictionKey, "FullXMLData"); !kept.isEmpty())
        ViewKisitSiralaKisit->SetFullData(kept);
}

void TCOzelFormEx::ViewKisitSiralaKisitNeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
{
    // The values offered are limited to the customers named so far; before one is named, 1 = 1
    // lets all movements through.
    PickColumnValue("CAHAR", field, caption, value, Codes().isEmpty() ? "1 = 1" : Sql("CARI_KOD In %1", Codes()));
}

void TCOzelFormEx::FormGoster(const QString& TahCekSenNo)
{
    // Runs on each way out, a throw included. After a normal close DoClose has released the marks
    // already, and the second call finds heldCustomers empty.
    const auto release = qScopeGuard([this] { ReleaseMarks(); });
    fTahCekSenNo = TahCekSenNo;
    // value() throws if the form was made without a document, so this method is for document forms
    // alone.
    CariKod_Edit1->SetText(document.value().Customer);
    CokKapat->SetChecked(true);
    Event([this] { btnIleriClick(nullptr); });
    // ListDocument fills the sides after both lists have passed its checks. If the document's own
    // side is empty here, it gave up or returned early and there is nothing to show.
    if (!(document->Debit ? Borc : Alacak).Rows.empty())
        ShowModal();
}

void TCOzelFormEx::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // A link that names a customer skips the first page: the code is entered and the button
    // pressed for the user. Other names and empty values are passed over.
    for (const TControlValue& value : values)
        if (value.Name.compare("CARI_KOD", Qt::CaseInsensitive) == 0 && !value.Value.isEmpty()) {
            OzelHesapPControl->SelectPage(CariTSheet);
            CariKod_Edit1->SetText(value.Value);
            btnIleriClick(nullptr);
        }
}

// ---- The first page

QStringList TCOzelFormEx::Codes() const
{
    // Gives none, one or two codes, the first field's before the second's. FlagKontrolIleri relies
    // on that order and compares the lists whole, so the same two codes exchanged count as a
    // change.
    QStringList codes{CariKod_Edit1->Text().trimmed(), Carikod_2->Text().trimmed()};
    codes.removeAll("");
    codes.removeDuplicates();
    return codes;
}

// Adds up the customers of both fields: debits of 1000 and 400 and credits of 300 and 900 give
// 1400, 1200 and a balance of 200. A negative balance means more credit than debit.
void TCOzelFormEx::ShowCustomers()
{
    double debit = 0, credit = 0;
    for (const QString& code : Codes()) {
        const TItemCustomer customer = TItemCustomer::Read(code);
        debit += customer.Debit;
        credit += customer.Credit;
    }
    CariKod_Edit2->SetText(CariKod_Edit1->Text());
    CariIsim_Edit2->SetText(CariIsim_Edit1->Text());
    CM_BORCT->SetFloat(debit);
    CM_ALACT->SetFloat(credit);
    BakiyeEdit->SetFloat(debit - credit);
}

// The name is written even when the customer is refused. Refusal is told by the message and the
// result, without a throw; the callers then Abort.
bool TCOzelFormEx::TakeCustomer(TKorEdit& code, TEdit& name)
{
    const TItemCustomer customer = TItemCustomer::Read(code.Text().trimmed());
    name.SetText(customer.Name);
    if (!customer.KeepsItems) {
        ShowMessageDialog(Msg(5, 687, "There is no such customer, or his account"), mkNotice);
        if (code.CanFocus())
            code.SetFocus();
    }
    return customer.KeepsItems;
}

// A second customer goes only with a first one in lira.
void TCOzelFormEx::CariKod_Edit1Exit(TComponent*)
{
    // Both an empty and a refused code end in Abort, so btnIleriClick gets past this call only
    // with a usable first customer. FlagKontrolIleri needs that when it takes customers.first().
    const QString code = CariKod_Edit1->Text().trimmed();
    if (code.isEmpty() || !TakeCustomer(*CariKod_Edit1, *CariIsim_Edit1)) {
        if (CariKod_Edit1->CanFocus())
            CariKod_Edit1->SetFocus();
        Abort();
    }
    if (TItemCustomer::Read(code).Currency != 0) {
        Carikod_2->SetText({});
        CariIsim_2->SetText({});
    }
    ShowCustomers();
}

void TCOzelFormEx::Carikod_2Exit(TComponent*)
{
    const QString first = CariKod_Edit1->Text().trimmed(), second = Carikod_2->Text().trimmed();
    if (!second.isEmpty() && second == first) {
        Carikod_2->SetFocus();
        Abort();
    }
    // Beside a first customer in a foreign currency a second code is cleared without a message,
    // and the rest goes on as if none had been typed.
    if (second.isEmpty() || TItemCustomer::Read(first).Currency != 0) {
        Carikod_2->SetText({});
        CariIsim_2->SetText({});
    } else if (!TakeCustomer(*Carikod_2, *CariIsim_2)) {
        Abort();
    }
    ShowCustomers();
}

// What a picker of several values has written is not looked up again. Lira is no row of the currencies.
bool TCOzelFormEx::KnownFilter(TCustomEdit& field)
{
    const QStringList values = FilterValues(field.Text().trimmed());
    // A further field wired to FilterExit would be checked against the salespeople, as that is the
    // choice left over.
    const TPickerDef& source = &field == edtDov.get() ? Currencies : &field == edtProje.get() ? Projects : Salespeople;
    // One value that is no whole number refuses the whole field, even among several.
    if (&source == &Currencies && !std::ranges::all_of(values, IsIntegerText))
        return false;
    // An empty field has no values and passes here, too.
    if (values.size() != 1 || (&source == &Currencies && values[0] == "0"))
        return true;
    return CheckFilterValueExists(source.table, source.columns[0].field, values[0]);
}

void TCOzelFormEx::FilterExit(TComponent* sender)
{
    if (auto& field = dynamic_cast<TCustomEdit&>(*sender); !KnownFilter(field))
        field.SetFocus();
}

// SortedBy and RangeOf are separate choices: rows can be limited by due date and yet sorted by
// date of record.
TCustomerRowFilter TCOzelFormEx::Filter() const
{
    return {.Customers = Codes(),
        .State = TBalanceState(AcKapHepsi->ItemIndex()),
        .SortedBy = TRowDate(grpFIFO->ItemIndex()),
        .RangeOf = TRowDate(VadeKayit_Tar->ItemIndex()),
        .Range = {Tar__1->Date(), Tar__2->Date()},
        .RaporKodu2 = edtRKod2->Text().trimmed(),
        .Currencies = FilterValues(edtDov->Text().trimmed()),
        .Projects = FilterValues(edtProje->Text().trimmed()),
        .Salespeople = FilterValues(edtPlas->Text().trimmed()),
        .Restriction = ViewKisitSiralaKisit->SQLTxt(),
        .Order = ViewKisitSiralaKisit->OrderTxt().trimmed()};
}

// Each step may throw and leave those after it undone: a refused customer gets no marks, and a
// customer held by another user gets no lists.
void TCOzelFormEx::btnIleriClick(TComponent*)
{
    CariKod_Edit1Exit(nullptr);  // its key presses the button without leaving a field
    if (!document)
        Carikod_2Exit(nullptr);
    // Comes before the rows are read; otherwise another window could close some of them between
    // the reading and the marking.
    FlagKontrolIleri();
    // ListDocument and CloseQuery ask whether something was closed since this point, so the reset
    // comes before the listing.
    KapatmaYapildi = false;
    // An amount can be typed for a single pair; with several marks the field shows the total of
    // the marks.
    for (TSide* side : {&Borc, &Alacak})
        side->Bakiye.SetEnabled(!CokluKapatma());
    HareketleriGetir();
    BATSheet->SetTabVisible(true);
    OzelHesapPControl->SetActivePage(BATSheet);
    // A debit document has its debits marked already, so the user goes on in the credits; a credit
    // document and the menu begin in the debits.
    FocusLater(document && document->Debit ? cx_Alacak_Grid.get() : cx_Borc_Grid.get());
}

// Going back frees the customers for other users and hides the lists. The way forward is
// btnIleriClick again, which takes the marks and reads the rows anew.
void TCOzelFormEx::OzelHesapPControlChange(TComponent*)
{
    if (OzelHesapPControl->ActivePage() != CariTSheet)
        return;
    ReleaseMarks();
    BATSheet->SetTabVisible(false);
}

// ---- The lists

void TCOzelFormEx::HareketleriGetir()
{
    // The marks of the driving side are about to go, so btnFIFOClick has to choose a side again.
    driving = nullptr;
    // Refreshes both grids on each way out, also when ListDocument gives up or returns with
    // nothing listed.
    const auto show = qScopeGuard([this] {
        for (TSide* side : {&Borc, &Alacak})
            side->Grid.ApplyChanges();
    });
    for (TSide* side : {&Borc, &Alacak}) {
        // Marked holds plain pointers into Rows and is therefore emptied first. The grid is told
        // before new rows are read, as its records are places in Rows.
        side->Marked.clear();
        side->Rows.clear();
        side->Grid.ApplyChanges();
    }
    if (document)
        ListDocument();
    else
        for (TSide* side : {&Borc, &Alacak})
            side->Rows = ListCustomerRows(Filter(), side->Debit);
    SecimPaneliniGuncelle();
}

void TCOzelFormEx::ListDocument()
{
    document->State = TBalanceState(AcKapHepsi->ItemIndex());
    document->SortedBy = TRowDate(grpFIFO->ItemIndex());
    // Both lists stay in locals until the checks are passed, so a throw or an early return leaves
    // the two sides empty.
    TOpenRows ownRows = ListDocumentRows(*document);
    // An empty list is a reason to leave only before the first closing; after one it may simply
    // mean that nothing is open any more.
    if (ownRows.empty() && !KapatmaYapildi)
        GiveUp(Msg(5, 1520, "The document has no movement to close."));
    const TItemCustomer customer = TItemCustomer::Read(document->Customer);
    // The first row stands for the whole document. An account in currency 1 with a document in 0
    // lists nothing; an account in 0 takes any.
    if (!ownRows.empty() && customer.Foreign && customer.Currency != 0 && customer.Currency != ownRows.front()->DovTip)
        return;  // it is not in the currency of the account
    TOpenRows otherRows = ListCounterRows(*document, ownRows);
    if (otherRows.empty() && !KapatmaYapildi)
        GiveUp(Msg(5, 1521, "The customer has no open movement on the other side"));

    TSide &own = document->Debit ? Borc : Alacak, &other = Other(own);
    own.Rows = std::move(ownRows);
    other.Rows = std::move(otherRows);
    for (TSide* side : {&own, &other}) {
        TPickedRows marked;
        for (const auto& row : side->Rows)
            if (side == &own || (!fTahCekSenNo.isEmpty() && row->BelgeNo == fTahCekSenNo))
                marked.push_back(row.get());
        // Without multiple closing one mark a side may stay, and the last is kept: of three own
        // rows, the third.
        side->SetMarked(CokluKapatma() || marked.empty() ? marked : TPickedRows{marked.back()});
    }
}

// ---- One user a customer

static const TSpecialParam closingByMany{
    "OZHES", "FLAGATILMASIN", 44006, "Several windows may close the open items of one customer"};

// From the menu the customer is marked in use whatever the parameter says; it counts for documents
// alone.
bool TCOzelFormEx::FlagAtilsinMi() const { return !document || !closingByMany.IsOn(); }

// An administrator may take the customer from whoever has him.
void TCOzelFormEx::FlagKontrolIleri()
{
    if (!FlagAtilsinMi())
        return;
    const QStringList customers = Codes();
    // The old marks go first, as heldCustomers is overwritten below and they could not be found
    // again.
    if (customers != heldCustomers)
        ReleaseMarks();
    // For a document OzelHesapEkrani has looked for a mark before making the form. A mark of the
    // user's own does not stop him here.
    if (const auto mark = document ? std::nullopt : TInUseMark::Of(customers.first()); mark && !mark->Own) {
        if (!IsAdministrator()) {
            ShowMessageDialog(mark->FlagSahibiMetni(), mkNotice);
            Abort();
        }
        const QString question = customers.first() + ' ' + Msg(5, 2884, "is to be taken from that user?");
        if (ShowMessageDialog(mark->FlagSahibiMetni() + "\r\n\r\n" + question, mkYesNo) != mrYes)
            Abort();
        FlagOff(customers, true);
    }
    // The list is stored before FlagAt runs, so that ReleaseMarks also clears up after a call that
    // failed halfway.
    FlagAt(heldCustomers = customers);
}

// Can be called twice, since exchange empties heldCustomers before FlagOff runs. Errors must not
// leave it: FormGoster calls it from a scope guard, where an escaping exception would end the
// program.
void TCOzelFormEx::ReleaseMarks()
{
    try {
        if (!heldCustomers.isEmpty())
            FlagOff(std::exchange(heldCustomers, {}));
    } catch (const std::exception& error) {  // the connection is gone, and its marks count no longer
        LogError("open items", QString::fromUtf8(error.what()));
    }
}

// ---- The way out

void TCOzelFormEx::GiveUp(const QString& reason)
{
    ShowMessageDialog(reason, mkNotice);
    // Set before Close, so that CloseQuery neither asks nor refuses.
    leaving = true;
    // During the first listing of FormGoster the window is not shown yet, and there is nothing to
    // close.
    if (Visible())
        Close();
    Abort();
}

static const TSpecialParam closingIsRequired{
    "CARI", "OZELHESAPZORUNLU", 44007, "The window that closes open items is left only"};

bool TCOzelFormEx::CloseQuery()
{
    // The base class decides alone for the menu, after GiveUp, and when the other side has no row
    // left to close against.
    if (!document || leaving || (document->Debit ? Alacak : Borc).Rows.empty())
        return TKorForm::CloseQuery();
    if (closingIsRequired.IsOn() || GetCachedParamQuery(PRM_CARI)->IsOn("OZHES_CIKILMASIN")) {
        ShowMessageDialog(Msg(-2623, "The document must be closed in full"), mkNotice);
        return false;
    }
    const QString question = KapatmaYapildi
        ? Msg(5, 1522, "A part of the document stays open.") + ' ' + Msg(-1427, "Go on?")
        : Msg(5, 2893, "Leave without closing the document?");
    return ShowMessageDialog(question, mkYesNo) == mrYes;
}

void TCOzelFormEx::DoClose(TCloseAction& action)
{
    TKorForm::DoClose(action);
    ReleaseMarks();
    // A document's form belongs to the unique_ptr in OzelHesapEkrani, and caFree would free it a
    // second time. Its restriction frame was not set up either, so writing it would replace what
    // the user has kept from the menu.
    if (document)
        return;
    TUserValues::Write(kRestrictionKey, "FullXMLData", ViewKisitSiralaKisit->FullData());
    action = caFree;
}

// ---- For a document

// The document is saved by now: whatever fails here is told, and does not reach its caller.
static bool OzelHesapEkrani(
    const QString& customer, bool debit, const QStringList& keys, TComponent* owner, bool always)
{
    try {
        TDocumentRows document{.Customer = customer, .Debit = debit};
        for (const QString& key : keys)
            document.Keys.push_back(key.toInt());
        // True means that nothing failed, not that the rows were closed: it is also the answer
        // when there is nothing to close or the user leaves a part open.
        if (!always && !KapatilacakHareketVar(document))
            return true;
        // Stricter than FlagKontrolIleri: any mark stops it, the user's own from another window
        // included, and an administrator is not asked.
        if (!closingByMany.IsOn() && TInUseMark::Of(customer))
            RaiseWarning(Msg(-6378, "The items of this customer are being closed in another window"));
        const std::unique_ptr<TCOzelFormEx, TFreeDialog> form(
            TBasisKorForm::DilCreate<TCOzelFormEx>({.module = 5, .program = 14}, owner, std::move(document)));
        form->FormGoster();
        return true;
    } catch (const EAbort&) {
    } catch (const EKorvanWarning& warning) {
        ShowMessageDialog(QString::fromUtf8(warning.what()), mkNotice);
    } catch (const std::exception& error) {
        ShowMessageDialog(WithoutSecrets(QString::fromUtf8(error.what())), mkError);
    }
    return false;
}

// key counts only when keys is empty. A document with nothing to close passes without a window, as
// always is false.
static bool OzelHesapKapatmaEx(TBasisClass&, const QString& customer, bool debit, int key, const QStringList& keys)
{
    return OzelHesapEkrani(customer, debit, keys.isEmpty() ? QStringList{QString::number(key)} : keys, nullptr, false);
}

// The lambda is there for its registrations, which run during static initialisation; the value
// itself tells nothing.
static const bool closingOffered = [] {
    RegisterExport<open_items::OzelHesapEkrani>(open_items::Library, "OzelHesapEkrani", OzelHesapEkrani);
    RegisterExport<open_items::OzelHesapKapatmaEx>(open_items::Library, "OzelHesapKapatmaEx", OzelHesapKapatmaEx);
    return true;
}();
