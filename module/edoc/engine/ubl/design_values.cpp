/*
 * Holds the values that a print design gives and asks the design library for them.
 * AskDesignLibrary finds the library's export, passes on the number of the design, calls the
 * export and has the TDesignValues constructor parse the text it filled. The values stand in a
 * list in their order of arrival, beside an index that finds the first one of each key; Add keeps
 * the two in step. The functions for typed texts turn them into dates and numbers, and a text that
 * cannot be read ends in a warning, except in ParseDesignDateTime, which answers nothing.
 */
#include "module/edoc/engine/ubl/design_values.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/one_run.h"
#include "module/invoice/document/header_record.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/ui/designs/design_library.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include <QDir>

// Packs the key as tag (16 bits), level (8), group (16) and line (24), from the top down. Line -1
// becomes 0xFFFFFF, so tag 1004, level 1, line -1, group 0 gives 0x03EC010000FFFFFF. Parts that
// are wider lose their upper bits.
static quint64 DesignValueKey(int tag, int level, int line, int group)
{
    return quint64(quint16(tag)) << 48 | quint64(quint8(level)) << 40 | quint64(quint16(group)) << 24
        | (quint32(line) & 0xFFFFFF);
}

static bool InTempFolder(const QString& file)
{
    return QDir::cleanPath(file).startsWith(AddTrailingBackslash(QDir::cleanPath(GetTempFolder())));
}

TDesignValues::TDesignValues(const QString& text)
{
    for (const QStringView row : QStringView(text).split('\n')) {
        // The first '$' ends the key, so a value may hold more of them. Rows without one are
        // passed over.
        const qsizetype sign = row.indexOf('$');
        if (sign < 0)
            continue;
        const QList<QStringView> key = row.left(sign).split('#');
        // The parts are tag, line, level and group. A '#' before the '$' leaves an empty fifth
        // part, which is not read.
        if (key.size() < 4)
            RaiseWarning(Msg(31150, "A value of the design has no complete key:") + ' ' + row.toString());
        const QStringView tag = key[0].trimmed();
        const QString value = row.mid(sign + 1).trimmed().toString();
        // The two named settings need a full key as well, but only their value counts. The first
        // style sheet that is not empty wins; for the other the first one wins, even an empty one.
        if (tag.compare(u"XSLTPath", Qt::CaseInsensitive) == 0)
            styleSheet = styleSheet.isEmpty() ? value : styleSheet;
        else if (tag.compare(u"BILESENBAS", Qt::CaseInsensitive) == 0)
            packageComponents = packageComponents.value_or(value);
        else
            Add({tag.toInt(), key[1].toInt(), key[2].toInt(), key[3].toInt(), value});
    }
    // The pointer holds nothing, yet its deleter runs when the last copy of these values goes. The
    // file therefore outlasts every copy that may still name it.
    if (InTempFolder(styleSheet))
        temporaryFile = std::shared_ptr<void>(nullptr, [file = styleSheet](void*) { QFile::remove(file); });
}

void TDesignValues::Add(TDizaynValue value)
{
    const quint64 key = DesignValueKey(value.Tag, value.Level, value.Line, value.Group);
    // The size before the push is the place the value is about to get. A repeated key stays in the
    // list, where All and Groups see it, but lookups go on finding the first.
    if (!places.contains(key))
        places.insert(key, values.size());
    values.push_back(std::move(value));
}

void TDesignValues::KeepLines(const std::vector<int>& kept)
{
    // Add fills list and index anew, so both have to start empty; the old places would point at
    // the wrong values.
    places.clear();
    for (TDizaynValue& value : std::exchange(values, {})) {
        const auto place = std::ranges::find(kept, value.Line);
        if (value.Line >= 0 && place == kept.end())
            continue;
        if (value.Line >= 0)
            value.Line = int(place - kept.begin());
        Add(std::move(value));
    }
}

QString TDesignValues::GetCachedSetting(int tag, int level, int line, int group) const
{
    const auto found = places.constFind(DesignValueKey(tag, level, line, group));
    return found == places.constEnd() ? QString() : values[*found].Value;
}

QString TDesignValues::HeaderOr(int tag, const QString& own) const
{
    const QString given = Header(tag);
    return given.isEmpty() ? own : given;
}

QString TDesignValues::LineOr(int tag, int line, const QString& own) const
{
    const QString given = Line(tag, line);
    return given.isEmpty() ? own : given;
}

QList<int> TDesignValues::Groups(std::initializer_list<int> tags) const
{
    QList<int> groups;
    for (const TDizaynValue& value : values)
        if (std::ranges::count(tags, value.Tag) && !groups.contains(value.Group))
            groups += value.Group;
    return groups;
}

bool TDesignValues::PrintPackageComponents() const
{
    if (!packageComponents || packageComponents->compare(u"False", Qt::CaseInsensitive) == 0)
        return false;
    if (packageComponents->compare(u"True", Qt::CaseInsensitive) == 0)
        return true;
    bool isNumber = false;
    const int number = packageComponents->toInt(&isNumber);
    // An empty text is no number either, so a setting that was given without a value raises here.
    if (!isNumber)
        RaiseWarning(QString("'%1' is not a valid boolean value").arg(*packageComponents));
    return number != 0;
}

