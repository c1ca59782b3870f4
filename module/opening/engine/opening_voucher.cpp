/*
 * Keeps opening vouchers in a header table and a line table, from the first proposal to deletion.
 * Store, post and take back first test the voucher in memory and the user's right, then go through
 * ChangeOpening, which takes the header, does the work and commits in one transaction. The version
 * number Surum ties the copy in memory to the stored one: a save finds its row only while version
 * and posted flag are as they were read. Posting hands the written lines on to
 * WriteOpeningMovements, and taking back undoes just those movements.
 */
#include "module/opening/engine/opening_voucher.h"
#include "module/banking/engine/open_items/open_rows.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/questions.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/opening/engine/opening_posting.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// The position is the kind and the letter is what column tur holds: okStocks is 1 and is stored as
// 'S'. ReadOpening goes the opposite way with indexOf, so letters and enum must keep the same
// order.
static constexpr char OpeningLetters[] = "CSBK";  // by TOpeningKind

TOpeningVoucher NewOpening()
{
    // Without a voucher the number is 0 + 1 = 1. The account is that of the latest voucher that
    // has one, else the lowest code of type 'M' that begins with 500. The number is not reserved:
    // two users may be offered the same one, and TakeOpeningHeader lets one of them have it.
    const CachedRows last(Database().run(
        "select coalesce(max(fisno), 0) + 1 as fisno, coalesce((select karsihesap from acilismas where karsihesap <> ''"
        " order by fisno desc limit 1), (select min(hesap_kodu) from muplan where agm = 'M' and hesap_kodu like "
        "'500%'))"
        " as karsihesap from acilismas"));
    // Surum stays 0, which makes the first save an insert.
    return {.FisNo = last.Integer("FISNO"),
        .Tarih = NeededSession().WorkDate(),
        .Aciklama = Msg(34813, "Opening balance"),
        .KarsiHesap = NeededSession().Company().MhHesEnt == 'E' ? last.Text("KARSIHESAP") : QString()};
}

TOpeningVoucher ReadOpening(int FisNo)
{
    // Both statements take the branch as $1 and the number as $2, so a voucher of another branch
    // is not found.
    const auto read = [&](const char* statement) {
        return CachedRows(Database().run(statement, {WholeCell(NeededSession().Branch()), WholeCell(FisNo)}));
    };
    const CachedRows header = read("select * from tblacilismas where sube_kodu = $1 and fisno = $2");
    if (!header.Found())
        RaiseWarning(Msg(34814, "There is no opening voucher %1.").arg(FisNo));
    TOpeningVoucher voucher{.FisNo = FisNo,
        .Surum = header.Integer("SURUM"),
        .Islendi = header.IsOn("ISLENDI"),
        .Tarih = header.Date("TARIH"),
        .Aciklama = header.Text("ACIKLAMA"),
        .KarsiHesap = header.Text("KARSIHESAP")};
    // Left joins keep a line whose card does not exist, with an empty name, so an unfinished
    // voucher can be read again. The card's currency comes along only where the card is marked to
    // be kept in one. Names and currency are read anew each time, so a card made after the voucher
    // was stored is picked up here.
    const CachedRows rows = read(
        "select l.*, coalesce(c.cari_isim, s.stok_adi, b.aciklama, k.ksmas_name) as isim,"
        " case c.dovizlimi when 'E' then c.doviz_tipi end as kartdovizi from tblacilistra l"
        " left join tblcasabit c on l.tur = 'C' and c.cari_kod = l.kod"
        " left join tblstsabit s on l.tur = 'S' and s.stok_kodu = l.kod"
        " left join tblbnkhessabit b on l.tur = 'B' and b.sube_kodu = l.sube_kodu and b.korheskodu = l.kod"
        " left join tblkasamas k on l.tur = 'K' and k.sube_kodu = l.sube_kodu and k.ksmas_kod = l.kod"
        " where l.sube_kodu = $1 and l.fisno = $2 order by l.sira");
    for (int i = 0; i < rows.RowCount(); i++) {
        // A null currency must come back as an empty name, which means that of the card. A typed
        // "TL" is stored as a number and so stays different from nothing typed.
        auto line = std::make_unique<TOpeningLine>(TOpeningLine{.Kod = rows.Text("KOD", i),
            .Isim = rows.Text("ISIM", i),
            .Depo = rows.Integer("DEPO_KODU", i),
            .YapKod = rows.Text("YAPKOD", i),
            .SeriNo = rows.Text("SERI_NO", i),
            .SKT = rows.Date("SON_KULLANMA_TARIHI", i),
            .Miktar = rows.Float("MIKTAR", i),
            .Maliyet = rows.Float("MALIYET", i),
            .Borc = rows.Float("BORC", i),
            .Alacak = rows.Float("ALACAK", i),
            .Doviz = rows.Text("DOVIZTIPI", i).isEmpty() ? QString() : CurrencyNameOf(rows.Integer("DOVIZTIPI", i)),
            .Kur = rows.Float("KUR", i),
            .Vade = rows.Date("VADE_TARIHI", i),
            .BelgeNo = rows.Text("BELGE_NO", i),
            .Aciklama = rows.Text("ACIKLAMA", i),
            .DovizTipi = rows.Integer("DOVIZTIPI", i),
            .KartDovizi = rows.Integer("KARTDOVIZI", i),
            .Tutar = rows.Float("TUTAR", i)});
        voucher.Kalemler[size_t(QString(OpeningLetters).indexOf(rows.Text("TUR", i)))].push_back(std::move(line));
    }
    return voucher;
}

