/*
 * Turns the numbers stored in the database into maintenance kinds and states, and these into words
 * for the user. Reading goes through KnownKind, which replaces an unknown number by a fallback, so
 * the texts further down only meet declared values from there.
 */
#include "module/maintenance/rules/kinds.h"
#include "module/core/messages/catalogue.h"

// Relies on enumerators that run from 0 without gaps, with last as the highest. An enumerator
// added at the end must be named in the matching function below, or it reads as the fallback.
template <class T> static T KnownKind(int code, T last, T otherwise)
{
    // Checked as int, before the cast: the enums are one byte wide, and 256 would otherwise turn
    // into 0.
    return code >= 0 && code <= int(last) ? T(code) : otherwise;
}

TMakineBakimRefTip RefTipOf(int code) { return KnownKind(code, mbrtOtonomBakim, mbrtNone); }
TMakTip MakTipOf(int code) { return KnownKind(code, mtKaynak, mtMakine); }
// The fallback is 1 and not 0, so a stray 7 reads as not begun rather than as closed.
TBakimEmriDurumu BakimEmriDurumuOf(int code) { return KnownKind(code, bedrmDevamEdiyor, bedrmIlkEmir); }
TBakimEmriKategorisi BakimEmriKategorisiOf(int code) { return KnownKind(code, bekIyilestirme, bekDuzelticiOnleyici); }
TBakimEmriIslemDurumu IslemDurumuOf(int code) { return KnownKind(code, idKapali, idAcik); }
TBakimEmriIslemStoguHareketTipi HareketTipiOf(int code) { return KnownKind(code, shtStokCikisi, shtBilgi); }

QString BakimEmriDurumuMetni(TBakimEmriDurumu state)
{
    switch (state) {
    case bedrmKapandi: return Msg(43, 73, "Closed");
    case bedrmDevamEdiyor: return Msg(43, 72, "In progress");
    default: return Msg(43, 71, "Not begun");
    }
}

// HasKey in lookups.cpp puts this name into its SQL as it stands, so it has to remain a plain
// table name.
const char* MakineTablosu(TMakTip kind) { return kind == mtKaynak ? "URETKAYNAK" : "MRPMAKINE"; }

QString BakimEmriKategorisiMetni(TBakimEmriKategorisi category)
{
    switch (category) {
    case bekAriza: return Msg(43, 426, "Failure");
    case bekOnleyici: return Msg(43, 427, "Preventive");
    case bekIyilestirme: return Msg(43, 428, "Improvement");
    default: return Msg(43, 425, "Corrective and preventive");
    }
}

QString IslemDurumuMetni(TBakimEmriIslemDurumu state)
{
    return state == idKapali ? Msg(43, 73, "Closed") : Msg(41012, "Open");
}

QString HareketTipiMetni(TBakimEmriIslemStoguHareketTipi kind)
{
    switch (kind) {
    case shtHizmetKaydi: return Msg(41013, "Requested for purchase");
    case shtUretimSarf: return Msg(41014, "Consumed in production");
    case shtStokCikisi: return Msg(41015, "Issued from the warehouse");
    default: return Msg(41016, "For information");
    }
}
