// The user says which stocks he means, by the fields of their cards or of their order lines.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"

// What such a restriction offers of a view, with its captions.
std::vector<TKisitField> StockRestrictionFields(TXQuery& view);

// A query of the stock codes, for "STOK_KODU In (...)". Empty: he gave no restriction, or cancelled.
QString AskStockRestriction();

class TfrmFatStokKisit : public TKorForm {
public:
    TfrmFatStokKisit();
    bool NeedsFormNavigator() const override { return false; }
    QString StockQuery() const;

    Own<TXQuery> xqKisit{this, "xqKisit"};
    Ctl<TViewKisit> vKisit{this, "vKisit", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = -25}};
private:
    void btnTamamClick(TComponent*);
    void vKisitNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& value);
    const QString view;
};
