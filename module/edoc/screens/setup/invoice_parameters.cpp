/*
 * Edits the e-invoice and e-waybill parameters of a branch on top of the shared parameter form,
 * which opens, checks and saves the row. That form calls back here: ApplyRules while the row is
 * edited, Check before the transaction, and Written inside it. Check may ask for the first series
 * and leave it in firstSeries, which Written uses up. Two switches are no columns of the row; they
 * are read when the form opens and written when it closes.
 */
#include "module/edoc/screens/setup/invoice_parameters.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/edocument_start.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/setup/collection_rule_form.h"
#include "module/edoc/screens/setup/series_forms.h"
#include "module/edoc/screens/setup/unit_code.h"
#include "module/invoice/document/module_settings.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/links/label_link.h"

static const TPrograms invoiceParameters(
    321, {{1, 84, "EFatura_Mi", "EFaturaParametreleri__1__84", 31728, OpenProgram<TEParametreForm>}});

const TPickerDef TEParametreForm::Depots{
    "STOKDP", {{"DEPO_KODU", "#646"}, {"DEPO_ISMI", "#556"}}, "#492", "SUBE_KODU = k_sube()"};

TEParametreForm::TEParametreForm(TComponent* owner)
    : TEBelgeParametreFrm(owner, "EParametreForm", {.tag = 31728, .width = 1330, .height = 690}, PRM_EFAT)
{
    dbedtBirimKod->SetCharCase(ecUpperCase);
    OfferControlModes(*cmbEFaturaBelgeKontrol);
    OfferControlModes(*cmbEIrsaliyeBelgeKontrol);
    cmbEIrsMikPol->SetStyle(csDropDownList);
    // The position of a text is the number stored for it, 0 for the first and 3 for "Ask each
    // time", so a new policy may only be added at the end.
    int policy = 0;
    for (const QString& text : {Msg(5775, "Quantities of the waybill"), Msg(5776, "Accepted quantities"),
             Msg(5777, "Accepted and surplus quantities"), Msg(5778, "Ask each time")}) {
        cmbEIrsMikPol->Items.Add(text);
        cmbEIrsMikPol->Values.Add(QString::number(policy++));
    }
    // The button is made by dbedtPath's definition, and the members exist before this body runs,
    // so it can be looked up by name.
    static_cast<TRehberBtn*>(FindComponent("btnPath"))->OnClick = Method(this, &TEParametreForm::btnPathClick);
    LinkLabelOf(*dbedtEfatTevKod, {1, 107}, "Kod");
    LinkLabelOf(*ebelgedepokodu, {4, 70}, "DEPO");
    // grpGenel is the last group of the form, so leaving its last field saves and closes.
    SaveBehind(*grpGenel);
}

