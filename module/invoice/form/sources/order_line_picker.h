// The open lines of orders, waybills or requests for one stock: the user picks the one that his line comes from.
#pragma once
#include "module/invoice/lines/open_quantities.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"

struct TSipRehSatir {
    QString FisNo;
    int KontNo = 0;
    QDateTime Tarih, TeslimTarihi;
    double Siparis = 0, Teslim = 0, Kalan = 0, KalanMalFazlasi = 0, BirimFiyat = 0;
    int DepoKodu = 0;
    int IncKeyNo = 0;
    QString YapKod, YapAcik;
    double MalFazlasi = 0, TeslimMalFazlasi = 0;
    QString SipTuru;
    int BaglantiNo = 0;
    QString ProjeKodu;
    int Sira = 0;
};
GRID_FIELDS(TSipRehSatir, GRID_FIELD(FisNo, .msg = 1114, .width = 152), GRID_FIELD(KontNo, .msg = 996, .width = 76),
    GRID_FIELD(Tarih, .msg = 2318, .width = 114), GRID_FIELD(TeslimTarihi, .msg = 519, .width = 118),
    GRID_FIELD(Siparis, .msg = 501, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Teslim, .msg = 993, .width = 84, .nds = ndstMiktar),
    GRID_FIELD(Kalan, .msg = 994, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(KalanMalFazlasi, .msg = 2039, .width = 146, .nds = ndstMiktar),
    GRID_FIELD(BirimFiyat, .msg = 2050, .width = 100, .nds = ndstFiyat), GRID_FIELD(DepoKodu, .msg = 508, .width = 106),
    GRID_FIELD(YapKod, .msg = 3139, .width = 150), GRID_FIELD(YapAcik, .msg = 3053, .width = 190),
    GRID_FIELD(MalFazlasi, .msg = 2037, .width = 110, .nds = ndstMiktar),
    GRID_FIELD(TeslimMalFazlasi, .msg = 2038, .width = 156, .nds = ndstMiktar), GRID_FIELD(SipTuru, .msg = 2044),
    GRID_FIELD(BaglantiNo, .msg = 1999, .width = 110), GRID_FIELD(ProjeKodu, .msg = 1588, .width = 110),
    GRID_FIELD(Sira, .msg = 32811))

class TSipRehFrm : public TKorForm {
public:
    // "listed": the kind of the documents whose lines these are. "returns": goods go back against them
    TSipRehFrm(TComponent* owner, const TGnlFat& document, TAltFat listed, bool returns, const QString& stock,
        std::vector<std::unique_ptr<TSipRehSatir>> open);
    const TSipRehSatir* Secilen() const
    {
        return SipKalemListesi->GetItem<TSipRehSatir>(SipKalemListesi->FocusedRecord());
    }

    Ctl<TKorvanCxGrid> SipKalemListesi{this, "SipKalemListesi", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TBitBtn> Tamam{AltPnl, "Tamam", {.msg = -44}};
    Ctl<TBitBtn> Iptal{AltPnl, "Iptal", {.msg = -25}};
private:
    void ChooseColumns(TAltFat made, TAltFat listed);
    void NameColumns(TAltFat listed);
    void RowClick(TComponent*, int record, TGridCol*)
    {
        if (record >= 0)
            ModalResult = mrOk;
    }
    std::vector<std::unique_ptr<TSipRehSatir>> rows;
};
