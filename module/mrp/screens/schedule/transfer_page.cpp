// The second page: what the saved schedule asks of material planning.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/screens/schedule/schedule_form.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

void TfrmAnaUretimPlani::SetUpTransfer()
{
    const QDate monday = Today().date().addDays(1 - Today().date().dayOfWeek());
    // Eight full weeks: 8 * 7 - 1 = 55 days after the Monday is the Sunday of the eighth.
    dtAktarim.SetDates({monday.startOfDay(), monday.addDays(8 * 7 - 1).startOfDay()});
    dtpBaz->SetShowCheckbox(true);
    dtpBaz->SetChecked(false);
    dtpBaz->SetDate(Today().date());
    // The order has to match kinds in ListPlanLines, which is read by the chosen index: the second
    // entry stands for "P", the third for "K".
    for (const int kind : {25006, 39745, 39746})
        cmbPlanTipi->Items.Add(InvoiceText(kind));
    cmbPlanTipi->SetItemIndex(0);
    cmbRevSaha->Items.Add(Msg(39723, "None"));
    // Added in the order of the enumeration, since ListPlanLines casts the chosen index to
    // TRevTutSaha. The numbers of the line notes start again at 1 after the extra fields.
    for (int field = rtsEkAlan1; field <= rtsSatirAciklama10; field++)
        cmbRevSaha->Items.Add(field <= rtsEkAlan2 ? Msg(39747, "Extra field %1").arg(field)
                                                  : Msg(39748, "Line note %1").arg(field - rtsEkAlan2));
    cmbRevSaha->SetItemIndex(0);
    Fabrika->SetVisible(TMRPPlants::Load().IsMultiPlantMRPActive());
    grdAktarim->BindToList(planLines);
    btnAktar->SetEnabled(false);
    btnTumu->SetEnabled(false);
    pcMain->OnChange = Method(this, &TfrmAnaUretimPlani::MainPageChange);
}

void TfrmAnaUretimPlani::MainPageChange(TComponent*)
{
    // Lists by itself only until there is a transfer and only if a choice was saved. After that
    // the user asks for a new list with the button.
    if (pcMain->ActivePage() == tsAktarim && !transfer && mps::SavedChoice())
        ListPlanLines();
}

void TfrmAnaUretimPlani::ListPlanLines()
{
    const TDateBounds days = dtAktarim.Dates();
    if (!days.from.isValid() || !days.to.isValid())
        RaiseWarning(Msg(39738, "Please enter the first and the last day."));
    static const QString kinds[] = {"", "P", "K"};
    const TTextBounds orders = edtSipNo.Codes();
    const mps::TMRPTransferOptions options{.StartDate = days.from.date(),
        .EndDate = days.to.date(),
        .FabrikaKodu = Fabrika->PlantCode(),
        .RevSaha = TRevTutSaha(cmbRevSaha->ItemIndex()),
        .SipNo1 = orders.from,
        .SipNo2 = orders.to,
        .BazTarih = dtpBaz->Checked() ? dtpBaz->Date() : QDate(),
        .PlanKesin = kinds[std::max(cmbPlanTipi->ItemIndex(), 0)]};
    // The old transfer and its rows go together, because btnAktarClick pairs them by index. If the
    // reading fails, the page stays empty and nothing can be handed on.
    transfer.reset();
    ShowPlanLines();  // none, until there are new ones
    // The work outlasts this method, so options is captured by value.
    Run(
        Msg(39714, "The schedule is read"), [this, options] { transfer.emplace(options); },
        [this] { ShowPlanLines(); });
}

// Makes one row for each item of the transfer, in the same order, which btnAktarClick relies on.
// Without a transfer it empties the grid and disables the buttons.
void TfrmAnaUretimPlani::ShowPlanLines()
{
    planLines.clear();
    if (transfer) {
        mps::TMPSEngine& engine = transfer->Engine();
        for (const mps::TMRPPlanItem& each : transfer->MRPPlanList()) {
            auto line = std::make_unique<TAktarimSatiri>();
            line->Secim = each.Select;
            line->Tarih = each.Tarih.startOfDay();
            line->StokKodu = engine.Ids.Text(each.Mamul.stock);
            line->StokAdi = engine.Stock(each.Mamul).StockName;
            line->YapKod = engine.Ids.Text(each.Mamul.variant);
            line->Miktar = each.Miktar;
            // One item can hold several reservations; the row shows their sum.
            for (const mps::TMPSRezerveItem& kept : each.MPSRezerveItems)
                line->Rezerve += kept.Miktar;
            // Without an order both fields stay blank, so that NoOrder is not shown as a number.
            if (each.SipNo != NoOrder) {
                line->SipNo = each.SipNo;
                line->SipKont = QString::number(each.SipKont);
            }
            // Whatever is not "K" is shown as planned.
            line->PlanTipi = each.Kesin_Plan == "K" ? Msg(39746, "Firm") : Msg(39745, "Planned");
            line->CariAdi = each.CariAdi;
            planLines.push_back(std::move(line));
        }
        Tell(Msg(39739, "%1 lines").arg(planLines.size()));
    }
    // The column of variants is offered only if at least one line has one.
    OfferColumns(*grdAktarim, {"YapKod"},
        std::ranges::any_of(planLines, [](const auto& line) { return !line->YapKod.isEmpty(); }));
    grdAktarim->ApplyChanges();
    btnAktar->SetEnabled(!planLines.empty());
    btnTumu->SetEnabled(!planLines.empty());
}

void TfrmAnaUretimPlani::btnAktarClick(TComponent*)
{
    NeedRight(poRecord);
    int selected = 0;
    // Copies each mark back to the item of the same index and counts it in the same step: a marked
    // line adds 1, an unmarked one 0.
    for (size_t i = 0; i < planLines.size(); i++)
        selected += transfer->MRPPlanList()[i].Select = planLines[i]->Secim;
    if (!selected)
        RaiseWarning(Msg(39749, "Please mark the lines"));
    // The count is taken along by value, as the message comes after this method has returned.
    Run(
        Msg(39743, "It is being saved"), [this] { transfer->SaveTransfer(); },
        [this, selected] { Tell(Msg(39790, "%1 lines were handed on to the planning of materials.").arg(selected)); });
}
