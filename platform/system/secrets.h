// Passwords and keys that the program must be able to read again. They are stored enciphered (AES-256-GCM); the key is
// the machine setting "secrets/key", made at first use. Machines that share a database need the same key.
#pragma once
#include <QString>

void MakeSecretsKey();  // where there is none yet: the other machines get it with a copy of korvan.ini

QString EncipherSecret(const QString& secret);  // ASCII, about 45 characters more than 4/3 of it; empty stays empty
QString DecipherSecret(const QString& stored);  // raises EKorvanWarning when it is damaged or of another key
bool IsEncipheredSecret(const QString& stored);

// For another program that shares key and vector, 16 bytes each (AES-128-CBC); Base64.
QString EncipherText(const QByteArray& text, const QByteArray& key, const QByteArray& vector);
