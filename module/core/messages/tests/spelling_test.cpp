// Turkish texts have all their letters, and none is left in English. A word that lacks letters is betrayed by the same
// word elsewhere: "Siparis" by "Sipariş".
#include "module/core/messages/message_file.h"
#include "platform/base/check.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QLocale>
#include <QMap>
#include <QRegularExpression>

// Captions that users have known in this spelling for long; forms and their scripts may go by them.
static const QSet<QString> Known{"&Basim", "&Dosyaya Kayit", "&Ozel Kod1", "Aciklama", "Aciklama Düzenleme",
    "Arac Tip Tanımlamaları", "Basim", "Birim Agirlik * Nakliye Katsayisi Güncelle", "Deneme Basimi",
    "Detayli Sipariş İcmali", "Kapali İrsaliye icin kasa", "Kisit Kapsami", "Kosul Grup İşlemleri", "Kullanici Kodu",
    "Mal Bazında Siparis", "Musteri Siplerinde parametre aciklama tekrar edilsin mi?", "Ozel Kod 2", "Saha Adi", "Sec",
    "Seri Girisi", "Stok Kodu ile eşleşmis Asorti Kaydı Bulunamadı", "Teslim Bağlantili Sipariş Raporu",
    "Veritabani Nesnesi", "Ölcü birimi TBLSTSABIT tablosunda tanımsız", "Ödeme Acıklama (EN)", "İrsaliye Numarasi"};
// Two words each, or two spellings that dictionaries have.
static const QSet<QString> Both{"bas", "hala", "kağıt", "kar", "kısmi", "mamul", "unvan"};

static QString Content(const QString& name)
{
    QFile file(name);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

static QStringList TurkishTexts()
{
    QStringList texts, damaged;
    for (const QFileInfo& file : QDir(SuiteFolder() + "messages").entryInfoList({"*.txt"}))
        for (const TMessageLine& line : ReadMessages(Content(file.filePath()).toUtf8(), damaged))
            texts += line.turkish;
    // Captions of forms, and what the user is told in the words of the sources.
    static const QRegularExpression literal(
        R"re((?:\.text = |SetCaption\(|RaiseWarning\(|ShowMessageDialog\(|AskUser\()"((?:[^"\\]|\\.)*)")re");
    for (const char* house : {"platform", "module", "suite"})
        for (QDirIterator file(QDir(SuiteFolder() + "..").filePath(house), {"*.h", "*.cpp"}, QDir::Files,
                 QDirIterator::Subdirectories);
             file.hasNext();)
            if (const QString name = file.next(); !name.contains("/tests/"))
                for (const auto& match : literal.globalMatch(Content(name)))
                    texts += match.captured(1);
    return texts;
}

// Those in capitals are codes: "LIFO".
static QStringList WordsOf(const QString& text)
{
    static const QRegularExpression word(R"([^\W\d_]{3,})", QRegularExpression::UseUnicodePropertiesOption);
    QStringList words;
    for (const auto& match : word.globalMatch(text))
        if (match.captured() != match.captured().toUpper())
            words += QLocale(QLocale::Turkish).toLower(match.captured());
    return words;
}

static QString WithoutMarks(QString word)
{
    static const QString marked = "çğıöşüâîû", plain = "cgiosuaiu";
    for (QChar& letter : word)
        if (const qsizetype at = marked.indexOf(letter); at >= 0)
            letter = plain[at];
    return word;
}

static int MarksOf(const QString& word)
{
    const QString plain = WithoutMarks(word);
    int marks = 0;
    for (qsizetype i = 0; i < word.size(); i++)
        marks += word[i] != plain[i];
    return marks;
}

static const std::pair<const char*, bool> Cases[] = {{"siparis", true}, {"sipariş", false}, {"arac", true},
    {"detayli", true}, {"kapali", true}, {"ozel", true}, {"fatura", false}};

int main()
{
    const QStringList texts = TurkishTexts();
    CHECK(texts.size() > 5000);
    QHash<QString, QMap<QString, int>> spellings;  // by the word without its marks
    for (const QString& text : texts)
        for (const QString& word : WordsOf(text))
            spellings[WithoutMarks(word)][word]++;
    const auto lacksLetters = [&](const QString& word) {
        const QMap<QString, int> known = spellings.value(WithoutMarks(word));
        return !Both.contains(word) && std::ranges::any_of(known.keys(), [&](const QString& other) {
            return MarksOf(other) > MarksOf(word) && known[other] > known.value(word);
        });
    };
    for (const auto& [word, lacks] : Cases)
        CHECK(lacksLetters(word) == lacks);

    static const QSet<QString> english{"the", "and", "not", "with", "for", "file", "folder", "cannot", "error",
        "invalid", "default", "please", "select", "delete", "save", "cancel", "update", "are", "you", "sure"};
    QSet<QString> left = Known;
    for (const QString& text : texts) {
        const QStringList words = WordsOf(text);
        if (std::ranges::any_of(words, lacksLetters) && !left.remove(text) && !Known.contains(text)) {
            std::printf("A word lacks letters: %s\n", qUtf8Printable(text));
            failures++;
        }
        const bool ofDevelopers = text.startsWith("TEfaturaManager ");
        if (!ofDevelopers && std::ranges::count_if(words, [&](const QString& w) { return english.contains(w); }) > 1) {
            std::printf("English: %s\n", qUtf8Printable(text));
            failures++;
        }
    }
    for (const QString& text : left) {  // mended meanwhile
        std::printf("No text is written so any more: %s\n", qUtf8Printable(text));
        failures++;
    }
    return failures;
}
