#include "module/invoice/form/sources/order_line_picker.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"

TSipRehFrm::TSipRehFrm(TComponent* owner, const TGnlFat& document, TAltFat listed, const QString& stock,
    std::vector<std::unique_ptr<TSipRehSatir>> open)
    : TKorForm(owner, "SipRehFrm", {.width = 1070, .height = 360, .catalogue = 1}), rows(std::move(open))
{
    Position = poMainFormCenter;
    const QString title = IsOrder(listed) ? Msg(1812, "Orders")
        : IsWaybill(listed)               ? InvoiceText(684)
                                          : Msg(40, 97, "Request no");
    const QString customer = document.IsDepoBelgesi() ? QString() : "Cari: " + document.Ust.Cari.Kod + ' ';
    SetCaption(title + " - " + customer + "Stok: " + stock);
    Tamam->ModalResult = mrOk;
    Tamam->Default = Iptal->Cancel = true;
    Iptal->ModalResult = mrCancel;
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnCellDblClick = Method(this, &TSipRehFrm::RowClick);
    SipKalemListesi->BindToList(rows);
    ChooseColumns(document.FAltFat, listed);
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
