// What documents have left in the books: goods, accounts, money and the ledger, by content, without keys and times.
#pragma once
#include "module/invoice/posting/tests/sample_document.h"
#include <set>

using TBooks = std::map<QString, QStringList>;  // lines by book

// Of each line all that is said: NULL, blank and 0 say nothing.
inline QString BookLines(const QString& table, const QString& keys = {}, const QString& condition = "true")
{
    // Gives a query for one text per row, made of column and value pairs in the order of the
    // column names, so equal rows give equal texts. Decimals are rounded to two places and lose
    // their trailing zeros: 12.5000 becomes 12.5. The caller's keys land inside the array literal,
    // so they start with a comma and bring their own quotes.
    return "select (select string_agg(key||' '||case when value ~ '^-?\\d+\\.\\d+$' then "
           "trim_scale(round(value::numeric,2))::"
           "text else value end, ', ' order by key) from jsonb_each_text(to_jsonb(t)-array['inckeyno','inc_key_number',"
           "'surum','kayittarihi','duzeltmetarihi','kayityapankul','duzeltmeyapankul'"
        + keys + "]) where value is not null and value !~ '^[ 0.]*$') from " + table + " t where " + condition
        + " order by 1";
}

inline TBooks ReadBooks()
{
    // The ledger adds up voucher lines and rows by month, account and currency, so it doesn't
    // matter into how many lines an amount is split. A row whose mgecdk ends in B counts with the
    // opposite sign, and its foreign amount takes the sign of the result: tutar -5 with dovtut 2
    // and a B gives 5 and 2.
    static const std::vector<std::pair<QString, QString>> books{
        {"documents",
            "select concat_ws(' ',ftirsip,fatirs_no,cari_kodu,trim_scale(geneltoplam)) from tblfatuirs order by 1"},
        {"goods", BookLines("tblsthar", ",'vade_tarihi','sthar_odegun'")},
        {"stock", BookLines("tblstokph", {}, "top_giris_mik<>0 or top_cikis_mik<>0 or stok_dagitim<>0")},
        {"accounts", BookLines("tblcahar")},
        {"cash", BookLines("tblkasa", ",'sira','zaman'", "gecerli is distinct from 'H'")},
        {"banks", BookLines("tblbnkhestra", ",'otoinckeyno','yedek6'")},
        {"cards", BookLines("tblkartodemetra", ",'i_yedek1','i_yedek2'")}, {"collected", BookLines("tbltahsilat")},
        {"paid", BookLines("tblodeme")}, {"due", BookLines("tblfatuvade", ",'oran'")},
        {"ledger",
            "select concat_ws(' ',month,account,trim_scale(sum(amount)),currency,trim_scale(sum(foreign_amount)),"
            "trim_scale(sum(quantity))) from (select to_char(tarih,'YYYY-MM') as month, hes_kod as account,"
            " case ba when '1' then tutar else -tutar end amount, coalesce(doviztip,0) currency,"
            " case ba when '1' then doviztut else -doviztut end foreign_amount, coalesce(miktar,0) quantity"
            " from tblmuhfis union all select to_char(tarih,'YYYY-MM'), heskod,"
            " case when mgecdk like '%B' then -tutar else tutar end, coalesce(doviztipi,0),"
            " case when (tutar>0)=(mgecdk like '%B') then -abs(dovtut) else abs(dovtut) end, coalesce(miktar,0)"
            " from tblmuhagec where kayittipi in (1,2,4)) l group by month, account, currency"
            " having sum(amount)<>0 or sum(foreign_amount)<>0 order by 1"}};
    std::vector<std::string> statements;
    for (const auto& [name, sql] : books)
        statements.push_back(sql.toStdString());
    const auto read = NeededSession().Connection().runMany(statements);
    TBooks all;
    // The results stand in the order of the statements. A row that says nothing yields null and
    // stays as an empty line, so the number of rows still counts; a book without rows gets no
    // entry at all.
    for (size_t i = 0; i < books.size(); i++)
        for (size_t row = 0; row < read[i]->rows(); row++)
            all[books[i].first] += QString::fromUtf8(read[i]->text(row, 0).value_or(""));
    return all;
}

// What only one of them has; empty: they say the same.
inline QString Difference(const TBooks& expected, const TBooks& found)
{
    QString text;
    std::set<QString> names;
    for (const TBooks* books : {&expected, &found})
        for (const auto& [name, lines] : *books)
            names.insert(name);
    const auto linesOf = [](const TBooks& books, const QString& name) {
        const auto lines = books.find(name);
        return lines == books.end() ? QStringList() : lines->second;
    };
    for (const QString& name : names) {
        // Each found line strikes out one equal line, so duplicates count: of two expected lines
        // and one found, one stays in gone.
        QStringList gone = linesOf(expected, name), added;
        for (const QString& line : linesOf(found, name))
            if (!gone.removeOne(line))
                added += line;
        // Pairs go by position only; where one list is shorter, value(i) gives an empty text.
        // 'borc 10, sira 1' expected and 'borc 12, sira 1' found is told as 'borc 12' instead of
        // 'borc 10'.
        for (qsizetype i = 0; i < std::max(gone.size(), added.size()); i++) {  // two lines by what they differ in
            QStringList before = gone.value(i).split(", "), after = added.value(i).split(", ");
            if (i < gone.size() && i < added.size())
                for (const QString& part : gone[i].split(", "))
                    if (after.removeOne(part))
                        before.removeOne(part);
            text += "    " + name + ": '" + after.join(", ") + "' instead of '" + before.join(", ") + "'\n";
        }
    }
    return text;
}
