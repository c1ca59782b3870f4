// What a program and the process that runs its style sheets say to each other.
#pragma once
#include <QByteArray>

inline constexpr qint64 MostInSheetText = 1'000'000'000;
bool SendText(int socket, const QByteArray& text);  // false: the other side is gone
bool ReceiveText(int socket, QByteArray& text);
