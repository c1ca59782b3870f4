// Documents of an order's stock lines, in one transaction, and the invoices that can be its expenses.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/maintenance/engine/line_documents.h"
#include "module/maintenance/engine/results.h"
#include "module/maintenance/rules/lookups.h"

// Gives 0 when the setting is empty or no number, as toInt does.
static int MaintenanceWarehouse() { return BakimParamStr("DEPO_KODU").trimmed().toInt(); }

// ---- Checks. They run in the transaction, on lines that nobody else can change meanwhile.

namespace {
// Each check returns quietly or throws EBakimRet with a message and a reason, which ends the whole
// batch. The order is held by reference and must outlive the object.
class TSatirKontrolu {
public:
    explicit TSatirKontrolu(const TBakimEmri& pBakimEmri) : order(pBakimEmri) {}
    void SatinAlmaTalebi(TBakimEmriIslemStogu& line) const;
    void StokHareketi(TBakimEmriIslemStogu& line) const;
private:
    void NeedRight(TProgramOperation operation) const;
    void NeedApproval() const;
    static void NeedKind(bool fits);
    static void NeedNoDocument(const TBakimEmriIslemStogu& line);
    static bool StokBakiyesiYeterli(const TBakimEmriIslemStogu& line);
    const TBakimEmri& order;
};
}

void TSatirKontrolu::NeedRight(TProgramOperation operation) const
{
    if (const TBakimEmriKayitResult right = EmirYetkisi(order, operation); !right)
        throw EBakimRet(right.FMessageString, right.FMessageReasonType);
}

void TSatirKontrolu::NeedApproval() const
{
    if (!NeededSession().State().DeskhubVarmi)
        return;
    // Read from the table and not from the caller's order, which may have been loaded before the
    // approval changed.
    const CachedRows stored(
        Database().run("select onaytipi from tblbkmtalep where inckeyno = $1", {std::to_string(order.FInckeyNo)}));
    if (stored.Flag("ONAYTIPI", 'A') != 'A')
        throw EBakimRet(Msg(43, 714, "An order that is not approved issues no stock. %1").arg(QString()), rmrtError);
}

void TSatirKontrolu::NeedKind(bool fits)
{
    if (!fits)
        throw EBakimRet(
            Msg(43, 647, "A line of this kind does not make such a document"), rmrtIslemStoguStokHarTipUyumu);
}

void TSatirKontrolu::NeedNoDocument(const TBakimEmriIslemStogu& line)
{
    // "For update" holds the row until the transaction ends, so two users cannot both find the
    // line without a document. The caller's copy is tested as well as the stored number, because
    // either may know of a document that the other does not show.
    const CachedRows stored(Database().run(
        "select belgeno from tblbkmsbisstoktra where inckeyno = $1 for update", {std::to_string(line.FInckeyNo)}));
    if (!line.FBelgeNo.isEmpty() || !stored.Text("BELGENO").isEmpty())
        throw EBakimRet(
            Msg(43, 648, "A document was made for %1 already").arg(line.FStokKodu), rmrtIslemStoguStokHarStokDurumu);
}

void TSatirKontrolu::SatinAlmaTalebi(TBakimEmriIslemStogu& line) const
{
    NeedRight(poChange);
    NeedKind(line.FHareketTipi == shtHizmetKaydi);
    NeedNoDocument(line);
}

// What the warehouse has, less the quantity that is stored: the one that the document takes.
bool TSatirKontrolu::StokBakiyesiYeterli(const TBakimEmriIslemStogu& line)
{
    // The balance matters only when the control is switched on and going on below zero is not
    // allowed.
    if (BakimParamStr("EKSIBAKIYEKONTROL") != "E" || BakimParamStr("EKSIBAKIYEDEVAM") == "E")
        return true;
    const CachedRows stored(
        Database().run("select miktar from bkmsbisstoktra where inckeyno = $1", {std::to_string(line.FInckeyNo)}));
    // Where stocks have variants, maintenance takes the plain one.
    const SqlPiece variant{NeededSession().Company().EsnekYap ? " and coalesce(yapkod, '') = ''" : ""};
    const CachedRows balance(Database().run(Sql("select sum(top_giris_mik - top_cikis_mik) bakiye from stokph"
                                                " where sube_kodu = k_sube() and stok_kodu = %1 and depo_kodu = %2%3",
        line.FStokKodu, MaintenanceWarehouse(), variant)
                                                .toStdString()));
    // With 10 in the warehouse and 4 on the line, 6 remain and the line passes; with 3 there, -1
    // refuses it. Rounding to eight decimals keeps a tiny remainder such as -0.000000001 from
    // counting as a shortage.
    return RoundToDecimals(balance.Float("BAKIYE") - stored.Float("MIKTAR"), 8) >= 0;
}

