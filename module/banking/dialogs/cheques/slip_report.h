// The windows before the two report books of a slip: the slip as a whole, and a page for each of its parts.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/reports/prequery/prequery_form.h"

// The slip is known already, so nothing is restricted or ordered here: what is left are the choices about the paper.
class TBordroOnSorgu : public TOnSorguForm {
protected:
    TBordroOnSorgu(TComponent* owner, const char* name, int caption, const QString& reportUnqId, const QString& slip);
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    bool ShowTagField() const override { return false; }
    TRaporForm& NewResult();  // it stays when this window goes

    const QString bordro_no;
    const std::shared_ptr<const CachedRows> parameters;  // of its kind
};

class Tbordro_form : public TBordroOnSorgu {
public:
    Tbordro_form(TComponent* owner, const QString& BordroNo, bool Aciklamali);
    // clang-format off
    Ctl<TTabSheet> genel_kisit{OnSorguPCont, "genel_kisit", {.msg = 35301}};
    Ctl<TGroupBox> AciklamaGrp{genel_kisit, "AciklamaGrp"};
    Ctl<TKorEdit> aciklama1{AciklamaGrp, "aciklama1", {.label = 35302, .chars = 60, .max = 100}};
    Ctl<TKorEdit> aciklama2{AciklamaGrp, "aciklama2", {.label = 35303, .chars = 60, .max = 100}};
    Ctl<TKorEdit> aciklama3{AciklamaGrp, "aciklama3", {.label = 35304, .chars = 60, .max = 100}};
    Ctl<TCheckBox> cbKurFDahil{AciklamaGrp, "cbKurFDahil", {.msg = 35305}};
    Ctl<TCheckBox> cbVerenAdiBas{AciklamaGrp, "cbVerenAdiBas", {.msg = 35310}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void RaporBtn1Click(TComponent*) override;
private:
    void ShowExplanations();
    void KeepExplanations();
    const bool explained;
};

class Tparcabas_form : public TBordroOnSorgu {
public:
    Tparcabas_form(TComponent* owner, const QString& BordroNo, TParcalamaList Parcalar);
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void RaporBtn1Click(TComponent*) override;
private:
    const TParcalamaList parts;
};
