// Mixed parcels and assortments: one line that stands for several stocks. A parcel line stays on the document, its
// contents name its row and carry quantities, prices and taxes; an assortment is replaced by a line for each variant.
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/conditions/variants/assortments.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/lines/parcel_contents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/cost_prices.h"
#include "platform/base/errors.h"
#include <set>

// Keeps an amount discount in step when the relation of pieces to paid pieces changes. The
// argument is the relation before the change, and the line already holds the new quantities: at
// 1.2 before and 1.5 now the factor is 0.8, so an amount of 10 becomes 8.
void ShareAmount(TGnlKalem& line, double piecesPerPaid)
{
    const double change = piecesPerPaid / PiecesPerPaid(line);
    // Other kinds of discount don't depend on the relation, and a line with no paid pieces left
    // keeps its amount.
    if (change == 1 || line.Isk_Flag != itTutar || line.STra_GCMIK + line.Stra_Exportmik <= 0)
        return;
    line.STra_SatIsk = RoundToDecimals(line.STra_SatIsk * change, 8);
    line.KalemDetay.Iskonto1DovTut *= change;
}

void TakePieces(TGnlKalem& line, double goods, double freeGoods)
{
    // Must be read before the quantities are overwritten: ShareAmount compares it with the
    // relation that the new ones give.
    const double before = PiecesPerPaid(line);
    Goods(line) = std::max(goods, 0.0);
    FreeGoods(line) = std::max(freeGoods, 0.0);
    ShareAmount(line, before);
}

// Gives the pieces in one parcel, and the free pieces per parcel where these don't follow from
// free parcels. With 10 paid and 2 free parcels, a part of 30 pieces and 6 free gives {3, 0},
// since 6 is 3 * 2; with 12 free it gives {3, 1}, since 12 / 12 is 1.
TParcelPart PartOfParcel(const TGnlKalem& part, const TGnlKalem& parcel)
{
    const double paid = parcel.STra_GCMIK2, free = parcel.KKMalF, pieces = part.STra_GCMIK + part.Stra_Exportmik;
    // A parcel line that is free altogether has no paid count to divide by, so the free pieces
    // tell the quantity.
    const double quantity = paid != 0 ? pieces / paid : free != 0 ? part.STra_MALFISK / free : 0;
    const bool freeParcels = RoundToDecimals(part.STra_MALFISK - quantity * free, 6) == 0;
    return {quantity, freeParcels ? 0 : part.STra_MALFISK / (paid + free)};
}

// Carries price changes of the contents up to the parcel. Two parcels at 100 that hold 6 pieces
// going from 10 to 12 cost 12 more, so each parcel becomes 106. Foreign price and discount amount
// follow by the ratio 1.06.
void CostAsContents(TGnlKalem& parcel, const TGnlKalem& before, const std::vector<TContentPrice>& contents)
{
    const double count = parcel.STra_GCMIK2 + parcel.KKMalF;
    const bool shares = std::ranges::any_of(
        contents, [](const TContentPrice& each) { return each.line->KoliPayi >= 0; });
    // Contents that bear no share have prices of their own, which say nothing about the parcel's.
    // A former price of 0 gives no ratio to scale by.
    if (count == 0 || !shares || before.STra_BF == 0)
        return;
    // If no content changed, the parcel goes back to its former price, even where a change was
    // already applied to the parcel line itself.
    if (std::ranges::all_of(contents, [](const TContentPrice& each) { return each.line->STra_BF == each.before; })) {
        parcel.STra_BF = parcel.Yed_Bf = before.STra_BF;
        parcel.STra_DOVFIAT = before.STra_DOVFIAT;
        return;
    }
    long double more = 0;
    for (const auto& [line, was] : contents)
        more += (long double)(line->STra_GCMIK + line->STra_MALFISK) * (line->STra_BF - was);
    parcel.STra_BF = parcel.Yed_Bf = RoundToDecimals(before.STra_BF + more / count, 8);
    const long double ratio = parcel.STra_BF / before.STra_BF;
    parcel.STra_DOVFIAT = RoundToDecimals(before.STra_DOVFIAT * ratio, 8);
    // The amount is scaled from its former value, and only where it has already moved away from
    // that.
    if (parcel.Isk_Flag == itTutar && parcel.STra_SatIsk != before.STra_SatIsk) {
        parcel.STra_SatIsk = RoundToDecimals(before.STra_SatIsk * ratio, 8);
        parcel.KalemDetay.Iskonto1DovTut = RoundToDecimals(before.KalemDetay.Iskonto1DovTut * ratio, 8);
    }
    // The shares must match the new prices: a piece now at 12, three to a parcel of 106, bears 100
    // * 12 * 3 / 106, about 33.96. A negative share means that the line bears none, and stays.
    for (const auto& [line, was] : contents)
        if (line->KoliPayi >= 0 && parcel.STra_BF != 0)
            line->KoliPayi = double(100.0L * line->STra_BF * PartOfParcel(*line, parcel).quantity / parcel.STra_BF);
}

