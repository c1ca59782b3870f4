// "Onay Listesi": what waits for the session's user, with the way that each record has come.
#pragma once
#include "module/ui/approval/process.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"

// By the session's user, for himself or for somebody whose deputy he is today: the engine refuses any other row. True:
// the record is approved.
bool DecideApproval(TWorkFlowTra row, TWFDurum decision, const QString& note);

struct TApprovalListRow : TWaitingApproval {
    QString Since;
    QString Number, Customer;  // of the document, where it is one
    double Amount = 0;
    QString Owner;  // whose deputy the user is here
};
struct TApprovalHistoryRow {
    QString User, State, Entered, Left, Closer, Note;
};

class TOnayListesiFrm : public TFormChild {
public:
    explicit TOnayListesiFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TKorvanCxGrid> grdBekleyen{this, "grdBekleyen", {.align = alClient, .dblclick = ON(btnAcClick)}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TGroupBox> grpKarar{pnlAlt, "grpKarar", {.msg = 33046, .align = alTop}};
    Ctl<TEdit> Aciklama{grpKarar, "Aciklama", {.label = 33070, .chars = 70, .max = 250}};
    Ctl<TKorvanCxGrid> grdGecmis{pnlAlt, "grdGecmis", {.align = alClient}};
    Ctl<TPanel> pnlDugmeler{pnlAlt, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> btnAc{pnlDugmeler, "btnAc", {.msg = 33071, .click = ON(btnAcClick)}};
    Ctl<TKorBitButton> btnOnayla{pnlDugmeler, "btnOnayla", {.msg = 33072, .click = ON(btnOnaylaClick)}};
    Ctl<TKorBitButton> btnReddet{pnlDugmeler, "btnReddet", {.msg = 33073, .click = ON(btnReddetClick)}};
    Ctl<TKorBitButton> btnYenile{pnlDugmeler, "btnYenile", {.msg = 33074, .click = ON(btnYenileClick)}};
    Ctl<TKorBitButton> btnKapat{pnlDugmeler, "btnKapat", {.msg = -9540, .click = ON(btnKapatClick)}};
    // clang-format on
    std::vector<std::unique_ptr<TApprovalListRow>> Waiting;
    std::vector<std::unique_ptr<TApprovalHistoryRow>> History;
private:
    void Load();
    void ShowHistory(TComponent*);
    const TApprovalListRow& Chosen() const;
    void Decide(TWFDurum decision);

    void btnAcClick(TComponent*);
    void btnOnaylaClick(TComponent*) { Decide(wfDOnaylanmis); }
    void btnReddetClick(TComponent*) { Decide(wfDRed); }
    void btnYenileClick(TComponent*) { Load(); }
    void btnKapatClick(TComponent*) { Close(); }
};
