// What a lookup shows: one or more lists, each with its statement, its columns and what can be done with a row. Forms
// build a definition in memory; as XML it travels and is stored.
#pragma once
#include "platform/base/dataset.h"
#include "platform/base/value_types.h"
#include "platform/database/kinds.h"
#include <QStringList>
#include <memory>

enum TFieldSortType : uint8_t { fsrtNone, fsrtAsc, fsrtDesc };
enum TFieldSearchType : uint8_t { fsearchExact, fsearchBeginWith, fsearchGreater, fsearchLike };
// among the document views: an additional lookup, one of the system's own
enum TNldvUserType : int { NldvEkRehber, NldvSystem };

struct TKolonType {
    QString Adi;  // as the select list names it, perhaps after "Distinct "
    QString Baslik;
    TFieldType SahaTipi = ftString;
    bool Arama = true;  // gets a search field
    TNDSType NDSTipi = ndstNone;
    QString Filter{};  // a search text that stays with the definition
    int ColWidth = 0;
    QString FieldName() const;  // without "Distinct "
};
struct TKolonlarType {
    QString GeriyeDonus;  // the field that comes back; empty: the whole row
    QString IlkSiralama;  // the field sorted first
    TFieldSortType IlkSiralamaType = fsrtAsc;
    std::vector<TKolonType> Kolon;
};

struct TVeriTabaniType {  // the database that the list reads
    bool AktifVT = true;  // the session's own
    TKorvanProgram KorvanPrg = npProf;
    TDataBaseType VTTip = dtPostgreSQL;
    QString VTSunucuAdi, VTAdi, VTKullanici;  // the password stands in the password file of the machine
};

struct TParamType {
    QString DataField, DefaultValue;
};  // the value of a column in the chosen row, unless one is given
struct TAksiyonType {
    int ID = 0;
    QString Caption;
    bool AktifSatir = false;  // a double click does it
    std::vector<TParamType> params{};
};

struct TRehberType {  // one list
    QString Versiyon, ViewName, Caption, Restriction;
    int type = NldvEkRehber, CustomizationId = -1;
    bool Customized = false, GridYukle = false, OtoDegistir = true;
    int NDSModulNo = -1, NDSProgNo = -1;  // whose decimals and rights count; -1: none
    QString SQL;
    QString Numara;  // what it is remembered by; empty: searches and widths are not
    QString Baslik;
    TVeriTabaniType VeriTabani;
    TKolonlarType Kolonlar;
    std::vector<TAksiyonType> Aksiyonlar;
    bool FromText = false;  // read from a text: its SQL is checked before it runs
    QString XML() const;
};

struct TKorvanRehberType {
    QString Baslik;
    std::vector<std::shared_ptr<TRehberType>> Rehber;
    TRehberType& Add() { return *Rehber.emplace_back(std::make_shared<TRehberType>()); }
    QString XML() const;  // without an XML declaration
};
TKorvanRehberType LoadKorvanRehber(const QString& xml);  // raises for a text that is no definition, and says where

// How the user left a list: the window, and sort, search and width of each column. It counts only for the very
// definition it was made for.
struct TSahaType {
    TFieldSortType SortType = fsrtNone;
    TFieldSearchType SearchType = fsearchGreater;
    int ColWidth = 0;
    int SiraNo = 0;  // for readers elsewhere: here its place counts
};
struct TKorvanRehberSonBilgiType {
    int WinLeft = 0, WinTop = 0, WinWidth = 0, WinHeight = 0, WindowState = 0, SolAlanGenislik = 0, XMLHash = 0;
    std::vector<TSahaType> Sahalar;
    QString XML() const;
};
TKorvanRehberSonBilgiType LoadKorvanRehberSonBilgi(const QString& xml);
int DefinitionHash(const TRehberType& rehber);  // 0 to 65535

// Shows the lists, one tab each. The chosen row comes back: the value of the return column first where the list has
// one, then all columns. Nothing chosen is no row. MultipleValue: no return column, the row alone
struct TRehberAnswer {
    bool MultipleValue = false;
    QStringList GeriyeDonus;
};
std::optional<TRehberAnswer> ShowKorvanRehber(const TKorvanRehberType& definition);
