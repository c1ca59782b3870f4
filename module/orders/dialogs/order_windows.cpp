// The windows about orders that the entry form's menus open, and the two that only show a list.
#include "module/ui/framework/modal.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_record.h"
#include "module/orders/dialogs/fulfilment_form.h"
#include "module/orders/dialogs/revision_form.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/tracking/document_links.h"
#include "platform/ui/questions.h"

// The field names are used again as strings in TfrmDetaylar, for hiding the quantity and for
// telling which cell was clicked. Renaming one here means renaming it there.
GRID_FIELDS(TBaglantiDetay, GRID_FIELD(SiparisNo, .msg = 1621, .width = 150),
    GRID_FIELD(IrsaliyeNo, .msg = 2065, .width = 150), GRID_FIELD(FaturaNo, .msg = 2022, .width = 150),
    GRID_FIELD(Tarih, .msg = 503, .width = 100), GRID_FIELD(Miktar, .msg = 501, .width = 110, .nds = ndstMiktar))
GRID_FIELDS(TRevisedLine, GRID_FIELD(FisNo, .msg = 1621, .width = 140), GRID_FIELD(Tarih, .msg = 503, .width = 96),
    GRID_FIELD(StokKodu, .msg = 500, .width = 130), GRID_FIELD(StokAdi, .msg = 923, .width = 210),
    GRID_FIELD(Miktar, .msg = 501, .width = 96, .nds = ndstMiktar))

namespace {
// A list with one button to close it, for any row type that has its GRID_FIELDS above. The window
// owns the rows it shows.
template <class Row> class TShownList : public TKorForm {
public:
    TShownList(TComponent* owner, const char* name, const QString& caption, std::vector<std::unique_ptr<Row>> shown)
        : TKorForm(owner, name, {.width = 710, .height = 380, .catalogue = 1}), rows(std::move(shown))
    {
        Position = poMainFormCenter;
        SetCaption(caption);
        Tamam->ModalResult = mrOk;
        Tamam->Cancel = true;
        DetayListesi->SaveLayoutEnable = false;
        // Binds the member, not the parameter, which has been emptied by the move.
        DetayListesi->BindToList(rows);
    }
    Ctl<TKorvanCxGrid> DetayListesi{this, "DetayListesi", {.align = alClient}};
    Ctl<TPanel> pnlTus{this, "pnlTus", {.align = alBottom}};
    Ctl<TButton> Tamam{pnlTus, "Tamam", {.msg = -44}};
private:
    std::vector<std::unique_ptr<Row>> rows;
};

// A click on a number shows that document.
class TfrmDetaylar : public TShownList<TBaglantiDetay> {
public:
    TfrmDetaylar(const TScreenCall& call, std::vector<std::unique_ptr<TBaglantiDetay>> links)
        : TShownList(call.owner, "frmDetaylar", "Bağlantı Detay Listesi", std::move(links)), document(call.document.Ust)
    {
        // A quantity is shown only when the links of a single line were asked for. For a whole
        // document the column is hidden.
        DetayListesi->GetColumnByPropName("Miktar")->Visible = call.line;
        DetayListesi->OnCellClick = Method(this, &TfrmDetaylar::CellClick);
    }
private:
    // Opens a document only for a click on one of the three number columns, and only if that cell
    // holds a number. Clicks on the date or the quantity do nothing.
    void CellClick(TComponent*, int record, TGridCol* column)
    {
        const auto* row = DetayListesi->GetItem<TBaglantiDetay>(record);
        if (!row || !column)
            return;
        // The direction of the starting document decides the kind for all three columns:
        // IrsaliyeNo opens as afSIrs from a sale and as afAIrs from a purchase.
        const bool sale = GoesOut(document.FtIrSip);
        for (const auto& [field, number, kind] : {std::tuple{"SiparisNo", row->SiparisNo, sale ? afSSip : afASip},
                 {"IrsaliyeNo", row->IrsaliyeNo, sale ? afSIrs : afAIrs},
                 {"FaturaNo", row->FaturaNo, sale ? afSFat : afAFat}})
            if (column->Field == field && !number.isEmpty())
                FaturaDetayGoster(QChar(AltFatKod[kind]), number, document.Cari.Kod, false, -1, -1, nullptr);
    }
    // A reference is enough, because the dialog is modal and ends before the call that supplied
    // the document returns.
    const TUstBilgiler& document;
};

bool BaglantiDetayListele(const TScreenCall& call)
{
    auto links = ReadLinkDetails(call.document.Ust, call.line);
    if (links.empty())
        ShowMessageDialog(Msg(32807, "No other document is linked."), mkNotice);
    else
        NewDialog<TfrmDetaylar>(call, std::move(links))->ShowModal();
    return false;
}

// Does nothing without a current line. Unlike the link list, it opens even when there are no rows
// to show.
bool SipRevizeKalemListesi(const TScreenCall& call)
{
    if (call.line)
        NewDialog<TShownList<TRevisedLine>>(call.owner, "SipRevizeRehFrm", "Revize Edilmiş Kalem Listesi",
            EarlierRevisionsOf(call.document.Ust, call.line->STra_SIPKONT))
            ->ShowModal();
    return false;
}

// Skips the question window: stock, variant and depot come from the line, the date from the
// document's header. The window is not modal, so this returns while it is still open.
bool ShowLineFulfilment(const TScreenCall& call)
{
    if (call.line)
        TFrmSipKarDur::FrmSipKarDurCreate(
            call.owner, {call.line->STra_KOD, call.line->Yapkod, call.line->DEPO_KODU, call.document.Ust.Siparis_Test});
    return false;
}

// The one function here that can return true, namely when the revision was made and the caller's
// document now stands for the new one. The others only show something and return false.
bool AskRevision(const TScreenCall& call)
{
    return NewDialog<TGnlSipRevizyon>(call.owner, call.document)->ShowModal() == mrOk;
}

// Ties each request to its function. A new window needs a function of the same shape and an entry
// here.
const TScreenEntry orderScreens[] = {{TDocScreen::LinkDetails, BaglantiDetayListele},
    {TDocScreen::LineRevisions, SipRevizeKalemListesi}, {TDocScreen::OrderFulfilment, ShowLineFulfilment},
    {TDocScreen::OrderRevision, AskRevision}};
}