// Reads a stored parcel with its contents and brings the prices up to date. The parcel is lines[0]
// and the contents follow; an unknown key leaves the list empty, because the subquery then finds
// no document to take contents from.
TAgreedParcel AgreedParcel(TGnlFat& document, TAltFat kind, int key)
{
    TAgreedParcel parcel;
    std::vector<TGnlKalem>& lines = parcel.lines;
    TXQuery q;
    q.RecSQL(Sql("Select L.*, H.KDV_DAHILMI FIYATTAKIKDV From %1 L Left Join %2 H On %3 Where L.INCKEYNO = %4"
                 " Or (L.L_YEDEK9 = %4 And L.FISNO = (Select FISNO From %1 Where INCKEYNO = %4))"
                 " Order By L.L_YEDEK9, L.SIRA",  // -1 comes first
        SqlPiece{KalemTablosu(kind)}, SqlPiece{AltFatUstTablo[kind]}, LinesOfHeader("L", "H"), key));
    for (; !q.Eof(); q.Next()) {
        document.FGnlKalemler.KalemDoldur(q, lines.emplace_back(), true);
        parcel.heldVat = q.FieldByName("FIYATTAKIKDV").AsString().startsWith('E');
    }
    if (lines.empty())
        return parcel;
    const QHash<int, double> changes = IsInvoice(kind) ? PriceChangesSince(document, lines) : QHash<int, double>();
    // Copied before the loop changes prices, since CostAsContents measures against what was
    // stored.
    const TGnlKalem before = lines.front();
    std::vector<TContentPrice> contents;
    // The contents keep pointers into this vector, so no line may be added to it from here on.
    for (TGnlKalem& line : lines) {
        const double was = line.STra_BF, change = changes.value(line.IncKeyNo, 1);
        if (change != 1) {
            line.STra_BF = RoundToDecimals(was * change, document.NDSVal[ndstFiyat]);
            line.STra_DOVFIAT *= change;
        }
        TakeVatTerms(document, line, parcel.heldVat);
        if (line.IsInParcel())
            contents.push_back({&line, was});
    }
    // Comes after the loop because it needs the final price of each content; where shares exist it
    // replaces the price that the loop gave the parcel.
    CostAsContents(lines.front(), before, contents);
    return parcel;
}

bool IsOfVariants(const TGnlKalem& line) { return NeededSession().Company().EsnekYap && line.Yapilandir == 'E'; }

// For an ordinary stock the cost comes from its own balance; for a parcel it is the sum over what
// one parcel holds. The quantity and the issue passed in count for an ordinary stock alone.
double ReturnCost(TGnlFat& document, const TGnlKalem& line, const QDateTime& day, double quantity, int issue)
{
    if (!line.KoliStok) {
        TTypedGoods own = GoodsAbove(document, line, line.STra_KOD);
        own.issue = issue;
        return GetStokBakiyeFiyat(
            CostingOn(document.Prm, day), {.StokKodu = line.STra_KOD, .Tarih = day}, quantity, 0, {}, own);
    }
    if (IsOfVariants(line) && line.Yapkod.isEmpty())  // each of them holds goods of its own
        return 0;
    ParcelContents parcel(document, line, afSSip);
    parcel.Read(nullptr);
    return parcel.Cost(day);
}

