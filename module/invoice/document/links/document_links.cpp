/*
 * Answers whether other records hang on the document: lines and waybills set aside, movements in
 * cells, work orders, stock transfers, quality control, production and a locked account. Each
 * answer comes from the header in memory, settings and mostly a single look for one row. Kinds and
 * settings are tested first, so that a document which cannot have such records costs no query.
 * Nothing is written here, though BelgeyeBagliDepoKaydiVar may load the document's lines.
 */
#include "module/invoice/document/links/document_links.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/cells.h"
#include "platform/database/schema.h"

// Tables that come with another part of the suite hold nothing while it is not there.
static bool HasRow(const char* table, const std::string& condition, std::initializer_list<db::Cell> values)
{
    // The condition goes into the statement as it is, so values from the document belong in $1 and
    // onwards; only fixed text and lists of integer keys are pasted.
    return db::CatalogueOf(table)
        && NeededSession()
               .Connection()
               .run(std::string("select 1 from ") + table + " where " + condition, values)
               ->rows();
}

bool TLinkedRecords::IrsaliyeSaklanmis()
{
    if (Prm.IrsaliyeParcalama == 'H' || !(document.IsFatura() || (document.IrsaliyeMi() && FAltFat != afSBirIrs)))
        return false;
    // The kind of the rows to look for follows from that of the document: a sales waybill looks
    // for '1', a purchase waybill for '2'. Whatever else passed the test above, other than afSFat,
    // falls to 'B' and 'F'.
    const char* const kinds = FAltFat == afSFat ? "in ('A','E')"
        : FAltFat == afSIrs                     ? "='1'"
        : FAltFat == afAIrs                     ? "='2'"
                                                : "in ('B','F')";
    return HasRow("TBLSTHAR",
        std::string("irsaliye_no=$1 and sthar_aciklama=$2 and sube_kodu=$3 and sthar_ftirsip ") + kinds,
        {Ust.FatIrs_No.toStdString(), Ust.Cari.Kod.toStdString(), std::to_string(FSube_Kodu)});
}

// Any kind but afSFat is looked up as 'B', so this is meaningful for invoices only;
// DepHarTasinsinmi tests that before it asks.
bool TLinkedRecords::SaklananIrsaliyeVar()
{
    return HasRow("FATUIRS", "s_yedek1=$1 and cari_kodu=$2 and ftirsip=$3",
        {Ust.FatIrs_No.toStdString(), Ust.Cari.Kod.toStdString(), FAltFat == afSFat ? "A" : "B"});
}

bool TLinkedRecords::DepHarTasinsinmi()
{
    return Prm.IrsaliyeParcalama != 'H' && Prm.IrsSaklansin == 'E' && document.IsFatura() && SaklananIrsaliyeVar();
}

bool TLinkedRecords::BelgeyeBagliDepoKaydiVar()
{
    if (FAltFat >= afASip && !OneOf(FAltFat, {afAmbarG, afAmbarC}))
        return false;
    // A line whose Hucreler is set but empty has given up its cells; a null one says nothing about
    // them. Without the count, all_of would be true for a document whose lines are not loaded.
    const auto givenUp = [](const TGnlKalemPtr& line) { return line->Hucreler && line->Hucreler->empty(); };
    if (FGnlKalemler.KalemAdedi() && std::ranges::all_of(FGnlKalemler.KlmList(), givenUp))
        return false;
    if (!db::CatalogueOf("TBLDEPHAR"))
        return false;
    // Without loaded lines the database finds the rows by the header alone, which spares loading
    // them. Transfers go on below, where the keys of both sides are collected.
    if (!FGnlKalemler.KalemAdedi() && !IsTransfer(FAltFat)) {  // a transfer has two sides
        const db::Bound question = BoundLines(
            {.AltFat = Ust.FtIrSip,
                .No = Ust.FatIrs_No,
                .CariKod = Ust.Cari.Kod,
                .Yedek = Ust.Yedek,
                .Sube = document.SubeFiltresiz() ? QString() : QString::number(FSube_Kodu),
                .FizikiTablo = true,
                .Yalin = true,
                .SadeceSart = true},
            "select 1 from tbldephar where stharinc in (select inckeyno from tblsthar", ") limit 1");
        return Database().run(question)->rows();
    }
    // Lines that cannot be loaded count as no movements.
    if (!FGnlKalemler.KalemAdedi() && !document.KalemleriGetir(false))
        return false;
    QList<int> keys;  // another document may have the same number
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList()) {
        keys += line->IncKeyNo;
        // The second key is the row of the other side; cells may hang on either.
        if (OneOf(FAltFat, {afDepo, afLokalDepo}))
            keys += line->IncKeyNo2;
    }
    // Key 0 belongs to lines without a stored row. If nothing else is left the answer is no, and
    // no query runs.
    keys.removeAll(0);
    return !keys.isEmpty() && HasRow("TBLDEPHAR", ("stharinc in " + KeyList(keys)).toStdString(), {});
}

bool TLinkedRecords::IsEmriVarMi()
{
    return FAltFat == afSSip && HasRow("ISEMRI", "siparis_no=$1", {Ust.FatIrs_No.toStdString()});
}

// The header's own marks have to fit before STOKVIRMAN is asked. An incoming slip is looked up in
// one column and an outgoing one in the other, since the two may bear the same number.
bool TLinkedRecords::SerbestVirmanYapilmis(TXQuery&)
{
    return OneOf(FAltFat, {afAmbarG, afAmbarC}) && IsStored(document) && !Flagler.contains(fgVirman)
        && Ust.CikisYeri == 'S' && Ust.AmbHarTur == 'A'
        && HasRow("STOKVIRMAN", FAltFat == afAmbarG ? "ambargiris_fis_no=$1" : "ambarcikis_fis_no=$1",
            {Ust.FatIrs_No.toStdString()});
}

bool TLinkedRecords::KaliteKontrolYapilmis(TXQuery&)
{
    if (!OneOf(FAltFat, {afAIrs, afDepo, afAmbarG}))
        return false;
    // A return is looked for under an empty code, whichever kind it is, and coalesce lets a null
    // match that. The customer counts for purchase waybills alone: for the others $3 is empty,
    // which switches the last condition off.
    const char* const code = Ust.Tipi == ftIade ? "" : FAltFat == afAIrs ? "I" : FAltFat == afDepo ? "D" : "A";
    return HasRow("KKMAS", "coalesce(v_yedek10,'')=$1 and irsaliyeno=$2 and ($3='' or sthar_aciklama=$3)",
        {code, Ust.FatIrs_No.toStdString(), FAltFat == afAIrs ? Ust.Cari.Kod.toStdString() : ""});
}

bool TLinkedRecords::IsUSKAmbarFisi()
{
    // This query does not ask the catalogue first as HasRow does, so stokurs has to exist wherever
    // FIREDEPOKULLAN is on.
    return FAltFat == afAmbarG && GetCachedParamQuery(PRM_URETIM)->IsOn("FIREDEPOKULLAN")
        && NeededSession()
               .Connection()
               .run("select 1 from stokurs where ambarfisno=$1", {Ust.FatIrs_No.toStdString()})
               ->rows();
}

// Goes by the header that is passed in, not by the document's own, and only for afLokalDepo with a
// second account.
bool TLinkedRecords::DepoCariKilit(const TUstBilgiler& fUst)
{
    const TBasisClass& session = NeededSession();
    return fUst.FtIrSip == afLokalDepo && !fUst.Cari_Kod2.isEmpty()
        && IsCariKilitli(FQuery2, TCariKodu(fUst.Cari_Kod2), session.Module(), fUst.FtIrSip, session.Program());
}
