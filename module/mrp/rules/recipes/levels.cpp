/*
 * Reads recipes from the database level by level, with a single statement for all products of a
 * level, and keeps their lines by recipe key. ReceteSQLHazirla builds the statement from the
 * column table, and ReadLevel takes the values in the same order. A part that is to be taken
 * further goes through Follow, which queues it for the next level or sets it aside in waiting.
 * ReadQueue goes on until the queue is empty. Parts in waiting are read only by a later call for
 * isStokUrm, so that call belongs after those for the other tables.
 */
#include "module/mrp/rules/recipes/levels.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/mrp/rules/params/rows.h"
#include <variant>

using TLine = TCapacityReceteKalem;

namespace {
struct TFlag {  // whether a column holds E
    bool TLine::*field;
    char byDefault = 'H';
};
struct TLetter {
    char TLine::*field;
    char byDefault = 'H';
};
struct TRecipeColumn {
    const char* expression;
    std::variant<TTextId TLine::*, double TLine::*, int TLine::*, QDate TLine::*, TFlag, TLetter> field;
    // The statement and ReadLevel test this alike; if only one of them skipped a column, the later
    // ones would land in the wrong fields. An expression that uses sm, sh, ym, yh or o needs it
    // set, since those tables are joined only with options.Names.
    bool onlyShown = false;  // no calculation of a plan needs it
};
}

// r is the line, w the product as it is wanted; m, sm and ym are the cards of the product, h, sh and yh of the part.
static const TRecipeColumn recipeColumns[] = {{"r.inckeyno", &TLine::IncKeyNo}, {"r.mamul_kodu", &TLine::Mamul_Kodu},
    {"w.yapkod", &TLine::MamYapKod}, {"sm.stok_adi", &TLine::MamAdi, true}, {"ym.gen_acik", &TLine::MamYapAcik, true},
    {"r.mamyapkod", &TLine::ReceteYapKod}, {"r.ham_kodu", &TLine::Ham_Kodu}, {"r.hamyapkod", &TLine::HamYapKod},
    {"coalesce(o.opisim, sh.stok_adi)", &TLine::HamAdi, true}, {"yh.gen_acik", &TLine::HamYapAcik, true},
    {"r.miktar", &TLine::Miktar}, {"r.opr_bil", TLetter{&TLine::OprBil, 'B'}},
    {"coalesce(nullif(m.formul_toplami, 0), 1)", &TLine::MamulFormulToplami},
    {"case when coalesce(r.miktarsabitle, 'H') <> 'H' then 'E' end", TFlag{&TLine::MiktarSabitle}},
    {"r.opno", &TLine::OpNo}, {"sm.olcu_br1", &TLine::MAM_OLCUBR1, true}, {"sh.olcu_br1", &TLine::HAM_OLCUBR1, true},
    {"h.mamulmu", TFlag{&TLine::MamulMu}}, {"h.otorec", TFlag{&TLine::OtoRec}},
    {"r.gec_son_setno", &TLine::GEC_SON_SETNO}, {"r.gecerlilik_tarihi", &TLine::GecTar},
    {"r.gec_son_durum", TLetter{&TLine::GEC_SON_DURUM, 'E'}}, {"r.f_yedek1", &TLine::FireMik},
    {"r.f_yedek2", &TLine::SabitFireMik}, {"r.alternatif_politikasi_mrp", TLetter{&TLine::ALTERNATIF_POLITIKASI_MRP}},
    {"r.alternatif_politikasi_dat", TLetter{&TLine::DATPolitika}},
    {"r.alternatif_politikasi_acf", TLetter{&TLine::ACFPolitika}},
    {"r.alternatif_politikasi_usk", TLetter{&TLine::USKPolitika}}, {"r.planlama_orani", &TLine::PLANLAMA_ORANI},
    {"r.oncelik", &TLine::ONCELIK}, {"r.c_yedek1", TFlag{&TLine::OncelikDegissin}},
    {"r.stok_maliyet", TLetter{&TLine::StokMaliyet, 'S'}}, {"r.maliyet_yuzdesi / 100", &TLine::MALIYET_YUZDESI, true},
    {"w.pay", &TLine::PARENT_MALIYET_YUZDESI, true}, {"w.seviye", &TLine::ReceteSeviyesi, true},
    {"r.opmik", &TLine::Opmik}, {"r.setupsure", &TLine::Setupsure}, {"r.uretsure", &TLine::Uretsure},
    {"r.gecissure", &TLine::Gecissure}, {"r.istkodu", &TLine::Istkodu}, {"r.iscilikmal", &TLine::IscilikMal, true},
    {"r.digermal", &TLine::DigerMal, true}, {"r.genelmal", &TLine::GenelMal, true},
    {"r.overlapmik", &TLine::OverlapMik, true}, {"r.aciklama", &TLine::Aciklama, true},
    {"r.gecsonbilyapkod", &TLine::GecSonBilYapkod, true}, {"r.gec_son_bilesen", &TLine::Gec_Son_Bilesen, true},
    {"r.gec_son_miktar", &TLine::Gec_Son_Miktar, true}, {"r.opkodu", &TLine::Opkodu, true},
    {"r.kayit_tarihi::date - date '1899-12-30'", &TLine::Kayit_Tarihi, true},
    {"r.sarfedilen_mamul", &TLine::SarfMamul_Kodu, true}, {"r.operasyon_uak", &TLine::Operasyon_Uak, true},
    {"r.son_operasyon", &TLine::Son_Operasyon, true},
    {"coalesce(nullif(r.c_yedek2, 'H'), 'E')", TFlag{&TLine::OnemliStok}, true},
    {"r.istasyon_kapasite", &TLine::Istasyon_Kapasite, true}, {"sm.fiktif_mam", TFlag{&TLine::FiktifMi}, true}};

