// Warehouses of a line, and the kind of a transfer.
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

void TGnlFatFrm::SetTransferKind(TAltFat kind)
{
    AltFat = kind;
    if (GnlFat)
        GnlFat->FAltFat = GnlFat->Ust.FtIrSip = kind;
}

// Inside the branch there is no receiving branch, and the delivery may go to a customer's own shelves.
void TGnlFatFrm::TransDepoSubeClick(TComponent*)
{
    const bool inside = TransDepoSube->Checked();
    SetTransferKind(inside ? afLokalDepo : afDepo);
    ApplyControlRight(GidDepo, !inside, &NFDList);
    CariKod->SetEnabled(!inside);  // the account of the other branch
    if (inside)
        CariKod->SetText(QString());
    const bool withCustomer = ((inside && GnlPrm->Konsinye == 'E') || GnlPrm->EIRSALIYE) && !CheckConsignmentSeries();
    const struct {
        const char* name;
        bool open;
    } pickers[] = {{"CariRehBtn", !inside}, {"DCariKoduReh", withCustomer || !inside}};
    for (const auto& [name, open] : pickers)
        if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent(name)))
            picker->SetEnabled(open);
}

void TGnlFatFrm::DCariKoduExit(TComponent*)
{
    if (!DCariKodu || !ControlOrderCheck(DCariKodu))
        return;
    const QString code = DCariKodu->Text().trimmed();
    TUstBilgiler& ust = GnlFat->Ust;
    const bool optional = !GnlPrm->EIRSALIYE || !Ebelge || !Ebelge->Checked();
    if (code.isEmpty() && optional
        && ((AltFat == afLokalDepo && GnlPrm->Konsinye != 'E') || (AltFat == afAmbarC && ust.CikisYeri != 'F')
            || AltFat == afDepo || AltFat == afAmbarG)) {
        ust.TesCari = TCariMas();
        return;
    }
    TCariMas delivery;
    if (!CariBilgiGetir(code, delivery, *Query))
        return RefuseField(DCariKodu, 9157);
    const TProgramNo program = KindProgram(AltFat);
    if (IsCariKilitli(*Query, delivery.Kod, program.module, AltFat, program.program)) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, delivery.Kod + ' ' + GetModuleMessageText(1369, 255));
        FocusAndSelect(DCariKodu, true);
        Abort();
    }
    const QString before(ust.TesCari.Kod.isEmpty() ? QString(ust.Cari_Kod2) : QString(ust.TesCari.Kod));
    const bool other = delivery.Kod != before;
    ust.TesCari = delivery;
    if (ProjeUst && other && !WasOpened(*GnlFat) && (SlipKinds.contains(AltFat) || AltFat == afLokalDepo))
        Put(ProjeUst, GetRefProjeKodu({.customer = delivery.Kod}).ProjeKodu);
    if (CariAdres)
        CariAdres->SetText(delivery.Isim);
    RefreshHeaderState();
}

void TGnlFatFrm::DepoKodChange(TComponent*) { Toplamlar->Trace("Depo Change :Girilen Kod:" + DepoKod->Text() + "->"); }

// Goods leave the first warehouse that has some of them.
void TGnlFatFrm::DepoKodEnter(TComponent*)
{
    Toplamlar->Trace("Depo kod Giriş:");
    const TEditedRow row{*KalemQ};
    if ((AltFat != afSFat && AltFat != afSIrs) || !KalemQ->Active() || !row.IsNew() || GnlPrm->stok_lokal_depo == 'E'
        || GnlPrm->satis_depo_kodu == 'E' || row.Integer("DEPO_KODU") != FDep1 || !row.Text("STHAR_SIPNUM").isEmpty()
        || (WarehouseRepeats.IsOn() && GnlFat->FGnlKalemler.KalemAdedi() > 0))
        return;
    QString sql = "Select B.DEPO_KODU From STOKPH B Inner Join TBLSTOKDP D On (D.SUBE_KODU = B.SUBE_KODU And "
                  "D.DEPO_KODU = B.DEPO_KODU) Where B.STOK_KODU = "
        + QuotedSQLStr(row.Text("STOK_KODU"))
        + " And B.TOP_GIRIS_MIK - B.TOP_CIKIS_MIK - B.STOK_DAGITIM > 0 And D.DEPO_KODU > 0 And D.SUBE_KODU = "
        + QString::number(NeededSession().Branch());
    if (NeededSession().Company().EsnekYap)
        sql += row.Text("YAPKOD").isEmpty()
            ? QString(" And B.YAPKOD Is Null")
            : " And B.YAPKOD = " + QuotedSQLStr(row.Text("YAPKOD"));
    if (Query2->RecSQL(TXQuery::SQLWithNoLock(sql + " Order By B.DEPO_KODU"))) {
        row.Set("DEPO_KODU", Query2->Fields(0).AsInteger());
        DepoKod->SelectAll();
    }
}

