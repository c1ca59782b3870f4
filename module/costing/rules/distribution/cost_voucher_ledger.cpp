// A voucher moves each cost in the ledger, from the account of the service to those of the goods that bear it.
#include "module/banking/rules/accounts/taking_back.h"
#include "module/core/accounting/cost_shares.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/text/text.h"
#include "module/costing/rules/distribution/cost_voucher.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "platform/base/errors.h"

// The module is that of the program for cost vouchers, whatever program deletes one: else its postings would stay.
QString TMaliyetFisMas::GetEntegRefKey(
    const QString& number, int dagitimId, const QDateTime& kayitTarihi, const QDateTime& tarih)
{
    return (ModulNoText(1) + "$BN:" + PadLeftChar(number, 15, '0')
        + "DA:" + PadLeftChar(QString::number(dagitimId), 5, '0') + "TR:" + tarih.toString("yyyyMMdd") + ' '
        + kayitTarihi.toString("HH:mm:ss"))
        .left(50);
}

bool TMaliyetFisMas::PostsToLedger() const
{
    return AccountIntegration && !SerbestDagitim && NeededSession().Company().MhHesEnt == 'E'
        && GetCachedParamQuery(PRM_GENEL)->Found();
}

// ---- Accounts

namespace {
class TStokMuhDetaylari {  // of the stocks that take part in a voucher
public:
    explicit TStokMuhDetaylari(const std::vector<TMaliyetFisTra>& costs) : rows(Read(costs))
    {
        for (int row = 0; row < rows.RowCount(); row++)
            places.insert(rows.Text("STOK_KODU", row), row);
    }

    // Invoices were posted there as well: a company may have one account for all purchases, and one for all sales.
    QString Alis(const QString& stock) const
    {
        return ent.PurchaseAccDetail || ent.PurchaseAcc.isEmpty() ? Account(stock, "ALIS_HESABI") : ent.PurchaseAcc;
    }
    // As the settings choose it: 1 the sales account, 2 to 9 the other ones, 0 none
    QString Satis(const QString& stock, QChar choice = '1') const
    {
        const int number = choice.digitValue();
        const QString* const ofCompany[] = {&ent.SalesAcc, &ent.SalesAcc1, &ent.SalesAcc2, &ent.SalesAcc3};
        if (!ent.SalesAccDetail && number >= 1 && number <= 4 && !ofCompany[number - 1]->isEmpty())
            return *ofCompany[number - 1];
        return Account(stock,
            number == 1      ? "SATIS_HESABI"
                : number > 1 ? "SATIS_DIGER_" + QString::number(number - 1)
                             : "");
    }
private:
    static CachedRows Read(const std::vector<TMaliyetFisTra>& costs)
    {
        QSet<QString> stocks;
        for (const TMaliyetFisTra& cost : costs) {
            stocks += cost.HizmetSthar.StSabitStokKodu;
            for (const TMaliyetFisSthar& movement : cost.Hareketler)
                stocks += movement.HizmetSthar.StSabitStokKodu;
        }
        return CachedRows(Database().run(
            "select s.stok_kodu, d.* from stsabit s join tblstmuhdetay d on d.muh_detaykod = s.muh_detaykodu"
            " and (s.sube_kodu = d.sube_kodu or s.sube_kodu = -1)"
            " where d.sube_kodu = $1 and s.stok_kodu = any($2)",
            {std::to_string(NeededSession().Branch()), ArrayCell(stocks.values())}));
    }

    QString Account(const QString& stock, const QString& column) const
    {
        const auto place = places.constFind(stock);
        if (place == places.constEnd())
            RaiseWarning(Msg(3652, "Stock %1 has no ledger details").arg(stock));
        const QString account = column.isEmpty() ? QString() : rows.Text(column, *place).trimmed();
        if (account.isEmpty())
            RaiseWarning(Msg(3653, "Stock %1 lacks the account").arg(stock));
        return account;
    }

    const TStok_entegre& ent = NeededSession().Company().Ent_S;
    const CachedRows rows;
    QHash<QString, int> places;
};

// Services may have been posted to accounts of their own, those of their lines. The books tell, whatever is set now.
static QHash<int, QString> AccountsOfServices(const std::vector<TMaliyetFisTra>& costs)
{
    const CachedRows rows(Database().run(
        "select l.inckeyno, l.muh_kodu from tblsthar l"
        " cross join lateral (select left('01' || l.sthar_ftirsip || l.fisno || l.sthar_aciklama, 50) as ref) k"
        " where l.inckeyno = any($1::int[]) and l.muh_kodu <> ''"
        "   and (exists (select from tblmuhagec where entegrefkey = k.ref and heskod = l.muh_kodu)"
        "     or exists (select from tblmuhfis where entegrefkey = k.ref and hes_kod = l.muh_kodu))",
        {ArrayCell(costs, [](const TMaliyetFisTra& cost) { return QString::number(cost.StharIncKeyNo); })}));
    QHash<int, QString> accounts;
    for (int row = 0; row < rows.RowCount(); row++)
        accounts.insert(rows.Integer("INCKEYNO", row), rows.Text("MUH_KODU", row));
    return accounts;
}

// ---- Amounts

class TLedgerSums {  // by account and project, in the order of their first use
public:
    double& operator[](const std::pair<QString, QString>& place)
    {
        const auto known = places.constFind(place);
        if (known != places.constEnd())
            return sums[*known].second;
        places.insert(place, sums.size());
        return sums.emplace_back(place, 0).second;
    }
    auto begin() const { return sums.begin(); }
    auto end() const { return sums.end(); }
private:
    std::vector<std::pair<std::pair<QString, QString>, double>> sums;
    QHash<std::pair<QString, QString>, size_t> places;
};
}

