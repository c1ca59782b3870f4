// A document as text and back, and texts that somebody damaged.
#include "module/core/session/login.h"
#include "module/invoice/document/storage/document_json.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <random>

// Writes a document of each kind from afSFat to afAKProforma as JSON and reads it back, looks at
// the exact form of the text, feeds damaged texts to the reader, and restores a deleted invoice
// from the archive. Expected holds the differences that reading may make; Different prints
// whatever else differs and adds to failures. The four parts share one database and one session,
// and Archive, which leaves rows behind, runs last. main returns failures, so 0 means that
// everything held.
static QJsonObject Parsed(const QString& text) { return QJsonDocument::fromJson(text.toUtf8()).object(); }
// Gives "read" for a text that becomes a document, otherwise the message of the warning. No other
// exception is caught, so a reader that throws something else ends the whole run instead of
// failing one check.
static QString Failure(const QString& text, bool letters = false)
{
    try {
        TGnlFat::JsonToFatura(text, letters);
        return "read";
    } catch (const EKorvanWarning& error) {
        return QString::fromUtf8(error.what());
    }
}

// Goes down both values together and reports the innermost place where they part. Only the members
// of the written object are visited: one that is missing in the read object comes as undefined and
// is reported, while one that only the read object has goes unnoticed. Arrays of different length
// are printed whole.
static void Different(const QString& place, const QJsonValue& written, const QJsonValue& read)
{
    if (written == read)
        return;
    if (written.isObject() && read.isObject()) {
        for (const QString& name : written.toObject().keys())
            Different(place + '.' + name, written[name], read[name]);
        return;
    }
    if (written.isArray() && read.isArray() && written.toArray().size() == read.toArray().size()) {
        for (qsizetype i = 0; i < written.toArray().size(); i++)
            Different(place + '[' + QString::number(i) + ']', written[i], read[i]);
        return;
    }
    std::printf("%s: %s read as %s\n", qPrintable(place), qPrintable(JsonText(written)), qPrintable(JsonText(read)));
    failures++;
}

// Every member of a text with a value of its own, as far as it may have one.
static QJsonValue Filled(const QString& name, const QJsonValue& value, int& count)
{
    // codes with a meaning, and names that are looked up
    static const QStringList fixed{"STra_KOD", "Tipi", "Exporttype", "HalFaturasi", "SarjFaturasi", "IlacFaturasi",
        "Isk_Flag", "Kod", "FtIrSip", "STra_FTIRSIP", "Yedek", "Gir_Depo_Kodu", "GidecekDepoIsim", "YapAcik"};
    // These return before the count goes up, so a member that stays as it is doesn't shift the
    // values of the next ones.
    if (fixed.contains(name))
        return value;
    count++;
    if (value.isBool())
        return !value.toBool();
    // 45292.5 is noon on 1 January 2024 as a count of days, so with a count of 3 a date becomes
    // 45295.5, noon on the 4th. Other numbers stay between 0 and 99.
    if (value.isDouble())
        return name.startsWith("D_YEDEK") || name.contains("Tar") ? 45292.5 + count : count % 100;
    // A single character stays a single character, from A to Z. Any other string, an empty one
    // too, becomes two characters, the first of them outside ASCII.
    if (value.isString())
        return value.toString().size() == 1 ? QString(QChar('A' + count % 26)) : "ş" + QString::number(count % 10);
    if (value.isArray()) {
        QJsonArray all;
        for (const QJsonValue& each : value.toArray())
            all += Filled(name, each, count);
        return all;
    }
    QJsonObject all = value.toObject();
    for (const QString& member : all.keys())
        if (name != "Cari" && name != "TesCari")
            all[member] = Filled(member, all[member], count);
    return all;
}

// What the reader makes of a text. Rows get new keys, and nobody approves by a file.
static QJsonObject Expected(QJsonObject text)
{
    QJsonObject header = text["Ust"].toObject();
    for (const char* approval : {"OnayTipi", "OnayNum"})
        header.remove(approval);
    // toObject gave a copy, so the changed header has to be put back. The same goes for each line
    // and its KalemDetay below.
    text["Ust"] = header;
    QJsonArray lines;
    for (const QJsonValue& each : text["Kalem"].toArray()) {
        QJsonObject line = each.toObject(), detail = line["KalemDetay"].toObject();
        detail["INCKEYNO"] = -1;
        // The old key of the row lives on as the reference, while the row itself has -1 until it
        // gets a new one.
        detail["REFINCKEYNO"] = line["IncKeyNo"];
        line["KalemDetay"] = detail;
        // After reading, EsnekMi follows Yapilandir, whatever the text said of it.
        line["EsnekMi"] = line["Yapilandir"] == "E";
        // Different visits only the members of the expected text, so without this one the reader
        // may give any number.
        line.remove("SeriSayisi");
        lines += line;
    }
    text["Kalem"] = lines;
    return text;
}