void TSatirKontrolu::StokHareketi(TBakimEmriIslemStogu& line) const
{
    // Approval, right and kind come before the row is locked and the balance is read, so a line
    // that cannot be issued anyway is refused early.
    NeedApproval();
    NeedRight(poRecord);
    NeedKind(line.FHareketTipi == shtUretimSarf || line.FHareketTipi == shtStokCikisi);
    NeedNoDocument(line);
    if (!StokBakiyesiYeterli(line))
        throw EBakimRet(Msg(43, 649, "Warehouse %1 has not enough of %2")
                            .arg(QString::number(MaintenanceWarehouse()), line.FStokKodu),
            rmrtIslemStoguStokHarStokBakiye);
    // Only an order for a machine can yield a cost centre, so an order of another kind is refused
    // here, just like a machine without one.
    const QString costCentre = order.FMakTip == mtMakine ? MakineMasrafKodu(order.FMakKayId) : QString();
    if (costCentre.isEmpty())
        throw EBakimRet(NoCostCentre(), rmrtIslemStoguStokHarStokBakiye);
    // Set as the last step of the check, so the line already carries its cost centre when the
    // document is made from it.
    line.FMasrafKodu = costCentre;
}

// ---- The batch

// All stock totals at once: two batches, or a batch and an invoice, wait for each other instead of blocking one
// another.
static void LockTotalsOf(const std::vector<TBakimEmriIslemStogu>& lines)
{
    // All lines are collected before the first lock is taken, so that StockLocks can decide on the
    // statements for the whole batch.
    StockLocks locks;
    for (const TBakimEmriIslemStogu& line : lines)
        locks.Add({.stock = line.FStokKodu, .branch = NeededSession().Branch(), .warehouse = MaintenanceWarehouse()});
    for (const QString& statement : locks.Statements())
        Database().run(statement.toStdString());
}

static TBakimEmriKayitBelgesi DocumentOf(const TBakimEmriIslemStogu& line)
{
    return {.FBelgeTipi = line.FHareketTipi,
        .FBelgeNo = line.FBelgeNo,
        .FStokKodu = line.FStokKodu,
        .FMiktar = line.FMiktar};
}

// The caller's lines get their numbers once all documents are there.
template <class Check, class Make, class After>
static TBakimEmriKayitResult MakeDocuments(const TBakimEmriKayitEngine& engine, const TBakimEmri& order,
    std::vector<TBakimEmriIslemStogu>& lines, Check check, Make make, After after)
{
    // The work is done on a copy. If any line fails, the caller's list stays as it was, without
    // numbers of documents that were rolled back.
    std::vector<TBakimEmriIslemStogu> made = lines;
    std::vector<TBakimEmriKayitBelgesi> documents;
    TBakimEmriKayitResult result = InMaintenanceTransaction(
        engine.KorTransaction, Msg(43, 606, "It could not be saved."), [&] {
            // The order is held first and the stock totals next, before any check reads them;
            // otherwise a balance could change between its check and the document that relies on
            // it.
            HoldMaintenanceOrder(order);
            LockTotalsOf(made);
            for (TBakimEmriIslemStogu& line : made) {
                // Stands outside the try, so a refusal keeps its own message and reason instead of
                // being wrapped as a failed document. Checking and making alternate line by line,
                // so a second line of the same stock is checked after the first was made.
                check(line);
                QString reason = line.FStokKodu;
                try {
                    // Returning false and throwing both end in the error below. With an exception
                    // the message reads like "STK-001: text of the error", without one it has the
                    // stock code alone.
                    if (make(line)) {
                        documents.push_back(DocumentOf(line));
                        continue;
                    }
                } catch (const std::exception& error) {
                    reason += ": " + QString::fromUtf8(error.what());
                }
                throw EBakimRet(Msg(43, 664, "The document could not be made. %1").arg(reason), rmrtUnsuccessfulDBOpr);
            }
            // Runs inside the same transaction and after the last line, so it sees the finished
            // stock and its own documents are rolled back with the rest.
            after(made, documents);
            // Tells how to find out whether a commit went through when its answer was lost. The
            // check found the first line without a document number, so a stored number shows that
            // this transaction was committed. One line is enough, since all of them are saved
            // together or not at all.
            if (engine.KorTransaction && !made.empty())
                Database().settleLostCommitBy([key = made[0].FInckeyNo] {
                    return Database()
                        .run("select from bkmsbisstoktra where inckeyno = $1 and belgeno <> ''", {std::to_string(key)})
                        ->rows();
                });
        });
    // Only a successful result hands over the lines and the list of documents.
    if (result) {
        lines = std::move(made);
        result.FKayitResultList = std::move(documents);
    }
    return result;
}

