// Who stands behind a line, and where and when its goods go.
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/transport_terms.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/editor/editor_fields.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/header/header_parts.h"

// Takes the supplier, the owner, the branch, the delivery data and some marks of the edited line
// from their fields when these are left, and opens the pickers for branch, project and delivery
// customer. Part of it goes into columns of the row, the rest into form.FGnlKalem.KalemDetay.
// Supplier and branch are checked when LeftForward holds for the field, and what fails ends in
// Refuse or form.RefuseField. The lookups share form.Query and form.Query2, so a result has to be
// read before the same query runs again.
TLinePartyFields::TLinePartyFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    using Self = TLinePartyFields;
    form.saticikodu->OnEnter = Method(this, &Self::saticikoduEnter);
    form.saticikodu->OnExit = Method(this, &Self::saticikoduExit);
    form.kaplama->OnExit = Method(this, &Self::kaplamaExit);
    form.KunyeNo->OnExit = Method(this, &Self::KunyeNoExit);
    form.MalSahibi->OnExit = Method(this, &Self::MalSahibiExit);
    form.MalSahibiTCKN->OnExit = Method(this, &Self::MalSahibiTCKNExit);
    form.DiibNo->OnExit = Method(this, &Self::DiibNoExit);
    form.aliciDIIBNo->OnExit = Method(this, &Self::aliciDIIBNoExit);
    form.chkMusSevk->OnExit = Method(this, &Self::chkMusSevkExit);
    form.SubeKodu->OnExit = Method(this, &Self::SubeKoduExit);
    form.STRATESCARI->OnExit = Method(this, &Self::STRATESCARIExit);
    form.YuklemeTar->OnExit = Method(this, &Self::YuklemeTarExit);
    form.Kesin_Plan->OnExit = Method(this, &Self::Kesin_PlanExit);
    Picker("SubeKoduRehBtn").OnClick = Method(this, &Self::SubeKoduRehBtnClick);
    Picker("STRATesCariRehbtn").OnClick = Method(this, &Self::STRATesCariRehbtnClick);
    Picker("ProjeRehBtn").OnClick = Method(this, &Self::ProjeRehBtnClick);
}

// Reports the error and puts the cursor back into the field. It neither throws nor returns a
// result, so a caller that has more to do must leave by itself.
void TLinePartyFields::Refuse(TWinControl* field, const QString& why)
{
    HataForm->Ekle(true, 0, 0, THataTip::htAcik, why);
    FocusAndSelect(field, true);
}

// ---- Supplier and owner. The extra text of a line that is to be ordered from a supplier is "E" and his code.

void TLinePartyFields::saticikoduEnter(TComponent*)
{
    // Skips the mark and takes at most 15 characters: "E120-01" shows "120-01". Longer text behind
    // the code stays in the row and is not shown.
    if (HasLine() && row.Text("EKALAN").startsWith('E'))
        Put(form.saticikodu, row.Text("EKALAN").mid(1, 15).trimmed());
}

void TLinePartyFields::saticikoduExit(TComponent*)
{
    if (!LeftForward(form.saticikodu))
        return;
    // Without the tick the whole extra text goes, whatever it held.
    if (!IsTicked(form.SatsipOlus))
        return row.Set("EKALAN", QString());
    // An empty field stands for the supplier that the line already names in Satici_Kodu.
    const QString typed = TextOf(form.saticikodu);
    const QString supplier = typed.isEmpty() ? QString(form.FGnlKalem.Satici_Kodu) : typed;
    // Compares just the 15 places of the code. Writing the same supplier again would cut off
    // whatever follows them.
    if (const QString before = row.Text("EKALAN"); before.startsWith('E') && before.mid(1, 15).trimmed() == supplier)
        return;  // what follows him tells that the goods are ordered: they must not be ordered twice
    // A typed code must exist among the customers; the line's own supplier is taken without a
    // lookup.
    if (typed.isEmpty() ? !supplier.isEmpty() : CustomerExists(*form.Query2, typed))
        return row.Set("EKALAN", QString('E' + supplier));
    // Nothing was written to the row, so the field is emptied and the former extra text stays. The
    // first message is for no supplier at all, the second for an unknown code.
    Put(form.saticikodu, QString());
    form.RefuseField(form.saticikodu, typed.isEmpty() ? 22700 : 22701);
}

