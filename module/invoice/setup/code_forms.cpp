/*
 * Maintains cost centres and withholding codes, whose records carry a business unit and a branch.
 * TSubeliTanimFrm does what both forms share: it ties the branch panel to the dataset, shows the
 * record's place in it and refuses an invalid one. FormCreate opens the table first and calls
 * UseBranches after that. Leaving the code box finds the record or begins a new one, and Check
 * tests the fields, then the unit and branch through the base class.
 */
#include "module/invoice/setup/code_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/setup_checks.h"

// ---- records of branches

void TSubeliTanimFrm::UseBranches(TSubeIsletme& panel)
{
    branches = &panel;
    panel.OfSession(TanimDS, "ISLETME_KODU", "SUBE_KODU");
    Tanim->AfterInsert = Method(this, &TSubeliTanimFrm::AfterInsert);
}

void TSubeliTanimFrm::ShowRecord()
{
    // FormCreate opens the dataset before it calls UseBranches, so a record may be shown while
    // there is no panel yet.
    if (branches)
        branches->AfterDataChange(*Tanim);
}

void TSubeliTanimFrm::Check()
{
    // The panel is used without a test, so UseBranches must have run. The cases have no break and
    // count on Refuse not returning: otherwise an invalid unit would fall through to the message
    // about the branch.
    switch (branches->BeforePost(*Tanim)) {
    case TSubeIsletme::UnitInvalid: Refuse(branches->IsletmeKodu, 9727);
    case TSubeIsletme::BranchInvalid: Refuse(branches->SubeKodu, 9728);
    case TSubeIsletme::Valid: break;
    }
}

// ---- cost centres

const TPickerDef TMasrafMerkezi::CostCentres{"MASRAF", {{"MKOD", "#1171"}, {"ACIKLAMA", "#1172"}}, "#9729"};

TMasrafMerkezi::TMasrafMerkezi(TComponent* owner)
    : TSubeliTanimFrm(owner, "MasrafMerkezi", {.tag = 9729, .width = 860, .height = 560}, "MASRAF", {"MKOD"})
{}

void TMasrafMerkezi::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{1171, "MKOD", 130}, {1172, "ACIKLAMA", 300}, {1173, "MUHKOD", 150}, {1461, "SATMUHKOD", 170}});
    Tanim->BeforeDelete = Method(this, &TMasrafMerkezi::Deleting);
    Open("select * from MASRAF", "MKOD");
    UseBranches(*SubeIsletme);
}

void TMasrafMerkezi::ShowRecord()
{
    // MKod is not bound to a field, so the code has to be copied into it for each record.
    MKod->SetText(Tanim->FieldByName("MKOD").AsString());
    TSubeliTanimFrm::ShowRecord();
}

void TMasrafMerkezi::MKodExit(TComponent*)
{
    // An empty box is left alone, so the user can pass through it without beginning a record.
    if (const QString code = MKod->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"MKOD", code}});
}

void TMasrafMerkezi::Check()
{
    if (Tanim->FieldByName("MKOD").IsNull())
        Refuse(MKod, 9730);
    CheckAccount(MuhKod, "MUHKOD");
    CheckAccount(SatMuhKod, "SATMUHKOD");
    TSubeliTanimFrm::Check();
}

// The month could not be posted any more.
void TMasrafMerkezi::Deleting(TXKorSet&)
{
    const QString code = Tanim->FieldByName("MKOD").AsString();
    // Only movements with all of these marks block the deletion; others may name the cost centre.
    // One row is enough to decide.
    if (TXQuery().RecSQL(
            Sql("SELECT 1 FROM TBLSTHAR WHERE EKALAN = %1 AND STHAR_SIP_TURU = 'M' AND STHAR_FTIRSIP IN ('8', '9') AND"
                " C_YEDEK6 = 'X' LIMIT 1",
                code)))
        RaiseWarning(Msg(30171, "%1 cannot be deleted: it has movements, or").arg(code));
}

// ---- withholding codes

const TPickerDef TfrmTevkGiris::SpecialCodes{"OZELKOD2", {{"OZELKOD", "#2992"}, {"ACIKLAMA", "#731"}}, "#729"};
const TPickerDef TfrmTevkGiris::EDocumentCodes{
    "EFATOZELKOD", {{"KOD", "#1590"}, {"ACIKLAMA", "#509"}}, "#4641", "TIP=4"};