// Gives the pairs of letter and code as rows for a VALUES list. An empty list would be a syntax
// error, so a voucher without lines gives one row of nulls, which equals nothing and makes both
// counts below 0.
static SqlPiece CodesOf(const TOpeningVoucher& voucher)
{
    QStringList codes;
    for (int kind = 0; kind < OpeningKinds; kind++)
        for (const auto& line : voucher.Kalemler[size_t(kind)])
            codes += Sql("(%1,%2)", OpeningLetters[kind], line->Kod);
    return {codes.isEmpty() ? QString("(null,null)") : codes.join(',')};
}

// Counts pairs of kind and code, not lines: a customer who stands in two other posted vouchers
// counts once. Vouchers that are merely stored do not count, nor does this one itself.
int CodesOpenedBefore(const TOpeningVoucher& voucher)
{
    return CachedRows(
        Database().run(Sql("select count(distinct (l.tur, l.kod)) as adet from tblacilistra l"
                           " join tblacilismas h on h.sube_kodu = l.sube_kodu and h.fisno = l.fisno"
                           " where l.sube_kodu = %1 and l.fisno <> %2 and h.islendi = 'E'"
                           " and (l.tur, l.kod) in (values %3)",
            NeededSession().Branch(), voucher.FisNo, CodesOf(voucher))
                           .toStdString()))
        .Integer("ADET");
}

// Each kind looks in its own table of movements. The comparison is strict, so a movement on the
// voucher's own day does not count.
int CodesUsedBefore(const TOpeningVoucher& voucher)
{
    return CachedRows(
        Database().run(Sql(
            "select count(distinct (tur, kod)) as adet from (values %3) v (tur, kod) where case tur"
            " when 'C' then exists (select from tblcahar where sube_kodu = %1 and cari_kod = kod and"
            " tarih < %2)"
            " when 'S' then exists (select from tblsthar where sube_kodu = %1 and stok_kodu = kod and"
            " sthar_tarih < %2)"
            " when 'B' then exists (select from tblbnkhestra where sube_kodu = %1 and korheskodu = kod"
            " and tarih < %2)"
            " when 'K' then exists (select from tblkasa where sube_kodu = %1 and ksmas_kod = kod and"
            " tarih < %2) end",
            NeededSession().Branch(), voucher.Tarih, CodesOf(voucher))
                           .toStdString()))
        .Integer("ADET");
}

// ---- Writing

static void NeedOpeningRight(const TOpeningVoucher& voucher, TProgramOperation operation)
{
    // Has to come before the lock check, which needs a day to ask about.
    if (IsZeroDate(voucher.Tarih))
        RaiseWarning(Msg(34815, "The voucher has no date."));
    if (const Verdict verdict = CheckDateLockForDate(OpeningProgram, operation, voucher.Tarih); !verdict)
        RaiseWarning(verdict.reason);
}

