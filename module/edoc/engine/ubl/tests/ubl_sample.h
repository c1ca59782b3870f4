// Sales invoices made in code, on their way to UBL. For the tests of this folder, in the company DEMO of TTwoCompanies.
#pragma once
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/ubl/document_converter.h"
#include "module/edoc/rules/model/validation.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"

inline QByteArray Validated(TBuiltDocument& built) { return ValidatedXml(built.Document); }

// A sales invoice with two ways to XML. With saved set, the first Convert writes it to the tables
// and then converts it by its number; otherwise the document in memory is given its totals and the
// marks of a loaded one, and is built from there. Set saved before the first Add, which numbers
// the lines by it.
struct TUblSample : TSampleDocument {
    TUblSample()
    {
        // Counts the samples of one program run, so that no two share a number. The first is
        // DMF000000000001 and, dated 2024, has DMF2024000000001 as Gib_Fatirs_No: 3 letters, the
        // year, a zero and 8 digits of the counter.
        static int made = 0;
        const QString digits = QString("%1").arg(++made, 8, 10, QChar('0'));
        Head(qPrintable("DMF0000" + digits), "120100");
        ust.Gib_Fatirs_No = "DMF" + ust.Tarih.toString("yyyy") + '0' + digits;
        ust.Cari.EFatTicariMi = false;
    }
    ~TUblSample()
    {
        for (const auto& [group, key] : settings)
            RemoveSetting(group, key);
    }
    TUstBilgiler& ust = fat.Ust;
    PARAM& prm = fat.Prm;
    TDocumentConverter converter;
    bool saved = false;  // it goes through the tables; else from memory

    TGnlKalem& Add(const char* stock, double quantity, double price, double discount = 0)
    {
        Line(stock, quantity, price, discount);
        TGnlKalem& line = *fat.FGnlKalemler.SonKalem();
        line.STra_TAR = ust.Tarih;
        // No table hands out keys to a document in memory, so the line's place serves: 1 for the
        // first, 2 for the second.
        if (!saved)
            line.IncKeyNo = line.Sira = fat.FGnlKalemler.KalemAdedi();
        return line;
    }
    TGnlKalem& Lamps() { return Add("STK-001", 10, 100); }  // 1000 and 200 of VAT
    TGnlKalem& InDollars(TGnlKalem& line, double rate = 40)
    {
        ust.DovizTip = line.STra_DOVTIP = 1;
        ust.DovBazTar = ust.Tarih;
        // The price is copied before it is multiplied: from 100 at rate 40, STra_DOVFIAT keeps 100
        // while STra_BF and Yed_Bf become 4000. A second call would multiply once more.
        line.STra_DOVFIAT = line.STra_BF;
        line.STra_BF = line.Yed_Bf = line.STra_BF * rate;
        return line;
    }
    void Set(const QString& key, const QString& value = "E", const QString& group = "EFATURA")
    {
        WriteSetting(group, key, value);
        settings.append({group, key});
    }
    void Design(int tag, const QString& value, int line = -1, int group = 0)  // in the place of the company's design
    {
        // The value goes in last, so that a percent sign in it is not taken for a placeholder.
        // Design(5, "x") adds "5#-1#1#0#$x"; for a line from 0 up the third part is 2.
        design += QString("%1#%2#%3#%4#$%5\n").arg(tag).arg(line).arg(line < 0 ? 1 : 2).arg(group).arg(value);
    }
    void Withhold()  // after the lines
    {
        prm.FAT_ALTM2_VARMI = 'E';
        prm.FAT_ALTM2_TANIM = "TEVKİFAT";
        fat.ToplamOlustur();
        fat.Withholding.TevkifatOlustur(false);
    }

    std::function<void()> whenKeyed = [] {};  // writes the rows that name lines by their keys

    QByteArray Convert(const TEDocStore& store = Validated)
    {
        if (!design.isEmpty())
            converter.GetDizaynSahaList = [&](auto&&...) { return TDesignValues(design); };
        converter.Param = &prm;
        // Only the first Convert saves and calls whenKeyed, so a test may convert one sample
        // repeatedly. whenKeyed comes after Save because a saved document has no line keys
        // earlier.
        if (!std::exchange(stored, true)) {
            CHECK(!saved || Save() || Tell());
            whenKeyed();
        }
        if (saved)
            return converter.Convert(ust.FatIrs_No, store);
        fat.ToplamOlustur();
        TypeVat();
        fat.Flagler += fgDuzeltme;  // as a saved document is read
        fat.FSurum = std::make_shared<int>(1);
        fat.EskiUst = ust;
        fat.EskiUst.Update_Kodu = QChar();
        // The deleter does nothing: the document is a member of the sample, and a shared pointer
        // must not free it.
        return converter.Build(converter.PrepareLoaded({&fat, [](TGnlFat*) {}}), store);
    }
    QString Refusal()
    {
        try {
            Convert();
        } catch (const EKorvanWarning& fault) {
            return fault.what();
        }
        return "none";
    }
    QString design;
private:
    bool stored = false;
    QList<std::pair<QString, QString>> settings;
};

// "Path=a|b; Other@attribute=c": the texts of all elements on each path.
inline bool Shows(const QString& name, const QByteArray& xml, const QString& expected)
{
    const UblNode invoice = UblNode::FromXml(xml);
    bool all = true;
    for (const QString& claim : expected.split("; ", Qt::SkipEmptyParts)) {
        const QString place = claim.section('=', 0, 0);
        const std::string attribute = place.section('@', 1).toStdString();
        QStringList texts;
        for (const UblNode& node : invoice.all(place.section('@', 0, 0).toStdString()))
            texts += attribute.empty() ? node.text() : node.attribute({}, attribute);
        // printf returns the count of characters written, here above zero, so its negation makes
        // the result false. The loop goes on, and each claim that fails is printed. A path without
        // elements gives an empty text, which "Path=" matches.
        if (texts.join('|') != claim.section('=', 1))
            all = !std::printf(
                "%s: %s instead of %s\n", qUtf8Printable(name), qUtf8Printable(texts.join('|')), qUtf8Printable(claim));
    }
    return all;
}