TBakimEmriKayitResult TBakimEmriKayitEngine::IslemStoguSatinAlmaTalebiAc(
    const TBakimEmri& pBakimEmri, std::vector<TBakimEmriIslemStogu>& pIslemStoguList)
{
    // Requests for purchase use the same batch as issues, with their own check and nothing to do
    // afterwards.
    const TSatirKontrolu checks(pBakimEmri);
    return MakeDocuments(
        *this, pBakimEmri, pIslemStoguList, [&](TBakimEmriIslemStogu& line) { checks.SatinAlmaTalebi(line); },
        [](TBakimEmriIslemStogu& line) { return SatinAlmaTalebiAc(line); }, [](const auto&, const auto&) {});
}

// ---- What fell below its level

namespace {
// An Eksik of 0 means that nothing is missing; Aciklama then stays empty.
struct TGereksinim {
    double Eksik = 0;
    QString Aciklama;
};
}

// Asked for or ordered, and not delivered yet. An order takes its quantity from its request.
static double OnItsWay(const QString& stock)
{
    // Both halves of the union must list the same columns in the same order, so the list is
    // written once.
    const SqlPiece columns{
        "stok_kodu, depo_kodu, sthar_htur, l_yedek9, sthar_gcmik, firma_dovtut, firma_dovmal, sthar_malfisk"};
    // The rest of each line is cut off at zero: one with 10 ordered and 12 delivered counts as 0
    // and does not eat up 2 of another line. The coalesce calls keep lines whose marks are null,
    // which a bare comparison with null would drop.
    return CachedRows(
        Database().run(
            Sql("select sum(greatest(sthar_gcmik - k_got_of_order(firma_dovtut, firma_dovmal, sthar_malfisk), 0)) yolda"
                " from (select %3 from tekliftratamam where sthar_ftirsip = 'C'"
                " union all select %3 from sipatratamam where sthar_ftirsip = '7') l"
                " where stok_kodu = %1 and depo_kodu = %2 and coalesce(sthar_htur, 'H') <> 'K'"
                " and coalesce(l_yedek9, 0) <> -1",
                stock, MaintenanceWarehouse(), columns)
                .toStdString()))
        .Float("YOLDA");
}

static TGereksinim ShortfallOf(const QString& stock)
{
    const bool greatest = BakimParamChar("ASGARIAZAMI") == 'A';
    // The aggregate always gives exactly one row, even when the stock has none in caristok.
    // Quantities in stok_dagitim are taken off what is there.
    const CachedRows row(Database().run(
        Sql("select max(%1) seviye, (select sum(top_giris_mik - top_cikis_mik - coalesce(stok_dagitim, 0))"
            "   from stokph where sube_kodu = k_sube() and stok_kodu = %2 and depo_kodu = %3) depo_stok"
            " from caristok where stok_kodu = %2 and cari_kod is null",
            SqlPiece{greatest ? "azami_stok" : "asgari_stok"}, stock, MaintenanceWarehouse())
            .toStdString()));
    const double level = row.Float("SEVIYE"), there = row.Float("DEPO_STOK");
    // What is on its way could only lessen the need, so the second query is spared when the level
    // is already met.
    if (level <= there)
        return {};
    // With a level of 100, 30 in the warehouse and 50 on the way, 20 are missing. With 70 or more
    // on the way nothing is requested.
    const double coming = OnItsWay(stock), missing = RoundToDecimals((long double)level - there - coming, 8);
    if (missing <= 0)
        return {};
    const QString caption = greatest ? Msg(4, 1585, "Greatest stock") : Msg(43, 356, "Least stock");
    // The part about goods on their way appears only if there are any. All texts go into one arg
    // call, which replaces them in a single pass, so a percent sign in a caption cannot be taken
    // for a placeholder.
    return {missing,
        QString("%1\t : %2 / %3\t : %4 / %5%6 %7\t : %8")
            .arg(caption, FormatNDSValue(level, -1), Msg(255, 416, "In the warehouse"), FormatNDSValue(there, -1),
                coming > 0 ? QString("%1\t : %2 / ").arg(Msg(39774, "On its way"), FormatNDSValue(coming, -1))
                           : QString(),
                Msg(16, 255, "Needed"), Msg(43, 268, "quantity"), FormatNDSValue(missing, -1))};
}

