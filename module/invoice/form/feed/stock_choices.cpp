// Further ways to the stock of a line: the customer's own codes, similar names, and lists of the installation's own.
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/ui/framework/neighbours.h"
#include "platform/system/suite_libraries.h"
#include <QScopeGuard>

// It stands in the field as if typed: leaving the field takes it.
static void TypeCode(TGnlFatFrm& form, const QString& code)
{
    // The whole content is selected first, so the pasted code replaces what was typed there
    // instead of joining it.
    form.Kod->SelectAll();
    form.Kod->InsertText(code, TInsert::Pasted);
}

static void PickStock(TGnlFatFrm& form, const TPickerRequest& request)
{
    const auto chosen = ShowTablePicker(request);
    if (!chosen)
        return;
    // The field needs the focus before the code goes in, since it is the leaving of the field that
    // takes the code. A cancelled picker has returned above and leaves the field as it was.
    FocusAndSelect(form.Kod, true);
    TypeCode(form, (*chosen)["STOK_KODU"]);
}

static void PickCustomersStock(TMenuContext& d)
{
    // Offers the rows of this customer that name a stock and have begun by the date of the
    // document; a row without a start date counts as begun.
    PickStock(d.form,
        {.table = "CARISTOK",
            .columns = {{"CARISTOK_KODU", "Müşteri Stok Kodu"}, {"CARISTOKISMI", "Stok İsmi"}, {"STOK_KODU", "#500"}},
            .restriction = {"CARI_KOD = $1 AND STOK_KODU IS NOT NULL AND "
                    + Sql("(BASTAR IS NULL OR BASTAR <= %1)", d.header.Tarih),
                {QString(d.header.Cari.Kod)}},
            .caption = Msg(22603, "Stocks of the customer")});
}

static void PickByName(TMenuContext& d, const QString& name, const QString& caption)
{
    // The comparison is as long as the start itself: a name of 4 letters is compared with
    // LEFT(STOK_ADI, 4), a longer one with its first 8.
    const QString start = name.left(8);
    PickStock(d.form,
        {.table = "STSABIT",
            .columns = {{"STOK_KODU", "Stok Kodu"}, {"STOK_ADI", "STOK ADI"}},
            .restriction = {QString("LEFT(STOK_ADI, %1) = $1").arg(start.size()), {start}},
            .caption = caption});
}

static const TFormActions stockChoiceActions{{"CariStokReh", PickCustomersStock},
    {"stokrehberi", [](TMenuContext& d) { PickByName(d, d.Stock(), Msg(498, "Stock picker")); }},
    {"ustkalemstokrehberi", [](TMenuContext& d) {
         PickByName(d, d.document.FGnlKalemler.SonKalem()->MALADI, Msg(1881, "Stocks named as the last line"));
     }}};

// ---- Ctrl and a digit in the stock field

static thread_local QString ownLookupValues;  // lines of "column=value"

// The list answers with a code, or hands several values to the routine that it was given.
static QString CallOwnLookup(int digit, QString& values)
{
    const auto setEvent = GetModuleDLLProc<void(void (*)(const QString&))>(OwnLibrary, "SetEvent");
    const auto resetEvent = GetModuleDLLProc<void()>(OwnLibrary, "ResetEvent");
    // What an earlier list handed over must not be taken for the answer of this one.
    ownLookupValues.clear();
    // The guard also runs when the list throws, so ResetEvent follows on each way out.
    const auto reset = qScopeGuard([&] {
        if (resetEvent)
            resetEvent();
    });
    // The library takes a plain function pointer, so the lambda can capture nothing and leaves the
    // values in the thread's own variable.
    if (setEvent)
        setEvent([](const QString& handed) { ownLookupValues = handed; });
    const QString code = OzelRehber(digit);
    values = ownLookupValues.trimmed();
    return code;
}

void TLineFeed::TakeOwnLookup(int digit)
{
    QString handed;
    // A read-only stock field opens no list: both answers stay empty and nothing changes.
    const QString code = form.Kod->ReadOnly() ? QString() : CallOwnLookup(digit, handed);
    if (handed.isEmpty()) {
        if (!code.isEmpty())
            TypeCode(form, code);
        return;
    }
    QMap<QString, QString> values;
    // Only the first "=" parts column from value: "ACIK=a=b" gives ACIK the value "a=b". A column
    // named twice keeps its last value.
    for (const QString& line : handed.split('\n'))
        values[line.section('=', 0, 0).trimmed().toUpper()] = line.section('=', 1).trimmed();
    if (!values.contains("STOK_KODU"))
        RaiseWarning("Çoklu değer dönmek üzere tanımlanan özel rehberde STOK_KODU alanı tanımlı olmalıdır.");
    // The stock goes in first, and the other values follow only if it was accepted. take() also
    // removes it from the map, so the loop below does not set it again.
    if (!TypeStock(values.take("STOK_KODU")))
        return;
    for (const auto& [column, value] : values.asKeyValueRange())
        if (TField* field = form.KalemQ->FindField(column))
            field->Set(value);
}
