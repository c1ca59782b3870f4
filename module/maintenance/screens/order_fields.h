// Codes in the fields of the order screen, and the keys that records have for them.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/edits.h"
#include "platform/ui/controls/date.h"

struct TBakimKodu {
    const char *table, *code, *name;
};
inline constexpr TBakimKodu kMachines{"mrpmakine", "demir_kodu", "demir_ismi"},
    kResources{"uretkaynak", "kaynak_kodu", "kaynak_ismi"}, kWorkers{"mrpisci", "sicilno", "isim"},
    kTemplates{"bkmsb", "bkmkodu", "aciklama"}, kStates{"bkmdurum", "drmkodu", "aciklama"},
    kWorks{"bkmtip", "tipkodu", "aciklama"}, kFailures{"uakarizasabit", "arizakodu", "aciklama"},
    kStocks{"stsabit", "stok_kodu", "stok_adi"};

// Codes may be typed in small letters.
inline CachedRows CardOfCode(const TBakimKodu& of, const char* column, const QString& typed)
{
    const QString code = typed.trimmed();
    return CachedRows(Database().run(Sql("select %1 deger from %2 where %3 in (%4, %5) order by %3 <> %4 limit 1",
        SqlPiece{column}, SqlPiece{of.table}, SqlPiece{of.code}, code, code.toUpper())
                                         .toStdString()));
}

// 0: no code; -1: there is no such card, which the engine refuses by name.
inline int KeyOfCode(const TBakimKodu& of, const QString& code)
{
    if (code.trimmed().isEmpty())
        return 0;
    const CachedRows card = CardOfCode(of, "inckeyno", code);
    return card.Found() ? card.Integer("DEGER") : -1;
}

// As its card has it; empty: there is none.
inline QString StoredCode(const TBakimKodu& of, const QString& code)
{
    return CardOfCode(of, of.code, code).Text("DEGER");
}

inline QString CodeOfKey(const TBakimKodu& of, int key)
{
    return key <= 0
        ? QString()
        : CachedRows(
            Database().run(Sql("select %1 kod from %2 where inckeyno = %3", SqlPiece{of.code}, SqlPiece{of.table}, key)
                               .toStdString()))
              .Text("KOD");
}

inline QString NameOfCode(const TBakimKodu& of, const QString& code)
{
    return CardOfCode(of, of.name, code).Text("DEGER");
}

inline void ShowStoredCode(TKorEdit& field, const TBakimKodu& of)
{
    if (const QString code = StoredCode(of, field.Text()); !code.isEmpty())
        field.SetText(code);
}

inline QDateTime MomentIn(const TDateTimePicker& field) { return field.Checked() ? field.DateTime() : QDateTime(); }

// The fields show no seconds.
inline qint64 MinuteOf(const QDateTime& moment) { return moment.isValid() ? moment.toSecsSinceEpoch() / 60 : 0; }

inline void ShowMoment(TDateTimePicker& field, const QDateTime& moment)
{
    field.SetDateTime(moment.isValid() ? moment : QDateTime::currentDateTime());
    field.SetChecked(moment.isValid());
}

// Line numbers stand in order as texts: they are stored with zeros in front, and shown without.
inline QString StoredLineNo(const QString& shown)
{
    return shown.trimmed().isEmpty() ? QString() : shown.trimmed().rightJustified(15, '0');
}
inline QString ShownLineNo(const QString& stored)
{
    qsizetype zeros = 0;
    while (zeros + 1 < stored.size() && stored[zeros] == '0')
        zeros++;
    return stored.mid(zeros);
}

template <class T> QString NextLineNo(const std::vector<T>& lines)
{
    int last = 0;
    for (const T& line : lines)
        last = std::max(last, line.FSiraNo.toInt());
    return QString::number(last + 1);
}
