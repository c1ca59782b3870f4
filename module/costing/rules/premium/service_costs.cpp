// Records of premiums: written, read and deleted.
#include "module/costing/rules/premium/service_costs.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/invoice/document/kind_rules.h"
#include "platform/base/errors.h"

// The database holds a kind as one letter, found in AltFatKod at the position of the enumerator.
static db::Cell Letter(TAltFat kind) { return std::string(1, AltFatKod[kind]); }
static db::Cell Day(const QDateTime& day) { return TextCell(FormatDateStr(day)); }

// ---- Lists of movements

std::vector<int> MovementKeys(const QString& list)
{
    std::vector<int> keys;
    // Empty parts are skipped, so an empty text gives no keys rather than a single 0. The sign is
    // kept: "1201,-1305" gives 1201 and -1305.
    for (const QStringView key : QStringView(list).split(u',', Qt::SkipEmptyParts))
        keys.push_back(key.toInt());
    return keys;
}

QString MovementList(const std::vector<int>& keys)
{
    QString list;
    for (const int key : keys)
        (list += QString::number(key)) += ',';
    // Removes the comma after the last key; with no keys the list is empty and chop leaves it so.
    list.chop(1);
    return list;
}

// The order's number stands in the lines of its invoice.
static std::vector<int> KeysBehind(const QString& invoice, const QString& customer, TAltFat kind, bool returns)
{
    // A record belongs to the invoice in one of two ways: its source is the invoice itself, or an
    // order named in the invoice's lines for this customer. For kind 1 the order must be of kind
    // 6, for kind 2 of kind 7. With another kind the case yields null, so just the first way can
    // match.
    const CachedRows rows(Database().run(
        "select t.stokhareketler from hizmetmaliyetmas m join tblhizmetmaliyettra t on t.masinckeyno = m.inckeyno"
        " where m.carikodu = $2 and t.stokhareketler is not null and (m.kaynakfatura = $1 and m.kaynakfaturatipi = $3"
        "   or m.kaynakfaturatipi = case $3 when '1' then '6' when '2' then '7' end and m.kaynakfatura in"
        "     (select l.sthar_sipnum from sthar l"
        "      where l.sthar_ftirsip = $3 and l.fisno = $1 and l.sthar_aciklama = $2))"
        " order by m.inckeyno, t.inckeyno",
        {invoice.toStdString(), customer.toStdString(), Letter(kind)}));
    std::vector<int> wanted;
    for (int row = 0; row < rows.RowCount(); row++)
        for (const int key : MovementKeys(rows.Text("STOKHAREKETLER", row)))
            if ((key < 0) == returns)
                wanted.push_back(std::abs(key));
    return wanted;
}

std::vector<int> THizmetMaliyetMas::GetIadeHaricStokHareketList(
    const QString& invoice, const QString& customer, TAltFat kind)
{
    return KeysBehind(invoice, customer, kind, false);
}

std::vector<int> THizmetMaliyetMas::GetIadeStokHareketList(
    const QString& invoice, const QString& customer, TAltFat kind)
{
    return KeysBehind(invoice, customer, kind, true);
}

// ---- Writing

double THizmetMaliyetMas::ToplamKalemTutari() const
{
    // Summed in long double and rounded to double once at the end, so that many lines add less
    // rounding error.
    long double sum = 0;
    for (const THizmetMaliyetTra& line : Kalemler)
        sum += line.Tutar;
    return double(sum);
}

void THizmetMaliyetMas::DeleteById(int key)
{
    // One statement removes the record and its lines: the lines are chosen by the key that the
    // first delete returns, so an unknown key removes nothing. Whether the record is still in use
    // is not asked here; callers that care call RefuseWhileUsed first.
    Database().run("with gone as (delete from hizmetmaliyetmas where inckeyno = $1 returning inckeyno)"
                   " delete from tblhizmetmaliyettra where masinckeyno in (select inckeyno from gone)",
        {WholeCell(key)});
}

void THizmetMaliyetMas::DeleteOfDocument(const QString& number, const QString& customer, TAltFat kind)
{
    // A document may be the source of several records; all of them go with their lines, without
    // the check of RefuseWhileUsed.
    Database().run("with gone as (delete from hizmetmaliyetmas where kaynakfatura = $1 and carikodu = $2"
                   " and kaynakfaturatipi = $3 returning inckeyno)"
                   " delete from tblhizmetmaliyettra where masinckeyno in (select inckeyno from gone)",
        {number.toStdString(), customer.toStdString(), Letter(kind)});
}

void THizmetMaliyetMas::DeleteUnlessUsed(int key)
{
    db::Transaction transaction(Database());
    // Locks the record until the transaction ends, so that nobody else changes or deletes it
    // between the check and the deletion. A refusal is raised before anything is deleted.
    Database().run("select from hizmetmaliyetmas where inckeyno = $1 for update", {WholeCell(key)});
    RefuseWhileUsed(key);
    DeleteById(key);
    transaction.commit();
}

