/*
 * Edits the e-archive parameters of a branch and keeps the integrator and the authority's
 * application from being used together. Ticking one of the two clears the field of the other, and
 * ApplyRules then offers the controls that fit. On saving, Check looks at the day count, the codes
 * and the other branches of the business, and Written brings waiting drafts back when the sending
 * service is off.
 */
#include "module/edoc/screens/setup/archive_parameters.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/setup/series_forms.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/label_link.h"

static const TPrograms archiveParameters(
    322, {{1, 103, "EArsiv_Mi", "EArsivParametreleri__1__103", 31729, OpenProgram<TEArsivParametreForm>}});

TEArsivParametreForm::TEArsivParametreForm(TComponent* owner)
    : TEBelgeParametreFrm(owner, "EArsivParametreForm", {.tag = 31729, .width = 760, .height = 520}, PRM_EARSIV)
{
    OfferControlModes(*cmbBelgeNo);
    LinkLabelOf(*dbedtEfatTevKod, {1, 108}, "Kod");
    SaveBehind(*tsGenel);
}

void TEArsivParametreForm::ApplyRules()
{
    // With the integrator ticked, the authority's box is withdrawn; with the authority ticked, the
    // integrator's four controls are. With neither, both ways are open and only the API key is
    // withdrawn.
    const bool integrator = dbchbEnteg->Checked(), authority = GIBEArsiv->Checked();
    Offer(!authority, {"dbchbEnteg", "dbedtBirimKod", "CokluBirimKod", "Servis"});
    Offer(!integrator, {"GIBEArsiv"});
    Offer(CokluBirimKod->Checked(), {"BtnScript"});
    Offer(cmbBelgeNo->ItemIndex() > 0, {"seGuncel"});
    Offer(integrator || authority, {"dbEdtApiKey"});
}

void TEArsivParametreForm::SwitchOff(std::initializer_list<const char*> fields)
{
    // A field that holds anything but "E" is left alone, so an empty one does not become "H".
    for (const char* field : fields)
        if (xqEfatPrm->FieldByName(field).AsString() == "E")
            xqEfatPrm->FieldByName(field).Set("H");
}

void TEArsivParametreForm::dbchbEntegClick(TComponent*)
{
    // Only ticking clears the other way; unticking leaves it as it is. The rules are applied in
    // both cases, since the offered controls depend on the tick.
    if (dbchbEnteg->Checked())
        SwitchOff({"GIBEARSIV"});
    ApplyRules();
}

void TEArsivParametreForm::GIBEArsivClick(TComponent*)
{
    if (GIBEArsiv->Checked())
        SwitchOff({"EARSIVENTEG", "COKLUBIRIM", "SERTIFIKASERINO"});
    ApplyRules();
}

void TEArsivParametreForm::BtnScriptClick(TComponent*) { CokluSeriListesiAc(this, TSeriesKind::EArchive); }

// ---- Saving

static bool AnotherBranchUses(const char* application)
{
    // s2 is the current branch and s1 the branches of the same business. With branches 1, 2 and 3
    // in one business and 2 current, the rows of 1 and 3 are searched. The column name is put in
    // as text because a bound parameter cannot stand for a column, so callers must pass fixed
    // names only.
    return edoc::Read(QString("select 1 from tblearsivprm e join tblsubeler s1 on s1.sube_kodu = e.sube_kodu"
                              " join tblsubeler s2 on s2.isletme_kodu = s1.isletme_kodu"
                              " where s2.sube_kodu = $1 and e.sube_kodu <> $1 and e.%1 = 'E' limit 1")
                          .arg(application),
        {NeededSession().Branch()})
        .Found();
}

void TEArsivParametreForm::CheckOtherBranches()
{
    // The test goes crosswise: the way switched on here is looked for in its opposite form in the
    // other branches.
    if (xqEfatPrm->FieldByName("EARSIVENTEG").AsString() == "E" && AnotherBranchUses("gibearsiv"))
        Refuse(dbchbEnteg, Msg(5424, "Another branch uses the authority's e-archive application"));
    if (xqEfatPrm->FieldByName("GIBEARSIV").AsString() == "E" && AnotherBranchUses("earsiventeg"))
        Refuse(GIBEArsiv, Msg(5425, "Another branch sends e-archive invoices through the integrator"));
}

// "GIB" is what the authority's own application numbers with.
bool TEArsivParametreForm::CheckGibUnitCode()
{
    const QString unit = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
    const bool several = xqEfatPrm->FieldByName("COKLUBIRIM").AsString() == "E";
    // With the authority's application in use the code GIB is allowed, and with neither a code nor
    // several codes there is nothing to compare.
    if (xqEfatPrm->FieldByName("GIBEARSIV").AsString() == "E" || (unit.isEmpty() && !several))
        return true;
    return unit != "GIB"
        && !(several && edoc::Read("select 1 from efatseri where c_yedek1 = 'A' and seri = 'GIB'").Found());
}

void TEArsivParametreForm::Check()
{
    KeepDays(*seGuncel);
    CheckWithholdingCode(dbedtEfatTevKod);
    static const QRegularExpression series("^[A-Z0-9]{3}$");  // else the authority's own would come in its place
    // A code that was already stored is let through unchanged, even if it does not fit. A new one
    // needs exactly three capitals or digits: "A12" passes, "a12" and "AB" do not.
    if (const QString unit = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
        unit != unitAsRead && !unit.isEmpty() && !unit.contains(series))
        Refuse(dbedtBirimKod, Msg(31742, "The series of e-archive invoices has three letters."));
    if (!CheckSeriesKind(xqEfatPrm->FieldByName("BIRIMKOD").AsString(), TSeriesKind::EArchive))
        Refuse(dbedtBirimKod, "E-Arşiv ve E-Fatura Birim Kodları Aynı Olamaz!");
    CheckOtherBranches();
    if (!CheckGibUnitCode())
        Refuse(dbedtBirimKod, Msg(31731, "The series GIB belongs to the authority's e-archive application"));
}

// Drafts that wait for the sending service become drafts again when it is switched off.
void TEArsivParametreForm::Written()
{
    KeepEarlierUnit(true);
    // Ticking the authority's application turns an "E" in this field into "H", so that choice
    // leads here too. Saving again does no harm, because rows already reset no longer match the
    // condition.
    if (xqEfatPrm->FieldByName("SERTIFIKASERINO").AsString() == "H")
        edoc::Run("update tblearsiv set earsivid = null, durum = 1, responsecode = null, responsedesc = null"
                  " where durum = 255 and earsivid = -1 and sube_kodu = $1",
            {NeededSession().Branch()});
}