static void TakeColumn(TRowReader& row, TTextIds& ids, TLine& line, const TRecipeColumn& column)
{
    std::visit(
        [&](auto field) {
            using T = decltype(field);
            if constexpr (std::is_same_v<T, TFlag>)
                line.*field.field = row.IsOn(field.byDefault);
            else if constexpr (std::is_same_v<T, TLetter>)
                line.*field.field = row.Letter(field.byDefault);
            else if constexpr (std::is_same_v<T, TTextId TLine::*>)
                line.*field = row.Code(ids);
            else if constexpr (std::is_same_v<T, int TLine::*>)
                line.*field = row.Whole();
            else if constexpr (std::is_same_v<T, QDate TLine::*>)
                line.*field = row.Day();
            else
                line.*field = row.Number();
        },
        column.field);
}

// ---- The statement of a level

// The function is asked for variants only: a plan has many lines without.
static QString RecipeVariant(const char* stock, const char* variant)
{
    return QString("case when coalesce(%2, '') = '' then '' else k_recipe_variant(%1, %2) end").arg(stock, variant);
}

static QString OprBilKosulu(TOprBilType kinds)
{
    // A null opr_bil counts as B. Lines marked Y come with obtBilesenAndYanUrun alone; obtHepsi
    // leaves them out too.
    switch (kinds) {
    case obtBilesen: return "coalesce(r.opr_bil, 'B') = 'B'";
    case obtOperasyon: return "r.opr_bil = 'O'";
    case obtBilesenAndYanUrun: return "coalesce(r.opr_bil, 'B') in ('B', 'Y')";
    case obtHepsi: break;
    }
    return "coalesce(r.opr_bil, 'B') <> 'Y'";
}

// A line holds from its revision up to the one that ended it.
static const char* const OfRevision =
    R"(rev.no <> '' and coalesce(r.setno, '') <= rev.no and (coalesce(r.gec_flag, 0) = 0
    or r.gec_flag = 1 and (r.gec_son_setno = '00000000' or rev.no < coalesce(r.gec_son_setno, ''))))";

static const TSpecialParam costRowsLeftOut{
    "MRP", "MALIYET_TIP_HARIC", 44111, "Rows that stand in a recipe for its costs alone are not planned."};

