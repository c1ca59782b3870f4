// A document that has just been saved becomes its e-document, and goes out.
#pragma once
#include "module/edoc/engine/ubl/document_converter.h"

struct TInstantWish {
    TEDocOptions Options{};
    TAltFat AltFat = afSFat;
    QString FatirsNo{}, GibFatirsNo{};
    int Sube = -1, DizaynNo = -2;
    TOpenAttachList OpenAttachList{};  // none: nothing is attached
    bool DraftOnly = false;
    QString Alias{};  // empty: that of the customer's card
    // For the authority's portal, which has sent a code to the taxpayer's telephone. Nothing: the user gave up.
    std::function<std::optional<QString>()> AskCode{};
};
struct TInstantResult {
    int Key = 0;      // of TBLEFATURA or TBLEARSIV; 0: not even a draft was made
    QString Error{};  // empty: all that was wished is done
};
TInstantResult SendAtOnce(const TInstantWish& wish);  // outside of a transaction

int DesignNumberOf(const QString& name, TEDocDesignType type);  // -2: there is none
QString UsualDesignName(const QString& customer, TEDocDesignType type);
bool IsInternetSeries(const QString& number);

// The mailboxes of a receiver, each once: those of the two cards, then those of the list of registered users.
QStringList ReceiverAliases(const QString& vergiNo, const QString& cariKod, const QString& tesCariKod, bool irsaliye);
