// The XML that users see of a carrier's answer.
#pragma once
#include "platform/system/xml.h"

QString GetXMLHeaderString();  // the declaration, with the encoding of the session's culture
QString CreateCargoErrorXML(const QString& reason);
QString DisplayCargoXMLContent(const QString& answer);  // as a page
