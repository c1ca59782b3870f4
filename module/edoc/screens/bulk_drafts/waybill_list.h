// Waybills, transfers, slips and what other programs handed in become e-waybills.
#pragma once
#include "module/edoc/screens/drafts/draft_list.h"
#include "module/invoice/document/extension_records.h"
class TGnlFat;

class TIrsaliyeListesiForm : public TDraftListForm {
public:
    TIrsaliyeListesiForm(TComponent* owner, const TBatchEDocParams& params);
    ~TIrsaliyeListesiForm() override;
    Ctl<TToolButton> tbEkbilgi{ToolBar1, "tbEkbilgi", {.msg = 4812, .click = ON(tbEkbilgiClick)}};
protected:
    QString CandidatesStatement() const override;
    QString DraftsStatement() const override;
    std::vector<TStrColumn2> Columns(bool ofDrafts) const override;
    bool AsksCurrency() const override { return !Params.ApiAratabloMu && Params.FiyatBilgiBas; }
    bool PrepareMaking(TDraftRun& run) override;
    void Preview(const TDraftRow& draft) override { PreviewEnveloped(draft, rkWaybill); }
    void Delete(const TDraftRows& drafts) override;
private:
    void tbEkbilgiClick(TComponent*);
    const std::unique_ptr<TGnlFat> carrier;  // no document: it holds what the user says of the carrier for all
};