// Takes the header until the transaction ends. Only who has seen its last change may make the next one.
static void TakeOpeningHeader(TOpeningVoucher& voucher, bool posted)
{
    const int branch = NeededSession().Branch();
    const QString user = NeededSession().State().KorvanUserName.left(12);
    // A stored voucher is updated only if version and posted flag are still those in memory. Of
    // two users who both read version 3, the first makes it 4; the second waits for the row, finds
    // no version 3 any more and gets nothing back. A new voucher is inserted, and a number that is
    // already taken gives no row either instead of a database error. So an empty answer means in
    // both cases that somebody else was faster.
    const CachedRows taken(Database().run((voucher.Surum
            ? Sql("update tblacilismas set tarih = %1, aciklama = %2, karsihesap = %3, islendi = %4, surum = surum + 1,"
                  " duzeltmeyapankul = %5, duzeltmetarihi = localtimestamp"
                  " where sube_kodu = %6 and fisno = %7 and surum = %8 and islendi = %9 returning surum",
                voucher.Tarih, voucher.Aciklama, voucher.KarsiHesap, posted ? 'E' : 'H', user, branch, voucher.FisNo,
                voucher.Surum, voucher.Islendi ? 'E' : 'H')
            : Sql(
                "insert into tblacilismas (tarih, aciklama, karsihesap, islendi, kayityapankul, kayittarihi, sube_kodu,"
                " fisno, surum) values (%1, %2, %3, %4, %5, localtimestamp, %6, %7, 1) on conflict do nothing"
                " returning surum",
                voucher.Tarih, voucher.Aciklama, voucher.KarsiHesap, posted ? 'E' : 'H', user, branch, voucher.FisNo))
                                              .toStdString()));
    if (!taken.Found())
        RaiseWarning(
            Msg(34816, "Another user has saved opening voucher %1 meanwhile. Open it again.").arg(voucher.FisNo));
    // The next change compares with these two, so they must follow the row at once. ChangeOpening
    // sets them back if the transaction fails later.
    voucher.Surum = taken.Integer("SURUM");
    voucher.Islendi = posted;
}

// Returns the statement without running it, as DeleteOpening sends it together with that for the
// header.
static std::string DeleteOpeningLines(const TOpeningVoucher& voucher)
{
    return Sql("delete from tblacilistra where sube_kodu = %1 and fisno = %2", NeededSession().Branch(), voucher.FisNo)
        .toStdString();
}

static void WriteOpeningLines(const TOpeningVoucher& voucher)
{
    // The cells below are matched to these names by position: a new column must be put at the same
    // place in both.
    static const std::string columns[] = {"sube_kodu", "fisno", "tur", "sira", "kod", "depo_kodu", "yapkod", "seri_no",
        "miktar", "maliyet", "borc", "alacak", "doviztipi", "kur", "tutar", "vade_tarihi", "belge_no", "aciklama",
        "son_kullanma_tarihi"};
    std::vector<std::vector<db::Cell>> rows;
    // Places start at 1 again for each kind, so sira is unique only together with tur. ReadOpening
    // sorts by it, which keeps the order in which lines were typed.
    for (int kind = 0; kind < OpeningKinds; kind++)
        for (int place = 1; const auto& line : voucher.Kalemler[size_t(kind)])
            rows.push_back({WholeCell(NeededSession().Branch()), WholeCell(voucher.FisNo),
                std::string(1, OpeningLetters[kind]), WholeCell(place++), TextCell(line->Kod.left(35)),
                WholeCell(line->Depo), TextCell(line->YapKod.left(15)),
                TextCell(line->SeriNo.left(OpeningSerialLength)), NumberCell(line->Miktar), NumberCell(line->Maliyet),
                NumberCell(line->Borc), NumberCell(line->Alacak),
                line->Doviz.isEmpty() ? db::Cell() : WholeCell(line->DovizTipi), NumberCell(line->Kur),
                NumberCell(line->Tutar), TextCell(FormatDateStr(line->Vade)),
                TextCell(line->BelgeNo.left(OpeningDocumentNoLength)), TextCell(line->Aciklama.left(OpeningNoteLength)),
                TextCell(FormatDateStr(line->SKT))});
    // The stored lines are replaced as a whole, so those removed in memory since the last save go
    // too. Both steps need the caller's transaction, or a failure between them would lose the
    // lines.
    Database().run(DeleteOpeningLines(voucher));
    Database().insertMany("tblacilistra", columns, rows);
}