// ---- Into the document

namespace {
// Writes one line into the document, with a form and its dataset or without them.
struct TStore {
    TGnlFat& fat;
    TKarmaKoliForm* const form;
    TGnlKalemler& lines = fat.FGnlKalemler;

    // A parcel that has no row yet gets a number above all row keys: its contents name it until the save gives both
    // their keys.
    int FreeKey() const
    {
        // The first parcel gets 2,000,000,000, and the next one more than the highest key in the
        // list, so two unsaved parcels never share a number.
        int key = 1'999'999'999;
        for (const TGnlKalemPtr& line : lines.KlmList())
            key = std::max(key, line->IncKeyNo);
        return key + 1;
    }

    // Gives back the row key. In a form the row of the parcel is open already.
    int Put(TGnlKalem line, TGnlKalem* stored, bool rowIsOpen)
    {
        const bool isNew = !stored;
        // A line that replaces a stored one keeps its keys, place and flags, whatever the new
        // values carry.
        if (stored) {
            line.IncKeyNo = stored->IncKeyNo;
            line.IncKeyNo2 = stored->IncKeyNo2;
            line.Sira = stored->Sira;
            line.KalemFlag = stored->KalemFlag;
        }
        TXQuery* row = form ? &form->EkrQ : nullptr;
        if (form) {
            form->FEskiKalem = stored ? *stored : TGnlKalem();
            form->FAktifKalem = stored;
            form->FGnlKalem = line;
            if (!rowIsOpen && isNew)
                row->Insert();
            else if (!rowIsOpen && row->FindKey({QString::number(line.IncKeyNo)}))
                row->Edit();
        } else if (isNew)
            line.Sira = lines.SonKalem() ? lines.SonKalem()->Sira + 1 : 1;
        // The count tells whether a new line was really added. If it wasn't, there is no place to
        // go on with, and the store is aborted.
        const int before = lines.KalemAdedi();
        lines.KalemEkleDuzelt(line, row, isNew);
        TGnlKalem* place = isNew && lines.KalemAdedi() > before ? lines.SonKalem() : stored;
        if (!place)
            Abort();
        if (!isNew && !form)
            *place = line;
        // Must happen before the contents are stored, as they take the returned key as their
        // Koli_Inc.
        if (place->KoliStok && place->IncKeyNo <= 0) {
            place->IncKeyNo = FreeKey();
            place->KalemFlag += kfYeniKalem;
        }
        return place->IncKeyNo;
    }
};

// Sets a flag for a scope and puts back its former value on leaving, also when an exception ends
// the scope.
struct TSetFor {
    bool& flag;
    const bool before = std::exchange(flag, true);
    ~TSetFor() { flag = before; }
};
}

// "stored": a line that is there already, and changes with what it holds; null: all are new.
static void AllOrNone(TGnlFat& fat, TKarmaKoliForm* form, const TGnlKalem* stored, const std::function<void()>& store)
{
    TGnlKalemler& lines = fat.FGnlKalemler;
    // Lines past this count are those that the store has added, and are dropped if it fails.
    const int before = lines.KalemAdedi();
    std::map<const TGnlKalem*, TGnlKalem> held;
    // Copies are kept by address. The list holds pointers, so adding lines doesn't move those that
    // are there.
    for (const TGnlKalemPtr& line : lines.KlmList())
        if (stored && (line.get() == stored || (line->IsInParcel() && line->Koli_Inc == stored->IncKeyNo)))
            held.emplace(line.get(), *line);
    // A transaction that is already open belongs to the caller, who commits it or rolls it back.
    // That is how a parcel stored within StoreLinesTogether joins the others.
    const bool oneOfSeveral = form && form->EkrQ.DataBase().inTransaction();
    const bool transaction = form && !oneOfSeveral && BeginDocTransaction(form->EkrQ);
    try {
        store();
        if (transaction)
            CommitTransaction(&form->EkrQ.DataBase());
    } catch (const std::exception& error) {
        if (transaction)
            RollbackTransaction(&form->EkrQ.DataBase());
        // The smaller count keeps resize from filling the list with null pointers when it has
        // become shorter.
        lines.KlmList().resize(size_t(std::min(before, lines.KalemAdedi())));
        for (const TGnlKalemPtr& line : lines.KlmList())
            if (const auto asItWas = held.find(line.get()); asItWas != held.end())
                *line = asItWas->second;
        if (dynamic_cast<const EAbort*>(&error))  // it may name the field to put right
            throw;
        // Any other error is put on the list for the user as a warning, and then ends as a plain
        // abort.
        if (fat.FHata)
            fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        Abort();
    }
}

