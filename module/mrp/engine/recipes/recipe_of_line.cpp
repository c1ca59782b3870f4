// "Reçete Getirme" in the entry form: the materials of the product that stands in the editor.
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/line_proposals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"
#include "module/mrp/rules/recipes/document_materials.h"
#include "module/stock/reservations.h"

// Whether the work order makes this product, and has a recipe of its own.
static std::pair<bool, bool> AskWorkOrder(const QString& number, const QString& product)
{
    // A row comes back only when the order makes this product; its value then tells whether the
    // order has recipe lines that are still valid. Without a row both answers are false.
    const auto found = Database().run(
        "select exists (select from isemrirec r where r.isemrino = i.isemrino"
        " and r.mamul_kodu = i.stok_kodu and coalesce(r.gec_flag, 0) = 0)"
        " from isemri i where i.isemrino = $1 and i.stok_kodu = $2",
        {TextCell(number), TextCell(product)});
    return {found->rows() > 0, found->rows() > 0 && found->text(0, 0) == "t"};
}

static bool ProposeMaterials(const TScreenCall& call)
{
    const TGnlKalem& product = *call.line;
    const PARAM& prm = call.document.Prm;
    TLineProposals& proposals = *call.proposals;
    const QString number = proposals.workOrder, stock = product.STra_KOD, variant = product.Yapkod;
    // Following the balance of a work order takes both the parameter and an order number.
    const bool ofWorkOrder = !number.isEmpty(), follows = prm.dat_isemribaktakip == 'E' && ofWorkOrder;
    TDATReceteParam wanted;
    if (ofWorkOrder) {
        const auto [known, withRecipe] = AskWorkOrder(number, stock);
        // Sthar_SipNo is set only for an order with a recipe of its own, while IsemriNo below gets
        // the number in either case.
        if (withRecipe)
            wanted.Sthar_SipNo = number;
        // Stays false for an order that is not found or makes something else, so it is not
        // reported as lacking a recipe.
        proposals.workOrderLacksRecipe = known && !withRecipe;
    }
    // Both quantities belong to the order, product and variant together; they are asked for only
    // where the balance is followed and documents count sets.
    if (follows && DocumentsCountSets()) {
        proposals.workOrderOpen = GetIsEmriKalanMiktar(stock, variant, number);
        proposals.workOrderReserved = CalcIsEmriSetMiktar({.IsEmriNo = number, .StokKodu = stock, .YapKod = variant});
    }
    wanted.Tarih = call.document.Ust.Tarih;
    wanted.PrmMamulKodu = stock;
    wanted.PrmMamulYapKodu = variant;
    wanted.PrmDepo = product.DEPO_KODU;
    wanted.PrmMiktar = product.STra_GCMIK;
    wanted.PrmOncelik = proposals.priority;
    wanted.YariMamulGetir = prm.c_yedek4 == 'E';
    wanted.IsEmriBakiyeTakibi = follows;
    wanted.AlternatifTipi = call.document.FAltFat == afAmbarC ? atACF : atDAT;
    wanted.UstSubeKodu = call.document.Ust.Sube;
    wanted.IsemriNo = number;
    proposals.recipe = TDatReceteGetir(wanted).ReceteListesiGetir();
    return true;
}

// Nothing calls ProposeMaterials by name. This constant ties it to the Recipe screen and is needed
// although nothing refers to it.
static const TScreenEntry recipeOfLine{TDocScreen::Recipe, ProposeMaterials};
