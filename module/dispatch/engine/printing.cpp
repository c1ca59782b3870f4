/*
 * Prints dispatch and loading orders and prepares their mails, with the layout left to functions
 * that are fetched by name from a design library. PrintDispatchLoadingOrder serves paper,
 * TSvYkBasimObj serves the mail, and both pass the order on as a TSevkYukYapi key.
 */
#include "module/dispatch/engine/printing.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/error_list.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"

QString ShippingOrderName(TSevkTip tip)
{
    return tip == stSevk ? Msg(2176, "Dispatch order") : Msg(2177, "Loading order");
}

bool PrintDispatchLoadingOrder(THataForm& HataForm, const TSevkYukYapi& key)
{
    try {
        const auto print = GetModuleDLLProc<TSevkYukBasimi>(kShippingDesignLibrary, "SevkYukBasimi");
        // The warning is caught a few lines below, so a missing export ends up in the error list
        // like a warning from the printing itself.
        if (!print)
            RaiseWarning(Msg(32005, "The library that prints"));
        return print(NeededSession(), DesignModuleOf(key), key);
    } catch (const EKorvanWarning& failure) {
        HataForm.Ekle(false, 0, 0, THataTip::htIkaz, failure.what());
        return false;
    }
}

QString TSvYkBasimObj::Subject() const
{
    return QString("%1 / %2 / %3").arg(ShippingOrderName(Ust.SevkMi ? stSevk : stYukleme), Ust.BelgeNo, Ust.CariKodu);
}

void TSvYkBasimObj::EPostaHazirlik()
{
    // Set first, because the contacts are looked up by this type.
    EPostaDisIslemTipi = Ust.SevkMi ? disitSevk : disitYukleme;
    IrtibatList = GetCariEmailAddressesForDesign(Ust.CariKodu, EPostaDisIslemTipi);
    EPostaKonu = Subject();
}

void TSvYkBasimObj::StandartEPosta()
{
    GorselMi = false;
    HTMLContent = StandartEpostaHTML;
}

void TSvYkBasimObj::DizaynEPosta()
{
    const auto asPdf = GetProcFromDLL<TSevkYukEPostaBasim>("EPostaBasimWithPDF");
    // Without the PDF export the customer still gets the standard page.
    if (!asPdf)
        return StandartEPosta();
    GorselMi = true;
    // With GorselMi set, HTMLContent holds the path of the PDF and no markup.
    HTMLContent = asPdf(NeededSession(), GetModulID(), Ust, EPostaDizaynId, GetTempFolder());
}

QString TSvYkBasimObj::PdfPassword() const { return GetCariPdfPassword(Ust.CariKodu); }
