#include "module/mrp/rules/recipes/recipe_changes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_values.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

namespace {
struct TRecipeChange : db::JoinedTransaction {  // others who change recipes wait until it ends
    TRecipeChange() : db::JoinedTransaction(Database())
    {
        Database().run("select pg_advisory_xact_lock(hashtextextended(current_schema||'recete',0))");
    }
};
}

static db::Cell KeyArray(const std::vector<int>& keys)
{
    QStringList texts;
    for (const int key : keys)
        texts += QString::number(key);
    return ('{' + texts.join(',') + '}').toStdString();
}

// ---- Lines that go

// The cards first: they are told by the lines that stay.
static void DeleteLines(const std::vector<int>& lines)
{
    const db::Cell gone = KeyArray(lines);
    // A part that no other recipe uses, nor that of a work order, is none any more.
    Database().run(
        "insert into tblesnstmas (stokkodu, yapkod, bilesenmi)"
        " select distinct ham_kodu, nullif(hamyapkod, ''), 'H' from tblstokurm d"
        " where inckeyno = any($1::int[]) and coalesce(opr_bil, 'B') <> 'O'"
        " and not exists (select from tblstokurm o where o.ham_kodu = d.ham_kodu"
        " and coalesce(o.hamyapkod, '') = coalesce(d.hamyapkod, '') and coalesce(o.gec_flag, 0) = 0"
        " and coalesce(o.opr_bil, 'B') = 'B' and o.inckeyno <> all($1::int[]))"
        " and not exists (select from tblisemrirec o where o.ham_kodu = d.ham_kodu"
        " and coalesce(o.hamyapkod, '') = coalesce(d.hamyapkod, '') and coalesce(o.gec_flag, 0) = 0"
        " and coalesce(o.opr_bil, 'B') = 'B')"
        " on conflict (stokkodu, yapkod) do update set bilesenmi = 'H'",
        {gone});
    // Nor is a stock a product that has no other line; it was none if it has no earlier revisions either.
    Database().run(
        "insert into tblesnstmas (stokkodu, yapkod, mamulmu, otorec, eskibilesenmi)"
        " select distinct mamul_kodu, nullif(mamyapkod, ''), 'H', 'H',"
        " case when not exists (select from tblstokurm o where o.mamul_kodu = d.mamul_kodu"
        " and coalesce(o.mamyapkod, '') = coalesce(d.mamyapkod, '') and o.gec_flag = 1"
        " and not exists (select from tblstokurm g where g.inckeyno = any($1::int[])"
        " and g.mamul_kodu = o.mamul_kodu and coalesce(g.mamyapkod, '') = coalesce(o.mamyapkod, '')"
        " and g.opno is not distinct from o.opno)) then 'H' end"
        " from tblstokurm d where inckeyno = any($1::int[])"
        " and not exists (select from tblstokurm o where o.mamul_kodu = d.mamul_kodu"
        " and coalesce(o.mamyapkod, '') = coalesce(d.mamyapkod, '') and coalesce(o.gec_flag, 0) = 0"
        " and o.inckeyno <> all($1::int[]))"
        " and not exists (select from tblisemrirec o where o.mamul_kodu = d.mamul_kodu"
        " and coalesce(o.mamyapkod, '') = coalesce(d.mamyapkod, '') and coalesce(o.gec_flag, 0) = 0)"
        " on conflict (stokkodu, yapkod) do update set mamulmu = 'H', otorec = 'H',"
        " eskibilesenmi = coalesce(excluded.eskibilesenmi, tblesnstmas.eskibilesenmi)",
        {gone});
    // Earlier revisions go with the last line that has their operation number.
    Database().run("delete from tblstokurm h using tblstokurm d where d.inckeyno = any($1::int[])"
                   " and h.mamul_kodu = d.mamul_kodu and coalesce(h.mamyapkod, '') = coalesce(d.mamyapkod, '')"
                   " and h.opno is not distinct from d.opno and h.gec_flag = 1"
                   " and not exists (select from tblstokurm o where o.mamul_kodu = h.mamul_kodu"
                   " and coalesce(o.mamyapkod, '') = coalesce(h.mamyapkod, '') and o.opno is not distinct from h.opno"
                   " and coalesce(o.gec_flag, 0) = 0 and o.inckeyno <> all($1::int[]))",
        {gone});
    Database().run("delete from tblstokurm where inckeyno = any($1::int[])", {gone});
}

static const TSpecialParam emptyRecipeDeleted{
    "URETIM", "BOS_RECETE_CIKILMASIN", 44112, "A recipe goes with its last row."};

void ReceteSil(const QString& MamKod, const QString& MamYapKod, bool fSuperRecete)
{
    TRecipeChange change;
    const auto found = Database().run(
        "select inckeyno from tblstokurm where mamul_kodu = $1 and ($2 or coalesce(mamyapkod, '') = coalesce($3, ''))"
        " and coalesce(gec_flag, 0) = 0 and coalesce(gec_son_durum, 'E') <> 'K'",
        {TextCell(MamKod), fSuperRecete ? "t" : "f", TextCell(MamYapKod.trimmed())});
    std::vector<int> lines;
    for (size_t row = 0; row < found->rows(); row++)
        lines.push_back(std::stoi(std::string(*found->text(row, 0))));
    DeleteLines(lines);
    if (emptyRecipeDeleted.IsOn())
        Database().run("delete from tblesnstmas where stokkodu = $1 and coalesce(yapkod, '') = coalesce($2, '')",
            {TextCell(MamKod), TextCell(MamYapKod.trimmed())});
    change.commit();
}