static void DeleteWhere(TGnlFat& fat, const std::function<bool(const TGnlKalem&)>& goes)
{
    // Goes backwards, so that a deletion doesn't shift the lines still to be looked at.
    for (int i = fat.FGnlKalemler.KalemAdedi() - 1; i >= 0; i--)
        if (goes(*fat.FGnlKalemler.GetKalem(i)) && !fat.FGnlKalemler.KalemSil(i))
            Abort();  // the error list says why
}

// "stored": the line that becomes it; null: it is new.
static void Expand(
    TGnlFat& fat, TGnlKalem& line, TGnlKalem* stored, TAltFat orderKind, TKarmaKoliForm* form, bool rowIsOpen = true)
{
    const TProfiled timing("TGnlFat.KarmaKoli");
    line.KoliStok = true;
    line.Koli_Inc = -1;
    TGnlKalemler& lines = fat.FGnlKalemler;
    TStore store{fat, form};
    ParcelContents parcel(fat, line, orderKind);
    line.KoliFiyatHesapla = false;                    // from now on the shares say it
    // Read stands first in the condition so that it runs for a new parcel too; only a stored one
    // can have old contents to replace.
    const bool anew = parcel.Read(stored) && stored;  // refuses before anything is written
    const TSerialLines serials(fat);
    AllOrNone(fat, form, stored, [&] {
        // The parcel goes first: its contents need its key.
        const int key = store.Put(line, stored, rowIsOpen);
        std::set<const TGnlKalem*> others;  // what the parcel held as another variant
        for (const TGnlKalemPtr& each : lines.KlmList())
            if (anew && each->Koli_Inc == key)
                others.insert(each.get());
        // Each content takes over the held line of the same stock and variant, or is added. What
        // finds no match stays in "others": when a parcel changes from one variant to another, the
        // lines of the old one are left there.
        for (TGnlKalem& content : parcel.Lines(key, false)) {
            const auto same = [&](const TGnlKalemPtr& each) {
                return each->Koli_Inc == key && each->STra_KOD == content.STra_KOD && each->Yapkod == content.Yapkod;
            };
            const auto found = std::ranges::find_if(lines.KlmList(), same);
            TGnlKalem* const held = found == lines.KlmList().end() ? nullptr : found->get();
            others.erase(held);
            // The levy depends on the quantity returned, so it is taken again for a new line or a
            // changed quantity.
            if (!content.KalemDetay.IadeFaturaNo.isEmpty() && (!held || lines.GCMFMik(*held) != lines.GCMFMik(content)))
                TakeReturnedLevy(fat, content, held);
            if (held && serials.Tracked(content))  // of another quantity they are asked for again
                content.Seriler = SerialQuantityOf(*held) == SerialQuantityOf(content)
                    ? held->Seriler
                    : std::make_shared<TSeriListesi>();
            store.Put(content, held, false);
        }
        // Deleted only after all contents are stored, since the set knows the lines by address.
        DeleteWhere(fat, [&](const TGnlKalem& each) { return others.contains(&each); });
    });
}

void TDocumentParcels::KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat, TKarmaKoliForm& Form)
{
    const TSetFor editing{Form.FKalemEditeGirme}, together{Form.FTranBaslatma};
    Expand(document, KKKlm, YeniKayitMi ? nullptr : Form.FAktifKalem, SipAltFat, &Form);
}

