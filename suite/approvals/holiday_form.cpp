/*
 * Maintains the rows of TAKVIMTRA whose KOD is 0, by date: leaving the date field finds that day's
 * record or begins a new one.
 */
#include "suite/approvals/holiday_form.h"
#include "module/core/format/dates.h"

TTatilGunleriFrm::TTatilGunleriFrm(TComponent* owner)
    : TTanimFrm(owner, "TatilGunleriFrm", {.tag = 33088, .width = 620, .height = 520}, "TAKVIMTRA", {"KOD", "TARIH"})
{}

void TTatilGunleriFrm::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Tarih->SetEditMask(GetDateEditMask());
    Columns({{33089, "TARIH", 110}, {33027, "ACIKLAMA", 400}});
    Open("select * from TAKVIMTRA where KOD = 0", "TARIH");  // the others are of single suppliers
}

void TTatilGunleriFrm::ShowRecord() { Tarih->SetText(DateText(Tanim->FieldByName("TARIH").AsDateTime())); }

void TTatilGunleriFrm::TarihExit(TComponent*)
{
    // KOD must be the 0 that the query in FormCreate selects, or the new day would not belong to
    // this list.
    if (!Tarih->IsBlank())
        FindOrBegin({{"KOD", "0"}, {"TARIH", DateText(Tarih->Date())}});
}

void TTatilGunleriFrm::Check()
{
    if (Tanim->FieldByName("TARIH").IsNull())
        Refuse(Tarih, 33090);
}
