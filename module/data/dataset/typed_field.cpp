/*
 * Remembers who wrote the value of a column, by way of the writer mark of a TXField. Type marks it
 * UserJustNow, TakeTyped turns that into User and so answers yes once, and IsTyped accepts both. A
 * field of another class has no mark: it is simply set, and both questions give false.
 */
#include "module/data/dataset/typed_field.h"
#include "module/data/dataset/rows.h"

static void Write(TField& field, const QVariant& value, TWriter writer)
{
    auto* own = dynamic_cast<TXField*>(&field);
    own ? own->Write(value, writer) : field.Set(value);
}

static TWriter* WriterOf(const TField& field)  // null: no row is being edited
{
    const auto* own = dynamic_cast<const TXField*>(&field);
    return own ? own->Writer() : nullptr;
}

void Type(TField& field, const QVariant& value) { Write(field, value, TWriter::UserJustNow); }

void Restate(TField& field, const QVariant& value)
{
    // Has to be read before Write, which is handed the mark anew.
    const TWriter* writer = WriterOf(field);
    Write(field, value, writer ? *writer : TWriter::Program);
}

bool IsTyped(const TField& field)
{
    const TWriter* writer = WriterOf(field);
    return writer && *writer != TWriter::Program;
}

bool TakeTyped(TField& field)
{
    TWriter* writer = WriterOf(field);
    if (!writer || *writer != TWriter::UserJustNow)
        return false;
    *writer = TWriter::User;
    return true;
}