void TMaliyetFisMas::PostToLedger(const QString& entegRefKey) const
{
    const auto settings = GetCachedParamQuery(PRM_GENEL);
    const TStokMuhDetaylari accounts(Masraflar);
    const QHash<int, QString> ofServices = AccountsOfServices(Masraflar);
    const int decimals = GetNDSVal()[ndstTutar];
    TLedgerSums lines;
    for (const TMaliyetFisTra& cost : Masraflar) {
        const bool overPurchases = cost.Hareketler.front().HizmetSthar.GetStharGCKod() == 'G';
        if (!settings->IsOn(overPurchases ? "MALDAGALISENTEG" : "MALDAGSATISENTEG"))
            continue;
        if (!cost.StharIncKeyNo)
            RaiseWarning(Msg(40200, "Amounts that were typed need"));

        const THizmetSthar& expense = cost.HizmetSthar;
        const QString& stock = expense.StSabitStokKodu;
        const bool purchase = expense.GetStharGCKod() == 'G';
        const QChar salesAccount = settings->Flag(purchase ? "MALDAGSATISKONTOKOD" : "MALDAGSATGELIRKOD", '0');
        const int side = purchase ? -1 : 1;
        QString account = ofServices.value(cost.StharIncKeyNo);
        if (account.isEmpty())
            account = purchase ? accounts.Alis(stock) : accounts.Satis(stock);
        lines[{account, expense.StharProjeKodu}] += side * RoundToDecimals(cost.Tutar, decimals);

        TLedgerSums shares;
        for (const TMaliyetFisSthar& movement : cost.Hareketler) {
            const THizmetSthar& line = movement.HizmetSthar;
            const QString bearer = line.GetStharGCKod() == 'G'
                ? accounts.Alis(line.StSabitStokKodu)
                : accounts.Satis(line.StSabitStokKodu, salesAccount);
            shares[{bearer, line.StharProjeKodu}] += movement.Tutar();
        }
        // Each account gets a rounded amount, and together they get what the cost gives.
        std::vector<double> weights;
        for (const auto& [place, share] : shares)
            weights.push_back(share);
        const std::vector<double> rounded = DistributeCost(cost.Tutar, weights, decimals);
        auto amount = rounded.begin();
        for (const auto& [place, share] : shares)
            lines[place] -= side * *amount++;
    }

    Enteg_rec line;
    InitPostingRecord(line);
    line.MGecDK = "DD";
    line.KayitTipi = ktYeni;
    line.Tarih = line.EvrakTarihi = Tarih;
    line.EntegrefKey = entegRefKey;
    line.modulchoice = ModulChoice;
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    const auto ledger = createARProvider();
    bool moves = false;
    for (const auto& [place, amount] : lines) {
        if (RoundToDecimals(amount, decimals) == 0)  // the goods stand on the account of the service
            continue;
        moves = true;
        line.Kod = place.first;
        line.proje_kodu = projects ? place.second : QString();
        line.Tutar = amount;
        ledger->AddToAccList(line);
    }
    if (!moves)
        return;
    try {
        ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    } catch (const std::exception& error) {
        RaiseWarning(Msg(40202, "The cost voucher was not posted") + "\r\n" + QString::fromUtf8(error.what()));
    }
}

// What was posted goes, also where the company or the branch posts no longer. The accountant is told of a voucher that
// he looks for in vain.
void TMaliyetFisMas::TakeBackLedger(const QString& entegRefKey, const QString& number, const QDateTime& day) const
{
    const auto ledger = createARProvider();
    ledger->ProcessOldRecord(entegRefKey);
    if (!ledger->GetOldRecFound() && PostsToLedger()) {
        Enteg_rec note = LedgerNote(day, "BN:" + PadLeftChar(number, 15, '0') + " SİLİNDİ.");
        note.EntegrefKey = entegRefKey;
        note.modulchoice = ModulChoice;
        ledger->AddToAccList(note);
    }
    ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
}
