/*
 * Turns a failed dispatch into the exception the caller sees. The statement is written out with
 * its values, and the server's message, detail and state are read from the first refusal. Two
 * cases get a message of their own: a reader's timeout and a forbidden access by a restricted
 * login.
 */
#include "platform/database/postgres/refusals.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include <libpq-fe.h>

namespace db {
// A statement as an error names it, for whoever looks after the installation: with its values, none of them a secret.
static std::string Named(std::string_view sql, std::span<const Cell> values)
{
    constexpr size_t kLongest = 200;
    std::string text(sql);
    if (values.empty() || NamesSecrets(sql))
        return text;
    for (size_t i = 0; i < values.size(); i++) {
        ((text += i ? ", $" : "\n$") += std::to_string(i + 1)) += '=';
        if (!values[i])
            text += "NULL";
        else if (size_t end = values[i]->size(); end <= kLongest)
            text += Quoted(*values[i]);
        else {
            // Byte 200 is the first one cut off. If it continues a UTF-8 letter, the cut moves
            // back to that letter's first byte: a two-byte letter at 199 and 200 is left out
            // whole.
            for (end = kLongest; ((*values[i])[end] & 0xC0) == 0x80;)  // no half letters
                end--;
            text += Quoted(values[i]->substr(0, end)) + "...";
        }
    }
    return text;
}

constexpr char kCancelled[] = "57014", kForbidden[] = "42501";

// What a company's own roles may not do, for whoever wrote the statement.
static std::string Forbidden(const std::string& answer, bool reading)
{
    std::string name;  // of what he reached for: it stands last
    // "permission denied for table orders" yields " (orders)". An answer without either word
    // leaves the name out.
    if (answer.find(" for ") != answer.npos || answer.find(" of ") != answer.npos)
        name = " (" + answer.substr(answer.rfind(' ') + 1) + ')';
    return "Buna izin yok" + name
        + (reading ? ". Kullanıcıların yazdığı sorgular yalnızca okur, bu şirketin tablolarını ve parolalar dışında."
                   : ". Betikler bu şirketin tablolarını okur ve değiştirir; başka şirketlerin tablolarına ulaşamaz, "
                     "kalıcı tablo, görünüm ya da yordam açamaz.");
}

void RaiseRefusal(const Answers& answers, std::string_view sql, std::span<const Cell> values, const Login& login)
{
    std::string statement = Named(sql, values);
    // Comes first because the cancelled statement may have left a refusal too, which would hide
    // the real reason.
    if (answers.tooLarge)
        RaiseTooLarge(std::move(statement));
    const auto field = [&](int code) {
        const char* text = PQresultErrorField(answers.refusal.get(), code);
        return std::string(text ? text : "");
    };
    std::string message = field(PG_DIAG_MESSAGE_PRIMARY);
    if (const std::string detail = field(PG_DIAG_MESSAGE_DETAIL); !detail.empty())
        message += '\n' + detail;
    const std::string state = field(PG_DIAG_SQLSTATE);
    const bool reading = IsReader(login);
    // This state covers every cancelled statement, so the message must tell a timeout from the
    // others, which keep the server's words.
    if (reading && state == kCancelled && message.find("timeout") != message.npos)
        message = "Sorgu bir dakikada bitmediği için durduruldu. Daha az kayıt isteyin.";
    else if (state == kForbidden && (reading || WorksApart(login))) {
        // The server's own words are saved with the statement before the next line replaces them.
        statement += "\n-- " + message;
        message = Forbidden(message, reading);
    }
    RaiseDatabaseError(message, std::move(statement), state);
}
}
