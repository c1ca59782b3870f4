// The windows of a draft: its description and who may use it, and the rules for its dates. They change the record in
// memory only, and only when the user confirms (true); the caller saves it.
#pragma once
#include "module/ui/reports/drafts/draft.h"

struct TRaporTaslakBilgiGirisiParams {
    QString AdditionalFormCaption{};
    bool AciklamaIsEnable = true;
    bool VarsaliyanTaslagimIsEnable = true;
    bool YetkilendirmeIsEnable = true;
    bool ModulInfoIsEnable = true;
};
bool ShowRaporTaslakBilgiGirisiForm(TRaporTaslakBilgi& draft, const TRaporTaslakBilgiGirisiParams& params = {});
bool ShowDinamikTarihForm(TRaporTaslakDinamikTarihList& rules);
