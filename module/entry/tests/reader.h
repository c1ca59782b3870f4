// Somebody who opens a stored record and presses Enter from field to field, without typing a thing.
#pragma once
#include "module/invoice/posting/tests/sample_document.h"
#include "module/core/format/numbers.h"
#include "platform/base/check.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QJsonDocument>
#include <QJsonObject>
#include <QMap>

// What tables hold, without who wrote it when, and the counters of saves.
class TStoredRows {
public:
    explicit TStoredRows(const QStringList& names)
    {
        for (const QString& name : names) {
            QStringList& texts = tables[name];
            // the ledger takes its lines back and writes them anew
            const std::string ofLedger = name == "tblmuhagec" ? ", 'kayittipi', 'sira', 'modulchoice'" : "";
            // The minus takes the listed keys out of the JSON, and a key that a table lacks does
            // no harm. LiveRows has to supply the from clause with t as the name of the table.
            const auto rows = NeededSession().Connection().run(
                "select (to_jsonb(t) - array['surum', 'inc_key_number', 'kayittarihi', 'kayityapankul',"
                " 'duzeltmetarihi', 'duzeltmeyapankul'"
                + ofLedger + "])::text" + LiveRows(name.toStdString()));
            for (size_t i = 0; i < rows->rows(); i++)
                texts += QString::fromUtf8(*rows->text(i, 0));
            // Sorting makes the order of the select irrelevant and lets Expect pair changed rows
            // by position.
            texts.sort();
        }
    }
    void Expect(const QString& where) const  // as it is now
    {
        // Reads the same tables again through the session in force, so the caller needs one here
        // too.
        const TStoredRows now(tables.keys());
        for (const auto& [name, texts] : tables.asKeyValueRange()) {
            // Equal rows cancel one for one, so duplicates are counted: two alike before and one
            // now leave one in gone. An updated row remains once on each side.
            QStringList gone = texts, come = now.tables[name];
            for (const QString& text : texts)
                if (come.removeOne(text))
                    gone.removeOne(text);
            if (gone.size() != come.size())
                Tell(where, QString("%1 has %2 new rows, %3 went").arg(name).arg(come.size()).arg(gone.size()));
            // Pairs the leftovers in sorted order as far as the shorter list reaches. With 3 gone
            // and 1 come, the counts are told and one pair is compared column by column.
            for (qsizetype i = 0; i < std::min(gone.size(), come.size()); i++)
                TellDifferences(where + ": " + name, gone[i], come[i]);
        }
    }
private:
    static void Tell(const QString& where, const QString& what)
    {
        std::printf("%s: %s\n", qPrintable(where), qPrintable(what));
        failures++;
    }
    static void TellDifferences(const QString& where, const QString& before, const QString& now)
    {
        const QJsonObject was = QJsonDocument::fromJson(before.toUtf8()).object(),
                          is = QJsonDocument::fromJson(now.toUtf8()).object();
        for (const QString& column : was.keys())
            if (was[column] != is[column])
                Tell(where,
                    column + " was " + was[column].toVariant().toString() + ", is "
                        + is[column].toVariant().toString());
    }
    QMap<QString, QStringList> tables;
};

// Keeps a reference to the form, which must therefore outlive the reader.
struct TReader {
    TForm& form;
    // Empty when no control has the focus.
    QString At() const { return form.ActiveControl() ? form.ActiveControl()->Name() : QString(); }
    void Press(uint16_t key, unsigned shift = 0) const
    {
        form.Guard([&] { form.Key(key, shift); });
        // Empties the message queue, so that whatever the key set off is done before anybody looks
        // at the form.
        while (ProcessMessages()) {
        }
    }
    void Next() const { Press(dynamic_cast<TButton*>(form.ActiveControl()) ? VK_TAB : VK_RETURN); }  // Enter presses it
    // Presses nothing if the focus is already on the wanted control. The limit of 80 steps ends a
    // walk that circles without reaching it, and the result is then false.
    bool Through(const char* last) const
    {
        for (int i = 0; i < 80 && At() != last; i++)
            Next();
        return At() == last;
    }
    // Numbers by their value: their text changes with the focus.
    QMap<QString, QString> Shown() const
    {
        QMap<QString, QString> texts;
        // Looks at the form's own components without descending into theirs; the names serve as
        // keys.
        for (int i = 0; i < form.ComponentCount(); i++)
            if (const auto* field = dynamic_cast<TTextControl*>(form.Components(i)); field && field->Showing()) {
                const QString text = field->Text().trimmed();
                texts[field->Name()] = IsFloatText(text) ? FormatAmount(ParseAmount(text)) : text;
            }
        return texts;
    }
    void ExpectShown(const QString& where, const QMap<QString, QString>& before) const
    {
        const QMap<QString, QString> now = Shown();
        // A field that no longer shows falls back on its old text and so counts as unchanged.
        // Fields that have appeared since are not compared.
        for (const auto& [field, text] : before.asKeyValueRange())
            if (now.value(field, text) != text)
                std::printf("%s: %s showed \"%s\", now \"%s\"\n", qPrintable(where), qPrintable(field),
                    qPrintable(text), qPrintable(now.value(field))),
                    failures++;
    }
};
