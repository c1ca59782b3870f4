// What must hold before a document is saved, posted or turned into another kind. Every finding is noted; the answer is
// whether to go on.
#include "module/conditions/group_conditions.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"

namespace {
// Gathers the findings on one document. The steps don't stop one another: each notes what it finds
// and clears the shared flag, so that the user sees the faults of several steps at once. It holds
// references into the document and must not outlive it, while the kind is copied when the object
// is made.
class PresaveChecks {
public:
    explicit PresaveChecks(TGnlFat& document)
        : fat(document), u(document.Ust), kind(document.Ust.FtIrSip), prm(document.Prm)
    {}
    void GroupConditions(std::optional<bool> applied);
    void OfficialNumber();
    void WaybillDates();
    void ESeries();
    bool Lines();  // false: bulk invoicing goes on with the next document at once
    void Serials();
    void Inspections();
    void OrderLinks();
    void SpecialInvoices();
    // Goes from true to false and stays there, except that LineStops resets it for a moment and
    // then joins the earlier value again.
    bool passed = true;
private:
    void Add(THataTip type, const QString& text)
    {
        // The finding counts even where there is no error list to take its text.
        if (fat.FHata)
            fat.FHata->Ekle(false, 0, 0, type, text);
        passed = false;
    }
    void Stop(const QString& text) { Add(THataTip::htAcik, text); }
    // Clears the flag just as Stop does; the two differ only in the type handed to the list.
    void Warn(const QString& text) { Add(THataTip::htIkaz, text); }
    bool Has(TFlag flag) const { return fat.Flagler.contains(flag); }
    bool IsExportWaybill() const
    {
        return kind == afSIrs && prm.EFATIHRACAT && u.Tipi == ftIhracat && u.Exporttype != ftIhrKayit
            && u.Exporttype != ftIhrKurFarki;
    }
    bool IsEWaybill() const { return u.EBelgeKont == 1 && OneOf(kind, {afSIrs, afDepo, afLokalDepo, afAmbarC}); }
    bool LineStops(const TGnlKalem& line);
    TGnlFat& fat;
    const TUstBilgiler& u;
    const TAltFat kind;
    const PARAM& prm;
};
}

void PresaveChecks::GroupConditions(std::optional<bool> applied)
{
    // With a value in applied, the terms are looked for only if it is false, and a document
    // without group conditions then passes. Without a value, HasGroupTerms alone decides.
    if (applied ? !*applied && !ReadGroupConditions(fat).empty() : !HasGroupTerms(fat, true))
        Stop(Msg(3042, "Lines of the group condition are") + "\r\n" + Msg(3043, "Apply the condition again."));
}

void PresaveChecks::OfficialNumber()
{
    // Sales and purchase invoices need the number in any case, waybills only as export or
    // e-waybills.
    if ((OneOf(kind, {afSFat, afAFat}) || IsExportWaybill() || IsEWaybill()) && u.Gib_Fatirs_No.isEmpty())
        Stop("Resmi Evrak Numarası Girilmelidir!");
}

void PresaveChecks::WaybillDates()
{
    if (kind != afSFat || u.Tipi == ftIhracat || u.Tipi == ftYurtDisi || WaybillMayBeLater.IsOn())
        return;
    // Lines without a waybill number or with a zero date don't count. A waybill date equal to the
    // invoice's passes, a later one stops. However many lines are late, one finding is noted.
    if (std::ranges::any_of(fat.FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) {
            return !line->Irsaliyeno.isEmpty() && !IsZeroDate(line->Irsaliyetar) && line->Irsaliyetar > u.Tarih;
        }))
        Stop(Msg(3819, "A waybill is dated after the invoice."));
}

