// The codes of the e-document tables as lists show them.
#pragma once
#include <QString>

QString EnvelopeStatusText(int status);             // the authority's words; empty for a code that has none
QString EnvelopeKindText(const QString& kindCode);  // FTIRSIP of a document
QString DocumentTypeText(int envelopeType);         // ZARFTIP; raises for an unknown one
QString ResponseTypeText(int envelopeType);         // the same, among the envelopes that wait for a system response
QString AnswerText(const QString& stateCode);       // what EFATDURUM and EIRSDURUM answer
QString ScenarioText(int profile, bool waybill = false);