void TEParametreForm::FormCreate(TComponent* sender)
{
    // The base comes first: it opens the row and calls ApplyRules.
    TEBelgeParametreFrm::FormCreate(sender);
    // What was set at opening is kept, so that DoClose can tell a change from an untouched box.
    exportsAsOpened = ExportNumbersFree.IsOn();
    logAsOpened = LogsEInvoicePrints.IsOn();
    chbIhrNoKontrol->SetChecked(exportsAsOpened);
    efatLogBasim->SetChecked(logAsOpened);
    // By line it is chosen in the invoice itself.
    for (const char* part : {"dbedtEfatTevKod", "dbedtEfatTevKod_L", "rhbrEfatKod"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(!IsSatisSatirBaziTevkifat());
}

void TEParametreForm::ApplyRules()
{
    // Runs at opening and again after each click or change that is wired to RulesClick. It sets
    // every dependent control anew from the present state, so the order of the clicks does not
    // matter.
    Offer(chkZarfSaklansin->Checked(), {"dbedtPath", "btnPath"});
    Offer(CokluBirimKod->Checked(), {"BtnScript"});
    Offer(Ihracat->Checked(), {"BtnIrsaliye", "chbIhrNoKontrol"});
    Offer(dbchbEnteg->Checked(), {"dbEdtApiKey"});
    Offer(chkTahsLinkEklensin->Checked(), {"btnTahsLinkEkle"});
    // Index 0 is "No control" and -1 is no choice; neither needs a number of days.
    Offer(cmbEFaturaBelgeKontrol->ItemIndex() > 0, {"seEFaturaGun"});
    const bool waybills = Irsaliye->Checked();
    Offer(waybills,
        {"dbedtIrsBirimEtiket", "chkSablon", "BtnEIrsaliye", "chkKabul", "chkTaslak", "chkEkBilgiZorunlu",
            "cmbEIrsaliyeBelgeKontrol", "EslIrs", "chkEIrsMukKont"});
    // This needs both conditions: with waybills switched off, the days stay closed even if a
    // control mode is still chosen.
    Offer(waybills && cmbEIrsaliyeBelgeKontrol->ItemIndex() > 0, {"seEIrsaliyeGun"});
    Offer(NeededSession().Company().LocalDepo == 'E', {"ebelgedepokodu", "DepoRehberBtn"});
}

// ---- Beside the fields

void TEParametreForm::BtnScriptClick(TComponent*) { CokluSeriListesiAc(this, TSeriesKind::EInvoice); }
void TEParametreForm::BtnIrsaliyeClick(TComponent*) { CokluSeriListesiAc(this, TSeriesKind::Export); }
void TEParametreForm::BtnEIrsaliyeClick(TComponent*) { OpenEWaybillSeriesList(this); }
void TEParametreForm::btnTahsLinkEkleClick(TComponent*) { ShowModalForm<TFrmTahsilatLinkKural>(this); }

void TEParametreForm::btnPathClick(TComponent*)
{
    // An empty folder changes nothing. The row has to be in edit mode before PATH is set, because
    // the value comes from code and not from typing in the field.
    if (const QString folder = SelectFolderDialog("Klasor  Seçiniz "); !folder.isEmpty() && xqEfatPrm->Edit())
        xqEfatPrm->FieldByName("PATH").Set(folder);
}

static bool IsDepot(int code)
{
    // The branch is part of the condition, so a depot number that exists only in another branch is
    // not found.
    return edoc::Read("select 1 from stokdp where depo_kodu = $1 and sube_kodu = $2", {code, NeededSession().Branch()})
        .Found();
}

void TEParametreForm::ebelgedepokoduExit(TComponent*)
{
    // 0 stands for no depot and passes; an unknown number sends the focus back without a message.
    if (const int depot = ebelgedepokodu->AsInteger(); depot && !IsDepot(depot))
        FocusLater(ebelgedepokodu);
}

// ---- Saving

void TEParametreForm::Check()
{
    // A unit that was already in the row when it was read passes unchanged, even if its form would
    // be refused today. A changed or empty one has to be of an accepted form.
    const QString unit = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
    const bool inUse = !unit.isEmpty() && unit == unitAsRead;  // one that came another way stays
    if (!inUse && !IsEInvoiceUnit(unit) && !IsOwnEInvoiceUnit(unit))
        Refuse(dbedtBirimKod, "Belge Birim Kodu FYS veya GIB şeklinde olmalıdır!");
    // No control of this form shows the column; it is set with each save.
    xqEfatPrm->FieldByName("UBLVERSION").Set(1);
    // Clamped again here, because a row can be posted without the days field having been left.
    KeepDays(*seEFaturaGun);
    KeepDays(*seEIrsaliyeGun);
    CheckWithholdingCode(dbedtEfatTevKod);
    if (!CheckSeriesKind(unit, TSeriesKind::EInvoice))
        Refuse(dbedtBirimKod, "E-Arşiv ve E-Fatura Birim Kodları Aynı Olamaz!");
    // Last, so that nobody is asked for letters before the other checks have passed. It still
    // precedes the post, since it may change BIRIMKOD.
    AskForFirstSeries();
}

static bool HasWaybillSeries()
{
    // 'E' marks a reply series, which does not number waybills. Without coalesce a null mark would
    // make the comparison null and hide an ordinary series.
    return edoc::Read("select 1 from eirsseri where coalesce(c_yedek1, ' ') <> 'E'").Found();
}

bool TEParametreForm::Lacks() const
{
    const auto uses = [&](const char* kind) { return xqEfatPrm->FieldByName(kind).AsString() == "E"; };
    // Either gap is enough: e-invoices in use without a unit of one's own, or waybills in use
    // without an ordinary series. Save uses the answer to go on even when nothing was edited.
    return (uses("EFATENTEG") && !IsOwnEInvoiceUnit(xqEfatPrm->FieldByName("BIRIMKOD").AsString()))
        || (uses("IRSALIYE") && !HasWaybillSeries());
}

// Whoever begins with e-documents has no series of his own yet. Without one no waybill has a number: he is asked until
// he has said it.
void TEParametreForm::AskForFirstSeries()
{
    // Cleared first, so that letters left by a save that failed after this point are not used by
    // the next one.
    firstSeries.clear();
    if (!Lacks())
        return;
    const QString unit = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
    const bool own = IsOwnEInvoiceUnit(unit);
    // The two letters are tested as the unit they will become: "ab" is tested as "ABF".
    const auto isSeries = [](const QVariant& typed) { return IsOwnEInvoiceUnit(typed.toString().toUpper() + 'F'); };
    // An own unit already tells the letters, so "ABF" gives "AB" without a question. That is the
    // case when only the waybill series is missing.
    firstSeries = own
        ? unit.left(2)
        : ShowInputBox({.caption = Msg(31410, "Series of e-documents"),
                           .warning = Msg(31411, "Two letters that the numbers of your e-documents begin with"),
                           .maxLength = 2,
                           .validate = isSeries})
              .toString()
              .toUpper();
    // An empty answer leaves BIRIMKOD as it is. Written then sets up nothing, and Lacks makes the
    // next save ask again.
    if (!firstSeries.isEmpty() && !own)
        xqEfatPrm->FieldByName("BIRIMKOD").Set(firstSeries + 'F');
}

void TEParametreForm::Written()
{
    // Before the early return, because a changed unit has to be kept even when no first series was
    // given.
    KeepEarlierUnit(false);
    if (firstSeries.isEmpty())
        return;
    const int branch = NeededSession().Branch();
    // std::exchange empties firstSeries while handing it over, so a second save does not begin
    // again.
    BeginEDocuments(Database(), branch, std::exchange(firstSeries, {}));
    if (xqEfatPrm->FieldByName("EFATENTEG").AsString() == "E") {  // who takes none gets an e-archive invoice
        // A null gibearsiv counts as 'H', so such a branch is switched on, too; one with 'E' is
        // left alone.
        edoc::Run("update tblearsivprm set earsiventeg = 'E' where sube_kodu = $1 and coalesce(gibearsiv, 'H') <> 'E'",
            {branch});
        // Save refreshes only the parameters of its own form, so those of e-archive are refreshed
        // here.
        RefreshParamQuery(PRM_EARSIV);
    }
}

static void Switch(const TSpecialParam& setting, bool on)
{
    // Off is stored as the absence of the setting, not as "0".
    on ? WriteSetting(setting.group, setting.key, "1") : RemoveSetting(setting.group, setting.key);
}

void TEParametreForm::DoClose(TCloseAction& action)
{
    // These switches do not go through Save, so the date lock is asked here. If it refuses,
    // changes to both boxes are dropped without a message and the form still closes.
    const bool mayChange = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange).allowed;
    if (mayChange && chbIhrNoKontrol->Checked() != exportsAsOpened)
        Switch(ExportNumbersFree, chbIhrNoKontrol->Checked());
    if (mayChange && efatLogBasim->Checked() != logAsOpened) {
        Switch(LogsEInvoicePrints, efatLogBasim->Checked());
        // Inside this branch the value has changed, so having been on means that it is now off.
        if (logAsOpened)
            ShowMessageDialog(Msg(4036, "Prints of e-invoices are no longer logged"), mkNotice);
    }
    TEBelgeParametreFrm::DoClose(action);
}
