#include "module/invoice/form/windows/cost_group_form.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/header_access.h"

static bool CostsAreKeptInDetail()
{
    return TXQuery().RecSQL("Select 1 From MALIYETPARAM Where 'E' In (HAT_BAZINDA_MALIYET, SIPARIS_BAZINDA_MALIYET, "
                            "PROJE_BAZINDA_MALIYET)");
}

TMaliGrupForm::TMaliGrupForm(TComponent* owner, QChar stockKind) : TKorForm(owner, "MaliGrupForm")
{
    SetCaption(Msg(1975, "Further information"));
    const bool detailed = stockKind == 'F' && CostsAreKeptInDetail();
    auto& groups = *static_cast<TRehberBtn*>(FindComponent("rbMGrup"));
    groups.Lookup({"MALIGRUP", {{"GRUPKOD", "#862"}, {"ISIM", "#9250"}}, "#1976"});
    groups.SetVisible(!detailed);
    for (TControl* part : std::initializer_list<TControl*>{txtIsemri, LabelOf(txtIsemri), rbIsemrino})
        part->SetVisible(detailed);
    txtIsemri->SetEnabled(false);
    btnTamam->Default = true;
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;

    const TKolonType code{"GRUPKOD", Msg(862, "Group")}, name{"ISIM", Msg(9250, "Name")};
    const auto addList = [this](const QString& title, const char* sql, std::vector<TKolonType> columns) {
        TRehberType& list = rbIsemrino->AddLookup(sql, std::move(columns));
        list.Baslik = title;
        list.GridYukle = true;
    };
    rbIsemrino->SetKorButtonType(kbtnRehber);
    rbIsemrino->LUpList.Baslik = Msg(1976, "Cost group");
    addList(Msg(1976, "Cost group"), "SELECT GRUPKOD,ISIM FROM MALIGRUP", {code, name});
    addList(Msg(22420, "Work order"), "SELECT GRUPKOD,ISIM,ISEMRINO,MIKTAR FROM ISEMRIMALIGRUP",
        {code, {"ISEMRINO", Msg(22420, "Work order")}, {"MIKTAR", Msg(501, "Quantity"), ftFloat}, name});
}

bool TMaliGrupForm::Ask(TComponent* owner, QChar stockKind, QString& group, QString& workOrder)
{
    const std::unique_ptr<TMaliGrupForm, void (*)(TMaliGrupForm*)> window(
        New<TMaliGrupForm>(owner, stockKind), [](TMaliGrupForm* form) { form->Free(); });
    Put(window->txtMGrup, group);
    Put(window->txtIsemri, workOrder);
    if (window->ShowModal() != mrOk)
        return false;
    group = TextOf(window->txtMGrup);
    workOrder = TextOf(window->txtIsemri);
    return true;
}

// The row of a plain group has two values, and names no work order.
void TMaliGrupForm::rbIsemrinoClick(TComponent*)
{
    TStrings chosen;
    chosen.SetDelimitedText(rbIsemrino->ResultStr, ';');
    Put(txtMGrup, chosen.Count() ? chosen[0] : QString());
    Put(txtIsemri, chosen.Count() >= 4 ? chosen[1] : QString());
    FocusAndSelect(txtMGrup, true);
}

void TMaliGrupForm::btnTamamClick(TComponent*)
{
    if (TXQuery().RecSQL(Sql("Select 1 From MALIGRUP Where GRUPKOD = %1", TextOf(txtMGrup)))) {
        ModalResult = mrOk;
        return;
    }
    ShowMessageDialog(Msg(22421, "There is no such cost group."), mkNotice);
    txtMGrup->Clear();
    FocusAndSelect(txtMGrup, true);
}