// Series of e-documents belong to their customers, and export documents have series of their own.
void PresaveChecks::ESeries()
{
    const auto inSeries = [&](const QString& number, bool exported) {
        return IsEfatSeri(prm, number, nullptr, false, false, exported, false);
    };
    const auto registration = GetCachedParamQuery(PRM_EFAT);
    // An export invoice made from waybills is let off the series rules below, as its customer may
    // be of either sort; for an e-invoice customer ftIhrKurFarki takes that freedom away again.
    const bool exempt = ConvertedFrom(fat) == Origin::Waybills && u.Tipi == ftIhracat && u.Exporttype != ftIhrKayit
        && prm.EFATIHRACAT;
    const bool anySeries = AnyOfficialSeries.IsOn();
    if (kind == afSFat && !IsNumaraKontrolYapma() && fat.EFaturaVar) {
        if (!fat.EFaturaCarisiMi()) {
            // A customer outside e-invoicing may not use its series. AnyOfficialSeries lifts this,
            // but not where EFATMUKKONT is on: with both on, the number is still refused.
            if ((!anySeries || registration->IsOn("EFATMUKKONT")) && !exempt && inSeries(u.FatIrs_No, false))
                Stop("Bu Seri EFatura Carileri İçin Kullanılmaktadır!");
        } else if (!anySeries && (!exempt || u.Exporttype == ftIhrKurFarki)) {
            const QString tail = prm.EFATBIRIMKOD + " serisi ile başlamalıdır";
            if (!inSeries(u.FatIrs_No, false))
                Stop("EFatura Carisi İçin Belge Numarası " + tail);
            if (!inSeries(u.Gib_Fatirs_No, false))
                Stop("EFatura Carisi İçin Resmi Belge Numarası " + tail);
            // Both numbers are tried against the export series, each by itself, so one document
            // can leave a finding for either.
            for (const QString& number : {QString(u.FatIrs_No), QString(u.Gib_Fatirs_No)})
                if (prm.EFATIHRACAT && !IsIhracatNumaraKontrol() && inSeries(number, true))
                    Stop("Belge No:" + number + " Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılmaktadır!");
        }
    }
    // This takes export waybills with EBelgeKont 0, while the e-waybill rules after it need 1, so
    // no document meets both. Those made with one of the two flags are left out.
    if (fat.EFaturaVar && IsExportWaybill() && !Has(fgCekiList2Sirs) && !Has(fgSProforma2Sirs) && u.EBelgeKont == 0
        && !inSeries(u.FatIrs_No, true))
        Stop(" Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılamaz!");
    if (prm.EIRSALIYE && IsEWaybill() && !IsEIrsSeri(u.FatIrs_No, nullptr))
        Stop("Bu seri e-İrsaliye belgeleri için kullanılamaz!");
    // All four kinds of e-waybill must keep to the series, but the receiver's registration is
    // asked only for afSIrs and afLokalDepo.
    if (prm.EIRSALIYE && IsEWaybill() && OneOf(kind, {afSIrs, afLokalDepo}) && registration->IsOn("EIRSMUKKONT")
        && !u.Cari.EIrsaliyeCari && !fat.IsEIrsaliyeBelgesi())
        Stop(Msg(21963, "The receiver is not registered for e-waybills."));
}

bool PresaveChecks::LineStops(const TGnlKalem& line)
{
    // The flag is set aside and raised again to learn whether this very line adds a finding. If an
    // earlier step had failed and the line is in order, the answer is false and the flag still
    // ends up false.
    const bool before = std::exchange(passed, true);
    const TG_VClass& company = NeededSession().Company();
    if (OneOf(kind, {afAFat, afAIrs}) && IsReturn(u.Tipi) && line.STra_IAF == 0 && !CostMayBeZero.IsOn())
        Stop(Msg(1710, "The cost price of a returned line is"));
    // A missing warehouse is reported alone. The lookup with the query comes last in the second
    // condition, so it runs only for assortment lines where the settings call for it.
    if (company.LocalDepo == 'E' && !line.DEPO_KODU)
        Warn(Msg(3648, "A line has no warehouse."));
    else if (company.LocalDepo == 'E' && !line.AsortiKod.isEmpty() && company.EsnekYap && AssortmentByWarehouse.IsOn()
        && !Has(fgDorbex) && !fat.FGnlKalemler.GetLocalDepo(fat.FQuery2, line.DEPO_KODU, u.Sube, true, true, true))
        Warn("Tanımsız Asorti Depo Kodu!:" + QString::number(line.DEPO_KODU));
    // The function gets HataGoster as true, so only the flag is cleared here and no second finding
    // is added.
    if (!FarkliDovizKontrol(fat, u, line, true, line.STra_DOVTIP))
        passed = false;
    // Both ends of the range are allowed: 9 and 12 pass, 8 and 13 are reported.
    if (u.YatirimTesvik && (line.StokMevzuat < 9 || line.StokMevzuat > 12))  // the kinds of an investment
        Warn(Msg(5896, "The stock %s cannot stand on an").replace("%s", line.STra_KOD));
    const bool stops = !passed;
    passed = before && !stops;
    return stops;
}

bool PresaveChecks::Lines()
{
    // The loop ends at the first line with a finding: if the third of ten fails, the other seven
    // are not looked at. The return value doesn't tell whether the lines are in order; that is in
    // the flag.
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        if (OneOf(kind, {afSFat, afAFat}) && LacksPrice(*line) && !MayCostNothing(fat, *line)) {
            const bool bulk = Has(fgTopluFat) && ConvertsWaybills(fat);
            Stop(bulk ? Msg(3353, "A line of the waybill %s has the price").replace("%s", line->Irsaliyeno)
                      : Msg(1855, "A line has the price 0."));
            return !bulk;
        }
        if (LineStops(*line))
            return true;
    }
    return true;
}

void PresaveChecks::Serials()
{
    int line = 0;
    // The index is read only after a refusal, when it points to the line that lacks numbers.
    if (!fat.GoodsChecks.HesapOncesiSeriKontrol(line))
        Stop(Msg(2107, "Line without serial numbers") + ':' + fat.FGnlKalemler.GetKalem(line)->STra_KOD);
}