// Once for each stock, after everything was issued.
static void RequestShortfalls(
    const std::vector<TBakimEmriIslemStogu>& issued, std::vector<TBakimEmriKayitBelgesi>& documents)
{
    if (BakimParamChar("GEREKSINIMKONTROL") != 'E')
        return;
    QSet<QString> done;
    // The line is copied on purpose: the request writes its own number into it, while the issued
    // line must keep the number of its stock document.
    for (TBakimEmriIslemStogu line : issued) {
        // Two lines of the same stock lead to one request, since the shortfall is worked out for
        // the stock as a whole.
        if (done.contains(line.FStokKodu))
            continue;
        done += line.FStokKodu;
        const TGereksinim missing = ShortfallOf(line.FStokKodu);
        // The quantity asked for is the shortfall and not that of the line. If no request is made,
        // the entry is merely left out and the issues stand.
        if (missing.Eksik > 0 && SatinAlmaTalebiAc(line, missing.Eksik))
            documents.push_back({.FBelgeTipi = shtHizmetKaydi,
                .FBelgeNo = line.FBelgeNo,
                .FStokKodu = line.FStokKodu,
                .FMiktar = missing.Eksik,
                .FAciklama = missing.Aciklama});
    }
}

TBakimEmriKayitResult TBakimEmriKayitEngine::IslemStoguStokHareketiOlustur(
    const TBakimEmri& pBakimEmri, std::vector<TBakimEmriIslemStogu>& pIslemStoguList)
{
    const TSatirKontrolu checks(pBakimEmri);
    return MakeDocuments(
        *this, pBakimEmri, pIslemStoguList, [&](TBakimEmriIslemStogu& line) { checks.StokHareketi(line); },
        [](TBakimEmriIslemStogu& line) { return StokHareketiOlustur(line); }, RequestShortfalls);
}

QStringList TBakimEmriKayitEngine::CikisiYapilmayanStoklar(const TBakimEmri& pBakimEmri) const
{
    QStringList stocks;
    TXQuery q;
    // Sums the lines that have no document yet, so lines of 4 and 2 of one stock appear as one
    // entry with 6. Lines that are not meant for issue are left out by their kind.
    for (q.RecSQL(Sql("Select S.STOKKODU, Sum(S.MIKTAR) From EMIRISLEM_EKR E Join BKMSBISSTOKTRA S On "
                      "S.REF_ISLEM_ID = E.INCKEYNO Where E.EMIR_ID = %1 And S.HAREKETTIPI In (%2, %3) And "
                      "S.BELGENO Is Null Group By S.STOKKODU Order By S.STOKKODU",
             pBakimEmri.FInckeyNo, int(shtUretimSarf), int(shtStokCikisi)));
         !q.Eof(); q.Next())
        stocks += q.Fields(0).AsString() + ": " + FormatAmount(q.Fields(1).AsFloat());
    return stocks;
}

// ---- Expenses