void TDocumentParcels::KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat)
{
    const auto& lines = FGnlKalemler.KlmList();
    const auto stored = std::ranges::find(
        lines, KKKlm.IncKeyNo, [](const TGnlKalemPtr& each) { return each->IncKeyNo; });
    // A key that isn't in the list makes the line a new one, even if the caller says otherwise.
    Expand(document, KKKlm, YeniKayitMi || stored == lines.end() ? nullptr : stored->get(), SipAltFat, nullptr);
}

void StoreLinesTogether(TGnlFat& document, std::vector<TGnlKalem> lines, TAltFat orderKind, TKarmaKoliForm& form)
{
    // Read now, because each Put sets the form's active line anew.
    TGnlKalem* const edited = form.EkrQ.State() == dsInsert ? nullptr : form.FAktifKalem;
    const TSetFor editing{form.FKalemEditeGirme}, together{form.FTranBaslatma};
    AllOrNone(document, &form, nullptr, [&] {
        // The form has one row open, and the first line takes it; the others insert rows of their
        // own.
        for (TGnlKalem& line : lines)
            if (const bool rowIsOpen = &line == lines.data(); line.KoliStok)
                Expand(document, line, rowIsOpen ? edited : nullptr, orderKind, &form, rowIsOpen);
            else
                TStore{document, &form}.Put(line, rowIsOpen ? edited : nullptr, rowIsOpen);
    });
}

TParcelFitter::TParcelFitter(TGnlFat& document) : document(document) {}
// Defined where TParcelsRead is a complete type, which destroying the pointer to it requires.
TParcelFitter::~TParcelFitter() = default;

void TParcelFitter::Fit(const TGnlKalem& parcel, const TGnlKalem& before, bool anew, std::optional<bool> isCorrected)
{
    // Read once, for the stocks of the whole document, and shared by each later parcel that this
    // fitter handles.
    if (!read)
        read = std::make_unique<TParcelsRead>(document, StocksOf(document.FGnlKalemler));
    ParcelContents fitted(document, parcel, afSSip, read.get());
    if (!fitted.ReadHeld(before, anew, isCorrected))
        return;
    const std::vector<TGnlKalem> contents = fitted.Lines(parcel.IncKeyNo, anew);
    // New contents are matched to the held lines by position alone, so Lines must give as many as
    // the parcel holds, in the order of the document.
    for (size_t i = 0; const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (line->Koli_Inc != parcel.IncKeyNo)
            continue;
        // The costs of the line aren't part of the fitting and survive the overwrite.
        const double cost = line->STra_IAF, typedCost = line->KalemDetay.IadeMaliyeti;
        *line = contents[i++];
        line->STra_IAF = cost;
        line->KalemDetay.IadeMaliyeti = typedCost;
    }
}

// For a single parcel. Several are better served by one TParcelFitter, which reads the stocks
// once.
void FitContents(TGnlFat& document, const TGnlKalem& parcel, const TGnlKalem& before)
{
    TParcelFitter(document).Fit(parcel, before);
}

// Parcels whose lines cost the same as before are left as they were stored.
void FitAllContents(TGnlFat& document, const std::vector<std::pair<const TGnlKalem*, TGnlKalem>>& before)
{
    const auto price = [](const TGnlKalem& line) {
        return std::tuple(line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP);
    };
    // Holds pointers into "before", which must stay unchanged while they are used.
    TStoodLines stood;
    for (const auto& [line, was] : before)
        if (!was.IsLoose())
            stood.insert(line, &was);
    // A changed price marks the parcel, whether it is the parcel's own or that of something it
    // holds.
    QSet<int> parcels;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const TGnlKalem* was = stood.value(line.get()); was && price(*was) != price(*line))
            parcels += line->KoliStok ? line->IncKeyNo : line->Koli_Inc;
    TParcelFitter fitter(document);
    // Two parcels at 50 with contents worth 100 balance and are skipped; at 55 they are 10 short
    // and are fitted. The second check uses the former prices and tells the fitter whether the
    // contents already differed from the parcel then.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->KoliStok && parcels.contains(line->IncKeyNo) && !CostsAsHeld(document, *line))
            fitter.FitAgain(*line, !CostsAsHeld(document, *stood.value(line.get(), line.get()), stood));
}