void ReceteKalemSil(int IncKeyNo)
{
    TRecipeChange change;
    if (!Database().run("select from tblstokurm where inckeyno = $1", {WholeCell(IncKeyNo)})->rows())
        RaiseWarning(Msg(39102, "Somebody else has deleted this line of the recipe."));
    DeleteLines({IncKeyNo});
    change.commit();
}

// ---- Lines that come

static const char* const CopiedColumns =
    "mamul_kodu, ham_kodu, miktar, stok_maliyet, miktarsabitle, kayit_tarihi, gecerlilik_tarihi, gec_son_bilesen,"
    " gec_son_miktar, gec_flag, baslangic_tarihi, d_yedek1, d_yedek2, s_yedek1, s_yedek2, s_yedek3, s_yedek4, f_yedek1,"
    " f_yedek2, i_yedek1, i_yedek2, b_yedek1, b_yedek2, c_yedek1, c_yedek2, setno, gec_son_setno, gec_son_durum, "
    "opr_bil,"
    " opno, aciklama, opmik, istkodu, setupsure, uretsure, gecissure, overlapmik, iscilikmal, digermal, genelmal,"
    " operasyon_uak, son_operasyon, oncelik, planlama_orani, alternatif_politikasi_dat, alternatif_politikasi_acf,"
    " alternatif_politikasi_usk, alternatif_politikasi_mrp, sarfedilen_mamul, opkodu, mamyapkod, hamyapkod,"
    " gecsonbilyapkod, kayityapankul, kayittarihi, duzeltmeyapankul, duzeltmetarihi, istasyon_kapasite";

void ReceteKalemleriKaydet(const std::vector<int>& AltRecIncKeyNo)
{
    TRecipeChange change;
    const db::Cell keys = KeyArray(AltRecIncKeyNo);
    const auto twice = Database().run(
        "select a.ham_kodu, a.mamul_kodu from altrec a join stokurm r on r.mamul_kodu = a.mamul_kodu"
        " and coalesce(r.mamyapkod, '') = coalesce(a.mamyapkod, '') and r.ham_kodu = a.ham_kodu"
        " and coalesce(r.hamyapkod, '') = coalesce(a.hamyapkod, '') and r.opno is not distinct from a.opno"
        " and coalesce(r.gec_flag, 0) = 0 where a.inckeyno = any($1::int[]) order by a.inckeyno",
        {keys});
    if (twice->rows())
        RaiseWarning(Msg(39103, "%1 stands in the recipe of %2 already.")
                         .arg(QString::fromStdString(std::string(*twice->text(0, 0))),
                             QString::fromStdString(std::string(*twice->text(0, 1)))));
    const std::string columns = CopiedColumns;
    Database().run("insert into tblstokurm (" + columns + ") select " + columns
            + " from altrec where inckeyno = any($1::int[]) order by array_position($1::int[], inckeyno)",
        {keys});
    Database().run("insert into tblesnstmas (stokkodu, yapkod, mamulmu)"
                   " select distinct mamul_kodu, nullif(mamyapkod, ''), 'E' from altrec where inckeyno = any($1::int[])"
                   " on conflict (stokkodu, yapkod) do update set mamulmu = 'E'",
        {keys});
    change.commit();
}

// ---- The header

// The unit's place on the card.
static int ProductionUnit(const db::Result& card, const QString& unit)
{
    if (unit.isEmpty())
        return 1;
    for (size_t place = 0; place < 3; place++)
        if (card.text(0, place).value_or("") == unit.toStdString())
            return int(place) + 1;
    RaiseWarning(Msg(39105, "The stock's card does not have this unit."));
}

static void CheckVariant(const QString& variant, bool isConfigurable)
{
    const bool inUse = NeededSession().Company().EsnekYap;
    if (variant.isEmpty()) {
        if (inUse && isConfigurable)
            RaiseWarning(Msg(39108, "Please enter the variant of the product."));
        return;
    }
    if (!inUse || !isConfigurable)
        RaiseWarning(Msg(39106, "This product does not come in variants."));
    if (!Database().run("select from esnyapmas where yapkod = $1", {TextCell(variant)})->rows())
        RaiseWarning(Msg(39107, "The variant does not exist."));
}

void KaydetUstBilgiler(const TReceteUstBilgi& header)
{
    TRecipeChange change;
    const auto card = Database().run("select olcu_br1, olcu_br2, olcu_br3, yapilandir from stsabit"
                                     " where stok_kodu <> 'URETIM' and stok_kodu = $1",
        {TextCell(header.MamKod)});
    if (!card->rows())
        RaiseWarning(Msg(39104, "The product does not exist."));
    const int unit = ProductionUnit(*card, header.OlcuBr);
    const QString variant = header.MamYapKod.trimmed(), automatic = header.OtoRec.trimmed();
    CheckVariant(variant, card->text(0, 3).value_or("").starts_with('E'));
    if (!automatic.isEmpty() && automatic != "E" && automatic != "H")
        RaiseWarning(Msg(39109, "A product is made by itself (E) or not (H)."));
    Database().run("insert into tblesnstmas as m (stokkodu, yapkod, uret_olcu_br, formul_toplami, otorec)"
                   " values ($1, $2, $3, $4, $5) on conflict (stokkodu, yapkod) do update set"
                   " uret_olcu_br = excluded.uret_olcu_br, formul_toplami = excluded.formul_toplami,"
                   " otorec = coalesce(excluded.otorec, m.otorec)",
        {TextCell(header.MamKod), TextCell(variant), WholeCell(unit),
            NumberCell(header.ReceteToplami > 0 ? header.ReceteToplami : 1), TextCell(automatic)});
    change.commit();
}
