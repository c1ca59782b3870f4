// The lines of the orders that fit the restrictions of the order summary, to be ticked. The screen is meant for changes
// of due dates, but makes none and writes nothing; so it stands in no menu.
#pragma once
#include "module/reports/screens/orders/order_forms.h"

struct TTerminSatiri {
    bool Selected = false;
    QString BelgeNo;
    QDateTime Tarih;
    QString CariKodu;
    double NetFiyat = 0;
    QString TalepEden, ProjeKodu, PlasiyerKodu, Kod1, Kod2, KdvDahil, TesCariKod;
    int Inckeyno = 0, Sira = 0;
};

class TFrmTerTarDeg : public TSiparis_icmali {
public:
    explicit TFrmTerTarDeg(TComponent* owner);
    Ctl<TTabSheet> TSGosterim{OnSorguPCont, "TSGosterim", {.msg = 32752}};
    Ctl<TKorvanCxGrid> xgGosterim{TSGosterim, "xgGosterim", {.align = alClient}};
    Ctl<TPanel> pnlSecim{TSGosterim, "pnlSecim", {.align = alBottom}};
    Ctl<TButton> btnHepsi{pnlSecim, "btnHepsi", {.msg = 32761, .click = ON(MarkAll)}};
    Ctl<TButton> btnHicbiri{pnlSecim, "btnHicbiri", {.msg = 32762, .click = ON(MarkAll)}};
private:
    void OnSorguPContChange(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override { NewRaporForm(); }  // headings only
    void FillList();
    void MarkAll(TComponent* button);
    void RowDblClick(TComponent*, int record, TGridCol* column);
    std::vector<std::unique_ptr<TTerminSatiri>> lines;
};

TForm* erminTarihiDeiiklii1__1__74Click(TComponent& owner);  // shows it
