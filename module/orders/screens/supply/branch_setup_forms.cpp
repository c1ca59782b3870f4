/*
 * Maintains two tables for dispatch between branches: the warehouses of other branches that a
 * branch may ship from, with the people to be told, and the customer that stands for a branch.
 * Leaving a key box looks its code up in the database, shows the name beside it, and, once the key
 * is complete, finds the record or begins a new one. ShowRecord goes the other way and fills the
 * unbound boxes from the record. Check repeats the lookups on the values in the record and aborts
 * at the first code that is not valid.
 */
#include "module/orders/screens/supply/branch_setup_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/ui/controls/user_picker.h"
#include "platform/base/errors.h"
#include <QScopedValueRollback>

const TPickerDef ShippingBranches{"TBLSUBELER",
    {{"SUBE_KODU", "#1111"}, {"UNVAN", "#32326"}, {"ILCE", "#32257"}, {"ADRES", "#32379"}}, "#1111", "SUBE_KODU<>-1"};

using TFoundName = std::optional<QString>;  // none: the code is not valid

// Takes the first field of the first row. A row with an empty name still counts as found, which is
// why the result is an optional and not just a text.
static TFoundName NameBy(const QString& statement)
{
    TXQuery q;
    return q.RecSQL(statement) ? TFoundName(q.Fields(0).AsString()) : std::nullopt;
}

// Fails for an empty text, for "12a" and for a number too large for an int. Without this test
// toInt would turn such a text into 0, and branch or warehouse 0 would be looked up.
static bool IsWholeNumber(const QString& text)
{
    bool whole = false;
    text.toInt(&whole);
    return whole;
}

static TFoundName ShippingBranchName(const QString& code)
{
    return IsWholeNumber(code) ? NameBy(Sql("Select UNVAN From TBLSUBELER Where SUBE_KODU = %1", code.toInt()))
                               : std::nullopt;
}

// One of another branch of the same business unit; -1 stands for all.
static TFoundName ForeignWarehouseName(const QString& code, const QString& branch)
{
    // The code for all warehouses is answered here, without a row in the table.
    if (code == "-1")
        return Msg(4, 3116, "All warehouses");
    // Rows of unit -1 belong to every unit. A branch text that is no number counts as 0 in this
    // query, so a found warehouse says nothing about the branch; the callers check that
    // separately.
    return IsWholeNumber(code)
        ? NameBy(Sql("Select DEPOADI From SEVKYETKIDEPOREH Where DEPOKODU = %1 And ISLETMEKODU In (-1,%2) And "
                     "SUBEKODU <> %3",
            code.toInt(), NeededSession().Company().IsletmeKodu, branch.toInt()))
        : std::nullopt;
}

static TFoundName CommonCustomerName(const QString& code)  // he belongs to no branch
{
    return NameBy(Sql("Select CARI_ISIM From CASABIT Where SUBE_KODU = -1 And CARI_KOD = %1", code));
}

// An empty field may be left; the save asks for it.
static bool ShowNameOrStay(TWinControl& code, TKorEdit& name, const TFoundName& found)
{
    name.SetText(found.value_or(QString()));
    if (!found && !code.Text().isEmpty())
        code.Form()->FocusLater(&code);
    return found.has_value();
}

// Stricter than ShowNameOrStay: an empty code stops as well. Abort leaves Check, so the codes
// after this one are not looked at.
static void StopUnlessFound(TWinControl& code, const TFoundName& found)
{
    if (found)
        return;
    code.Form()->FocusLater(&code);
    Abort();
}

// And adds to the restriction the picker already has, so branch -1 stays hidden. It works on the
// picker of this one box; the shared definition is not touched.
static void OfferOwnUnit(const TWinControl& branch)
{
    run_fields::PickerOf(branch)->LURestriction.And(
        "ISLETME_KODU in (-1,$1)", {QString::number(NeededSession().Company().IsletmeKodu)});
}

// ---- Warehouses of other branches

const TPickerDef TfrmOtherBranchWarehousePermissions::Warehouses{
    "SEVKYETKIDEPOREH", {{"DEPOKODU", "#508"}, {"DEPOADI", "#32373"}, {"SUBEKODU", "#1111"}}, "#32372"};

TfrmOtherBranchWarehousePermissions::TfrmOtherBranchWarehousePermissions(TComponent* owner)
    : TTanimFrm(owner, "frmOtherBranchWarehousePermissions", {.tag = 32370, .width = 980, .height = 560},
        "TBLSIPSEVKYETKI", {"YETSUBE_KODU", "DEPO_KODU"})
{
    edtBranchName->SetEnabled(false);
    edtWarehouseName->SetEnabled(false);
    tagUsers->SetMultiLine(true);
    tagUsers->AutoHeight = true;
    // The tag editor has no bound field, so this handler is what brings typed tags into the
    // record.
    tagUsers->OnChange = Method(this, &TfrmOtherBranchWarehousePermissions::TagsChange);
}