// The tag under which the wholesale market has registered the goods. A line without one is refused when it is stored.
void TLinePartyFields::KunyeNoExit(TComponent*)
{
    // A tag of 19 characters is stored whichever way the field is left. Another length is refused
    // on the way forward, and until then the line keeps its former tag.
    const QString tag = TextOf(form.KunyeNo);
    if (tag.size() == 19)
        form.FGnlKalem.KalemDetay.KunyeNo = tag;
    else if (LeftForward(form.KunyeNo))
        Refuse(form.KunyeNo,
            tag.isEmpty() ? Msg(5081, "The tag number is missing.") : Msg(5079, "A tag number has 19 characters."));
}

void TLinePartyFields::MalSahibiExit(TComponent*)
{
    // An empty field leaves the owner that the line already has.
    if (const QString owner = TextOf(form.MalSahibi); !owner.isEmpty())
        form.FGnlKalem.KalemDetay.MalSahibi = owner;
}

void TLinePartyFields::MalSahibiTCKNExit(TComponent*)
{
    // Just the length is checked, not the digits. Unlike the tag, a wrong length is refused on the
    // way back too; an empty field passes and changes nothing.
    const QString number = TextOf(form.MalSahibiTCKN);
    if (number.size() == 10 || number.size() == 11)  // tax number, identity number
        form.FGnlKalem.KalemDetay.MalSahibiTCKNO = number;
    else if (!number.isEmpty())
        Refuse(form.MalSahibiTCKN, Msg(5080, "The owner's tax or identity number must"));
}

// DİİB: the permit of inward processing.
void TLinePartyFields::DiibNoExit(TComponent*) { form.FGnlKalem.KalemDetay.DIIBNO = TextOf(form.DiibNo); }
// Takes the text as it is, also an empty one, so clearing the field clears the permit.
void TLinePartyFields::aliciDIIBNoExit(TComponent*)
{
    form.FGnlKalem.KalemDetay.AliciDIIBNO = TextOf(form.aliciDIIBNo);
}

// ---- Boxes

void TLinePartyFields::kaplamaExit(TComponent*)
{
    if (HasLine())
        row.Set("ECZA_FAT_TIP", IsTicked(form.kaplama) ? 1 : 0);
}

void TLinePartyFields::chkMusSevkExit(TComponent*)
{
    // Goes into the line's details instead of the row, and so does not ask HasLine as the other
    // boxes do.
    form.FGnlKalem.KalemDetay.MusteriyeSevk = IsTicked(form.chkMusSevk) ? 'E' : 'H';
}

void TLinePartyFields::Kesin_PlanExit(TComponent*)
{
    if (HasLine())
        row.Set("C_YEDEK6", IsTicked(form.Kesin_Plan) ? "P" : "K");  // planned, firm
}

// ---- Branch

// A session without a business unit sees the branches of all.
static QString BranchesOfOwnUnit()
{
    // Gives a full condition in both cases, so that callers can join it with And. The comparison
    // with -1 still leaves out branches whose ISLETME_KODU is null.
    const int unit = NeededSession().Company().IsletmeKodu;
    return unit ? Sql("ISLETME_KODU = %1", unit) : QString("ISLETME_KODU > -1");
}

void TLinePartyFields::SubeKoduExit(TComponent*)
{
    // Runs in both directions, before the test of LeftForward; what follows it just checks.
    FollowBranch(form);
    if (!LeftForward(form.SubeKodu))
        return;
    TXQuery& q = *form.Query2;
    // Taken from the row, not from the text of the field.
    const int branch = row.Integer("SUBE_KODU");
    if (!q.RecSQL(Sql("Select 1 From TBLSUBELER Where SUBE_KODU = %1 And ", branch) + BranchesOfOwnUnit()))
        return form.RefuseField(form.SubeKodu, 22702);
    // The search for deliveries is for stored lines of an approved order; a new line has no record
    // there yet.
    if (!IsOrder(GnlFat->Ust.FtIrSip) || !GnlFat->Onaylandimi() || row.IsNew())
        return;
    // Finds the stored line by its old key, and finds it only if its branch differs. Stored with
    // branch 1 and partly delivered, a line is refused with branch 2, while 1 passes.
    if (q.RecSQL(Sql("Select 1 From TBLSIPATRA Where INCKEYNO = %1 And SUBE_KODU <> %2"
                     " And (FIRMA_DOVTUT > 0 Or FIRMA_DOVMAL > 0)",  // what was delivered
            form.FEskiKalem.IncKeyNo, branch)))
        Refuse(form.SubeKodu, Msg(2258, "The branch of a line with deliveries"));
}