QString TReceteSeviyeleri::ReceteSQLHazirla(TInckeynoSource table, const SqlPiece& source) const
{
    QStringList columns;
    for (const TRecipeColumn& column : recipeColumns)
        if (options.Names || !column.onlyShown)
            columns += column.expression;
    const bool revisions = options.fRevizyonKontrol && table == isStokUrm;
    // by TInckeynoSource: the lines of a product; number, number of the part's recipe, work order, upper line, depot
    static const char* const lines[] = {
        "isemrirec r on r.isemrino = w.isemrino and coalesce(r.ust_recete_id, 0) = w.ust and", "stokurm r on",
        "altrec r on r.alternatif_kodu = w.altrecno and"};
    // Six values for each table, in the order in which ReadLevel takes them after the columns.
    // Constants fill what a table does not supply.
    static const char* const places[] = {"0, 0, r.isemrino, r.ust_recete_id, r.depo_kodu, r.serino",
        "0, 0, null, 0, 0, null", "r.alternatif_kodu, r.bilesen_alternatif_kodu, null, 0, 0, null"};
    // An alternative may be a variant's own, though its usual recipe is that of the product.
    const QString usual = RecipeVariant("w.stok", "w.yapkod");
    // Indexed by table, like the arrays above. A work order is matched by the wanted variant
    // itself; an alternative is too if altrec has lines for that variant under this number, and
    // otherwise falls back to the usual one.
    const QString variants[] = {"coalesce(w.yapkod, '')", usual,
        "case when w.yapkod <> '' and exists (select from altrec a where a.mamul_kodu = w.stok and a.mamyapkod ="
        " w.yapkod and a.alternatif_kodu = w.altrecno) then w.yapkod else "
            + usual + " end"};
    // A line that ends by itself (I) does so on its day; one that is to come (K) holds from then on.
    const QString notEnded = "coalesce(r.gec_flag, 0) = 0";
    const QString onDay = options.Gun.isValid()
        ? notEnded
            + Sql(" and case r.gec_son_durum when 'I' then coalesce(r.gecerlilik_tarihi > %1, true)"
                  " when 'K' then coalesce(r.gecerlilik_tarihi <= %1, false) else true end",
                options.Gun.startOfDay())
        : notEnded;
    // Matters only when options.Gun is not set. K lines then stay out, unless ToCome lets in those
    // that have a date.
    const QString notToCome = options.ToCome
        ? "(coalesce(r.gec_son_durum, 'E') <> 'K' or r.gecerlilik_tarihi is not null) and "
        : "coalesce(r.gec_son_durum, 'E') <> 'K' and ";
    // Again by table: alternatives are taken without a test of validity.
    const QString inForce[] = {notEnded, options.Gun.isValid() ? onDay : notToCome + notEnded, "true"};

    QString sql = "select " + columns.join(", ") + ", " + places[table] + ", "
        + (options.fRevizyonKontrol && table != isIsEmriRec ? "w.setno" : "null") + " from " + source.text + " join "
        + lines[table] + " r.mamul_kodu = w.stok and coalesce(r.mamyapkod, '') = " + variants[table]
        + " join esnstmas m on m.stokkodu = r.mamul_kodu and coalesce(m.yapkod, '') = coalesce(r.mamyapkod, '')"
          " left join esnstmas h on h.stokkodu = r.ham_kodu and coalesce(h.yapkod, '') = "
        + RecipeVariant("r.ham_kodu", "r.hamyapkod");
    if (options.Names)
        sql += " left join stsabit sm on sm.stok_kodu = r.mamul_kodu left join stsabit sh on sh.stok_kodu = r.ham_kodu"
               " left join operations_katalog o on o.opkodu = r.ham_kodu and r.opr_bil = 'O'"
               " left join esnyapmas ym on ym.yapkod = w.yapkod left join esnyapmas yh on yh.yapkod = r.hamyapkod";
    // An empty setno or 00000000 is taken as it stands. Another one is translated through
    // revyansno; if nothing is found there, the result is empty and the lines are judged by the
    // day instead.
    if (revisions)  // the revision of the recipes in which the wanted one is carried out
        sql += " left join revyansno v on v.revno = w.setno and v.kulamac = 'R' cross join lateral (select case when"
               " coalesce(w.setno, '') in ('', '00000000') then coalesce(w.setno, '') else coalesce(v.yansitmano, '')"
               " end no) rev";
    // Revisions are compared as text: a line with setno 00000002 and gec_son_setno 00000005 holds
    // for 00000002 to 00000004. The brackets keep the or from bypassing the condition on opr_bil.
    sql += " where " + OprBilKosulu(options.fReceteEngineOprBilType) + " and "
        + (revisions ? "(rev.no = '' and " + onDay + " or " + OfRevision + ')' : inForce[table]);
    if (costRowsLeftOut.IsOn())
        sql += " and coalesce(r.stok_maliyet, 'S') <> 'M'";
    // ReadLevel depends on the order: it numbers lines by comparing each row with the one before
    // and keeps the first of equal lines, which r.inckeyno settles. Collation C makes the order
    // independent of the database's language.
    return sql
        + " order by r.mamul_kodu collate \"C\", w.yapkod collate \"C\", w.altrecno, w.isemrino, w.setno,"
          " r.opno collate \"C\", r.inckeyno";
}

