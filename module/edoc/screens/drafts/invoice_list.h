// Sales invoices, exports and what other programs handed in become e-invoices.
#pragma once
#include "module/edoc/screens/drafts/draft_list.h"

class TFaturaListesiForm : public TDraftListForm {
public:
    TFaturaListesiForm(TComponent* owner, const TBatchEDocParams& params);
protected:
    std::vector<TStrColumn2> Columns(bool ofDrafts) const override;
    bool AskSending() override;
    void Preview(const TDraftRow& draft) override;
    void Delete(const TDraftRows& drafts) override;
};
