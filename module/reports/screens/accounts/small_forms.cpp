/*
 * Implements small maintenance dialogs: serial counters, default series by document kind, a
 * database procedure that passes discounts on, and two tables of special codes. The first three
 * demand the right to change before they write, and then run their own SQL from the OK button. The
 * two code forms share a base that finds or begins a record when the code field is left and checks
 * the record's fields. They add their columns, query and extra rules to it.
 */
#include "module/reports/screens/accounts/small_forms.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kinds.h"
#include <QRegularExpression>

// --- serial counters

TSeriNoDuzFrm::TSeriNoDuzFrm(TComponent* owner)
    : TOkCancelForm(owner, "SeriNoDuzFrm", {.tag = 28052, .width = 460, .height = 220})
{}

// A blank series is written back to the field as 0, so the user sees the prefix that is really
// looked up and saved.
QString TSeriNoDuzFrm::Prefix()
{
    if (Seri->Text().trimmed().isEmpty())
        Seri->SetText("0");
    return Seri->Text().trimmed();
}

void TSeriNoDuzFrm::SeriExit(TComponent*)
{
    const QString prefix = Prefix();
    // The test for a new value stands first, so leaving the field again without a change runs no
    // query and does not overwrite a number already typed. A prefix that is not found leaves the
    // number as it is.
    if (TXQuery q; passed.IsNew(*Seri) && q.RecSQL(Sql("select artan from serinum where baslangic = %1", prefix)))
        Numara->SetText(q.Fields(0).AsString());
}

void TSeriNoDuzFrm::btnTamamClick(TComponent*)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    const QString number = Numara->Text().trimmed();
    // At least one digit and nothing else: 0042 passes, while an empty field and 12a are refused.
    if (!number.contains(QRegularExpression("^[0-9]+$"))) {
        // Asked for ahead of the warning, so the request is already placed however the warning
        // leaves this method.
        FocusLater(Numara);
        RaiseWarning(Msg(28053, "The number consists of digits."));
    }
    TXQuery().Execute(Sql("insert into tblserinum (sube_kodu, baslangic, artan) values (%1, %2, %3)"
                          " on conflict (baslangic) do update set artan = excluded.artan",
        NeededSession().Branch(), Prefix(), number));
    Seri->SetText({});
    Numara->SetText({});
    // Forgets the last prefix, so typing the same one again reads its new counter.
    passed.Forget();
    FocusLater(Seri);
}

// --- default series

TfrmSeriDuzenleme::TfrmSeriDuzenleme(TComponent* owner, bool offers)
    : TOkCancelForm(owner, "frmSeriDuzenleme", {.tag = 28054, .width = 420, .height = 420, .catalogue = 1})
{
    const std::pair<TAltFat, TKorEdit*> all[]{{afSFat, neSatFat}, {afAFat, neAlisFat}, {afSIrs, neSatIrs},
        {afAIrs, neAlisIrs}, {afDepo, neDAT}, {afASip, neSatSip}, {afSSip, neMusSip}, {afAmbarG, neAmbarGiris},
        {afAmbarC, neAmbarCikis}, {afAlTalep, neAlisTalep}, {afAlTeklif, neAlisTeklif}, {afSatTalep, neSatTalep},
        {afSatTeklif, neSatTeklif}};
    const CachedRows stored(NeededSession().Connection().run("select tip, defseri from fatuseri"));
    for (const auto& [kind, edit] : all) {
        // Kinds of the other group are hidden together with their labels and stay out of kinds, so
        // saving never touches their rows. Each edit needs a label named after it with _L added,
        // because the result of the search is used directly.
        if (IsRequestOrOffer(kind) != offers) {
            edit->SetVisible(false);
            static_cast<TControl*>(FindComponent(edit->Name() + "_L"))->SetVisible(false);
            continue;
        }
        kinds.emplace_back(kind, edit);
        for (int row = 0; row < stored.RowCount(); row++)
            if (stored.Text("TIP", row) == QString::number(int(kind)))
                edit->SetText(stored.Text("DEFSERI", row));
    }
}

void TfrmSeriDuzenleme::btnTamamClick(TComponent*)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    // With nothing typed the form closes without writing, though the right has been demanded by
    // then.
    if (!typed->Typed())
        return Close();
    QStringList rows;
    // Writes a row for each visible kind, changed or not. A blank series is stored as null, which
    // is how a default is removed.
    for (const auto& [kind, edit] : kinds)
        rows += Sql(
            "(%1, %2, nullif(%3, ''))", NeededSession().Branch(), QString::number(kind), edit->Text().trimmed());
    // The rows are already finished SQL, so they go in as a piece and not as a quoted value.
    TXQuery().Execute(Sql("insert into tblfatuseri (sube_kodu, tip, defseri) values %1"
                          " on conflict (sube_kodu, tip) do update set defseri = excluded.defseri",
        SqlPiece{rows.join(',')}));
    // Starts the tracking afresh before closing, so the values just saved no longer count as
    // typed.
    typed->Begin();
    Close();
}

