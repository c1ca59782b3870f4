/*
 * Reads and replaces the check note on the header rows of chosen e-documents; the kind picks the
 * table and its column. Reading and writing are separate steps, so the rows may change in between,
 * and the write therefore counts what it reached.
 */
#include "module/edoc/engine/documents/checked_marks.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"

static QString KeysOf(const TCokluSecimler& documents)
{
    std::vector<int> keys;
    for (const TCokluSecim& document : documents)
        keys.push_back(document.fIncKeyNo);
    return KeyList(keys);
}

QString CheckNoteOf(const TCokluSecimler& documents, TCheckedKind kind)
{
    const CachedRows notes = edoc::Read(
        (kind == TCheckedKind::Archive ? "select coalesce(yedek10, '') note from tblearsiv where inckeyno in "
                                       : "select coalesce(s_yedek2, '') note from tblefatmas where inckeyno in ")
        + KeysOf(documents) + " order by inckeyno");
    // Only emptiness is compared with the first row: two different notes pass, a note beside an
    // empty one does not.
    for (int row = 1; row < notes.RowCount(); ++row)
        if (notes.Text("note", row).isEmpty() != notes.Text("note").isEmpty())
            RaiseWarning(Msg(3974, "Checked and unchecked documents cannot be marked together."));
    return notes.Text("note");
}

void WriteCheckNote(const TCokluSecimler& documents, TCheckedKind kind, const QString& note)
{
    edoc::Atomically([&] {
        const int marked = edoc::Run(
            (kind == TCheckedKind::Archive ? "update tblearsiv set yedek10 = $1 where inckeyno in "
                                           : "update tblefatmas set s_yedek2 = $1 where inckeyno in ")
                + KeysOf(documents),
            {note});
        // Raised inside Atomically, so that no part of the choice stays marked. A key given twice
        // would also end here, as it updates one row but counts as two.
        if (size_t(marked) < documents.size())  // their rows were made anew while the note was written
            RaiseWarning(Msg(31511, "This cannot be done any more: the e-document has changed."));
    });
}
