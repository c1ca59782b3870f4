// What a print design sees of a document: named values and lists of rows. A family of documents supplies them beside
// its print object; the engine (suite/designs) knows no document.
#pragma once
#include <QDateTime>
#include <functional>
#include <map>
#include <variant>
#include <vector>

struct TDesignNumber {
    double Value = 0;
    int Decimals = 2;  // -1: as many as it needs
};
// Worked out where a design shows it, since it costs a read; the format says in which way.
using TDesignRead = std::function<TDesignNumber(const QString& format)>;
using TDesignValue = std::variant<QString, TDesignNumber, QDateTime, TDesignRead>;
inline TDesignValue DesignFlag(bool on) { return QString(on ? "E" : ""); }  // for conditions

struct TDesignField {
    std::string Name;
    TDesignValue Value;
};
using TDesignRow = std::vector<TDesignField>;

struct TDesignData {
    QString Title;   // of the preview, the print job and the file
    QString LogKey;  // a print is logged under it; empty: it is not
    TDesignRow Values;
    std::map<std::string, std::vector<TDesignRow>> Lists;
};

// Firma.Unvan, .Sube, .Adres, .Ilce, .Il, .VergiDairesi, .VKN, .TCKN, .Telefon, .EPosta, .Web, .Logo; .SicilNo and
// .SicilYeri of the trade register; .Banka and .IBAN of the branch's first open account in the company's currency;
// Kullanici, BasimZamani, ParaBirimi
void AddCompanyFields(TDesignRow& values, int branch);
