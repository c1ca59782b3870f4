// The files that travel inside an e-document. Its style sheet is none of them.
#pragma once
#include <QString>
#include <vector>

struct TEDocAttachment {
    QString name;  // the sender's, without folders
    QByteArray content;
};
std::vector<TEDocAttachment> AttachmentsOf(const QByteArray& xml);
QString HarmlessFileName(const QString& name);  // of a name from outside: no folder, nothing hidden, never empty
