// Further conditions that fit a document, and how their values join those of the main one.
#include "module/conditions/conditions.h"
#include "module/conditions/stored_filter.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"

// Finds the extra conditions that apply to a document and joins their discounts and terms with
// those of the main condition. CollectExtra selects rows by date and by the text from
// KeyCondition, and AddExtra decides which of them enter FEkListe. IsPreparedFor builds that same
// text again to tell whether a header still fits what was prepared. GenelBirlestir and
// DetayBirlestir then join two records: the modes accepted by Replaces hand over the extra record
// whole, the others go value by value through KosulDegeri or IskKademele.
static bool Replaces(TIlaveSekli mode) { return mode == isSifirDahil || mode == isSifirHaric; }

// A key that is not in use matches nothing.
static QString KeyCondition(const TUstBilgiler& header, const QString& mainCode)
{
    // Each number is the KODTURU under which a row stores that kind of key. 7 is left out because
    // it needs no key and starts the condition below.
    const std::pair<int, QString> kKeys[] = {{1, header.Cari.Kod}, {2, header.Cari.Grup_Kodu},
        {3, header.Cari.Rapor_Kodu1}, {4, header.Cari.Rapor_Kodu2}, {5, mainCode}, {6, header.Cari.Tip},
        {8, header.Proje_Kodu}, {9, header.Pla_Kodu}, {10, header.Kod1}, {11, header.Kod2}, {12, header.Aciklama},
        {13, header.Cari_Kod2}};
    // The terms are joined by OR, so the text has to stand in brackets wherever it follows an AND,
    // as in CollectExtra.
    QString condition = "EK.KODTURU = 7";  // every document
    for (const auto& [kind, value] : kKeys)
        if (const QString key = value.trimmed(); !key.isEmpty() && key[0] != QChar())
            condition += QString(" OR (EK.KODTURU = %1 AND EK.KOD = ").arg(kind) + QuotedSQLStr(key) + ')';
    return condition;
}

bool TKosul::IsPreparedFor(const TUstBilgiler& header) const
{
    // Comparing the built conditions covers every key of the table at once, so a key added there
    // counts here too. Keys that differ only in outer blanks are equal.
    return FKosulMas.Kod == header.KosulKodu && FatUst->Tarih == header.Tarih
        && KeyCondition(*FatUst, header.KosulKodu) == KeyCondition(header, header.KosulKodu);
}

bool TKosul::CollectExtra()
{
    const QString day = SQLDateLiteral(FatUst->Tarih);
    // The main condition itself is excluded by its code. A row without an end date stays valid,
    // and the outer joins keep rows whose master or type record is missing.
    if (!FQuery->RecSQL("SELECT EK.*,TIP.ONCELIK KOSONCELIK FROM KOSULEK EK LEFT OUTER JOIN KOSULMAS MAS ON "
                        "(MAS.KOSUL_KOD = EK.KOSUL_KOD)"
                        " LEFT OUTER JOIN KOSTIPMAS TIP ON (TIP.KOSTIPKODU = MAS.KOSTIPKODU) WHERE EK.KOSUL_KOD <> "
            + QuotedSQLStr(FKosulMas.Kod) + " AND EK.BASLANGICTAR <= " + day
            + " AND (EK.BITISTAR IS NULL OR EK.BITISTAR >= " + day + ") AND (" + KeyCondition(*FatUst, FKosulMas.Kod)
            + ") ORDER BY COALESCE(TIP.ONCELIK,0)"))
        return false;
    for (; !FQuery->Eof(); FQuery->Next()) {
        const auto field = [&](const char* name) -> TField& { return FQuery->FieldByName(name); };
        const int parts = field("HANGIBILGILER").AsInteger(), mode = field("ILAVESEKLI").AsInteger(),
                  sum = field("ISKTOPLAMSEKLI").AsInteger();
        // One number out of range gives up the whole collection instead of skipping the row, since
        // the casts below rely on these ranges. Entries added before that stay in FEkListe.
        if (parts < 1 || parts > 3 || mode < 1 || mode > 4 || sum < 1 || sum > 2)
            return false;
        // Rows of kind 7 match every document in the query, so their stored filter on the customer
        // code decides here.
        if (field("KODTURU").AsInteger() == 7
            && !PassesStoredFilter(field("CARIILISKI").AsString(), "CASABITKOSILISKI", "CARI_KOD", FatUst->Cari.Kod))
            continue;
        TIlaveSartlar extra;
        extra.KodTuru = uint8_t(field("KODTURU").AsInteger());
        extra.Kod = field("KOD").AsString();
        extra.Aciklama = field("ACIKLAMA").AsString();
        extra.BasTarih = field("BASLANGICTAR").AsDateTime();
        extra.BitTarih = field("BITISTAR").AsDateTime();
        extra.KosulKodu = field("KOSUL_KOD").AsString();
        // Stored numbers start at 1 and the enumerators at 0, so a stored 4 becomes value 3.
        extra.IlaveSekli = TIlaveSekli(mode - 1);
        extra.IskToplamSekli = TIskToplamSekli(sum - 1);
        extra.KosulOncelik = int16_t(field("KOSONCELIK").AsInteger());
        // A stored 3 makes two entries, one for each part; 1 or 2 makes only the one whose value
        // is one less.
        for (const THangiBilgiler part : {hbGenel, hbDetay})
            if (parts == 3 || parts == part + 1) {
                extra.HangiBilgiler = part;
                AddExtra(extra);
            }
    }
    // Those that replace come before those that add.
    std::ranges::stable_sort(FEkListe, {}, [](const TIlaveSartlar& e) {
        // False sorts before true, hence the negation.
        return std::tuple(!Replaces(e.IlaveSekli), QString(e.KosulKodu), e.HangiBilgiler);
    });
    return true;
}