// --- discount invoices

static const TSpecialParam discountProcedure{"FATURA", "ISKONTO_YANSITMA_PROSEDURU", 44511,
    "Name of the database procedure that hands discounts on.", TSpecialParam::Text};

TfrmIskYansit::TfrmIskYansit(TComponent* owner)
    : TOkCancelForm(owner, "frmIskYansit", {.tag = 28055, .width = 520, .height = 190})
{
    Prosedur->SetText(discountProcedure.Value());
    // For display only; the name comes from the special parameter.
    Prosedur->SetEnabled(false);
}

void TfrmIskYansit::btnTamamClick(TComponent*)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    const QString name = Prosedur->Text().trimmed();
    // A procedure name cannot be passed as a quoted value, so its form is checked before it goes
    // into the statement. One schema prefix is allowed: sales.spread passes, while an empty name,
    // 1abc, a.b.c and spread() do not.
    if (!name.contains(QRegularExpression(R"(^[A-Za-z_]\w*(\.\w+)?$)")))
        RaiseWarning(Msg(28056, "The special parameter"));
    QString outcome = Msg(2813, "The operation is complete.");
    // A failure becomes the text of the dialog, so the user is told the outcome and the form
    // closes either way.
    try {
        TXQuery().Execute(Sql("call %1()", SqlPiece{name}));
    } catch (const std::exception& error) {
        outcome = Msg(2816, "The operation failed.") + '\n' + error.what();
    }
    ShowMessageDialog(outcome, mkWarning);
    Close();
}

// --- special codes

void TOzelKodForm::ozelkodExit(TComponent*)
{
    // A blank code is passed over here and refused later by Check.
    if (const QString code = ozelkod->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"OZELKOD", code}});
}

void TOzelKodForm::Check()
{
    if (Tanim->FieldByName("OZELKOD").AsString().trimmed().isEmpty())
        Refuse(ozelkod, 28057);
    CheckAccount(hesapkodu, "HESAP_KODU");
}

TOzelKod1Form::TOzelKod1Form(TComponent* owner)
    : TOzelKodForm(owner, "OzelKod1Form", {.tag = 28058, .width = 860, .height = 560}, "OZELKOD1", {"OZELKOD"})
{
    HANGIFIYAT->SetCaption(InvoiceText(890));  // declared, it would bring the following texts as its items
    HANGIFIYAT->Items.AddStrings(QStringList{"1", "2", "3", "4"});
}

void TOzelKod1Form::FormCreate(TComponent* sender)
{
    TOzelKodForm::FormCreate(sender);
    Columns({{1590, "OZELKOD", 70}, {731, "ACIKLAMA", 320}, {1341, "HESAP_KODU", 170}, {890, "HANGIFIYAT", 110}});
    Open("select * from OZELKOD1", "OZELKOD");
}

void TOzelKod1Form::ozelkodExit(TComponent* sender)
{
    TOzelKodForm::ozelkodExit(sender);
    // Tested after the base has found or begun the record, because the state depends on that. Only
    // a new record gets the default 1; an existing one with no value keeps it empty.
    if (TField& price = Tanim->FieldByName("HANGIFIYAT"); Tanim->State() == dsInsert && price.IsNull())
        price.Set(QString("1"));
}

// The filter admits the same branches as the query in Check, so a group picked here is not refused
// there for its branch.
const TPickerDef Tozelkod2frm::References{
    "MUHAREF", {{"GRUP_KOD", "#1344"}, {"GRUP_ISIM", "#731"}}, "#1343", "SUBE_KODU IN (-1, k_sube())"};

Tozelkod2frm::Tozelkod2frm(TComponent* owner)
    : TOzelKodForm(owner, "ozelkod2frm", {.tag = 28059, .width = 860, .height = 560}, "OZELKOD2", {"OZELKOD"})
{
    for (const char* part : {"ref_kod", "referans_rehber"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(GetCachedParamQuery(PRM_MUHASEBE)->IsOn("REF"));
}

void Tozelkod2frm::FormCreate(TComponent* sender)
{
    TOzelKodForm::FormCreate(sender);
    Columns({{1590, "OZELKOD", 70}, {731, "ACIKLAMA", 320}, {1341, "HESAP_KODU", 170}, {1344, "REF_KOD", 130}});
    Open("select * from OZELKOD2", "OZELKOD");
}

void Tozelkod2frm::Check()
{
    TOzelKodForm::Check();
    const QString group = Tanim->FieldByName("REF_KOD").AsString();
    // A blank group is accepted. A filled one must exist for the current branch or for branch -1:
    // in branch 1, a group stored only for branch 2 is refused.
    if (!group.isEmpty()
        && !TXQuery().RecSQL(Sql(
            "select 1 from muharef where grup_kod = %1 and sube_kodu in (-1, %2)", group, NeededSession().Branch())))
        Refuse(ref_kod, 28060);
}
