// Questions that the checks of maintenance orders ask, and the parameters of maintenance (BKMPRM).
#pragma once
#include "module/core/sql/literals.h"
#include "module/maintenance/rules/kinds.h"
#include <optional>
struct TBakimEmri;
struct TBakimEmriIslemi;

QString BakimParamStr(const QString& name);  // of the session's branch; empty without parameters
QChar BakimParamChar(const QString& name);   // its first letter, or a null character
bool MasrafSozlesmeIster();                  // expenses come from suppliers with a contract for the machine alone

bool BakimEmriNoVarMi(const QString& No);
bool MakineKaynakVarMi(int key, TMakTip kind);
bool PersonelVarMi(int key);
bool BakimTipiVarMi(int key);  // a kind of work
// What a template is for (BKMTIPI); none: there is no such template.
std::optional<int> KindOfTemplate(int templateKey);
inline bool StopsMachine(int kind) { return kind == 1 || kind == 3 || kind == 5; }
inline bool LetsMachineRun(int kind) { return kind == 2 || kind == 4; }
bool EmirIslemVarMi(int orderKey);  // the order has operations, its own or those of its maintenance record
bool EmirIslemSiraNoVarMi(const TBakimEmri& order, const QString& SiraNo);
bool IslemStoguSiraNoVarMi(const TBakimEmriIslemi& operation, const QString& SiraNo);
QString MakineMasrafKodu(int machineKey);  // its cost centre
QString NoCostCentre();                    // why nothing is issued to it then

SqlPiece EmirIslemRefKosulu(const TBakimEmri& order);  // its operations in BKMSBIS

void IslemStoguHareketIdYaz(int lineKey, int movementKey);          // the movement that was made of a stock line
void IslemStoguBelgeNoYaz(int lineKey, const QString& documentNo);  // ... and its document

// As print designs hold names: in capitals, on one line.
QString BasimMetni(const QString& text);