// The whole deed. What the voucher remembers of itself holds only once it is done.
static void ChangeOpening(TOpeningVoucher& voucher, bool posted, const std::function<void()>& work)
{
    const ProgramScope program(OpeningProgram);
    // Kept for the catch below, since TakeOpeningHeader changes both before anything is committed.
    const int version = voucher.Surum;
    const bool before = voucher.Islendi;
    try {
        db::JoinedTransaction transaction(Database());
        // Comes first: it locks the row, so a slower user is refused before any line or movement
        // is touched.
        TakeOpeningHeader(voucher, posted);
        work();
        // Tells whether a commit whose answer was lost did go through: the row then has the
        // version set by this transaction. It must come after TakeOpeningHeader, which supplies
        // that version.
        Database().settleLostCommitBy([no = voucher.FisNo, branch = NeededSession().Branch(), now = voucher.Surum] {
            return CachedRows(Database().run("select surum from tblacilismas where sube_kodu = $1 and fisno = $2",
                                  {WholeCell(branch), WholeCell(no)}))
                       .Integer("SURUM")
                == now;
        });
        transaction.commit();
    } catch (...) {
        // With the raised version the next attempt would look for a row that does not exist. Set
        // back, the same voucher can be tried again after the reason is removed.
        voucher.Surum = version;
        voucher.Islendi = before;
        throw;
    }
}

// Works on the caller's voucher: the lines are freed, and pointers to them end here. A line with
// nothing but a note or a warehouse counts as empty and goes as well.
static void DropEmptyLines(TOpeningVoucher& voucher)
{
    for (TOpeningLines& lines : voucher.Kalemler)
        std::erase_if(lines, [](const auto& line) { return line->IsEmpty(); });
}

// Looks at the copy in memory alone. That nobody has posted it meanwhile is seen to by the
// condition on islendi in TakeOpeningHeader.
static void NeedUnposted(const TOpeningVoucher& voucher)
{
    if (voucher.Islendi)
        RaiseWarning(Msg(34817, "Opening voucher %1 is posted: take it back first.").arg(voucher.FisNo));
}

void StoreOpening(TOpeningVoucher& voucher)
{
    NeedUnposted(voucher);
    // A first save needs the right to record, a later one the right to change.
    NeedOpeningRight(voucher, voucher.Surum ? poChange : poRecord);
    DropEmptyLines(voucher);
    CheckOpening(voucher);  // what can be completed is; what is missing still may come
    ChangeOpening(voucher, false, [&] { WriteOpeningLines(voucher); });
}

void PostOpening(TOpeningVoucher& voucher)
{
    // The order matters: empty lines go before the question whether there are any, and all
    // refusals come before the transaction, so a refused voucher leaves the tables as they were.
    NeedUnposted(voucher);
    NeedOpeningRight(voucher, poRecord);
    DropEmptyLines(voucher);
    if (std::ranges::all_of(voucher.Kalemler, &TOpeningLines::empty))
        RaiseWarning(Msg(34818, "The voucher has no lines."));
    if (const int refused = CheckOpening(voucher))
        RaiseWarning(Msg(34823, "%1 lines cannot be posted: their column \"Error\" says why.").arg(refused));
    // Asked only of companies with this setting; NewOpening proposes an account under the same
    // condition.
    if (QString name;
        NeededSession().Company().MhHesEnt == 'E' && !CheckAccountCode(voucher.KarsiHesap, name, nullptr, false))
        RaiseWarning(Msg(34822, "Enter the ledger account that balances the voucher."));
    // Lines are written here too, so a voucher can be posted without having been stored before,
    // and what is stored is what was posted.
    ChangeOpening(voucher, true, [&] {
        WriteOpeningLines(voucher);
        WriteOpeningMovements(voucher);
    });
}

void TakeBackOpening(TOpeningVoucher& voucher)
{
    NeedOpeningRight(voucher, poDelete);
    if (!voucher.Islendi)
        RaiseWarning(Msg(34819, "Opening voucher %1 is not posted.").arg(voucher.FisNo));
    // The lines are not written: changes made to them in memory are not kept by this, only by the
    // next store or post.
    ChangeOpening(voucher, false, [&] { RemoveOpeningMovements(voucher); });
}

void DeleteOpening(TOpeningVoucher& voucher)
{
    NeedUnposted(voucher);
    // Nothing is in the tables yet, so no right is needed and there is nothing to delete.
    if (!voucher.Surum)
        return;
    NeedOpeningRight(voucher, poDelete);
    const ProgramScope program(OpeningProgram);
    db::JoinedTransaction transaction(Database());
    // The update before the delete brings the check of the version: a voucher that somebody has
    // changed or posted meanwhile is refused.
    TakeOpeningHeader(voucher, false);
    Database().runMany(std::vector{DeleteOpeningLines(voucher),
        Sql("delete from tblacilismas where sube_kodu = %1 and fisno = %2", NeededSession().Branch(), voucher.FisNo)
            .toStdString()});
    transaction.commit();
    // Counts as not stored again, so saving it once more would insert it.
    voucher.Surum = 0;
}