// The same days, or some that differ by one: what ends where another begins is another period.
static void ReplaceSamePeriod(const THizmetMaliyetMas& record)
{
    // Both ends may differ by a day, but the periods must also overlap. For 1 to 31 January, a
    // stored 31 December to 30 January is replaced. For 2 January alone, a stored 1 January alone
    // lies within a day at both ends, yet it ended before and stays.
    const CachedRows earlier(Database().run(
        "select inckeyno from hizmetmaliyetmas where primkodu = $1 and carikodu = $2"
        " and bastarih between $3::date - 1 and $3::date + 1 and bittarih between $4::date - 1 and $4::date + 1"
        " and bastarih <= $4::date and bittarih >= $3::date order by inckeyno for update",
        {record.PrimKodu.toStdString(), record.CariKodu.toStdString(), Day(record.BasTarih), Day(record.BitTarih)}));
    for (int row = 0; row < earlier.RowCount(); row++) {
        const int key = earlier.Integer("INCKEYNO", row);
        // If a later record is refused, earlier ones of this loop are already deleted; the caller
        // has to roll its transaction back to keep them.
        RefuseWhileUsed(key);
        THizmetMaliyetMas::DeleteById(key);
    }
}

int THizmetMaliyetMas::Insert() const
{
    // Without a premium code there is no period to replace, so such records are added beside those
    // already stored.
    if (!PrimKodu.isEmpty())
        ReplaceSamePeriod(*this);
    const CachedRows inserted(Database().run(
        "insert into hizmetmaliyetmas (primkodu, carikodu, bastarih, bittarih, kaynakfatura, kaynakfaturatipi, tutar)"
        " values ($1, $2, $3, $4, $5, $6, $7) returning inckeyno",
        {TextCell(PrimKodu), TextCell(CariKodu), Day(BasTarih), Day(BitTarih), TextCell(KaynakFatura),
            Letter(KaynakFaturaTipi), NumberCell(Tutar)}));
    const int key = inserted.Integer("INCKEYNO");
    const auto column = [&](auto value) { return ArrayCell(Kalemler, value); };
    // All lines go in with one statement, as three arrays of equal length that unnest pairs up
    // again. The ordinality keeps them in the order of Kalemler. The total above was written from
    // Tutar and is not compared with these amounts.
    Database().run("insert into tblhizmetmaliyettra (masinckeyno, kisit, tutar, stokhareketler)"
                   " select $1::int, kisit, tutar, hareketler from unnest($2::text[], $3::numeric[], $4::text[])"
                   " with ordinality k(kisit, tutar, hareketler, sira) order by sira",
        {WholeCell(key), column([](const THizmetMaliyetTra& line) { return line.Kisit; }),
            column([](const THizmetMaliyetTra& line) { return FloatToSQLStr(line.Tutar); }),
            column([](const THizmetMaliyetTra& line) { return line.StokHareketList; })});
    return key;
}

// ---- May it be deleted?

THizmetMaliyetMasOperationControlHistory DeleteControl(int key)
{
    THizmetMaliyetMasOperationControlHistory history;
    history.IncKeyNo = key;
    const CachedRows record(Database().run("select * from hizmetprimmaliyet where inckeyno = $1", {WholeCell(key)}));
    // A key that is not found has no objections, so deleting it is not refused.
    if (!record.Found())
        return history;
    const auto objection = [&](const QString& number, const QString& kind, const QString& result) {
        const QString standing = Msg(5, 2548, "Document:") + ' ' + number + " ( " + kind + " ) ";
        history.Items.push_back({ocsNotOk, standing, result});
    };
    const auto kindOf = [&](const char* column) { return FindAltFatByCode(record.Flag(column), {}, false); };
    const TAltFat source = kindOf("KAYNAKFATURATIPI"), invoiceKind = kindOf("GERCEKFATURATIPI");
    const QString invoice = record.Text("GERCEKFATURA");
    if (record.Flag("KAYNAKBELGEVAR") == 't')
        objection(record.Text("KAYNAKFATURA"), AltFatAdi(source), Msg(5, 2549, "Delete this document first."));
    // Without an invoice there is nothing further that could depend on the record.
    if (invoice.isEmpty())
        return history;
    // When the source is an order, its invoice is a second document and needs an objection of its
    // own. An existing order that was invoiced and has two cost vouchers thus gives four
    // objections.
    if (IsOrder(source))
        objection(invoice, AltFatAdi(invoiceKind), Msg(5, 2549, "Delete this document first."));
    for (const TDagitimFisi& voucher : BelgeyeAitDagitimFisleri(invoice, invoiceKind, record.Text("CARIKODU")))
        objection(voucher.FisNo, Msg(3463, "Cost voucher"), Msg(5, 2550, "Delete this cost voucher first."));
    return history;
}

void RefuseWhileUsed(int key)
{
    // Collects every objection before raising, so the user sees at once all that must be deleted
    // first. Without objections it simply returns.
    QStringList reasons;
    for (const TOperationControlItem& item : DeleteControl(key).Items)
        if (item.OperationControlStatus == ocsNotOk)
            reasons += item.OperationControlResourceMsg + item.OperationControlResultMsg;
    if (!reasons.isEmpty())
        RaiseWarning(Msg(40103, "The premium was paid") + "\r\n" + reasons.join("\r\n"));
}

bool IsInvoiceTypeReturn(const QString& invoice, const QString& customer, TAltFat kind)
{
    // Asks whether the document has at least one row in hizmetprimmasrafsthar, not whether it is a
    // return; one row is enough, hence the limit.
    return Database()
        .run("select 1 from hizmetprimmasrafsthar where fatuirs_ftirsip = $1 and fatuirs_fatirs_no = $2"
             " and fatuirs_cari_kodu = $3 limit 1",
            {Letter(kind), invoice.toStdString(), customer.toStdString()})
        ->rows();
}
