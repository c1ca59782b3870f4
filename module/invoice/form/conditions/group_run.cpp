// "Grup Koşullarını Çalıştır": free goods and discounts of the groups go into the document, all or none.
#include "module/conditions/conditions.h"
#include "module/conditions/line_relations.h"
#include "module/core/format/numbers.h"
#include "module/invoice/dialogs/views/group_conditions_form.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/list_prices.h"

static bool AddGroupFreeGoods(TMenuContext& d, TGrupKosulInfo& group, const TMalFazlasiInfo& taken)
{
    std::optional<TGnlKalem> gift = NewGift(d.document, *group.Lines[0], taken.StokKodu, taken.Miktar);
    if (!gift)
        return false;
    const TListPrice listed = PriceInLists(*gift,
        {.A_S = d.document.IsSatisTarafi() ? 'S' : 'A',
            .StokKodu = taken.StokKodu,
            .CariKodu = d.header.Cari.Kod,
            .Tarih = group.KosDet.FiyatTarihi.isValid() ? group.KosDet.FiyatTarihi : d.header.Tarih,
            .FiyatNo = group.KosDet.ListeFiyat,
            .SubeKodu = d.document.FSube_Kodu});
    gift->STra_BF = gift->Yed_Bf = listed && !listed.currency ? listed.price : gift->Yed_Bf;
    gift->Stra_KosulK = group.KosDet.Kod;
    gift->Iliskiler.GrupMalFazlasi = group.Key();
    if (!d.form.Kosullar->AddFreeGoods(*gift))
        return false;
    group.FreeGoods.push_back(d.document.FGnlKalemler.SonKalem());
    return true;
}

// The last ones go first.
static void GiveBackSurplus(TMenuContext& d, TGrupKosulInfo& group)
{
    for (double surplus = group.Surplus(); surplus > 0 && !group.FreeGoods.empty();) {
        const TGnlKalem gift = *group.FreeGoods.back();
        const int index = d.document.FGnlKalemler.KalemIndex(group.FreeGoods.back());
        const double quantity = gift.STra_GCMIK + gift.STra_MALFISK;
        if (quantity > surplus) {
            TGnlKalem rest = gift;
            rest.STra_MALFISK -= surplus;
            d.form.Feed->ChangeLines({{index, rest}});
            return;
        }
        surplus = RoundToDecimals(surplus - quantity, 8);
        group.FreeGoods.pop_back();
        d.form.DeleteLine(index);
    }
}

static void RunGroupConditions(TMenuContext& d)
{
    if (!d.form.LeaveLine())
        return;
    TGroupConditions groups = ReadGroupConditions(d.document);
    const std::unique_ptr<TfrmKosGrp, void (*)(TForm*)> dialog(
        TForm::New<TfrmKosGrp>(&d.form, d.document, groups, d.form.FGrpIskYansitildi),
        [](TForm* form) { form->Free(); });
    if (dialog->ShowModal() != mrOk)
        return;
    const bool discounted = dialog->WantsDiscounts || groups.empty() || d.form.FGrpIskYansitildi;
    const bool done = d.form.Edit->Change([&] {
        for (TGrupKosulInfo& group : groups)
            GiveBackSurplus(d, group);
        for (const auto& taken : dialog->Offered)
            if (taken->Miktar > 0 && !AddGroupFreeGoods(d, groups[taken->group], *taken))
                return false;
        if (dialog->WantsDiscounts)
            WriteGroupDiscounts(d.document, groups);
        NoteGroupResults(d.document, groups);
        return true;
    });
    if (done)
        d.form.FGrpIskYansitildi = discounted;
}

static const TFormActions groupActions{{"GrupKoullarnaltr1", RunGroupConditions}};