TfrmTevkGiris::TfrmTevkGiris(TComponent* owner)
    : TSubeliTanimFrm(owner, "frmTevkGiris", {.tag = 9731, .width = 980, .height = 600}, "TEVKIFATKOD",
        {"OZELKOD", "SUBE_KODU", "ISLETME_KODU"})
{
    // One of the three switches is enough. FormCreate asks whether EFatKod is visible before it
    // adds the I_YEDEK3 column, so this must be settled in the constructor.
    const bool eDocuments = GetCachedParamQuery(PRM_EFAT)->IsOn("EFATENTEG")
        || GetCachedParamQuery(PRM_EARSIV)->IsOn("EARSIVENTEG") || GetCachedParamQuery(PRM_EARSIV)->IsOn("GIBEARSIV");
    for (const char* part : {"EFatKod", "EFatKod_L", "EFatKodRehBtn"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(eDocuments);
}

void TfrmTevkGiris::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{1590, "OZELKOD", 70}, {731, "ACIKLAMA", 220}, {9724, "ALIS_HESAP_KODU", 130},
        {9725, "SATIS_HESAP_KODU", 130}, {1856, "PAY", 60}, {1857, "PAYDA", 60}, {9722, "D_YEDEK7", 110}});
    if (EFatKod->Visible())
        Columns({{9726, "I_YEDEK3", 110}});
    Open("select * from TEVKIFATKOD", "OZELKOD, SUBE_KODU, ISLETME_KODU");
    UseBranches(*SubeIsletme);
}

void TfrmTevkGiris::ShowRecord()
{
    // During an edit the fields may already hold another branch or unit. readAt then keeps the
    // stored ones, against which Check compares.
    if (Tanim->State() != dsEdit)
        readAt = Place();
    OzelKod->SetText(Tanim->FieldByName("OZELKOD").AsString());
    TSubeliTanimFrm::ShowRecord();
}

// The definition that counts in this branch: its own, or that of its business unit or of all. What belongs to others is
// chosen in the list.
void TfrmTevkGiris::OzelKodExit(TComponent*)
{
    const QString code = OzelKod->Text().trimmed();
    // Leaving the box with the same code must not look it up again: that could replace the record
    // chosen in the list by the one that counts in this branch.
    if (code.isEmpty() || code == Tanim->FieldByName("OZELKOD").AsString())
        return;
    if (!IsSpecialCode2(code))
        return FocusLater(OzelKod);
    const int branch = NeededSession().Branch(), unit = NeededSession().Company().IsletmeKodu;
    TXQuery q;
    // -1 stands for all and sorts last, so the closest definition comes first. In branch 5 of unit
    // 1, the row (5, 1) wins over (-1, 1), and that one over (-1, -1).
    const bool found = q.RecSQL(Sql("Select SUBE_KODU, ISLETME_KODU From TEVKIFATKOD Where OZELKOD = %1 And (SUBE_KODU,"
                                    " ISLETME_KODU) In ((%2, %3), (-1, %3), (-1, -1)) Order By 1 Desc, 2 Desc",
        code, branch, unit));
    // Where no definition applies, the new one begins for the session's own branch and unit.
    FindOrBegin({{"OZELKOD", code}, {"SUBE_KODU", found ? q.Fields(0).AsString() : QString::number(branch)},
        {"ISLETME_KODU", found ? q.Fields(1).AsString() : QString::number(unit)}});
}

// Another branch or business unit has a definition of its own, which begins with what is typed. The one that was read
// stays.
void TfrmTevkGiris::Check()
{
    // Only an edit can move a stored record to another place. A new one has no earlier place to
    // keep, so it goes straight to the tests below.
    if (Tanim->State() == dsEdit && Place() != readAt) {
        // Cancel throws away what was typed, so all values, and the key for the search, are copied
        // before it.
        QHash<QString, QVariant> typed;
        for (int i = 0; i < Tanim->FieldCount(); i++)
            typed.insert(Tanim->Fields(i).FieldName(), Tanim->Fields(i).Value());
        const QString code = Value("OZELKOD"), branch = Value("SUBE_KODU"), unit = Value("ISLETME_KODU");
        Tanim->Cancel();
        FindOrBegin({{"OZELKOD", code}, {"SUBE_KODU", branch}, {"ISLETME_KODU", unit}});
        if (Tanim->State() != dsInsert)  // there is one: it is shown
            return;
        // FindOrBegin has left the dataset inserting, so these values fill a new row.
        for (auto value = typed.cbegin(); value != typed.cend(); ++value)
            Tanim->FieldByName(value.key()).Set(value.value());
        return Tanim->Post();
    }
    if (!IsSpecialCode2(Tanim->FieldByName("OZELKOD").AsString()))
        Refuse(OzelKod, 9718);
    TSubeliTanimFrm::Check();
    CheckAccount(AlisHesapKodu, "ALIS_HESAP_KODU");
    CheckAccount(SatisHesapKodu, "SATIS_HESAP_KODU");
    // PAY is a share of PAYDA: 5 of 10 and 10 of 10 pass, 11 of 10 is refused. PAYDA must be above
    // zero, whatever PAY is.
    if (Tanim->FieldByName("PAYDA").AsFloat() <= 0
        || Tanim->FieldByName("PAY").AsFloat() > Tanim->FieldByName("PAYDA").AsFloat())
        Refuse(Payda, 9732);
    // Zero means that no code was given; only a positive one is looked up.
    if (const int code = Tanim->FieldByName("I_YEDEK3").AsInteger(); code > 0 && !EFatOzelKodExists(code))
        Refuse(EFatKod, 9733);
}