TBakimEmriMasrafFaturasiList TBakimEmriKayitEngine::GetBakimEmriMasrafFaturaList(
    const TBakimEmri& pBakimEmri, const QDateTime& since) const
{
    // By their invoices, which are fewer than their lines.
    const SqlPiece notOlder{since.isValid()
            ? Sql(" And (H.FISNO, H.STHAR_ACIKLAMA) In (Select FATIRS_NO, CARI_KODU From TBLFATUIRS"
                  " Where SUBE_KODU = %1 And FTIRSIP = '2' And TARIH >= %2"
                  " Union All Select FISNO, STHAR_ACIKLAMA From TBLMAKBKMMASRAFFAT Where BKMTALEP_ID = %3)",
                NeededSession().Branch(), since, pBakimEmri.FInckeyNo)
            : QString()};
    // Where the setting asks for contracts, only accounts that have a contract for this
    // maintenance of this machine remain.
    const SqlPiece ofContracts{MasrafSozlesmeIster()
            ? Sql(" And H.STHAR_ACIKLAMA In (Select S.CARIKOD From BKMTRA T"
                  " Join BKMTALEP E On E.INCKEYNO = T.TLPINCKEYNO"
                  " Join MAKBKM M On M.BKMSBINCKEYNO = T.BKMSBINCKEYNO And M.MAKTIP = E.MAKTIP"
                  " And M.MAKINCKEYNO = E.MAKINCKEYNO"
                  " Join BKMSOZMAS S On S.INCKEYNO = M.SOZINCKEYNO Where E.INCKEYNO = %1)",
                pBakimEmri.FInckeyNo)
            : QString()};
    TXQuery q;
    // Both extra conditions begin with And or are empty, so they can simply be appended. An
    // invoice line that is linked to another order is left out; one linked to this order, or to
    // none, stays.
    q.RecSQL(Sql(
        "Select H.FISNO, H.SIRA, H.STHAR_ACIKLAMA, C.CARI_ISIM, H.STOK_KODU, S.STOK_ADI, H.YAPKOD, Y.YAPACIK,"
        " H.STHAR_TARIH, H.STHAR_GCMIK * H.STHAR_NF TUTAR, M.INCKEYNO MF_INCKEYNO"
        " From TBLSTHARTAMAM H Join CASABIT C On C.CARI_KOD = H.STHAR_ACIKLAMA"
        " Join STSABIT S On S.STOK_KODU = H.STOK_KODU"
        " Left Join ESNYAPMAS Y On S.YAPILANDIR = 'E' And Y.YPLNDRSTOKKOD = H.STOK_KODU And Y.YAPKOD = H.YAPKOD"
        " Left Join TBLMAKBKMMASRAFFAT M On M.SUBE_KODU = H.SUBE_KODU And M.FISNO = H.FISNO And M.SIRA = H.SIRA"
        " And M.STHAR_ACIKLAMA = H.STHAR_ACIKLAMA"
        " Where H.SUBE_KODU = %1 And H.STHAR_FTIRSIP = '2' And H.STHAR_GCKOD = 'G'"
        " And H.STHAR_BGTIP In ('F', 'I') And (M.INCKEYNO Is Null Or M.BKMTALEP_ID = %2)%3%4"
        " Order By H.INCKEYNO",
        NeededSession().Branch(), pBakimEmri.FInckeyNo, ofContracts, notOlder));
    TBakimEmriMasrafFaturasiList result(pBakimEmri.FInckeyNo);
    for (; !q.Eof(); q.Next()) {
        const auto field = [&](const char* name) -> TField& { return q.FieldByName(name); };
        // The flag says whether the line is already linked to the order, which shows in a key from
        // the left join that is not null.
        TBakimEmriMasrafFaturasi& line = result.fList.emplace_back(!field("MF_INCKEYNO").IsNull());
        // Taken after the line was added, so the local numbers start at 1.
        line.FLocalId = int(result.fList.size());
        line.FFaturaNo = field("FISNO").AsString();
        line.FFaturaSiraNo = field("SIRA").AsInteger();
        line.FTarih = field("STHAR_TARIH").AsDateTime();
        line.FCariKodu = field("STHAR_ACIKLAMA").AsString();
        line.FCariIsmi = field("CARI_ISIM").AsString();
        line.FStokKodu = field("STOK_KODU").AsString();
        line.FStokIsmi = field("STOK_ADI").AsString();
        line.FYapKod = field("YAPKOD").AsString();
        line.FYapAcik = field("YAPACIK").AsString();
        line.FTutar = field("TUTAR").AsFloat();
        // An unlinked line has no stored key to take over.
        if (line.FSecim)
            line.FInckeyno = field("MF_INCKEYNO").AsInteger();
    }
    return result;
}
