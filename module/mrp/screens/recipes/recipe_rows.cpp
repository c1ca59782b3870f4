/*
 * Turns the flat list of lines that the engine gives for a product into grid rows numbered as a
 * tree. TRecipeTree cuts the list into recipes and hangs each one under a part that it makes;
 * RecipeRows walks the tree depth first and makes a row of each line it meets, then adds the extra
 * parts of a configured order. The rows keep pointers to the engine's lines, so the engine has to
 * outlive them.
 */
#include "module/mrp/screens/recipes/recipe_rows.h"
#include "module/core/messages/catalogue.h"

namespace {
// The engine tells the lines of a recipe, then those of its parts, one part after the other.
class TRecipeTree {
public:
    explicit TRecipeTree(const TCapacityReceteGetirEngine::TLineList& lines);
    void Walk(const std::function<void(const TCapacityReceteKalem& line, const QString& place)>& show) const
    {
        // The first recipe is that of the product itself; the others are reached only through the
        // nodes that name them. An empty list has no front, hence the test.
        if (!recipes.empty())
            Walk(recipes.front(), {}, show);
    }

private:
    struct TNode {
        const TCapacityReceteKalem* line;
        // An index and not a pointer, since the vector of recipes grows while the tree is built
        // and may move its elements.
        int recipe = -1;  // of the part; -1: it is not taken apart
    };
    using TRecipe = std::vector<TNode>;
    // Each level puts its number behind the place of the part above: below "1." the second line
    // becomes "1.2", and its own parts start at "1.2.1".
    void Walk(const TRecipe& recipe, const QString& above, const auto& show) const
    {
        for (int number = 1; const TNode& node : recipe) {
            const QString place = above + QString::number(number++);
            show(*node.line, place);
            if (node.recipe >= 0)
                Walk(recipes[size_t(node.recipe)], place + '.', show);
        }
    }
    std::vector<TRecipe> recipes;
};
}

TRecipeTree::TRecipeTree(const TCapacityReceteGetirEngine::TLineList& lines)
{
    const auto product = [](const TCapacityReceteKalem& line) { return line.Product(); };
    for (const TCapacityReceteKalem* line : lines) {
        // A new recipe begins when the product changes, or when the first line of the current one
        // comes again: then the same recipe is told twice in a row. No recipe is empty here, as
        // each gets its first line in the same pass that creates it, so front() can be used.
        const bool begins = recipes.empty() || product(*line) != product(*recipes.back().front().line)
            || line == recipes.back().front().line;
        if (begins) {
            // Taken before the recipe is added, so it is the index that the new one will have.
            const int number = int(recipes.size());
            recipes.emplace_back();
            // A part that stands in several places has the same recipe in all of them.
            const auto takes = [&](TNode& node) {
                // A node takes one recipe at most, so a repeated recipe goes on to the next free
                // node with that part. An operation never takes one, even if its code equals that
                // of a product.
                const bool fits = node.recipe < 0 && node.line->OprBil != 'O' && node.line->Part() == product(*line);
                if (fits)
                    node.recipe = number;
                return fits;
            };
            // The search has an effect: the first node that fits is marked, and any_of stops
            // there. The new recipe has no lines yet, so it cannot be hung under itself. For DOLAP
            // with KAPAK, TAHTA and KESME, the line CAM of KAPAK opens recipe 1, and the node
            // KAPAK takes it.
            std::ranges::any_of(recipes, [&](TRecipe& recipe) { return std::ranges::any_of(recipe, takes); });
        }
        recipes.back().push_back({line});
    }
}

static QString KindOf(const TCapacityReceteKalem& line)
{
    switch (line.OprBil) {
    case 'O': return Msg(39869, "Operation");
    case 'Y': return Msg(39870, "By-product");
    default: return Msg(39871, "Part");
    }
}

static QString SourceOf(const TCapacityReceteKalem& line)
{
    switch (line.InckeynoSource) {
    case isIsEmriRec: return Msg(39872, "Work order");
    case isAltRec: return Msg(39873, "Alternative %1").arg(line.AltRecNo);
    default: return Msg(39874, "Recipe");
    }
}

TReceteSatirlari RecipeRows(
    const TCapacityReceteGetirEngine& engine, const TTextIds& ids, const TReceteKey& recipe, int ConfigID)
{
    // Null without a ConfigID, which skips both the replaced parts and the extra ones below.
    const TConfigReceteGetirEngine* const configured = ConfigID ? engine.Configured() : nullptr;
    TCapacityReceteGetirEngine::TLineList lines;
    engine.ReceteGetir(lines, recipe);
    TReceteSatirlari rows;
    TRecipeTree(lines).Walk([&](const TCapacityReceteKalem& line, const QString& place) {
        auto row = std::make_unique<TReceteSatiri>();
        const bool isOperation = line.OprBil == 'O';
        row->Seviye = place;
        row->MamulKodu = ids.Text(line.Mamul_Kodu);
        row->Tip = KindOf(line);
        row->OpNo = ids.Text(line.OpNo);
        row->Kod = ids.Text(line.Ham_Kodu);
        row->YapKod = ids.Text(line.HamYapKod);
        row->Ad = ids.Text(line.HamAdi);
        row->Miktar = line.Miktar;
        row->Birim = ids.Text(line.HAM_OLCUBR1);
        row->Fire = line.FireMik;
        if (isOperation) {
            row->Istasyon = ids.Text(line.Istkodu);
            row->Sure = line.Uretsure;
        }
        row->Kaynak = SourceOf(line);
        // The list is local, but its elements are pointers, so this address stays good after the
        // return.
        row->Kalem = &line;
        // The replacement goes by product, part and order together. The row keeps its own code and
        // shows the other beside it: CAM with AYNA.
        if (const auto* change =
                configured ? configured->getChangeRecord(line.Product(), line.Part(), ConfigID) : nullptr)
            row->Siparisteki = ids.Text(change->YEN_HAM.stock);
        rows.push_back(std::move(row));
    });
    if (configured)
        for (const TConfigReceteRecord& extra : configured->getEkParcaList(recipe.product, ConfigID)) {
            // An extra part has no place in the tree, so Seviye stays empty and Kalem null; code
            // that works on chosen rows has to allow for that. It has no usual part to replace
            // either, so both code columns show the same one.
            auto row = std::make_unique<TReceteSatiri>();
            row->Tip = Msg(39875, "Extra part");
            row->Kod = row->Siparisteki = ids.Text(extra.YEN_HAM.stock);
            row->Miktar = extra.YeniMiktar;
            row->MamulKodu = ids.Text(extra.MAMUL.stock);
            row->Kaynak = Msg(30216, "Order");
            rows.push_back(std::move(row));
        }
    return rows;
}
