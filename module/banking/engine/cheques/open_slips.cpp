// Received slips that accounts and ledger do not have yet, or not as they are now: the main window names them.
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/open_work.h"
#include "module/ui/links/link_actions.h"

// A slip that was completed without its postings has a day for the average due date, and nobody is to complete it.
static QString OpenSlipsOf(int mdl)
{
    return Sql("Select %2 MODULNO, B.BORDRONO, P.* From TBLBORDROMAS B, Lateral (Select Max(SC_NO) SC_NO,"
               " Max(SC_VERENK) VEREN, Sum(TUTAR) TUTAR From TBL%3 Where SUBE_KODU = B.SUBE_KODU"
               " And SC_ALB_NO = B.BORDRONO And GIRILDIGIYER = %4"
               " Having Bool_Or(YEDEK6 = 'E') Or Count(YEDEK10) = 0 And Count(*) > 0) P"
               " Where B.SUBE_KODU = %1 And B.MODULNO = %2 And B.BORDROTIP = 2 And B.BORDROTAMAMLANDI = 'H'",
        NeededSession().Branch(), mdl, SqlPiece{CekSenetTabloAdi(mdl)}, EnteredOnSlip);
}

static std::vector<TOpenWork> OpenSlips()
{
    constexpr int most = 100;
    std::vector<TOpenWork> slips;
    TXQuery q;
    for (q.RecSQL(Sql("Select B.*, C.CARI_ISIM From (%1 Union All %2) B Left Join CASABIT C On C.CARI_KOD = B.VEREN"
                      " Order By B.BORDRONO Desc Limit %3",
             SqlPiece{OpenSlipsOf(mdMusteriCek)}, SqlPiece{OpenSlipsOf(mdMusteriSenet)}, most));
         !q.Eof(); q.Next()) {
        const auto text = [&](const char* field) { return q.FieldByName(field).AsString(); };
        const bool cheques = q.FieldByName("MODULNO").AsInteger() == mdMusteriCek;
        slips.push_back({.Number = text("BORDRONO"),
            .Customer = (text("VEREN") + ' ' + text("CARI_ISIM")).trimmed(),
            .Amount = FormatNDSValue(q.FieldByName("TUTAR").AsFloat(), 2),
            .Link = TKorFormlinkFactory::GetKorLink(cheques ? ActMcekAlindi : ActMsenAlindi, {text("SC_NO")})});
    }
    return slips;
}
static const TOpenWorkSource openSlips(OpenSlips);
