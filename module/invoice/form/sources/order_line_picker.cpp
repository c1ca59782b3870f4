#include "module/invoice/form/sources/order_line_picker.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"

static QString LinePickerTitle(TAltFat listed, bool returns)
{
    if (!IsOrder(listed))
        return IsWaybill(listed) ? Msg(32812, "Waybills") : Msg(40, 138, "Requests");
    if (!returns)
        return Msg(1812, "Orders");
    return listed == afASip ? Msg(4940, "Supplier orders with deliveries")
                            : Msg(5862, "Customer orders with deliveries");
}

TSipRehFrm::TSipRehFrm(TComponent* owner, const TGnlFat& document, TAltFat listed, bool returns, const QString& stock,
    std::vector<std::unique_ptr<TSipRehSatir>> open)
    : TKorForm(owner, "SipRehFrm", {.width = 1070, .height = 360, .catalogue = 1}), rows(std::move(open))
{
    Position = poMainFormCenter;
    const QString customer = document.IsDepoBelgesi() ? QString() : "Cari: " + document.Ust.Cari.Kod + ' ';
    SetCaption(LinePickerTitle(listed, returns) + " - " + customer + "Stok: " + stock);
    Tamam->ModalResult = mrOk;
    Tamam->Default = Iptal->Cancel = true;
    Iptal->ModalResult = mrCancel;
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnCellDblClick = Method(this, &TSipRehFrm::RowClick);
    SipKalemListesi->BindToList(rows);
    ChooseColumns(document.FAltFat, listed);
    NameColumns(listed);
    SipKalemListesi->FocusRow(0);
    SetActiveControl(SipKalemListesi);
}

void TSipRehFrm::ChooseColumns(TAltFat made, TAltFat listed)
{
    const auto show = [this](std::initializer_list<const char*> columns, bool shown) {
        for (const char* column : columns)
            SipKalemListesi->GetColumnByPropName(column)->Visible = shown;
    };
    const TBasisClass& session = NeededSession();
    show({"YapKod", "YapAcik"}, session.Company().EsnekYap);
    show({"Teslim", "Kalan", "MalFazlasi", "TeslimMalFazlasi"}, !IsWaybill(listed));
    show({"SipTuru", "BaglantiNo"}, IsOrder(listed));
    show({"ProjeKodu"}, session.State().ProjeUygulamasiVar == 'E' && !IsRequestOrOffer(listed));
    show({"Sira"}, IsOrder(listed) && made < afDepo);
}

void TSipRehFrm::NameColumns(TAltFat listed)
{
    const auto name = [this](const char* column, const QString& caption) {
        SipKalemListesi->GetColumnByPropName(column)->Caption = caption;
    };
    if (IsOrder(listed))
        return name("FisNo", Msg(2032, "Order number"));
    if (IsWaybill(listed)) {
        name("FisNo", Msg(1761, "Waybill no"));
        return name("Tarih", Msg(2324, "Waybill date"));
    }
    name("FisNo", Msg(40, 97, "Request no"));
    name("Tarih", Msg(40, 132, "Request date"));
    name("Siparis", Msg(40, 133, "Requested"));
    name("Teslim", Msg(40, 134, "Ordered"));
    name("TeslimMalFazlasi", Msg(40, 135, "Free goods ordered"));
}
