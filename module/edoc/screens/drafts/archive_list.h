// Sales invoices become e-archive invoices: through the integrator, or through the tax authority's portal, which wants
// a code for each of them.
#pragma once
#include "module/edoc/screens/drafts/draft_list.h"

class TEnvelopeManager;

class TEArsivListesiForm : public TDraftListForm {
public:
    TEArsivListesiForm(TComponent* owner, const TBatchEDocParams& params);
protected:
    std::vector<TStrColumn2> Columns(bool ofDrafts) const override;
    bool AsksCurrency() const override { return true; }
    bool AskSending() override { return AskedYes(3813); }
    void Preview(const TDraftRow& draft) override;
    void Delete(const TDraftRows& drafts) override;
    void Send(const TDraftRows& drafts) override;
private:
    bool SendOne(const TDraftRow& draft);
    std::optional<QString> AskCode(TEnvelopeManager& envelopes);
};