// ---- From level to level

static std::vector<db::Cell> ProductCells(const std::vector<TReceteQueueItem>& products, const TTextIds& ids)
{
    using TItem = const TReceteQueueItem&;
    // Eight arrays with one entry for each product, which unnest turns back into rows. Their order
    // has to match $1 to $8 in ReadQueue and the column names of w in ReadLevel.
    return {ArrayCell(products, [&](TItem p) { return ids.Text(p.recipe.product.stock); }),
        ArrayCell(products, [&](TItem p) { return ids.Text(p.recipe.product.variant); }),
        ArrayCell(products, [](TItem p) { return QString::number(p.recipe.AltRecNo); }),
        ArrayCell(products, [&](TItem p) { return ids.Text(p.recipe.IsemriNo); }),
        ArrayCell(products, [](TItem p) { return QString::number(p.recipe.UstReceteId); }),
        ArrayCell(products, [&](TItem p) { return ids.Text(p.recipe.RevNo); }),
        ArrayCell(products, [&](TItem p) { return ids.Text(p.ReceteSeviyesi); }),
        ArrayCell(products, [](TItem p) { return FloatToSQLStr(p.MALIYET_YUZDESI); })};
}

void TReceteSeviyeleri::ReceteSeviyeGetir(TInckeynoSource table, std::vector<TReceteQueueItem> wanted)
{
    for (TReceteQueueItem& product : wanted)
        Queue(std::move(product));
    ReadQueue(table);
}

void TReceteSeviyeleri::ReceteSeviyeGetir(TInckeynoSource table, const SqlPiece& planned)
{
    // Such a source gets only the alias w, so it must itself name the columns that the statement
    // uses, such as stok, yapkod, altrecno, isemrino and setno.
    ReadLevel(table, planned, {});
    ReadQueue(table);
}

void TReceteSeviyeleri::Clear()
{
    // A recipe left here would count as asked for, and Queue would pass over it.
    recipes.clear();
    products.clear();
    usual.clear();
    queue.clear();
    waiting.clear();
}

void TReceteSeviyeleri::Queue(TReceteQueueItem product)
{
    // The empty list entered here marks the recipe as asked for. So it is queued once, and a
    // product that contains itself ends here instead of going round forever. A part used in
    // several places keeps the place and cost share with which it was queued first.
    if (recipes.try_emplace(product.recipe).second)
        queue.push_back(std::move(product));
}

void TReceteSeviyeleri::ReadQueue(TInckeynoSource table)
{
    if (table == isStokUrm)
        for (TReceteQueueItem& part : std::exchange(waiting, {}))
            Queue(std::move(part));
    while (!queue.empty()) {
        auto level = std::exchange(queue, {});
        // A recipe may have been filled since it was queued. If planned products A and B come in
        // one result and A contains B, the rows of A queue B and the rows of B then fill it; it
        // need not be read again.
        std::erase_if(level, [&](const TReceteQueueItem& product) { return !recipes[product.recipe].empty(); });
        for (const TReceteQueueItem& product : level)
            Enter(table, product.recipe.product);
        if (!level.empty())
            ReadLevel(table,
                {"unnest($1::text[], $2::text[], $3::int[], $4::text[], $5::int[], $6::text[], $7::text[], "
                 "$8::numeric[])"},
                ProductCells(level, ids));
    }
}