QString TDesignValues::GetXsltPath(TEBelge kind) const
{
    if (!styleSheet.isEmpty())
        return styleSheet;
    switch (kind) {
    case ebEArsiv: return "arsiv.xslt";
    case ebEIrsaliye: return "irsaliye.xslt";
    case ebEMustahsil: return "mustahsil.xslt";
    default: return "general.xslt";
    }
}

// Texts that people typed

QDateTime DesignDate(const QString& text)
{
    // Blank text is refused before ParseDate can give it a meaning of its own.
    const std::optional<QDateTime> date = text.trimmed().isEmpty() ? std::nullopt : ParseDate(text);
    if (!date || !date->isValid())
        RaiseWarning(QString("'%1' is not a valid date").arg(text));
    return *date;
}

std::optional<QDateTime> ParseDesignDateTime(const QString& text)
{
    QStringList words = text.split(' ', Qt::SkipEmptyParts);
    if (words.isEmpty() || words.size() > 2)
        return {};
    QTime time(0, 0);
    // A time has to be the last word. "14:30" alone means today at 14:30, and a date alone means
    // midnight.
    if (words.last().contains(':')) {
        const QString typed = words.takeLast();
        time = QTime::fromString(typed, typed.count(':') == 1 ? "H:m" : "H:m:s");
    }
    const std::optional<QDateTime> date = words.isEmpty() ? Today() : ParseDate(words.join(' '));
    return date && date->isValid() && time.isValid() ? std::optional(QDateTime(date->date(), time)) : std::nullopt;
}

QDateTime DesignDateTime(const QString& text)
{
    const std::optional<QDateTime> moment = ParseDesignDateTime(text);
    if (!moment)
        RaiseWarning(QString("'%1' is not a valid date and time").arg(text));
    return *moment;
}

double DesignNumber(const QString& text)
{
    if (text.trimmed().isEmpty() || !IsFloatText(text))
        RaiseWarning(QString("'%1' is not a valid floating point value").arg(text));
    return TextToFloat(text);
}

// The design library

TEDocDesignType DesignTypeOf(bool isEArsiv, bool isEArsivInternet, bool isWaybill)
{
    if (isEArsiv)
        return isEArsivInternet ? edtArchiveInternet : edtArchive;
    return isWaybill ? edtWaybill : edtInvoice;
}

static constexpr int kNoDesign = -2;

template <class Routine> static TDesignValues AskDesignLibrary(const char* name, int designNo, const auto& call)
{
    Routine* const routine = designNo == kNoDesign ? nullptr : GetModuleDLLProc<Routine>(kDesignLibrary, name);
    if (!routine)
        return {};
    // The routine takes no number itself, so the choice has to reach the library before the call.
    // With -1 nothing is passed on.
    if (const auto choose = GetModuleDLLProc<void(int)>(kDesignLibrary, "GlobalDizaynNumarasiAktar");
        choose && designNo != -1)
        choose(designNo);
    QString text;
    try {
        call(routine, text);
    } catch (const std::exception&) {
        HandleGenelDLLException(kDesignLibrary);
    }
    return TDesignValues(text);
}

TDesignValues GetDesignFieldValues(const char* routine, int type, const TDesignData& data, const TDesignChoice& choice)
{
    // Takes the part after the last semicolon: "12;x;Blue" gives "Blue", and a name without
    // semicolons stays whole.
    const QString name = choice.Name.section(';', -1);
    return AskDesignLibrary<TGetDizaynSahaValues>(routine, choice.Number,
        [&](auto* ask, QString& text) { ask(NeededSession(), type, data, choice.OfCustomer, name, text); });
}

TDesignData EDocDesignDataOf(const TGnlFat& document)
{
    const TCariMas& customer = document.Ust.Cari;
    const auto card = ReadOnce(Bind("Select EMAIL From CASABIT Where CARI_KOD = %1", customer.Kod));
    TDesignData data = DesignDataOf(document);
    data.Values.insert(data.Values.end(),
        {{"Cari.EPosta", card->Text("EMAIL")}, {"Cari.Faks", customer.Fax},
            {"Cari.Kamu", DesignFlag(customer.MuhasebatCari)}});
    return data;
}

TDesignValues GetDesignFieldValues(const TGnlFat& document, TEDocDesignType type, const TDesignChoice& choice)
{
    // AskDesignLibrary would stop at this number too, but only after the data had been gathered
    // and the customer's card read.
    if (choice.Number == kNoDesign)
        return {};
    static const std::map<TEDocDesignType, const char*> routines{{edtInvoice, "GetDizaynSahaValuesEFatraXML"},
        {edtArchive, "GetDizaynSahaValuesEArsivXML"}, {edtArchiveInternet, "GetDizaynSahaValuesEArsivInternetXML"},
        {edtWaybill, "GetDizaynSahaValuesEIrsaliyeXML"}};
    // The map knows four families; at() throws for another one, such as edtProducerReceipt.
    return GetDesignFieldValues(routines.at(type), type, EDocDesignDataOf(document), choice);
}

TDesignValues GetApiDesignFieldValues(const TDesignData& data, TEDocDesignType type, int designNo)
{
    // Both archive families share the export of the invoice here.
    const char* const routine =
        type == edtWaybill ? "GetDizaynSahaValuesEIrsApiXML" : "GetDizaynSahaValuesEFatraApiXML";
    return AskDesignLibrary<TGetDizaynSahaValuesApi>(
        routine, designNo, [&](auto* ask, QString& text) { ask(NeededSession(), type, data, text); });
}
