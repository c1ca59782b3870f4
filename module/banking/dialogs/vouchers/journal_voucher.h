// "Yevmiye Fiş Kayıtları": a voucher of the ledger with its lines, to be read.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"

struct TYevmiyeFisSorusu {  // the voucher that a posting went to
    int Yil = 0, Ay = 0;
    QString Anahtar{};       // of the posting
    bool BasiYeter = false;  // keys that begin with it count too
    QString GUID{}, Aciklama{}, FisNo{};
};
void YevmiyeFisKayitlariGoster(const TYevmiyeFisSorusu& Soru);  // EKorvanWarning: there is no such voucher

class TFrmYevFisKay : public TKorForm {
public:
    TFrmYevFisKay(TComponent* owner, const TYevmiyeFisSorusu& asked);
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TKorEdit> mas_fisno_lb{pnlUst, "mas_fisno_lb", {.label = -1353, .chars = 17}};
    Ctl<TKorEdit> FisTarihEdit{pnlUst, "FisTarihEdit", {.label = -198, .chars = 12}};
    Ctl<TKorEdit> FisTipEdit{pnlUst, "FisTipEdit", {.label = -1354, .chars = 17}};
    Ctl<TKorEdit> YevNo{pnlUst, "YevNo", {.text = "Yevmiye No", .chars = 12}};
    Ctl<TKorEdit> ACIKLAMA1{pnlUst, "ACIKLAMA1", {.label = -1350, .chars = 60}};
    Ctl<TKorEdit> ACIKLAMA2{pnlUst, "ACIKLAMA2", {.label = -1351, .chars = 60}};
    Ctl<TKorEdit> ACIKLAMA3{pnlUst, "ACIKLAMA3", {.chars = 60}};
    Ctl<TKorvanGrid2> MuhFis_Grid{this, "MuhFis_Grid", {.align = alClient}};
    // clang-format on
    bool NeedsFormNavigator() const override { return false; }
private:
    void FormCreate(TComponent* sender) override;
    void ShowHeader();
    void ShowLines();
    const TYevmiyeFisSorusu asked;
    QString fisno;
};
