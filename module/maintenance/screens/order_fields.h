// Codes in the fields of the order screen, and the keys that records have for them.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/ui/controls/date.h"

struct TBakimKodu {
    const char *table, *code, *name;
};
inline constexpr TBakimKodu kMachines{"mrpmakine", "demir_kodu", "demir_ismi"},
    kResources{"uretkaynak", "kaynak_kodu", "kaynak_ismi"}, kWorkers{"mrpisci", "sicilno", "isim"},
    kTemplates{"bkmsb", "bkmkodu", "aciklama"}, kStates{"bkmdurum", "drmkodu", "aciklama"},
    kWorks{"bkmtip", "tipkodu", "aciklama"}, kFailures{"uakarizasabit", "arizakodu", "aciklama"};

// 0: no code; -1: there is no such card, which the engine refuses by name.
inline int KeyOfCode(const TBakimKodu& of, const QString& code)
{
    if (code.trimmed().isEmpty())
        return 0;
    const CachedRows row(Database().run(
        Sql("select min(inckeyno) anahtar from %1 where %2 = %3", SqlPiece{of.table}, SqlPiece{of.code}, code.trimmed())
            .toStdString()));
    return row.IsNull("ANAHTAR") ? -1 : row.Integer("ANAHTAR");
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
    return CachedRows(Database().run(Sql("select %1 ad from %2 where %3 = %4 limit 1", SqlPiece{of.name},
                          SqlPiece{of.table}, SqlPiece{of.code}, code.trimmed())
                                         .toStdString()))
        .Text("AD");
}

inline QDateTime MomentIn(const TDateTimePicker& field) { return field.Checked() ? field.DateTime() : QDateTime(); }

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
