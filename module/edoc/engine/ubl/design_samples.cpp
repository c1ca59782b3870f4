// The newest documents as the designs of e-documents see them, for those who write these.
#include "module/edoc/engine/ubl/design_values.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/designs/design_kinds.h"

static std::optional<TDesignData> NewestForEDocument(int type)
{
    const auto document = LoadNewestOf(type == edtWaybill ? afSIrs : afSFat);
    return document ? std::optional(EDocDesignDataOf(*document)) : std::nullopt;
}
static const TDesignKinds edocumentDesignKinds{{edtInvoice, 26104, NewestForEDocument},
    {edtArchive, 26105, NewestForEDocument}, {edtArchiveInternet, 26106, NewestForEDocument},
    {edtWaybill, 26107, NewestForEDocument}};
