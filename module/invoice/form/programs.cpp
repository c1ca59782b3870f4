/*
 * Maps pairs of program numbers to functions that open the document form, each compiled for its
 * own document kind. They share one template: unless a link is being opened, it first shows the
 * dialog of unfinished documents, and what is chosen there goes to the form as its opening
 * request. Otherwise the form opens without a request.
 */
#include "module/invoice/form/entry_form.h"
#include "module/reports/dialogs/incomplete_documents.h"
#include "module/ui/framework/link_opening.h"
#include "module/ui/framework/programs.h"

template <TAltFat kind> static TForm* OpenDocument(TComponent& owner)
{
    const auto unfinished = TLinkOpening::Active() ? std::nullopt : ShowFaturaOnayReh(kind);
    if (!unfinished)
        return TGnlFatFrm::FormOlustur(&owner, kind);
    // The form gets the address of a local. It is gone once this function returns, so the pointer
    // can't be kept for later.
    const TFormAcInfo request{unfinished->number, unfinished->customer, {}};
    return TGnlFatFrm::FormOlustur(&owner, kind, &request);
}

static const TPrograms programs(100,
    {
        {1, 1, "Kayit_Mi", "SatisFaturasi__1__1", 18, OpenDocument<afSFat>},
        {1, 2, "Kayit_Mi", "AlisFaturasi__1__2", 20, OpenDocument<afAFat>},
        {1, 3, "Kayit_Mi", "SatisIrsaliyesi__1__3", 22, OpenDocument<afSIrs>},
        {1, 4, "Kayit_Mi", "AlisIrsaliyesi__1__4", 24, OpenDocument<afAIrs>},
        {1, 7, "Kayit_Mi", "MusteriSiparisi__1__7", 30, OpenDocument<afSSip>},
        {1, 8, "Kayit_Mi", "SaticiSiparisi__1__8", 32, OpenDocument<afASip>},
        {1, 11, "Kayit_Mi", "DepolarArasiTransfer__1__11", 34, OpenDocument<afDepo>},
        {1, 12, "Kayit_Mi", "AmbarGirisFisi__1__12", 36, OpenDocument<afAmbarG>},
        {1, 75, "Kayit_Mi", "AmbarCikisFisi__1__75", 50, OpenDocument<afAmbarC>},
        {40, 1, "Kayit_Mi", "SatinAlmaTalebi__40__1", 9220, OpenDocument<afAlTalep>},
        {40, 2, "Kayit_Mi", "SatinAlmaTeklifi__40__2", 9221, OpenDocument<afAlTeklif>},
        {40, 3, "Kayit_Mi", "SatisTalebi__40__3", 9222, OpenDocument<afSatTalep>},
        {40, 4, "Kayit_Mi", "SatisTeklifi__40__4", 9223, OpenDocument<afSatTeklif>},
    });