void TReceteSeviyeleri::Enter(TInckeynoSource table, TStockKey product)
{
    products.insert(product);
    if (table == isStokUrm)
        usual.insert(product);
}

// "1.2.3", and the share in the cost of the first product.
void TReceteSeviyeleri::PlaceInTree(TLine& line, int number) const
{
    // Lines of the first product, which has no place, get 1.1, 1.2 and so on; the third line below
    // 1.2 gets 1.2.3. A share of 0.5 below a product with 0.4 becomes 0.2.
    const QString above = ids.Text(line.ReceteSeviyesi);
    line.ReceteSeviyesi = ids.Of((above.isEmpty() ? QString("1") : above) + '.' + QString::number(number));
    if (!above.isEmpty())
        line.MALIYET_YUZDESI *= line.PARENT_MALIYET_YUZDESI;
}

void TReceteSeviyeleri::ReadLevel(TInckeynoSource table, const SqlPiece& source, const std::vector<db::Cell>& values)
{
    const SqlPiece named{
        source.text + (values.empty() ? " w" : " as w(stok, yapkod, altrecno, isemrino, ust, setno, seviye, pay)")};
    const auto result = Database().run(ReceteSQLHazirla(table, named).toStdString(), values);
    TRowReader row(*result);
    TReceteKey last;
    int number = 0;  // of the line within its recipe
    while (row.Next()) {
        TLine line;
        for (const TRecipeColumn& column : recipeColumns)
            if (options.Names || !column.onlyShown)
                TakeColumn(row, ids, line, column);
        line.AltRecNo = row.Whole();
        line.BILESEN_ALTERNATIF_KODU = row.Whole();
        const TTextId workOrder = row.Code(ids);
        line.UstReceteId = row.Whole();
        line.IsEmriRec_DepoKodu = row.Whole();
        line.IsEmriRec_SeriNo = row.Code(ids);
        line.RevNo = row.Code(ids);
        line.InckeynoSource = table;

        const TReceteKey recipe{line.Product(), line.AltRecNo, workOrder, line.UstReceteId, line.RevNo};
        // Entered before a line can be skipped, so that a product counts even if none of its lines
        // is kept.
        Enter(table, recipe.product);
        if (!line.MamulMu && line.OprBil != 'O' && !options.fReceteyeHammaddeGetir)
            continue;
        // exchange returns the recipe of the row before, so a change of recipe starts again at 1.
        // A line skipped above takes no number, but one dropped below as a duplicate does, which
        // leaves a gap.
        number = std::exchange(last, recipe) == recipe ? number + 1 : 1;
        if (options.Names)
            PlaceInTree(line, number);

        // Of lines that agree in part and operation the first one counts.
        TLines& known = recipes[recipe];
        if (std::ranges::none_of(
                known, [&](const TLine& other) { return other.Part() == line.Part() && other.OpNo == line.OpNo; }))
            known.push_back(line);
        if (line.MamulMu && (line.OtoRec || !options.OnlyAutomatic) && !options.OneLevel)
            Follow(table, line);
    }
}

void TReceteSeviyeleri::Follow(TInckeynoSource table, const TLine& line)
{
    // The part is asked for by its own recipe, without work order or upper line, and takes over
    // the revision. Place and share come back as seviye and pay with its lines.
    TReceteQueueItem part{
        {line.Part(), line.BILESEN_ALTERNATIF_KODU, 0, 0, line.RevNo}, line.ReceteSeviyesi, line.MALIYET_YUZDESI};
    // Queued parts are read from the same table in this run. Parts of an alternative that gives
    // them no recipe number wait for stokurm, and so do those of a work order, but only if they
    // are automatic.
    if (table == isStokUrm || part.recipe.AltRecNo)
        Queue(std::move(part));
    else if (table == isAltRec || line.OtoRec)
        waiting.push_back(std::move(part));
}

const TReceteSeviyeleri::TLines* TReceteSeviyeleri::Find(const TReceteKey& recipe) const
{
    // Null means that the recipe was neither queued nor had a line kept; an empty list, that it
    // was queued but gave no line.
    const auto found = recipes.find(recipe);
    return found == recipes.end() ? nullptr : &found->second;
}
