/*
 * Adds up the movements of a cash register and tests whether one more would break its limit. The
 * limit check takes its balance from KasaBakiye, in the register's own currency where it has one,
 * and adds the amount brought forward from the register's record.
 */
#include "module/banking/cash_registers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

double KasaBakiye(int Sube, const QString& Kod, bool Dovizli, const QDateTime& Tarih)
{
    // Movements with io 'G' add and the others subtract; a register without movements gives 0.
    const auto sum = NeededSession().Connection().run(
        std::string("select coalesce(sum(case io when 'G' then 1 else -1 end*") + (Dovizli ? "doviztut" : "tutar")
            + "),0) from tblkasa where sube_kodu=$1 and ksmas_kod=$2 and tarih<=$3",
        {std::to_string(Sube), Kod.toStdString(), FormatDateStr(Tarih).toStdString()});
    return QString::fromUtf8(*sum->text(0, 0)).toDouble();
}

TKasaBakKont KasaLimitKontrol(
    int Sube, const QString& Kod, QChar IO, const QDateTime& Tarih, double Tutar, double DovizTutar)
{
    const CachedRows box(NeededSession().Connection().run(
        "select * from tblkasamas where sube_kodu=$1 and ksmas_kod=$2", {std::to_string(Sube), Kod.toStdString()}));
    const bool income = IO == 'G';
    // KONTROLTURU 'E' checks both directions, 'L' income and 'G' expense. Here 'G' is the expense
    // side, although the same letter in IO means income.
    if (!box.Found() || (box.Flag("KONTROLTURU") != 'E' && box.Flag("KONTROLTURU") != (income ? 'L' : 'G')))
        return {};
    const bool foreign = box.IsOn("DOVIZLI");
    const double amount = foreign ? DovizTutar : Tutar,
                 before = KasaBakiye(Sube, Kod, foreign, Tarih) + box.Float(foreign ? "KSSONDEV_DOVIZ" : "KSSONDEV_T");
    // Positive means over the limit. Income of 150 on 900 with a limit of 1000 is 50 beyond; an
    // expense of 250 from 300 that must leave 100 is 50 beyond as well.
    const double beyond =
        income ? before + amount - box.Float("GELIRLIMTUTAR") : box.Float("GIDERLIMTUTAR") - (before - amount);
    if (beyond < 0.000001)  // exactly the limit is allowed
        return {};
    return {income ? GetModuleMessageText(1263, 6) : GetModuleMessageText(1264, 6), box.Text("KONTROLPOLITIKA"), true};
}
