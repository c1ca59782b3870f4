#include "module/invoice/form/sources/order_line_picker.h"
#include "module/core/messages/catalogue.h"

TSipRehFrm::TSipRehFrm(TComponent* owner, const QString& stock, std::vector<std::unique_ptr<TSipRehSatir>> open)
    : TKorForm(owner, "SipRehFrm", {.width = 1070, .height = 360, .catalogue = 1}), rows(std::move(open))
{
    Position = poMainFormCenter;
    SetCaption(Msg(1573, "Orders") + " - " + stock);
    Tamam->ModalResult = mrOk;
    Tamam->Default = Iptal->Cancel = true;
    Iptal->ModalResult = mrCancel;
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnCellDblClick = Method(this, &TSipRehFrm::RowClick);
    SipKalemListesi->BindToList(rows);
    SipKalemListesi->FocusRow(0);
    SetActiveControl(SipKalemListesi);
}
