#include "platform/database/reader.h"

static constexpr std::string_view kKey = "+reader";

db::Login db::ReaderOf(Login login)
{
    login.key = kKey;
    return login;
}

bool db::IsReader(const Login& login) { return login.key.starts_with(kKey); }

std::string db::ReaderRole(std::string_view company)
{
    std::string role = "korvan_reads_";
    for (char c : company)
        role += c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c;
    return role;
}
