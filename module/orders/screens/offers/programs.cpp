/*
 * Enters the six conversion programs of module 40 and leads three entrances into one function: the
 * program table, the menu of a shown request, and the list of documents. The table and the menu
 * fix the way as a template argument, while the list sends an action number that is looked up in
 * an array. OpenOfferConversion then checks the date lock, builds the form that fits the target
 * and shows it.
 */
#include "module/core/rights/program_rights.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/windows/document_views.h"
#include "module/orders/screens/offers/offer_forms.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

TForm* OpenOfferConversion(TComponent* owner, TTekSipOlTip way, const QString& number, const QStringList& selection)
{
    const TProgramNo program{40, OfferWays[way].program};
    if (const Verdict may = CheckDateLockForDate(program, poView); !may)
        RaiseWarning(may.reason);
    // Stays in force while the form is built and shown, and ends when the function returns.
    const ProgramScope inProgram(program);
    // The target of the way decides the class: orders and offers are made on different forms with
    // a common base. The cast gives both branches that base type.
    TfrmTekSipOlus* form = IsOrder(OfferWays[way].target)
        ? static_cast<TfrmTekSipOlus*>(TForm::New<TfrmTekTalSipOlus>(owner, way, number))
        : TForm::New<TfrmTalTekOlus>(owner, way, number);
    form->FSelectionList = {selection.begin(), selection.end()};
    form->Show();
    return form;
}

template <TTekSipOlTip way> static TForm* OpenWay(TComponent& owner) { return OpenOfferConversion(&owner, way); }

static const TPrograms programs(100,
    {
        {40, 10, "Islemler_Mi", "SatnAlmaTalepTeklifletirme__40__10", 32774, OpenWay<fromAlTalepToTeklif>},
        {40, 6, "Islemler_Mi", "SatnAlmaTalepSiparisletirme__40__6", 32770, OpenWay<fromAlTalepToSiparis>},
        {40, 7, "Islemler_Mi", "SatnAlmaTeklifSiparisletirme__40__7", 32771, OpenWay<fromAlTeklifToSiparis>},
        {40, 11, "Islemler_Mi", "SatisTalepTeklifletirme__40__11", 32775, OpenWay<fromSatTalepToTeklif>},
        {40, 8, "Islemler_Mi", "SatisTalepSiparisletirme__40__8", 32772, OpenWay<fromSatTalepToSiparis>},
        {40, 9, "Islemler_Mi", "SatisTeklifSiparisletirme__40__9", 32773, OpenWay<fromSatTeklifToSiparis>},
    });

template <TTekSipOlTip way> static void ConvertShownRequest(TMenuContext& d)
{
    OpenOfferConversion(d.form.Owner(), way, d.header.FatIrs_No);
}

static const TFormActions requestActions{
    {"SatnAlmaTalepTeklifletirme1__40__10", ConvertShownRequest<fromAlTalepToTeklif>},
    {"SatnAlmaTalepTeklifletirme1__40__6", ConvertShownRequest<fromAlTalepToSiparis>}};

static void ConvertListedDocument(TComponent* owner, int action, const QString& number)
{
    // Must stay in the order of the action numbers. naOfferOfPurchaseRequest gives index 0, and an
    // action three higher gives fromSatTalepToTeklif; an action outside the six has no entry.
    static constexpr TTekSipOlTip ways[] = {fromAlTalepToTeklif, fromAlTalepToSiparis, fromAlTeklifToSiparis,
        fromSatTalepToTeklif, fromSatTalepToSiparis, fromSatTeklifToSiparis};
    OpenOfferConversion(owner, ways[action - naOfferOfPurchaseRequest], number);
}

static const TListConversionEntry listActions{ConvertListedDocument};