void TDocumentParcels::KarmaKoliSil(int Index)
{
    const TGnlKalem* line = FGnlKalemler.GetKalem(Index);
    if (!line || !line->KoliStok)
        return;
    // Copied, because the line itself is among those deleted.
    const int key = line->IncKeyNo;
    DeleteWhere(document,
        [&](const TGnlKalem& each) { return each.Koli_Inc == key || (each.KoliStok && each.IncKeyNo == key); });
}

// ---- Assortments

void TDocumentParcels::AsortiKalemIsle(
    TGnlKalem& fklm, const QString& AsortiKod, const QString& AozdegerKod, int SetMiktar, double Fiyat)
{
    if (!NeededSession().Company().EsnekYap || !AssortmentField.IsOn())
        return;
    struct TVariant {
        QString value, code;
        double quantity;
    };
    std::vector<TVariant> variants;
    TXQuery q;
    if (!FAsortiHelper)
        FAsortiHelper = std::make_shared<TAsortiHelperClass>();
    // Pieces in a set times the number of sets: 2 in a set and 5 sets make 10.
    for (const TAozdeger& row : FAsortiHelper->Get(fklm.STra_KOD, AsortiKod).fAozdegerList)
        for (const TBozdeger& cell : row.fbozdegerArr)
            variants.push_back({row.AozdegerKod, cell.Yapkod, cell.SetMiktari * SetMiktar});
    if (variants.empty())
        RaiseWarning("Stok Kodu ile eşleşmis Asorti Kaydı Bulunamadı");
    // Only lists 1 to 4 are passed on; any other number becomes 0.
    const int list = Ust.Cari.LISTE_FIATI >= 1 && Ust.Cari.LISTE_FIATI <= 4 ? Ust.Cari.LISTE_FIATI : 0;
    fklm.AsortiKod = AsortiKod;
    if (!Ust.Cari.FIYATGRUBU.isEmpty())
        fklm.KalemDetay.FIYATKODU = Ust.Cari.FIYATGRUBU;
    bool first = true;
    for (const TVariant& variant : variants) {
        if (variant.quantity <= 0 || (!AozdegerKod.isEmpty() && variant.value != AozdegerKod))
            continue;
        // A price of 0 counts as given. A negative one has the price looked up for each variant.
        fklm.Yed_Bf = Fiyat >= 0
            ? Fiyat
            : GetEnsFiyat(q, fklm.STra_KOD, variant.code, Ust.Cari.FIYATGRUBU, Ust.DovizTip, list,
                AltFatGC[FAltFat] == 'C' ? 'S' : 'A', Ust.FiyatTarihi);
        // The first variant used turns the caller's line into its own; the later ones are copies
        // of it with another quantity, variant and price.
        TGnlKalem copy = fklm;
        TGnlKalem& line = first ? fklm : copy;
        line.STra_GCMIK = variant.quantity;
        line.Yapkod = variant.code;
        // Without keys of their own the copies would pass for the row of the first line.
        if (!first) {
            line.Sira = FGnlKalemler.KalemAdedi() + 1;
            line.IncKeyNo = line.IncKeyNo2 = 0;
        }
        // The exchange gives the old value, so the first line is stored as a change and those
        // after it as new.
        FGnlKalemler.KalemEkleDuzelt(line, nullptr, !std::exchange(first, false));
    }
}

void TDocumentParcels::AsortiKalemSil(int Index)
{
    const TGnlKalem* line = FGnlKalemler.GetKalem(Index);
    if (!line)
        return;
    // Copied, since the line they come from is deleted as well. All variants of the assortment go
    // together, not just the line at Index.
    const QString stock = line->STra_KOD, assortment = line->AsortiKod;
    DeleteWhere(
        document, [&](const TGnlKalem& each) { return each.STra_KOD == stock && each.AsortiKod == assortment; });
}