void TfrmOtherBranchWarehousePermissions::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    OfferOwnUnit(*edtBranch);
    Columns({{32371, "YETSUBE_KODU", 130}, {32326, "UNVAN", 150}, {32372, "DEPO_KODU", 160}, {32373, "DEPOADI", 140},
        {32374, "BILMES", 120}, {32375, "BILEPOSTA", 70}, {32376, "BILMESTITLE", 160}});
    // The rows come from SIPSEVKYETKIEKR, which also supplies the names UNVAN and DEPOADI for the
    // columns; the constructor gives the base TBLSIPSEVKYETKI and its key fields.
    Open("select * from SIPSEVKYETKIEKR", "YETSUBE_KODU, DEPO_KODU");
}

// The key boxes and the tags are not bound to the record and are copied by hand. A code that no
// longer exists just shows an empty name; the focus does not move, since nobody is leaving a
// field.
void TfrmOtherBranchWarehousePermissions::ShowRecord()
{
    const QString branch = Tanim->FieldByName("YETSUBE_KODU").AsString();
    const QString warehouse = Tanim->FieldByName("DEPO_KODU").AsString();
    edtBranch->SetText(branch);
    edtBranchName->SetText(ShippingBranchName(branch).value_or(QString()));
    edtWarehouse->SetText(warehouse);
    edtWarehouseName->SetText(ForeignWarehouseName(warehouse, branch).value_or(QString()));
    ShowRecipients(Tanim->FieldByName("BILKULLANICI").AsString().split(';', Qt::SkipEmptyParts));
    // Moving to another record does not click the boxes, so the dependent fields are set here.
    NoticeClick(nullptr);
}

void TfrmOtherBranchWarehousePermissions::edtBranchExit(TComponent*)
{
    ShowNameOrStay(*edtBranch, *edtBranchName, ShippingBranchName(edtBranch->Text()));
    // Replaces the whole restriction, since the one for the previous branch must go. For unit 1
    // and branch 3 it reads ISLETMEKODU in (-1,1) and SUBEKODU<>3. toInt keeps the value a number
    // even if the box is empty.
    run_fields::PickerOf(*edtWarehouse)->LURestriction = {"ISLETMEKODU in (-1,$1) and SUBEKODU<>$2",
        {QString::number(NeededSession().Company().IsletmeKodu), QString::number(edtBranch->Text().toInt())}};
}

void TfrmOtherBranchWarehousePermissions::edtWarehouseExit(TComponent*)
{
    const QString branch = edtBranch->Text(), warehouse = edtWarehouse->Text();
    // The key has two parts, so the record is sought here and not on leaving the branch, and only
    // if both codes are valid.
    if (ShowNameOrStay(*edtWarehouse, *edtWarehouseName, ForeignWarehouseName(warehouse, branch))
        && ShippingBranchName(branch))
        FindOrBegin({{"YETSUBE_KODU", branch}, {"DEPO_KODU", warehouse}});
}

void TfrmOtherBranchWarehousePermissions::Check()
{
    const QString branch = Tanim->FieldByName("YETSUBE_KODU").AsString();
    // The branch comes first because the warehouse is judged against it.
    StopUnlessFound(*edtBranch, ShippingBranchName(branch));
    StopUnlessFound(*edtWarehouse, ForeignWarehouseName(Tanim->FieldByName("DEPO_KODU").AsString(), branch));
}

void TfrmOtherBranchWarehousePermissions::NoticeClick(TComponent*)
{
    // One kind of notice is enough to need a title and recipients. They are merely disabled
    // otherwise; what is stored stays.
    const bool tells = chkMessage->Checked() || chkMail->Checked();
    run_fields::Enable(*edtTitle, tells);
    run_fields::Enable(*tagUsers, tells);
    btnUsers->SetEnabled(tells);
}

// A recipient is stored as an address, or as a user's single sign-on number.
static const TKullanP* UserBehind(const QString& entry, const TKullanPEngine& users)
{
    return entry.toInt() > 0 ? users.FindUserBySSOUserId(entry.toInt()) : nullptr;
}

void TfrmOtherBranchWarehousePermissions::ShowRecipients(const QStringList& entries)
{
    // Changing the tags may call TagsChange, which would write the record while it is only being
    // displayed. The old value of the flag comes back on leaving the function.
    const QScopedValueRollback quiet(showing, true);
    tagUsers->Tags.Clear();
    for (const QString& entry : entries) {
        const TKullanP* user = UserBehind(entry, users);
        tagUsers->Tags.Add(user ? user->KULLANICI_ISIM : entry);
    }
}