void TKosul::AddExtra(const TIlaveSartlar& extra)
{
    // A condition can match through several keys, but only its first row for each part is kept,
    // even if a later one has another mode.
    const bool known = std::ranges::any_of(FEkListe, [&](const TIlaveSartlar& e) {
        return e.KosulKodu == extra.KosulKodu && e.HangiBilgiler == extra.HangiBilgiler;
    });
    if (!known && (Replaces(extra.IlaveSekli) ? FKosulMas.EkKosulUsteYaz : FKosulMas.EkKosulTopla))
        FEkListe.push_back(extra);
}

// The second discount applies to what the first leaves: 10 and 20 give 10 + 20 - 2 = 28, as 100
// falls to 90 and then to 72.
double IskKademele(double A, double B) { return A + B - A * B / 100; }

double KosulDegeri(TIlaveSekli Mod, double Ek, double Ana)
{
    switch (Mod) {
    // The joining functions below return before they get here with either of the two replacing
    // modes.
    case isSifirDahil: return Ana;
    case isSifirHaric: return Ek == 0 ? 0 : Ana;
    // A negative extra value cancels the main one: -5 with 10 gives 0, while 5 with 10 gives 15.
    case isEksiSifirla: return Ek >= 0 ? Ek + Ana : 0;
    case isNormalTopla: return Ek + Ana;
    case isAnaKosulBaskin: return Ek;  // the dominant one is always that of the row just read
    case isEkKosulBaskin: return Ana;
    }
    return Ana;
}

TKosulGenel GenelBirlestir(const TKosulGenel& Ana, const TKosulGenel& Ek, TIlaveSekli Mod)
{
    if (Replaces(Mod))
        return Ek;
    TKosulGenel joined = Ana;
    for (int i = 1; i <= 3; i++)
        joined.IskOran[i] = KosulDegeri(Mod, Ek.IskOran[i], Ana.IskOran[i]);
    joined.VadeGunu = int16_t(KosulDegeri(Mod, Ek.VadeGunu, Ana.VadeGunu));
    joined.PesinIskOran = KosulDegeri(Mod, Ek.PesinIskOran, Ana.PesinIskOran);
    joined.GecikmeKatSayisi = KosulDegeri(Mod, Ek.GecikmeKatSayisi, Ana.GecikmeKatSayisi);
    joined.EkKosulRangeIskonto = Ek.GenelRangeIskonto;
    return joined;
}

TKosulDetay DetayBirlestir(const TKosulDetay& Ana, const TKosulDetay& Ek, const TIlaveSartlar& Ilave)
{
    if (Replaces(Ilave.IlaveSekli))
        return Ek;
    TKosulDetay joined = Ana;
    if (Ek.DetayRangeIskonto.Varmi)
        joined.EkKosulDetayRangeIskonto = Ek.DetayRangeIskonto;
    // The first quantity tells whether the extra row has such an entry at all; its three fields
    // are taken together so that they stay consistent.
    if (Ek.MalFazlasi.Miktarlar[1] != 0) {
        joined.MalFazlasi = Ek.MalFazlasi;
        joined.MalFIskIliski = Ek.MalFIskIliski;
        joined.MalFiskGrupMu = Ek.MalFiskGrupMu;
    }
    if (Ek.IslemTipi == "G")
        joined.IslemTipi = "G";
    // A row that is marked wins over one that is not.
    const TIlaveSekli mode = Ek.BaskinKosul == Ana.BaskinKosul ? Ilave.IlaveSekli
        : Ek.BaskinKosul                                       ? isAnaKosulBaskin
                                                               : isEkKosulBaskin;
    // If only Ek is marked, the mode chosen above makes KosulDegeri return Ek's value; if only Ana
    // is, Ana's.
    joined.Vade = int(KosulDegeri(mode, Ek.Vade, Ana.Vade));
    const bool cascade = Ilave.IskToplamSekli == tsKademeli;
    for (int i = 1; i <= 6; i++) {
        // The first discount can be an amount, which the percentage formula cannot take. Two
        // amounts are joined by mode, and if only one side is an amount, Ana's value stays.
        const bool amounts = i == 1 && Ana.Tutarmi;
        if (i > 1 || Ana.Tutarmi == Ek.Tutarmi)
            joined.IskOranlari[i] = cascade && !amounts
                ? IskKademele(Ana.IskOranlari[i], Ek.IskOranlari[i])
                : KosulDegeri(mode, Ek.IskOranlari[i], Ana.IskOranlari[i]);
    }
    return joined;
}