void TGnlFatFrm::DepoKodExit(TComponent*)
{
    Toplamlar->Trace("Depo Çıkış focus control öncesi:");
    if (!KalemQ->Active() || !ControlOrderCheck(DepoKod))
        return;
    const TEditedRow row{*KalemQ};
    const int depot = row.Integer("DEPO_KODU");
    const bool otherBranch = Farklisube && Farklisube->Checked();
    if (!std::in_range<int16_t>(depot)
        || !GnlFat->FGnlKalemler.GetLocalDepo(
            *Query2, int16_t(depot), int16_t(Farklisube ? row.Integer("SUBE_KODU") : 0), otherBranch, false, false)) {
        FocusAndSelect(DepoKod, true);
        HataForm->Ekle(
            true, 0, 0, ImportDataFlag ? THataTip::htIkaz : THataTip::htAcik, Msg(1703, "There is no such warehouse."));
        return;
    }
    ShowLineNote(Msg(694, "Warehouse:") + ' ' + TEditedRow{*Query2}.Text("DEPO_ISMI"));
    Toplamlar->Trace(QString("Depo Çıkış focus control sonrası:Depo kod%1:").arg(depot));
    if (const QString reference = TEditedRow{*Query2}.Text("S_YEDEK1");
        row.IsNew() && MuhRefKod && !reference.isEmpty())
        row.Set("S_YEDEK1", reference);
    if (!row.IsNew() && NeededSession().Company().SeriTakibi == 'E' && GnlFat->FSeriListe
        && depot != FGnlKalem.DEPO_KODU) {
        const bool ignored = GnlPrm->SeriDDepoda == 'H';
        // serials cannot follow
        if (GetDepoCYedek1(*Query2, depot, ignored) != GetDepoCYedek1(*Query2, FGnlKalem.DEPO_KODU, ignored)) {
            row.Set("DEPO_KODU", int(FGnlKalem.DEPO_KODU));
            FocusAndSelect(DepoKod, true);
            HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(2130, "Serial numbers cannot follow into this"));
            return;
        }
    }
    ShowBalance(*this, Line->Record(), depot);
}

void TGnlFatFrm::GDKodExit(TComponent*)
{
    if (!KalemQ->Active() || !ControlOrderCheck(GDKod))
        return;
    const TEditedRow row{*KalemQ};
    const int target = row.Integer("I_YEDEK8");
    int why = 0;
    if (target == row.Integer("DEPO_KODU"))
        why = 1797;
    else if (!GnlFat->FGnlKalemler.GetLocalDepo(
                 *Query2, int16_t(target), GnlFat->Ust.GirisCikisKod.Giris, AltFat == afDepo, false, false))
        why = 1798;
    if (!why)
        return;
    HataForm->Ekle(true, 0, 0, THataTip::htAcik, GetModuleMessageText(why, 1));
    FocusAndSelect(GDKod, true);
}

static const TSpecialParam transferLockedForSender{
    "FATURA", "DEPOONAYDEGISMESIN", 44414, "The branch that sends a transfer under approval cannot change"};

bool TGnlFatFrm::WarehouseApprovalLocked()
{
    const TUstBilgiler& ust = GnlFat->Ust;
    return GnlFat->Onaylandimi() && transferLockedForSender.IsOn() && NeedsApproval(ust)
        && (ust.FtIrSip == afLokalDepo || ust.GirisCikisKod.Cikis == NeededSession().Branch());
}

int UsualWarehouse(const TGnlFatFrm& f, const TGnlKalem& line)
{
    const PARAM& prm = *f.GnlPrm;
    if (prm.stok_lokal_depo == 'E')
        return line.SabitDepKod;
    return prm.ServicesHaveAccounts() && IsHizmetKodu(line.STra_KOD) && IsTrade(f.AltFat) ? prm.hizmetdepo : 0;
}

void OfferWarehousesOf(TGnlFatFrm& f, const TGnlKalem& line)
{
    if (line.DEPO_KODU != UsualWarehouse(f, line))
        f.FDep1 = line.DEPO_KODU;
    f.FDep2 = line.Gir_Depo_Kodu;
}

void FollowBranch(TGnlFatFrm& f)
{
    const TEditedRow row{*f.KalemQ};
    if (!f.DepoKod || !f.KalemQ->Active() || !f.IsDifferentBranchOrder())
        return;
    const int branch = row.Integer("SUBE_KODU");
    if (f.GnlFat->FGnlKalemler.GetLocalDepo(
            *f.Query2, int16_t(row.Integer("DEPO_KODU")), int16_t(branch), true, false, false))
        return;
    if (const int usual = WarehouseAmong(WarehousesOfBranch(*f.Query2, branch), {f.FGnlKalem.SabitDepKod}))
        row.Set("DEPO_KODU", usual);
}

bool TGnlFatFrm::BranchUsesLocalDepots(TXQuery* query, int branch)
{
    return query->RecSQL("Select LOCAL_DEPO From TBLPARAM Where SUBE_KODU = " + QString::number(branch))
        && query->Fields(0).AsString() == "E";
}
