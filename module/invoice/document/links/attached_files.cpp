/*
 * Keeps the rows of tblevrak with the document, or the line, that they belong to when it is
 * deleted, archived, purged, copied or brought back. FilesGone, ArchiveFiles and PurgeFiles only
 * build statements and hand them back; the two Take functions run theirs at once. Archived rows
 * differ from live ones in the sign of their group and the front of their code, so the way back
 * has to build the same codes as ArchiveFiles did.
 */
#include "module/invoice/document/links/attached_files.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"

int FileGroup(TAltFat kind) { return IsOrder(kind) ? 12 : IsRequestOrOffer(kind) ? 13 : 11; }

// The statement ends with "where", and may name %2, the code of the document.
static db::Bound OfDocument(const QString& statement, const TUstBilgiler& u, const auto&... values)
{
    // The underscore ends the document's code, so that the lines of A1 are found without those of
    // A12. Values of the caller count from %4 on.
    return Bind(statement + "((tablotipi=%1 and kod=%2) or (tablotipi=%3 and starts_with(kod, %2||'_')))",
        FileGroup(u.FtIrSip), BelgeEvrakKodu(u), KalemEvrakTipi(u.FtIrSip), values...);
}

db::Bound FilesGone(const TUstBilgiler& document) { return OfDocument("delete from tblevrak where ", document); }

// In the archive the group is below 0, and the key of the archived text takes the place of the document's code.
db::Bound ArchiveFiles(const TUstBilgiler& document, int archived)
{
    // With the archive row 57, the code X becomes "57:" and X_12 becomes "57:_12": the row of the
    // line survives and can be matched again later.
    return OfDocument("update tblevrak set tablotipi=-tablotipi, kod=%4||substr(kod, length(%2)+1) where ", document,
        QString::number(archived) + ':');
}

db::Bound PurgeFiles()
{
    // The cast fails on a code that does not begin with a number, so every row with a negative
    // group needs the form that ArchiveFiles gives it.
    return Bind("delete from tblevrak where tablotipi<0 and not exists"
                " (select from tblsilinenkayitlar where inckeyno=split_part(kod, ':', 1)::int)");
}

static QString RowsBeforeAndNow(const TGnlFat& document)
{
    QStringList rows;
    // Both rows must be known, so the lines have to be stored before their files can follow them.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->KalemDetay.REFINCKEYNO > 0 && line->IncKeyNo > 0)
            rows += QString("(%1,%2)").arg(line->KalemDetay.REFINCKEYNO).arg(line->IncKeyNo);
    // A VALUES list may not be empty; the pair (0,0) keeps the statement valid when no line has a
    // predecessor.
    return rows.isEmpty() ? "(0,0)" : rows.join(',');
}

void TakeFilesOfLines(const TGnlFat& copy, const TUstBilgiler& source)
{
    const SqlPiece columns{"EVRAKTIPI,DOSYAADI,ACIKLAMA,KAYITTAR,KULID,BILGIBOYUT,EVRAKGUID,BILGI"};
    // A source line that went into two lines of the copy has two pairs here, and its files are
    // inserted once for each.
    Database().run(
        Bind("insert into tblevrak (tablotipi,kod,%1) select %2,%3||line.now,%1 from tblevrak join (values %4)"
             " line (before,now) on tablotipi=%5 and kod=%6||line.before",
            columns, KalemEvrakTipi(copy.Ust.FtIrSip), BelgeEvrakKodu(copy.Ust) + '_', SqlPiece{RowsBeforeAndNow(copy)},
            KalemEvrakTipi(source.FtIrSip), BelgeEvrakKodu(source) + '_'));
}

void TakeArchivedFiles(const TGnlFat& restored, int archived)
{
    const QString waiting = QString::number(archived) + ':', code = BelgeEvrakKodu(restored.Ust);
    Database().run(
        Bind("update tblevrak set tablotipi=-tablotipi, kod=%1 where tablotipi<0 and kod=%2", code, waiting));
    // Files of a line without a pair keep their negative group, and PurgeFiles removes them once
    // the archived text is gone.
    Database().run(Bind("update tblevrak set tablotipi=-tablotipi, kod=%1||line.now from (values %2) line (before,now)"
                        " where tablotipi<0 and kod=%3||line.before",
        code + '_', SqlPiece{RowsBeforeAndNow(restored)}, waiting + '_'));
}