static void ThereAndBack()
{
    for (int kind = afSFat; kind <= afAKProforma; kind++) {
        TSampleDocument d{TAltFat(kind)};
        d.First("K00000000000001");
        d.fat.Ust.Aciklama = "Şube";
        d.fat.Ust.Tarih = QDateTime(QDate(2024, 1, 1), QTime(12, 0));
        d.fat.Ust.Yedek = d.fat.YedekGetir(nullptr);
        d.fat.ToplamOlustur();
        for (const bool letters : {false, true}) {
            const QString text = d.fat.FaturaToJson(letters);
            const auto read = TGnlFat::JsonToFatura(text, letters);
            // Without letters each kind has to come back as itself. With letters this is asked
            // only of the kinds before afSPSIrs; for the later ones any kind is accepted.
            CHECK(read->FAltFat == (kind < afSPSIrs || !letters ? kind : read->FAltFat)
                && read->FGnlKalemler.KalemAdedi() == 3);
            QJsonObject written = Parsed(text), again = Parsed(read->FaturaToJson(letters));
            written.remove("YedekKalem");
            Different(QString::number(kind), Expected(written), again);

            int count = 0;  // nothing is lost, whatever stands there
            // The count runs on through the three parts, so neighbouring numbers and strings get
            // different values, and two that the reader swaps show up.
            for (const char* part : {"Ust", "Fatuek", "Kalem"})
                written[part] = Filled(part, written[part], count);
            again = Parsed(TGnlFat::JsonToFatura(JsonText(written), letters)->FaturaToJson(letters));
            // These two stand outside the three parts and still have their old values, which no
            // longer agree with the filled header.
            for (const char* key : {"FatirsNo", "CariKod"})
                written.remove(key);
            Different(QString::number(kind) + " filled", Expected(written), again);
        }
    }
}

// Its method gets the root object while a document is serialised and adds a member of its own. The
// small number has to appear as 1E-5.
struct TMore : TComponent {
    TMore() : TComponent(nullptr) {}
    void Add(JsonObject*& root) { root->insert("X", 0.00001); }
};

static void Format()
{
    auto& handler = *new TMore;
    TSampleDocument d;
    d.First();
    d.fat.Ust.Aciklama = "Şube \"1/2\"";
    d.fat.Ust.Tarih = QDateTime(QDate(2024, 1, 1), QTime(12, 0));
    // The handler has to live until FaturaToJson has returned. After Free the document still
    // refers to it and must not be serialised again.
    d.fat.FOnAfterSerialize = Method(&handler, &TMore::Add);
    const QString text = d.fat.FaturaToJson(true);
    handler.Free();
    for (const char* part : {R"("Aciklama":"\u015eube \"1\/2\"")", R"("Tarih":45292.5)", R"("Ftirsip":"1")",
             R"("X":1E-5)", R"("Kod1":"\u0000")", R"("S_Yedek1":"")", R"("KDV_Dahilmi":false)", R"("YedekKalem":[)"})
        if (!text.contains(part))
            std::printf("not in the text: %s\n", part), failures++;
    CHECK(!text.contains("\"FtIrSip\":0")
        && std::ranges::all_of(text, [](QChar c) { return c >= ' ' && c < QChar(128); }));
    // A comma works as the decimal sign, and a text that is no number gives 0, not an error.
    CHECK(JsonNumberToFloat("45292,5") == 45292.5 && JsonNumberToFloat("abc") == 0
        && DateOfJson(45292.5) == d.fat.Ust.Tarih);
}

