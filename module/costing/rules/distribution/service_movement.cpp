/*
 * Copies rows of a query over stock movements into THizmetSthar, and builds the column list that
 * such a query selects. One function pairs column names with members and the rest walks it: once
 * to gather the names, then once per row to read the values. The reader looks up its fields when
 * it is made, in the order of that walk, and later takes them by position. It keeps pointers to
 * the query's fields, so the query has to outlive it. Columns and the constructor have to be given
 * the same prefix, or the fields are not found.
 */
#include "module/costing/rules/distribution/service_movement.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kinds.h"

// Calls map with a column's name and the member that belongs to it, pair by pair. The order is
// free but has to be the same in each walk, since ReadInto takes the next field for each pair
// without looking at the name. A line added here is selected, looked up and read without another
// change; its member has to be an int, double, QDateTime, QString or QChar, for which ReadInto has
// an overload.
static void MapServiceMovement(const auto& map, THizmetSthar& m)
{
    map("STHAR_INCKEYNO", m.StharIncKeyNo);
    map("STHAR_SUBE_KODU", m.StharSubeKodu);
    map("STHAR_DEPO_KODU", m.StharDepoKodu);
    map("STHAR_TARIH", m.StharTarih);
    map("STHAR_HTUR", m.StharHTur);
    map("STHAR_NF", m.StharNF);
    map("STHAR_BF", m.StharBF);
    map("STHAR_IAF", m.StharIAF);
    map("STHAR_MIKTAR1", m.StharMiktar1);
    map("STHAR_MIKTAR2", m.StharMiktar2);
    map("STHAR_MIKTAR3", m.StharMiktar3);
    map("STHAR_NETTUT", m.StharNetTut);
    map("STHAR_BRUTTUT", m.StharBrutTut);
    map("STHAR_CEVRIM", m.StharCevrim);
    map("STHAR_PLASIYER_KODU", m.StharPlasiyerKodu);
    map("STHAR_EKALAN_NEDEN", m.StharEkalanNeden);
    map("STHAR_EKALAN", m.StharEkalan);
    map("STHAR_FIRMA_DOVTIP", m.StharFirmaDovTip);
    map("STHAR_FIRMA_DOVTUT", m.StharFirmaDovTut);
    map("STHAR_FIRMA_DOVMAL", m.StharFirmaDovMal);
    map("STHAR_MALFISK", m.StharMalFIsk);
    map("STHAR_PROJE_KODU", m.StharProjeKodu);
    map("STHAR_EKALAN2", m.StharEkalan2);
    map("STHAR_MUHKODU", m.StharMuhKodu);
    map("STHAR_FAT_MIKTAR", m.StharFatMiktar);
    map("STHAR_FAT_MALFAZLASI", m.StharMalFazlasi);
    map("STHAR_STHAR_SIPNUM", m.StharSipNum);
    map("CARI_ISIM", m.CariIsim);
    map("CARI_GRUP", m.CariGrup);
    map("PROJE_ACIKLAMA", m.ProjeAciklama);
    map("FATUIRS_FTIRSIP", m.FatuirsFtIrsIp);
    map("FATUIRS_FATIRS_NO", m.FatuirsFatuNo);
    map("FATUIRS_CARI_KODU", m.FatuirsCariKodu);
    map("FATUIRS_TARIH", m.FatuirsTarih);
    map("FATUIRS_TIPI", m.FatuirsTipi);
    map("FATUIRS_KOD1", m.FatuirsKod1);
    map("FATUIRS_KOD2", m.FatuirsKod2);
    map("FATUIRS_ACIKLAMA", m.FatuirsAciklama);
    map("FATUIRS_BRUTTUTAR", m.FatuirsBrutTutar);
    map("FATUIRS_NETTUTAR", m.FatuirsNetTutar);
    map("FATUIRS_GENELTOPLAM", m.FatuirsGenelToplam);
    map("FATUIRS_SAT_ISKT", m.FatuirsSatIskT);
    map("FATUIRS_MFAZ_ISKT", m.FatuirsMFazIskT);
    map("FATUIRS_GEN_ISK1T", m.FatuirsGenIsk1T);
    map("FATUIRS_GEN_ISK2T", m.FatuirsGenIsk2T);
    map("FATUIRS_GEN_ISK3T", m.FatuirsGenIsk3T);
    map("FATUIRS_KDV", m.FatuirsKDV);
    map("FATUIRS_FAT_ALTM1", m.FatuirsAltM1);
    map("FATUIRS_FAT_ALTM2", m.FatuirsAltM2);
    map("FATUIRS_KDV_DAHILMI", m.FatuirsKDVDahil);
    map("FATUIRS_OTV", m.FatuirsOTV);
    map("FATUEK_ACIK1", m.FatuekAcik1);
    map("FATUEK_ACIK2", m.FatuekAcik2);
    map("FATUEK_ACIK3", m.FatuekAcik3);
    map("FATUEK_ACIK4", m.FatuekAcik4);
    map("FATUEK_ACIK5", m.FatuekAcik5);
    map("FATUEK_ACIK6", m.FatuekAcik6);
    map("FATUEK_ACIK7", m.FatuekAcik7);
    map("FATUEK_ACIK8", m.FatuekAcik8);
    map("FATUEK_ACIK9", m.FatuekAcik9);
    map("FATUEK_ACIK10", m.FatuekAcik10);
    map("FATUEK_ACIK11", m.FatuekAcik11);
    map("FATUEK_ACIK12", m.FatuekAcik12);
    map("FATUEK_ACIK13", m.FatuekAcik13);
    map("FATUEK_ACIK14", m.FatuekAcik14);
    map("STSABIT_URETICI_KODU", m.StSabitUreticiKodu);
    map("STSABIT_STOK_ADI", m.StSabitStokAdi);
    map("STSABIT_GRUP_KODU", m.StSabitGrupKodu);
    map("STSABIT_INGISIM", m.StSabitIngIsim);
    map("STSABIT_OLCU_BR1", m.StSabitOlcuBr1);
    map("STSABIT_OLCU_BR2", m.StSabitOlcuBr2);
    map("STSABIT_OLCU_BR3", m.StSabitOlcuBr3);
    map("STSABIT_STOK_KODU", m.StSabitStokKodu);
    map("STSABIT_KOD_1", m.StSabitKod1);
    map("STSABIT_KOD_2", m.StSabitKod2);
    map("STSABIT_KOD_3", m.StSabitKod3);
    map("STSABIT_KOD_4", m.StSabitKod4);
    map("STSABIT_KOD_5", m.StSabitKod5);
    map("STSABIT_BIRIM_AGIRLIK", m.StSabitBirimAgirlik);
}

