// Reads what a printed order shows. A row that is missing leaves its part empty.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/maintenance/rules/records.h"

// Builds the record that a printed maintenance order is filled from. GetMakBkmDesignRecord takes
// dates and texts from the order itself, then follows its keys to the state, the machine, the
// worker and the failure code; machine and worker each lead on to a station by its code. Each
// reader runs its own query and returns a value, so the readers share nothing but the database
// connection, and nothing is written.
static CachedRows DesignRow(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// The fallback is a null character, which keeps "nothing stored" apart from a stored letter.
static QChar DesignLetter(const CachedRows& row, const char* column) { return row.Flag(column, QChar()); }

// Serves machines and workers alike. There is no early return here: on a missing row the getters
// themselves supply the empty values.
static TIstasyon ReadStation(const QString& code)
{
    const CachedRows row = DesignRow(Sql("select * from istasyon where istkodu = %1", code));
    TIstasyon s;
    s.ISLETME_KODU = row.Integer("ISLETME_KODU");
    s.ISTKODU = row.Text("ISTKODU");
    s.ISTISIM = row.Text("ISTISIM");
    s.DEPARTMAN = row.Text("DEPARTMAN");
    // Each pair ties a field of s by reference to its column, so the loop below fills the station
    // itself and not a copy. A number added to TIstasyon needs a pair here, or it stays 0.
    const std::pair<double&, const char*> numbers[] = {{s.ISCILIK_MAL, "ISCILIK_MAL"},
        {s.GENELURETIM_MAL, "GENELURETIM_MAL"}, {s.SETUPSURE, "SETUPSURE"}, {s.URETSURE, "URETSURE"},
        {s.HEDEF_KUYRUK_SURE, "HEDEF_KUYRUK_SURE"}, {s.ORT_KUYRUK_SURE, "ORT_KUYRUK_SURE"},
        {s.MAX_KUYRUK_SURE, "MAX_KUYRUK_SURE"}, {s.MAX_KUYRUK_IZNI, "MAX_KUYRUK_IZNI"},
        {s.STD_VARDIYA1_ESZAMAN_OP, "STD_VARDIYA1_ESZAMAN_OP"}, {s.MAX_VARDIYA1_ESZAMAN_OP, "MAX_VARDIYA1_ESZAMAN_OP"},
        {s.STD_VARDIYA2_ESZAMAN_OP, "STD_VARDIYA2_ESZAMAN_OP"}, {s.MAX_VARDIYA2_ESZAMAN_OP, "MAX_VARDIYA2_ESZAMAN_OP"},
        {s.STD_VARDIYA3_ESZAMAN_OP, "STD_VARDIYA3_ESZAMAN_OP"}, {s.MAX_VARDIYA3_ESZAMAN_OP, "MAX_VARDIYA3_ESZAMAN_OP"},
        {s.STD_VARDIYA4_ESZAMAN_OP, "STD_VARDIYA4_ESZAMAN_OP"}, {s.MAX_VARDIYA4_ESZAMAN_OP, "MAX_VARDIYA4_ESZAMAN_OP"},
        {s.VARDIYA1SURE, "VARDIYA1SURE"}, {s.VARDIYA2SURE, "VARDIYA2SURE"}, {s.VARDIYA3SURE, "VARDIYA3SURE"},
        {s.VARDIYA4SURE, "VARDIYA4SURE"}};
    // The pair is const, but value is a double&, and constness does not reach through a reference;
    // hence the assignment is allowed.
    for (const auto& [value, column] : numbers)
        value = row.Float(column);
    s.VARDIYA1BAS = row.Date("VARDIYA1BAS");
    s.VARDIYA2BAS = row.Date("VARDIYA2BAS");
    s.VARDIYA3BAS = row.Date("VARDIYA3BAS");
    return s;  // stations do not tell when a fourth shift begins
}

static TMakBkmMakine ReadMachine(int key)
{
    const CachedRows row = DesignRow(Sql("select * from mrpmakine where inckeyno = %1", key));
    TMakBkmMakine m;
    // Without a machine there is no station code to follow, so the second query is spared and the
    // defaults of TMakBkmMakine stand.
    if (!row.Found())
        return m;
    m.SIRKETKODU = row.Text("SIRKETKODU");
    m.DEMIR_KODU = row.Text("DEMIR_KODU");
    m.DEMIR_ISMI = row.Text("DEMIR_ISMI");
    m.OPKODU = row.Text("OPKODU");
    m.BIRIMMALIYET = row.Float("BIRIMMALIYET");
    m.SETUPSURE = row.Float("SETUPSURE");
    m.URETSURE = row.Float("URETSURE");
    m.DURUM = DesignLetter(row, "DURUM");
    m.ONCELIK = DesignLetter(row, "ONCELIK");
    m.ACIKLAMA = row.Text("ACIKLAMA");
    m.GRUP = row.Text("GRUP");
    m.ONEMDERECESI = row.Integer("ONEMDERECESI");
    m.MAKSERINO = row.Text("MAKSERINO");
    m.MASRAFKODU = row.Text("MASRAFKODU");
    m.Istasyon = ReadStation(row.Text("ISTKODU"));
    return m;
}

// Takes the same path as ReadMachine: the worker's own row first, then the station named in it. An
// unknown key gives blank texts, a cost of 0 and an empty station.
static TMrpIsci ReadWorker(int key)
{
    const CachedRows row = DesignRow(Sql("select * from mrpisci where inckeyno = %1", key));
    TMrpIsci w;
    if (!row.Found())
        return w;
    w.SICILNO = row.Text("SICILNO");
    w.ISYERI = row.Text("ISYERI");
    w.ISIM = row.Text("ISIM");
    w.GOREVKODU = row.Text("GOREVKODU");
    w.BIRIMMALIYET = row.Float("BIRIMMALIYET");
    w.DURUM = DesignLetter(row, "DURUM");
    w.GRUP = row.Text("GRUP");
    w.Istasyon = ReadStation(row.Text("ISTKODU"));
    return w;
}

static TArizaKod ReadFailureCode(const QString& code)
{
    const CachedRows row = DesignRow(Sql("select * from uakarizasabit where arizakodu = %1", code));
    // The code comes from the caller and not from the row, so it is shown even if uakarizasabit
    // does not hold it; only the other three parts are then empty.
    return {.KODU = code,
        .AKTIF = DesignLetter(row, "AKTIF"),
        .ACIKLAMA = row.Text("ACIKLAMA"),
        .SUREDAHIL = DesignLetter(row, "SUREDAHIL")};
}

// FMakKayId is a key of mrpmakine only when FMakTip is mtMakine. For a resource the same number
// could hit an unrelated machine, so ReadMachine is not called then.
TMakBkmDnzRec TBakimEmri::GetMakBkmDesignRecord() const
{
    const CachedRows state = DesignRow(Sql("select * from bkmdurum where inckeyno = %1", FDurumId));
    // Designated initialisers must follow the order in which TMakBkmDnzRec declares its fields:
    // whoever moves a field there moves its line here.
    return {.SUBE_KODU = NeededSession().Branch(),
        .BELGENO = FBakimEmriNo,
        .TLPBASTAR = FEmirTalepTarihi,
        .BKMBASTAR = FBakimBasTar,
        .BITTAR = FBakimBitTar,
        .DURUMU = BakimEmriDurumuMetni(FBakimEmriDurumu),
        .TLPACIKLAMA = FEmirAciklama,
        .BKMACIKLAMA = FBakimAciklama,
        .DRMKODU = state.Text("DRMKODU"),
        .DRMACIKLAMA = state.Text("ACIKLAMA"),
        .DRMISDEFAULT = DesignLetter(state, "ISDEFAULT"),
        .DRMAKTIF = DesignLetter(state, "AKTIF"),
        .Makine = FMakTip == mtMakine ? ReadMachine(FMakKayId) : TMakBkmMakine(),
        .Isci = ReadWorker(FPersonelId),
        .ArizaKod = ReadFailureCode(FArizaKodu)};
}