void TfrmOtherBranchWarehousePermissions::TakeRecipients(const QStringList& entries)
{
    // States below dsEdit are not editing. With no record to write to, the tags are emptied again.
    if (Tanim->State() < dsEdit && Tanim->IsEmpty())
        return ShowRecipients({});
    if (Tanim->State() < dsEdit)
        Tanim->Edit();
    // Each entry ends with a semicolon: 7 and 12 are stored as "7;12;", and no entries as an empty
    // text. Readers split with SkipEmptyParts, so the last semicolon adds no entry.
    Tanim->FieldByName("BILKULLANICI").Set(entries.isEmpty() ? QString() : entries.join(';') + ';');
    // Shown again from the entries, so that a typed name and a rejected tag both end up as what is
    // stored.
    ShowRecipients(entries);
}

void TfrmOtherBranchWarehousePermissions::TagsChange(TComponent*)
{
    if (showing)
        return;
    // A number whose user is unknown is shown as it is and is neither a name nor an address.
    // Comparing with the stored entries keeps it from being lost when another tag changes.
    const QStringList stored = Tanim->FieldByName("BILKULLANICI").AsString().split(';', Qt::SkipEmptyParts);
    QStringList entries;
    for (int i = 0; i < tagUsers->Tags.Count(); i++) {
        const QString tag = tagUsers->Tags[i];
        // A name is stored as the user's number. A user without one cannot be stored that way, and
        // his tag is dropped unless it is an address or was stored before.
        if (const TKullanP* user = users.FindUserByKorvanUserName(tag); user && user->SSOUSERID)
            entries += QString::number(user->SSOUSERID);
        else if (IsValidEmail(tag) || stored.contains(tag))
            entries += tag;
    }
    // Two tags that lead to user 7 give 7 twice; one is kept.
    entries.removeDuplicates();
    TakeRecipients(entries);
}

void TfrmOtherBranchWarehousePermissions::btnUsersClick(TComponent*)
{
    QStringList entries;
    QSet<int> ticked;
    // Known users go to the picker as ticks, so unticking removes them. Addresses and unknown
    // numbers cannot be shown there and are carried over.
    for (const QString& entry : Tanim->FieldByName("BILKULLANICI").AsString().split(';', Qt::SkipEmptyParts))
        if (const TKullanP* user = UserBehind(entry, users))
            ticked += user->SSOUSERID;
        else
            entries += entry;
    const auto chosen = ShowLookupUsers(ticked);
    // Without a result nothing is written, whereas an empty choice goes on and removes the users.
    if (!chosen)
        return;
    for (const TKullanP& user : *chosen)
        if (user.SSOUSERID)
            entries += QString::number(user.SSOUSERID);
    TakeRecipients(entries);
}

// ---- Customers of branches

const TPickerDef TfrmBranchCustomerMatch::CommonCustomers{
    "CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#1804", "SUBE_KODU=-1"};

// The branch alone is the key, so each branch has one customer.
TfrmBranchCustomerMatch::TfrmBranchCustomerMatch(TComponent* owner)
    : TTanimFrm(owner, "frmBranchCustomerMatch", {.tag = 32380, .width = 760, .height = 500}, "TBLSIPSEVKCARIESLE",
        {"HEDEFSUBE_KODU"})
{
    edtBranchName->SetEnabled(false);
    edtCustomerName->SetEnabled(false);
}

void TfrmBranchCustomerMatch::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    OfferOwnUnit(*edtBranch);
    Columns({{1111, "HEDEFSUBE_KODU", 100}, {32326, "UNVAN", 200}, {943, "CARI_KOD", 130}, {1122, "CARI_ISIM", 260}});
    Open("select * from SIPSEVKCARIESLEEKR", "HEDEFSUBE_KODU");
}

void TfrmBranchCustomerMatch::ShowRecord()
{
    edtBranch->SetText(Tanim->FieldByName("HEDEFSUBE_KODU").AsString());
    edtBranchName->SetText(ShippingBranchName(edtBranch->Text()).value_or(QString()));
    // The customer's code box is bound to the record and fills itself; only the name has to be
    // looked up.
    edtCustomerName->SetText(CommonCustomerName(Tanim->FieldByName("CARI_KOD").AsString()).value_or(QString()));
}

void TfrmBranchCustomerMatch::edtBranchExit(TComponent*)
{
    if (ShowNameOrStay(*edtBranch, *edtBranchName, ShippingBranchName(edtBranch->Text())))
        FindOrBegin({{"HEDEFSUBE_KODU", edtBranch->Text()}});
}

void TfrmBranchCustomerMatch::edtCustomerExit(TComponent*)
{
    // The customer is not part of the key, so no record is sought here.
    ShowNameOrStay(*edtCustomer, *edtCustomerName, CommonCustomerName(edtCustomer->Text()));
}

void TfrmBranchCustomerMatch::Check()
{
    StopUnlessFound(*edtBranch, ShippingBranchName(Tanim->FieldByName("HEDEFSUBE_KODU").AsString()));
    StopUnlessFound(*edtCustomer, CommonCustomerName(Tanim->FieldByName("CARI_KOD").AsString()));
}