void PresaveChecks::Inspections()
{
    if (kind != afAFat || !ConvertsWaybills(fat))
        return;
    // Unlike in Lines, the loop goes on after a finding, so each line that fails is named.
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (!CheckKKKabul(*line, u.Tipi, prm.IrsSaklansin == 'E' && !Has(fgTopluFat)))
            Warn(line->STra_KOD + ' ' + Msg(5289, "has not passed quality control."));
}

// Where every invoice comes from an order. Services are free of it unless the company says otherwise.
void PresaveChecks::OrderLinks()
{
    // The comparison relies on the order of the enumeration: kinds after afAIrs are not concerned.
    // Both parameters must be 'E' for an order to be demanded.
    if (kind > afAIrs || prm.FAT_SIPARIS_TAKIBI != 'E' || prm.irsfatengelle != 'E' || u.Tipi == ftMuhtelIf
        || IsReturn(u.Tipi) || (u.Tipi == ftKapali && ClosedNeedsNoOrder.IsOn()))
        return;
    const bool services = ServicesNeedOrder.IsOn();
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        // A line is free of an order by its service code or by its Tur 'F'. With ServicesNeedOrder
        // on, the first way closes, but the second closes only if IsVersion5012 holds as well.
        const bool exempt = (IsHizmetKodu(line->STra_KOD) && !services)
            || (line->Tur == 'F' && !(services && IsVersion5012()));
        // A line whose two quantities add up to 0 needs no order.
        if (line->STra_SIPNUM.isEmpty() && !exempt && line->STra_GCMIK + line->Stra_Exportmik != 0)
            Warn(Msg(2067, "A line has no order."));
    }
}

void PresaveChecks::SpecialInvoices()
{
    if (const QString why = FaultOf(fat, Rule::DeferredVat); !why.isEmpty())
        Stop(why);
    const TKalemListesi& lines = fat.FGnlKalemler.KlmList();
    const bool invoice = OneOf(kind, {afSFat, afAFat});
    // One line of kind 7 or 8 is enough. A document without lines is reported, since none_of is
    // true for an empty list.
    if (invoice && prm.ILACUYGULAMASI && u.IlacFaturasi == TIlacTip::ftIlac
        && std::ranges::none_of(
            lines, [](const TGnlKalemPtr& line) { return line->StokMevzuat == 7 || line->StokMevzuat == 8; }))
        Warn(Msg(5788, "A drug invoice needs a line with a drug."));
    // For invoices any value but ftHalBos counts, for sales waybills only ftEirsaliye; other kinds
    // are never asked for tag numbers.
    const bool produce = prm.HALFATURASI
        && (invoice ? u.HalFaturasi != THalFatTip::ftHalBos
                    : kind == afSIrs && u.HalFaturasi == THalFatTip::ftEirsaliye);
    if (produce
        && std::ranges::any_of(lines, [](const TGnlKalemPtr& line) { return line->KalemDetay.KunyeNo.isEmpty(); }))
        Warn(Msg(5081, "The tag number is missing."));
}

bool TGnlFat::HesapOncesiKontroller(const TChecksHow& how)
{
    // Kinds in this stretch of the enumeration pass at once, without even the risk check, so a
    // kind added between the two ends would escape every check here.
    if (Ust.FtIrSip >= afAlTalep && Ust.FtIrSip <= afSatTeklif)
        return true;
    const TProfiled timing("TGnlFat.HesapOncesiKontroller");
    const auto answer = [&](bool passed) {
        if (!passed && how.showsReasons && FHata)
            FHata->Kontrol();
        return passed;
    };
    // FRiskOnay is read only after the check has failed, so an approval overrides the refusal but
    // doesn't spare the check. A refusal without it ends everything before the other findings are
    // gathered.
    if (!Risk.MusteriRiskKontrol(how.countsTotal, false, Ust.Cari.Kod, ftBos, !how.creditLimit) && !Risk.FRiskOnay)
        return answer(false);
    Totals.RiskAsimVadeBol();  // known from here on: what exceeds the risk falls due apart
    PresaveChecks checks(*this);
    if (how.groupConditions)
        checks.GroupConditions(how.groupDiscount);
    checks.OfficialNumber();
    checks.WaybillDates();
    checks.ESeries();
    // Leaves without going through answer, so the error list is not shown and bulk invoicing isn't
    // held up by it.
    if (!checks.Lines())
        return false;
    if (how.serials)
        checks.Serials();
    checks.Inspections();
    checks.OrderLinks();
    checks.SpecialInvoices();
    // The mark can only be taken away here: one that is off is not asked about again. This happens
    // even if the steps above have found something.
    if (Ust.EHODBS)
        Ust.EHODBS = HeaderRows.EnableEHODBS();
    return answer(checks.passed);
}