static QStringList ServiceMovementColumns()
{
    QStringList names;
    THizmetSthar none;
    // The lambda uses only the names, so a movement with its defaults will do as the second
    // argument.
    MapServiceMovement([&](const char* column, const auto&) { names += column; }, none);
    return names;
}

// A letter that names no kind, like the null one of a movement that was never read, counts as
// afSFat.
QChar THizmetSthar::GetStharGCKod() const { return QChar(AltFatGC[KindOfLetter(FatuirsFtIrsIp).value_or(afSFat)]); }

THizmetStharReader::THizmetStharReader(TXQuery& rows, const QString& prefix)
{
    for (const QString& column : ServiceMovementColumns())
        fields.push_back(&rows.FieldByName(prefix + column));
}

THizmetSthar THizmetStharReader::Read() const
{
    THizmetSthar movement;
    ReadInto(movement);
    return movement;
}

void THizmetStharReader::ReadInto(THizmetSthar& movement) const
{
    // MapServiceMovement takes its map as const, so the position has to be mutable to move on. It
    // starts at the first field again for each row.
    const struct {
        mutable std::vector<TField*>::const_iterator field;
        void operator()(const char*, int& value) const { value = (*field++)->AsInteger(); }
        void operator()(const char*, double& value) const { value = (*field++)->AsFloat(); }
        void operator()(const char*, QDateTime& value) const { value = (*field++)->AsDateTime(); }
        void operator()(const char*, QString& value) const { value = (*field++)->AsString(); }
        // The added null character gives front() something to return for an empty text: "" becomes
        // a null QChar, "J" becomes 'J'.
        void operator()(const char*, QChar& value) const { value = (*field++)->AsString().append(QChar()).front(); }
    } read{fields.begin()};
    MapServiceMovement(read, movement);
}

QString THizmetStharReader::Columns(const QString& table, const QString& prefix)
{
    QStringList columns;
    for (const QString& column : ServiceMovementColumns())
        columns += table + '.' + column + " AS " + prefix + column;
    return columns.join(", ");
}