// A clear error or a whole document, and no trace in the tables.
static void Hostile()
{
    TSampleDocument d;
    d.First();
    const QString text = d.fat.FaturaToJson(false);
    const auto before = Tables();
    // The message must contain place. Where a replacement ends in "y": the old value moves to a
    // member y: "BrutTutar":5 becomes "BrutTutar":"x","y":5. The text stays valid JSON, so the
    // error has to name the member and can't come from the syntax.
    const struct {
        const char *from, *to, *place;
    } cases[] = {{"{", "", "("}, {"\"FtIrSip\":0", "\"FtIrSip\":22", "FtIrSip"},
        {"\"FtIrSip\":0", "\"FtIrSip\":-1", "FtIrSip"}, {"\"Tipi\":2", "\"Tipi\":99", "Ust.Tipi"},
        {"\"Sube\":0", "\"Sube\":70000", "Ust.Sube"}, {"\"BrutTutar\":", "\"BrutTutar\":\"x\",\"y\":", "Ust.BrutTutar"},
        {"\"BrutTutar\":", "\"BrutTutar\":[1],\"y\":", "Ust.BrutTutar"},
        {"\"Kalem\":[", "\"Kalem\":{},\"y\":[", "Kalem"}, {"\"Kalem\":[", "\"Kalem\":[7,", "Kalem[0]"},
        {"STK-002", "YOK' or 1=1 --", "Kalem  :YOK' or 1=1 --"},
        {"\"Gen_Isk\":[", "\"Gen_Isk\":5,\"y\":[", "Ust.Gen_Isk"}, {"\"Cari\":{", "\"Cari\":[],\"y\":{", "Ust.Cari"}};
    for (const auto& [from, to, place] : cases) {
        QString damaged = text;
        // Only the first occurrence is replaced. It has to exist, or the text stays whole and the
        // case fails with "read".
        damaged.replace(damaged.indexOf(from), qsizetype(strlen(from)), to);
        if (const QString told = Failure(damaged); !told.contains(place))
            std::printf("%s: %s\n", place, qPrintable(told)), failures++;
    }
    // An empty text, a valid array where an object belongs, and brackets nested so deep that a
    // reader without a limit would exhaust the stack.
    CHECK(Failure("").contains("(") && Failure("[]") != "read" && Failure(QString(100'000, '[')) != "read");
    // A fixed seed repeats the same random numbers in every run, so a failure can be repeated too.
    std::mt19937 random(7);
    for (int i = 0; i < 300; i++) {  // some bytes changed, or the end missing
        // Every third text, beginning with the first, is cut at a random length, which may be 0.
        // The check for an empty text below then also prevents a remainder by zero.
        QString damaged = i % 3 ? text : text.left(qsizetype(random() % size_t(text.size())));
        for (int n = 0; n < 3 && !damaged.isEmpty(); n++)
            damaged[qsizetype(random() % size_t(damaged.size()))] = QChar(char16_t(' ' + random() % 95));
        // "read" is a good answer here, since a changed character can leave a valid document. An
        // error without a message is not.
        CHECK(!Failure(damaged).isEmpty());
    }
    CHECK(Tables() == before);
}

// A deleted document comes back out of the archive under a new number. What was not deleted after all is not in it.
static void Archive()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into silinenkayitlarparam (sira,geri_alinabilsin) values (1,'E')");
    database.run("insert into silinenkayitlar_belgetipi (modul_no,program_no,aktif) values (1,1,'E')");
    TSampleDocument d;
    d.First();
    d.fat.Ust.Aciklama = "Şeker";
    CHECK(d.Save() || d.Tell());
    // The number of the invoice is left out, so that the restored one can be compared under its
    // new number. An invoice too many would add a second entry to the text.
    const QString invoice = "select string_agg(concat_ws(' ',trim_scale(geneltoplam),aciklama,(select "
                            "string_agg(stok_kodu||trim_scale(sthar_gcmik)||trim_scale(sthar_nf),',' order by sira) "
                            "from sthar)),',') from fatuirs";
    const QString before = Value(invoice);
    // stale is loaded before d saves the same invoice once more. It no longer matches what is
    // stored, so its Iptal has to refuse, and the refusal must leave no row in the archive.
    TSampleDocument stale;
    CHECK(stale.Load("A00000000000001") && d.Load("A00000000000001") && d.Save()
        && !stale.fat.Iptal(nullptr, true, false, true, fiDefault));
    Expect("not deleted", "select count(*)::text from silinenkayitlar", "0");
    {
        // The deletion runs under program 130, yet the archive row has to name program 1, to which
        // the invoice belongs.
        const ProgramScope another(1, 130);
        CHECK((d.Load("A00000000000001") && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
    }
    Expect("archive",
        "select "
        "concat_ws('|',modul_no,program_no,key1,key2,infocolumn1=to_char(current_date,'DD.MM.YYYY'),infocolumn3,"
        "kayityapankul) from silinenkayitlar",
        "1|1|A00000000000001|t|120001|DEMO");
    // The archive has the text as UTF-16: two bytes make one QChar, hence half the size below.
    const QByteArray kept = QByteArray::fromHex(
        Value("select encode(silinen_kayit,'hex') from silinenkayitlar").toLatin1());
    const auto restored = TGnlFat::JsonToFatura(
        QString(reinterpret_cast<const QChar*>(kept.constData()), kept.size() / 2), false);
    // Both documents report to the same place, so that d.Tell can show why the restored one was
    // refused.
    restored->FHata = &d.errors;
    restored->Ust.FatIrs_No = "A00000000000005";
    restored->ToplamOlustur({.first = false});
    TFaturaDocNumber number(&d.errors);
    CHECK(restored->HesaplaraIsle(&number) || d.Tell());
    if (const QString after = Value(invoice); after != before)
        std::printf("restored: %s\nbefore:   %s\n", qPrintable(after), qPrintable(before)), failures++;
}

int main()
{
    // The order of these four matters at the end: the scopes go first, then the session, and the
    // database last.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    ThereAndBack();
    Format();
    Hostile();
    Archive();
    return failures;
}