void TLinePartyFields::SubeKoduRehBtnClick(TComponent*)
{
    TTableCondition offered{"AKTIF = 'E'", {}};
    // MerkezMi decides just what is offered; SubeKoduExit tests the unit whatever was picked.
    if (NeededSession().Company().MerkezMi)
        offered.And(BranchesOfOwnUnit());
    PickInto(
        form.SubeKodu, "SUBE_KODU", {"TBLSUBELER", {{"SUBE_KODU", "#9245"}, {"UNVAN", "#9246"}}, offered, {}, "#9247"});
}

void TLinePartyFields::ProjeRehBtnClick(TComponent*)
{
    TTableCondition offered{"TUR = 'M'", {}};
    // With a branch of its own, the line is offered the projects of that branch's unit and those
    // without a unit, which belong to none in particular.
    if (IsTicked(form.Farklisube) && NeededSession().Company().IsletmeKodu)
        offered.And(Sql("(ISLETME_KODU Is Null Or ISLETME_KODU In"
                        " (Select ISLETME_KODU From TBLSUBELER Where SUBE_KODU = %1))",
            row.Integer("SUBE_KODU")));
    PickInto(form.Proje, "PROJE_KODU",
        {"PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#2256"}}, offered, {}, "#9248"});
}

// ---- Delivery

void TLinePartyFields::STRATESCARIExit(TComponent*)
{
    const QString code = TextOf(form.STRATESCARI), customer = GnlFat->Ust.Cari.Kod;
    if (!HasLine() || code.isEmpty())
        return;
    QString table;
    // Has to come first: it may fill in the table, and the two cases below replace that name. The
    // answer itself is kept for the test of the lock.
    const bool deliveryCards = IsTeslimCariGosterme(table);
    // The module goes before the customer: in 40 and 42 even the document's own customer is sought
    // in CASABITTEK.
    if (const int module = NeededSession().Module(); module == 40 || module == 42)
        table = "CASABITTEK";
    else if (code == customer)
        table = "CASABIT";
    TXQuery& q = *form.Query;
    // The left join keeps a card that has no record in CASABITEK, so the query fails only if the
    // card itself is not there. The table name goes in as a piece of SQL, the code as a value.
    if (!q.RecSQL(Sql(
            "Select E.BAGLICARIKOD From %1 C Left Join CASABITEK E On E.CARI_KOD = C.CARI_KOD Where C.CARI_KOD = %2",
            SqlPiece{table}, code)))
        return form.RefuseField(form.STRATESCARI, 22703);
    // The lock is looked up through Query2, because the next test still reads the row that q has
    // found. That test lets pass the document's own customer and those whose BAGLICARIKOD names
    // him.
    if (!deliveryCards && GetCariKilit(*form.Query2, code, GnlFat->Ust.Tarih))
        Refuse(form.STRATESCARI, Msg(2348, "The delivery customer is locked."));
    else if (DeliveryCustomersAreBound() && code != customer && q.Fields(0).AsString() != customer)
        Refuse(form.STRATESCARI, Msg(5311, "The delivery address does not belong to"));
}

void TLinePartyFields::STRATesCariRehbtnClick(TComponent*)
{
    PickInto(form.STRATESCARI, "STHAR_CARIKOD", DeliveryCustomerLookup(form));
}

// A new line is delivered when its goods have travelled.
void TLinePartyFields::YuklemeTarExit(TComponent*)
{
    const QDateTime loading = row.Date("IRSALIYE_TARIH");
    // A stored line keeps its delivery date, and without a loading date there is nothing to count
    // from.
    if (!HasLine() || !row.IsNew() || IsZeroDate(loading))
        return;
    QString kind, remark;
    int weekday = 0;
    const double days = GnlFat->Transport.NakliyeSuresi(
        kind, weekday, remark, row.Text("STHAR_CARIKOD"), row.Text("STOK_KODU"));
    // Whole days count: 2.7 days of transport add 2.
    row.Set("STHAR_TESTAR", loading.addDays(qint64(days)));
}
